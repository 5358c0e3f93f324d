import assert from 'node:assert/strict';
import { after, before, beforeEach, test } from 'node:test';
import { abrirTodo, auditoria, type Prueba } from '../../../casa/renderer/de-prueba.ts';
import type { AuditListEntry } from '../../../cimientos/nucleo/comun/registros.ts';
import { comoTrabajo } from '../../../cimientos/puente/comun/trabajo.ts';
import { ejemplo } from '../comun/ejemplo.ts';
import { hoja } from '../comun/hoja.ts';
import type { Semana, WeekAudit } from '../comun/registros.ts';

const YO = { personaId: 'p1', nombre: 'Julián Ortega' };
const cien = ejemplo(100, new Date(), YO);
const lahoja = (auditorias: readonly WeekAudit[]) => hoja(auditorias, YO);

let pagina: Prueba;
let contesta: () => Semana | Promise<Semana>;
let copiado = '';
let deAqui: AuditListEntry[] = [];
const pedidas: unknown[] = [];
const ver = <T>(guion: string) => pagina.ver<T>(guion);
const dice = async (selector: string) =>
  (await ver<string[]>(`textos('${selector}')`)).map(uno => uno.replaceAll('\u00a0', ' '));

before(async () => {
  pagina = await abrirTodo(
    {
      semana: (d: unknown) => {
        pedidas.push(d);
        return contesta();
      },
      vistas: () => ({ estado: 'ok', filas: [], sin: [] }),
      cerrarVista: () => true,
      abrirVista: () => null,
      auditorias: () => ({ actual: null, auditorias: deAqui }),
      escribirPortapapeles: ({ texto }: { texto: string }) => {
        copiado = texto;
        return true;
      },
    },
    `import { abrirDespacho, salirDelDespacho } from './distancia/copias/renderer/abrir.ts';
     import { revisarDiaDeLaSemana } from './agenda/semana/renderer/semana.ts';
     Object.assign(window, { abrirDespacho, salirDelDespacho, revisarDiaDeLaSemana });`,
  );
});
after(() => pagina.cerrar());
beforeEach(() => ver('salirDelDespacho()'));

async function entrar(como: Semana | (() => Promise<Semana>)) {
  contesta = typeof como === 'function' ? como : () => como;
  await ver('abrirDespacho({ forzar: true }).then(() => null)');
  await pagina.asienta();
}
const seVe = () => ver<boolean>(`seVe('#semana')`);
const noContesta = async () => {
  throw new Error('sin respuesta');
};

test('mientras llega lo dice; si falla la primera no queda media tarjeta, y después sigue la última', async () => {
  let falla = () => {};
  contesta = () =>
    new Promise((_, no) => {
      falla = () => no(new Error('sin respuesta'));
    });
  await ver('abrirDespacho().then(() => null)');
  await pagina.hasta(`$('#semana-nota').textContent.startsWith('Juntando')`);
  assert.equal(await seVe(), true);
  falla();
  await pagina.hasta(`$('#semana').hidden`);

  await entrar(lahoja(cien));
  await entrar(noContesta);
  assert.deepEqual(await dice('#semana-nota'), [lahoja(cien).resumen]);
  await entrar({ prendida: false });
  assert.equal(await seVe(), false);
  await entrar(lahoja(cien.slice(8, 10)));
  assert.match((await dice('#semana-nota'))[0]!, /no hay nada urgente/);
  assert.deepEqual(
    await ver(`['#semana-urgente', '#semana-secciones', '#semana-botones'].map(seVe)`),
    [false, false, false],
  );
});

test('lo que llega arriba no recorre la lista de quien ya lleva el ratón a una auditoría', async () => {
  let llega = (_: Semana) => {};
  contesta = () =>
    new Promise(listo => {
      llega = listo;
    });
  await entrar(contesta as () => Promise<Semana>);
  const donde = () => ver<number>(`Math.round($('#despacho-tabla').getBoundingClientRect().top)`);
  const antes = await donde();
  await ver('performance.now = () => 1000, 0');
  await pagina.ventana.mover(700, antes + 10);
  llega(lahoja(cien));
  await pagina.asienta();
  // Al asentarse se mueve una fracción, que puede cambiar el redondeo.
  assert.ok(Math.abs((await donde()) - antes) <= 1);
  await pagina.ventana.clic(700, antes + 10);
  await pagina.hasta(`$('#despacho-tabla').getBoundingClientRect().top > ${antes + 1}`);
  await ver('delete performance.now');
});

test('lo urgente va por auditoría, aunque dos se llamen igual; el correo se copia completo', async () => {
  const iguales = cien.map(una => ({ ...una, titulo: 'Otra auditoría del despacho, 2026' }));
  const suya = lahoja(iguales);
  await entrar(suya);
  const cuantas = new Set(suya.urgente.map(una => una.abrirClave)).size;
  assert.ok(cuantas > 5);
  assert.deepEqual(await dice('#semana-urgente .ver-mas'), [`Ver ${cuantas - 5} más`]);
  const abiertas = `textos('.semana-auditoria-fila .fila-cabeza[aria-expanded="true"]').length`;
  await ver(`$('.semana-auditoria-fila .fila-cabeza').click()`);
  assert.equal(await ver(abiertas), 1);
  await ver(`$('#semana-botones > button').click()`);
  await pagina.hasta(`$('#semana-botones').textContent === 'Copiado'`);
  assert.equal(copiado, suya.correo.cuerpo);
});

test('al abrir una que ya no está en esta compu lo dice, y sigue dicho hasta volver a entrar', async () => {
  const { trabajo } = auditoria('Alfa', '2026');
  const [primera] = cien;
  await entrar(lahoja([{ ...primera!, abrir: { trabajo } }]));
  deAqui = [];
  await ver(`$('.semana-auditoria-cabeza > .boton-vidrio').click()`);
  await pagina.hasta(`$('#semana-nota').textContent.includes('ya está al día')`);
  assert.deepEqual(pedidas.at(-1), { forzar: true });
  await entrar(lahoja(cien));
  assert.deepEqual(await dice('#semana-nota'), [lahoja(cien).resumen]);
});

test('de la que no se encuentra su carpeta lleva a donde se busca, y lo suyo sigue en la hoja', async () => {
  const [primera] = cien;
  const perdida = auditoria('Alfa', '2026', { existe: false, ejercicio: null, ejercicios: [] });
  await entrar(lahoja([{ ...primera!, abrir: { trabajo: comoTrabajo(perdida.trabajo, '2026') } }]));
  deAqui = [perdida];
  // Sin su botón: puede decir todavía lo que se copió antes.
  const lista = '#semana-urgente, #semana-secciones';
  const antes = await dice(lista);
  await ver(`$('.semana-auditoria-cabeza > .boton-vidrio').click()`);
  await pagina.hasta(`document.activeElement.id === 'perdida-buscar'`);
  assert.deepEqual(await dice(lista), antes);
});

test('con la compu prendida todo el fin de semana, el lunes pide la del lunes', async () => {
  await entrar(lahoja(cien));
  const antes = pedidas.length;
  assert.equal(await ver('revisarDiaDeLaSemana()'), false);
  assert.equal(await ver('revisarDiaDeLaSemana(new Date(Date.now() + 3 * 864e5))'), true);
  await pagina.asienta();
  assert.equal(pedidas.length, antes + 1);
});
