// El plano de la casa y los caminos de cada barrio dicen dónde está cada cosa: ahí tiene que estar.
import assert from 'node:assert/strict';
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { RAIZ } from './cimientos/nucleo/principal/lugares.ts';

/** Se baja en una compu con internet. */
const SE_ARMA = new Set(['plugin/sector_inegi.json']);
const DE_LA_CASA = /^(?:app|celular|docs|escritorio|herramientas|photo|plugin|suplentes|windows)\//;
/** `app/BARRIO/TEMA/comun/`, `calidad/*.ts` o `crear(…)` no son de nadie. */
const ES_FORMA = /\p{Lu}{3,}|[*<>{}()…]/u;

test('lo que nombran las guías está donde dicen', () => {
  const caminos = readdirSync(join(RAIZ, 'app')).map(barrio => join('app', barrio, 'CAMINOS.md'));
  const guias = ['ARQUITECTURA.md', 'README.md', ...caminos].filter(una =>
    existsSync(join(RAIZ, una)),
  );
  assert.ok(guias.length > 5);
  const perdidas = guias.flatMap(guia => {
    const texto = readFileSync(join(RAIZ, guia), 'utf8');
    const nombradas = [...texto.matchAll(/`([^`\n]+)`/g)].map(([, dice]) =>
      dice!.replace(/(\.(?:py|mjs)) .*/, '$1'),
    );
    const ligas = [...texto.matchAll(/\]\(([^)#\s]+)\)/g)]
      .map(([, liga]) => liga!)
      .filter(liga => !/^https?:/.test(liga))
      .map(liga => join(guia, '..', liga));
    return [...nombradas.filter(una => DE_LA_CASA.test(una) && !ES_FORMA.test(una)), ...ligas]
      .filter(una => !SE_ARMA.has(una) && !existsSync(join(RAIZ, una)))
      .map(una => `${guia}: ${una}`);
  });
  assert.deepEqual(perdidas, []);
});
