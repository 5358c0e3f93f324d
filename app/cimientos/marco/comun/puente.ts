// Lo que la página pide sobre cómo se ve la aplicación y las palabras que usa.
import type { Termino } from '../../glosario/comun/glosario.ts';
import { avisa, pide } from '../../puente/comun/tabla.ts';
import type { TextSizeView } from './letra.ts';

export const marco = {
  letra: pide<() => TextSizeView>('letra:leer'),
  ponerLetra: pide<(tamano: string) => TextSizeView>('letra:poner'),
  ponerTexto: pide<(tamano: string) => TextSizeView>('letra:texto'),
  alLetra: avisa<TextSizeView>('letra:cambio'),
  glosario: pide<() => { terminos: Termino[] }>('glosario:leer', { callada: true }),
};
