import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { paraVer } from '../../../agenda/fechas/comun/ver.ts';
import {
  ACABA,
  abrirChat,
  type ChatDePrueba,
  EMPIEZA,
  SESION_NUEVA,
} from '../../../asistente/chat/renderer/de-prueba.ts';
import { auditoria } from '../../../casa/renderer/de-prueba.ts';
import { comoTrabajo } from '../../../cimientos/nucleo/principal/estado.ts';
import { avanceVacio } from '../comun/avance.ts';
import { espacio } from '../comun/espacio.ts';
import type { CopiaDeFondo } from '../comun/fondo.ts';

const TRABAJO = comoTrabajo('/casa/norte');
const copia = (como: Partial<CopiaDeFondo>): CopiaDeFondo => ({
  ...avanceVacio(),
  trabajo: TRABAJO,
  rol: 'cliente',
  estado: 'copiando',
  ...como,
});
const bien = (archivos: number) => ({
  ok: true,
  resultado: { archivos },
  error: null,
  sinPermiso: false,
  ocupada: false,
});

let chat: ChatDePrueba;
const pedido: string[] = [];
const suma = (bytes: number) => ({ archivos: 1, bytes });
const cabe = (libre: number) =>
  espacio({
    equipo: {
      pesar: true,
      ...suma(1e9),
      faltan: suma(1e9),
      en_la_nube: suma(0),
      libre: { copia: libre },
    },
  });
before(async () => {
  const apunta =
    (que: string, contesta: unknown) =>
    (...args: unknown[]) => {
      pedido.push([que, ...args.map(a => (typeof a === 'string' ? a : '…'))].join(' '));
      return contesta;
    };
  chat = await abrirChat(
    {
      empiezaPreparacion: apunta('empieza', null),
      terminaPreparacion: apunta('termina', null),
      reelegirCarpeta: apunta('elige', { ok: true, ruta: '/otra' }),
      pesarCarpetas: () => cabe(1e9),
      copiar: apunta('copiar', bien(1)),
      copiarDeFondo: apunta('de fondo', copia({ estado: 'en_fila' })),
      copiaDeFondo: () => null,
      auditorias: () => ({
        actual: null,
        auditorias: ['2025', '2026'].map(ano =>
          auditoria('norte', ano, { trabajo: comoTrabajo('/casa/norte', ano) }),
        ),
      }),
    },
    `import { abrirAsistente } from './asistente/chat/renderer/platica/abrir.ts';
      Object.assign(window, { abrirAsistente });`,
  );
  await chat.asienta();
});
after(() => chat.cerrar());

const pasa = (como: Partial<CopiaDeFondo>) =>
  chat.ver(`cambioLaCopia(${JSON.stringify(copia(como))})`);
const detalle = (rol: string) =>
  chat.ver<string>(`$('[data-rol="${rol}"] .preparar-detalle').textContent`);

test('sin espacio no se copia nada hasta que la persona decide; luego entra mientras sigue lo del cliente', async () => {
  const datos = { trabajo: TRABAJO, cliente: '/c', equipo: '/e', legajo: null };
  await chat.ver(`void preparar(${JSON.stringify(datos)})`);
  await chat.hasta(`seVe('#preparar-espacio-botones')`);
  assert.deepEqual(pedido, ['empieza …']);
  assert.equal(await chat.ver(`$('#preparar-entrar').disabled`), true);

  // Un tropiezo inesperado no deja a nadie afuera ni sin la copia del cliente.
  chat.contesta.copiar = () => {
    throw new Error('se cayó');
  };
  await chat.pica('#preparar-de-todos-modos');
  await chat.hasta(`!$('#preparar-entrar').disabled`);
  await chat.asienta();
  assert.deepEqual(pedido.slice(1), [`de fondo cliente ${TRABAJO}`, `termina ${TRABAJO}`]);
  assert.equal(await detalle('equipo'), 'No se pudo copiar: intenta otra vez.');
  assert.match(await detalle('legajo'), /^Sin legajo/);

  // Lo que se sigue copiando de otra no se ve en la que se prepara, sea de fondo o de la que se preparaba antes.
  const deOtra = { trabajo: comoTrabajo('/casa/sur'), rol: 'equipo' } as const;
  const avanza = () =>
    chat.ver(`avanzoLaCopia(${JSON.stringify({ ...avanceVacio(), ...deOtra, total: 9 })})`);
  await avanza();
  await pasa(deOtra);
  await avanza();
  assert.equal(await detalle('equipo'), 'No se pudo copiar: intenta otra vez.');
  await pasa({ ...deOtra, estado: 'lista', ...bien(9) });

  await pasa({ estado: 'lista', ...bien(20_000) });
  await chat.asienta();
  assert.equal(await detalle('cliente'), '20,000 archivos copiados: no falta ninguno.');
  assert.equal(await chat.ver(`seVe('#preparar-ya') || seVe('#preparar-espacio')`), false);

  // Si no se terminó y la persona la pide otra vez, también se ve cómo acaba.
  await pasa({ estado: 'fallo', ...bien(0), ok: false, error: 'Se llenó el disco.' });
  assert.equal(await detalle('cliente'), 'No se pudo copiar: se llenó el disco.');
  await pasa({});
  assert.equal(await detalle('cliente'), 'Copiando…');
  await pasa({ estado: 'lista', ...bien(1) });
  assert.equal(await detalle('cliente'), '1 archivo copiado: no falta nada.');
  await chat.pica('#preparar-entrar');
  await chat.asienta();
});

test('quien decide si hay espacio no lee que ya se copia; si una carpeta no contesta entra, y la del cliente no la espera', async () => {
  const { ver, contesta } = chat;
  // Lo que se le espera a una carpeta pasa en un momento.
  await ver(`window.deVeras = setTimeout;
    window.setTimeout = (f, ms, ...con) => deVeras(f, ms >= 20_000 ? 50 : ms, ...con)`);
  contesta.copiar = () => new Promise(() => {});
  pedido.length = 0;
  const datos = { trabajo: TRABAJO, cliente: '/c', equipo: '/e', legajo: null };
  await ver(`void preparar(${JSON.stringify(datos)})`);
  await chat.hasta(`seVe('#preparar-espacio-botones')`);
  await ver(`new Promise(listo => deVeras(listo, 200))`);
  assert.equal(await ver(`$('#preparar-entrar').disabled`), true);
  assert.equal(await ver(`seVe('#preparar-tarde')`), false);

  await chat.pica('#preparar-de-todos-modos');
  await chat.hasta(`seVe('#preparar-tarde') && !$('#preparar-entrar').disabled`);
  await chat.asienta();
  assert.deepEqual(pedido, ['empieza …', `de fondo cliente ${TRABAJO}`]);
  await ver(`window.setTimeout = deVeras`);
  await pasa({ estado: 'lista', ...bien(9) });
  await chat.pica('#preparar-entrar');
  await chat.asienta();
});

test('lo que necesita la carpeta espera a su copia, arranca solo al acabar y el asistente lo sabe una vez', async () => {
  const { ver, asienta } = chat;
  await ver(`$('#revisar-nuevo').hidden = false`);
  await ver(`pintarVisor({ trabajo: '${TRABAJO}', sinLeer: [], copiaInicial: null })`);

  // Con la de otra auditoría por delante pueden faltar horas.
  const otra = { trabajo: comoTrabajo('/casa/sur'), total: 9 };
  await pasa(otra);
  await pasa({ ...otra, rol: 'equipo', estado: 'en_fila' });
  await pasa({ estado: 'en_fila' });
  for (const boton of ['#revisar-nuevo', '#aviso-copia']) {
    await ver(`$('${boton}').click()`);
    assert.match(await ver(`$('#globo-estado').textContent`), /antes termina .*otra auditoría/);
  }
  assert.doesNotMatch(await ver(`$('#globo').textContent`), /Después sigue/, 'la otra va antes');
  for (const rol of ['cliente', 'equipo'] as const)
    await pasa({ ...otra, rol, estado: 'lista', ...bien(9) });

  await pasa({ hechos: 4, total: 9 });
  const arriba = () => ver<string>(`seVe('#aviso-copia') && $('#aviso-copia-texto').textContent`);
  assert.equal(await arriba(), 'Copiando la carpeta del cliente: 4 de 9');
  const dejar = async () => {
    await ver(`$('#revisar-nuevo').click()`);
    assert.match(await ver(`$('#globo-estado').textContent`), /^Espera la copia .*va en \d de 9$/);
    await ver(`pica('Hacerlo al terminar la copia')`);
    assert.match(await ver(`$('#globo-estado').textContent`), /^En fila: arranca solo/);
  };
  await dejar();

  // La copia de otra auditoría no apaga nada aquí.
  await pasa({ trabajo: comoTrabajo('/casa/sur'), estado: 'en_fila' });
  assert.equal(await arriba(), 'Copiando la carpeta del cliente: 4 de 9');

  const { enviar } = chat.contesta;
  for (const [contesta, veces] of [
    [() => ({ error: 'No hay espacio.' }), 1],
    [enviar!, 2],
    [enviar!, 2],
  ] as const) {
    chat.contesta.enviar = contesta;
    await chat.escribe('¿Cómo vas?');
    await asienta();
    const conNota = chat.mandados.filter(({ texto }) => /sigue en curso la primera/.test(texto!));
    assert.equal(conNota.length, veces);
    await chat.cuenta(EMPIEZA, ACABA);
  }

  chat.mandados.length = 0;
  await pasa({ estado: 'lista', ...bien(9) });
  await asienta();
  assert.match(chat.mandados[0]!.texto!, /ya terminó en esta compu\.\]\n\nRevisa lo nuevo/);
  await chat.cuenta(EMPIEZA, ACABA);

  // Acaba mientras se ve otra auditoría: arranca al volver, cuando su sesión ya contesta.
  await pasa({ hechos: 5, total: 9 });
  await dejar();
  chat.mandados.length = 0;
  const ir = async (trabajo: string) => {
    chat.contesta.auditoria = () => ({ trabajo, alta: { ejercicios: { 2025: {} } } });
    await ver(`void abrirAsistente()`);
    await asienta();
    await ver(`pintarVisor({ trabajo: '${trabajo}', sinLeer: [], copiaInicial: null })`);
  };
  await ir('/casa/sur');
  await pasa({ estado: 'lista', ...bien(9) });
  let contestar = (_: unknown) => {};
  chat.contesta.abrirSesion = () => new Promise(listo => (contestar = listo));
  await ir(TRABAJO);
  await asienta();
  assert.equal(chat.mandados.length, 0);
  contestar(SESION_NUEVA);
  await asienta();
  assert.match(chat.mandados[0]!.texto!, /Revisa lo nuevo/);
  await chat.cuenta(EMPIEZA, ACABA);

  await pasa({ hechos: 5, total: 9 });
  await dejar();
  chat.mandados.length = 0;
  // Con un panel que se leyó antes se pregunta otra vez, y es lo mismo.
  for (let vez = 0; vez < 2; vez++) await pasa({ estado: 'fallo', error: 'Se llenó el disco.' });
  await asienta();
  assert.equal(await arriba(), 'No se terminó de copiar la carpeta del cliente');
  assert.equal(chat.mandados.length, 0, 'lo que esperaba a una copia que falló no arranca');
  pedido.length = 0;
  await chat.pica('#aviso-copia');
  assert.match(await ver(`$('.globo').textContent`), /Lo que dejaste pedido ya no arranca solo/);
  await ver(`pica('Volver a copiar')`);
  await asienta();
  assert.deepEqual(pedido, [`de fondo cliente ${TRABAJO}`]);

  // Si después se copia sola, ya no hay aviso donde leerlo: se dice en el chat, y nada arranca.
  await pasa({ hechos: 5, total: 9 });
  await dejar();
  chat.mandados.length = 0;
  await pasa({ estado: 'fallo', error: 'Se llenó el disco.' });
  await pasa({ estado: 'lista', ...bien(9) });
  await asienta();
  assert.match(await ver(`$('#mensajes').textContent`), /lo que dejaste pedido no arrancó solo/);
  assert.equal(chat.mandados.length, 0);
  await pasa({ estado: 'fallo', error: 'Se llenó el disco.' });

  // El asistente no da por faltante lo que no se copió, aunque la persona ya haya leído el aviso.
  await chat.pica('#aviso-copia');
  await ver(`pica('Entendido')`);
  await chat.escribe('¿Qué falta?');
  await asienta();
  assert.match(chat.mandados.at(-1)!.texto!, /no se terminó en esta compu/);

  // La de otro año de la misma dice de cuál es.
  const deOtroAno = { trabajo: comoTrabajo('/casa/norte', '2026') };
  await pasa(deOtroAno);
  await chat.pica('#aviso-copia');
  assert.match(await ver(`$('.globo').textContent`), /Es la de “norte” 2026\. Sigue sola/);
  await pasa({ ...deOtroAno, estado: 'lista', ...bien(9) });

  // Con la copia de otra compu a la vista, la suya no parece de la que se mira.
  await ver(
    `pintarVisor({ trabajo: '/vistas/b', sinLeer: [], corridas: [], soloVer: { indice: [] } })`,
  );
  await pasa({});
  await chat.pica('#aviso-copia');
  assert.match(await ver(`$('.globo').textContent`), /Es la de “norte”/);
  await pasa({ estado: 'fallo', error: 'Se llenó el disco.' });
  assert.equal(await arriba(), false);
  await ver(`pintarVisor({ trabajo: '${TRABAJO}', sinLeer: [], copiaInicial: null })`);
  assert.match(await arriba(), /^No se terminó/);
  await pasa({ estado: 'lista', ...bien(9) });
});

test('un papel que se dejó pedido arranca aunque ya se vea otro rubro, si sigue por hacer', async () => {
  const { ver, asienta } = chat;
  const llega = (caja: string) => {
    const avance = {
      rubros: ['1', '2', '3'].map(clave => ({ clave, nombre: `Rubro ${clave}` })),
      papeles: [
        { rubro: '1', nombre: 'Caja', estado: caja },
        { rubro: '2', nombre: 'Bancos', estado: 'pendiente' },
      ],
    };
    const panel = { trabajo: TRABAJO, sinLeer: [], corridas: [], avance, copiaInicial: null };
    return ver(`pintarVisor(${JSON.stringify(panel)})`);
  };
  await llega('pendiente');
  await pasa({ hechos: 5, total: 9 });
  await ver(`$('#visor-rubros .plegable-boton').click()`);
  for (const rubro of ['1', '2']) {
    await ver(`$('[data-rubro="${rubro}"] > button').click()`);
    await ver(`pica('Hacer')`);
    await ver(`pica('Hacerlo al terminar la copia')`);
  }
  await ver(`$('[data-rubro="3"] > button').click()`);
  await llega('revisado');
  chat.mandados.length = 0;
  await pasa({ estado: 'lista', ...bien(9) });
  await asienta();
  assert.deepEqual(
    chat.mandados.map(({ visible }) => visible),
    ['Haz el papel “Bancos” del rubro 2 (Rubro 2).'],
  );
  await chat.cuenta(EMPIEZA, ACABA);
});

test('lo que se dejó pedido no arranca si mientras se copiaba ya lo hizo alguien más', async () => {
  const { ver, asienta } = chat;
  const llega = (preparacion: string, caja?: string) => {
    const avance = {
      preparacion: { estado: preparacion },
      rubros: [{ clave: '1', nombre: 'Efectivo' }],
      papeles: caja ? [{ rubro: '1', nombre: 'Caja', estado: caja }] : [],
    };
    const panel = { trabajo: TRABAJO, ejercicio: '2025', sinLeer: [], corridas: [], avance };
    return ver(`pintarVisor(${JSON.stringify({ ...panel, copiaInicial: null })})`);
  };
  const trasLaCopia = async (boton: string, mientras: () => Promise<unknown>) => {
    await pasa({ hechos: 5, total: 9 });
    await ver(boton);
    await ver(`pica('Hacerlo al terminar la copia')`);
    await chat.ventana.tecla('Escape');
    await mientras();
    chat.mandados.length = 0;
    await pasa({ estado: 'lista', ...bien(9) });
    await asienta();
    await chat.cuenta(EMPIEZA, ACABA);
    return chat.mandados.map(({ visible }) => visible);
  };
  const preparar = async (...despues: Parameters<typeof llega>) => {
    await llega('pendiente');
    return trasLaCopia(`$('#preparar-auditoria').click()`, () => llega(...despues));
  };
  const salio = {
    sigueIgual: await preparar('pendiente'),
    yaSePrepara: await preparar('en_curso'),
    yaPreparada: await preparar('lista', 'pendiente'),
  };
  // Cerrada, su sección todavía tiene el botón de antes.
  await ver(`$('[data-rubro="1"] > button').click()`);
  const yaHecho = await trasLaCopia(`pica('Hacer')`, async () => {
    await ver(`$('#visor-rubros .plegable-boton').click()`);
    await chat.hasta(`$('#visor-rubros .plegable-cuerpo').hidden`);
    await llega('lista', 'listo');
  });
  assert.deepEqual(
    { ...salio, yaHecho },
    { sigueIgual: ['Prepara la auditoría.'], yaSePrepara: [], yaPreparada: [], yaHecho: [] },
  );
});

test('anotar la carta o las declaraciones y detener un papel no esperan a la copia', async () => {
  const { ver } = chat;
  const fecha = '2025-01-15';
  const panel = {
    trabajo: TRABAJO,
    ejercicio: '2025',
    sinLeer: [],
    corridas: [],
    fechas: paraVer({
      calendario: ['carta', 'independencia'].map(clave => ({ clave, titulo: clave, fecha })),
    }),
    avance: {
      rubros: [{ clave: '7', nombre: 'Ingresos' }],
      papeles: ['pendiente', 'elaborando', 'en_fila'].map(estado => ({
        rubro: '7',
        nombre: estado,
        estado,
      })),
    },
  };
  await ver(`pintarVisor(${JSON.stringify({ ...panel, copiaInicial: null })})`);
  for (const cual of ['#lista-calendario', '#visor-rubros'])
    await ver(`$('${cual} .plegable-boton[aria-expanded="false"]')?.click()`);
  await ver(`$('[data-rubro="7"] > button[aria-expanded="false"]')?.click()`);
  await pasa({ hechos: 5, total: 9 });
  const prendidos = await ver<string[]>(`textos('[data-pide]:not([aria-disabled])')`);
  const sinEsperar = ['Ya la firmó', 'Anotar las declaraciones', 'Detener', 'Quitar de la fila'];
  const apagados = await ver<string[]>(`textos('[data-pide][aria-disabled]')`);
  await pasa({ estado: 'lista', ...bien(9) });
  assert.deepEqual(
    sinEsperar.filter(uno => !prendidos.includes(uno)),
    [],
  );
  assert.ok(apagados.includes('Hacer'));
});

test('si la aplicación se cierra antes de que acabe la copia, lo pedido sigue pedido y el asistente sabe que acabó', async () => {
  const { ver, asienta } = chat;
  const panel = (copiaInicial: unknown) =>
    ver(`$('#revisar-nuevo').hidden = false;
      pintarVisor(${JSON.stringify({ trabajo: TRABAJO, sinLeer: [], copiaInicial })})`);
  await panel(null);
  await pasa({ hechos: 4, total: 9 });
  await ver(`$('#revisar-nuevo').click()`);
  await ver(`pica('Hacerlo al terminar la copia')`);
  await chat.escribe('¿Cómo vas?');
  await asienta();
  assert.match(chat.mandados.at(-1)!.texto!, /sigue en curso la primera/);
  // El de una sección que al volver está cerrada no se encuentra.
  await ver(`localStorage.setItem('varemo-tras-la-copia',
    localStorage.getItem('varemo-tras-la-copia').replace('[', '["papel:cerrado",'))`);
  chat.contesta.abrirSesion = () => SESION_NUEVA;
  await chat.ventana.recargar();
  await chat.hasta(`window.pintarVisor`);
  await asienta();
  chat.mandados.length = 0;
  await panel({ trabajo: TRABAJO, rol: 'cliente', estado: 'en_fila' });
  await asienta();
  assert.equal(chat.mandados.length, 0, 'la copia todavía no acaba');
  await panel(null);
  await asienta();
  assert.match(chat.mandados[0]?.texto ?? '', /ya terminó en esta compu\.\]\n\nRevisa lo nuevo/);
  assert.match(await ver(`document.body.textContent`), /algo de lo que dejaste pedido no arrancó/);
});

test('al seguir una copia a medias, lo que ya estaba no cuenta como copiado en un momento', async () => {
  const { ver } = chat;
  const va = (segundo: number, como: Partial<CopiaDeFondo>) =>
    ver(`Date.now = () => 1e12 + ${segundo * 1000};
      avanzoLaCopia(${JSON.stringify(copia(como))})`);
  const [total, totalBytes] = [1279, 100e9];
  await ver('window.deVerdad = Date.now');
  await ver(
    `void preparar(${JSON.stringify({ trabajo: TRABAJO, cliente: '/c', equipo: null, legajo: null })})`,
  );
  await pasa({});
  await va(0, { nube: { archivos: 400, bytes: 40e9 } });
  await va(1, { hechos: 879, total, bytes: 60e9, totalBytes });
  await va(11, { hechos: 880, total, bytes: 60.1e9, totalBytes });
  const FALTA = /Faltan 399 archivos \(39\.9 GB\) · unos 67 min a este paso/;
  assert.match(await ver(`$('[data-rol="cliente"] .preparar-falta').textContent`), FALTA);
  await ver(`$('#aviso-copia').click()`);
  assert.match(await ver(`$('#globo').textContent`), FALTA);
  await ver('Date.now = deVerdad');
  await pasa({ estado: 'lista', ...bien(total) });
});

test('la copia que falla antes de entrar a la auditoría se vuelve a pedir ahí mismo', async () => {
  const nueva = comoTrabajo('/casa/nueva');
  const pedidas: string[] = [];
  chat.contesta.copiarDeFondo = (rol: string, trabajo: string) => {
    pedidas.push(`${rol} ${trabajo}`);
    return copia({ trabajo: nueva, estado: 'en_fila' });
  };
  chat.contesta.pesarCarpetas = () => null;
  const datos = { trabajo: nueva, cliente: '/c', equipo: null, legajo: null };
  await chat.ver(`void preparar(${JSON.stringify(datos)})`);
  await chat.asienta();
  const fallo = { trabajo: nueva, estado: 'fallo', error: 'Se llenó el disco.' } as const;
  const enSuRenglon = '[data-rol="cliente"] .preparar-permiso';
  await pasa(fallo);
  await chat.pica(`${enSuRenglon} button`);
  await chat.hasta(`$('${enSuRenglon}').hidden`);
  await pasa(fallo);
  await chat.pica('#aviso-copia');
  await chat.ver(`$$('#globo button').at(-1).click()`);
  assert.deepEqual(pedidas, Array(3).fill(`cliente ${nueva}`));

  // La que se movió se elige ahí mismo, y se copia la que se eligió.
  pedido.length = 0;
  await pasa({ ...fallo, yaNoEsta: true });
  await chat.ver(`$$('${enSuRenglon} button').at(-1).click()`);
  await chat.hasta(`$('${enSuRenglon}').hidden`);
  assert.deepEqual([pedido, pedidas.length], [[`elige cliente ${nueva}`], 4]);
});

test('la carpeta que ya se copia de fondo se ve copiando, y no como fallida', async () => {
  const trabajo = comoTrabajo('/casa/otra');
  const ocupada = { ...bien(0), ok: false, ocupada: true, error: 'Ya se está copiando.' };
  chat.contesta.copiar = () => ocupada;
  await pasa({ trabajo, rol: 'equipo' });
  const datos = { trabajo, cliente: null, equipo: '/e', legajo: null };
  await chat.ver(`void preparar(${JSON.stringify(datos)})`);
  await chat.hasta(`!$('#preparar-entrar').disabled`);
  assert.equal(await detalle('equipo'), 'Copiando…');
  await pasa({ trabajo, rol: 'equipo', estado: 'lista', ...bien(9) });
  assert.equal(await detalle('equipo'), '9 archivos copiados: no falta ninguno.');
});
