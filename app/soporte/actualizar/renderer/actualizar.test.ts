// El letrero de una versión nueva, «Lo nuevo de Varemo» y la hora de la noche, en la página de verdad.
import assert from 'node:assert/strict';
import { after, before, beforeEach, test } from 'node:test';
import { abrirTodo, type Prueba } from '../../../casa/renderer/de-prueba.ts';
import { nocheDe } from '../../../despacho/cuenta/comun/noche.ts';
import { tarjetaDe } from '../../../dudas/tarjetas/principal/leer.ts';
import { HAY_ALGO_ESCRITO } from '../comun/escrito.ts';
import type { BotonDelLetrero, Letrero, VersionState, WhatsNewView } from '../comun/registros.ts';

let pagina: Prueba;
let estado: VersionState | null = null;
let contesta: () => unknown = () => true;
let lista: () => WhatsNewView | Promise<WhatsNewView> = () => ({
  nota: 'Todavía no hay novedades.',
});
const pedidas: string[] = [];

const LUEGO = { accion: 'luego', texto: 'Más tarde' } as const;
const AHORA = { accion: 'ahora', texto: 'Actualizar ahora', principal: true } as const;
const AL_TERMINAR: BotonDelLetrero = {
  accion: 'al_terminar',
  texto: 'Actualizar al terminar',
  principal: true,
};

const letrero = (cambio: Partial<Letrero> = {}): Letrero => ({
  estado: 'lista',
  obligatoria: false,
  version: '0.6.0',
  sub: 'Versión nueva',
  titulo: 'Varemo 0.6.0 ya está lista',
  texto: 'Ya se bajó.',
  nota: '',
  faltan: null,
  novedades: [],
  mas: 0,
  botones: [LUEGO, AHORA],
  mostrar: true,
  ...cambio,
});
const version = (cambio: Partial<VersionState> = {}): VersionState => ({
  actual: '0.5.0',
  minima: '0.4.0',
  ultima: '0.6.0',
  descarga: null,
  notas: null,
  canal: 'estable',
  retiradas: [],
  estado: 'nueva',
  boton: null,
  accion: null,
  aviso: 'Hay una versión nueva de Varemo (0.6.0): se instala al reabrir.',
  corto: 'Versión nueva · se instala al reabrir',
  letrero: null,
  ...cambio,
});

before(async () => {
  pagina = await abrirTodo(
    {
      version: () => estado,
      accionVersion: (accion: string) => {
        pedidas.push(accion);
        return contesta();
      },
      loNuevo: () => lista(),
      queCambioVisto: () => pedidas.push('cambio visto'),
      guardarNoche: (desde: number) => {
        pedidas.push(`noche ${desde}`);
        return contesta();
      },
    },
    `import { bloqueNoche } from './soporte/actualizar/renderer/noche.ts';
     import { apuntar } from './dudas/tarjetas/renderer/escrito.ts';
     import { armarTarjeta } from './dudas/tarjetas/renderer/tarjeta.ts';
     Object.assign(window, {
       ponerAMedias(tarjeta, texto) {
         apuntar('/a', tarjeta.id, { eleccion: 'otra', texto });
         document.body.append(armarTarjeta('/a', tarjeta).el);
       },
       botones: () => [...document.querySelectorAll('#letrero-pie button')]
         .map(b => b.textContent + (b.disabled ? ' (apagado)' : '')),
       ponerNoche: noche => $('#cuenta-cuerpo').replaceChildren(bloqueNoche({ noche })),
       noche: () => [$('.noche-hora').textContent, ...document.querySelectorAll('.noche-fila button')]
         .map(b => b.disabled ?? b),
     });`,
  );
});
after(() => pagina.cerrar());
beforeEach(async () => {
  contesta = () => true;
  await pagina.ver('pintarVersion()');
  pedidas.length = 0;
});

const pintar = (suyo: VersionState) => {
  estado = suyo;
  return pagina.ver(`pintarVersion(${JSON.stringify(suyo)})`);
};
const conLetrero = (cambio?: Partial<Letrero>) => pintar(version({ letrero: letrero(cambio) }));
const seVe = () => pagina.ver<boolean>(`seVe('#letrero')`);
const botones = () => pagina.ver<string[]>('botones()');
const clic = (selector: string) => pagina.ver(`$('${selector}').click()`);

test('sale solo, una tecla que ya venía no lo contesta, y Escape sólo cierra el que puede esperar', async () => {
  const { ventana, ver } = pagina;
  await ver(`$('#aviso-red').focus()`);
  await conLetrero();
  assert.equal(await ver(`document.activeElement.matches('#letrero > .hoja')`), true);
  await ventana.tecla('Enter');
  await pagina.asienta();
  assert.deepEqual(pedidas, ['visto']);
  await ventana.tecla('Escape');
  assert.equal(await seVe(), false);
  // Abierto con su aviso, el foco va al botón.
  await clic('#aviso-version');
  assert.equal(await ver('document.activeElement.textContent'), 'Actualizar ahora');
  assert.match(await ver(`$('#aviso-version').title`), /0\.6\.0/);

  await conLetrero({ obligatoria: true, botones: [AHORA] });
  await ventana.tecla('Escape');
  assert.equal(await seVe(), true);
  assert.deepEqual(pedidas, ['visto']);
  // La que no se pudo instalar se deja para luego: cerrada sin decirlo, saldría otra vez enseguida.
  await conLetrero({ obligatoria: true });
  await ventana.tecla('Escape');
  assert.deepEqual([await seVe(), pedidas], [false, ['visto', 'luego']]);
  await pintar(version({ estado: 'al_dia', aviso: null, corto: '' }));
  assert.equal(await seVe(), false);
  assert.equal(await ver(`$('#aviso-version').hidden`), true);
  assert.equal(await ver(`$('#lonuevo-estado').textContent`), 'Lo que cambió en la app');
});

test('sale también fuera del panel, sin nada encima', async () => {
  await pagina.ver(`mostrar('bienvenida')`);
  await conLetrero();
  await pagina.pica('[data-accion="luego"]');
  assert.deepEqual(pedidas, ['visto', 'luego']);
  // Sin letrero, el aviso chico también ahí lleva a algo que se ve.
  await pintar(version());
  await clic('#aviso-version');
  assert.equal(await pagina.ver(`seVe('#lonuevo')`), true);
  await clic('#lonuevo-cerrar');
  await pagina.ver(`mostrar('asistente')`);
});

test('lo que cambió espera al panel, y vuelve mientras no se cierre', async () => {
  const cambio = { version: '0.6.0', titulo: 'Ya tienes Varemo 0.6.0', texto: 'Esto es lo nuevo:' };
  const entradas = [{ titulo: 'Una', texto: '' }];
  await pagina.ver(`mostrar('alta');
    mostrarQueCambio(${JSON.stringify({ ...cambio, entradas, mas: 2 })})`);
  assert.equal(await pagina.ver(`$('#que-cambio').hidden`), true);
  await pagina.ver(`mostrar('asistente')`);
  assert.equal(
    await pagina.ver(`$('#que-cambio .aviso-cabeza').textContent`),
    'Ya tienes Varemo 0.6.03 novedades',
  );
  await clic('#que-cambio .aviso-cabeza');
  assert.deepEqual(await pagina.ver(`textos('#que-cambio-lista > li')`), [
    'Una',
    'Y 2 cosas más: en “Ver todo”.',
  ]);
  await clic('#que-cambio-todo');
  assert.deepEqual(await pagina.ver(`[$('#que-cambio').hidden, $('#lonuevo').hidden]`), [
    true,
    false,
  ]);
  assert.deepEqual(pedidas, ['cambio visto']);
  await clic('#lonuevo-cerrar');
});

test('dice lo que trae y cuánto falta; cerrado no deja nada pintado', async () => {
  const faltan = () =>
    pagina.ver(`$('#letrero-faltan').hidden || $('#letrero-faltan').textContent`);
  const novedades = [
    { titulo: 'Una', texto: 'Con texto' },
    { titulo: 'Otra', texto: '' },
  ];
  await conLetrero({ faltan: 12, novedades, mas: 2, botones: [LUEGO, AL_TERMINAR] });
  assert.equal(await faltan(), 'Le faltan unos 12 minutos, según lo que suele tardar.');
  assert.deepEqual(await pagina.ver(`textos('#letrero-novedades > li')`), [
    'UnaCon texto',
    'Otra',
    'Y 2 cosas más, en Configuración › Lo nuevo de Varemo.',
  ]);
  await conLetrero({ faltan: 1 });
  assert.equal(await faltan(), 'Le falta un minuto, según lo que suele tardar.');
  assert.equal(await pagina.ver(`$('#letrero-nuevo').hidden`), true);
  await conLetrero({ faltan: 0, novedades });
  assert.equal(await faltan(), true);
  await clic('[data-accion="luego"]');
  assert.deepEqual(pedidas, ['visto', 'luego']);
  assert.equal(await pagina.ver(`$('#letrero-novedades').childElementCount`), 0);
});

test('cuenta los segundos hasta que se reinicia', async () => {
  // Anotados por la página: en una compu ocupada, preguntarle a cada rato se salta alguno.
  await pagina.ver(`window.dichos = [];
    new MutationObserver(() => dichos.push($('#letrero-faltan').textContent))
      .observe($('#letrero-faltan'), { childList: true, characterData: true, subtree: true }); 0`);
  await conLetrero({ estado: 'cuenta', segundos: 3 });
  await pagina.hasta(`dichos.at(-1) === 'Reiniciando…'`);
  const dichos = await pagina.ver<string[]>('dichos');
  assert.equal(dichos[0], 'Se reinicia en 3 segundos.');
  assert.ok(dichos.length > 2, dichos.join(' '));
});

test('si no se reinicia, “Reiniciando…” nunca se queda apagado', async () => {
  // Algo empezó a trabajar mientras tanto.
  await conLetrero();
  contesta = () => {
    estado = version({ letrero: letrero({ estado: 'ocupada', botones: [LUEGO, AL_TERMINAR] }) });
    return { ocupado: true };
  };
  assert.deepEqual(await pagina.ver(`$('[data-accion="ahora"]').click(); botones()`), [
    'Más tarde (apagado)',
    'Reiniciando… (apagado)',
  ]);
  await pagina.hasta(`botones()[1] === 'Actualizar al terminar'`);

  // El instalador dijo que sí, y después falló: los botones son los mismos de antes.
  await pagina.ver(`window.esperas = [];
    window.deVerdad = setTimeout;
    window.setTimeout = (f, ms) => ms >= 15000 ? esperas.push(f) : deVerdad(f, ms);`);
  contesta = () => true;
  await conLetrero({ obligatoria: true, botones: [AHORA] });
  await clic('[data-accion="ahora"]');
  await pagina.hasta('esperas.length === 1');
  await conLetrero({ obligatoria: true, botones: [AHORA] });
  assert.deepEqual(await botones(), ['Reiniciando… (apagado)']);
  await pagina.ver('esperas[0](); window.setTimeout = deVerdad; 0');
  await pagina.hasta(`botones()[0] === 'Actualizar ahora'`);
  await pagina.hasta(`$('#globo-estado').textContent.startsWith('No se pudo reiniciar')`);
});

test('si la página de donde se baja no se abrió, se dice arriba y se puede seguir trabajando', async () => {
  contesta = () => false;
  const bajar = { accion: 'descargar', texto: 'Bajar la versión nueva', principal: true } as const;
  await conLetrero({ estado: 'bajar', obligatoria: true, botones: [bajar] });
  await clic('[data-accion="descargar"]');
  await pagina.hasta(`$('#globo-estado').textContent.startsWith('No se pudo abrir la página')`);
  assert.equal(await seVe(), false);
});

test('dejar pasar la versión se pregunta; si no se puede, dice por qué y sigue ahí', async () => {
  const PASA = { accion: 'dejar_pasar', texto: 'Dejarla pasar' } as const;
  const ENTENDIDO = { accion: 'cerrar', texto: 'Entendido', principal: true } as const;
  await conLetrero({ estado: 'fijada', botones: [PASA, ENTENDIDO] });
  await clic('[data-accion="dejar_pasar"]');
  assert.equal(await pagina.ver(`seVe('#letrero-pie')`), false);
  // Escape contesta la pregunta, no el letrero.
  await pagina.ventana.tecla('Escape');
  assert.deepEqual([await seVe(), pedidas], [true, ['visto']]);
  await clic('[data-accion="dejar_pasar"]');
  contesta = () => ({ error: 'La nube dijo que no.' });
  await clic('#letrero .pregunta-quita .boton-acento');
  await pagina.hasta(
    `$('#letrero .pregunta-quita .es-error')?.textContent === 'La nube dijo que no.'`,
  );
  contesta = () => true;
  await clic('#letrero .pregunta-quita .boton-acento');
  await pagina.hasta(`$('#letrero').hidden`);
  assert.deepEqual(pedidas, ['visto', 'dejar_pasar', 'dejar_pasar']);
});

test('“Lo nuevo” dice qué versión hay, qué cambió y qué pidió el despacho', async () => {
  const una = { titulo: 'Una', texto: '', fecha: '12 de octubre de 2026', version: '0.5.0' };
  const entradas = [
    { ...una, tuya: true, folios: ['C-012', 'C-013'] },
    { ...una, titulo: 'Otra', fecha: '', tuya: true, folios: [] },
    { ...una, version: null, tuya: false, folios: [] },
  ];
  let contestar = () => {};
  lista = () => new Promise(listo => (contestar = () => listo({ entradas })));
  estado = version({
    estado: 'obligatoria',
    canal: 'pruebas',
    boton: 'Reabrir e instalar',
    accion: 'reabrir',
  });
  await clic('#lonuevo-boton');
  // Con la nube lenta, la versión y su botón ya están.
  await pagina.hasta(`!!$('#lonuevo-version')`);
  contestar();
  await pagina.hasta(`!!$('#lonuevo .lonuevo-lista')`);
  assert.deepEqual(await pagina.ver(`textos('#lonuevo h3')`), [
    'Actualiza Varemo',
    'Lo que cambió',
  ]);
  assert.deepEqual(await pagina.ver(`textos('#lonuevo .lonuevo-lista > li')`), [
    'UnaLo pediste tú · C-012, C-01312 de octubre de 2026 · versión 0.5.0',
    'OtraLo pediste túversión 0.5.0',
    'Una12 de octubre de 2026',
  ]);
  await clic('#lonuevo .boton-acento');
  assert.deepEqual(pedidas, []);
  contesta = () => {
    estado = version({ letrero: letrero({ estado: 'ocupada', botones: [AL_TERMINAR] }) });
    return { ocupado: true };
  };
  await clic('#lonuevo .pregunta-quita .boton-acento');
  // Lo que ahora trabaja se espera desde el letrero.
  await pagina.hasta(`botones()[0] === 'Actualizar al terminar' && seVe('#letrero')`);

  lista = () => ({ error: 'Sin internet.' });
  estado = version({ estado: 'al_dia', aviso: null });
  await pagina.ver(`pintarVersion(); abrirLoNuevo(); 0`);
  await pagina.hasta(`$('#lonuevo-cuerpo').textContent.endsWith('Sin internet.')`);
  assert.equal(
    await pagina.ver(`$('#lonuevo-version').textContent`),
    'Tu compu tiene Varemo 0.5.0, la versión más nueva.',
  );

  // Acaba de salir otra, y se supo al leer lo nuevo.
  lista = () => {
    estado = version({});
    return { entradas };
  };
  await pagina.ver('abrirLoNuevo(); 0');
  await pagina.hasta(`!!$('#lonuevo .lonuevo-lista')`);
  assert.match(
    await pagina.ver(`$('#lonuevo-cuerpo').textContent`),
    /^Hay una versión nueva.*Tu compu tiene Varemo 0\.5\.0\./,
  );
  // Y la que ya se anunciaba ahora hace falta.
  lista = () => {
    estado = version({ estado: 'obligatoria', aviso: 'Actualízala.', boton: 'Bajando la nueva…' });
    return { entradas };
  };
  await pagina.ver('abrirLoNuevo(); 0');
  await pagina.hasta(`textos('#lonuevo h3')[0] === 'Actualiza Varemo'`);
  assert.match(
    await pagina.ver(`$('#lonuevo-cuerpo').textContent`),
    /Actualízala\.Bajando la nueva…/,
  );
  // Con la hoja abierta acabó de bajarse.
  const bajada = { ...estado, boton: 'Reabrir e instalar', accion: 'reabrir' };
  await pagina.ver(`pintarVersion(${JSON.stringify(bajada)})`);
  assert.deepEqual(await pagina.ver(`textos('#lonuevo .boton-acento')`), ['Reabrir e instalar']);
  await clic('#lonuevo-cerrar');
});

test('la hora de la noche se escoge de una en una, y sólo se guarda otra', async () => {
  const noche = nocheDe({ desde: 4, por_omision: false }, true);
  await pagina.ver(`ponerNoche(${JSON.stringify(noche)})`);
  assert.deepEqual(await pagina.ver('noche()'), ['De 4 a 6 de la mañana', false, false, true]);
  await clic('.noche-fila [aria-label="Una hora después"]');
  assert.deepEqual(await pagina.ver('noche()'), ['De 5 a 7 de la mañana', false, true, false]);
  const hoja = `$('#cuenta-cuerpo').closest('.hoja-fondo')`;
  await pagina.ver(`${hoja}.hidden = false`);
  await clic('#cuenta-cuerpo .parte-boton');
  await pagina.ver(`$('.noche-fila .boton-acento').focus()`);
  const mensaje = `$('#cuenta-cuerpo .mensaje-campo').textContent`;
  let soltar = (_: unknown) => {};
  contesta = () => new Promise(listo => (soltar = listo));
  await clic('.noche-fila .boton-acento');
  // Apagado mientras espera, el botón suelta el foco.
  await pagina.hasta('document.activeElement === document.body');
  soltar(null);
  await pagina.hasta(`${mensaje} === 'No se pudo guardar; intenta otra vez.'`);
  assert.equal(await pagina.ver('document.activeElement.textContent'), 'Guardar');
  await clic('.noche-fila .boton-acento');
  const todoApagado = [true, true, true];
  assert.deepEqual((await pagina.ver<unknown[]>('noche()')).slice(1), todoApagado);
  soltar({ ok: true });
  await pagina.hasta(`${mensaje} === 'Guardada: vale para todas las compus del despacho.'`);
  assert.deepEqual(await pagina.ver('noche()'), ['De 5 a 7 de la mañana', false, true, true]);
  assert.equal(await pagina.ver('document.activeElement.ariaLabel'), 'Una hora antes');
  await pagina.ver(`${hoja}.hidden = true`);
  assert.equal(await pagina.ver(`$('.parte-resumen').textContent`), 'De 5 a 7 de la mañana');
  assert.deepEqual(pedidas, ['noche 5', 'noche 5']);

  await pagina.ver(`ponerNoche(${JSON.stringify({ ...noche, puede: false })})`);
  assert.match(
    await pagina.ver(`$('#cuenta-cuerpo').textContent`),
    /se actualiza de 4 a 6 de la mañana\./,
  );
  assert.equal(await pagina.ver(`$('#cuenta-cuerpo .stepper')`), null);
});

test('un alta a medias o una nota sin mandar detienen el reinicio; lo que ya no se ve, no', async () => {
  const hay = () => pagina.ver<boolean>(HAY_ALGO_ESCRITO);
  const escribir = (donde: string, dicho: string) => pagina.ver(`$('${donde}').value = '${dicho}'`);
  await pagina.ver(`mostrar('alta')`);
  assert.equal(await hay(), false);
  await escribir('#alta-empresa', 'Fletes Nava');
  assert.equal(await hay(), true);
  await pagina.ver(`mostrar('asistente')`);
  assert.equal(await hay(), false);
  await escribir('#entrada-chat', 'Hola');
  await escribir('#comentario-texto', 'No abre');
  assert.equal(await hay(), false);
  // La tarjeta que se dejó a medias vuelve a salir así, y puede durar días.
  const duda = { id: 'Q1', tipo: 'eleccion', titulo: 'Base', estado: 'abierta' };
  const tarjeta = tarjetaDe({ ...duda, pregunta: '¿Qué base usamos?', recomendacion: 'Ingresos' });
  await pagina.ver(`ponerAMedias(${JSON.stringify(tarjeta)}, 'La utilidad')`);
  const caja = '[data-id="Q1"] textarea';
  assert.deepEqual(
    [await pagina.ver(`$('${caja}').checkVisibility()`), await hay()],
    [true, false],
  );
  await pagina.ver(`$('#comentario').hidden = false`);
  assert.equal(await hay(), true);
});
