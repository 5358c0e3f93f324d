/*
 * Drives the SAT section and its sheet in a real page, with the bridge replaced by canned replies,
 * and checks what the user would read or be able to press. Each step is a script run inside the
 * page through `ver`, followed by a wait for the page to settle. The tests share one page and the
 * variables below, which the fake replies read at call time, so a test changes a reply by
 * assigning to them. Their order matters: the request log and `empieza` are not reset between
 * tests.
 */
import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { PANEL } from '../../../../photo/ejemplo_panel.ts';
import { SAT, SAT_69B } from '../../../../photo/ejemplo_sat.ts';
import { abrirTodo, type Prueba } from '../../../casa/renderer/de-prueba.ts';

let pagina: Prueba;
/**
 * Grows with each download request. The one check on it runs after the first request, so it
 * expects a single entry.
 */
const pedido: unknown[] = [];
/**
 * The audit the fake replies claim to be about. It has to match the one on view, or the page
 * discards the reply as belonging to another.
 */
let abierta: string = PANEL.trabajo;
let contesta = true;
let empieza = false;
/**
 * Replaced by the resolver of the latest 69-B check, so a test chooses when the reply arrives.
 * Calling it before a check has started does nothing.
 */
let revisada = (_: unknown) => {};
// The script puts on `window` the functions the tests call directly, standing in for events that
// the bridge would deliver. `boton` finds a button by its exact text and gives undefined when
// there is none.
before(async () => {
  pagina = await abrirTodo(
    {
      // Null stands for a failed answer: the page then still doesn't know whether anything was
      // downloaded.
      satEstado: () => (contesta ? { ...SAT.elegida, trabajo: abierta } : null),
      satBajar: (dicho: unknown) => {
        pedido.push(dicho);
        return empieza ? { ok: true } : { ok: false, error: 'Ya se está bajando.' };
      },
      satApartar: () => ({
        estado: { ...SAT.sin, trabajo: abierta },
        pendientes: 1,
        papeles: ['Ventas'],
      }),
      satLista69b: () => new Promise(listo => (revisada = listo)),
    },
    `import { dejarDespacho, pintarVisor } from './cimientos/panel/renderer/visor.ts';
     import { acabar, avanzar } from './fuentes/sat/renderer/estado.ts';
     import { acaboSinVerse } from './fuentes/sat/renderer/efirma.ts';
     Object.assign(window, { dejarDespacho, pintarVisor, acabar, avanzar, acaboSinVerse });
     window.boton = texto =>
       [...document.querySelectorAll('#sat-cuerpo button')].find(b => b.textContent === texto);`,
  );
});
after(() => pagina.cerrar());

const ver = <T>(guion: string) => pagina.ver<T>(guion);
/**
 * `abierta` is set first because painting the panel makes the page ask for the state at once, and
 * the reply is built from it.
 */
const abrir = async (trabajo: string) => {
  abierta = trabajo;
  await ver(`pintarVisor(${JSON.stringify({ ...PANEL, trabajo })})`);
  await pagina.asienta(800);
};
/**
 * Assigning `value` from a script fires no event, so `input` is sent by hand. The text goes
 * between single quotes in the script and can't contain one.
 */
const escribir = (texto: string) =>
  ver(`$('#sat-contrasena').value = '${texto}';
       $('#sat-contrasena').dispatchEvent(new Event('input'))`);

// Opens the same audit twice on purpose. The second time nothing is forgotten, since the audit
// hasn't changed, so the new question can come only from the first one having gone unanswered.
test('mientras no se sabe si ya se bajó no se ofrece bajarlo, y se vuelve a preguntar', async () => {
  contesta = false;
  await abrir('/cero');
  assert.equal(await ver(`seVe('#lista-sat')`), false);
  contesta = true;
  await abrir('/cero');
  assert.equal(await ver(`seVe('#lista-sat')`), true);
});

test('la contraseña de un cliente sale una vez y no espera a la e.firma de otro', async () => {
  await abrir('/uno');
  await ver(`$('#sat-abrir').click()`);
  await pagina.asienta(800);
  assert.equal(await ver(`boton('Bajar del SAT').title`), 'Falta su contraseña.');
  await escribir('girasoles');
  // Lo que se pinta otra vez no la borra.
  await ver(`avanzar({ trabajo: '/otra', evento: 'avance', rangos: 3, hechos: 1 })`);
  assert.equal(await ver(`$('#sat-contrasena').value`), 'girasoles');
  await ver(`boton('Bajar del SAT').click()`);
  await pagina.asienta();
  // Antes de bajar nada se confirma de qué empresa es la e.firma.
  assert.match(
    await ver(`$('#sat-cuerpo .pregunta-quita').textContent`),
    /La e.firma es de: Comercializadora Ejemplo · RFC CEJ140318AB1/,
  );
  await ver(`$('#sat-cuerpo .pregunta-quita .boton-acento').click()`);
  await pagina.asienta();
  const { rfc } = SAT.elegida.empresa!;
  // The request carries the RFC shown in the confirmation, along with the audit and the password
  // as typed.
  assert.deepEqual(pedido, [{ trabajo: '/uno', contrasena: 'girasoles', xml: false, rfc }]);
  // The password is gone although the download was refused: it is used for one attempt and has to
  // be typed again.
  assert.equal(await ver(`$('#sat-contrasena').value`), '');
  assert.equal(await ver(`$('#sat-cuerpo .es-error').textContent`), 'Ya se está bajando.');

  // Second round, now accepted, so that a download belongs to '/uno' when the panel moves to
  // '/dos'.
  await escribir('girasoles');
  empieza = true;
  await ver(`boton('Bajar del SAT').click()`);
  await pagina.asienta();
  await ver(`$('#sat-cuerpo .pregunta-quita .boton-acento').click()`);
  await pagina.asienta();
  await abrir('/dos');
  // Por qué se detuvo lo que empezó en otra, se dice en el chat.
  const fin = { ok: false, efirma: true, error: 'Esa contraseña no abre la llave.' };
  await ver(`acaboSinVerse(${JSON.stringify({ trabajo: '/uno', fin })})`);
  assert.match(
    await ver(`$('#mensajes .aviso').textContent`),
    /^En “.+: Lo que se bajaba del SAT se detuvo\. Esa contraseña no abre/,
  );
  await escribir('girasoles');
  // Typed in '/dos' and gone on reaching '/uno': changing audits empties the field.
  await abrir('/uno');
  assert.equal(await ver(`$('#sat-contrasena').value`), '');
  await escribir('girasoles');
  // Closing the sheet empties it too, with no change of audit.
  await ver(`$('#sat-cerrar').click()`);
  await pagina.asienta();
  assert.equal(await ver(`$('#sat-contrasena').value`), '');
});

test('lo que trajo la e.firma de otra empresa se quita, y se dice qué papel lo cita', async () => {
  await abrir('/uno');
  await ver(`$('#sat-abrir').click()`);
  await pagina.asienta(800);
  // `fin` has no `terminado`, so `acabar` leaves no message of its own and the one checked later
  // can come only from the removal.
  await ver(`acabar(${JSON.stringify({ ...SAT.listo, trabajo: '/uno', fin: { ok: true } })})`);
  await ver(`boton('No es de esta empresa: quitar lo bajado').click()`);
  await pagina.asienta();
  await ver(`$('#sat-cuerpo .pregunta-quita .peligro').click()`);
  await pagina.asienta(800);
  // The fake reply reports one pending item and one paper, which is why the sentence is in the
  // singular.
  assert.equal(
    await ver(`$('#sat-cuerpo .mensaje-campo').textContent`),
    'Se quitó lo que se había bajado. Con eso se retiró el pendiente que salía de ahí. El papel “Ventas” lo cita: revísalo.',
  );
  assert.equal(await ver(`$('#cuenta-sat').textContent`), 'Sin bajar');
  // The state that replaced the old one brings no RFC, so there is nothing left to offer for
  // removal.
  assert.equal(await ver(`boton('No es de esta empresa: quitar lo bajado') ?? null`), null);
});

test('lo que acaba de bajarse mientras se ve la copia de otra, al regresar ya está', async () => {
  await abrir('/uno');
  const soloVer = { empresa: 'e', compu: 'c', compus: [], notas: [], indice: [] };
  // Shows a read-only copy of another audit. The section is hidden meanwhile, but what is known of
  // '/uno' is kept.
  await ver(`pintarVisor(${JSON.stringify({ ...PANEL, trabajo: '/copia', soloVer })})`);
  const listo = { ...SAT.listo, trabajo: '/uno', fin: { ok: true } };
  // The download ends while the copy is on view, and leaving it must show that result without
  // asking again.
  await ver(`acabar(${JSON.stringify(listo)}), dejarDespacho()`);
  assert.notEqual(await ver(`$('#cuenta-sat').textContent`), 'Sin bajar');
});

test('con el legajo cerrado se lee lo que se halló, y ya no se baja, se compara ni se quita', async () => {
  await abrir('/uno');
  await ver(`$('#sat-abrir').click()`);
  const botones = () =>
    ver<string[]>(`textos('#sat-cuerpo :is(.boton-vidrio, .boton-acento, .liga)')`);
  // `trabajo` is spread last, so it replaces whatever audit the example carries.
  const llega = (como: object) => ver(`acabar(${JSON.stringify({ ...como, trabajo: '/uno' })})`);
  await llega({ ...SAT_69B.hallados, fin: { ok: true } });
  assert.ok((await botones()).includes('Comparar otra vez'));
  const fechas = { legajo: { cerrado: '30 de abril' } };
  // The same audit and year with a closing date: the state is kept and what changes is what may be
  // done with it.
  await ver(`pintarVisor(${JSON.stringify({ ...PANEL, trabajo: '/uno', fechas })})`);
  await pagina.asienta();
  assert.deepEqual(await botones(), []);
  assert.equal(await ver(`seVe('#lista-sat')`), true);
  // De la que se quedó a medias también se lee lo que se halló; si no se halló nada, no hay qué leer.
  const aMedias = { estado: { rangos: 3, hechos: 1, registros: 9 }, fin: { ok: true } };
  // `estado` is replaced whole, not merged, so this is a download with 1 of 3 parts received that
  // still has findings.
  await llega({ ...SAT_69B.hallados, ...aMedias });
  assert.match(await ver(`$('#sat-cuerpo').textContent`), /Llegaron 1 de 3 partes/);
  assert.equal(await ver(`seVe('#lista-sat')`), true);
  // Same partial progress but with nothing found. On a closed legajo there is then nothing to read
  // or to continue, and the section disappears.
  await llega({ ...SAT.noContesta, estado: { rangos: 3, hechos: 1, registros: 9 } });
  assert.equal(await ver(`seVe('#lista-sat')`), false);
  // Paints the audit without the closing date, so the shared page isn't left closed for the next
  // test.
  await ver(`pintarVisor(${JSON.stringify({ ...PANEL, trabajo: '/uno' })})`);
});

test('lo que llega tarde de una auditoría no se ve en otra', async () => {
  await abrir('/uno');
  await ver(`$('#sat-abrir').click()`);
  await pagina.asienta(800);
  await ver(
    `acabar(${JSON.stringify({ ...SAT_69B.hallados, trabajo: '/uno', fin: { ok: true } })})`,
  );
  // Leaves the check waiting: it ends with the button busy, and the reply comes when the test
  // calls `revisada`.
  const revisar = async () => {
    await ver(`boton('Revisar otra vez').click()`);
    await pagina.asienta();
    await ver(`$('.sat-69b-bloque .pregunta-quita .boton-acento').click()`);
    await pagina.asienta();
    assert.equal(await ver(`boton('Revisando…').ariaDisabled`), 'true');
  };
  await revisar();
  // First case: the audit is still open, so the failure is told in its block and the button can be
  // pressed again.
  revisada({ error: 'No se pudo guardar en esa carpeta.' });
  await pagina.asienta();
  assert.match(await ver(`$('.sat-69b-bloque').textContent`), /No se pudo guardar/);
  await revisar();
  await abrir('/dos');
  // Second case: the result for '/uno' arrives with '/dos' open. Had it been taken, '/dos' would
  // show findings and a 69-B block that aren't its own.
  revisada({ ...SAT_69B.hallados, trabajo: '/uno' });
  await pagina.asienta();
  assert.equal(await ver(`$('#cuenta-sat').textContent`), 'Sin bajar');
  assert.equal(await ver(`$('.sat-69b-bloque')`), null);
});
