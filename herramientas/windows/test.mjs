// El `node:test` de las que corren en Windows: se salta las pruebas de `fuera.mjs`, y dice por qué.
import { createRequire } from 'node:module';
import { FUERA } from './fuera.mjs';

const deNode = createRequire(import.meta.url)('node:test');
const PORQUE = new Map(
  Object.entries(FUERA).flatMap(([porque, archivos]) =>
    Object.values(archivos).flatMap(pruebas => pruebas.map(una => [una, porque])),
  ),
);

export const { after, afterEach, before, beforeEach, describe, mock } = deNode;
export const test = Object.assign(
  (nombre, ...resto) =>
    PORQUE.has(nombre)
      ? deNode.test(nombre, { skip: PORQUE.get(nombre) })
      : deNode.test(nombre, ...resto),
  deNode.test,
);
export default test;
