// Las copias de las auditorías que se trabajan en equipo, al día sin el asistente: la revisión de cada día
// la hace una sola compu, y las demás seguirían con lo de ayer.
import { basename, join } from 'node:path';
import { esRegistro, textos } from '../../../cimientos/nucleo/comun/formas.ts';
import {
  abiertosDe,
  anoPedido,
  enElAno,
  enSuAno,
  yaCerro,
} from '../../../cimientos/nucleo/principal/ano.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { entreCompusPrendido } from '../../../cimientos/nucleo/principal/candados.ts';
import { crearCuaderno } from '../../../cimientos/nucleo/principal/cuaderno.ts';
import { aLoMas } from '../../../cimientos/nucleo/principal/plazo.ts';
import { crearDespierta } from '../../../cimientos/nucleo/principal/reloj.ts';
import { ultimoJson } from '../../../cimientos/programas/principal/respuesta.ts';
import type { ProgramResult } from '../../../cimientos/programas/principal/tipos.ts';
import type { RutinaVista } from '../../../fila/rutina/comun/horario.ts';
import { type CopiaAlDia, notaDeLoNuevo, type PorRevisar } from '../comun/lo_nuevo.ts';
import type { ComoAcabo } from '../comun/registros.ts';
import { type CopiaSola, limitar, RUTINA, tocaCopia } from '../comun/solas.ts';
import { noDejaLeer, PROGRAMA } from './copiar.ts';
import type { Fondo } from './fondo.ts';

type DeLaBase = Pick<
  Base,
  'abierta' | 'anotar' | 'datos' | 'estado' | 'foto' | 'linux' | 'programa' | 'registro' | 'sistema'
>;

export interface PiezasDeSolas extends DeLaBase {
  contando: <T>(que: () => Promise<T>) => Promise<T>;
  comoAcabo: (hecho: ProgramResult) => ComoAcabo;
  fondo: Pick<Fondo, 'copiaInicialDe' | 'acabo'>;
  /** El asistente de esa auditoría, o su revisión del día, está trabajando. */
  trabaja: (trabajo: string) => boolean;
  alFaltarPermiso: () => void;
  otraVuelta: () => void;
  /** Esta compu está unida a la nube de un despacho. */
  hayNube: () => Promise<boolean>;
  rutina: (() => Promise<RutinaVista>) | null;
  /** La vuelta cuya revisión de esa auditoría hace hoy otra compu. */
  porOtra: ((trabajo: string) => number | undefined) | null;
  ahora?: () => number;
  paciencia?: number;
}

/** Lo más que se espera a que una auditoría se ponga al día; lo que falte sigue por su cuenta. */
const PACIENCIA = 5 * 60_000;
/** Y lo que un mensaje con archivos espera a que estén en su copia. */
const UN_MOMENTO = 20_000;
/** La red o la nube pueden conectarse después que Varemo: la que no se pudo se intenta otra vez. */
const OTRO_INTENTO = 30 * 60_000;
/** Lo que se espera a que su revisión las copie: sin límite de Claude, o sin preparar, puede no correr en días. */
const SU_REVISION = 30 * 60_000;
const SIN_ACABAR: readonly CopiaAlDia[] = [
  {
    rol: 'cliente',
    sinBajar: 0,
    error:
      'todavía no acaba, porque trae mucho o porque no contesta. Lo que falte sigue llegando solo.',
    porRevisar: null,
  },
];

const hechasDe = (leido: unknown): Record<string, CopiaSola> =>
  Object.fromEntries(
    Object.entries(esRegistro(leido) ? leido : {}).filter(
      (una): una is [string, CopiaSola] => esRegistro(una[1]) && typeof una[1].cuando === 'string',
    ),
  );

export interface LoNuevo {
  nota: string;
  dicho(): Promise<void>;
}

export function crearSolas(piezas: PiezasDeSolas) {
  const { abierta, anotar, comoAcabo, linux, programa, registro, ahora = Date.now } = piezas;
  const cuaderno = crearCuaderno(join(piezas.datos, 'copias_solas.json'), hechasDe);
  const copiando = new Map<string, Promise<unknown>>();
  const despierta = crearDespierta(ahora);
  let vigilando = false;

  /** De una en una en cada auditoría: dos copias de la misma carpeta se estorban, y una detenida no detiene a las demás. */
  async function solo<T>(trabajo: string, que: () => Promise<T>): Promise<T> {
    while (copiando.has(trabajo)) await copiando.get(trabajo)!.catch(() => {});
    const esta = que();
    copiando.set(trabajo, esta);
    try {
      return await esta;
    } finally {
      copiando.delete(trabajo);
    }
  }

  const anotarCopia = (trabajo: string, como: Omit<CopiaSola, 'cuando'>) =>
    cuaderno
      .cambiar(hechas =>
        limitar(
          { ...hechas, [enSuAno(trabajo)]: { cuando: new Date(ahora()).toISOString(), ...como } },
          registro.leerRegistro().recientes,
        ),
      )
      .catch(() => {});

  /** Si se trabaja en equipo; null si no se supo. */
  async function enEquipo(trabajo: string): Promise<boolean | null> {
    const { codigo, salida } = await programa('equipo.py', ['estado', '--json'], { cwd: trabajo });
    const dicho = ultimoJson(salida);
    return codigo === 0 && esRegistro(dicho) ? dicho.activo === true : null;
  }

  async function copiar(trabajo: string, motivo: string): Promise<CopiaAlDia[]> {
    const como = { nuevo: 0, cambio: 0, sinBajar: 0, error: null as CopiaSola['error'] };
    const copias: CopiaAlDia[] = [];
    for (const rol of ['cliente', 'equipo'] as const) {
      const hecho = await programa(PROGRAMA, [rol, '--sola', '--json'], { cwd: trabajo });
      const dicho = ultimoJson(hecho.salida);
      const { cuenta, sin_bajar, por_revisar } =
        hecho.codigo === 0 && esRegistro(dicho) ? dicho : {};
      const sinBajar = Array.isArray(sin_bajar) ? sin_bajar.length : 0;
      if (esRegistro(cuenta)) {
        como.nuevo += Number(cuenta.nuevo) || 0;
        como.cambio += Number(cuenta.cambio) || 0;
        como.sinBajar += sinBajar;
      } else if (noDejaLeer(hecho)) como.error = 'sin_permiso';
      else como.error ??= 'no_se_pudo';
      // Si no se pudo, la que ya estaba entera sigue estándolo.
      if (esRegistro(cuenta) && sinBajar === 0) piezas.fondo.acabo(trabajo, rol, comoAcabo(hecho));
      copias.push({
        rol,
        sinBajar,
        error: esRegistro(cuenta) ? null : comoAcabo(hecho).error,
        porRevisar: esRegistro(por_revisar) ? (por_revisar as unknown as PorRevisar) : null,
      });
    }
    // Al salir se cortó: al volver a abrir le sigue tocando.
    if (piezas.estado.saliendo) return copias;
    await anotarCopia(trabajo, como);
    const sinBajar = como.sinBajar ? `, ${como.sinBajar} sin bajar` : '';
    anotar(
      `copias: «${basename(trabajo)}» al día sin el asistente (${motivo}): ${como.nuevo} nuevos, ${como.cambio} cambiados${sinBajar}${como.error ? `; ${como.error}` : ''}`,
    );
    if (abierta() === trabajo) {
      if (como.error === 'sin_permiso') piezas.alFaltarPermiso();
      piezas.otraVuelta();
    }
    return copias;
  }

  /** Las de ese año no las pone al día nadie más, y a esta hora le toca; contesta por qué. */
  async function porQueLeToca(trabajo: string, rutina: RutinaVista): Promise<string | null> {
    const { error, cuando } = (await cuaderno.leer())[enSuAno(trabajo)] ?? {};
    const otraVez = error === 'no_se_pudo' && ahora() - Date.parse(cuando ?? '') >= OTRO_INTENTO;
    const toca = tocaCopia(rutina, ahora(), otraVez ? undefined : cuando);
    if (toca === null) return null;
    // Con el legajo cerrado se quedan como se firmaron.
    if (await yaCerro(trabajo).catch(() => false)) return null;
    const deOtra = piezas.porOtra?.(trabajo) === toca;
    // El que se ve lo copia su propia revisión, si corre: la de una compu dormida, al despertar.
    const seVe =
      abierta() === trabajo && (await registro.ejercicioEnVista(trabajo)) === anoPedido(trabajo);
    const lleva = ahora() - Math.max(toca, despierta());
    const laEspera = rutina.modo === 'sola' && !rutina.pausada && lleva < SU_REVISION;
    if (seVe && laEspera && !deOtra) return null;
    const suyo = await enEquipo(trabajo);
    if (suyo === false) await anotarCopia(trabajo, { sinEquipo: true });
    if (!suyo) return null;
    return deOtra ? 'la revisión de hoy la hace otra compu' : 'a su hora';
  }

  async function vuelta(): Promise<void> {
    const rutina = (await piezas.rutina?.()) ?? RUTINA;
    for (const { trabajo, alta } of await registro.auditoriasDeLaCompu()) {
      if (alta.ejemplo || copiando.has(trabajo)) continue;
      // Mientras alguien más use sus copias, le sigue tocando: en un minuto se vuelve a ver.
      if (piezas.trabaja(trabajo) || (await piezas.fondo.copiaInicialDe(trabajo))) continue;
      const suyos: [ejercicio: string, motivo: string][] = [];
      for (const ejercicio of await abiertosDe(trabajo, alta).catch(() => [])) {
        const motivo = await enElAno(trabajo, ejercicio, () => porQueLeToca(trabajo, rutina));
        if (motivo) suyos.push([ejercicio, motivo]);
      }
      if (suyos.length === 0) continue;
      await aLoMas(
        PACIENCIA,
        solo(trabajo, async () => {
          for (const [ejercicio, motivo] of suyos)
            await enElAno(trabajo, ejercicio, () => piezas.contando(() => copiar(trabajo, motivo)));
        }),
      );
      return;
    }
  }

  return {
    /** A lo más una auditoría por vuelta. */
    async vigilarCopiasSolas(): Promise<void> {
      if (piezas.foto || vigilando || !piezas.estado.ventana) return;
      if (linux.activo() && !linux.listo()) return;
      vigilando = true;
      try {
        if ((await piezas.hayNube()) && entreCompusPrendido(piezas.sistema)) await vuelta();
      } finally {
        vigilando = false;
      }
    },
    /**
     * Pone al día las copias antes de que el asistente las revise. Con `revisar` contesta lo que llegó, para
     * decírselo; `dicho` corre cuando ya lo sabe.
     */
    async traerLoNuevo(trabajo: string, revisar: boolean): Promise<LoNuevo | null> {
      // Mientras se copia por primera vez, su propio aviso lo dice.
      if (piezas.foto || (await piezas.fondo.copiaInicialDe(trabajo))) return null;
      const llegan = solo(trabajo, () => piezas.contando(() => copiar(trabajo, 'para revisarlas')));
      // Una carpeta que no contesta no deja sin respuesta a quien la pidió.
      const copias = (await aLoMas(piezas.paciencia ?? PACIENCIA, llegan)) ?? SIN_ACABAR;
      const seDicen = revisar
        ? copias
        : copias
            .filter(una => una.error || una.sinBajar > 0)
            .map(una => ({ ...una, porRevisar: null }));
      if (seDicen.length === 0) return null;
      return {
        nota: notaDeLoNuevo(seDicen),
        async dicho() {
          for (const { rol, porRevisar } of revisar ? copias : [])
            if (porRevisar?.cuantos)
              await programa(PROGRAMA, [rol, '--revisado', String(porRevisar.hasta), '--json'], {
                cwd: trabajo,
              });
        },
      };
    },
    /**
     * Lo que se acaba de dejar en la carpeta del equipo llega a su copia, que es donde el asistente lo abre. Contesta dónde
     * quedó; null si todavía viene en camino.
     */
    async traerDelEquipo(trabajo: string, archivos: readonly string[]): Promise<string | null> {
      const args = ['equipo', '--sola', '--json'];
      const llega = solo(trabajo, () =>
        piezas.contando(() => programa(PROGRAMA, args, { cwd: trabajo })),
      );
      const hecho = await aLoMas(piezas.paciencia ?? UN_MOMENTO, llega);
      const dicho = hecho?.codigo === 0 ? ultimoJson(hecho.salida) : null;
      if (!esRegistro(dicho) || !esRegistro(dicho.por_revisar)) return null;
      const sinBajar = textos(dicho.sin_bajar);
      return archivos.some(uno => sinBajar.includes(uno)) ? null : String(dicho.por_revisar.en);
    },
    /** La de una auditoría nueva espera a la siguiente hora de la rutina. */
    async anotarAlta(trabajo: string): Promise<void> {
      const hechas = await cuaderno.leer().catch(() => null);
      if (hechas && !hechas[enSuAno(trabajo)]) await anotarCopia(trabajo, { alta: true });
    },
  };
}
