import type { Globales } from '../app/casa/renderer/globales.ts';
import type { Anotado } from './pagina/puente.ts';

declare global {
  interface Window extends Globales, Anotado {}
}
