import type { Globales } from '../app/casa/renderer/globales.ts';

declare global {
  interface Window extends Globales {}
}
