// Las copias del despacho, como las dejó la última bajada. Bajar cuesta (un programa, la nube y descifrar), así que
// quienes lo piden juntos esperan la misma, y vale unos segundos.
import { esRegistro, registros } from '../../../../cimientos/nucleo/comun/formas.ts';
import type { Base } from '../../../../cimientos/nucleo/principal/base.ts';
import { aLoMas } from '../../../../cimientos/nucleo/principal/plazo.ts';
import { entreVeces, MINUTO, SEGUNDO } from '../../../../cimientos/nucleo/principal/reloj.ts';
import { leerNegativa, ultimoJson } from '../../../../cimientos/programas/principal/respuesta.ts';
import type { ProgramResult } from '../../../../cimientos/programas/principal/tipos.ts';
import {
  type ProblemaDeCopias,
  problemaDeCopias,
} from '../../../../despacho/cuenta/comun/copias.ts';
import { lasQueSeSiguen } from '../../comun/las_que_cuentan.ts';
import type { CopyEntry, CopyListing } from '../../comun/registros.ts';
import { NO_SE_TRAJERON } from '../../comun/tabla.ts';

const VALE = entreVeces(30 * SEGUNDO);
/** Desde aquí, a quien mira se le baja otra vez y, si la nube tarda, se le dice que viene. */
export const VIEJA = 3 * MINUTO;
export const paraVer = ({ r, t }: { t: number; r: CopyListing }, ahora: number): CopyListing =>
  ahora - t < VIEJA ? r : { ...r, viene: true };
/** La primera trae todas las del despacho, y puede ser con una red lenta. */
const LIMITE = 15 * MINUTO;
/** Lo más que se espera a la nube para enseñar lo que ya está en esta compu. */
const PACIENCIA = 2 * SEGUNDO;

const SIN_PYTHON = `${NO_SE_TRAJERON}: falta Python 3.14 en esta compu. Varemo lo trae adentro: vuelve a instalar Varemo.`;
const SIN_LINUX = `${NO_SE_TRAJERON}: Linux, donde corren los programas de Varemo, todavía no está listo. Recién prendida la compu puede tardar un minuto; si falta prepararla, se hace una sola vez, en unos 10.`;

export type Bajadas = CopyListing | { sinNube: true };

export interface Piezas extends Pick<Base, 'anotar' | 'programa'> {
  carpeta: () => string;
  /** Como se llega a ella desde aquí: en Windows, el programa dice cómo se llama allá adentro. */
  carpetaAlcanzable: <T>(ruta: T) => T;
  hayNube: () => Promise<boolean>;
  /** Le dice a la nube si a esta compu le llegan las copias. */
  avisarEstado: (problema: ProblemaDeCopias | null) => unknown;
  /** Lo que se borró de aquí porque la persona ya no lo puede ver. */
  alBorrar: (borradas: NonNullable<CopyListing['borradas']>) => unknown;
  /** La nube contestó: sale lo que esperaba por ella. */
  alContestar: (dijo: CopyListing) => unknown;
  /** Llegó algo nuevo, y alguien ya había recibido lo de antes. */
  alLlegar: () => unknown;
  /** Cada lista que llega, ya guardada. */
  alBajar: (lista: CopyListing) => unknown;
  ahora?: () => number;
  paciencia?: number;
}

const esCopia = (una: unknown): una is CopyEntry =>
  esRegistro(una) && typeof una.empresa === 'string' && typeof una.compu === 'string';

/** De lo que contesta el programa, sólo lo que tiene la forma que se espera. */
export function comoListado(dicho: unknown): CopyListing | null {
  if (!esRegistro(dicho)) return null;
  const { vistas, sin_copia, borradas } = dicho;
  return {
    ...dicho,
    ...(vistas !== undefined && {
      vistas: lasQueSeSiguen((Array.isArray(vistas) ? vistas : []).filter(esCopia)),
    }),
    ...(sin_copia !== undefined && {
      sin_copia: registros(sin_copia),
    }),
    borradas: registros(borradas),
  } as CopyListing;
}

type Fallo = Pick<ProgramResult, 'salida' | 'sinLinux' | 'sinPython'>;

export function porQueNo({ salida, sinLinux, sinPython }: Fallo): CopyListing {
  if (sinPython || /necesita Python 3\.14/.test(salida)) return { error: SIN_PYTHON };
  return sinLinux ? { error: SIN_LINUX, sinLinux } : { error: `${NO_SE_TRAJERON}.` };
}

/** Sin la nube se sigue viendo lo que ya estaba aquí, y como lo veía esa persona. */
function sinPerder(nuevo: CopyListing, antes: CopyListing | undefined): CopyListing {
  if (!nuevo.sin_red || !antes?.vistas) return nuevo;
  return {
    ...nuevo,
    ...(!nuevo.vistas?.length && { vistas: antes.vistas }),
    ...(nuevo.todas === undefined && antes.todas !== undefined && { todas: antes.todas }),
  };
}

/** Cambia si llegó otra copia, o una más nueva. */
const deCuando = ({ vistas = [] }: CopyListing): string =>
  vistas.map(una => [una.empresa, una.ejercicio, una.compu, una.hora].join()).join('|');

export function crearBajar(piezas: Piezas) {
  const { anotar, programa, ahora = Date.now, paciencia = PACIENCIA } = piezas;
  let guardada: { t: number; r: CopyListing } | null = null;
  let copias: readonly CopyEntry[] = [];
  let bajando: Promise<CopyListing> | null = null;
  /** Se olvidó mientras venía una en camino: ésa ya es vieja. */
  let vez = 0;

  /** Alguien recibió lo de antes, y espera a que se le diga que llegó lo de hoy. */
  let esperan = false;
  let deAqui: Promise<CopyListing> | null = null;

  async function pedir(que: 'bajar' | 'las_de_aqui') {
    const hecho = await programa('vista.py', [que, '--json'], {
      conEntorno: { VAREMO_VISTAS: piezas.carpeta() },
      limite: LIMITE,
    });
    const dicho = comoListado(ultimoJson(hecho.salida));
    for (const una of dicho?.vistas ?? [])
      if (una.carpeta) una.carpeta = piezas.carpetaAlcanzable(una.carpeta);
    return { hecho, dicho };
  }

  async function leerLasDeAqui(): Promise<CopyListing> {
    const esta = vez;
    const { dicho } = await pedir('las_de_aqui');
    const como = { sin_red: true, viene: true };
    // Ya las puede ver otra persona, o nadie.
    if (esta !== vez) return { vistas: [], ...como };
    // Lo de hoy pudo llegar mientras; si no, ya se pueden abrir.
    guardada ??= { t: 0, r: { vistas: [], ...dicho, ...como } };
    copias = guardada.r.vistas ?? copias;
    return guardada.r;
  }

  async function bajar(): Promise<CopyListing> {
    const { hecho, dicho } = await pedir('bajar');
    const nuevo = dicho ?? porQueNo(hecho);
    if (!dicho) {
      const ultimo = leerNegativa(hecho.salida).error.slice(0, 200);
      anotar(`las copias: ${ultimo || 'sin salida'}`);
    }
    piezas.avisarEstado(problemaDeCopias(hecho.salida, { ...nuevo, sinPython: hecho.sinPython }));
    if (nuevo.borradas?.length) await piezas.alBorrar(nuevo.borradas);
    if (!nuevo.sin_red) piezas.alContestar(nuevo);
    return sinPerder(nuevo, guardada?.r);
  }

  async function bajarLaDeHoy(): Promise<CopyListing> {
    for (;;) {
      const esta = vez;
      const r = await bajar();
      if (esta !== vez) continue;
      // Si no se pudieron traer no llegó nada: lo que se está viendo se queda.
      const hayNuevas = guardada && r.vistas && deCuando(guardada.r) !== deCuando(r);
      guardada = { t: ahora(), r };
      copias = r.vistas ?? copias;
      piezas.alBajar(r);
      if (esperan || hayNuevas) piezas.alLlegar();
      esperan = false;
      return r;
    }
  }

  async function bajarVistas(forzar = false): Promise<Bajadas> {
    if (!(await piezas.hayNube())) return { sinNube: true };
    if (!bajando && !forzar && guardada && Math.abs(ahora() - guardada.t) < VALE) return guardada.r;
    bajando ??= bajarLaDeHoy().finally(() => {
      bajando = null;
    });
    return bajando;
  }

  return {
    bajarVistas,
    /** Para enseñarlas: si la nube tarda, contesta lo que ya estaba en esta compu, y avisa al llegar lo de hoy. */
    async bajarPronto(forzar = false): Promise<Bajadas> {
      const pronto = await aLoMas(paciencia, bajarVistas(forzar));
      if (pronto) return pronto;
      if (guardada) {
        esperan = true;
        return paraVer(guardada, ahora());
      }
      deAqui ??= leerLasDeAqui().finally(() => {
        deAqui = null;
      });
      const r = await deAqui;
      if (r.viene) esperan = true;
      return r;
    },
    /** La última, sin preguntar; null si en esta corrida no se ha bajado ninguna. */
    ultima: () => guardada,
    /** Las que se pueden abrir, y en las que se decide: una vuelta que falló no las quita. */
    copias: () => copias,
    /** Cambió quién las puede ver: la siguiente mirada baja otra vez. */
    olvidar(): void {
      guardada = null;
      copias = [];
      vez += 1;
    },
  };
}

export type Lista = ReturnType<typeof crearBajar>;
