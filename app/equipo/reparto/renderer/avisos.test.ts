import assert from 'node:assert/strict';
import { test } from 'node:test';
import { ACABA, abrirChat, EMPIEZA } from '../../../asistente/chat/renderer/de-prueba.ts';
import { paraElVisor } from '../../entre_compus/comun/visor.ts';

test('los del reparto siguen pedidos mientras el asistente los lanza, uno por uno', async t => {
  const pagina = await abrirChat(
    {},
    `import { recibirCambios } from './cimientos/panel/renderer/visor.ts';
     window.llega = recibirCambios;`,
  );
  t.after(() => pagina.cerrar());
  await pagina.asienta();
  const nombres = ['Caja', 'Bancos', 'Inversiones'];
  const mios = nombres.map(papel => ({ rubro: '500', papel }));
  const equipo = paraElVisor({ estado: {}, mios }, () => '');
  async function conEnFila(cuantos: number): Promise<string> {
    const papeles = nombres.map((nombre, i) => ({
      rubro: '500',
      nombre,
      estado: i < cuantos ? 'en_fila' : 'pendiente',
    }));
    const avance = { rubros: [], papeles, preparacion: { estado: 'lista' } };
    const suyo = { trabajo: '/casa/norte', ejercicio: '2026', sinLeer: [], corridas: [] };
    await pagina.ver(`llega(${JSON.stringify({ ...suyo, avance, equipo })})`);
    await pagina.asienta();
    return pagina.ver(`$('#hacer-mios').textContent`);
  }
  assert.equal(await conEnFila(0), 'Hacerlos');
  await pagina.ver(`$('#aviso-equipo .aviso-cabeza').click()`);
  await pagina.ver(`$('#hacer-mios').click()`);
  await pagina.ver(`$('#aviso-equipo .pregunta-quita .boton-acento').click()`);
  await pagina.cuenta(EMPIEZA);
  assert.equal(await conEnFila(1), 'Pedido');
  await pagina.cuenta(ACABA);
  assert.equal(await conEnFila(1), 'Hacerlos');
});
