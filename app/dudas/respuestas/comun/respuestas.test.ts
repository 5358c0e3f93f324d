import assert from 'node:assert/strict';
import test from 'node:test';
import { deAntes, grupos, notaConfirmada, textoConfirmar } from './palabras.ts';
import type { AnswerRow, PastedAnswer } from './registros.ts';

const pegada = { fecha: '2025-10-09T18:00:00.000Z', quien: 'Ana' };
const base: PastedAnswer = { id: 'R1', de: 'cliente', estado: 'leida', texto: '', pegada };

test('lo que se va a aplicar y lo que se aplicó se dicen con sus cuentas', () => {
  const cuentas = {
    resueltos: 2,
    faltan: 2,
    no_mencionan: 1,
    cambian: 1,
    pendientes: 1,
    nuevos: 0,
  };
  assert.equal(
    textoConfirmar({ ...base, cuentas }),
    '2 salen de la lista, 2 se quedan con su nota y se abre 1 pendiente, con tu nombre y la fecha de hoy. Lo que no mencionan (1) se queda como estaba. El correo de la semana ya no pide lo resuelto.',
  );
  const callan = { ...cuentas, resueltos: 0, faltan: 1, cambian: 0, pendientes: 0 };
  assert.equal(
    textoConfirmar({ ...base, cuentas: callan }),
    'No cambia nada, con tu nombre y la fecha de hoy. Lo que no mencionan (1) se queda como estaba.',
  );
  const nada = { resueltos: [], con_nota: [], no_mencionan: [], pendientes: [] };
  const hecho = { ...nada, ya_no_estaban: ['S4'], detenidos: [] };
  assert.equal(
    notaConfirmada(base, hecho),
    'Confirmaste lo que contestó el cliente (R1): no cambió nada. S4 ya se había resuelto por otro lado.',
  );
  const descartada = { fecha: pegada.fecha, quien: 'Quien usa esta compu', razon: 'era de otro' };
  assert.equal(
    deAntes({ ...base, descartada }),
    'R1, pegada el 9 de octubre de 2025: se descartó (era de otro); no cambió nada.',
  );
});

test('lo que falta se pone en rojo al día siguiente de su fecha', () => {
  const fila: AnswerRow = { id: 'S1', estado: 'falta', pide: 'El acta', para: '2026-10-09' };
  const tono = (hoy: string, mas = {}) => grupos([{ ...fila, ...mas }], hoy)[0]!.tono;
  assert.deepEqual([tono('2026-10-09'), tono('2026-10-10')], ['azul', 'rojo']);
  assert.equal(tono('2026-10-10', { ya_no: true }), 'azul', 'ya no se pide');
});
