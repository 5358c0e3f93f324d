/*
 * Walks vigilarIndicios through successive states of a temporary folder and checks which programs
 * each change sets off. The fake programa only logs names and answers ok, while suya, copiando and
 * sellos are variables its closures read afresh, so a step changes the world by reassigning them
 * or rewriting a file. Steps build on one another: each run is judged against what the previous
 * ones left.
 */
import assert from 'node:assert/strict';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import { nuevaVuelta } from '../../../cimientos/panel/principal/fuentes.ts';
import type { Sello } from '../../../cimientos/sellos/comun/aprobados.ts';
import { vigilarIndicios } from './balanzas.ts';

test('las balanzas se comparan cuando llega algo o cambia la materialidad; lo que sigue, cuando hay un indicio', async () => {
  const casa = carpetaPasajera();
  const copia = join(casa, 'copia');
  for (const una of [casa, copia]) mkdirSync(join(una, '_control'), { recursive: true });
  let suya = copia;
  const corridos: string[] = [];
  let sellos: readonly Sello[] = [];
  let copiando: string | null = 'copiando';
  const indicios = vigilarIndicios({
    alta: async () => ({ ejercicios: { 2026: { espejos: { cliente: suya } } } }) as never,
    async programa(nombre) {
      corridos.push(nombre);
      return { codigo: 0, salida: '{"ok": true}' };
    },
    copiaInicialDe: async () => copiando,
    sellados: async () => sellos,
    alAcabar() {},
    anotar() {},
  });
  // Several rounds, each followed by a setImmediate, give background runs time to finish and be
  // noticed. splice(0) empties the log, so an assertion sees its own step only, and sort makes the
  // order irrelevant.
  const corre = async () => {
    for (let i = 0; i < 4; i++) {
      await indicios(nuevaVuelta(casa, puerta));
      await new Promise(setImmediate);
    }
    return corridos.splice(0).sort();
  };
  const dejar = (dicho: object) =>
    writeFileSync(join(casa, '_control/pendientes.json'), JSON.stringify(dicho));
  const llega = (dice: string) => writeFileSync(join(copia, '_control/estado.json'), dice);

  assert.deepEqual(await corre(), [], 'sin copia no hay nada que comparar');
  suya = join(casa, 'no está');
  assert.deepEqual(await corre(), [], 'una copia que no está no se lleva a los pendientes');
  suya = copia;
  llega('{}');
  assert.deepEqual(await corre(), [], 'nadie lee la carpeta mientras se copia');
  // Lo último que dijo la copia se pudo leer antes de saber que acabó.
  copiando = null;
  assert.deepEqual(await corre(), ['contaelec.py']);
  assert.deepEqual(await corre(), []);
  const materialidades = { 2026: { global: 1 } };
  dejar({ materialidades, pendientes: [{ id: 'P1', estado: 'abierta' }] });
  assert.deepEqual(await corre(), ['contaelec.py']);
  // Materiality is unchanged and no balanza was answered, so only the indicios text changes and
  // contaelec.py stays still.
  dejar({ materialidades, pendientes: [{ id: 'P1', estado: 'abierta', indicio: { de: 'x' } }] });
  assert.deepEqual(await corre(), ['indicios.py']);
  sellos = [{ decide: 'indicio', quien: '', fecha: '2026-11-02', que: {} }];
  await corre();
  // The seal's date keeps the indicios text from being empty, so indicios.py still runs with no
  // pendientes left.
  dejar({ materialidades, pendientes: [] });
  assert.deepEqual(await corre(), ['indicios.py'], 'lo que se borró vuelve');
  // With balanza and atendida_hasta, leidas goes from empty to 2026-11-01; lacking indicio and
  // pasos, it leaves the indicios text alone.
  const leida = { id: 'P1', estado: 'abierta', balanza: {}, atendida_hasta: '2026-11-01' };
  dejar({ materialidades, pendientes: [leida] });
  assert.deepEqual(await corre(), ['contaelec.py'], 'ya coincide, y se leyó lo que se contestó');
});
