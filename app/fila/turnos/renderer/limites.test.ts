import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { abrirTodo, type Prueba } from '../../../casa/renderer/de-prueba.ts';
import type { LimitsView } from '../comun/registros.ts';

const vista = (semana: number | null, cinco: number | null, mas: Partial<LimitsView> = {}) => ({
  cuando: 0,
  semana: semana === null ? null : { pct: semana, renueva: 'el 7 de octubre a las 6 p. m.' },
  cinco: cinco === null ? null : { pct: cinco, renueva: 'el 2 de octubre a las 4 p. m.' },
  sinCinco: false,
  sinDato: semana === null && cinco === null,
  hace: null,
  ritmo: 'Tus 5 horas se renuevan hoy a las 4 p. m.',
  ...mas,
});

let pagina: Prueba;
before(async () => {
  pagina = await abrirTodo(
    { limites: () => vista(81.5, 40) },
    `import { vecinos } from './cimientos/piezas/renderer/vecinos.ts'; window.queda = () => vecinos.quedaDelLimite();`,
  );
  await pagina.hasta(`seVe('#limites-lateral')`);
});
after(() => pagina.cerrar());

/** La página no deja que una cifra se separe de su «%». */
const ver = async (expresion: string): Promise<unknown> =>
  JSON.parse(JSON.stringify((await pagina.ver(expresion)) ?? null).replaceAll('\u00a0', ' '));
const pintar = (nueva: LimitsView | null) => pagina.ver(`pintarLimites(${JSON.stringify(nueva)})`);

test('la caja dice la ventana más gastada doblada, y abierta, las dos', async () => {
  const CAJA = `['#limites-resumen', '#limite-semana', '#limite-cinco', '#limite-ritmo', '#limite-renueva']
    .map(s => seVe(s) ? $(s).textContent : null)`;
  const COLORES = `[$('#limites-resumen').className, $('#limite-semana-barra').className, $('#limite-cinco-barra').className]`;
  assert.deepEqual(await ver(CAJA), ['82 % de la semana', null, null, null, null]);
  assert.deepEqual(await ver(COLORES), ['cuenta warn', 'aviso', '']);
  await pagina.pica('#limites-boton');
  const SIN = 'Sin dato reciente de tu cuenta: Varemo lo vuelve a preguntar solo.';
  const SEMANA = 'La semana se renueva el 7 de octubre a las 6 p. m.';
  const RITMO = 'Tus 5 horas se renuevan hoy a las 4 p. m.';
  const casos: [LimitsView, (string | null)[], string, string[]][] = [
    [vista(93, 93), ['93 %', '93 %', RITMO, SEMANA], '93 % de la semana', ['rojo', 'alto', 'alto']],
    [
      vista(null, 92.4, { hace: 'hace 2 horas' }),
      ['sin dato', '92 %', RITMO, 'Dato de hace 2 horas.'],
      '92 % de tus 5 horas',
      ['warn', '', 'aviso'],
    ],
    [vista(null, null), ['sin dato', 'sin dato', null, SIN], 'sin dato reciente', ['', '', '']],
    [
      vista(31, null, { sinCinco: true, ritmo: null }),
      ['31 %', null, null, SEMANA],
      '31 % de la semana',
      ['', '', ''],
    ],
  ];
  for (const [nueva, textos, resumen, [tono, ...barras]] of casos) {
    await pintar(nueva);
    assert.deepEqual(await ver(CAJA), [null, ...textos]);
    assert.equal(await ver(`$('#limites-boton').ariaLabel`), `Tu límite de Claude: ${resumen}`);
    assert.deepEqual(await ver(COLORES), [`cuenta ${tono}`.trim(), ...barras]);
  }
  await pintar(null);
  assert.equal(await ver(`seVe('#limites-lateral')`), false);
});

test('el aviso de arriba sale sólo con mucho gastado y sin la barra lateral, y la regresa', async () => {
  const AVISO = `seVe('#aviso-limite') && [$('#aviso-limite').innerText.trim(), $('#aviso-limite').matches('.alto')]`;
  await pintar(vista(50, 93));
  assert.equal(await ver(AVISO), false);
  await ver(`mostrarLateral(false)`);
  assert.deepEqual(await ver(AVISO), ['Tu límite de Claude: 93 % de tus 5 horas', true]);
  await ver(`mostrar('guia')`);
  assert.equal(await ver(AVISO), false);
  await ver(`mostrar('asistente')`);
  await pintar(vista(79.4, null));
  assert.equal(await ver(AVISO), false);
  await pintar(vista(79.5, null));
  assert.deepEqual(await ver(AVISO), ['Tu límite de Claude: 80 % de la semana', false]);
  // Como con muchas auditorías.
  await ver(`$('#nueva-auditoria').style.marginTop = '900px'`);
  for (const ancho of [1280, 880]) {
    await pagina.ventana.ponerTamano({ ancho, alto: 700 });
    await pagina.hasta(`innerWidth === ${ancho}`);
    await ver(`mostrarLateral(false)`);
    await pagina.pica('#aviso-limite');
    assert.deepEqual(await ver(`['#lateral', '#aviso-limite'].map(seVe)`), [true, false]);
    // También lo que dice, que va al final de ella.
    await pagina.hasta(`$('#limites-boton').getBoundingClientRect().bottom <= innerHeight`);
    await ver(`$('#lateral').scrollTop = 0`);
  }
});

test('las preguntas saben cuánto queda antes de la reserva de la persona', async () => {
  await pintar(vista(50, 97));
  assert.deepEqual(await ver('queda()'), {
    semana: 40,
    cinco: 0,
    renuevaSemana: 'se renueva el 7 de octubre a las 6 p. m.',
    renuevaCinco: 'se renuevan el 2 de octubre a las 4 p. m.',
  });
  await pintar(vista(null, null));
  assert.equal(await ver('queda()'), null);
});

test('lo que se lee antes de preparar la auditoría sigue al límite, como su pregunta', async () => {
  const avance = { rubros: [], papeles: [] };
  const panel = { trabajo: '/a', sinLeer: [], ejercicio: '2026', avance, prepGasto: { pct: 15 } };
  await pintar(null);
  await pagina.ver(`pintarVisor(${JSON.stringify(panel)})`);
  for (const [va, queda] of [
    [31, 59],
    [52, 38],
  ] as const) {
    await pintar(vista(va, 5));
    assert.match(
      String(await ver(`$('#preparar-lleva').textContent`)),
      new RegExp(`puede usar ${queda} % más`),
    );
  }
  // Con una clave de API no hay semana de la que se lleve nada.
  const tablero = { papeles: [], porUso: true };
  await pagina.ver(`pintarVisor(${JSON.stringify({ ...panel, tablero })})`);
  assert.equal(
    await ver(`$('#preparar-lleva').textContent`),
    'Prepararla se paga por lo que se usa.',
  );
});
