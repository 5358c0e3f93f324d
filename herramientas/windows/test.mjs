// El `node:test` de las que corren en Windows: la prueba que no acaba bien y pidió algo que ahí no hay se salta, y dice
// qué. Quien no puede darlo lo deja dicho en `noHay`.
import { createRequire } from 'node:module';

const deNode = createRequire(import.meta.url)('node:test');

const conLoQueHay = correr => async t => {
  globalThis.noHay = null;
  try {
    await correr(t);
  } catch (error) {
    if (!globalThis.noHay) throw error;
    t.skip(`aquí no hay ${globalThis.noHay}`);
  }
};

export const { after, afterEach, before, beforeEach, describe, mock } = deNode;
export const test = Object.assign(
  (nombre, ...resto) => deNode.test(nombre, ...resto.slice(0, -1), conLoQueHay(resto.at(-1))),
  deNode.test,
);
export default test;
