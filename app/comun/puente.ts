// Todo lo que cruza entre la página y el proceso principal, tema por tema.
import { nucleo } from './nucleo/puente.ts';

export const PUENTE = { ...nucleo };
