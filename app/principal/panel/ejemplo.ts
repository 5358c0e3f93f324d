// Lo que contesta el panel mientras la aplicación se fotografía: el que puso la escena, o ninguno.
import type { panel } from '../../comun/panel/puente.ts';
import type { VisorRecord } from '../../comun/panel/registro.ts';
import type { Respuestas } from '../../comun/puente/tabla.ts';

export const foto = { visor: null as VisorRecord | null };

export const ejemplo: Respuestas<typeof panel> = { visor: () => foto.visor };
