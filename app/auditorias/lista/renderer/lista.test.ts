import assert from 'node:assert/strict';
import { after, before, beforeEach, test } from 'node:test';
import type { Escrito } from '../../../asistente/sesiones/comun/registros.ts';
import { abrirTodo, auditoria, type Prueba } from '../../../casa/renderer/de-prueba.ts';
import { ejercicioPropuesto } from '../../../cimientos/nucleo/comun/altas.ts';
import type { ListaDeAuditorias } from '../../../cimientos/nucleo/comun/registros.ts';
import { comoTrabajo } from '../../../cimientos/nucleo/principal/estado.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';

// Si hay las mismas vivas de dos años, se entra por éste.
const anio = Number(ejercicioPropuesto());
const NORTE = auditoria('<b>Norte</b>', `${anio}`);
const SUR = auditoria('Sur', `${anio}`);
const VIEJA = auditoria('Vieja', `${anio - 1}`);
const SELLADA = auditoria('Sellada', `${anio - 2}`, { cerrado: '2026-04-10' });
const PERDIDA = auditoria('Perdida', `${anio - 1}`, { existe: false });

const CALLADA = auditoria('Callada', '', { falla: 'callada' });

let lista: ListaDeAuditorias = { actual: NORTE.trabajo, auditorias: [NORTE] };
let pedidos: string[] = [];
/** Lo que se corta si se cambia de auditoría. */
let enCurso: object | null = null;
/** Lo que tarda en abrir la siguiente. */
let abre: Promise<void> | undefined;
/** Lo que tarda en saberse cuáles hay. */
let seLista: Promise<void> | undefined;
let noCabe = false;
let seTrabaja = false;
/** Quien la llevaba aparte la quitó primero. */
let laUnica = false;
/** Lo que contesta buscar una perdida. */
let buscada: object = { error: 'Esa carpeta no es.' };
/** Lo que tarda en leerse la que ya abrió. */
let seLee: Promise<null> | null = null;
const escrito: Escrito[] = [];
let pagina: Prueba;
before(async () => {
  pagina = await abrirTodo({
    async auditorias() {
      await seLista;
      return lista;
    },
    antesDeCambiar: () => enCurso,
    async cambiarAuditoria(trabajo: Trabajo) {
      pedidos.push(`cambiar ${trabajo}`);
      await abre;
      if (noCabe) throw new Error('No cabe.');
      if (trabajo === CALLADA.trabajo) return { ok: false, error: 'Su carpeta no contesta.' };
      lista = { ...lista, actual: trabajo };
      return { ok: true };
    },
    quitarAuditoria(trabajo: string) {
      pedidos.push(`quitar ${trabajo}`);
      lista = { actual: null, auditorias: lista.auditorias.filter(a => a.trabajo !== trabajo) };
      return lista;
    },
    quitarAno(trabajo: string) {
      pedidos.push(`quitar el año de ${trabajo}`);
      if (seTrabaja) return { error: 'Se está trabajando en ella.' };
      if (laUnica) {
        lista = { ...lista, auditorias: lista.auditorias.map(({ aparte: _, ...una }) => una) };
        return { error: 'Ya nadie más la lleva.' };
      }
      lista = { ...lista, auditorias: lista.auditorias.filter(a => a.trabajo !== trabajo) };
      return { ok: true };
    },
    auditoria: () => seLee,
    guardarEscrito: (nuevo: Escrito) => escrito.push(nuevo) > 0,
    abrirAuditoria: () => buscada,
  });
});
after(() => pagina.cerrar());
beforeEach(async () => {
  pedidos = [];
  lista = { actual: NORTE.trabajo, auditorias: [NORTE, PERDIDA, SELLADA, SUR, VIEJA] };
  await pagina.ver('pintarAuditorias()');
});
const nombres = (cual = '#auditorias') => pagina.ver(`textos('${cual} .nombre-auditoria')`);

test('abrir la de ejemplo, que es de un año más nuevo, no esconde las demás', async () => {
  const ejemplo = auditoria('De ejemplo', `${anio}`, { prueba: true, ejemplo: true });
  lista = { actual: ejemplo.trabajo, auditorias: [ejemplo, VIEJA] };
  await pagina.ver('pintarAuditorias()');
  assert.deepEqual(await nombres(), ['De ejemplo', 'Vieja']);
});

test('se ve el año en curso con lo perdido; «Todos» trae lo demás, con lo archivado aparte', async () => {
  assert.deepEqual(await pagina.ver(`textos('#selector-anio button')`), [
    `${anio}`,
    `${anio - 1}`,
    'Todos',
  ]);
  assert.deepEqual(await nombres(), ['<b>Norte</b>', 'Perdida', 'Sur']);
  assert.equal(
    await pagina.ver(`$('[aria-current]').textContent`),
    `BN<b>Norte</b>Ejercicio ${anio}`,
  );

  // Con el teclado: la flecha pasa a la opción de junto y la escoge.
  await pagina.ver(`$('#selector-anio [aria-checked="true"]').focus()`);
  await pagina.ventana.tecla('ArrowLeft');
  assert.deepEqual(await nombres(), ['<b>Norte</b>', 'Perdida', 'Sur', 'Vieja']);
  assert.equal(await pagina.ver(`$('#archivadas-cuenta').textContent`), '1 con su legajo cerrado');
  assert.equal(await pagina.ver(`seVe('#auditorias-archivadas')`), false);
  await pagina.pica('#archivadas-boton');
  assert.deepEqual(await nombres('#auditorias-archivadas'), ['Sellada']);
  const comoVa = () => pagina.ver(`$('#auditorias-archivadas .detalle').textContent`);
  assert.match(String(await comoVa()), /legajo cerrado$/);
  for (const [cuantos, dice] of [
    [1, /un cambio abierto$/],
    [2, /2 cambios abiertos$/],
  ] as const) {
    const conCambio = { [SELLADA.ejercicio!]: cuantos };
    lista = { ...lista, auditorias: lista.auditorias.map(una => ({ ...una, conCambio })) };
    await pagina.ver('pintarAuditorias()');
    assert.match(String(await comoVa()), dice);
  }
  await pagina.pica('#archivadas-boton');
  await pagina.pica('#selector-anio button');
  // La que se ve no se queda escondida al archivarse; si la persona cierra su grupo, así se queda.
  lista = { ...lista, actual: SELLADA.trabajo };
  await pagina.ver('pintarAuditorias()');
  assert.equal(await pagina.ver(`seVe('[aria-current]')`), true);
  await pagina.pica('#archivadas-boton');
  await pagina.ver('pintarAuditorias()');
  assert.equal(await pagina.ver(`seVe('#auditorias-archivadas')`), false);
});

test('quitar una perdida pregunta antes; la pregunta sobrevive a que la lista se pinte otra vez', async () => {
  await pagina.pica('#perdida-quitar');
  lista = { ...lista, auditorias: [PERDIDA, { ...SUR, empresa: 'Sureste' }] };
  await pagina.ver('pintarAuditorias()');
  assert.deepEqual(await nombres(), ['Perdida', 'Sureste']);
  assert.equal(await pagina.ver('document.activeElement.textContent'), 'Cancelar');
  assert.deepEqual(pedidos, []);
  await pagina.pica('#perdida-si');
  await pagina.hasta(`!$('.perdida')`);
  assert.deepEqual(pedidos, [`quitar ${PERDIDA.trabajo}`]);
  assert.equal(await pagina.ver(`!!document.activeElement.closest('#auditorias')`), true);
});

test('la que otros llevan aparte se puede quitar: se pregunta antes, y se sigue en otro de sus años', async () => {
  const [esta, deAntes] = [`${anio}`, `${anio - 1}`].map(ejercicio =>
    auditoria('Doble', ejercicio, {
      trabajo: comoTrabajo('/v/Doble', ejercicio),
      aparte: { [anio]: ['Ana Solís', '<b>Luis</b>'] },
    }),
  ) as [typeof SUR, typeof SUR];
  lista = { actual: esta.trabajo, auditorias: [esta, deAntes, SUR] };
  await pagina.ver('pintarAuditorias()');
  const cajas = () => pagina.ver(`textos('.caja-auditoria > .nota')`);
  assert.deepEqual(await cajas(), ['Ana Solís y <b>Luis</b> llevan aparte a este cliente.']);
  await pagina.pica('.caja-auditoria button');
  assert.deepEqual(pedidos, []);
  seTrabaja = true;
  await pagina.pica('.pregunta-quita .peligro');
  await pagina.hasta(`$('.caja-auditoria').textContent.includes('Se está trabajando en ella.')`);
  seTrabaja = false;
  laUnica = true;
  const habia = lista;
  await pagina.pica('.pregunta-quita .peligro');
  await pagina.hasta(`$('#mensajes').textContent.includes('Ya nadie más la lleva.')`);
  assert.deepEqual(await cajas(), []);
  laUnica = false;
  lista = habia;
  await pagina.ver('pintarAuditorias()');
  await pagina.pica('.caja-auditoria button');
  await pagina.pica('.pregunta-quita .peligro');
  await pagina.hasta(`$('[aria-current]')?.dataset.trabajo === '${deAntes.trabajo}'`);
  const pide = `quitar el año de ${esta.trabajo}`;
  assert.deepEqual(pedidos, [pide, pide, pide, `cambiar ${deAntes.trabajo}`]);
});

test('picar una perdida lleva a su salida, y lo que falló al buscarla se dice ahí, a la vista', async () => {
  const muchas = Array.from('ABCDEFGHIJKL', letra => ({ ...SUR, trabajo: comoTrabajo(letra) }));
  lista = { ...lista, auditorias: [...muchas, PERDIDA] };
  await pagina.ver('pintarAuditorias()');
  await pagina.pica('.perdida');
  assert.equal(await pagina.ver('document.activeElement.id'), 'perdida-buscar');
  await pagina.ventana.tecla('Enter');
  await pagina.hasta(`seVe('#error-perdida')`);
  assert.equal(await pagina.ver(`$('#error-perdida').textContent`), 'Esa carpeta no es.');
  await pagina.hasta(`document.elementsFromPoint(
    ...(({ left, bottom }) => [left + 20, bottom - 5])($('#error-perdida').getBoundingClientRect()),
  ).includes($('#error-perdida'))`);
  await pagina.pica('.perdida');
  assert.equal(await pagina.ver(`seVe('#error-perdida')`), false);

  // “Buscar” también la halla.
  await pagina.pica('#buscar-boton');
  await pagina.ventana.escribir('perdida');
  await pagina.hasta(`$('.buscar-item .detalle')?.textContent === 'No encuentro su carpeta'`);
  await pagina.ventana.tecla('Enter');
  await pagina.hasta(`document.activeElement.id === 'perdida-buscar'`);
});

test('lo que se dejó escrito en la que cambió de carpeta va con ella, junto a lo que ya hubiera en la de hoy', async () => {
  // La llave de un borrador no guarda los espacios de más.
  const borradores = (carpeta: string) =>
    JSON.stringify({
      [`platica|${carpeta}//2026|P1`]: 'suyo',
      [`razon|${carpeta}|P2`]: 'suyo',
      'razon|/casa/Mis clientes/Perdida (2)|P2': 'de otra',
    });
  const [deAntes, hoy] = ['/casa/Mis  clientes/Perdida', 'D:\\Auditorías\\Perdida'];
  buscada = { trabajo: comoTrabajo(hoy), deAntes };
  const habia = {
    'varemo-borradores': borradores('/casa/Mis clientes/Perdida'),
    [`varemo-tarjetas:${deAntes}`]: '{"P1":"suyo","P2":"suyo"}',
    [`varemo-tarjetas:${hoy}`]: '{"P2":"más nuevo"}',
    [`varemo-juntas:${deAntes}`]: '["suya"]',
    [`varemo-juntas:${hoy}`]: '["más nueva"]',
  };
  await pagina.ver(`Object.assign(localStorage, ${JSON.stringify(habia)})`);
  // La búsqueda de antes se puede estar cerrando encima de él.
  await pagina.ver(`$('#perdida-buscar').click()`);
  await pagina.hasta(`!localStorage[${JSON.stringify(`varemo-tarjetas:${deAntes}`)}]`);
  const queda = ['varemo-borradores', `varemo-tarjetas:${hoy}`, `varemo-juntas:${hoy}`];
  assert.deepEqual(await pagina.ver(`${JSON.stringify(queda)}.map(una => localStorage[una])`), [
    borradores(hoy),
    '{"P1":"suyo","P2":"más nuevo"}',
    '["suya","más nueva"]',
  ]);
  // Acaba de abrir la que halló.
  await pagina.asienta();
});

test('dos perdidas con el mismo nombre: cada una lleva a su propia salida', async () => {
  const otra = { ...PERDIDA, trabajo: comoTrabajo('/otra/Perdida') };
  lista = { ...lista, auditorias: [NORTE, PERDIDA, otra] };
  await pagina.ver('pintarAuditorias()');
  // La que se abrió antes todavía puede pintar la lista otra vez.
  const suya = `document.activeElement === $('#auditorias li:last-child .caja-auditoria button')`;
  await pagina.hasta(`($('#auditorias li:last-child .perdida')?.click(), ${suya})`);
});

test('mientras abre otra auditoría no se le escribe a la de antes', async () => {
  await pagina.ver(`$('#entrada-chat').disabled = false`);
  let yaAbrio = () => {};
  abre = new Promise(listo => (yaAbrio = listo));
  await pagina.pica('#auditorias li:last-child .auditoria');
  await pagina.hasta(`$('#entrada-chat').disabled`);
  // Con una carpeta lenta, se ve cuál se está abriendo.
  await pagina.hasta(`$('#auditorias li:last-child [aria-busy="true"]')`);
  // Aquí no hay a cuál entrar y se vuelve a apagar enseguida: se anota en cuanto se prende.
  await pagina.ver(`new MutationObserver(() => {
    window.sePrendio ||= !$('#entrada-chat').disabled;
  }).observe($('#entrada-chat'), { attributeFilter: ['disabled'] })`);
  yaAbrio();
  abre = undefined;
  await pagina.hasta('window.sePrendio');
  assert.equal(await pagina.ver(`$('#auditorias [aria-busy]')`), null);
});

test('picar la que se ve mientras otra abre es quedarse en ella', async () => {
  let yaAbrio = () => {};
  abre = new Promise(listo => (yaAbrio = listo));
  await pagina.pica('#auditorias li:last-child .auditoria');
  await pagina.hasta(`$('#auditorias li:last-child [aria-busy="true"]')`);
  await pagina.pica('.auditoria.actual');
  await pagina.hasta(`!$('#auditorias li:last-child [aria-busy]')`);
  yaAbrio();
  abre = undefined;
  await pagina.asienta();
  assert.deepEqual(
    pedidos,
    [SUR, NORTE].map(una => `cambiar ${una.trabajo}`),
  );
  assert.equal(await pagina.ver(`$('.auditoria.actual').dataset.trabajo`), NORTE.trabajo);
});

test('también si la otra ni siquiera empezaba a abrir', async () => {
  let seSupo = (_: object) => {};
  enCurso = new Promise<object>(listo => (seSupo = listo));
  await pagina.pica('#auditorias li:last-child .auditoria');
  await pagina.pica('.auditoria.actual');
  seSupo({ trabaja: true, lleno: true, detras: ['Sur'], aqui: 'Norte', gb: 8, maximo: 1 });
  enCurso = null;
  await pagina.asienta();
  // Tampoco se le pregunta si detiene al asistente para irse.
  assert.deepEqual([pedidos, await pagina.ver(`$('#aviso-cambiar').hidden`)], [[], true]);

  // O ya abrió, y la lista todavía marca la de antes.
  let llega = () => {};
  seLista = new Promise(listo => (llega = listo));
  seLee = seLista.then(() => null);
  await pagina.pica('#auditorias li:last-child .auditoria');
  await pagina.hasta(`$('#texto-estado').textContent === 'Conectando…'`);
  await pagina.pica('.auditoria.actual');
  llega();
  seLista = undefined;
  seLee = null;
  await pagina.asienta();
  assert.deepEqual(
    pedidos,
    [SUR, NORTE].map(una => `cambiar ${una.trabajo}`),
  );
});

test('lo que se escribe en cuanto se pica una es de ella, aunque se pase a otra antes de que se lea', async () => {
  seLee = new Promise(() => {});
  await pagina.pica('#auditorias li:last-child .auditoria');
  await pagina.hasta(`$('.auditoria.actual')?.dataset.trabajo === '${SUR.trabajo}'`);
  await pagina.hasta(`!$('#entrada-chat').disabled`);
  assert.equal(await pagina.ver(`$('#texto-estado').textContent`), 'Conectando…');
  await pagina.ver(`$('#entrada-chat').focus()`);
  await pagina.ventana.escribir('Para el sur');
  await pagina.pica('#auditorias li:first-child .auditoria');
  await pagina.hasta(`$('#entrada-chat').value === ''`);
  seLee = null;
  assert.deepEqual(
    escrito.map(({ trabajo, cajas }) => [trabajo, cajas.at(-1)?.texto]),
    [[SUR.trabajo, 'Para el sur']],
  );
  await pagina.ver(`mostrar('asistente')`);
});

test('una carpeta que no contesta lo dice en su renglón y al picarla, y las demás siguen', async () => {
  lista = { ...lista, auditorias: [CALLADA, NORTE], aviso: 'El disco está lleno.' };
  await pagina.ver('pintarAuditorias()');
  assert.equal(await pagina.ver(`$('#aviso-auditorias').textContent`), 'El disco está lleno.');
  assert.match(await pagina.ver(`$('#auditorias li').textContent`), /no contesta por ahora$/);
  await pagina.pica('#auditorias li .auditoria');
  await pagina.hasta(`seVe('#globo')`);
  assert.equal(await pagina.ver(`$('#globo').innerText.trim()`), 'Su carpeta no contesta.');
  await pagina.ventana.tecla('Escape');
  // Ni siquiera se pudo anotar el cambio.
  await pagina.hasta(`!seVe('#globo')`);
  noCabe = true;
  await pagina.pica('#auditorias li .auditoria');
  await pagina.hasta(`$('#globo').innerText.trim() === 'No cabe.'`);
  noCabe = false;
  await pagina.ventana.tecla('Escape');
  lista = { actual: NORTE.trabajo, auditorias: [NORTE] };
  await pagina.ver('pintarAuditorias()');
  assert.equal(await pagina.ver(`seVe('#aviso-auditorias')`), false);
});

test('picar otra auditoría cambia a ella; picar la que se ve no la cambia', async () => {
  await pagina.pica('.auditoria.actual');
  enCurso = { trabaja: true, lleno: false, detras: [], aqui: 'Norte', gb: 8, maximo: 1 };
  await pagina.pica('#auditorias li:last-child .auditoria');
  await pagina.hasta(`seVe('#aviso-cambiar')`);
  await pagina.ventana.tecla('Escape');
  await pagina.hasta(`!seVe('#aviso-cambiar')`);
  await pagina.asienta();
  assert.deepEqual(pedidos, []);
  enCurso = null;
  await pagina.pica('#auditorias li:last-child .auditoria');
  await pagina.hasta(`$('#visor-titulo').textContent === 'Sur'`);
  assert.deepEqual(pedidos, [`cambiar ${SUR.trabajo}`]);
  assert.equal(
    await pagina.ver(`document.activeElement.querySelector('b, .nombre-auditoria').textContent`),
    'Sur',
  );

  // En un disco lento, quien mientras se fue a otra cosa no regresa de golpe.
  let acabar = () => {};
  abre = new Promise(listo => (acabar = listo));
  await pagina.pica('#auditorias li:first-child .auditoria');
  await pagina.hasta(`$('#entrada-chat').disabled`);
  await pagina.ver(`mostrar('bienvenida')`);
  acabar();
  await pagina.asienta();
  assert.deepEqual(
    pedidos,
    [SUR, NORTE].map(una => `cambiar ${una.trabajo}`),
  );
  assert.equal(await pagina.ver(`seVe('#vista-bienvenida')`), true);
  await pagina.ver(`mostrar('asistente')`);

  // Al regresar, su panel llega antes que la lista.
  await pagina.ver(
    `pintarVisor(${JSON.stringify({ trabajo: NORTE.trabajo, sinLeer: [], avance: { rubros: [], papeles: [] } })})`,
  );
  assert.equal(await pagina.ver(`$('#visor-titulo').textContent`), '<b>Norte</b>');
  await pagina.ver('pintarVisor(null)');
  assert.deepEqual(pagina.errores, []);
});

test('en una ventana angosta, sin ninguna abierta se ve la lista de donde se elige; al abrir una regresa el asistente', async () => {
  const lados = `['#lateral', '#chat'].map(seVe).join()`;
  await pagina.ventana.ponerTamano({ ancho: 800, alto: 600 });
  await pagina.hasta(`innerWidth === 800`);
  lista = { ...lista, actual: null };
  seLee = null;
  await pagina.ver(`mostrar('asistente')`);
  await pagina.hasta(`${lados} === 'true,false'`);
  seLee = Promise.resolve({ trabajo: NORTE.trabajo, alta: null }) as unknown as typeof seLee;
  await pagina.ver(`mostrar('asistente')`);
  await pagina.hasta(`${lados} === 'false,true'`);
  seLee = null;
  await pagina.ventana.ponerTamano({ ancho: 1280, alto: 840 });
});
