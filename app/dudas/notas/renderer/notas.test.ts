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
  texto: 'Ver [el papel](https://sitio.mx/?saldo=9) y [el SAT](https://sat.gob.mx)',
  citas: [
    { texto: 'https://sitio.mx/?saldo=9', tipo: 'web', sitio: 'sitio.mx' },
    { texto: 'https://sat.gob.mx', tipo: 'web' },
  ],
};

before(async () => {
  pagina = await abrirTodo(
    {
      abrirNota: (pedido: { ruta: string; desde?: string; leyo?: string }) => {
        pedidos.push(pedido);
        if (!pedido.desde) return { nota: NOTA };
        if (pedido.ruta.includes('sitio.mx') && !pedido.leyo)
          return { porConfirmar: { direccion: pedido.ruta, sitio: 'sitio.mx' } };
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
  // Una liga dice a qué sitio lleva si nadie lo conoce, y se abre cuando la persona leyó la dirección entera.
  assert.deepEqual(await ver(`textos('#nota-cuerpo .cita-de-nota')`), [
    'el papel (sitio.mx)',
    'el SAT',
  ]);
  await picar('#nota-cuerpo .cita-de-nota');
  assert.match(await ver(`$('#globo').innerText`), /¿Abrir sitio\.mx\?.*saldo=9/s);
  assert.equal(await ver(`$('#nota-mensaje').textContent`), '');
  await picar('#globo button:last-of-type');
  const [leyo] = pedidos.slice(-1) as { leyo?: string }[];
  assert.equal(leyo?.leyo, 'https://sitio.mx/?saldo=9');
  assert.equal(await ver(`$('#nota-mensaje').textContent`), 'La abrí en el navegador.');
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
