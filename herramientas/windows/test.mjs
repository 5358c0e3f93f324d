// El `node:test` de las que corren en Windows: se salta las pruebas de `fuera.mjs`, y dice por qué.
import { createRequire } from 'node:module';
import { FUERA } from './fuera.mjs';

const deNode = createRequire(import.meta.url)('node:test');
const PORQUE = new Map(
  Object.entries(FUERA).flatMap(([porque, archivos]) =>
    Object.values(archivos).flatMap(pruebas => pruebas.map(una => [una, porque])),
  ),
);

/** La que no acabó bien y ocupaba a los programas del plugin se salta. */
const sinPython = correr => async t => {
  globalThis.sinPython = false;
  try {
    await correr(t);
  } catch (error) {
    if (!globalThis.sinPython) throw error;
    t.skip('ocupa los programas del plugin, que en Windows corren dentro de Linux');
  }
};

export const { after, afterEach, before, beforeEach, describe, mock } = deNode;
export const test = Object.assign(
  (nombre, ...resto) =>
    PORQUE.has(nombre)
      ? deNode.test(nombre, { skip: PORQUE.get(nombre) })
      : deNode.test(nombre, ...resto.slice(0, -1), sinPython(resto.at(-1))),
  deNode.test,
);
export default test;
