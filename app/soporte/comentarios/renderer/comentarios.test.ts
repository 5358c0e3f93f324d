// La hoja «Comentarios» en la página de verdad.
import assert from 'node:assert/strict';
import { after, before, beforeEach, test } from 'node:test';
import { abrirTodo, type Prueba } from '../../../casa/renderer/de-prueba.ts';
import type {
  ComentarioDevuelto,
  ComentarioEscrito,
  ComentarioMandado,
  ResultadoDeComentario,
  RevisionDeComentario,
  Zona,
} from '../comun/registros.ts';

const VISTA = 'data:image/gif;base64,R0lGODlhAQABAAAAACH5BAEKAAEALAAAAAABAAEAAAICTAEAOw==';
const RECIBIDO = 'Recibido, C-012. Gracias: con esto lo podemos arreglar.';

let pagina: Prueba;
let capturas: Zona[][] = [];
let alCapturar: () => unknown = () => null;
let revision: (escrito: ComentarioEscrito) => RevisionDeComentario;
let envio: () => ResultadoDeComentario | Promise<ResultadoDeComentario>;
let mandados: ComentarioMandado[] = [];
let cuenta: object = { resumen: 'Laura' };
let devueltos: ComentarioDevuelto[] = [];
let loNuevo: object = { entradas: [{ folios: ['C-012'] }] };
const enviados: ComentarioEscrito[] = [];

const acepta = ({ tipo, texto, pantalla, captura }: ComentarioEscrito): RevisionDeComentario => ({
  ok: true,
  previa: {
    tipo,
    texto,
    filas: [['En qué pantalla', pantalla]],
    captura: captura && VISTA,
    quitados: null,
    diagnostico: null,
  },
});

before(async () => {
  pagina = await abrirTodo(
    {
      cuenta: () => cuenta,
      async capturaComentario({ zonas }: { zonas: Zona[] }) {
        capturas.push(zonas);
        await alCapturar();
        return { ruta: '/capturas/1.png', vista: VISTA };
      },
      contextoComentario: (_: string, pantalla: string) => ({
        pantalla,
        haciendo: 'el asistente estaba libre',
        version: '1.0',
        sistema: 'macOS 15 (arm64) · Chrome 130 · 8 GB',
        ultimo: Array.from({ length: 30 }, (_, i) => `9:${10 + i}:01 abrió`),
      }),
      pegarCaptura: () => ({ ruta: '/capturas/pegada.png', vista: VISTA }),
      elegirCaptura: () => ({ cancelado: true }),
      rutaDe: () => '/soltada.png',
      capturaDeArchivo: () => ({ error: 'La imagen va en PNG o JPG.' }),
      revisarComentario: (escrito: ComentarioEscrito) => revision(escrito),
      enviarComentario(escrito: ComentarioEscrito) {
        enviados.push(escrito);
        return envio();
      },
      comentariosMandados: () => mandados,
      comentarioDevuelto: () => devueltos[0] ?? null,
      recogerComentario(id: string) {
        devueltos = devueltos.filter(uno => uno.id !== id);
      },
      loNuevo: () => loNuevo,
    },
    `import { cerrarComentario } from './soporte/comentarios/renderer/hoja.ts';
     import { guia } from './compu/guia/renderer/estado.ts';
     import { alRevisarLaRed } from './despacho/cuenta/renderer/hoja.ts';
     Object.assign(window, { cerrarComentario, guia, alRevisarLaRed });
     window.pega = tipos => {
       const clipboardData = new DataTransfer();
       for (const tipo of tipos) clipboardData.items.add('x', tipo);
       $('#comentario-texto').dispatchEvent(new ClipboardEvent('paste', { clipboardData }));
     };`,
  );
});
after(() => pagina.cerrar());
beforeEach(async () => {
  [revision, envio] = [acepta, () => ({ ok: true, folio: 'C-012', texto: RECIBIDO })];
  await ver('cerrarComentario()');
});

const ver = <T>(expresion: string) => pagina.ver<T>(expresion);
const ENVIAR = `$('#comentario-enviar')`;
const TEXTO = `$('#comentario-texto').value`;
const resultado = () => ver(`$('#comentario-resultado').innerText.trim()`);
async function abrir(tipo: 'error' | 'sugerencia' = 'error') {
  await pagina.pica('#comentarios-boton');
  await pagina.pica(`#comentarios-menu [data-tipo="${tipo}"]`);
  await pagina.hasta(`!$('#comentario').hidden`);
}
const escribir = (texto: string) =>
  ver(
    `${TEXTO} = ${JSON.stringify(texto)}, $('#comentario-texto').dispatchEvent(new Event('input'))`,
  );

test('el menú se recorre con las flechas, y Escape regresa a su botón', async () => {
  // Lo que se pregunta en otra parte no se cancela desde aquí.
  await pagina.ver(`$('#mensajes').insertAdjacentHTML('beforeend', '<button id="otra">Cancelar</button>');
    $('#otra').onclick = () => $('#otra').remove()`);
  await pagina.pica('#comentarios-boton');
  const conFoco = () => ver(`document.activeElement.dataset.tipo ?? document.activeElement.id`);
  const vistos = [await conFoco()];
  for (const tecla of ['ArrowDown', 'ArrowDown', 'ArrowUp', 'Escape']) {
    await pagina.ventana.tecla(tecla);
    vistos.push(await conFoco());
  }
  assert.deepEqual(vistos, ['error', 'sugerencia', 'error', 'sugerencia', 'comentarios-boton']);
  assert.equal(await ver(`seVe('#comentarios-menu')`), false);
  assert.equal(await pagina.ver(`$('#otra') !== null`), true);
  await pagina.ver(`$('#otra').remove()`);
});

test('se abre sobre otra hoja; lo que podría ser de un cliente va marcado, y lo de abajo no estorba', async () => {
  await ver(`$('#mensajes').insertAdjacentHTML('beforeend', \`<details id="pliegue" style="position: fixed; left: 0; top: 0">
    <summary class="chip">Ver más</summary><p><b class="chip">Doblado</b></p></details>\`)`);
  await ver(`$('#mensajes').insertAdjacentHTML('beforeend', \`<b id="asoma" class="chip" style="position: fixed; left: 0; top: 50vh;
    padding: 0; border: 0; letter-spacing: 20vw">Asoma</b>
    <svg id="codigo" role="img" width="20" height="20" style="position: fixed; left: 0; top: 60vh"></svg>\`)`);
  await pagina.pica('#apariencia-boton');
  capturas = [];
  await abrir();
  assert.equal(
    await ver(`$('#comentario-contexto dd').textContent`),
    'Panel de la auditoría › con una hoja abierta › con el asistente a la vista',
  );
  assert.equal(await ver(`$('#comentario-va').open`), false);
  // Los que van a salir, como se ve antes de mandarlo.
  await pagina.hasta(
    `$('#comentario-contexto dd:last-child').textContent.startsWith('30 pasos de la app')`,
  );
  const [zonas] = capturas as [Zona[]];
  const dicen = zonas.map(({ texto }) => texto);
  assert.ok(
    dicen.includes('Comentarios'),
    'un botón lleva lo que dice, para ver si es de la aplicación',
  );
  assert.ok(!dicen.includes('Según la hora'), 'un texto cualquiera, no');
  assert.ok(!dicen.includes('Nueva auditoría'), 'lo que la hoja tapa no le hace cuadros encima');
  const { x, ancho } = zonas.find(({ texto }) => texto === 'Asoma')!;
  const orilla = await ver<number>(`$('#apariencia .hoja').getBoundingClientRect().left`);
  assert.deepEqual([x, Math.round(x + ancho - orilla)], [0, 0], 'ni lo que tapa a medias');
  assert.deepEqual([dicen.includes('Ver más'), dicen.includes('Doblado')], [true, false]);
  assert.equal(
    zonas.filter(({ lisa }) => lisa).length,
    3,
    'el nombre de la empresa y el de la hoja, que por su tamaño se leerían, y el código de un celular; ningún icono',
  );
  await ver(`$('#pliegue').remove(), $('#asoma').remove(), $('#codigo').remove()`);
  await ver(`cerrarComentario()`);
  assert.equal(await ver(`seVe('#apariencia')`), true);
  await pagina.ventana.tecla('Escape');
  // Las del despacho se ven en el lugar del panel.
  await ver(`document.body.classList.add('en-despacho')`);
  await abrir();
  assert.equal(
    await ver(`$('#comentario-contexto dd').textContent`),
    'Todas las auditorías › sin el asistente a la vista',
  );
  await ver(`cerrarComentario(), document.body.classList.remove('en-despacho')`);
});

test('ninguna hoja se trasluce, de día ni de noche: a lo que tapa no se le hacen cuadros', async () => {
  const traslucen = (noche: boolean) =>
    ver<string[]>(`$('#app').classList.toggle('dark', ${noche}),
      [...document.querySelectorAll('.hoja')].filter(hoja => {
        const { opacity, backgroundImage: dibujo, backgroundColor: color } = getComputedStyle(hoja);
        return opacity !== '1' || /rgba|transparent|url/.test(dibujo === 'none' ? color : dibujo);
      }).map(hoja => hoja.parentElement.id)`);
  assert.deepEqual([await traslucen(true), await traslucen(false)], [[], []]);
});

test('si la pantalla se mueve durante la captura se toma otra vez y, si no para, no hay captura', async () => {
  const mover = () => ver(`$('#visor').style.paddingTop = Math.random() * 90 + 'px'`);
  capturas = [];
  alCapturar = () => (capturas.length === 1 ? mover() : null);
  await abrir();
  assert.deepEqual(
    [capturas.length, await ver(`$('#comentario-con-captura').disabled`)],
    [2, false],
  );
  await ver('cerrarComentario()');
  alCapturar = mover;
  await abrir();
  assert.ok(capturas[0]!.some(({ texto }) => texto === 'Nueva auditoría'));
  alCapturar = () => null;
  assert.deepEqual(
    [capturas.length, await ver(`$('#comentario-con-captura').disabled`)],
    [5, true],
  );
  assert.match(await ver(`$('#comentario-captura-nota').textContent`), /^No se pudo tomar/);
});

test('sin texto no se pide nada; lo de un cliente no sale y se dice qué quitar', async () => {
  await abrir('sugerencia');
  assert.equal(await ver(`seVe('#comentario-diagnostico') || seVe('#comentario-va')`), false);
  await escribir('  \n ');
  await pagina.pica('#comentario-enviar');
  assert.equal(await resultado(), 'Escribe tu sugerencia.');
  revision = () => ({
    ok: false,
    titulo: 'No se mandó: quita esto y vuelve a mandarlo.',
    nota: null,
    quitar: [{ que: '<i>Paloma «SA»</i>', donde: 'en tu texto', porque: 'es un cliente' }],
  });
  await escribir('Lo de Paloma');
  await pagina.pica('#comentario-enviar');
  await pagina.hasta(`!!$('.comentario-quitar')`);
  assert.deepEqual(await ver(`textos('.comentario-quitar li')`), [
    '“<i>Paloma «SA»</i>” en tu texto: es un cliente.',
  ]);
  assert.equal(
    await ver(`seVe('#comentario-escribir') && ${ENVIAR}.textContent`),
    'Ver antes de mandar',
  );
});

test('sale en dos clics y justo lo que se vio; lo que no sale se queda escrito', async () => {
  await abrir();
  await escribir(' Picé “Abrir”\ny nada ');
  await pagina.pica('#comentario-con-captura');
  await pagina.pica('#comentario-enviar');
  await pagina.hasta(`seVe('#comentario-previa')`);
  assert.deepEqual(enviados, []);
  assert.equal(await ver(`$('#previa-texto').innerText`), 'Picé “Abrir”\ny nada');
  // Un Enter de más no manda.
  await pagina.ventana.tecla('Enter');
  assert.deepEqual(enviados, []);

  envio = () => ({ ok: false, texto: 'La nube no contestó.' });
  await pagina.pica('#comentario-enviar');
  await pagina.hasta(`$('#comentario-resultado').innerText.trim() === 'La nube no contestó.'`);
  assert.equal(await ver(TEXTO), ' Picé “Abrir”\ny nada ');

  envio = () => ({ ok: true, folio: 'C-012', texto: RECIBIDO });
  mandados = [
    { id: '1', folio: 'C-012', fecha: '2025-10-05T12:00:00', tipo: 'error', texto: 'Picé' },
  ];
  await pagina.pica('#comentario-enviar');
  await pagina.hasta(`seVe('#comentario-previa')`);
  await pagina.pica('#comentario-enviar');
  await pagina.hasta(`seVe('#comentario-recibido')`);
  assert.deepEqual(enviados.at(-1), {
    tipo: 'error',
    texto: 'Picé “Abrir”\ny nada',
    diagnostico: false,
    pantalla: 'Panel de la auditoría › con el asistente a la vista',
    captura: '/capturas/1.png',
  });
  assert.deepEqual(
    await ver(`[$('#comentario-recibido').textContent, $('.folio').textContent, ${TEXTO}]`),
    [RECIBIDO, 'C-012', ''],
  );
  await pagina.hasta(
    `textos('#comentario-mandados-lista .detalle')[0] === 'C-012 · Error · 5 de octubre de 2025 · Resuelto: sale en Lo nuevo'`,
  );
  loNuevo = { error: 'No hay conexión.' };
  await ver('alRevisarLaRed(null)');
  await pagina.asienta();
  assert.match(await ver(`textos('#comentario-mandados-lista .detalle')[0]`), /Resuelto/);
  await escribir('otra');
  assert.equal(await ver(`seVe('#comentario-recibido')`), false);
  await escribir('');
});

test('lo escrito sigue ahí tras Escape y al cargar otra vez; lo que salió con la hoja cerrada, no', async () => {
  await abrir();
  await escribir('A medias');
  await pagina.ventana.tecla('Escape');
  assert.equal(await ver(`$('#comentario').hidden`), true);
  await ver('window.deAntes = true');
  await pagina.ventana.recargar();
  await pagina.hasta('!window.deAntes && !!window.pega');
  await abrir('sugerencia');
  assert.equal(await ver(TEXTO), 'A medias');

  let sale = (_: ResultadoDeComentario) => {};
  envio = () =>
    new Promise(listo => {
      sale = listo;
    });
  await pagina.pica('#comentario-enviar');
  await pagina.hasta(`seVe('#comentario-previa')`);
  await pagina.pica('#comentario-enviar');
  await pagina.hasta(`$('#comentario-resultado').innerText.includes('Mandando…')`);
  // Quien la abre otra vez ve que todavía va en camino, y no lo manda dos veces.
  const van = enviados.length;
  await ver('cerrarComentario()');
  await abrir();
  await pagina.hasta(`$('#comentario-resultado').innerText.includes('Mandando…')`);
  await pagina.pica('#comentario-enviar');
  await ver('cerrarComentario()');
  sale({ ok: true, folio: null, texto: 'Recibido.' });
  await pagina.hasta(`${TEXTO} === ''`);
  assert.equal(enviados.length, van);
  await abrir();
  assert.equal(await ver(`seVe('#comentario-recibido') || ${ENVIAR}.disabled`), false);
});

test('una imagen se pega o se suelta; la que viene con unas celdas copiadas, no', async () => {
  await abrir();
  const puesta = `$('#comentario-con-captura').checked`;
  await ver(`pega(['text/plain', 'image/png'])`);
  await pagina.asienta(100);
  assert.equal(await ver(puesta), false);
  await pagina.pica('#comentario-elegir');
  await pagina.hasta(`!$('#comentario-elegir').disabled`);
  assert.equal(await ver(puesta), false);
  await ver(`pega([])`);
  await pagina.hasta(`${puesta} && seVe('#comentario-miniatura')`);
  assert.match(await ver(`$('#comentario-captura-nota').textContent`), /no va borrosa/);

  await ver(`(() => {
    const dataTransfer = new DataTransfer();
    dataTransfer.items.add(new File(['x'], 'a.gif'));
    $('#comentario-texto').dispatchEvent(new DragEvent('drop', { dataTransfer, bubbles: true, cancelable: true }));
  })()`);
  await pagina.hasta(
    `$('#comentario-resultado').innerText.trim() === 'La imagen va en PNG o JPG.'`,
  );
  assert.deepEqual(pagina.errores, []);
});

test('lo que esperaba la conexión sale, o regresa, con la hoja abierta', async () => {
  const texto = 'Con sus comas';
  const mandar = async () => {
    await escribir(texto);
    await pagina.pica('#comentario-enviar');
    await pagina.hasta(`seVe('#comentario-previa')`);
    await pagina.pica('#comentario-enviar');
    await pagina.hasta(`seVe('#comentario-recibido')`);
  };
  envio = () => ({ ok: true, pendiente: true, folio: null, texto: 'Sin internet: espera.' });
  const deAntes = { id: '1', folio: 'C-012', fecha: '2025-10-04T12:00:00', texto };
  mandados = [{ ...deAntes, tipo: 'sugerencia' }];
  await abrir('sugerencia');
  await mandar();
  await ver('alRevisarLaRed(null)');
  await pagina.asienta();
  assert.equal(await ver(`$('#comentario-recibido').textContent`), 'Sin internet: espera.');
  mandados = [{ id: '2', folio: 'C-013', fecha: '2025-10-05T12:00:00', tipo: 'sugerencia', texto }];
  await ver('alRevisarLaRed(null)');
  await pagina.hasta(`$('#comentario-recibido').textContent.startsWith('Recibido, C-013.')`);
  assert.equal(await ver(`textos('#comentario-mandados-lista .tal-cual')[0]`), texto);

  mandados = [];
  await mandar();
  devueltos = [{ id: 'b', texto, porque: { ok: false, texto: 'Es muy largo.' } }];
  await ver('alRevisarLaRed(null)');
  await pagina.hasta(`${TEXTO} === '${texto}' && !seVe('#comentario-recibido')`);
  await escribir('');
});

test('lo que la nube no quiso al volver el internet regresa a la caja con su porqué, sin tapar lo escrito', async () => {
  const porque = { ok: false as const, texto: 'Es muy largo.' };
  await abrir();
  await escribir('Lo de hoy');
  await ver('cerrarComentario()');
  devueltos = [{ id: 'a', texto: 'Lo de ayer', porque }];
  await abrir('sugerencia');
  await pagina.asienta();
  assert.deepEqual([await ver(TEXTO), devueltos.length], ['Lo de hoy', 1]);
  assert.match(String(await resultado()), /^Algo que escribiste antes no se pudo mandar/);
  await escribir('');
  await ver('cerrarComentario()');
  await abrir();
  await pagina.hasta(`${TEXTO} === 'Lo de ayer'`);
  assert.match(String(await resultado()), /no se pudo mandar.* Es muy largo\.$/);
  await pagina.hasta(`$('#comentario-enviar').disabled === false`);
  assert.deepEqual(devueltos, []);
  await escribir('');
});

test('sin despacho dice dónde se conecta: los primeros pasos, sólo mientras los haya', async () => {
  cuenta = { sinNube: true, resumen: '' };
  await pagina.ventana.recargar();
  await pagina.hasta(`window.guia && $('#cuenta-boton')?.checkVisibility()`);
  for (const [actual, donde] of [
    [{ sale: true, completo: false }, 'Primeros pasos'],
    [{ sale: false, completo: false }, 'Tu cuenta'],
  ] as const) {
    await ver(`guia.actual = ${JSON.stringify(actual)}`);
    await abrir();
    const aviso = await ver<string>(`$('#comentario-sin-despacho').innerText`);
    assert.ok(aviso.includes(`Conéctalo en “${donde}”`), aviso);
    await ver('cerrarComentario()');
  }
});
