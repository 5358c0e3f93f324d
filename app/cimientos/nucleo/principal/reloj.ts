// El ritmo de la aplicación abierta: qué corre al cargar la página, qué se repite y qué corre cuando
// la compu despierta. Cada tema da lo suyo; aquí, cómo se cumple.
import type { Escritorio, Ventana } from '../../../../escritorio/tipos.ts';
import { type Anotar, aparte } from './aparte.ts';

export const SEGUNDO = 1000;
export const MINUTO = 60 * SEGUNDO;
export const HORA = 60 * MINUTO;

const PRISA = Number(process.env.VAREMO_PRISA) || 1;
/** Lo que pasa entre preguntarle algo a otra compu y volver a preguntárselo. Una prueba no lo espera entero. */
export const entreVeces = (ms: number): number => ms / PRISA;

/** Sin ver la hora más que esto, la compu se durmió o la aplicación estaba cerrada. */
const SE_DURMIO = 5 * MINUTO;

/** Quien ve la hora a cada rato sabe así desde cuándo está despierta la compu, con la aplicación abierta. */
export function crearDespierta(ahora: () => number): () => number {
  let vista = Number.NEGATIVE_INFINITY;
  let desde = 0;
  return () => {
    const hoy = ahora();
    // También si se corrigió el reloj: esa hora todavía no llega.
    if (Math.abs(hoy - vista) > SE_DURMIO) desde = hoy;
    vista = hoy;
    return desde;
  };
}

type Tarea = () => unknown;
export type Renglon = readonly [ms: number, tarea: Tarea];

export interface Ritmo {
  /** Contado desde que la página cargó por primera vez. */
  alAbrir: readonly Renglon[];
  cada: readonly Renglon[];
  alDespertar: readonly Renglon[];
}

interface Piezas {
  ventana: Pick<Ventana, 'alCargar'>;
  escritorio: Pick<Escritorio, 'al'>;
  esperarLinux: () => Promise<void>;
  anotar: Anotar;
}

export function andar(ritmo: Ritmo, { ventana, escritorio, esperarLinux, anotar }: Piezas): void {
  const corriendo = new Set<Tarea>();

  /** Una tarea que sigue de la vuelta pasada no empieza otra vez. */
  async function correr(tarea: Tarea): Promise<void> {
    if (corriendo.has(tarea)) return;
    corriendo.add(tarea);
    await aparte(tarea, anotar);
    corriendo.delete(tarea);
  }

  let cargada = false;
  ventana.alCargar(() => {
    if (cargada) return;
    cargada = true;
    for (const [ms, tarea] of ritmo.alAbrir)
      setTimeout(() => void esperarLinux().then(() => correr(tarea)), ms);
  });
  // En los mismos instantes: despertar a este proceso cuesta más que casi todo lo que se repite.
  const desde = Date.now();
  function repetir(ms: number, tarea: Tarea): void {
    const falta = ms - ((Date.now() - desde) % ms);
    // El que despertó apenas antes de su hora ya cumplió.
    const pausa = falta < ms / 2 ? falta + ms : falta;
    setTimeout(() => {
      repetir(ms, tarea);
      void correr(tarea);
    }, pausa);
  }
  for (const [ms, tarea] of ritmo.cada) repetir(ms, tarea);
  escritorio.al('despertar', () => {
    for (const [ms, tarea] of ritmo.alDespertar) setTimeout(correr, ms, tarea);
  });
}
