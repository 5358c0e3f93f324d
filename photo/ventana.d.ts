import type { Globales } from '../app/renderer/globales.ts';

declare global {
  interface Window extends Globales {}
}
