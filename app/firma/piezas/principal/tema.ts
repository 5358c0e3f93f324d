import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import type { EnEsta } from '../../../cimientos/panel/principal/en_esta.ts';
import { crearDelSocio } from './crear.ts';
import { ejemplo } from './ejemplo.ts';

export const delSocio = ({ fechas }: { fechas: { enEsta: EnEsta } }) => ({
  da: { respuestas: crearDelSocio(fechas), ejemplo } satisfies Da,
});
