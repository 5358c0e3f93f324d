import assert from 'node:assert/strict';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { anoPedido } from '../../../cimientos/nucleo/principal/ano.ts';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import type { Corrida } from '../../../cimientos/panel/comun/avance.ts';
import { crearEnLaAuditoria } from './en_la_auditoria.ts';

test('las nuevas llegan a la auditoría abierta cuando nadie está leyendo las suyas, se cuentan y preguntan en el año que se ve', async t => {
  const trabajo = carpetaPasajera();
  let abierta = trabajo;
  let falla = false;
  const contado: string[] = [];
  let corridas: Partial<Corrida>[] = [];
  let trabaja = false;
  let alPreguntar = '';
  const anos: (string | null)[] = [];
  const { poner, hayNuevas } = crearEnLaAuditoria({
    foto: false,
    abierta: () => abierta,
    anotar: () => {},
    registro: { ejercicioEnVista: async () => '2025' },
    trabaja: () => trabaja,
    async corridas() {
      if (alPreguntar) abierta = alPreguntar;
      return corridas as Corrida[];
    },
    contar: (_, frases) => contado.push(...frases),
    async programa() {
      anos.push(anoPedido(trabajo));
      if (falla) return { codigo: 1, salida: 'La carpeta no contesta.' };
      return { codigo: 0, salida: JSON.stringify({ nuevas: ['Caja'], textos: ['Llegó 1.'] }) };
    },
  });
  await poner();
  assert.deepEqual(anos, [], 'todavía no tiene las suyas');
  const carpeta = join(trabajo, '_PLANTILLAS PREDETERMINADAS');
  mkdirSync(carpeta);
  writeFileSync(join(carpeta, 'INDICE.tsv'), '');
  trabaja = true;
  await poner();
  trabaja = false;
  corridas = [{ estado: 'corriendo' }];
  await poner();
  assert.deepEqual(anos, []);
  corridas = [];
  await poner();
  await poner();
  assert.deepEqual([anos, contado], [['2025'], ['Llegó 1.']]);
  await hayNuevas();
  assert.deepEqual(anos, ['2025', '2025']);

  // Ya se ve otra: no se sabe si en ésta corre algún papel.
  alPreguntar = carpetaPasajera();
  await hayNuevas();
  assert.equal(anos.length, 2);
  [alPreguntar, abierta] = ['', trabajo];
  // La que no se pudo se intenta otra vez en un rato, y no hasta abrir la aplicación.
  falla = true;
  await poner();
  falla = false;
  await poner();
  assert.equal(anos.length, 3);
  t.mock.timers.enable({ apis: ['Date'], now: Date.now() + 10 * 60_000 });
  await poner();
  await poner();
  assert.equal(anos.length, 4);
});
