// Las paradas de la corrida, en su orden de siempre.
import type { Escena } from './escena.ts';
import { acceso } from './escenas/acceso.ts';
import { apariencia } from './escenas/apariencia.ts';
import { buscar } from './escenas/buscar.ts';
import { cuenta } from './escenas/cuenta.ts';
import { glosario } from './escenas/glosario.ts';
import { inicio } from './escenas/inicio.ts';
import { lateral } from './escenas/lateral.ts';
import { red } from './escenas/red.ts';

export const ORDEN: readonly Escena[] = [
  inicio,
  lateral,
  apariencia,
  buscar,
  glosario,
  cuenta,
  red,
  acceso,
];
