/*
 * Drives the example's offer and its banner in a page whose bridge answers from fakes. The fakes
 * share one `app` object, which the tests also change by hand, so the second test needs the audit
 * that the first one leaves open. After a change of state the tests call `alDia()`, which asks for
 * the panel again and repaints it.
 */
import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { abrirTodo, auditoria } from '../../../casa/renderer/de-prueba.ts';
import { LETRERO } from '../comun/panel.ts';
import { TEXTOS, vistaBoton } from '../comun/textos.ts';

/** Una app con su ejemplo, o sin él; `falla` es lo que contesta la siguiente petición. */
const app = { existe: false, falla: '', pedido: [] as string[] };
const DE_EJEMPLO = {
  ...auditoria('Comercializadora Ejemplo', '2026'),
  ejemplo: true,
  prueba: true,
};
const { trabajo } = DE_EJEMPLO;
const panel = () =>
  app.existe
    ? { trabajo, empresa: 'Comercializadora Ejemplo', ejemplo: LETRERO, sinLeer: [] }
    : null;

/**
 * Each request is noted before the failure check, so a refused one also counts in `pedido`; a
 * refusal leaves `existe` as it was.
 */
const hacer = (que: string, existe: boolean) => () => {
  app.pedido.push(que);
  if (app.falla) return { error: app.falla };
  app.existe = existe;
  return { ok: true, trabajo };
};

const pagina = await abrirTodo(
  {
    // These are functions so that each call reads `app` at that moment, not as it was when the
    // page opened.
    auditorias: () => ({
      actual: app.existe ? trabajo : null,
      auditorias: app.existe ? [DE_EJEMPLO] : [],
    }),
    ejemplo: () => ({
      prendida: true,
      existe: app.existe,
      boton: vistaBoton(true, app.existe),
      textos: TEXTOS,
    }),
    abrirEjemplo: hacer('abrir', true),
    ejemploOtraVez: hacer('otra vez', true),
    quitarEjemplo: hacer('quitar', false),
    panel,
  },
  `import { agregar } from './asistente/chat/renderer/mensajes/burbujas.ts';
   import { pintarVisor } from './cimientos/panel/renderer/visor.ts';
   window.platicar = () => {
     for (let i = 0; i < 9; i++) agregar('suya', 'Antes '.repeat(40));
     $('#mensajes').scrollTop = 0;
   };
   window.alDia = async () => pintarVisor(await varemo.panel());
   window.picar = (donde, texto) =>
     [...$(donde).querySelectorAll('button')]
       .find(b => b.checkVisibility() && b.textContent === texto).click();`,
);
const { ver, hasta } = pagina;
after(() => pagina.cerrar());

test('sin auditorías se ofrece, pregunta antes de armarla y si no se puede dice por qué', async () => {
  await hasta(`seVe('[data-ejemplo=vacio]')`);
  await ver(`picar('#visor-vacio', '${TEXTOS.boton}')`);
  assert.deepEqual(app.pedido, [], 'todavía no arma nada');
  app.falla = 'No cupo en el disco.';
  await ver(`picar('#visor-vacio .pregunta-quita', '${TEXTOS.abrir}')`);
  await hasta(`$('#visor-vacio .pregunta-quita').textContent.includes('No cupo en el disco.')`);
  // The refused attempt leaves the question open, so the same button is pressed again without
  // going back to the offer.
  app.falla = '';
  await ver(`picar('#visor-vacio .pregunta-quita', '${TEXTOS.abrir}')`);
  await hasta(`!$('.pregunta-quita')`);
  await ver('alDia()');
  await hasta(`seVe('#letrero-ejemplo') && !seVe('#visor-vacio')`);
});

test('su letrero se queda mientras vuelve a empezar y se va con ella', async () => {
  await ver(`picar('#letrero-ejemplo', '${TEXTOS.otraVez}')`);
  // Su carpeta se está rehaciendo: no hay ninguna abierta.
  app.existe = false;
  // The panel now answers null; only the open question keeps the banner in sight.
  await ver('alDia()');
  assert.ok(await ver(`seVe('#letrero-ejemplo .pregunta-quita')`));
  await ver(`picar('#letrero-ejemplo .pregunta-quita', '${TEXTOS.otraVez}')`);
  await hasta(`!$('.pregunta-quita')`);
  await ver('alDia()');
  assert.ok(await ver(`seVe('#letrero-ejemplo')`));

  // Nine long messages scrolled to the top bring out `#ir-abajo`; its going away at the end shows
  // that the chat started over.
  await ver('platicar()');
  await hasta(`seVe('#ir-abajo')`);
  await ver(`picar('#letrero-ejemplo', '${TEXTOS.quitar}')`);
  app.existe = false;
  await ver('alDia()');
  await ver(`picar('#letrero-ejemplo .pregunta-quita', '${TEXTOS.quitar}')`);
  await hasta(`!seVe('#letrero-ejemplo') && seVe('[data-ejemplo=vacio]')`);
  await hasta(`!seVe('#ir-abajo')`);
  // Two 'abrir': the one refused for lack of disk and the one that worked.
  assert.deepEqual(app.pedido, ['abrir', 'abrir', 'otra vez', 'quitar']);
});
