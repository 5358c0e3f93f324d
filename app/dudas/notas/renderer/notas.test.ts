import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { abrirTodo, type Prueba } from '../../../casa/renderer/de-prueba.ts';
import { pendientesDelEjercicio } from '../../pendientes/comun/leer.ts';

let pagina: Prueba;
let noGuarda = (_: { error: string }) => {};
const pedidos: unknown[] = [];
const NOTA = {
  id: '/n/a.md',
  titulo: 'Bancos',
  conTitulo: true,
  ubicacion: 'en entregas › 2026',
  texto:
    '# Bancos\n\nVer `x/Estado.pdf`, `otra.md` y `/casa/no hay.pdf`. <img src=x onerror=alert(1)>\n\n## 2. Falta',
  citas: [
    { texto: 'x/Estado.pdf', tipo: 'archivo' },
    { texto: 'otra.md', tipo: 'nota' },
  ],
  apartado: '§2',
};
const OTRA = {
  ...NOTA,
  id: '/n/otra.md',
  titulo: 'Otra',
  conTitulo: false,
  texto: 'Nada',
  citas: [],
};

before(async () => {
  pagina = await abrirTodo(
    {
      abrirNota: (pedido: { ruta: string; desde?: string }) => {
        pedidos.push(pedido);
        if (!pedido.desde) return { nota: NOTA };
        return pedido.ruta === 'otra.md' ? { nota: OTRA } : { ok: true, abierto: 'archivo' };
      },
      notaEnWord: () => new Promise(listo => (noGuarda = listo)),
    },
    `import { recibirCambios } from './cimientos/panel/renderer/visor.ts';
     import { abrirPendiente } from './dudas/pendientes/renderer/hoja.ts';
     Object.assign(window, { llega: recibirCambios, abrirPendiente });`,
  );
});
after(() => pagina.cerrar());

const ver = <T>(guion: string) => pagina.ver<T>(guion);
const picar = async (selector: string) => {
  await ver(`$('${selector}').click()`);
  await pagina.asienta();
};

test('la nota de un pendiente se lee sobre él, se sigue lo que cita y se regresa paso a paso', async () => {
  const suyo = { id: 'P1', ejercicio: '2026', estado: 'abierta', titulo: '¿Qué hago?' };
  const pendientes = pendientesDelEjercicio(
    { pendientes: [{ ...suyo, origen: 'n/REVISION_Bancos.md (§2)' }] },
    '2026',
    new Map(),
    null,
  );
  await ver(
    `llega(${JSON.stringify({ trabajo: '/a', ejercicio: '2026', pendientes, sinLeer: [] })})`,
  );
  await ver(`abrirPendiente('P1')`);
  await pagina.asienta();
  assert.equal(await ver(`$('#pendiente .liga').textContent`), 'Bancos, apartado 2');
  await picar('#pendiente .liga');
  assert.deepEqual(pedidos.pop(), { trabajo: '/a', ruta: 'n/REVISION_Bancos.md (§2)' });
  assert.equal(await ver(`$('.parte-buscada').textContent`), '2. Falta');
  // Lo que viene de fuera es texto, y nunca se lee una ruta.
  assert.deepEqual(
    await ver(`[$('#nota-cuerpo img'), $('#nota-cuerpo').innerText.includes('/casa')]`),
    [null, false],
  );
  assert.deepEqual(await ver(`textos('#nota-cuerpo .cita-de-nota')`), ['Estado', 'otra']);
  const flecha = () => ver<string>(`$('#nota-atras').hidden ? '' : $('#nota-atras').title`);

  await picar('#nota-cuerpo .cita-de-nota');
  assert.deepEqual(pedidos.pop(), { trabajo: '/a', ruta: 'x/Estado.pdf', desde: '/n/a.md' });
  assert.equal(await ver(`$('#nota-mensaje').textContent`), 'Lo abrí con su programa.');
  await picar('#nota-cuerpo .cita-de-nota:nth-of-type(2)');
  assert.equal(await flecha(), 'Volver a “Bancos”');
  await picar('#nota-atras');
  assert.equal(await flecha(), 'Regresar a “¿Qué hago?”');
  await picar('#nota-atras');
  assert.deepEqual(await ver(`[seVe('#nota'), seVe('#pendiente')]`), [false, true]);

  // La de abajo se cerró sola: ya no se ofrece regresar a ella.
  await picar('#pendiente .liga');
  assert.equal(await flecha(), 'Regresar a “¿Qué hago?”');
  await ver(`$('#pendiente').hidden = true`);
  await pagina.asienta();
  assert.equal(await flecha(), '');
  await picar('#nota-cerrar');
  await ver(`abrirPendiente('P1')`);
  await pagina.asienta();

  // La cerró mientras se guardaba: que no quedó se le dice de todos modos.
  await picar('#pendiente .liga');
  await picar('#nota-word');
  await picar('#nota-cerrar');
  noGuarda({ error: 'El disco está lleno.' });
  await pagina.asienta();
  assert.match(
    await ver(`$('#mensajes').textContent`),
    /“Bancos” no se guardó en Word\. El disco está lleno\./,
  );
});
