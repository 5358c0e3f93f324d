// La sesión de la auditoría en pantalla, por el puente.
import type { Puente } from '../../comun/puente/tabla.ts';
import type { sesiones } from '../../comun/sesiones/puente.ts';
import type { adjuntos } from '../../comun/sesiones/puente_adjuntos.ts';
import { varemo } from '../puente.ts';

export const sesion = varemo as unknown as Puente<typeof sesiones & typeof adjuntos>;
