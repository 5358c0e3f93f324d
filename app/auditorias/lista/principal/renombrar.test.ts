import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { CloudConfig } from '../../../cimientos/nube/comun/registros.ts';
import { anoPedido, enElAno } from '../../../cimientos/nucleo/principal/ano.ts';
import { comoTrabajo } from '../../../cimientos/nucleo/principal/estado.ts';
import { crearRenombrar } from './renombrar.ts';

const hecho: string[] = [];
let trabajando = false;
let salida = '';
const hacer = (que: string) => async () => void hecho.push(que);
const { renombrarAuditoria } = crearRenombrar({
  registro: { leerAlta: async () => ({}) },
  async programa(_, args, como) {
    hecho.push(`${args.join(' ')} en ${como?.cwd}`);
    return { codigo: 0, salida };
  },
  trabaja: () => trabajando,
  quien: () => null,
  configNube: async () => ({}) as CloudConfig,
  avisarAuditorias: () => hecho.push('lista'),
  olvidarLista: () => hecho.push('olvidar'),
  anunciarAuditorias: hacer('anunciar'),
  publicar: hacer('publicar'),
  mandarTiempo: async trabajo => void hecho.push(`tiempo de ${anoPedido(trabajo) ?? 'todos'}`),
  anotar: () => {},
});

test('el nombre se le cambia sólo a la auditoría que se pidió y cuando nadie trabaja en ella', async () => {
  const pedido = [{ nuevo: 'Añil' }, comoTrabajo('/v/a')] as const;
  trabajando = true;
  salida = '{"error":"La fila está acomodando otros papeles."}';
  assert.deepEqual(await renombrarAuditoria(...pedido), {
    ocupada: true,
    por: 'asistente',
    papeles: [],
  });
  assert.deepEqual(hecho.splice(0), ['nombre --nuevo Añil --trabaja --json en /v/a']);
  trabajando = false;
  for (const [dicho, sale] of [
    ['Traceback', { error: 'No se pudo cambiar el nombre: inténtalo otra vez.' }],
    ['{"error":"Revisa que haya lugar.","por":"carpeta"}', { error: 'Revisa que haya lugar.' }],
    ['{"ocupada":true,"papeles":["Arqueo"]}', { ocupada: true, por: 'papel', papeles: ['Arqueo'] }],
    ['{"error":"Así no."}', { error: 'Así no.' }],
    [
      '{"cambio":false,"antes":"x","ahora":"x"}',
      { ok: true, cambio: false, antes: 'x', ahora: 'x' },
    ],
  ] as const) {
    salida = dicho;
    assert.deepEqual(await renombrarAuditoria(...pedido), sale);
    assert.deepEqual(hecho.splice(0), ['nombre --nuevo Añil --json en /v/a']);
  }
  salida = '{"cambio":true,"antes":"x","ahora":"Añil"}';
  await enElAno(pedido[1], '2026', () => renombrarAuditoria(...pedido));
  await new Promise(listo => setImmediate(listo));
  assert.deepEqual(hecho.slice(1).sort(), [
    'anunciar',
    'lista',
    'olvidar',
    'publicar',
    'tiempo de todos',
  ]);
});
