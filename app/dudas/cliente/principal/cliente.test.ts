import assert from 'node:assert/strict';
import { test } from 'node:test';
import { comoTrabajo } from '../../../cimientos/nucleo/principal/estado.ts';
import { crearCliente } from './crear.ts';

test('la carta de lo que se necesita se guarda con el nombre del cliente a quien se le manda y su año', async () => {
  const nombres: string[] = [];
  const suyas = crearCliente({
    visor: async () => ({
      empresa: 'Añil, S.A. de C.V.',
      ejercicio: '2026',
      cliente: { markdown: '- El contrato' },
    }),
    guardar: async (_: unknown, { nombre }: { nombre: string }) => {
      nombres.push(nombre);
      return { cancelado: true };
    },
  } as unknown as Parameters<typeof crearCliente>[0]);
  await suyas.clienteEnWord({ trabajo: comoTrabajo('/a') });
  assert.match(
    nombres[0]!,
    /^Lo que necesitamos de Añil, S\.A\. de C\.V\., 2026 \([\d-]+\)\.docx$/,
  );
});
