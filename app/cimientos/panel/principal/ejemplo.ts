// Lo que contesta el panel mientras la aplicación se fotografía: el que puso la escena, o ninguno.

import type { VisorRecord } from '../../../casa/comun/claves.ts';
import type { Respuestas } from '../../puente/comun/tabla.ts';
import type { panel } from '../comun/puente.ts';

export const foto = { visor: null as VisorRecord | null };

export const ejemplo: Respuestas<typeof panel> = { visor: () => foto.visor };
