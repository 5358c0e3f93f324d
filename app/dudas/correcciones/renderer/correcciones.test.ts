import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { abrirTodo, type Prueba } from '../../../casa/renderer/de-prueba.ts';
import { puedeDecidir } from '../../../cimientos/nube/comun/decide.ts';
import { type QuienFirma, SIN_DESPACHO } from '../../../cimientos/nube/comun/derechos.ts';
import type { WhoAmI } from '../../../cimientos/nube/comun/registros.ts';
import type { CorrectionsView, PartnerListItem } from '../comun/panel.ts';

let pagina: Prueba;
const copiado: string[] = [];
before(async () => {
  pagina = await abrirTodo(
    {
      escribirPortapapeles: ({ texto }: { texto: string }) => {
        copiado.push(texto);
        return true;
      },
    },
    `import { recibirCambios } from './cimientos/panel/renderer/visor.ts';
     window.llega = recibirCambios;
     window.boton = (donde, texto) =>
       [...document.querySelectorAll(donde + ' button')].find(b => b.textContent === texto);`,
  );
});
after(() => pagina.cerrar());
const ver = <T>(guion: string) => pagina.ver<T>(guion);

const una = (id: string, mas: Partial<PartnerListItem> = {}): PartnerListItem => ({
  id,
  cabeza: `${id} · Corrección`,
  que: 'Bajarla',
  renglones: [['El aviso', 'Choca con la NIA 540 ¶13']],
  estado: 'espera_socio',
  estadoTexto: '',
  materialidad: 'menor',
  insistio: 'Luis',
  espera: true,
  esperaPrueba: false,
  deHechos: false,
  aviso: null,
  resuelve: null,
  diferencia: null,
  ...mas,
});
const DEL_ENCARGADO = { resuelve: { quien: 'encargado' as const, por_que: [] } };

const ROLES: Readonly<Record<string, string>> = { p1: 'socio', p2: 'encargado', p3: 'auxiliar' };

/** La ve esa persona; firma p1. */
async function llega(
  personaId: string,
  socio: PartnerListItem[],
  preguntas: object[] = [],
  firma: QuienFirma | null = { persona_id: 'p1', nombre: 'Julián' },
) {
  const rol = ROLES[personaId];
  const yo = { personaId, rol, nombre: 'Ana', sinNube: personaId === SIN_DESPACHO } as WhoAmI;
  const correcciones: CorrectionsView = {
    socio,
    socioMarkdown: socio.map(({ cabeza }) => `## ${cabeza}`).join('\n\n'),
    esperaSocio: socio.filter(({ espera }) => espera),
    avisos: [],
    total: 9,
    yo,
    firma,
    decide: puedeDecidir(yo, firma),
    esEncargado: rol === 'encargado',
  };
  const base = { trabajo: '/a', empresa: 'Añil', ejercicio: '2026', sinLeer: [] };
  await ver(`llega(${JSON.stringify({ ...base, correcciones, preguntas })})`);
  await pagina.asienta();
}

/** De cada renglón, su número y lo que dice a la derecha o su botón. */
const filas = () =>
  ver<string[]>(
    `[...$('#sostenido-filas').children].map(f => f.querySelector('.nombre-papel').textContent.split(' ')[0] +
       ': ' + [...f.querySelectorAll('.chip, button')].map(x => x.textContent).join(', '))`,
  );

test('cada quien ve qué espera; sólo quien decide lo puede platicar', async () => {
  await llega('p1', []);
  assert.equal(await ver(`$('#lista-sostenido').hidden && $('#aviso-socio').hidden`), true);
  const todas = [una('C1'), una('C2', DEL_ENCARGADO), una('C3', { esperaPrueba: true })];
  await llega('p1', todas);
  assert.match(await ver(`$('#aviso-socio').textContent`), /^Te esperan 2 decisiones como socio/);
  await ver(`boton('#aviso-socio', 'Decidir').click()`);
  await pagina.asienta();
  assert.deepEqual(await filas(), [
    'C1: Platicarlo',
    'C2: Platicarlo',
    'C3: Espera la prueba del cliente, Platicarlo',
  ]);
  const dice = await ver(`$('#sostenido-filas dd').textContent`);
  assert.equal(dice, 'Choca con la NIA 540, párrafo 13');
  await llega('p2', todas);
  assert.deepEqual(await filas(), [
    'C1: Espera al socio',
    'C2: Platicarlo',
    'C3: Espera la prueba del cliente',
  ]);
  // Lo de todos los días es suyo.
  assert.match(
    await ver(`$('#aviso-socio').textContent`),
    /^Te espera una decisión como encargado/,
  );
  const nota = () => ver<string>(`$('#sostenido-espera-nota').textContent`);
  assert.match(await nota(), /lo decida el socio que firma .* Lo de todos los días lo decides tú/);
  assert.equal(await ver(`boton('#aviso-socio', 'Decidir') !== undefined`), true);
  await llega('p2', [una('C2', DEL_ENCARGADO)]);
  assert.match(await nota(), /^Lo de todos los días lo decides tú/);
  // A quien no la decide se le dice quién, y no es el socio.
  await llega('p3', [una('C2', DEL_ENCARGADO)]);
  assert.match(await nota(), /lo decida el encargado/);
  assert.equal(
    await ver(`$('#sostenido-espera h3').textContent`),
    'Espera al encargado o al socio',
  );
  await llega('p3', [una('C1'), una('C2', DEL_ENCARGADO)]);
  assert.match(
    await ver(`$('#aviso-socio').textContent`),
    /^2 correcciones esperan al socio y al encargado/,
  );
  assert.match(
    await nota(),
    /lo decida el socio que firma .* lo decide el encargado o el socio\.$/,
  );
  // Mientras no se sepa quién la firma, tampoco la decide el encargado.
  await llega('p2', [una('C2', DEL_ENCARGADO)], [], null);
  assert.match(await ver(`$('#aviso-socio').textContent`), /^Una corrección espera al socio/);
  assert.deepEqual(await filas(), ['C2: Espera al socio']);
  await llega('p2', [una('C1')]);
  assert.match(await ver(`$('#aviso-socio').textContent`), /^Una corrección espera al socio/);
  assert.equal(await ver(`boton('#aviso-socio', 'Verlo') !== undefined`), true);
  // Lo que dice un renglón cambia aunque siga esperando.
  await llega('p2', [una('C1', { esperaPrueba: true })]);
  assert.deepEqual(await filas(), ['C1: Espera la prueba del cliente']);
  assert.equal(await ver(`$('#aviso-socio').hidden`), true);
  // Ni a quien la decide se le dice que lo espera a él.
  await llega('p1', [una('C1', { esperaPrueba: true })]);
  assert.equal(await ver(`$('#sostenido-espera h3').textContent`), 'Espera la prueba del cliente');
  assert.match(await nota(), /^Si llega y lo prueba, entra/);
});

test('quien trabaja por su cuenta la retira o trae su fundamento; sacar un papel, sólo lo retira', async () => {
  await llega(SIN_DESPACHO, [una('C1'), una('C2', { saca: true })]);
  assert.deepEqual(await filas(), ['C1: Retirarlo, Platicarlo', 'C2: Retirarlo']);
  assert.match(await ver(`$('#sostenido-filas').textContent`), /si lo retiras, el papel se queda/);
});

test('la lista del socio se copia entera, y el aviso por contestar no se mueve con otras noticias', async () => {
  const aviso = { tipo: 'cifra', texto: 'Dice otra cosa.', fuente: null, cita: null };
  const pregunta = {
    id: 'Q1',
    tipo: 'aviso',
    estado: 'abierta',
    aviso,
    que: 'Son 3',
    importa: [],
    correccion: 'C9',
    t: null,
    titulo: null,
    pregunta: null,
    recomendacion: null,
    ficha: null,
  };
  const lista = [una('C1', { espera: false }), una('C2', { espera: false })];
  await llega('p2', lista, [pregunta]);
  await ver(`boton('#sostenido-tarjetas', 'Platicarlo').focus()`);
  await llega('p2', [...lista, una('C3', { espera: false })], [pregunta]);
  assert.equal(await ver(`document.activeElement.textContent`), 'Platicarlo');
  await ver(`$('#sostenido-socio .sub-boton').click()`);
  await ver(`boton('#sostenido-socio', 'Copiar').click()`);
  await pagina.hasta(`$('#sostenido-mensaje').textContent === 'Copiado.'`);
  assert.match(copiado[0]!, /C1[\s\S]*C2[\s\S]*C3/);
  await llega('p2', lista, [{ ...pregunta, ejercicio: '2026' }]);
  assert.equal(await ver(`$('#sostenido-avisos').hidden`), false);
  // Lo del otro año se contesta al ver ese año.
  await llega('p2', lista, [{ ...pregunta, ejercicio: '2025' }]);
  assert.equal(await ver(`$('#sostenido-avisos').hidden`), true);
  // Lo que espera en una auditoría no se queda en la siguiente, aunque lo suyo no se pueda leer.
  await llega('p1', [una('C1')], [pregunta]);
  assert.equal(await ver(`$('#sostenido-espera').hidden`), false);
  await ver(`llega({ trabajo: '/a', correcciones: null })`);
  await pagina.asienta();
  assert.equal(await ver(`$('#sostenido-espera').hidden`), true);
});
