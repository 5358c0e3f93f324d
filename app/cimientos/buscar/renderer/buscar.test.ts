import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { abrirTodo, auditoria, type Prueba } from '../../../casa/renderer/de-prueba.ts';

const TERMINOS = [
  { termino: 'Ficha', que_es: 'Lo que se sabe de la empresa.', formas: ['ficha'] },
  { termino: 'Corrida', que_es: 'Cada vez que se hace un papel.' },
  ...Array.from({ length: 9 }, (_, i) => ({ termino: `Cédula ${i}`, que_es: 'Un papel.' })),
];
let pagina: Prueba;
/** Lo que la lista de auditorías espera antes de contestar. */
let antes: Promise<void> | undefined;
/** La que se pida desde ahora no contesta hasta que se le llame a esto. */
function seTarda(): () => void {
  let llegar = () => {};
  antes = new Promise(listo => {
    llegar = listo;
  });
  return llegar;
}
before(async () => {
  const auditorias = [
    auditoria('Cédulas del Norte', '2026'),
    auditoria('Ida', '2026', { existe: false }),
  ];
  pagina = await abrirTodo(
    {
      async auditorias() {
        await antes;
        return { actual: null, auditorias };
      },
      glosario: () => ({ terminos: TERMINOS }),
      cambiarAuditoria: () => ({ ok: true }),
    },
    `import { abrirGlobo } from './cimientos/piezas/renderer/botones/globo.ts';
     import { pilaHojas } from './cimientos/piezas/renderer/hojas/pila.ts';
     import { pintarVisor } from './cimientos/panel/renderer/visor.ts';
     Object.assign(window, { abrirGlobo, pilaHojas, pintarVisor });`,
  );
  await pagina.hasta(`$('#glosario-estado').textContent.startsWith('11')`);
});
after(() => pagina.cerrar());
const ver = <T>(expresion: string) => pagina.ver<T>(expresion);
const escogido = () => ver(`$('#buscar-resultados [aria-selected="true"] b').textContent`);

test('con el teclado se abre, se busca en todo y se llega a lo escogido', async () => {
  const { ventana } = pagina;
  await ventana.tecla('k', { meta: true });
  assert.equal(await ver('document.activeElement.id'), 'buscar-caja');
  await ventana.escribir('CEDULA');
  await pagina.hasta(`textos('.buscar-grupo > .etiqueta').length === 2`);
  assert.deepEqual(await ver(`textos('.buscar-grupo > .etiqueta')`), [
    'Auditorías · 1',
    'Glosario · 9',
  ]);
  assert.deepEqual(await ver(`textos('.buscar-grupo > .nota')`), [
    'Y 3 más: escribe más para encontrarlo.',
  ]);
  assert.equal(await escogido(), 'Cédulas del Norte');
  await ventana.tecla('ArrowUp');
  assert.equal(await escogido(), 'Cédula 5');
  await ventana.tecla('Enter');
  assert.deepEqual(
    await ver(`[seVe('#buscar'), $('#glosario-buscar').value, textos('#glosario-lista dt')]`),
    [false, 'Cédula 5', ['Cédula 5']],
  );
  await ventana.tecla('Escape');
  assert.equal(await ver(`seVe('#glosario')`), false);
});

test('lo que se escoge no queda tapado, y Tab no sale de la hoja', async () => {
  const { ventana } = pagina;
  const busca = async (texto: string) => {
    await ventana.tecla('k', { meta: true });
    await ventana.escribir(texto);
    await pagina.hasta(`$('#buscar-resultados [aria-selected="true"]')`);
  };
  const abiertas = () => ver(`pilaHojas.alDia() ?? pilaHojas.pila.ids`);
  await pagina.pica('#glosario-boton');
  await pagina.pica('#glosario-cerrar');
  await ver(`$('#glosario').hidden = false; pilaHojas.alDia(); $('#cuenta').hidden = false`);
  await busca('corrida');
  for (const shift of [false, false, true]) {
    await ventana.tecla('Tab', { shift });
    assert.equal(await ver(`!!document.activeElement.closest('#buscar')`), true);
  }
  await ver(`$('#buscar-caja').focus()`);
  await ventana.tecla('Enter');
  assert.deepEqual(await abiertas(), ['cuenta', 'glosario']);
  // Debajo de otra, vuelve al frente.
  await ventana.tecla('k', { meta: true });
  await ver(`pilaHojas.alDia() ?? ($('#comentario').hidden = false)`);
  await ventana.tecla('k', { meta: true });
  assert.deepEqual(await abiertas(), ['cuenta', 'glosario', 'comentario', 'buscar']);
  // La que se abre sobre la de antes es la que recibe lo que se teclea.
  await ver(`$('#comentario').hidden = $('#buscar').hidden = $('#glosario').hidden = true`);
  await busca('corrida');
  await ventana.tecla('Enter');
  assert.deepEqual(await abiertas(), ['cuenta', 'glosario']);
  assert.equal(await ver('document.activeElement.id'), 'glosario-buscar');
  await busca('norte');
  await ventana.tecla('Enter');
  assert.deepEqual(await abiertas(), []);
  // La auditoría escogida se sigue abriendo: que no alcance a la prueba que viene.
  await pagina.asienta();
});

test('lo que se abre desde “Buscar”, en la misma hoja de donde se buscó, regresa a quien la abrió', async () => {
  const { ventana } = pagina;
  const teclas = async (...cuales: string[]) => {
    for (const cual of cuales) await ventana.tecla(cual, { meta: cual === 'k' });
    await pagina.asienta();
  };
  const halla = async () => {
    await teclas('k');
    await ventana.escribir('corrida');
    await pagina.hasta(`$('#buscar-resultados [aria-selected="true"]')`);
    await teclas('Enter');
  };
  await ver(`$('#glosario-boton').focus()`);
  await teclas('Enter');
  await halla();
  await teclas('Escape');
  assert.equal(await ver('document.activeElement.id'), 'glosario-boton');
  // Y la que se abrió desde ahí, si luego se busca otra vez y no se escoge nada.
  await halla();
  await teclas('k', 'Escape', 'Escape');
  assert.equal(await ver('document.activeElement.id'), 'glosario-boton');
});

test('con el teclado sale encima de un globo abierto, y no debajo de lo que se tiene que contestar', async () => {
  const { ventana } = pagina;
  const seVen = () => ver(`[seVe('#globo'), seVe('#buscar')]`);
  await ver(`abrirGlobo($('#buscar-boton'), { estado: 'Espera.', botones: [['Entendido']] })`);
  assert.deepEqual(await seVen(), [true, false]);
  await ventana.tecla('k', { meta: true });
  await pagina.hasta(`!seVe('#globo')`);
  assert.deepEqual(await ver(`[seVe('#buscar'), document.activeElement.id]`), [
    true,
    'buscar-caja',
  ]);
  // Escape cierra primero el globo que está encima, y luego la hoja.
  await ver(`abrirGlobo($('#buscar-cerrar'), { estado: 'Espera.' })`);
  await ventana.tecla('Escape');
  await pagina.hasta(`!seVe('#globo')`);
  assert.equal(await ver(`seVe('#buscar')`), true);
  // Y el que se quede abierto se va con ella.
  await ver(`abrirGlobo($('#buscar-cerrar'), { estado: 'Espera.' }); $('#buscar-cerrar').click()`);
  await pagina.hasta(`!$('#globo').matches(':popover-open') && !seVe('#buscar')`);
  await ver(`$('#letrero').hidden = false`);
  await ventana.tecla('k', { meta: true });
  await ver(`$('#letrero').hidden = true`);
  assert.deepEqual(await seVen(), [false, false]);
});

test('sin resultados dice qué hacer, y sólo se abre donde se puede ver', async () => {
  const { ventana } = pagina;
  const nota = () => ver(`$('#buscar-nota').textContent`);
  const llegar = seTarda();
  await pagina.pica('#buscar-boton');
  await ventana.escribir('xyz');
  await ventana.tecla('Enter');
  assert.match((await nota()) as string, /^Busca en tus auditorías/, 'todavía no se sabe');
  llegar();
  await pagina.hasta(`$('#buscar-nota').textContent.startsWith('No encontré')`);
  assert.equal(
    await nota(),
    'No encontré “xyz”. Prueba con otra palabra, o abre una auditoría para buscar en sus papeles.',
  );
  await ventana.tecla('k', { meta: true });
  assert.equal(await ver('getSelection().toString()'), 'xyz');
  await ventana.tecla('Escape');
  await ver(`mostrar('guia')`);
  await ventana.tecla('k', { meta: true });
  await ver(`mostrar('asistente')`);
  assert.equal(await ver(`seVe('#buscar')`), false);
});

test('lo hallado en una auditoría se busca otra vez en la que acaba de llegar', async () => {
  const llega = (trabajo: string, nombre: string) => {
    const papeles = [{ rubro: '500', nombre, estado: 'pendiente' }];
    const rubros = [{ clave: '500', nombre: 'Efectivo' }];
    const registro = { trabajo, empresa: trabajo, ejercicio: '2026', avance: { rubros, papeles } };
    return ver(`pintarVisor(${JSON.stringify(registro)})`);
  };
  await llega('/norte', 'Arqueo del norte');
  await pagina.pica('#buscar-boton');
  await pagina.ventana.escribir('arqueo');
  await pagina.hasta(`textos('#buscar-resultados b').join() === 'Arqueo del norte'`);
  await llega('/sur', 'Arqueo del sur');
  await pagina.hasta(`textos('#buscar-resultados b').join() === 'Arqueo del sur'`);
  // Tampoco si llega mientras se juntaba lo de la de antes.
  await pagina.pica('#buscar-cerrar');
  const llegaLaDelSur = seTarda();
  await pagina.pica('#buscar-boton');
  await pagina.ventana.escribir('arqueo');
  const llegaLaDelNorte = seTarda();
  await llega('/norte', 'Arqueo del norte');
  llegaLaDelSur();
  await ver('new Promise(listo => setTimeout(listo, 200))');
  assert.deepEqual(await ver(`textos('#buscar-resultados b')`), []);
  llegaLaDelNorte();
  await pagina.hasta(`textos('#buscar-resultados b').join() === 'Arqueo del norte'`);
  await pagina.pica('#buscar-cerrar');
  await ver('pintarVisor(null)');
});

test('el glosario dice cuántas palabras tiene y cuándo no encuentra ninguna', async () => {
  assert.equal(await ver(`$('#glosario-estado').textContent`), '11 palabras de Varemo');
  await pagina.pica('#glosario-boton');
  await pagina.ventana.escribir('zzz');
  await pagina.hasta(
    `$('#glosario-sin').textContent === 'Ninguna palabra dice “zzz”. Prueba con otra, o pregúntale al asistente en el chat.'`,
  );
  await pagina.pica('#glosario-cerrar');
  assert.deepEqual(pagina.errores, []);
});
