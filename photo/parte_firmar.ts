// «Antes de firmar», con lo que su socio sabe antes de fechar el informe.
import { ejemplo } from '../app/firma/antes/comun/ejemplo.ts';
import { verAntes } from '../app/firma/antes/comun/ver.ts';
import type { Js } from './pagina.ts';

const LISTA = '#firmar-mas';

/** Las frases de siempre con otras: lo que impide, al final de lo suyo; lo que sólo se avisa, al principio. */
export function conFrases({ impide = [], mas = [] }: { impide?: string[]; mas?: string[] }) {
  const suyas = ejemplo();
  const dicho = {
    ...suyas,
    impide: [...suyas.impide, ...impide],
    mas: [...mas, ...suyas.mas],
  };
  return { antes: verAntes({ antes_de_firmar: dicho }) };
}

/** Cada frase como se lee ahí, entera aunque esté cortada. */
export const frasesDelSocio = (js: Js): Promise<string[]> =>
  js(
    lista =>
      [...document.querySelectorAll(`${lista} > *`)]
        .filter(una => una.checkVisibility())
        .map(una => (una.querySelector('.renglon-largo') ?? una).textContent!),
    LISTA,
  );
