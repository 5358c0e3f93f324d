/*
 * Drives the real chat and panel code in a test page, feeding it panel changes and checking what
 * it asks the assistant to grade. The tests share one page and run in order: sent messages and
 * noted runs pile up from one to the next, so each test must finish its turn and put back any
 * answer it replaced.
 */
import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import {
  ACABA,
  abrirChat,
  type ChatDePrueba,
  EMPIEZA,
  SESION_NUEVA,
} from '../../../asistente/chat/renderer/de-prueba.ts';
import { comoTrabajo } from '../../../cimientos/nucleo/principal/estado.ts';
import type { Papel } from '../../../cimientos/panel/comun/avance.ts';
import type { CambiosDelPanel } from '../../../cimientos/panel/comun/registro.ts';

const TRABAJO = '/casa/norte';
const anotadas: string[][] = [];
let entendido = 0;
let pagina: ChatDePrueba;
before(async () => {
  pagina = await abrirChat(
    {
      // `push` returns the new length, so this answers true. A withdrawn request is kept with 'no
      // salió' in front, which lets one list show both what was noted and what was taken back.
      anotarCalificar: ({ corridas, salieron }: { corridas: string[]; salieron: boolean }) =>
        anotadas.push(salieron ? corridas : ['no salió', ...corridas]) > 0,
      // Counts the click before failing, so the last test can tell a call that failed from one
      // that was never made.
      mientrasEntendido: () => {
        entendido++;
        throw new Error('No llegó.');
      },
    },
    `import { abrirAsistente } from './asistente/chat/renderer/platica/abrir.ts';
     import { recibirCambios } from './cimientos/panel/renderer/visor.ts';
     Object.assign(window, { abrirAsistente, llega: recibirCambios });`,
  );
  await pagina.asienta();
});
after(() => pagina.cerrar());

const papel = (nombre: string, estado = 'por_calificar') =>
  ({ rubro: '500', nombre, estado, corrida: `c-${nombre}` }) as Papel;

/**
 * `mas` is spread last and can replace any default, even the audit or its progress. Unless a call
 * says otherwise, no run is noted as requested.
 */
async function llega(papeles: readonly Papel[], mas: Partial<CambiosDelPanel> = {}) {
  const avance = { rubros: [], papeles, preparacion: { estado: 'lista' } };
  const suyo = { trabajo: TRABAJO, ejercicio: '2026', sinLeer: [], corridas: [], ejemplo: null };
  await pagina.ver(
    `llega(${JSON.stringify({ ...suyo, avance, calificarPedidas: [], mientras: null, ...mas })})`,
  );
  await pagina.asienta();
}
const CERRADO = {
  rubros: [],
  papeles: [papel('Caja')],
  legajo: { cerrado: '2026-03-01' },
} as never;
/**
 * Covers everything sent since the page opened, not just the current test; hence the later checks
 * filter by name.
 */
const pedidos = () => pagina.mandados.map(({ visible }) => visible);

test('lo que termina se pide calificar solo, una vez, sin tocar lo que la persona escribe', async () => {
  await llega([papel('Caja')], { trabajo: comoTrabajo('/otra') });
  await llega([papel('Caja')], { ejemplo: {} as never });
  await llega([papel('Caja')], { avance: CERRADO });
  assert.deepEqual(pedidos(), [], 'ni de otra auditoría, ni de la de ejemplo, ni ya cerrada');

  // The draft is typed before the paper arrives, so the check further down proves that the
  // automatic request leaves it alone.
  await llega([]);
  await pagina.ver(`$('#entrada-chat').value = 'Oye, '`);
  await llega([papel('Caja')]);
  assert.equal(
    await pagina.ver(`$('#te-espera-filas > [data-clave="calificar"]')`),
    null,
    'no espera a la persona',
  );
  // Caja arrives a second time, still ungraded and not in `calificarPedidas`, yet only one request
  // may exist: the one in progress has to be enough.
  await llega([papel('Caja'), papel('Bancos', 'elaborando')]);
  assert.deepEqual(pedidos(), ['Califica “Caja”, que ya terminó.']);
  assert.deepEqual(anotadas, [['c-Caja']]);
  assert.equal(
    await pagina.ver(`textos('.burbuja.tuya + .marca').at(-1)`),
    'Lo pidió Varemo solo, al terminar el papel',
  );
  assert.equal(await pagina.ver(`$('#entrada-chat').value`), 'Oye, ');

  // Se cortó: ya no está anotada, y se pide otra vez.
  await pagina.cuenta(EMPIEZA, ACABA);
  // Caja goes to 'calificando' with its run noted, then back to 'por_calificar' with none noted.
  // That is how a cut looks from the page, and it brings the total to two requests.
  await llega([papel('Caja', 'calificando')], { calificarPedidas: ['c-Caja'] });
  await llega([papel('Caja')]);
  assert.equal(pedidos().length, 2);
  await pagina.cuenta(EMPIEZA, ACABA);
});

test('lo que su asistente sigue atendiendo no se ofrece otra vez al volver de otra auditoría', async () => {
  await llega([papel('Nómina')]);
  const { auditoria, abrirSesion } = pagina.contesta;
  // Leaves for another audit with a fresh session, then returns to one that is resumed and still
  // busy.
  for (const [trabajo, sigue] of [
    ['/casa/sur', false],
    [TRABAJO, true],
  ] as const) {
    pagina.contesta.auditoria = () => ({ trabajo, alta: { empresa: trabajo } });
    pagina.contesta.abrirSesion = () => ({ ...SESION_NUEVA, retomada: sigue, ocupada: sigue });
    await llega(sigue ? [papel('Nómina')] : [], {
      trabajo: comoTrabajo(trabajo),
      calificarPedidas: ['c-Nómina'],
    });
    await pagina.ver('abrirAsistente()');
    await pagina.asienta();
  }
  Object.assign(pagina.contesta, { auditoria, abrirSesion });
  // Looks only for an enabled button, so a disabled one or none at all both pass.
  assert.equal(
    await pagina.ver(`$('[data-clave="calificar"] button:not(:disabled)')?.textContent ?? null`),
    null,
  );
  await pagina.cuenta(ACABA);
});

test('si el pedido no le llega al asistente, la persona lo puede pedir, y solo se le pide a la siguiente sesión', async () => {
  const { enviar } = pagina.contesta;
  pagina.contesta.enviar = () => ({ error: 'No hay espacio.' });
  await llega([papel('ISR')]);
  // The run first appears as noted and then is not, as happens when the failed request is
  // withdrawn. The page must not send it again by itself, so ISR stays at one message.
  await llega([papel('ISR'), papel('IVA', 'listo')], { calificarPedidas: ['c-ISR'] });
  await llega([papel('ISR'), papel('IVA', 'listo')]);
  pagina.contesta.enviar = enviar!;
  assert.equal(pedidos().filter(visible => visible!.includes('ISR')).length, 1);
  assert.deepEqual(anotadas.slice(-2), [['c-ISR'], ['no salió', 'c-ISR']]);
  const boton = `$('[data-clave="calificar"] button')`;
  assert.deepEqual(await pagina.ver(`[${boton}.textContent, ${boton}.disabled]`), [
    'Calificar',
    false,
  ]);
});

test('«Entendido» quita lo que pasó; si no llega, regresa', async () => {
  // The name carries tags on purpose: reading them back literally through `textContent` shows they
  // were painted as text, not as markup.
  const partes = [{ tono: 'ok', texto: '1 terminó y pasó su revisión', papeles: ['<b>IVA</b>'] }];
  await llega([], { mientras: { horas: 26, partes, gasto: null } as never });
  assert.equal(await pagina.ver(`$('#mientras-cuando').textContent`), 'Desde hace un día');
  assert.equal(await pagina.ver(`$('.mientras-papeles li').textContent`), '<b>IVA</b>');
  await pagina.ver(`$('#mientras-entendido').click()`);
  await pagina.asienta();
  // One call was made and it failed, so the card has to be visible again.
  assert.deepEqual([entendido, await pagina.ver(`seVe('#mientras')`)], [1, true]);
});
