import assert from 'node:assert/strict';
import { test } from 'node:test';
import { abrirTodo } from '../../../casa/renderer/de-prueba.ts';

test('«Todavía no» nunca queda como que sí, aunque se pique dos veces; lo escrito sigue ahí si se cancela', async t => {
  const mandadas: string[] = [];
  const pagina = await abrirTodo({
    cuenta: () => ({
      resumen: 'Norte',
      expediente: { puede: true, aprobaciones: [], quienAprueba: '' },
    }),
    expedienteVer: () => ({ version: '0.1.0', estado: 'sin_aprobar', texto: '', cuenta: {} }),
    aprobarExpediente(dicho: { decision: string }) {
      mandadas.push(dicho.decision);
      return { ok: true };
    },
  });
  t.after(pagina.cerrar);
  await pagina.pica('#cuenta-boton');
  const suya = `[...document.querySelectorAll('.parte-hoja')].find(una => una.querySelector('.expediente-estado'))`;
  await pagina.hasta(suya);
  await pagina.ver(`Object.assign(${suya}, { id: 'suya' }).querySelector('.parte-boton').click()`);
  const decidir = () => pagina.pica('#suya .bloque-botones > :last-child');
  await decidir();
  await pagina.ventana.escribir('No probamos todavía los de efectivo.');
  await pagina.pica('#suya .hoja-acciones > .boton-texto');
  await decidir();
  await pagina.pica('#suya .hoja-acciones > :last-child');
  await pagina.hasta(`/^Elige si/.test($('#suya .mensaje-campo.es-error')?.textContent)`);
  for (const _ of ['una', 'otra']) await pagina.pica('#suya [data-valor="no_aprobada"]');
  await pagina.pica('#suya .hoja-acciones > :last-child');
  await pagina.hasta(`!$('#suya')`);
  assert.deepEqual(mandadas, ['no_aprobada']);
});
