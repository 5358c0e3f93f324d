import assert from 'node:assert/strict';
import { after, before, beforeEach, test } from 'node:test';
import { abrirTodo, type Prueba } from '../../../../casa/renderer/de-prueba.ts';
import { paraLaLista } from '../../../../distancia/decisiones/comun/lista.ts';
import type { Decision } from '../../../../distancia/decisiones/comun/registros.ts';
import { ejemploCalidad, ejemploRevisor } from '../../comun/ejemplo.ts';
import { elegibles, SOCIOS_EJEMPLO } from '../../comun/elegibles.ts';
import { calidadParaVer } from '../../comun/ver.ts';

type Pedido = Record<string, unknown>;

let pagina: Prueba;
let socios: readonly { id: string; nombre: string }[];
let contesta: object;
let sinNube = false;
let decisiones: Decision[] = [];
const pedidos: [string, Pedido][] = [];
const responde = (que: string) => (d: Pedido) => {
  pedidos.push([que, d]);
  return contesta;
};
before(async () => {
  pagina = await abrirTodo(
    {
      calidadSocios: (excluye: object) =>
        sinNube ? { error: 'La nube no contesta.' } : { lista: elegibles(socios, excluye) },
      calidadRevisar: responde('revisar'),
      calidadPlaneacion: responde('planeacion'),
      calidadEquipo: responde('equipo'),
      calidadFamiliaridad: responde('familiaridad'),
      calidadJunta: responde('junta'),
      ponerSocioFirma: responde('firma'),
      decidirDistancia: responde('distancia'),
      misDecisiones: () => paraLaLista({ decisiones }, Date.now()),
    },
    `import { pintarVisor } from './cimientos/panel/renderer/visor.ts';
     import { refrescarDecisiones } from './distancia/decisiones/renderer/mias.ts';
     Object.assign(window, { pintarVisor, refrescarDecisiones });`,
  );
});
after(() => pagina.cerrar());
const ver = <T>(guion: string) => pagina.ver<T>(guion);

const PLANEACION = {
  politica: true,
  vigente: false,
  cambio: false,
  falta: [],
  aprobada: null,
  materialidad: { global: 1_250_000 },
  huella: 'plan-1',
};
const PUNTOS = [
  { clave: 'materialidad', titulo: 'La materialidad', estado: 'revisado' },
  { clave: 'marcha', titulo: 'La empresa en funcionamiento', huella: 'punto-marcha' },
  { clave: 'informe', titulo: 'El informe' },
];
const COPIA = {
  empresa: 'e'.repeat(32),
  compu: 'c'.repeat(32),
  quien: 'la compu de Ana',
  enLinea: true,
  junta: false,
  notas: [],
  indice: [],
  compus: [],
  decide: true,
  papel: 'socio',
  socio: true,
};

async function llega(personaId: string, mas: object = {}, registro: object = {}) {
  // «p7» hace papeles.
  const rol = personaId === 'p7' ? null : 'socio';
  const yo = { personaId, rol, nombre: 'Julián Ortega' };
  const suya = {
    ...ejemploCalidad('en_revision', PLANEACION),
    ...ejemploRevisor(2, 'falta', 8),
    puntos: PUNTOS,
  };
  await ver(
    `pintarVisor(${JSON.stringify({
      trabajo: '/a',
      empresa: 'Añil',
      ejercicio: '2026',
      sinLeer: [],
      corridas: [],
      calidad: calidadParaVer({ ...suya, ...mas }),
      correcciones: { socio: [], esperaSocio: [], avisos: [], total: 0, yo, firma: null },
      ...registro,
    })})`,
  );
  await ver(`{ const b = $('#lista-calidad .plegable-boton');
    if (b.ariaExpanded !== 'true') b.click(); } null`);
  await pagina.asienta();
}
const TARJETAS = '#calidad-filas';
const texto = () => ver<string>(`$('${TARJETAS}').textContent`);
/** Los de todas las tarjetas menos la de la revisión, sin repetir. */
const botones = () =>
  ver<
    string[]
  >(`[...new Set([...document.querySelectorAll('${TARJETAS} > :not(.calidad-revision) .bloque-botones button')]
    .filter(b => b.checkVisibility()).map(b => b.textContent))]`);
const picar = async (dice: string) => {
  await ver(`[...document.querySelectorAll('${TARJETAS} button')]
    .find(b => (b.ariaLabel || b.textContent) === ${JSON.stringify(dice)} && b.checkVisibility()).click()`);
  await pagina.asienta();
};
const escribir = (que: string, donde = '.porque-campo') =>
  ver(`{ const c = $(${JSON.stringify(donde)}); c.value = ${JSON.stringify(que)};
    c.dispatchEvent(new Event('input', { bubbles: true })); } null`);
const falla = () => ver<string>(`$('${TARJETAS} .es-error')?.textContent ?? ''`);
const cerrada = () => pagina.hasta(`!$('${TARJETAS} .pregunta-quita')`);

beforeEach(async () => {
  pedidos.length = 0;
  decisiones = [];
  socios = SOCIOS_EJEMPLO;
  contesta = { ok: true, mensaje: 'Quedó con tu nombre.' };
  await ver('pintarVisor(null)');
});

test('a cada quien, lo suyo; ya fechada nadie cambia nada', async () => {
  const ROTAR = 'Cambiar quién firma';
  const OTRO = 'Que la revise otro';
  const NO = 'No hace falta, porque…';
  const DEL_SOCIO = ['Aprobar la planeación', 'Confirmarlo'];
  const DEL_REVISOR = ['Lo revisé otra vez', 'Lo revisé'];
  const copia = { trabajo: '/copia', soloVer: COPIA };
  const casos: [string, string[], object?, object?][] = [
    ['p1', [ROTAR, OTRO, NO, 'Platicarlo', ...DEL_SOCIO, 'Anotar la junta']],
    ['titular', [ROTAR, OTRO, 'Platicarlo', ...DEL_REVISOR, 'Anotar la junta']],
    ['p7', [OTRO, 'Platicarlo', 'Anotar la junta']],
    ['p1', ['Platicarlo'], { fechado: '2027-03-28' }],
    ['p1', [OTRO, ...DEL_SOCIO], {}, copia],
    ['titular', DEL_REVISOR, {}, copia],
    ['p7', [], {}, copia],
  ];
  for (const [quien, ofrece, mas, registro] of casos) {
    await llega(quien, mas, registro);
    assert.deepEqual(await botones(), ofrece, `${quien} ${JSON.stringify(mas)}`);
  }
  assert.match(await texto(), /Para rotar: la compu de Ana cambia quién la firma/);
});

test('quien trabaja por su cuenta corrige su nombre, aunque lleve muchos años firmándola', async () => {
  const yo = { personaId: 'p00000000', rol: null, titular: true, sinNube: true };
  const correcciones = { socio: [], esperaSocio: [], avisos: [], total: 0, yo, firma: null };
  const socio_firma = { persona_id: 'p00000000', nombre: 'Eva Luna' };
  await llega('p00000000', { socio_firma }, { correcciones });
  const suyos = await botones();
  assert.ok(suyos.includes('Corregir tu nombre'));
  // No tiene a quién pasársela; la puede revisar alguien de fuera.
  assert.deepEqual(suyos.slice(0, 3), [
    'Que la revise otro',
    'No hace falta, porque…',
    'Platicarlo',
  ]);
  await picar('No hace falta, porque…');
  assert.doesNotMatch(await texto(), /el despacho la ven/);
  await picar('Cancelar');
});

test('lo que se aprueba es lo que se leyó', async () => {
  await llega('p1');
  await picar('Aprobar la planeación');
  await escribir('Revisé los riesgos');
  await llega('p1', { planeacion: { ...PLANEACION, huella: 'plan-2' } });
  await picar('Aprobar la planeación');
  assert.match(await falla(), /^Cambió mientras decidías/);
  assert.equal(pedidos.length, 0);
  await picar('Cancelar');
  await picar('Aprobar la planeación');
  await escribir('Revisé los riesgos');
  await picar('Aprobar la planeación');
  await cerrada();
  const [que, { razon, vio, trabajo }] = pedidos[0]!;
  assert.deepEqual(
    [que, razon, vio, trabajo],
    ['planeacion', 'Revisé los riesgos', 'plan-2', '/a'],
  );
});

test('el año desde el que firma no pasa del de la auditoría, y ése no se manda', async () => {
  await llega('p1', { familiaridad: null });
  const confirmar = async () => {
    await escribir('Ana la lleva desde hace años');
    await picar('Confirmarlo');
    await cerrada();
    return pedidos.at(-1)![1].desde;
  };
  await picar('Confirmarlo');
  assert.equal(await ver(`$('${TARJETAS} [aria-label="Un año después"]').disabled`), true);
  assert.equal(await confirmar(), null);
  // Ya confirmada no se ofrece otra vez hasta que el panel la lee.
  await llega('p1', { familiaridad: null, puntos: [] });
  await picar('Confirmarlo');
  for (let i = 0; i < 3; i++) await picar('Un año antes');
  await picar('Un año después');
  // El que escogió sigue ahí si la cancela para ver algo.
  await picar('Cancelar');
  await picar('Confirmarlo');
  assert.equal(await confirmar(), 2024);
});

test('un punto se marca sin nota, y lo dice en su renglón', async () => {
  await llega('titular');
  await picar('Lo revisé');
  await picar('Marcarlo como revisado');
  await cerrada();
  const [, { punto, nota, vio }] = pedidos[0]!;
  assert.deepEqual([punto, nota, vio], ['marcha', '', 'punto-marcha']);
  assert.match(
    await ver(`[...document.querySelectorAll('${TARJETAS} .fila-lista .fila-lista')]
      .find(f => f.textContent.startsWith('La empresa en funcionamiento')).textContent`),
    /Quedó con tu nombre\./,
  );
});

test('desde una copia, el punto que ya se mandó no se ofrece otra vez; los demás, sí', async () => {
  await llega('titular', {}, { trabajo: '/copia', soloVer: COPIA });
  const marcha = `[...document.querySelectorAll('${TARJETAS} .fila-lista .fila-lista')][1]`;
  assert.equal(await ver(`${marcha}.querySelector('button').textContent`), 'Lo revisé');
  const deAhora = { id: '1'.repeat(32), decidida: '2026-11-02', estado: 'por_aplicar' as const };
  decisiones = [
    {
      ...deAhora,
      tipo: 'calidad_revisar',
      objeto: { punto: 'marcha' },
      empresa: COPIA.empresa,
      compu: COPIA.compu,
      ejercicio: '2026',
    },
  ];
  contesta = { ok: true, id: '1', decidida: '2026-11-02', quien: 'x', en_linea: true };
  await picar('Lo revisé');
  await picar('Marcarlo como revisado');
  await cerrada();
  await pagina.hasta(`!${marcha}.querySelector('button')`);
  assert.deepEqual(pedidos[0]![1].objeto, { punto: 'marcha' });
  assert.match(await ver(`${marcha}.textContent`), /Mandado/);
  assert.ok((await botones()).includes('Lo revisé'));

  // Ya se aplicó en una compu, y la copia de las demás tarda en traerlo: tampoco se pide otra vez.
  decisiones = [{ ...decisiones[0]!, estado: 'aplicada' }];
  await ver('refrescarDecisiones(true)');
  await pagina.hasta(`!${marcha}.textContent.includes('por aplicar')`);
  assert.equal(await ver(`${marcha}.querySelector('button')`), null);

  // Con lo que terminó en camino ya no se marca ninguno.
  const termina = { estado: 'por_aplicar', tipo: 'calidad_terminar', objeto: {} } as const;
  decisiones = [{ ...decisiones[0]!, ...termina }];
  await ver('refrescarDecisiones(true)');
  await pagina.hasta(`!$('${TARJETAS}').textContent.includes('Lo revisé')`);
});

test('lo que se confirmó del equipo desde una copia y no quedó regresa entero a su caja', async () => {
  decisiones = [
    {
      id: '2'.repeat(32),
      decidida: '2026-11-02',
      estado: 'no_aplicada',
      tipo: 'calidad_equipo',
      objeto: { desde: '2013' },
      razon: 'Ana la lleva desde hace años',
      empresa: COPIA.empresa,
      compu: COPIA.compu,
      ejercicio: '2026',
    },
  ];
  await llega('p1', {}, { trabajo: '/copia', soloVer: COPIA });
  await ver('refrescarDecisiones(true)');
  await pagina.hasta(`$('${TARJETAS}').textContent.includes('no se aplicó')`);
  await picar('Confirmarlo');
  assert.equal(await ver(`$('.porque-campo').value`), 'Ana la lleva desde hace años');
  assert.equal(await ver(`$('.calidad-desde output').value`), '2013');
});

test('la minuta conserva sus renglones, y se puede cambiar', async () => {
  await llega('p7', ejemploRevisor(0, 'falta', 1, 'una'));
  await picar('Cambiar la minuta');
  assert.match(await ver(`$('.porque-campo').value`), /redondos\.\nLuis/);
  const QUIENES = '[aria-label="¿Quiénes estuvieron?"]';
  await escribir(' ab ', QUIENES);
  await picar('Guardar la minuta');
  assert.equal(await falla(), 'Escribe quiénes estuvieron. Con “ab” no alcanza.');
  await escribir('Ana y Luis', QUIENES);
  await escribir('Nada raro.');
  await picar('Guardar la minuta');
  assert.match(await falla(), /^Escribe en unas líneas lo que salió\. Con “Nada raro\.” no/);
  await escribir('Nada raro.\n\nFalta ver diciembre.\n');
  // Lo que no se guardó sigue ahí al abrirla otra vez, también quiénes estuvieron.
  await picar('Cancelar');
  await picar('Cambiar la minuta');
  assert.equal(await ver(`$('${QUIENES}').value`), 'Ana y Luis');
  await picar('Guardar la minuta');
  await cerrada();
  const [, { minuta, asistieron, momento, quien }] = pedidos[0]!;
  assert.deepEqual(
    [minuta, asistieron, momento, quien],
    ['Nada raro.\n\nFalta ver diciembre.', 'Ana y Luis', 'riesgos', 'Julián Ortega'],
  );
  await picar('Cambiar la minuta');
  assert.notEqual(await ver(`$('${QUIENES}').value`), 'Ana y Luis');
  await picar('Cancelar');
});

test('si dos escriben la misma minuta, la que se guardó primero no se pierde', async () => {
  await llega('p7', ejemploRevisor(0, 'falta', 1));
  await picar('Anotar la junta');
  assert.equal(await ver('document.activeElement.ariaLabel'), '¿Quiénes estuvieron?');
  await escribir('Ana y Luis', '[aria-label="¿Quiénes estuvieron?"]');
  await escribir('Las ventas de diciembre no cuadran.');
  await llega('p7', ejemploRevisor(0, 'falta', 1, 'una'));
  await picar('Guardar la minuta');
  assert.match(await falla(), /^\S+ \S+ también la anotó mientras escribías/);
  // Si juntas ya no caben, tampoco se corta.
  const juntas = await ver<string>(`$('.porque-campo').value`);
  await escribir(juntas.padEnd(3012, '.'));
  await picar('Guardar la minuta');
  assert.equal(await falla(), 'Aquí caben 3,000 letras: quítale 12.');
  await escribir(juntas);
  assert.equal(pedidos.length, 0);
  await picar('Guardar la minuta');
  await cerrada();
  assert.match(String(pedidos[0]![1].minuta), /^Las ventas .* no cuadran\.\n\n.*redondos\.\nLuis/);
});

test('rota quien firma: se escoge a otro socio, y si no se pudo ahí mismo lo dice', async () => {
  await llega('titular');
  // Los socios que la nube no dio salen solos cuando vuelve.
  sinNube = true;
  await ver(`{ const espera = setTimeout;
    window.setTimeout = (f, ms, ...con) => espera(f, Math.min(ms, 200), ...con);
    window.alRato = () => { window.setTimeout = espera; }; } null`);
  try {
    await picar('Cambiar quién firma');
    assert.match(await texto(), /La nube no contesta\./);
    sinNube = false;
    await pagina.hasta(`$('${TARJETAS}').textContent.includes('Elige al socio')`);
  } finally {
    sinNube = false;
    await ver('alRato()');
  }
  await picar('Tú');
  assert.match(await texto(), /¿La firmas tú: “Añil, 2026”\?/);
  contesta = { error: 'La nube no contesta.' };
  await picar('Ponerlo');
  assert.equal(await falla(), 'La nube no contesta.');
  contesta = { ok: true, socio: { persona_id: 'titular', nombre: 'Laura Medina' } };
  await picar('Ponerlo');
  await cerrada();
  assert.deepEqual(pedidos.at(-1), [
    'firma',
    {
      persona: 'titular',
      trabajo: '/a',
      razon:
        'Rota por la familiaridad: Julián Ortega llevaba 8 años firmándola (Código de Ética del IESBA, 540.3 A5).',
    },
  ]);
  assert.match(await texto(), /Listo: ahora la firmas tú\./);

  // Sin otro socio queda que la revise otro: la decisión se abre ya empezada.
  socios = SOCIOS_EJEMPLO.filter(({ id }) => id === 'p1');
  await llega('p1', ejemploCalidad('por_decidir'));
  await picar('Cambiar quién firma');
  await pagina.hasta(`$('${TARJETAS}').textContent.includes('No hay otro socio')`);
  await picar('Que la revise otro');
  assert.equal(
    await ver(`$('.calidad-revision [aria-checked="true"]').textContent`),
    'Lleva revisión',
  );
  assert.deepEqual((await botones()).slice(0, 1), ['Cambiar quién firma']);
});

test('si quien la firma se ausenta, la firma otro socio, con la razón de quien lo pone', async () => {
  const pocos = { familiaridad: { anos: 2, aviso: false, persona_id: 'p1' } };
  await llega('p7', pocos);
  assert.ok(!(await botones()).includes('Cambiar quién firma'), 'quien hace papeles no lo pone');
  await llega('p1', pocos, { trabajo: '/copia', soloVer: COPIA });
  assert.ok(!(await botones()).includes('Cambiar quién firma'), 'se pone en su compu');
  await llega('titular', pocos);
  await picar('Cambiar quién firma');
  await escribir('Julián está de licencia hasta abril');
  await picar('Ponerlo');
  assert.equal(await falla(), 'Elige quién la firma ahora.');
  assert.doesNotMatch(await ver(`$('.calidad-revisores').textContent`), /Julián/);
  await picar('Ramón Quiroga');
  contesta = { ok: true, socio: { persona_id: 'p2', nombre: 'Ramón Quiroga' } };
  await picar('Ponerlo');
  await cerrada();
  const razon = 'Julián está de licencia hasta abril';
  assert.deepEqual(pedidos.at(-1), ['firma', { persona: 'p2', trabajo: '/a', razon }]);
  assert.match(await texto(), /Listo: ahora la firma Ramón Quiroga\./);
});

test('el titular que no ha dicho cómo se llama también se puede escoger para firmarla', async () => {
  socios = [{ id: 'titular', nombre: '' }, ...SOCIOS_EJEMPLO.slice(1)];
  for (const anos of [2, 8]) {
    await llega('p1', { familiaridad: { anos, aviso: anos > 7, persona_id: 'p1' } });
    await picar('Cambiar quién firma');
    await picar('Quien administra la licencia');
    await picar('Cancelar');
  }
});
