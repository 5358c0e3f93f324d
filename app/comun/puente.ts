// Todo lo que cruza entre la página y el proceso principal, tema por tema.
import { chat } from './chat/puente.ts';
import { marco } from './marco/puente.ts';
import { nube } from './nube/puente.ts';
import { nucleo } from './nucleo/puente.ts';
import { version } from './version/puente.ts';

export const PUENTE = { ...chat, ...marco, ...nube, ...nucleo, ...version };
