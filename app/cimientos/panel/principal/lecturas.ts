// Lo que contesta un programa del plugin sobre la auditoría abierta. Él mismo dice qué leyó, o buscó y no estaba: corre
// otra vez cuando algo de eso cambia, y cada día.
import { isAbsolute, join } from 'node:path';
import type { Datos, Puerta } from '../../carpetas/principal/puerta.ts';
import { esRegistro } from '../../nucleo/comun/formas.ts';
import type { Base } from '../../nucleo/principal/base.ts';
import { type Orden, preguntar } from '../../programas/principal/preguntar.ts';
import type { CorrerPrograma } from '../../programas/principal/tipos.ts';
import { hoyIso } from '../../texto/comun/fecha.ts';
import type { Avance } from '../comun/avance.ts';
import { type DelPrograma, deMemoria, desde, type Fuente, respuestaDe } from './fuentes.ts';

/** Dónde, y cómo estaba: cuándo cambió y cuánto medía. */
type Leido = readonly [ruta: string, como: readonly [cambio: number, bytes: number] | null];

/** Mientras se hace un papel cambia a cada rato: de él cuenta esto. */
const AVANCE = join('_control', 'avance.json');
const enQueVa = (avance: Avance | null) =>
  JSON.stringify([
    avance?.visitas,
    avance?.fechas,
    avance?.legajo,
    avance?.rubros,
    (avance?.papeles ?? []).map(({ rubro, nombre, estado, corrida }) => [
      rubro,
      nombre,
      estado,
      corrida,
    ]),
  ]);

const esLeido = (uno: unknown): uno is Leido => Array.isArray(uno) && typeof uno[0] === 'string';

/** El renglón en que lo dice, antes de su respuesta. */
export function loQueLeyo(salida: string): Leido[] {
  const renglon = salida.split('\n').find(uno => uno.startsWith('{"leyo"'));
  const { leyo } = (renglon ? JSON.parse(renglon) : {}) as { leyo?: unknown };
  return Array.isArray(leyo) ? leyo.filter(esLeido) : [];
}

const sigueIgual = (antes: Leido[1], ahora: Datos | null): boolean =>
  antes === null || ahora === null
    ? antes === ahora
    : antes[1] === ahora.bytes && Math.abs(antes[0] - ahora.cambio) < 1;

/** `siNoSeSabe`: lo que se supone de una carpeta que no está o no contesta, que no dice nada de las demás. */
async function cambioAlgo(
  puerta: Puerta,
  trabajo: string,
  lista: readonly Leido[],
  siNoSeSabe: boolean,
): Promise<boolean> {
  const cambios = await Promise.all(
    lista.map(([ruta, como]) =>
      puerta.datos(isAbsolute(ruta) ? ruta : join(trabajo, ruta)).then(
        ahora => !sigueIgual(como, ahora),
        () => siNoSeSabe,
      ),
    ),
  );
  return cambios.includes(true);
}

/** Un archivo que cambió sin que se le note la fecha se halla a más tardar en la siguiente hora. */
const COMPLETA = 60 * 60_000;
const RATO = 5 * 60_000;
const van = (cada: number) => Math.floor(Date.now() / cada);

/**
 * Para lo que un programa revisa cada cinco minutos: `cuando` sólo contesta otra cosa si desde su última respuesta cambió
 * algo de lo que leyó, también fuera de los registros, o si ya pasó la hora. Corre con `programa`.
 */
export function cadaRato(programa: CorrerPrograma): {
  programa: CorrerPrograma;
  cuando: Fuente<number>;
} {
  let ultima: { trabajo: string; lista: readonly Leido[]; rato: number; hora: number } | null =
    null;
  let veces = 0;
  return {
    async programa(nombre, args, opciones) {
      const suya = { trabajo: opciones?.cwd ?? '', rato: van(RATO), hora: van(COMPLETA) };
      const hecho = await programa(nombre, args, {
        ...opciones,
        conEntorno: { ...opciones?.conEntorno, VAREMO_LO_LEIDO: 'todo' },
      });
      ultima = { ...suya, lista: loQueLeyo(hecho.salida) };
      return hecho;
    },
    async cuando({ trabajo, puerta }) {
      const suya = ultima;
      // En otra auditoría corre de todos modos.
      if (suya?.trabajo !== trabajo || suya.rato === van(RATO)) return veces;
      suya.rato = van(RATO);
      // Si una carpeta no contesta, el programa dirá que no se sabe.
      if (suya.hora !== van(COMPLETA) || (await cambioAlgo(puerta, trabajo, suya.lista, true)))
        veces++;
      return veces;
    },
  };
}

export interface DelPanel extends Pick<Base, 'anotar' | 'programa'> {
  avance: Fuente<Avance | null>;
  alAcabar: () => void;
}

interface Como {
  /** Lo que mira además de los registros de las auditorías. */
  cuando?: readonly Fuente<unknown>[];
  /** Si todavía no hay de qué hablar, no corre. */
  soloSi?: Fuente<boolean>;
}

export function loQueContesta(
  { anotar, programa, avance, alAcabar }: DelPanel,
  orden: Orden,
  { cuando = [], soloSi }: Como = {},
): DelPrograma<Readonly<Record<string, unknown>>> {
  let leyo: { trabajo: string; lista: readonly Leido[] } | null = null;
  let veces = 0;

  const loLeido: Fuente<number> = async ({ trabajo, puerta }) => {
    if (leyo?.trabajo === trabajo && (await cambioAlgo(puerta, trabajo, leyo.lista, false))) {
      leyo = null;
      veces++;
    }
    return veces;
  };

  return respuestaDe({
    cuando: [
      loLeido,
      desde([avance], dicho => enQueVa(dicho)),
      deMemoria(() => hoyIso()),
      ...(soloSi ? [soloSi] : []),
      ...cuando,
    ],
    async correr(trabajo, vuelta) {
      if (soloSi && !(await soloSi(vuelta))) return {};
      const conLoLeido: CorrerPrograma = async (nombre, args, opciones) => {
        const hecho = await programa(nombre, args, {
          ...opciones,
          conEntorno: { VAREMO_LO_LEIDO: '1' },
        });
        const lista = loQueLeyo(hecho.salida).filter(([ruta]) => ruta !== AVANCE);
        leyo = { trabajo, lista };
        return hecho;
      };
      const dicho = await preguntar(conLoLeido, orden, trabajo);
      return esRegistro(dicho) ? dicho : null;
    },
    alAcabar,
    anotar,
  });
}
