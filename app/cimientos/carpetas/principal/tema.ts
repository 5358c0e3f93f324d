import type { Da } from '../../nucleo/principal/tema.ts';
import * as cuadernos from './cuadernos.ts';

export const carpetas = () => ({ da: { alSalir: [cuadernos.acabar] } satisfies Da });
