/*
 * Asks for the client's letter as a Word document with a fake viewer and a fake save, and checks
 * the name and text handed to that save. The save records its input and answers as cancelled.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { comoTrabajo } from '../../../cimientos/nucleo/principal/estado.ts';
import { crearCliente } from './crear.ts';

test('la carta de lo que se necesita se guarda como se lee, con el nombre del cliente a quien se le manda y su año', async () => {
  const guardadas: { nombre: string; entrada: string }[] = [];
  const suyas = crearCliente({
    visor: async () => ({
      empresa: 'Añil, S.A. de C.V.',
      ejercicio: '2026',
      cliente: { markdown: '- El contrato del 5 de mayo (NIA 505 ¶7)' },
    }),
    guardar: async (_: unknown, suya: (typeof guardadas)[number]) => {
      guardadas.push(suya);
      return { cancelado: true };
    },
  } as unknown as Parameters<typeof crearCliente>[0]);
  await suyas.clienteEnWord({ trabajo: comoTrabajo('/a') });
  // The date is matched only by shape, so the test passes on any day.
  assert.match(
    guardadas[0]!.nombre,
    /^Lo que necesitamos de Añil, S\.A\. de C\.V\., 2026 \([\d-]+\)\.docx$/,
  );
  // "¶7" must arrive written out as ", párrafo 7".
  assert.equal(guardadas[0]!.entrada, '- El contrato del 5 de mayo (NIA 505, párrafo 7)');
});
