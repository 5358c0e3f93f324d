// Cuándo vio la persona cada auditoría, en cada uno de sus años, por última vez en esta compu. Cada minuto que está
// frente a una se anota; si al volver pasaron horas, el panel cuenta lo que hubo hasta que diga «Entendido».
import { join } from 'node:path';
import { seTrabaja } from '../../../cimientos/nucleo/comun/altas.ts';
import { esRegistro, textos } from '../../../cimientos/nucleo/comun/formas.ts';
import { enSuAno } from '../../../cimientos/nucleo/principal/ano.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { crearCuaderno } from '../../../cimientos/nucleo/principal/cuaderno.ts';
import { aLoMas } from '../../../cimientos/nucleo/principal/plazo.ts';
import type { SigueAuditorias } from '../../../cimientos/nucleo/principal/tema.ts';
import { estaEnfrente } from '../../../cimientos/nucleo/principal/ventana.ts';
import type { Avance, Corrida } from '../../../cimientos/panel/comun/avance.ts';
import { deMemoria, desde, type Fuente } from '../../../cimientos/panel/principal/fuentes.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { comoTrabajo, conLaMudada, type Trabajo } from '../../../cimientos/puente/comun/trabajo.ts';
import type { PreguntaAbierta } from '../../teespera/comun/teespera.ts';
import type { MientrasNoEstabas, Parte } from '../comun/panel.ts';
import { AUSENCIA, type Ausencia, mientrasNoEstabas, type Semana } from '../comun/partes.ts';
import type { mientras } from '../comun/puente.ts';

const CUANTAS = 60;
const HORA = 3_600_000;
/** Lo más que el panel espera a saber si la persona se fue. */
const MOMENTO = 500;

/** `alVolver`: lo primero que se supo de la semana desde entonces. */
type PorLeer = Ausencia & { alVolver?: Semana };

interface Vista {
  t: string;
  /** La hora más tarde en que ya se había visto, si desde entonces el reloj de la compu va para atrás. */
  antes?: string;
  semana: Semana | null;
  /** La ausencia que todavía nadie da por leída: sigue al abrir la aplicación otra vez. */
  fuera?: PorLeer;
}
type Vistas = Readonly<Record<string, Vista>>;

const semanaDe = (dicho: unknown): Semana | null =>
  esRegistro(dicho) && typeof dicho.pct === 'number'
    ? { pct: dicho.pct, hasta: typeof dicho.hasta === 'number' ? dicho.hasta : null }
    : null;

function porLeer(dicha: unknown): { fuera?: PorLeer } {
  const { desde, hasta, semana, alVolver } = esRegistro(dicha) ? dicha : {};
  if (typeof desde !== 'number' || typeof hasta !== 'number') return {};
  const despues = semanaDe(alVolver);
  return {
    fuera: { desde, hasta, semana: semanaDe(semana), ...(despues && { alVolver: despues }) },
  };
}

const esHora = (dicha: unknown): dicha is string =>
  typeof dicha === 'string' && !Number.isNaN(Date.parse(dicha));

const formaDe = (leido: unknown): Vistas =>
  Object.fromEntries(
    Object.entries(esRegistro(leido) ? leido : {}).flatMap(([trabajo, vista]) => {
      if (!esRegistro(vista) || !esHora(vista.t)) return [];
      const { t, antes, semana, fuera } = vista;
      const suya = { t, semana: semanaDe(semana), ...porLeer(fuera) };
      return [[trabajo, esHora(antes) ? { ...suya, antes } : suya]];
    }),
  );

/** De cada auditoría en su año, lo que la aplicación hizo sola y la persona no ha leído; sin año, lo que es de todos. */
type Hechos = Readonly<Record<string, readonly string[]>>;

const hechosDe = (leido: unknown): Hechos =>
  Object.fromEntries(
    Object.entries(esRegistro(leido) ? leido : {}).map(([trabajo, frases]) => [
      trabajo,
      textos(frases),
    ]),
  );

type Piezas = Pick<Base, 'abierta' | 'datos' | 'estado'> & {
  registro: Pick<Base['registro'], 'ejercicioEnVista'>;
  escritorio: Pick<Base['escritorio'], 'segundosSinUso'>;
  /** Lo último que se supo del límite de Claude, y cuándo. */
  limites: () => { semana: Semana; cuando: number } | null;
  /** Se halló una: que el panel la diga ya, antes de que la persona empiece a leer. */
  alHallar: () => void;
  /** Lo que pasó en las otras compus; contesta el mismo objeto mientras no haya nada nuevo. */
  delEquipo: (trabajo: string, ausencia: number | null) => Promise<readonly Parte[]>;
  entendidoDelEquipo: (trabajo: string) => unknown;
  /** Las fallas de la aplicación que halló el asistente; el mismo objeto mientras no haya nada nuevo. */
  fallas: (trabajo: string) => Promise<readonly Parte[]>;
  entendidoDeLasFallas: (trabajo: string) => unknown;
  ahora?: () => number;
};

export function crearMientras(piezas: Piezas) {
  const { abierta, escritorio, estado, registro, ahora = Date.now } = piezas;
  const vistas = crearCuaderno(join(piezas.datos, 'visto.json'), formaDe);
  const hechos = crearCuaderno(join(piezas.datos, 'hechos.json'), hechosDe);
  const ausencias = new Map<Trabajo, PorLeer>();
  /** Las que ya se vieron desde que abrió la aplicación. */
  const yaSeVieron = new Set<Trabajo>();

  /** Lo visto en la carpeta de antes pasa a la de hoy: hasta entonces no se anota encima que se ve ahora. */
  let mudando: Promise<unknown> = Promise.resolve();

  let revisando: Promise<unknown> = Promise.resolve();
  function revisarAusencia(): Promise<void> {
    const esta = revisar();
    revisando = esta.catch(() => {});
    return esta;
  }

  async function revisar(): Promise<void> {
    const carpeta = abierta();
    if (!carpeta || !(await estaEnfrente(estado, escritorio))) return;
    const trabajo = comoTrabajo(carpeta, await registro.ejercicioEnVista(carpeta));
    if (carpeta !== abierta()) return;
    await mudando;
    const t = ahora();
    const todas = await vistas.leer().catch(() => null);
    // Si un momento no se deja leer, se ve en un minuto: con la hora de hoy encima, nadie sabría que se fue.
    if (!todas) return;
    const [hoy, ultima] = [new Date(t).toISOString(), todas[trabajo]];
    // El reloj atrasado que ya se compuso no es una ausencia.
    const desde = Date.parse(
      ultima?.antes && ultima.antes <= hoy ? ultima.antes : (ultima?.t ?? hoy),
    );
    const hallada =
      ultima && t - desde >= AUSENCIA
        ? { desde, hasta: t, semana: ultima.semana }
        : yaSeVieron.has(trabajo)
          ? null
          : ultima?.fuera;
    yaSeVieron.add(trabajo);
    if (hallada) {
      ausencias.set(trabajo, hallada);
      piezas.alHallar();
    }
    // Ni el que se adelantó.
    if ((ausencias.get(trabajo)?.hasta ?? t) - t >= AUSENCIA) ausencias.delete(trabajo);
    const fuera = ausencias.get(trabajo);
    const antes = [ultima?.antes, ultima?.t].find(una => una && una > hoy);
    const esta: Vista = {
      t: hoy,
      ...(antes && { antes }),
      semana: semanaDe(piezas.limites()?.semana),
      ...(fuera && { fuera }),
    };
    const nuevas = (antes: Vistas) =>
      Object.entries({ ...antes, [trabajo]: esta })
        .sort(([, a], [, b]) => b.t.localeCompare(a.t))
        .slice(0, CUANTAS);
    // Si no se pudo guardar, se guarda en un minuto.
    await vistas.cambiar(antes => Object.fromEntries(nuevas(antes))).catch(() => {});
  }

  const deEsta = (trabajo: string) => ausencias.get(enSuAno(trabajo)) ?? null;

  /** La primera que se sepa desde que volvió: lo que gaste después no se fue sin ella. */
  function semanaAlVolver(trabajo: string): Semana | null {
    const suya = deEsta(trabajo);
    const limites = piezas.limites();
    if (suya && limites && limites.cuando >= suya.hasta) suya.alVolver ??= limites.semana;
    // Lo que se supo antes de que se fuera no dice cuánto se gastó después.
    const deAntes = suya && limites && limites.cuando <= suya.desde;
    return suya?.alVolver ?? (deAntes ? null : (limites?.semana ?? null));
  }

  /** En un solo texto: mientras no cambie, el panel no se arma otra vez. */
  const losHechos = async (trabajo: string): Promise<string> => {
    const todos = await hechos.leer().catch((): Hechos => ({}));
    const suyas = new Set([trabajo, enSuAno(trabajo)]);
    return JSON.stringify([...suyas].flatMap(suya => todos[suya] ?? []));
  };

  /** Lo que ya se leyó no regresa al abrir la aplicación otra vez. */
  const yaSeLeyo = (carpeta: string, trabajo: Trabajo, leidos: readonly string[]) =>
    Promise.all([
      vistas
        .cambiar(antes => {
          const { fuera, ...vista } = antes[trabajo] ?? {};
          return fuera ? { ...antes, [trabajo]: vista as Vista } : antes;
        })
        .catch(() => {}),
      // Lo que hizo mientras la persona leía todavía no se ve.
      hechos.cambiar(antes => {
        const { [carpeta]: deTodos = [], [trabajo]: suyos = [], ...quedan } = antes;
        const dichos = new Set([...deTodos, ...suyos]);
        if (dichos.size === 0) return antes;
        const porLeer = [...dichos].filter(uno => !leidos.includes(uno));
        return porLeer.length > 0 ? { ...quedan, [trabajo]: porLeer } : quedan;
      }),
    ]);

  const respuestas: Respuestas<typeof mientras> = {
    async mientrasEntendido(leidos, trabajo) {
      const suya = enSuAno(trabajo);
      ausencias.delete(suya);
      await Promise.all([
        piezas.entendidoDelEquipo(trabajo),
        yaSeLeyo(trabajo, suya, leidos),
        piezas.entendidoDeLasFallas(trabajo),
      ]);
      return true as const;
    },
  };

  return {
    revisarAusencia,
    respuestas,
    /** Algo que la aplicación hizo sola en esa auditoría: se cuenta aunque nadie se haya ido. */
    contar(trabajo: string, frases: readonly string[]): void {
      if (frases.length === 0) return;
      // Un papel se llama igual cada año: lo que se hizo en uno no se dice en otro.
      const suya = enSuAno(trabajo);
      void hechos
        .cambiar(antes => ({
          ...antes,
          [suya]: [...new Set([...(antes[suya] ?? []), ...frases])],
        }))
        .then(piezas.alHallar, () => {});
    },
    /** Lo que enseña el panel; `corridas` son todas las del ejercicio. */
    clave: (
      avance: Fuente<Avance | null>,
      corridas: Fuente<readonly Corrida[]>,
      preguntas: Fuente<readonly PreguntaAbierta[] | null>,
    ): Fuente<MientrasNoEstabas | null> => {
      const suya: Fuente<MientrasNoEstabas | null> = desde(
        [
          avance,
          corridas,
          preguntas,
          deMemoria(deEsta),
          deMemoria(trabajo => {
            const suya = deEsta(trabajo);
            return suya && Math.floor((ahora() - suya.desde) / HORA);
          }),
          deMemoria(semanaAlVolver),
          deMemoria(losHechos),
          deMemoria(trabajo => piezas.delEquipo(trabajo, deEsta(trabajo)?.desde ?? null)),
          deMemoria(piezas.fallas),
        ],
        (suyo, todas, abiertas, fuera, horas, semana, hizo, delEquipo, fallas) => {
          const hecho: readonly string[] = JSON.parse(hizo);
          const cerrada = !seTrabaja(suyo);
          const deEquipo = cerrada ? delEquipo.filter(({ leToca }) => !leToca) : delEquipo;
          const paso =
            suyo && fuera && horas !== null
              ? mientrasNoEstabas({
                  ausencia: fuera,
                  horas,
                  corridas: todas,
                  papeles: suyo.papeles,
                  preguntas: abiertas ?? [],
                  semana,
                  cerrada,
                })
              : null;
          if (hecho.length === 0 && deEquipo.length === 0 && fallas.length === 0) return paso;
          const solo = fallas.length > 0 ? 'fallas' : 'equipo';
          return {
            horas: null,
            gasto: null,
            ...paso,
            partes: [...(paso?.partes ?? []), ...fallas, ...deEquipo],
            ...(hecho.length > 0 ? { hechos: hecho } : !paso && { solo }),
          };
        },
      );
      // La auditoría que se abre ya la trae: si saliera después, empujaría lo que la persona empezó a leer.
      return async vuelta => {
        await aLoMas(MOMENTO, revisando);
        return suya(vuelta);
      };
    },
    sigue: {
      enVista: () => void revisarAusencia().catch(() => {}),
      cerrada(trabajo, _, hoy) {
        if (hoy)
          mudando = Promise.allSettled([
            vistas.cambiar(antes => conLaMudada(antes, trabajo, hoy)),
            hechos.cambiar(antes => conLaMudada(antes, trabajo, hoy)),
          ]);
        return mudando;
      },
    } satisfies SigueAuditorias,
  };
}
