import assert from 'node:assert/strict';
import { test } from 'node:test';
import { abrirTodo } from '../../../casa/renderer/de-prueba.ts';

test('«Todavía no» nunca queda como que sí, aunque se pique dos veces; lo escrito sigue ahí si se cancela', async t => {
  const mandadas: string[] = [];
  const texto = 'Falta que la apruebe Rosa Peña.';
  const pagina = await abrirTodo({
    cuenta: () => ({
      resumen: 'Norte',
      miNombre: 'Rosa Peña',
      expediente: { puede: true, aprobaciones: [], quienAprueba: '' },
    }),
    expedienteVer: () => ({ version: '0.1.0', estado: 'sin_aprobar', texto, cuenta: {} }),
    aprobarExpediente(dicho: { decision: string }) {
      mandadas.push(dicho.decision);
      return { ok: true };
    },
  });
  t.after(pagina.cerrar);
  await pagina.pica('#cuenta-boton');
  const suya = `[...document.querySelectorAll('.parte-hoja')].find(una => una.querySelector('.expediente-estado'))`;
  await pagina.hasta(suya);
  await pagina.hasta(
    `/la apruebe Rosa Peña \\(tú\\)\\./.test($(".expediente-estado").textContent)`,
  );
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

test('si la hoja se cierra mientras la decisión sale y no se pudo, se dice en el chat', async t => {
  let contestar = (_: { error: string }) => {};
  const pagina = await abrirTodo({
    cuenta: () => ({
      resumen: 'Norte',
      expediente: { puede: true, aprobaciones: [], quienAprueba: '' },
    }),
    expedienteVer: () => ({ version: '0.1.0', estado: 'sin_aprobar', texto: '', cuenta: {} }),
    aprobarExpediente: () => new Promise(listo => (contestar = listo)),
  });
  t.after(pagina.cerrar);
  await pagina.pica('#cuenta-boton');
  await pagina.hasta(`$('.expediente-estado')`);
  await pagina.ver(
    `Object.assign($('.expediente-estado').closest('.parte-hoja'), { id: 'suya' }).querySelector('.parte-boton').click()`,
  );
  await pagina.pica('#suya .bloque-botones > :last-child');
  await pagina.ventana.escribir('Revisamos todo el expediente.');
  await pagina.pica('#suya .hoja-acciones > :last-child');
  await pagina.pica('#cuenta-cerrar');
  contestar({ error: 'No hay red.' });
  await pagina.hasta(
    `/Varemo 0\\.1\\.0.* no quedó\\. No hay red/.test($('.burbuja.aviso')?.textContent)`,
  );
});

test('quien cierra la hoja mientras se arma el Word lo sigue viendo al volver, y si falla se entera', async t => {
  let acabar = (_: { error: string }) => {};
  const pagina = await abrirTodo({
    cuenta: () => ({
      resumen: 'Norte',
      expediente: { puede: true, aprobaciones: [], quienAprueba: '' },
    }),
    expedienteVer: () => ({ version: '0.1.0', estado: 'sin_aprobar', texto: '', cuenta: {} }),
    expedienteWord: () => new Promise(listo => (acabar = listo)),
  });
  t.after(pagina.cerrar);
  const word = `$('.expediente-estado').closest('.parte-hoja').querySelector('.bloque-botones > :first-child')`;
  const abrir = async () => {
    await pagina.pica('#cuenta-boton');
    await pagina.hasta(`$('.expediente-estado') && ${word}`);
  };
  await abrir();
  await pagina.ver(`${word}.click()`);
  await pagina.pica('#cuenta-cerrar');
  await abrir();
  await pagina.hasta(
    `${word}.disabled && $('.expediente-estado .mensaje-campo').textContent === 'Armando el Word…'`,
  );
  await pagina.pica('#cuenta-cerrar');
  acabar({ error: 'El disco está lleno.' });
  await pagina.hasta(`/no se guardó en Word\\. El disco/.test($('.burbuja.aviso')?.textContent)`);
});
