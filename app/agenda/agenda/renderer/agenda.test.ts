import assert from 'node:assert/strict';
import { after, before, beforeEach, test } from 'node:test';
import { abrirTodo, auditoria, type Prueba } from '../../../casa/renderer/de-prueba.ts';
import type { AuditListEntry } from '../../../cimientos/nucleo/comun/registros.ts';
import { iso } from '../../../cimientos/texto/comun/fecha.ts';
import { armar } from '../comun/hoja.ts';
import type { PedirAgenda } from '../comun/puente.ts';
import type { AgendaApagada, AgendaAudit, AgendaSheet } from '../comun/registros.ts';

const en = (dias: number) => {
  const hoy = new Date();
  return iso(new Date(hoy.getFullYear(), hoy.getMonth(), hoy.getDate() + dias, 12));
};
const una = (empresa: string, lleva: string | null, dias: number[]): AgendaAudit => ({
  clave: empresa,
  titulo: `${empresa}, 2026`,
  empresa,
  ejercicio: '2026',
  cerrado: false,
  fechas: dias.map((n, i) => ({ c: ['informe', 'dictamen', 'legajo'][i]!, f: en(n) })),
  avance: { tono: '', texto: '10 % terminado' },
  espera: [],
  vieja: null,
  local: !lleva,
  lleva,
  abrir: lleva
    ? { empresa, ejercicio: '2026', compu: 'c1' }
    : { trabajo: auditoria(empresa, '2026').trabajo },
});
const TODAS = [una('Mía', null, [0]), una('De Ana', 'Ana', [-3, 1]), una('De Luis', 'Luis', [2])];

let pagina: Prueba;
let contesta: (d: PedirAgenda) => unknown;
let ics: () => object;
let deAqui: AuditListEntry[] = [];
const pedidas: PedirAgenda[] = [];
const abiertas: unknown[] = [];
const ver = <T>(guion: string) => pagina.ver<T>(guion);
const textos = async (selector: string) =>
  (await ver<string[]>(`textos('${selector}')`)).map(uno => uno.replaceAll('\u00a0', ' '));
const siempre =
  (todas: AgendaAudit[]) =>
  ({ quien }: PedirAgenda) =>
    armar(todas, new Date(), { quien });

before(async () => {
  pagina = await abrirTodo(
    {
      agenda: (d: PedirAgenda) => {
        pedidas.push(d);
        return contesta(d);
      },
      agendaIcs: () => ics(),
      vistas: () => ({ estado: 'ok', filas: [], sin: [] }),
      cerrarVista: () => true,
      abrirVista: (d: unknown) => void abiertas.push(d),
      auditorias: () => ({ actual: null, auditorias: deAqui }),
    },
    `import { abrirDespacho, salirDelDespacho } from './distancia/copias/renderer/abrir.ts';
     import { revisarDiaDeLaAgenda } from './agenda/agenda/renderer/agenda.ts';
     Object.assign(window, { abrirDespacho, salirDelDespacho, revisarDiaDeLaAgenda });
     window.picar = texto => [...document.querySelectorAll('#despacho-agenda button')]
       .find(b => b.textContent === texto).click();`,
  );
});
after(() => pagina.cerrar());
beforeEach(async () => {
  await ver('salirDelDespacho()');
  pedidas.length = 0;
});

async function entrar(hoja: AgendaSheet | AgendaApagada | null, todas = TODAS) {
  contesta = hoja ? () => hoja : siempre(todas);
  await ver('abrirDespacho({ forzar: true }).then(() => null)');
  await pagina.asienta();
}

test('apagada o sin auditorías no sale; si no, su título ya dice lo que urge', async () => {
  for (const nada of [{ prendida: false } as const, armar([])]) {
    await entrar(nada);
    assert.equal(await ver(`seVe('#despacho-agenda')`), false);
  }
  await entrar(null);
  assert.deepEqual(await textos('#agenda-resumen > .cuenta'), ['1 vencida', '3 esta semana']);
  assert.deepEqual(await textos('.agenda-grupo .fila-cabeza .cuenta'), ['1', '3']);
  assert.match(
    await ver(`$('#despacho-agenda .plegable-boton').ariaLabel`),
    /^Agenda de auditorías: 1 vencida y 3 esta semana$/,
  );
  await entrar(armar([{ clave: 'x', error: 'dañada', local: true }]));
  assert.deepEqual(await textos('#agenda-resumen > .cuenta'), ['1 no se pudo leer']);
  assert.equal(await ver(`$('#agenda-botones').hidden`), true);
});

test('de dos filtros seguidos vale el último, y al volver a entrar son otra vez de todos', async () => {
  await entrar(null);
  const llegan: (() => void)[] = [];
  contesta = d => new Promise(listo => llegan.push(() => listo(siempre(TODAS)(d))));
  await ver(`picar('Las de Ana'); picar('Las de Luis')`);
  await pagina.hasta(`$('#agenda-filtro [aria-checked="true"]').textContent === 'Las de Luis'`);
  assert.deepEqual(await textos('#agenda-resumen > .cuenta'), ['1 vencida', '3 esta semana']);
  while (llegan.length < 2) await pagina.asienta();
  llegan[1]!();
  llegan[0]!();
  await pagina.hasta(`$('#agenda-resumen').textContent.startsWith('Las de Luis')`);
  await pagina.asienta();
  assert.deepEqual(await textos('#agenda-resumen > .cuenta'), ['Las de Luis', '1 esta semana']);
  assert.deepEqual(pedidas.at(-1), { forzar: false, quien: 'p:Luis', soloFiltro: true });

  await entrar(null);
  assert.deepEqual(pedidas.at(-1), { forzar: true, quien: null, soloFiltro: false });
  assert.deepEqual(await textos('#agenda-filtro [aria-checked="true"]'), ['Todas']);
});

test('escoger de quién mientras llegan las fechas de hoy no deja a la vista las de antes', async () => {
  await entrar(null);
  let llegan = () => {};
  const nuevas = [una('De Ana', 'Ana', [30]), una('De Luis', 'Luis', [2])];
  contesta = d =>
    d.soloFiltro
      ? siempre(TODAS)(d)
      : new Promise(listo => {
          llegan = () => {
            contesta = siempre(nuevas);
            listo(contesta(d));
          };
        });
  await ver('void abrirDespacho({ forzar: true })');
  await ver(`picar('Las de Ana')`);
  await pagina.hasta(`$('#agenda-resumen').textContent.includes('1 vencida')`);
  llegan();
  await pagina.hasta(`!$('#agenda-resumen').textContent.includes('1 vencida')`);
  assert.deepEqual(await textos('#agenda-filtro [aria-checked="true"]'), ['Las de Ana']);
});

test('lo que dice al guardar el archivo se queda hasta que se piden otras fechas', async () => {
  await entrar(null);
  const dice = async () => (await textos('#agenda-ics-mensaje'))[0]!;
  assert.match(await dice(), /^Un archivo con estas 4 fechas/);
  ics = () => ({ cancelado: true });
  await ver(`picar('Agregar a tu calendario')`);
  await pagina.asienta();
  assert.match(await dice(), /^Un archivo/);
  ics = () => ({ error: 'No se pudo guardar ahí: elige otra carpeta.' });
  await ver(`picar('Agregar a tu calendario')`);
  await pagina.hasta(`$('#agenda-ics-mensaje').textContent.startsWith('No se pudo')`);
  ics = () => ({ ok: true, eventos: 4 });
  await ver(`picar('Agregar a tu calendario')`);
  await pagina.hasta(`$('#agenda-ics-mensaje').textContent.startsWith('Listo: 4')`);
  await ver(`picar('Las de Ana')`);
  await pagina.hasta(`$('#agenda-ics-mensaje').textContent.includes('estas 2 fechas')`);
});

test('«Abrir» llega a la copia; de una que ya no está en esta compu lo dice, y la agenda se pone al día', async () => {
  await entrar(null);
  const abrir = (clave: string) => ver(`$('.agenda-fila[data-clave="${clave}"] button').click()`);
  deAqui = [];
  await abrir('Mía|informe');
  await pagina.hasta(`$('#agenda-nota').textContent.includes('ya está al día')`);
  assert.equal(pedidas.at(-1)?.forzar, true);
  await abrir('De Ana|informe');
  while (abiertas.length === 0) await pagina.asienta();
  assert.deepEqual(abiertas, [{ empresa: 'De Ana', ejercicio: '2026', compu: 'c1' }]);
  await entrar(null);
  assert.equal(await ver(`$('#agenda-nota').hidden`), true);
});

test('pasada la medianoche pide la del nuevo día', async () => {
  await entrar(null);
  const antes = pedidas.length;
  assert.equal(await ver('revisarDiaDeLaAgenda()'), false);
  assert.equal(await ver('revisarDiaDeLaAgenda(new Date(Date.now() + 864e5))'), true);
  await pagina.asienta();
  assert.equal(pedidas.length, antes + 1);
});
