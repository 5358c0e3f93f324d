import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { abrirChat, type ChatDePrueba } from '../../../asistente/chat/renderer/de-prueba.ts';
import { comoSuya } from '../../../asistente/sesiones/comun/fallas.ts';
import { leerRespuestas, pendientesDelEjercicio } from '../../pendientes/comun/leer.ts';
import type { AnswerSection, PastedAnswer } from '../../respuestas/comun/registros.ts';
import type { PedidoAlCliente, WeeklyMail } from '../comun/ver.ts';

let pagina: ChatDePrueba;
const hecho: [string, unknown][] = [];
/** Lo que contesta un disco lento, cuando contesta. */
let tarde: Promise<object> | null = null;
const contesta = Object.fromEntries(
  [
    'correoCopiado',
    'correoMandado',
    'respuestasPegar',
    'respuestasConfirmar',
    'respuestasLeyendo',
    'guardarLiga',
  ].map(miembro => [
    miembro,
    (d: unknown) => {
      hecho.push([miembro, d]);
      if (tarde) return tarde;
      const nada = { resueltos: [], con_nota: [], no_mencionan: [], pendientes: [] };
      const copiado = { quien: 'Ana', cuando: new Date().toISOString() };
      const queda: Record<string, WeeklyMail | null> = {
        correoCopiado: { ...CORREO, copiado },
        correoMandado: null,
      };
      const correo = miembro in queda ? queda[miembro] : QUEDA;
      return { ok: true, id: 'R7', ...nada, ya_no_estaban: [], detenidos: [], correo };
    },
  ]),
);
before(async () => {
  pagina = await abrirChat(
    {
      ...contesta,
      revisarLiga: ({ url }: { url: string }) =>
        tarde ??
        (url.startsWith('https')
          ? { ok: true, url: url.trim(), sitio: 'OneDrive' }
          : { error: 'No es segura.' }),
      escribirPortapapeles: (copia: unknown) => {
        hecho.push(['copia', copia]);
        return true;
      },
    },
    `import { pintarVisor, recibirCambios } from './cimientos/panel/renderer/visor.ts';
     import { cambiar } from './asistente/chat/renderer/estado.ts';
     Object.assign(window, { llega: recibirCambios, pintarVisor });
     window.chatEs = cambiar;
     window.boton = (donde, texto) =>
       [...document.querySelectorAll(donde + ' button')].find(b => b.textContent === texto);`,
  );
  await pagina.asienta();
});
after(() => pagina.cerrar());

const ver = <T>(guion: string) => pagina.ver<T>(guion);
const picar = async (donde: string, texto: string) => {
  await ver(`boton(${JSON.stringify(donde)}, ${JSON.stringify(texto)}).click()`);
  await pagina.asienta();
};

const CORREO: WeeklyMail = {
  total: 2,
  vencidas: 1,
  asunto: 'Lo que falta',
  whatsapp: '• La balanza',
  liga: null,
  ligaPrendida: true,
  markdown:
    'Buen día:\n\n## Bancos\n\n- El "estado"\n  - Nos dijeron: “ya mero”.\n\n## Cartera a 90 días\n\n- El arqueo «A»\n\nAquí: https://b.mx/c?d=1&e.',
  grupos: ['Bancos', 'Cartera a 90 días'].map(area => ({
    area,
    markdown: `De ${area}`,
    cosas: ['x'],
  })),
  ids: ['S1', 'P2'],
  copiado: null,
  mandado: null,
  sinMandar: 0,
};
/** El correo con lo que se acaba de anotar. */
const QUEDA: WeeklyMail = {
  ...CORREO,
  markdown: 'Lo pueden subir aquí: https://a.mx/subir',
  liga: {
    url: 'https://a.mx/subir',
    sitio: 'OneDrive',
    quien: 'Quien usa esta compu',
    fecha: null,
  },
};
const VACIA: AnswerSection = { puntos: 0, abierta: null, antes: [] };

const llega = (
  cliente: Partial<AnswerSection> = {},
  correo: Partial<WeeklyMail> = {},
  trabajo = '/a',
  empresa = 'Norte',
) => {
  const pedidoAlCliente: PedidoAlCliente = {
    correo: { ...CORREO, ...correo },
    lista: { total: 2, faltan: 2, markdown: '- Todo' },
  };
  const respuestas = { cliente: { ...VACIA, puntos: 2, ...cliente }, equipo: VACIA };
  const registro = {
    trabajo,
    empresa,
    ejercicio: '2026',
    sinLeer: [],
    pedidoAlCliente,
    respuestas,
  };
  // Al pasar a otra auditoría sus secciones empiezan cerradas.
  return ver(`llega(${JSON.stringify(registro)});
    $('#lista-cliente .plegable-boton').ariaExpanded === 'true' ||
      $('#lista-cliente .plegable-boton').click()`);
};

test('el correo se copia con las palabras de la carta, y copiarlo lo quita de lo que espera', async () => {
  await llega();
  await ver(`boton('[data-clave="correo"]', 'Verlo').click()`);
  assert.ok(await ver(`seVe('#correo-carta')`));
  assert.match(await ver(`$('#correo-de-donde').textContent`), /^2 cosas: 1 de .* y 1 de lo que/);
  tarde = Promise.resolve({ error: 'Su disco no contesta.' });
  await picar('#correo-semana', 'Copiar el correo');
  assert.match(await ver(`$('#correo-mensaje').textContent`), /copió, pero no quedó anotado. Su/);
  [tarde, hecho.length] = [null, 0];
  await picar('#correo-semana', 'Copiar el correo');
  const [[, copia], [miembro, quien]] = hecho.splice(0) as [
    [string, { texto: string; html: string }],
    [string, object],
  ];
  assert.match(copia.texto, /El "estado"[\s\S]*“ya mero”/);
  assert.match(copia.html, /<a href="https:\/\/b\.mx\/c\?d=1&amp;e">[^<]+<\/a>\./);
  const enLaCarta = await ver<string>(`$('#correo-carta').textContent`);
  for (const texto of [enLaCarta, copia.texto]) assert.match(texto, /El arqueo “A”/);
  const { trabajo, cosas } = quien as { trabajo: string; cosas: string[] };
  assert.deepEqual([miembro, trabajo, cosas], ['correoCopiado', '/a', ['S1', 'P2']]);

  // A quien le escribe a cada área se le anota lo de cada una.
  await llega();
  for (const area of ['Bancos', 'Cartera a 90 días']) {
    await ver(`$('[aria-label^="Copiar el mensaje de ${area.split(' ')[0]}"]').click()`);
    await pagina.asienta();
  }
  const anotado = hecho.splice(0).filter(([que]) => que === 'correoCopiado');
  assert.deepEqual(
    anotado.map(([, d]) => (d as { cosas: string[] }).cosas),
    [['S1'], ['P2']],
  );
  // Sin esperar a que el panel lo vuelva a leer.
  assert.equal(await ver(`$('[data-clave="correo"]')`), null);
  await picar('#correo-botones', 'Ya lo mandé');
  await picar('#correo-acciones', 'Sí, ya lo mandé');
  hecho.splice(0);
  assert.equal(await ver(`seVe('#correo-mandado')`), false, 'no se ofrece otra vez');
  assert.match(await ver(`$('#correo-como-va').textContent`), /Lo mandaste/);
  // Lo que entró después se copia antes de decir que se mandó.
  const mandado = { quien: 'Ana', dia: '2 de octubre de 2026' };
  await llega({}, { mandado, sinMandar: 1, yaSePedian: true });
  assert.match(await ver(`$('#correo-como-va').textContent`), /; falta una cosa por mandar/);
  assert.deepEqual(await ver(`textos('#correo-botones .boton-acento')`), ['Copiarlo otra vez']);
  const copiado = { quien: 'Luz', cuando: new Date().toISOString() };
  await llega({}, { mandado, sinMandar: 1, copiado });
  assert.match(await ver(`$('#correo-como-va').textContent`), /después entró una cosa.*copió Luz/);
  await llega({}, { copiado: { ...copiado, quien: 'Ana' } });
  assert.equal(await ver(`$('[data-clave="correo"]')`), null);
  assert.match((await ver<string>(`$('#correo-como-va').textContent`)) ?? '', /Lo copió Ana/);
  // Lo que ya no pide porque lo dijo el asistente se lee aparte, aunque ya no quede nada que copiar.
  await llega({}, { total: 0, segunElAsistente: ['“El arqueo” ya llegó.'] });
  assert.equal(await ver(`seVe('#correo-semana')`), false);
  assert.equal(
    await ver(`$('#cliente-segun').innerText`),
    '“El arqueo” ya llegó. Lo dice el asistente.',
  );
});

test('el mensaje de WhatsApp se lee y se copia sin las marcas con que lo escribió el asistente', async () => {
  await llega({}, { whatsapp: 'Falta:\n• El anexo «A» de la NIA 505 ¶7, en `A «1».pdf`' });
  await ver(`$('#correo-canal [data-valor="whatsapp"]').click()`);
  const cosa = 'El anexo “A” de la NIA 505, párrafo 7, en A «1».pdf';
  assert.deepEqual(await ver(`textos('#whatsapp-carta li')`), [cosa]);
  hecho.length = 0;
  await picar('#correo-semana', 'Copiar para WhatsApp');
  assert.equal((hecho.splice(0)[0]![1] as { texto: string }).texto, `Falta:\n• ${cosa}`);
  await ver(`$('#correo-canal [data-valor="correo"]').click()`);
});

test('a quien no le toca mandar el correo se le avisa arriba del panel, y ahí se le dice quién lo manda', async () => {
  await llega();
  assert.equal(await ver(`seVe('#aviso-correo')`), false, 'ya está en lo que le espera');
  const pedidoAlCliente = { correo: CORREO, lista: { total: 2, faltan: 2, markdown: '' } };
  const soloVer = { empresa: 'e', compu: 'c', decide: true };
  const suyo = { ejercicio: '2026', sinLeer: [], pedidoAlCliente };
  const yo = { rol: 'auxiliar', personaId: 'p', nombre: 'Luz' };
  const quienes = [
    { trabajo: '/copia', soloVer },
    { trabajo: '/b', correcciones: { yo, esperaSocio: [] }, equipo: { espera: { activo: true } } },
  ];
  for (const quien of quienes) {
    await ver(`pintarVisor(${JSON.stringify({ ...suyo, ...quien })})`);
    await ver(`seVe('#aviso-correo p') || $('#aviso-correo .aviso-cabeza').click()`);
    assert.match(
      await ver(`$('#aviso-correo').innerText`),
      /1 vencida[\s\S]*2 cosas que faltan, una ya pasó su fecha\. Lo manda quien lleva la auditoría/,
    );
  }
  await ver(`pintarVisor(null)`);
});

test('lo que se está pegando sigue ahí aunque el panel cambie, y se guarda en su auditoría', async () => {
  await llega();
  await picar('#respuesta-cliente', 'Pegar su respuesta');
  const pegar = (texto: string) =>
    ver(`{ const caja = $('#respuesta-cliente textarea'); caja.value = '${texto}';
      caja.dispatchEvent(new Event('input')); }`);
  await pegar('> Les pedimos la balanza');
  await picar('#respuesta-cliente', 'Que la lea el asistente');
  assert.equal(await ver(`$('#respuesta-cliente .pregunta-quita')`), null);
  assert.match(await ver(`$('#respuesta-cliente').textContent`), /sólo viene lo que ya se había/);
  await pegar('Va la balanza');
  await picar('#respuesta-cliente', 'Que la lea el asistente');
  // Lo que se agrega con la pregunta abierta también se guarda: se pregunta otra vez.
  await pegar('Va la balanza de ayer');
  assert.equal(await ver(`$('#respuesta-cliente .pregunta-quita')`), null);
  const pegada = { quien: 'Ana', fecha: '2026-09-01T10:00:00' };
  const deAntes = { id: 'R1', de: 'cliente', texto: 'Sí', pegada, estado: 'descartada' } as const;
  await llega({ puntos: 3, antes: [deAntes] }, { total: 3 });
  assert.equal(await ver(`$('#respuesta-cliente textarea').value`), 'Va la balanza de ayer');
  assert.match(await ver(`$('#respuesta-cliente').textContent`), /contra 3 cosas pedidas/);
  await picar('#respuesta-cliente', 'Que la lea el asistente');
  await ver(`boton('#respuesta-cliente', 'Que la lea').focus()`);
  await pagina.ventana.tecla('Enter');
  await pagina.asienta();
  assert.match(
    await ver(`document.activeElement.closest('.fila-lista')?.textContent`),
    /Por leer/,
    'con el teclado se sigue en la que se mandó leer',
  );
  const [[miembro, d]] = hecho.splice(0) as [[string, Record<string, unknown>]];
  assert.deepEqual(
    [miembro, d.trabajo, d.de, d.texto],
    ['respuestasPegar', '/a', 'cliente', 'Va la balanza de ayer'],
  );
  assert.match(pagina.mandados.at(-1)!.texto!, /R7/);
  const loQueContestaron = () => ver<string>(`$('#respuesta-cliente').textContent`);
  assert.match(await loQueContestaron(), /Por leer.*Va la balanza/, 'sin ofrecer pegarla otra vez');
  await ver(`chatEs({ auditoria: '/a' })`);
  // Claude no contestó: nadie la está leyendo, y se le pide otra vez.
  await pagina.cuenta(comoSuya('rate_limit'), { type: 'result', is_error: true });
  await pagina.asienta();
  assert.match(await loQueContestaron(), /Todavía no la marca/);
  await ver(`$('.burbuja.aviso').remove()`);
  await picar('#respuesta-cliente', 'Que la lea el asistente');
  await picar('#respuesta-cliente', 'Que la lea');
  // El asistente acaba antes de que el panel traiga lo que marcó.
  await pagina.cuenta({ type: 'result', subtype: 'success' });
  assert.match(await loQueContestaron(), /la está leyendo/);
  assert.equal(await ver(`boton('#respuesta-cliente', 'Que la lea el asistente')`), undefined);
  await ver(`chatEs({ auditoria: '/casa/norte' })`);

  const enLaCaja = () => ver(`$('#respuesta-cliente textarea').value`);
  await llega();
  await picar('#respuesta-cliente', 'Pegar su respuesta');
  assert.equal(await enLaCaja(), '', 'lo que ya se guardó no regresa');
  await ver(`{ const caja = $('#respuesta-cliente textarea'); caja.value = 'Van los estados';
    caja.dispatchEvent(new Event('input')); }`);
  await llega({}, {}, '/b');
  assert.equal(await ver(`$('#respuesta-cliente textarea')`), null, 'lo de otra no se queda');
  await llega();
  await picar('#respuesta-cliente', 'Pegar su respuesta');
  assert.equal(await enLaCaja(), 'Van los estados', 'y al volver regresa');

  // El disco tarda: mientras se guarda no se manda otra vez, y al acabar no se lleva lo que ya se pega en otra.
  let seGuardo = (_: unknown) => {};
  const { respuestasPegar } = pagina.contesta;
  pagina.contesta.respuestasPegar = () => new Promise(listo => (seGuardo = listo));
  await picar('#respuesta-cliente', 'Que la lea el asistente');
  await picar('#respuesta-cliente', 'Que la lea');
  await llega({}, {}, '/b');
  await llega();
  await picar('#respuesta-cliente', 'Pegar su respuesta');
  await picar('#respuesta-cliente', 'Que la lea el asistente');
  assert.equal(await ver(`boton('#respuesta-cliente', 'Que la lea')`), undefined);
  await llega({}, {}, '/b');
  await picar('#respuesta-cliente', 'Pegar su respuesta');
  await ver(`$('#respuesta-cliente textarea').value = 'Lo de la otra'`);
  seGuardo({ ok: true, id: 'R8' });
  await pagina.asienta();
  assert.equal(await enLaCaja(), 'Lo de la otra');
  await picar('#respuesta-cliente', 'Cancelar');
  await llega();
  await picar('#respuesta-cliente', 'Pegar su respuesta');
  assert.equal(await enLaCaja(), '');

  // Se guarda cuando la persona ya fue y volvió: su asistente apenas abre.
  await ver(`{ const caja = $('#respuesta-cliente textarea'); caja.value = 'Va lo que faltaba';
    caja.dispatchEvent(new Event('input')); }`);
  await picar('#respuesta-cliente', 'Que la lea el asistente');
  await picar('#respuesta-cliente', 'Que la lea');
  await ver(`chatEs({ auditoria: '/a', abierto: false })`);
  seGuardo({ ok: true, id: 'R9' });
  await pagina.asienta();
  assert.match(await ver(`JSON.stringify(localStorage)`), /R9/, 'lo lee en cuanto conteste');
  await ver(`chatEs({ auditoria: '/casa/norte', abierto: true })`);
  pagina.contesta.respuestasPegar = respuestasPegar!;
  hecho.length = 0;
});

test('lo que marcó el asistente se confirma después de decir qué va a pasar', async () => {
  const abierta: PastedAnswer = {
    id: 'R2',
    huella: 'h1',
    de: 'cliente',
    estado: 'leida',
    texto: 'Va la balanza. <b>Hola</b>',
    pegada: { fecha: '2026-10-09T18:00:00.000Z', quien: 'Ana' },
    filas: [
      { id: 'S1', estado: 'resuelto', pide: 'La balanza', dice: 'Va la balanza.' },
      { id: 'S2', estado: 'falta', pide: 'El acta de la NIA 580 ¶9', para: '2026-01-02' },
    ],
    cuentas: { resueltos: 1, faltan: 1, cambian: 0, pendientes: 0, no_mencionan: 1, nuevos: 0 },
  };
  // Sin confirmarla, el correo de la semana le pediría otra vez lo mismo; y espera aunque el de ésta ya se haya mandado.
  const mandado = { quien: 'Ana', dia: '9 de octubre de 2026' };
  const contesto = 'El cliente ya contestó: falta confirmarlo.';
  await llega({ abierta, puntos: 2 }, { contesto, mandado });
  for (const donde of ['[data-clave="correo"]', '#correo-nota'])
    assert.match(await ver(`$('${donde}').textContent`), /El cliente ya contestó/);
  assert.deepEqual(await ver(`textos('.respuesta-punto > .nombre-papel')`), [
    'La balanza',
    'El acta de la NIA 580, párrafo 9',
  ]);
  await picar('#respuesta-cliente', 'Confirmarlo');
  const pregunta = await ver<string>(`$('#respuesta-cliente .pregunta-quita-texto').textContent`);
  assert.match(pregunta, /^1 sale de la lista, con tu nombre/);
  // El asistente la marca otra vez mientras se lee la pregunta: lo que se confirma es lo que se leyó.
  await llega({ abierta: { ...abierta, resumen: 'Va una.', huella: 'h2' }, puntos: 2 });
  await ver(`$('#respuesta-cliente .pregunta-quita .boton-acento').click()`);
  await pagina.asienta();
  assert.deepEqual(
    hecho.splice(0).map(([que, d]) => [que, (d as { id: string }).id, (d as { vio: string }).vio]),
    [['respuestasConfirmar', 'R2', 'h1']],
  );
  const ya = await ver<string>(`$('#respuesta-cliente').textContent`);
  assert.match(ya, /Las de antes 1.*R2, pegada/, 'sin ofrecer confirmarla otra vez');
  const carta = await ver<string>(`$('#correo-carta').textContent`);
  assert.match(carta, /a\.mx/, 'quien lo copia en seguida ya no pide lo resuelto');

  // Decírselo a otra compu tarda, y mientras el panel ya la leyó.
  await llega({ abierta, puntos: 2 });
  let contestar = (_: object) => {};
  tarde = new Promise(listo => {
    contestar = listo;
  });
  await picar('#respuesta-cliente', 'Confirmarlo');
  await ver(`$('#respuesta-cliente .pregunta-quita .boton-acento').click()`);
  const nada = { con_nota: [], en_otra: [], pendientes: [], ya_no_estaban: [], detenidos: [] };
  const hecha = { resueltos: ['S1'], no_mencionan: ['S2'], ...nada };
  const confirmada = { fecha: abierta.pegada.fecha, quien: 'Ana', hecho: hecha };
  await llega({ antes: [{ ...abierta, estado: 'confirmada', confirmada }] });
  contestar({ ok: true, ...hecha });
  tarde = null;
  await pagina.asienta();
  assert.match(await ver(`$('#respuesta-cliente').textContent`), /Las de antes 1/, 'una sola vez');
  hecho.length = 0;
});

test('los pendientes que no caben en su frase se leen y se abren uno por uno', async () => {
  const ids = [1, 2, 3, 4, 5, 6].map(n => `P${n}`);
  const abiertos = ids.map(id => ({
    id,
    ejercicio: '2026',
    estado: 'abierta',
    titulo: `De «${id}»`,
  }));
  const registro = {
    pendientes: pendientesDelEjercicio({ pendientes: abiertos }, '2026', leerRespuestas(''), null),
    cliente: { total: 0, markdown: '', sinTexto: ids, despues: [], hasta: null },
  };
  await llega();
  await ver(`llega(${JSON.stringify({ trabajo: '/a', ...registro })})`);
  await ver(`$('#cliente-sin-texto summary').click()`);
  await pagina.asienta();
  assert.deepEqual(
    await ver(`textos('#cliente-sin-texto .pendiente-corto .nombre-papel')`),
    ids.map(id => `${id} · De “${id}”`),
  );
  await ver(`$('#cliente-sin-texto .pendiente-corto').click()`);
  assert.ok(await ver(`seVe('#pendiente')`));
  await ver(`$('#pendiente').hidden = true`);
});

test('la liga del cliente se revisa, y se guarda la misma por la que se preguntó', async () => {
  await llega();
  hecho.splice(0);
  const pegar = async (url: string) => {
    await ver(`$('#liga-url').value = ${JSON.stringify(url)}`);
    await picar('#liga-pegar', 'Guardar la liga');
  };
  await pegar('http://a.mx');
  assert.equal(await ver(`$('#liga-error').textContent`), 'No es segura.');
  await pegar(' https://a.mx/subir ');
  // Enter en su caja, con la pregunta abierta.
  await ver(`$('#liga-pegar').requestSubmit()`);
  await pagina.asienta();
  assert.equal(await ver(`$('#liga-url').readOnly`), true);
  await ver(`$('#liga-pegar .pregunta-quita .boton-acento').click()`);
  await pagina.asienta();
  assert.deepEqual(hecho.splice(0), [
    ['guardarLiga', { trabajo: '/a', quien: '', url: 'https://a.mx/subir' }],
  ]);
  const carta = await ver<string>(`$('#correo-carta').textContent`);
  assert.match(carta, /a\.mx/, 'quien lo copia en seguida ya la lleva');
  // Algo más cambia antes de que el panel la vuelva a leer.
  await ver(`llega({ trabajo: '/a', confirmaEspera: 'Hoy.' })`);
  assert.ok(await ver(`seVe('#liga-guardada')`), 'no se vuelve a pedir');
  assert.doesNotMatch(
    await ver(`$('#liga-guardada').textContent`),
    /la guardó/,
    'no se sabe quién',
  );
  const liga = { url: 'https://a.mx/subir', sitio: 'OneDrive', quien: 'Ana', fecha: null };
  // La guardan en otra compu mientras aquí se pregunta por otra.
  await llega({}, { liga: null });
  await pegar('https://b.mx/subir');
  await llega({}, { liga });
  await picar('#liga-guardada', 'Cambiar');
  assert.equal(await ver(`seVe('#liga-url') && $('#liga-url').value`), liga.url);
  assert.ok(await ver(`seVe('#liga-guardar') && !$('#liga-url').readOnly`));
});

test('lo que falla cuando ya se ve otra auditoría se dice con el nombre de la suya, y no apaga sus botones', async () => {
  await llega();
  let contestar = (_: object) => {};
  tarde = new Promise(listo => (contestar = listo));
  await picar('#correo-botones', 'Ya lo mandé');
  await picar('#correo-acciones', 'Sí, ya lo mandé');
  await ver(`$('#liga-url').value = 'http://lenta'; $('#liga-guardar').click()`);
  await llega({}, {}, '/b', 'Sur');
  assert.equal(await ver(`$('#liga-guardar').disabled`), false);
  contestar({ error: 'Está abierto en otro programa.' });
  await pagina.asienta();
  // El mismo botón es aquí el de otro cliente.
  assert.equal(await ver(`document.querySelector('#globo:popover-open')`), null);
  const dicho = [
    '“¿Ya mandaste el correo?” no quedó.',
    'La liga donde el cliente sube sus cosas no se guardó.',
  ];
  assert.deepEqual(
    new Set(await ver<string[]>(`textos('#mensajes .aviso')`)),
    new Set(dicho.map(que => `En “Norte”, ejercicio 2026: ${que} Está abierto en otro programa.`)),
  );
});
