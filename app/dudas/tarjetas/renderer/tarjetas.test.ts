import assert from 'node:assert/strict';
import { after, before, beforeEach, test } from 'node:test';
import {
  abrirChat,
  type ChatDePrueba,
  EMPIEZA,
  SESION_NUEVA,
} from '../../../asistente/chat/renderer/de-prueba.ts';
import type { Tarjeta } from '../../../asistente/sesiones/comun/tarjeta.ts';
import { ESCONDEN, seEsconde } from '../../../cimientos/texto/comun/de-prueba.ts';
import type { Contestacion, Contestada } from '../comun/puente.ts';
import { tarjetaDe } from '../principal/leer.ts';

let chat: ChatDePrueba;
let pedidos: Contestacion[];
const quitadas: string[] = [];
let responder: (pedido: Contestacion) => Contestada | Promise<Contestada>;

before(async () => {
  chat = await abrirChat(
    {
      anotarTarjeta: () => true,
      avisoAlEquipo: () => null,
      notaDeAprobacion: ({ papel }: { papel: string }) => ({ mensaje: papel, visible: papel }),
      quitarDeLaFicha: (pedido: { razon: string }) => {
        quitadas.push(pedido.razon);
        return { ok: true, mensaje: '[Q9] quitar', visible: 'Quítalo' };
      },
      contestarPregunta: (pedido: Contestacion) => {
        pedidos.push(pedido);
        return responder(pedido);
      },
    },
    `import { recibirCambios } from './cimientos/panel/renderer/visor.ts';
     import { reiniciarChat } from './asistente/chat/renderer/platica/restaurar.ts';
     import { abrirAsistente } from './asistente/chat/renderer/platica/abrir.ts';
     import { juntas } from './asistente/chat/renderer/pedidos/juntas.ts';
     import { agrandarChat, mostrarChat } from './asistente/chat/renderer/columna/columna.ts';
     import { irALaPrimera } from './dudas/tarjetas/renderer/chat.ts';
     import { avanzarVivos } from './cimientos/piezas/renderer/senales/vivo.ts';
     Object.assign(window, { llega: recibirCambios, juntas, agrandarChat, mostrarChat, irALaPrimera,
       avanzarVivos,
       aLaVista: e => {
         const [suya, lista] = [e, $('#mensajes')].map(una => una.getBoundingClientRect());
         return suya.height > 0 && suya.top >= lista.top && suya.bottom <= lista.bottom;
       },
       sinSesion: () => reiniciarChat('/casa/norte'),
       otraVez: () => { reiniciarChat(); return abrirAsistente(); },
       en: (id, texto) => [...document.querySelectorAll('[data-id="' + id + '"] button')]
         .find(b => b.textContent === texto && b.checkVisibility()),
       escribir: (id, texto) => {
         const campo = $$('[data-id="' + id + '"] .campo').find(c => c.checkVisibility());
         campo.value = texto;
         campo.dispatchEvent(new Event('input', { bubbles: true }));
       } });`,
  );
  await chat.asienta();
});
after(() => chat.cerrar());

const base = { pregunta: '¿Qué base usamos?', recomendacion: 'Los ingresos', estado: 'abierta' };
const pregunta = (id: string, mas: object = {}) =>
  tarjetaDe({ id, tipo: 'eleccion', titulo: `Base ${id}`, ...base, ...mas });
const llegan = (...preguntas: Tarjeta[]) =>
  chat.ver(`llega(${JSON.stringify({ trabajo: '/casa/norte', preguntas })})`);
const picar = async (id: string, texto: string) => {
  await chat.ver(`(b => (b.focus(), b.click()))(en('${id}', '${texto}'))`);
  await chat.asienta();
};
/** Lo recomendado: pregunta antes, ahí mismo. */
const acepta = async (id: string, rotulo: string) => {
  await picar(id, rotulo);
  await picar(id, `Contestar “${rotulo}”`);
};
const dice = (id: string, donde: string) =>
  chat.ver<string>(`$('[data-id="${id}"] ${donde}').textContent`);

beforeEach(async () => {
  pedidos = [];
  responder = ({ id, eleccion, texto }) => ({
    ok: true,
    mensaje: `[${id}] ${eleccion} ${texto}`,
    visible: `Base ${id}: ${eleccion}`,
  });
  chat.mandados.length = 0;
  await chat.ver(`juntas.descartar(), localStorage.clear(), localStorage['varemo-quien'] = 'Ana'`);
  await llegan();
  await chat.ver('otraVez()');
  await chat.asienta();
});

test('lo recomendado pregunta antes, también mientras trabaja, y las respuestas salen juntas', async () => {
  await chat.cuenta(EMPIEZA);
  const si = { tipo: 'si_no', recomendacion: 'No: **ya está**' };
  await llegan(pregunta('Q1'), pregunta('Q2', si), pregunta('Q3'));
  assert.match(await dice('Q1', '.pregunta-detalle'), /^Recomiendo:Los ingresos/);
  await acepta('Q1', 'Así');
  await picar('Q2', 'No');
  // Sin los asteriscos con que lo escribió el asistente.
  assert.match(await chat.ver('document.body.innerText'), /Aceptas lo que recomienda: No: ya está/);
  await picar('Q2', 'Contestar “No”');
  // Un panel atrasado no la vuelve a abrir.
  await llegan(pregunta('Q1'), pregunta('Q2', si), pregunta('Q3'));
  assert.match(await dice('Q1', '.pregunta-hecha'), /^✓ Así.* · Ana · .*se lo paso al asistente/);
  assert.deepEqual(
    pedidos.map(p => [p.id, p.eleccion, p.quien, p.trabajo]),
    [
      ['Q1', 'asi', 'Ana', '/casa/norte'],
      ['Q2', 'no', 'Ana', '/casa/norte'],
    ],
  );
  const dondeSigue = () => chat.ver<number>(`$('[data-id="Q3"]').offsetTop`);
  const estaba = await dondeSigue();
  await chat.ver('juntas.soltar(), null');
  await chat.asienta();
  assert.deepEqual(
    chat.mandados.map(m => [m.texto, m.visible]),
    [['[Q1] asi \n\n[Q2] no ', 'Base Q1: asi\nBase Q2: no']],
  );
  assert.doesNotMatch(await dice('Q1', '.pregunta-hecha'), /se lo paso/);
  assert.equal(await dondeSigue(), estaba, 'la que sigue no se mueve bajo el clic');
  assert.deepEqual(chat.errores, []);
});

test('a quien oye la página se le dice de qué pregunta es cada botón, y sólo las que van llegando', async () => {
  await llegan(pregunta('Q1'));
  await chat.ver('otraVez()');
  await llegan(pregunta('Q1'), pregunta('Q2'));
  const cuales = await chat.ver(`['Q1', 'Q2'].map(id => {
    const caja = $('[data-id="' + id + '"]');
    const deQue = [en(id, 'Así'), caja.nextElementSibling.querySelector('button')].map(
      uno => document.getElementById(uno.getAttribute('aria-describedby')).textContent);
    return [...deQue, caja.closest('[aria-live]')?.ariaLive ?? 'se dice'];
  })`);
  assert.deepEqual(cuales, [
    ['Base Q1', 'Base Q1', 'off'],
    ['Base Q2', 'Base Q2', 'se dice'],
  ]);
});

test('“Contestaste” sólo lo lee quien la contestó', async () => {
  await llegan(pregunta('Q1'), pregunta('Q2'), pregunta('Q3'));
  const respuesta = { t: new Date().toISOString(), eleccion: 'otra', texto: 'Las ventas' };
  const contesto = (id: string, quien: string, mas = {}) =>
    pregunta(id, { ...mas, estado: 'contestada', respuesta: { ...respuesta, quien, visible: '' } });
  const anota = { decide: 'contestar', leido: 'x' };
  await llegan(contesto('Q1', 'Ana'), contesto('Q2', 'Luis'), contesto('Q3', 'Ana', { anota }));
  await chat.asienta();
  assert.match(await dice('Q1', '.pregunta-hecha'), /^✓ Contestaste: “Las ventas” · Ana/);
  assert.match(await dice('Q2', '.pregunta-hecha'), /^✓ Contestó: “Las ventas” · Luis/);
  assert.match(await dice('Q3', '.pregunta-hecha'), /^✓ No quedó anotado\. Contestaste: “/);
});

test('también se contesta sin el asistente, que lo lee en cuanto se conecta', async () => {
  await llegan(pregunta('Q1'));
  await chat.cuenta({ type: 'varemo_fin' });
  await acepta('Q1', 'Así');
  assert.match(
    await dice('Q1', '.pregunta-hecha'),
    /se lo paso al asistente en cuanto se conecte$/,
  );
  await chat.ver('juntas.soltar(), null');
  assert.equal(chat.mandados.length, 0);
  // Tampoco se olvida al volver a abrir la aplicación sin él.
  await chat.ver('sinSesion()');
  await llegan(pregunta('Q1'));
  const respuesta = { quien: 'Ana', t: new Date().toISOString(), eleccion: 'asi', visible: 'así' };
  await llegan(pregunta('Q1', { estado: 'contestada', respuesta }));
  assert.match(await dice('Q1', '.pregunta-hecha'), /se lo paso al asistente en cuanto/);
  await chat.ver('otraVez()');
  await chat.asienta();
  assert.deepEqual(
    chat.mandados.map(m => m.texto),
    ['[Q1] asi '],
  );
});

test('lo que se pregunta en renglones se lee en renglones, también si cita una norma', async () => {
  const casos = [
    ['¿Qué hacemos con ella?', '1. Cancelar la factura A-1520.', '2. Dejarla.'],
    ['Son gastos del artículo 27 de la LISR:', '- Gasolina: 9', '- Papelería: 5'],
  ];
  await llegan(...casos.map((c, i) => pregunta(`Q${i}`, { pregunta: c.join('\n') })));
  for (const [i, renglones] of casos.entries()) {
    const seLeen = await chat.ver<string>(`$('[data-id="Q${i}"] .pregunta-texto').innerText`);
    const suyos = seLeen.split('\n').filter(Boolean);
    assert.equal(suyos.length, renglones.length, seLeen);
    for (const [n, renglon] of renglones.entries())
      assert.ok(suyos[n]!.startsWith(renglon), seLeen);
  }
});

test('una fuente con un nombre largo de una sola palabra no se sale de su tarjeta', async () => {
  const larga = 'Confirmaciones_de_bancos_y_de_clientes_de_septiembre';
  await llegan(pregunta('Q1', { fuente: `/cliente/${larga}/${larga}.pdf` }));
  const salen = await chat.ver<string[]>(`(suya => [...suya.querySelectorAll('.fuente-texto *')]
    .filter(e => e.getBoundingClientRect().right > suya.getBoundingClientRect().right)
    .map(e => e.textContent))($('[data-id="Q1"]'))`);
  assert.deepEqual(salen, []);
});

test('lo que se escribe sigue ahí aunque se pinte otra vez, cambie la pregunta o se vuelva a abrir', async () => {
  await llegan(pregunta('Q1'));
  await picar('Q1', 'Platicarlo');
  await chat.ver(`escribir('Q1', 'La utilidad')`);
  const escrito = () =>
    chat.ver<string[]>(`$$('.pregunta .campo').filter(c => c.checkVisibility()).map(c => c.value)`);
  await llegan(pregunta('Q1', { evidencia: 'Otra prueba' }), pregunta('Q2'));
  assert.deepEqual(await escrito(), ['La utilidad']);
  assert.equal(await chat.ver(`document.activeElement.value`), 'La utilidad', 'sigue escribiendo');
  await chat.ver('otraVez()');
  await chat.asienta();
  assert.deepEqual(await escrito(), ['La utilidad']);
  // Cerrada para leer otra cosa, ya no se abre sola; lo escrito regresa con ella.
  await picar('Q1', 'Cancelar');
  await chat.asienta();
  assert.equal(await chat.ver(`document.activeElement.textContent`), 'Platicarlo', 'y no en “Así”');
  await chat.ver('otraVez()');
  await chat.asienta();
  assert.deepEqual(await escrito(), []);
  // También en la misma pregunta del panel, que no lo tenía.
  await chat.ver(`$$('[data-id="Q1"] .campo').forEach(c => void (c.value = ''))`);
  await picar('Q1', 'Platicarlo');
  assert.deepEqual(await escrito(), ['La utilidad']);
  responder = () => ({ error: 'No hay espacio.' });
  await picar('Q1', 'Mandar');
  assert.deepEqual(
    [await dice('Q1', '.mensaje-campo'), await escrito()],
    ['No hay espacio.', ['La utilidad']],
  );
  // Alguien más la contestó: sus palabras siguen a la vista.
  const respuesta = { quien: 'Luis', t: '2026-10-09T10:00:00Z', eleccion: 'asi', visible: 'Así' };
  await llegan(pregunta('Q1', { estado: 'contestada', respuesta }));
  assert.match(await dice('Q1', '.pregunta-sin-mandar'), /no se mandó: La utilidad$/);
  assert.equal(await dice('Q1', '.mensaje-campo'), '');
  // No era de nadie, y otra vez espera: todavía se puede mandar.
  await llegan(pregunta('Q1'));
  assert.equal(await chat.ver(`$('[data-id="Q1"] .pregunta-sin-mandar').hidden`), true);
  // Lo que siguió escribiendo mientras se anotaba su respuesta, también.
  let acabar = (_: Contestada) => {};
  responder = () => new Promise(listo => (acabar = listo));
  await picar('Q2', 'Platicarlo');
  await chat.ver(`escribir('Q2', 'Los activos')`);
  await picar('Q2', 'Mandar');
  await chat.ver(`escribir('Q2', 'Los activos, sin el terreno')`);
  acabar({ ok: true, mensaje: '', visible: 'Los activos' });
  await chat.asienta();
  assert.match(await dice('Q2', '.pregunta-sin-mandar'), /no se mandó: sin el terreno$/);
});

test('una corrección larga se corta, con lo demás a un clic; lo que se copia va entero', async () => {
  const que = `Dice el cliente: ${'la factura llegó después del corte y '.repeat(40)}fin`;
  const aviso = { tipo: 'documento', texto: 'La factura dice otra cosa', fuente: 'Factura.pdf' };
  const choca = { tipo: 'aviso', correccion: 'C1', aviso };
  await llegan(
    pregunta('Q1', { ...choca, que, decide: 'encargado' }),
    pregunta('Q2', { ...choca, que: 'Dejar fuera “Cheques”', decide: 'socio', saca: true }),
  );
  await chat.asienta();
  assert.match(await dice('Q1', 'dl'), /Sin él no se aplica: lo decide el encargado/);
  assert.match(await dice('Q2', 'dl'), /Con él o sin él, lo decide el socio/);
  const alto = () => chat.ver<number>(`$('[data-id="Q1"] dd').offsetHeight`);
  const cortado = await alto();
  assert.ok(cortado < 130, `mide ${cortado}`);
  assert.equal(await dice('Q1', 'dd'), que);
  await picar('Q1', 'Ver más');
  assert.ok((await alto()) > cortado * 2);
});

test('lo que choca dice de quién es: “tu corrección” sólo lo lee quien la pidió', async () => {
  const aviso = { tipo: 'documento', texto: 'La factura dice otra cosa', fuente: 'Factura.pdf' };
  await chat.ver(`localStorage.setItem('varemo-quien', 'Ana Solís')`);
  const una = (id: string, de: string) =>
    pregunta(id, { tipo: 'aviso', correccion: 'C1', que: 'Bajarla', aviso, de });
  await llegan(una('Q1', 'Luis Mora'), una('Q2', 'Ana Solís'));
  assert.match(await dice('Q1', ''), /Una corrección choca.*Lo que pidió Luis Mora:/s);
  assert.match(await dice('Q2', ''), /Tu corrección choca.*Lo que pediste:/s);
  // Ya contestada, sigue diciendo cuál era.
  await picar('Q2', 'Así');
  await picar('Q2', 'Quedarme con la evidencia');
  assert.equal(await dice('Q2', '.pregunta-texto'), 'Bajarla');
});

test('contra lo recomendado hace falta un porqué, y siempre quién lo decide', async () => {
  await chat.ver(`localStorage.removeItem('varemo-quien')`);
  await llegan(pregunta('Q1', { tipo: 'si_no', recomendacion: 'Sí' }));
  await picar('Q1', 'No');
  await chat.ver(`escribir('Q1', 'porque no')`);
  await picar('Q1', 'Mandar');
  assert.match(await dice('Q1', '.mensaje-campo'), /^Escribe por qué/);
  await chat.ver(`escribir('Q1', 'El banco ya la mandó')`);
  await picar('Q1', 'Mandar');
  assert.equal(pedidos.length, 0);
  await chat.ver(`escribir('Q1', ' Luz ')`);
  await picar('Q1', 'Listo');
  assert.deepEqual(
    pedidos.map(p => [p.eleccion, p.texto, p.quien]),
    [['no', 'El banco ya la mandó', 'Luz']],
  );
});

test('la que sigue abierta al otro día dice cuántos lleva, aunque nada la pinte otra vez', async () => {
  await llegan(
    pregunta('Q1', { t: new Date(Date.now() - 86_400_000).toISOString() }),
    pregunta('Q2', { t: new Date().toISOString() }),
  );
  const desde = () =>
    chat.ver(`$$('#mensajes .pregunta-desde').map(e => e.textContent.replace('\\u00a0', ' '))`);
  const frase = (cuando: string) => `Te lo pregunté ${cuando}: revisa si sigue en pie.`;
  assert.deepEqual(await desde(), [frase('ayer'), '']);
  await chat.ver(`{ const DeHoy = Date;
    Date = class extends DeHoy { constructor(...de) { super(...(de.length ? de : [DeHoy.now() + 86_400_000])) } };
    avanzarVivos();
    Date = DeHoy; }`);
  assert.deepEqual(await desde(), [frase('hace 2 días'), frase('ayer')]);
});

test('lo que quedó anotado y no se mandó le llega al asistente al volver, una sola vez', async () => {
  const hace = (minutos: number) => new Date(Date.now() - minutos * 60_000).toISOString();
  const t = hace(1);
  const contestada = (id: string) =>
    pregunta(id, {
      estado: 'contestada',
      respuesta: { quien: 'Ana', t, eleccion: 'asi', visible: `Base ${id}: asi`, vez: `v-${id}` },
    });
  const linea = (texto: string) => ({ t: new Date().toISOString(), quien: 'persona', texto });
  const { abrirSesion } = chat.contesta;
  chat.contesta.abrirSesion = () => ({
    ...SESION_NUEVA,
    chat: [
      { t: hace(2), quien: 'asistente', texto: 'Hola' },
      linea('Base Q1: asi\nOtra'),
      linea('Aprobé “Caja”, con esta nota: Suma otra vez'),
    ],
    esperando: [{ id: 'e1', visible: 'Base Q2: asi', adjuntos: [], alFinal: false }],
    preguntas: ['Q1', 'Q2', 'Q3'].map(contestada),
  });
  // También la nota con que se aprobó un papel: a la de Caja ya se le contestó, Bancos se aprobó sin nota, y lo que se
  // platicó cuando se aprobó Nómina ya no está en el chat.
  const papeles = ['Caja', 'Bancos', 'Ventas', 'Nómina'].map((nombre, i) => ({
    rubro: '500',
    nombre,
    estado: 'revisado',
    corrida: `c${i}`,
    aprobacion: {
      quien: 'Ana',
      fecha: i === 3 ? hace(3) : t,
      ...(i !== 1 && { nota: 'Suma otra vez' }),
    },
  }));
  await chat.ver('otraVez()');
  await chat.ver(`llega(${JSON.stringify({ trabajo: '/casa/norte', avance: { papeles } })})`);
  await chat.hasta('juntas.pendientes().length >= 2');
  chat.contesta.abrirSesion = abrirSesion!;
  await chat.ver(`llega({ trabajo: '/casa/norte', avance: { papeles: [] } })`);
  assert.deepEqual(
    [pedidos.map(p => p.vez), await chat.ver('juntas.pendientes().sort()')],
    [['v-Q3'], ['Q3', 'aprobacion-c2-Ventas']],
  );
});

test('lo contestado que salió viendo otro año de la auditoría no sale otra vez al volver a éste', async () => {
  await llegan(pregunta('Q1'));
  await acepta('Q1', 'Así');
  const { abrirSesion } = chat.contesta;
  const volver = async (chat_: object[]) => {
    chat.contesta.abrirSesion = () => ({ ...SESION_NUEVA, chat: chat_ });
    await chat.ver('otraVez()');
    await chat.asienta();
    return chat.mandados.length;
  };
  const t = new Date().toISOString();
  assert.equal(await volver([{ t, quien: 'persona', texto: 'Base Q1: asi' }]), 0);
  chat.contesta.abrirSesion = abrirSesion!;
});

test('si falló pero sí quedó anotada, el asistente se entera en cuanto se puede', async () => {
  await llegan(pregunta('Q1'));
  const bien = responder;
  responder = () => ({ error: 'El disco está lleno.' });
  await acepta('Q1', 'Así');
  // El disco sigue lleno cuando la lista dice que ya se contestó, y un minuto después ya no.
  await chat.ver(`{
    const deVerdad = window.setTimeout;
    window.setTimeout = (que, ms) =>
      ms === 60_000 ? (window.alMinuto = que) : deVerdad(que, ms);
  }`);
  const respuesta = { quien: 'Ana', eleccion: 'asi', vez: pedidos[0]!.vez };
  await llegan(pregunta('Q1', { estado: 'contestada', respuesta }));
  await chat.hasta('!!window.alMinuto');
  responder = bien;
  await chat.ver('alMinuto()');
  await chat.hasta('juntas.pendientes().length > 0');
  assert.equal(new Set(pedidos.map(p => p.vez)).size, 1);
  assert.deepEqual([pedidos.length, await chat.ver('juntas.pendientes()')], [3, ['Q1']]);
});

test('la respuesta que se anota cuando ya se ve otra auditoría le llega al asistente de la suya', async () => {
  let acabar = (_: Contestada) => {};
  responder = () => new Promise(listo => (acabar = listo));
  const { auditoria, enviar } = chat.contesta;
  const contestarYSalir = async (id: string) => {
    chat.contesta.auditoria = auditoria!;
    await chat.ver('otraVez()');
    await llegan(pregunta(id));
    await acepta(id, 'Así');
    chat.contesta.auditoria = () => ({ trabajo: '/casa/sur', alta: { empresa: 'Sur' } });
    await chat.ver('otraVez()');
    chat.mandados.length = 0;
    acabar({ ok: true, mensaje: `[${id}] sí`, visible: 'Sí' });
    await chat.asienta();
  };
  await contestarYSalir('Q3');
  assert.deepEqual(
    [chat.mandados.map(m => m.texto), await chat.ver(`localStorage['varemo-juntas:/casa/norte']`)],
    [['[Q3] sí'], undefined],
  );
  // Si ya no contesta, espera en la suya.
  chat.contesta.enviar = () => false;
  await contestarYSalir('Q1');
  chat.contesta.enviar = enviar!;
  chat.mandados.length = 0;
  assert.deepEqual(
    [
      await chat.ver('juntas.pendientes()'),
      await chat.ver(`localStorage['varemo-juntas:/casa/sur']`),
    ],
    [[], undefined],
  );
  assert.match(await chat.ver(`localStorage['varemo-juntas:/casa/norte']`), /\[Q1\] sí/);
  // Su asistente es el mismo en todos sus años: la oye aunque ya se vea otro.
  chat.contesta.auditoria = () => ({ trabajo: '/casa/norte//2027', alta: { empresa: 'Norte' } });
  await chat.ver('otraVez()');
  await chat.asienta();
  assert.deepEqual(
    chat.mandados.map(m => m.texto),
    ['[Q1] sí'],
  );
  // La que no se pudo anotar lo dice donde ya está la persona.
  chat.contesta.auditoria = auditoria!;
  await chat.ver('otraVez()');
  await llegan(pregunta('Q2'));
  await acepta('Q2', 'Así');
  chat.contesta.auditoria = () => ({ trabajo: '/casa/sur', alta: { empresa: 'Sur' } });
  await chat.ver('otraVez()');
  acabar({ error: 'Su disco no contesta.' });
  await chat.asienta();
  assert.match(
    await chat.ver(`$('#mensajes').textContent`),
    /Tu respuesta a “Base Q2” no se anotó\. Su disco no contesta\./,
  );
  chat.contesta.auditoria = auditoria!;
});

test('a las otras compus se les pasa sólo lo que les llega: ni la materialidad ni lo de otro año', async () => {
  const { auditoria } = chat.contesta;
  const trabajo = '/casa/norte//2026';
  chat.contesta.auditoria = () => ({ trabajo, alta: { empresa: 'Norte' } });
  await chat.ver('otraVez()');
  const gente = [{ compu: 'b', persona: 'Luis' }];
  const equipo = { activo: true, papeles: {}, espera: { activo: true, compus: [], gente } };
  const preguntas = [
    pregunta('Q1', { ejercicio: '2026' }),
    pregunta('Q2', { materialidad: { ejercicio: '2026' } }),
    pregunta('Q3', { ejercicio: '2025' }),
  ];
  await chat.ver(`llega(${JSON.stringify({ trabajo, equipo, preguntas })})`);
  assert.deepEqual(
    await chat.ver(
      `$$('.pregunta-equipo').filter(c => !c.hidden).map(c => c.closest('.pregunta').dataset.id)`,
    ),
    ['Q1'],
  );
  // La materialidad es de toda la auditoría: a quien hace papeles se le dice quién la decide.
  const correcciones = { avisos: [], socio: [], decide: {}, yo: { rol: null } };
  const razones = `['Q1', 'Q2'].map(id => en(id, 'Así').title)`;
  const platica = `en('Q2', 'Platicarlo').title`;
  assert.deepEqual(await chat.ver(razones), ['', '']);
  await chat.ver(`llega(${JSON.stringify({ trabajo, correcciones })})`);
  await chat.asienta();
  assert.deepEqual(await chat.ver(razones), [
    '',
    'La decide el encargado o el socio de la auditoría.',
  ]);
  // Platicarlo no decide nada.
  assert.equal(await chat.ver(platica), '');
  // Mientras escoge a quién, lo que iba a contestar espera.
  await picar('Q1', 'Platicarlo');
  await picar('Q1', 'Pasársela a…');
  const seVe = () => chat.ver(`$('[data-id="Q1"] textarea').checkVisibility()`);
  assert.equal(await seVe(), false);
  await picar('Q1', 'Cancelar');
  assert.equal(await seVe(), true);
  chat.contesta.auditoria = auditoria!;
});

/** Su caja queda justo a la orilla de abajo: por qué no se mandó se lee sin buscarlo. */
const aLaOrilla = (donde: string) =>
  chat.ver(`$('${donde} .pregunta-caja:not([hidden])').scrollIntoView({ block: 'end' })`);
const seLeePorQue = (donde: string) =>
  chat.ver(`(dice => dice.textContent !== '' && dice.getBoundingClientRect().bottom < innerHeight + 1)(
    $('${donde} .mensaje-campo'))`);

test('lo que entró a la ficha se pide quitar con su porqué, y el asistente se entera', async () => {
  const entro = {
    id: 'Q9',
    ficha: { seccion: 5, operacion: 'agregar', texto: 'Dos estados' },
    quien: 'Ana',
    t: '2026-05-01',
    quitada: null,
    porQuitar: null,
  };
  const norte = { trabajo: '/casa/norte', entraron: [entro] };
  await chat.ver(`llega(${JSON.stringify(norte)})`);
  await chat.ver(`$('#lista-ficha .plegable-boton').click()`);
  // Lo escrito sigue ahí al volver de otra auditoría.
  await chat.ver(`(caja => { caja.value = 'Ya no'; caja.dispatchEvent(new Event('input')); })(
    $('#ficha-entraron-filas textarea'))`);
  for (const una of [{ ...norte, trabajo: '/casa/sur' }, norte]) {
    await chat.ver(`llega(${JSON.stringify(una)})`);
    await chat.ver(`$('#lista-ficha .plegable-boton[aria-expanded="false"]')?.click()`);
  }
  assert.equal(await chat.ver(`$('#ficha-entraron-filas textarea').value`), 'Ya no');
  const pide = async (razon: string) => {
    await chat.ver(`$('#ficha-entraron-filas textarea').value = '${razon}'`);
    await chat.ver(`pica('Quitar')`);
    await chat.asienta();
  };
  await chat.ver(`pica('Quitar')`);
  // Lo que llegue de ese mismo renglón no le cierra la caja a quien escribe.
  const cambio = { ...norte, entraron: [{ ...entro, quien: 'Ana Solís' }] };
  await chat.ver(`llega(${JSON.stringify(cambio)})`);
  assert.equal(await chat.ver('document.activeElement.value'), 'Ya no');
  await aLaOrilla('#ficha-entraron-filas');
  await pide('no va');
  assert.ok(await seLeePorQue('#ficha-entraron-filas'));
  await pide('El banco ya manda sólo uno');
  await chat.hasta('juntas.pendientes().length > 0');
  assert.deepEqual(
    [quitadas, await chat.ver('juntas.pendientes()')],
    [['El banco ya manda sólo uno'], ['quitar-Q9']],
  );
  // No se supo si quedó pedido: cuando el panel dice que sí, el asistente se entera.
  const { quitarDeLaFicha } = chat.contesta;
  const veces: string[] = [];
  chat.contesta.quitarDeLaFicha = ({ vez }: { vez: string }) =>
    veces.push(vez) > 1 ? quitarDeLaFicha!({ razon: 'Otra' } as never) : { error: 'No contestó.' };
  const otro = { ...entro, id: 'Q5' };
  const llega = (porQuitar: object | null) =>
    chat.ver(
      `llega(${JSON.stringify({ trabajo: '/casa/norte', entraron: [{ ...otro, porQuitar }] })})`,
    );
  await llega(null);
  await chat.ver(`pica('Quitar')`);
  await pide('Cerró esa cuenta');
  const t = new Date().toISOString();
  await llega({ quien: 'Ana', t, razon: 'Cerró esa cuenta', vez: veces[0] });
  await chat.asienta();
  chat.contesta.quitarDeLaFicha = quitarDeLaFicha!;
  assert.deepEqual(veces, [veces[0], veces[0]]);
  assert.deepEqual(chat.errores, []);
});

test('lo que se propone para la ficha se contesta también en el panel, y las dos tarjetas quedan igual', async () => {
  const propuesta = {
    tipo: 'ficha',
    evidencia: 'Actas',
    duda: 'Falta la de este año',
    ficha: { seccion: 1, operacion: 'agregar', texto: 'Las asambleas son en abril' },
  };
  await llegan(pregunta('Q7', propuesta));
  await chat.ver(
    `$('#lista-ficha .plegable-boton').ariaExpanded === 'true' || $('#lista-ficha .plegable-boton').click()`,
  );
  const enPanel = '#ficha-filas [data-id="Q7"]';
  assert.equal(
    await chat.ver(`$('${enPanel} .pregunta-texto').textContent`),
    propuesta.ficha.texto,
  );
  await chat.ver(
    `[...$('${enPanel}').querySelectorAll('button')].find(b => b.textContent === 'No').click()`,
  );
  await chat.ver(`$('${enPanel} textarea').value = 'Son en marzo'`);
  // La lista se pinta otra vez mientras escribe.
  await llegan(pregunta('Q7', { ...propuesta, evidencia: 'Actas y avisos' }));
  assert.equal(await chat.ver(`$('${enPanel} textarea').value`), 'Son en marzo');
  await chat.ver(
    `[...$('${enPanel}').querySelectorAll('button')].find(b => b.textContent === 'Mandar').click()`,
  );
  await chat.asienta();
  assert.equal(pedidos.at(-1)?.texto, 'Son en marzo');
  assert.deepEqual(
    await chat.ver(
      `$$('[data-id="Q7"].cerrada').map(una => una.querySelector('.pregunta-texto').textContent)`,
    ),
    [propuesta.ficha.texto, propuesta.ficha.texto],
  );
});

test('lo contestado para la ficha se va de su sección a la hora, aunque nada más cambie', async () => {
  const respuesta = { quien: 'Ana', t: new Date().toISOString(), eleccion: 'si', visible: 'Sí' };
  const ficha = { seccion: 1, operacion: 'agregar', texto: 'Las asambleas son en abril' };
  await llegan(pregunta('Q8', { tipo: 'ficha', estado: 'contestada', ficha, respuesta }));
  await chat.ver(
    `$('#lista-ficha .plegable-boton').ariaExpanded === 'true' || $('#lista-ficha .plegable-boton').click()`,
  );
  const seVe = () => chat.ver(`!!$('#ficha-filas [data-id="Q8"]')?.checkVisibility()`);
  const enMinutos = (minutos: number) =>
    chat.ver(`{ const { now } = Date;
      Date.now = () => now() + ${minutos * 60_000};
      avanzarVivos();
      Date.now = now; }`);
  await enMinutos(58);
  assert.equal(await seVe(), true);
  await enMinutos(61);
  assert.equal(await seVe(), false);
});

test('en el panel, por qué no se mandó una respuesta se lee sin buscarlo', async () => {
  const ficha = { seccion: 1, operacion: 'agregar', texto: 'Las asambleas son en abril' };
  await llegan(pregunta('Q71', { tipo: 'ficha', evidencia: 'Actas', ficha }));
  await chat.ver(
    `$('#lista-ficha .plegable-boton').ariaExpanded === 'true' || $('#lista-ficha .plegable-boton').click()`,
  );
  const enPanel = '#ficha-filas [data-id="Q71"]';
  const pica = (rotulo: string) =>
    chat.ver(`(b => (b.focus(), b.click()))(
      [...$('${enPanel}').querySelectorAll('button')].find(b => b.textContent === '${rotulo}'))`);
  await pica('No');
  await aLaOrilla(enPanel);
  await pica('Mandar');
  await chat.asienta();
  assert.ok(await seLeePorQue(enPanel));

  // Con su sección ya cerrada ahí nadie lo lee: se dice en el chat.
  let acabar = (_: Contestada) => {};
  responder = () => new Promise(listo => (acabar = listo));
  await chat.ver(`$('${enPanel} textarea').value = 'Son en marzo'`);
  await pica('Mandar');
  await chat.ver(`$('#lista-ficha .plegable-boton').click()`);
  await chat.hasta(`!$('${enPanel}').checkVisibility()`);
  acabar({ error: 'El disco está lleno.' });
  await chat.hasta(`$('#mensajes').textContent.includes('no se anotó. El disco está lleno.')`);
});

test('lo que se pidió quitar y no le llegó al asistente se le dice al volver, una sola vez', async () => {
  const porQuitar = { quien: 'Ana', t: new Date().toISOString(), razon: 'Ya no es así', vez: 'v9' };
  const entro = {
    id: 'Q8',
    ficha: { seccion: 5, operacion: 'agregar', texto: 'Dos estados' },
    quien: 'Ana',
    t: '2026-05-01',
    quitada: null,
    porQuitar,
  };
  const llega = () =>
    chat.ver(`llega(${JSON.stringify({ trabajo: '/casa/norte', entraron: [entro] })})`);
  quitadas.length = 0;
  // Si todavía no se puede, se intenta cuando llegue algo más.
  const { quitarDeLaFicha } = chat.contesta;
  chat.contesta.quitarDeLaFicha = () => ({ error: 'No contestó.' });
  await chat.ver('otraVez()');
  await chat.asienta();
  await llega();
  await chat.asienta();
  chat.contesta.quitarDeLaFicha = quitarDeLaFicha!;
  for (let vez = 0; vez < 2; vez++) {
    await llega();
    await chat.asienta();
  }
  assert.deepEqual(quitadas, ['Ya no es así']);
  assert.ok((await chat.ver<string[]>('juntas.pendientes()')).includes('quitar-Q8'));
});

test('si lo que se va a anotar cambia con la pregunta abierta, se cierra: se lee antes de aceptarlo', async () => {
  const seAnota = (...dicen: string[]) =>
    pregunta('Q73', {
      recomendacion: dicen.join('\n'),
      anota: { decide: 'contestar', leido: dicen.join() },
    });
  await llegan(seAnota('La carta: 3 de mayo.'));
  await picar('Q73', 'Así');
  assert.match(await dice('Q73', '.pregunta-quita'), /^¿Anotarlo\?.*La carta: 3 de mayo\./);
  await llegan(seAnota('La carta: 3 de mayo.', 'Lo auditó este despacho.'));
  assert.equal(await chat.ver(`$('[data-id="Q73"] .pregunta-quita')`), null);
  await picar('Q73', 'Así');
  assert.match(await dice('Q73', '.pregunta-quita'), /^¿Anotar estas 2 cosas\?/);
  await picar('Q73', 'Anotarlas');
  assert.equal(pedidos[0]!.leyo, 'La carta: 3 de mayo.,Lo auditó este despacho.');
});

test('lo que se acepta con un clic se lee entero y como está escrito', async () => {
  const dice = ESCONDEN.join('\n');
  const ficha = { seccion: 1, operacion: 'agregar', texto: dice };
  await llegan(
    pregunta('Q1', { recomendacion: dice, anota: { decide: 'contestar', leido: 'x' } }),
    pregunta('Q2', { tipo: 'ficha', ficha }),
    pregunta('Q3', { recomendacion: dice }),
    pregunta('Q4', { pregunta: dice }),
  );
  await picar('Q3', 'Así');
  await picar('Q1', 'Así');
  await chat.ver(`$('#lista-ficha .plegable-boton[aria-expanded="false"]')?.click()`);
  await chat.asienta();
  const donde = ['Q1', 'Q2', 'Q3', 'Q4'].map(id => `#mensajes [data-id="${id}"] .pregunta-cuerpo`);
  for (const uno of [
    ...donde,
    '#lista-ficha [data-id="Q2"]',
    '[data-id="Q3"] .pregunta-quita-texto',
    '.pregunta-cosas',
  ])
    assert.equal(seEsconde(await chat.ver(`$('${uno}')?.textContent ?? ''`)), 0, uno);
  assert.equal(await chat.ver(`$$('#mensajes .pregunta details').length`), 0);
});

test('si lo recomendado cambia con la pregunta abierta, ella dice lo nuevo, y sigue donde se abrió', async () => {
  const propuesta = (texto: string, evidencia = 'Actas') => ({
    tipo: 'ficha',
    evidencia,
    duda: '',
    ficha: { seccion: 1, operacion: 'agregar', texto },
  });
  await llegan(pregunta('Q1'), pregunta('Q12', propuesta('Son en abril')));
  await chat.ver(
    `$('#lista-ficha .plegable-boton').ariaExpanded === 'true' || $('#lista-ficha .plegable-boton').click()`,
  );
  const abierta = (donde: string) =>
    chat.ver<string>(`$('${donde} .pregunta-quita')?.textContent ?? ''`);
  await picar('Q1', 'Así');
  assert.match(await abierta('#mensajes'), /Los ingresos/);
  await llegan(pregunta('Q1', { recomendacion: 'La utilidad' }));
  await chat.asienta();
  assert.match(await abierta('#mensajes'), /La utilidad/);
  assert.doesNotMatch(await abierta('#mensajes'), /Los ingresos/);

  await chat.ver(`$('#mensajes [data-id="Q12"] .pregunta-botones button').click()`);
  await chat.asienta();
  await llegan(pregunta('Q12', propuesta('Son en abril', 'Actas y avisos')));
  await chat.asienta();
  assert.match(await abierta('#mensajes [data-id="Q12"]'), /Agregarlo a la ficha/);
  await llegan(pregunta('Q12', propuesta('Son en mayo')));
  await chat.asienta();
  assert.equal(await abierta('[data-id="Q12"]'), '');
});

test('lo que se abre en una tarjeta queda a la vista aunque el chat cambie de tamaño en ese momento', async () => {
  await llegan(
    pregunta('Q221', { evidencia: 'Nadie más revisa lo que él hace. '.repeat(60) }),
    ...['Q22', 'Q23', 'Q24', 'Q25'].map(id => pregunta(id)),
  );
  await chat.ver(`$('#mensajes').scrollTop = 1e6`);
  await chat.asienta();
  await chat.ver(`agrandarChat(true), en('Q221', 'Platicarlo').click()`);
  await chat.asienta();
  assert.equal(await chat.ver(`aLaVista($('[data-id="Q221"] .pregunta-caja'))`), true);
  await chat.ver(`en('Q221', 'Cancelar').click()`);
  // También mientras crece, en la orilla de abajo.
  await chat.ver(`$('#mensajes').scrollTop = 0, en('Q221', 'Platicarlo').click()`);
  await chat.asienta();
  await chat.ver(`escribir('Q221', 'Otra cifra, y por qué.\\n'.repeat(7))`);
  assert.equal(await chat.ver(`aLaVista(en('Q221', 'Mandar'))`), true);
  await chat.ver(`en('Q221', 'Cancelar').click()`);

  // La primera que espera, con el chat escondido.
  await chat.ver(`$('#mensajes').scrollTop = 1e6`);
  await chat.asienta();
  await chat.ver('mostrarChat(false)');
  await chat.asienta();
  await chat.ver('irALaPrimera()');
  await chat.asienta();
  assert.equal(await chat.ver(`aLaVista($('[data-id="Q221"] .pregunta-cabeza'))`), true);
  // Aunque no quepa, con qué se contesta también se ve.
  assert.equal(await chat.ver(`aLaVista(en('Q221', 'Platicarlo'))`), true);
});
