// Todo lo que cruza entre la página y el proceso principal, tema por tema.
import { marco } from './marco/puente.ts';
import { nube } from './nube/puente.ts';
import { nucleo } from './nucleo/puente.ts';
import { version } from './version/puente.ts';

export const PUENTE = { ...marco, ...nube, ...nucleo, ...version };
