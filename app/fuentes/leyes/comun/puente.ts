// Lo que la página pide de las leyes oficiales, de los libros del despacho y de las normas que se citan.
import { avisa, pide } from '../../../cimientos/puente/comun/tabla.ts';
import type { LawsState, RegistroDeLeyes } from './registros.ts';

/** La norma quedó abierta; `texto` dice dónde y qué buscar ahí. */
export type NormOpened =
  { ok: true; nombre: string; texto: string; url?: string } | { error: string };

export const leyes = {
  leyes: pide<() => LawsState>('leyes:leer', { callada: true }),
  guardarLeyes:
    pide<(cambio: Partial<Pick<RegistroDeLeyes, 'eleccion' | 'estados'>>) => LawsState>(
      'leyes:guardar',
    ),
  abrirNovedades: pide<() => { texto: string } | { error: string }>('leyes:novedades'),
  /** Abre una liga de las novedades, y ninguna otra. */
  abrirLiga: pide<(url: string) => boolean>('liga:abrir'),
  subirNormas: pide<() => { datos: LawsState; errores: string[] }>('leyes:subir'),
  quitarNorma: pide<(id: string) => LawsState>('leyes:quitar'),
  verNorma: pide<(cita: string) => NormOpened>('norma:ver'),
  alLeyes: avisa<LawsState>('leyes:estado'),
};
