/*
 * Joins the real help answers, which open addresses through the desktop base, with the ones used
 * for photos.
 */
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import { crearAyuda } from './ayuda.ts';
import { ejemplo } from './ejemplo.ts';

export const ayuda = ({ base }: { base: Pick<Base, 'escritorio'> }) => ({
  da: { respuestas: crearAyuda(base.escritorio.abrirConSuPrograma), ejemplo } satisfies Da,
});
