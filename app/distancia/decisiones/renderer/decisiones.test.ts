import assert from 'node:assert/strict';
import { after, before, beforeEach, test } from 'node:test';
import { abrirTodo, type Prueba } from '../../../casa/renderer/de-prueba.ts';
import { leerRespuestas, pendientesDelEjercicio } from '../../../dudas/pendientes/comun/leer.ts';
import { paraLaLista } from '../comun/lista.ts';
import type { Decidido, Decision, PedidoDeDecidir } from '../comun/registros.ts';

const EMPRESA = 'e'.repeat(32);
const COMPU = 'c'.repeat(32);
const una = (mas: Partial<Decision>): Decision => ({
  id: '1'.repeat(32),
  tipo: 'aprobar',
  objeto: { rubro: '500', papel: 'Bancos' },
  titulo: 'Aprobar “Bancos”',
  auditoria: 'Añil, S.A. de C.V.',
  ejercicio: '2026',
  empresa: EMPRESA,
  compu: COMPU,
  decidida: '2026-11-01T10:00:00Z',
  estado: 'por_aplicar',
  ...mas,
});

let pagina: Prueba;
let decisiones: Decision[];
let leidas: number;
/** La nube se tarda en decir cómo van. */
let tarda: Promise<unknown> | null = null;
let hecho: { ok: true } | { error: string };
let decidir: (d: PedidoDeDecidir) => Decidido | Promise<Decidido>;
const pedidas: [string, unknown][] = [];
let despacho: object[] = [];
let abierta: object = {};

before(async () => {
  const espera = (que: string) => (d: unknown) => {
    pedidas.push([que, d]);
    return hecho;
  };
  pagina = await abrirTodo(
    {
      async misDecisiones({ forzar }: { forzar: boolean }) {
        if (forzar) leidas += 1;
        await tarda;
        return paraLaLista({ decisiones }, Date.now());
      },
      decidirDistancia(d: PedidoDeDecidir) {
        pedidas.push(['decidir', d]);
        return decidir(d);
      },
      pedirPapel: ({ papel }: { papel: string }) => ({
        ok: true,
        pedidos: [{ id: 'r2', papel, empresa: EMPRESA, compu: COMPU, estado: 'pedido' }],
      }),
      abrirCopiaPapel: espera('abrir'),
      pedidosVista: () => [],
      cerrarVista: () => true,
      vistas: () => ({ estado: 'ok', nota: null, filas: despacho, sin: [] }),
      abrirVista({ compu }: { compu: string }) {
        pedidas.push(['ver', compu]);
        return registro({ empresa: EMPRESA, compu, junta: false }, abierta);
      },
      confirmarDecision: espera('confirmar'),
      retirarDecision: espera('retirar'),
    },
    `import { dejarDespacho, pintarVisor, verDespacho } from './cimientos/panel/renderer/visor.ts';
     import { decidirDistancia } from './distancia/decisiones/renderer/decidir.ts';
     import * as mias from './distancia/decisiones/renderer/mias.ts';
     import { ponerPedidos } from './distancia/mirar/renderer/pedidos.ts';
     import { abrirAprobarDistancia } from './distancia/decisiones/renderer/revisar.ts';
     // Lo que apenas salió no se contesta: aquí el reloj corre más aprisa.
     const ahora = performance.now.bind(performance);
     performance.now = () => ahora() * 1000;
     Object.assign(window, {
       llega: pintarVisor, dejarDespacho, verDespacho, decidirDistancia, abrirAprobarDistancia, ponerPedidos, ...mias,
     });
     document.querySelector('#despacho').hidden = false;`,
  );
});
after(() => pagina.cerrar());

const ver = <T>(guion: string) => pagina.ver<T>(guion);
const boton = (texto: string) =>
  `[...$('#despacho-decisiones').querySelectorAll('button')].find(b => b.textContent === '${texto}')`;
const registro = (soloVer: object | null, mas: object = {}) => ({
  trabajo: '/copia',
  empresa: 'Añil',
  ejercicio: '2026',
  sinLeer: [],
  corridas: [],
  avance: { rubros: [], papeles: [] },
  aDistancia: [],
  soloVer,
  ...mas,
});
const llega = (soloVer: object | null, mas: object = {}) =>
  ver(`llega(${JSON.stringify(registro(soloVer, mas))})`);

beforeEach(async () => {
  decisiones = [una({})];
  hecho = { ok: true };
  leidas = 0;
  tarda = null;
  pedidas.length = 0;
  await ver('refrescarDecisiones(true)');
  await ver(`$('#despacho-decisiones .plegable-boton').ariaExpanded === 'true' ||
    $('#despacho-decisiones .plegable-boton').click()`);
});

test('retirar pide una razón, y si no se pudo lo dice y lo escrito se queda', async () => {
  await ver(`${boton('Retirar')}.click()`);
  const escribir = (texto: string) => ver(`$('#decisiones-filas textarea').value = '${texto}'`);
  await escribir('no va');
  await ver(`${boton('Retirarla')}.click()`);
  assert.deepEqual(pedidas, []);
  const razon = '-hay un error en la cifra';
  await escribir(razon);
  hecho = { error: 'No se pudo retirar; intenta otra vez.' };
  await ver(`${boton('Retirarla')}.click()`);
  await pagina.hasta(`$('#decisiones-filas .es-error')`);
  // Lo que llegue mientras no le quita lo que está escribiendo.
  decisiones = [una({ estado: 'aplicada' })];
  await ver('refrescarDecisiones(true)');
  assert.equal(await ver(`$('#decisiones-filas textarea').value`), razon);
  hecho = { ok: true };
  decisiones = [una({ estado: 'retirada', retirada: { razon } })];
  await ver(`${boton('Retirarla')}.click()`);
  await pagina.hasta(`$('#decisiones-filas .chip').textContent === 'Retirada'`);
  assert.deepEqual(pedidas.at(-1), ['retirar', { id: '1'.repeat(32), razon }]);
});

test('la que se dejó por confirmar se confirma aquí, aun sin razón, y no se ofrece otra vez aunque la nube tarde', async t => {
  decisiones = [una({ estado: 'por_confirmar' })];
  await ver('refrescarDecisiones(true)');
  await ver(`${boton('Confirmar')}.click()`);
  let contesta!: (dicho?: unknown) => void;
  tarda = new Promise(listo => (contesta = listo));
  t.after(() => contesta());
  await ver(`${boton('Confirmarla')}.click()`);
  await pagina.hasta(`!$('#decisiones-filas .pregunta-quita')`);
  assert.deepEqual(pedidas, [['confirmar', { id: '1'.repeat(32) }]]);
  assert.ok(await ver(`!${boton('Confirmar')} && !${boton('Retirar')}`));
  tarda = null;
  decisiones = [una({})];
  contesta();
  await pagina.hasta(boton('Retirar'));
});

test('lo que espera se pregunta otra vez sólo mientras se ve; lo que no cambió no se mueve', async () => {
  const vuelta = () => ver<boolean>('vueltaDeLasDecisiones()');
  await ver('dejarDespacho()');
  leidas = 0;
  assert.equal(await vuelta(), false, 'ni la lista del despacho ni una copia');
  assert.equal(leidas, 0);
  await ver('verDespacho()');
  await llega({ empresa: EMPRESA, compu: COMPU, junta: false });
  assert.equal(await vuelta(), false, 'sigue igual');
  decisiones = [una({ en_linea: false })];
  assert.equal(await vuelta(), true, 'esa compu se apagó');
  decisiones = [una({ estado: 'aplicada' })];
  assert.equal(await vuelta(), true);
  assert.equal(await ver(`decisionDe('aprobar', o => o.papel === 'Bancos').chip`), 'Aplicada');
  leidas = 0;
  assert.equal(await vuelta(), false, 'ya nada espera');
  assert.equal(leidas, 0);
  // Lo que decidió en su celular se ve al volver a la compu.
  decisiones = [una({ objeto: { rubro: '500', papel: 'Caja' } })];
  await ver(`void dispatchEvent(new Event('focus'))`);
  await pagina.hasta(`decisionDe('aprobar', o => o.papel === 'Caja')`);
});

test('cada decisión sale una vez, de la copia que se veía, y se ve en cuanto sale', async () => {
  await llega({ empresa: EMPRESA, compu: COMPU, junta: false });
  let contesta!: (dicho: Decidido) => void;
  decidir = () => new Promise<Decidido>(listo => (contesta = listo));
  await ver(`{
    window.mensaje = document.createElement('p');
    const d = { tipo: 'asi_materialidad', objeto: {} };
    window.dicho = Promise.all([decidirDistancia(d, mensaje), decidirDistancia(d, mensaje)]);
  } null`);
  await pagina.asienta();
  // Se fue a otra mientras salía: lo decidido es de la que tuvo enfrente.
  await ver('dejarDespacho()');
  decisiones = [];
  contesta({ ok: true, id: '2', decidida: '2026-11-02', quien: 'la compu de Ana', en_linea: true });
  const dichos = await ver<object[]>('dicho');
  assert.deepEqual(dichos[1], { yaVa: true });
  assert.deepEqual(
    pedidas.map(([, d]) => (d as PedidoDeDecidir).copia),
    [{ empresa: EMPRESA, compu: COMPU, ejercicio: '2026' }],
  );
  assert.equal(
    await ver('mensaje.textContent'),
    'Mandado: la compu de Ana la aplica en cuanto la reciba.',
  );
  // Después de una falla se puede volver a intentar.
  await llega({ empresa: EMPRESA, compu: COMPU, junta: false });
  decidir = () => ({ error: 'Ya no tienes acceso.' });
  for (const _ of [1, 2])
    assert.deepEqual(await ver(`decidirDistancia({ tipo: 'asi_periodo', objeto: {} }, mensaje)`), {
      error: 'Ya no tienes acceso.',
    });
  assert.equal(await ver('mensaje.className'), 'es-error');
});

test('en la compu que la lleva sale quién decidió; en una copia, no', async () => {
  const fila = {
    id: 'a',
    texto: 'Ana aprobó “Bancos” a distancia',
    cuando: 'hace 5 min',
    tono: 'ok',
    papel: 'encargado',
    chip: 'Aplicada',
    detalle: null,
  };
  await ver('dejarDespacho()');
  await ver(`llega({ trabajo: '/copia', aDistancia: [${JSON.stringify(fila)}] })`);
  assert.equal(
    await ver(`$('#lista-distancia .plegable-nombre').textContent`),
    'Del encargado, a distancia',
  );
  assert.ok(await ver(`!$('#lista-distancia').hidden`));
  await ver(`llega({ trabajo: '/copia', soloVer: {}, aDistancia: [${JSON.stringify(fila)}] })`);
  assert.ok(await ver(`$('#lista-distancia').hidden`));
});

test('un papel de la copia se revisa en la misma hoja: se aprueba a distancia, o se le pide un cambio', async () => {
  const papel = { rubro: '500', nombre: 'Bancos', estado: 'listo', corrida: 'c1' };
  const entrega = {
    id: 'a'.repeat(32),
    archivo: 'Bancos (AGENTE).xlsx',
    rubro: '500',
    papel: 'Bancos',
    huella: 'h1',
    nota: null,
    compu: COMPU,
    fuentes: [
      { archivo: 'Estado.pdf', liga: 'https://d.sharepoint.com/e', lugar: 'página 1' },
      { archivo: 'Balanza.xlsx', liga: 'https://malo.invalid/x', lugar: 'renglón 12' },
    ],
    leCambiaron: ['Alguien le cambió a mano: B15.'],
  };
  const carta = { ...entrega, id: 'f'.repeat(32), archivo: 'Carta al banco.docx' };
  const quien = 'la compu de Ana';
  const enLaCopia = {
    empresa: EMPRESA,
    compu: COMPU,
    junta: false,
    quien,
    enLineaTexto: 'ella la aplica',
    indice: [entrega, carta],
    compus: [],
  };
  await llega(enLaCopia);
  const revisar = () =>
    ver(
      `abrirAprobarDistancia(${JSON.stringify(papel)}, ${JSON.stringify(entrega)}, () => ({ ok: true }))`,
    );
  const clic = async (cual: string) => {
    await ver(`$('#aprobar-${cual}').click()`);
    await pagina.asienta();
  };
  const dice = (cual: string) => ver<string>(`$('#aprobar-${cual}').textContent`);
  const escribir = (texto: string) =>
    ver(
      `$('#aprobar-nota').value = '${texto}'; $('#aprobar-nota').dispatchEvent(new Event('input'))`,
    );

  await revisar();
  assert.equal(await dice('titulo'), 'Revisar “Bancos” a distancia');
  assert.equal(await dice('donde'), 'La lleva la compu de Ana');
  assert.equal(await dice('revisado'), 'Alguien le cambió a mano: B15.');
  assert.equal(await ver(`$('#aprobar .fuente-abierta').title`), 'Ya la abriste desde aquí');
  assert.deepEqual(
    await ver(
      `['quien', 'ayuda-distancia', 'ayuda-equipo', 'no-cuadra'].map(p => seVe('#aprobar-' + p))`,
    ),
    [false, true, false, false],
  );
  // Lo que entregó además se le pide a su compu, y se abre en cuanto llega.
  const abrirLaCarta = async () => {
    await ver(`$('#aprobar [aria-label*="Carta al banco"]').click()`);
    await pagina.asienta();
    return pedidas.splice(0);
  };
  assert.deepEqual(await abrirLaCarta(), []);
  const llego = { id: 'r2', papel: carta.id, empresa: EMPRESA, compu: COMPU, estado: 'listo' };
  await ver(`ponerPedidos([${JSON.stringify(llego)}])`);
  assert.deepEqual(await abrirLaCarta(), [['abrir', 'r2']]);
  // Sólo se abre lo que está en el OneDrive del despacho.
  assert.deepEqual(
    await ver(
      `[...$('#aprobar-fuentes-filas').children].map(f => f.querySelectorAll('button').length)`,
    ),
    [1, 0],
  );
  // Pedir un cambio pide decir cuál, y «Cancelar» regresa a aprobar con lo escrito.
  await clic('cambio');
  await escribir('corto');
  await clic('boton');
  assert.match(await dice('mensaje'), /Escribe qué hay que cambiar/);
  await clic('cancelar');
  assert.deepEqual([await dice('boton'), await dice('mensaje')], ['Aprobar a distancia', '']);
  assert.deepEqual(pedidas, []);

  // El que llega a su copia mientras lo lee se le enseña, y viaja con lo que vio.
  const pendientes = [
    { id: 'P9', ejercicio: '2026', estado: 'abierta', titulo: 'Otra firma', papel: 'Bancos' },
  ];
  const suyos = pendientesDelEjercicio({ pendientes }, '2026', leerRespuestas(''), null);
  // Y la corrección que ya entró y el papel todavía no lleva.
  const sinEntrar = [{ papel: 'Bancos', rubro: '500', que: 'Reservar a Sur', de: 'Eva' }];
  await llega(enLaCopia, { pendientes: suyos, correcciones: { sinEntrar } });
  await pagina.asienta();
  assert.match(await dice('aviso'), /otro pendiente.*P9 · Otra firma/s);
  assert.match(await dice('pedido'), /^Eva pidió un cambio que todavía no entra: “Reservar a Sur”/);
  const porQue = 'La otra firma llega el lunes.';
  await escribir(porQue);

  decidir = ({ confirmado }) =>
    confirmado
      ? { error: 'Se volvió a hacer.', otra_version: true }
      : { confirmar: true, texto: '¿Ya revisaste?', boton: 'Sí: aprobar' };
  await clic('boton');
  assert.equal(await dice('boton'), 'Sí: aprobar');
  await clic('boton');
  assert.match(await dice('aviso'), /El papel cambió\..*Se volvió a hacer/s);
  const aprobar = pedidas.at(-1)![1] as PedidoDeDecidir;
  assert.deepEqual(
    [aprobar.tipo, aprobar.papelId, aprobar.vio, aprobar.nota, aprobar.sinFuentes],
    ['aprobar', entrega.id, { corrida: 'c1', pendientes: ['P9'] }, porQue, true],
  );
  await clic('cerrar');

  // Lo que no se mandó sigue escrito al volver a abrirla, aunque ya se vea la copia que mandó otra de sus compus.
  await llega(enLaCopia, { trabajo: '/copia-de-luis' });
  await revisar();
  assert.equal(await ver(`$('#aprobar-nota').value`), porQue);
  decidir = () => ({ ok: true, id: '3', decidida: '', quien, en_linea: true, sin_red: true });
  await clic('cambio');
  await escribir('Falta la conciliación de diciembre');
  await clic('boton');
  assert.match(
    await dice('mensaje'),
    /^La nube no contesta: queda por mandar .* Le llega al encargado/,
  );
  assert.equal((pedidas.at(-1)![1] as PedidoDeDecidir).tipo, 'cambio_papel');
  assert.ok(await ver(`$('#aprobar-boton').hidden && $('#aprobar-nota-caja').hidden`));
});

test('el papel que lleva otra compu de la auditoría se aprueba con los pendientes que tiene allá', async () => {
  const otra = 'd'.repeat(32);
  const enCompu = { compu: otra, quien: 'la compu de Julián', otra: true };
  const papel = { rubro: '500', nombre: 'Caja', estado: 'listo', corrida: 'c1', enCompu };
  const entrega = {
    id: 'b'.repeat(32),
    archivo: 'Caja.xlsx',
    ...papel,
    papel: 'Caja',
    compu: otra,
  };
  const suyo = { id: 'P2', clase: 'pendiente', titulo: 'Falta el arqueo', papel: 'Caja' };
  const deOtro = { ...suyo, id: 'P3', papel: 'Bancos' };
  const compus = [{ compu: otra, persona: 'Julián Paz', pendientes: [suyo, deOtro] }];
  const suCompu = { compu: otra, quien: enCompu.quien, enLinea: false, actual: false };
  const soloVer = {
    empresa: EMPRESA,
    compu: COMPU,
    junta: true,
    decide: true,
    papel: 'socio',
    compus: [suCompu],
  };
  await llega(soloVer, { equipo: { espera: { activo: true, aDistancia: true, compus } } });
  await ver(
    `abrirAprobarDistancia(${JSON.stringify(papel)}, ${JSON.stringify({ ...entrega, fuentes: [] })}, () => ({ ok: true }))`,
  );
  assert.equal(await ver(`$('#aprobar-donde').textContent`), 'La lleva la compu de Julián');
  assert.match(await ver(`$('#aprobar').textContent`), /P2 · Falta el arqueo/);
  decidir = () => ({ ok: true, id: '4', decidida: '', quien: 'x', en_linea: true });
  await ver(
    `$('#aprobar-nota').value = 'El arqueo se hace el lunes.'; $('#aprobar-boton').click()`,
  );
  await pagina.hasta(`$('#aprobar').hidden`);
  const { compu, vio } = pedidas.at(-1)![1] as PedidoDeDecidir;
  assert.deepEqual([compu, vio], [otra, { corrida: 'c1', pendientes: ['P2'] }]);
});

test('después de aprobar uno se dice cómo va, y el que sigue se pide o se revisa ahí mismo', async () => {
  const papel = (nombre: string) => ({ rubro: '500', nombre, estado: 'listo', corrida: nombre });
  const entrega = (nombre: string, n: string) => ({
    id: n.repeat(32),
    archivo: `${nombre}.xlsx`,
    rubro: '500',
    papel: nombre,
    huella: 'h',
    nota: null,
    compu: COMPU,
    fuentes: [],
  });
  const [bancos, caja] = [entrega('Bancos', 'a'), entrega('Caja', 'b')];
  const anticipos = entrega('Anticipos', 'c');
  const soloVer = {
    empresa: EMPRESA,
    compu: COMPU,
    junta: false,
    quien: 'la compu de Ana',
    enLinea: true,
    decide: true,
    indice: [bancos, anticipos, caja],
    compus: [],
    enLineaTexto: 'ella la aplica',
  };
  const avance = {
    rubros: [{ clave: '500', nombre: 'Efectivo' }],
    papeles: ['Bancos', 'Anticipos', 'Caja'].map(papel),
  };
  await llega(soloVer, { avance });
  await ver(
    `abrirAprobarDistancia(${JSON.stringify(papel('Bancos'))}, ${JSON.stringify(bancos)}, () => ({ ok: true }))`,
  );
  // El que sigue en la lista no lo pudo aprobar, y le pidió un cambio: su renglón dice eso.
  const alOtro = { objeto: { rubro: '500', papel: 'Anticipos' } } as const;
  const despues = { tipo: 'cambio_papel', decidida: '2026-11-01T11:00:00Z' } as const;
  decisiones = [
    una({ ...alOtro, id: '2', estado: 'aplicada', ...despues }),
    una({ ...alOtro, id: '3', estado: 'no_aplicada' }),
  ];
  await ver('refrescarDecisiones(true)');
  const deSuRenglon = ['aprobacionDe', 'pidioCambio'].map(
    que => `${que}(${JSON.stringify(papel('Anticipos'))})`,
  );
  assert.deepEqual(await ver(`[${deSuRenglon}]`), [null, true]);
  decidir = () => ({ ok: true, id: '9', decidida: '2026-11-02', quien: 'x', en_linea: true });
  const dice = (cual: string) => ver<string>(`$('#aprobar-${cual}').textContent`);
  await ver(`$('#aprobar-boton').click()`);
  await pagina.hasta(`seVe('#aprobar-sigue')`);
  assert.equal(await dice('titulo'), 'Aprobaste “Bancos”');
  assert.equal(
    await dice('sigue-texto'),
    'Tu aprobación ya salió: la aplica la compu de Ana en cuanto la reciba. Sigue “Caja”, de Efectivo.',
  );
  assert.equal(await dice('siguiente'), 'Pedir el siguiente');
  // Allá cambió mientras: ya no dice que lo aprobó.
  const deBancos = { objeto: { rubro: '500', papel: 'Bancos' }, decidida: '2026-11-02' } as const;
  decisiones.push(una({ ...deBancos, id: '9', estado: 'no_aplicada' }));
  await ver('refrescarDecisiones(true)');
  await pagina.hasta(`$('#aprobar-titulo').textContent === 'No se aprobó “Bancos”'`);
  assert.match(await dice('sigue-texto'), /^Tu aprobación no quedó/);
  await ver(`$('#aprobar-siguiente').click()`);
  await pagina.hasta(
    `/Ya lo pediste: llega en unos minutos/.test($('#aprobar-sigue-texto').textContent)`,
  );
  assert.ok(await ver(`$('#aprobar-siguiente').hidden`));
  // Llegó mientras la hoja seguía abierta.
  await ver(
    `ponerPedidos([{ id: 'r2', papel: '${caja.id}', empresa: '${EMPRESA}', compu: '${COMPU}', estado: 'listo' }])`,
  );
  assert.equal(await dice('siguiente'), 'Revisar el siguiente');
  await ver(`$('#aprobar-siguiente').click()`);
  await pagina.hasta(`seVe('#aprobar-cuerpo')`);
  await ver('refrescarDecisiones(true)');
  assert.equal(await dice('titulo'), 'Revisar “Caja” a distancia');

  // A quien le pide un cambio, en lugar de aprobarlo, también se le ofrece el que sigue.
  decisiones = [];
  await ver('refrescarDecisiones(true)');
  await ver(`$('#aprobar-cambio').click()`);
  await ver(`$('#aprobar-nota').value = 'Falta el arqueo de diciembre'`);
  await ver(`$('#aprobar-boton').click()`);
  await pagina.hasta(`seVe('#aprobar-otro')`);
  assert.match(await dice('mensaje'), /el papel no se aprueba/);
  assert.equal(await dice('otro'), 'Pedir el siguiente');
  await ver(`$('#aprobar-otro').click()`);
  await pagina.hasta(`/Ya lo pediste/.test($('#aprobar-sigue-texto').textContent)`);
  assert.equal(await dice('titulo'), 'Pediste un cambio en “Caja”');
  assert.match(await dice('sigue-texto'), /^Sigue “Bancos”, de Efectivo\. Ya lo pediste/);
  await ver(`$('#aprobar-cerrar').click()`);
});

test('“Para revisar” lleva al que falta, no al que ya aprobó a distancia', async () => {
  const papeles = ['Bancos', 'Caja'].map(nombre => ({ rubro: '500', nombre, estado: 'listo' }));
  await ver('verDespacho()');
  await llega(
    { empresa: EMPRESA, compu: COMPU, junta: false, decide: true, indice: [], compus: [] },
    {
      avance: { rubros: [], papeles },
      correcciones: { decide: { puede: true }, esperaSocio: [], socio: [] },
    },
  );
  const fila = `$('#te-espera-filas [data-clave="revisar"]')`;
  assert.equal(await ver(`${fila}.querySelector('.chip').textContent`), 'Para revisar · 1');
  await ver(`${fila}.querySelector('button').click()`);
  const donde = `document.activeElement.closest('.fila-papel')?.dataset.papel`;
  assert.equal(await ver(donde), '500|caja');
});

test('«Velo otra vez» lleva al papel de su rubro, aunque otro se llame igual', async () => {
  const nada = { chips: [], avance: [], espera: [], equipo: [], compus: [{ compu: COMPU }] };
  despacho = [
    { clave: 'x', empresa: EMPRESA, ejercicio: '2026', titulo: 'Añil', lleva: '', ...nada },
  ];
  const papeles = ['400', '500'].map(rubro => ({ rubro, nombre: 'Bancos', estado: 'listo' }));
  abierta = { avance: { rubros: [], papeles } };
  // También el cambio que se le pidió.
  for (const tipo of ['cambio_papel', 'aprobar'] as const) {
    decisiones = [una({ estado: 'vencida', tipo })];
    pedidas.length = 0;
    await ver('document.activeElement.blur()');
    await ver('verDespacho()');
    await ver('refrescarDecisiones(true)');
    await ver(`${boton('Velo otra vez')}.click()`);
    await pagina.hasta(`document.activeElement.closest('#revisar-filas .fila-papel')`);
    assert.equal(
      await ver(`document.activeElement.closest('.fila-papel').dataset.papel`),
      '500|bancos',
    );
  }

  // A esa compu se le quitó el acceso y la sigue otra: es en la suya donde se decide.
  const [suya] = despacho;
  despacho = [{ ...suya, compus: [{ compu: 'viva' }, { compu: COMPU, quitada: true }] }];
  await ver('verDespacho()');
  await ver(`${boton('Velo otra vez')}.click()`);
  await pagina.hasta(`document.activeElement.closest('#revisar-filas .fila-papel')`);
  const vistas = pedidas.filter(([que]) => que === 'ver').map(([, compu]) => compu);
  assert.deepEqual(vistas, [COMPU, 'viva']);

  // Si su copia ya no llega, el botón lo dice.
  despacho = [];
  await ver('verDespacho()');
  await ver(`${boton('Velo otra vez')}.click()`);
  await pagina.hasta(
    `/“Añil, S\\.A\\. de C\\.V\\., 2026” ya no está/.test($('#despacho-nota').textContent)`,
  );
});
