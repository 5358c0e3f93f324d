import assert from 'node:assert/strict';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import type { Corrida } from '../../../cimientos/panel/comun/avance.ts';
import { crearEnLaAuditoria } from './en_la_auditoria.ts';

test('las nuevas llegan a la auditoría abierta cuando nadie está leyendo las suyas, y se cuentan', async () => {
  const trabajo = carpetaPasajera();
  const contado: string[] = [];
  let corridas: Partial<Corrida>[] = [];
  let trabaja = false;
  let veces = 0;
  const { poner, hayNuevas } = crearEnLaAuditoria({
    foto: false,
    abierta: () => trabajo,
    anotar: () => {},
    trabaja: () => trabaja,
    corridas: async () => corridas as Corrida[],
    contar: (_, frases) => contado.push(...frases),
    async programa() {
      veces++;
      return { codigo: 0, salida: JSON.stringify({ nuevas: ['Caja'], textos: ['Llegó 1.'] }) };
    },
  });
  await poner();
  assert.equal(veces, 0, 'todavía no tiene las suyas');
  const carpeta = join(trabajo, '_PLANTILLAS PREDETERMINADAS');
  mkdirSync(carpeta);
  writeFileSync(join(carpeta, 'INDICE.tsv'), '');
  trabaja = true;
  await poner();
  trabaja = false;
  corridas = [{ estado: 'corriendo' }];
  await poner();
  assert.equal(veces, 0);
  corridas = [];
  await poner();
  await poner();
  assert.deepEqual([veces, contado], [1, ['Llegó 1.']]);
  await hayNuevas();
  assert.equal(veces, 2);
});
