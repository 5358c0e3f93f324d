// Arma el objeto `varemo` que la página ve, a partir de la tabla del puente. Corre antes que
// cualquier guion de la página, con el hilo que le da el escritorio.
import { PUENTE } from '../comun/puente.ts';
import { armarPuente, type Hilo } from './armar_puente.ts';

declare const escritorio: Hilo;

Object.defineProperty(globalThis, 'varemo', {
  value: armarPuente(PUENTE, escritorio),
  enumerable: true,
});
