import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { abrirTodo, type Prueba } from '../../../casa/renderer/de-prueba.ts';
import { verFirma } from '../../antes/comun/partes.ts';
import { ejemplo } from '../comun/ejemplo.ts';
import { paraVer } from '../comun/ver.ts';

let pagina: Prueba;
before(async () => {
  pagina = await abrirTodo(
    {},
    `import { pintarVisor } from './cimientos/panel/renderer/visor.ts';
     Object.assign(window, { llega: pintarVisor });`,
  );
});
after(() => pagina.cerrar());

const YO = { rol: null, titular: false, administra: false, sinNube: false, personaId: 'p3' };
const AUXILIAR = { correcciones: { yo: YO }, equipo: { activo: true, papeles: {} } };

async function llega(trabajo: string, dicho: object, demas: object = {}) {
  const firma = { ...verFirma(null), revelaciones: paraVer(dicho) };
  const base = { trabajo, empresa: 'A', ejercicio: '2026', sinLeer: [], ...firma, ...demas };
  await pagina.ver(`llega(${JSON.stringify(base)})`);
  await pagina.ver(
    `document.querySelector('#lista-firmar .plegable-boton[aria-expanded="false"]')?.click()`,
  );
  await pagina.asienta();
}
const filas = () =>
  pagina.ver<string[][]>(`[...$('#revelaciones-filas').children].map(f => [
    f.dataset.tipo,
    f.querySelector('.chip').textContent,
    [...f.querySelectorAll('.revelacion-renglon strong')].map(b => b.textContent).join(' '),
    [...f.querySelectorAll('.bloque-botones button')].map(b => b.textContent).join('/'),
  ])`);

test('lo que falta, con lo que pide plegado; sin su papel, la salida es de quien la decide', async () => {
  await llega('/a', ejemplo());
  assert.deepEqual(await filas(), [
    ['falta', 'Falta', 'Lo que falta:', 'Platicarlo'],
    ['falta', 'Falta', 'Lo que falta:', 'Platicarlo'],
    ['no_alcanza', 'No alcanza', 'Lo que pide: Lo que falta:', 'Platicarlo'],
  ]);
  await llega('/a', ejemplo('por_anotar'));
  assert.equal((await filas())[0]![3], 'Anotarlo/Platicarlo');

  await llega('/a', ejemplo('sin_papel'), AUXILIAR);
  assert.equal((await filas())[0]![3], 'Que entre al alcance/Platicarlo');
  assert.equal(
    await pagina.ver(`$('#revelaciones-filas .boton-acento').title`),
    'Lo decide el encargado o el socio de la auditoría.',
  );
  await llega('/b', ejemplo(), { soloVer: { empresa: 'A', compu: 'Norte', compus: [] } });
  assert.deepEqual(
    (await filas()).map(([, , , botones]) => botones),
    ['', '', ''],
  );
});

test('la cita que espera su párrafo lo dice en su nota; lo que no se conoce no pasa por completo', () => {
  const { filas: suyas, nota } = paraVer(ejemplo())!;
  assert.match(nota, /^En el borrador de las notas, 2 revelaciones faltan y 1 no alcanza\. Si la/);
  const yaFechado = paraVer(ejemplo(), { fechado: true })!.nota;
  assert.match(yaFechado, /no alcanza\. Lo que no se corrigió antes de fechar el informe es una/);
  assert.equal(suyas[1]!.titulo, 'NIF D-5, sección 61');
  assert.equal(
    suyas[1]!.nota,
    'Va a la carta de observaciones. Su pendiente con la empresa: P17. La cita, por verificar en el libro de las NIF del despacho (el párrafo, por confirmar).',
  );
  const una = { nif: 'NIF C-1', estado: 'falta', pide: 'La caja (fondo fijo)', verificada: true };
  const [sola] = paraVer({ situacion: 'anotada', faltan: [una, { estado: 'falta' }] })!.filas;
  assert.deepEqual(
    [sola!.renglones, sola!.pide, sola!.nota],
    [[['Lo que pide', 'La caja (fondo fijo)']], null, ''],
  );
  for (const [situacion, chip] of [
    ['anotada', 'Completas'],
    ['en_otra', 'En otra compu'],
    ['la de otra versión', 'Por revisar'],
  ])
    assert.equal(paraVer({ situacion, faltan: [] })!.filas[0]!.chip, chip);
  assert.equal(paraVer({ faltan: [] }), null);
  const promete = (cerrado: boolean) => paraVer({ situacion: 'en_curso' }, { cerrado })!.nota;
  assert.match(promete(false), /notas: llega aquí cuando una persona aprueba su papel\.$/);
  assert.match(promete(true), /contra el borrador de las notas\.$/);
  assert.match(
    paraVer({ situacion: 'por_anotar' })!.nota,
    /cuando se anota lo que dejó su papel\.$/,
  );
});
