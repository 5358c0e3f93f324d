/*
 * Drives the routine box, its notices and its runs on one real page opened by `abrirTodo`, with
 * the bridge answered by the handlers below. `hayLugar`, `llega` and `leToca` choose how those
 * handlers answer, while `guardada` and `corridas` keep what the page sent. The page and these
 * variables are shared and not reset, so the tests depend on their order: the schedule saved in
 * the first is the one paused and resumed in the second, and the third starts with the run the
 * second left.
 */
import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { abrirTodo, type Prueba } from '../../../casa/renderer/de-prueba.ts';
import { type Horario, normalizar, paraPantalla } from '../comun/horario.ts';

let pagina: Prueba;
/**
 * The bridge's own copy of the schedule. The first test checks it besides the painted text, to
 * know that the choice was sent and not just shown.
 */
let guardada = normalizar(null);
/**
 * Gains one entry for each `rutinaCorrio` and is not emptied between tests, so later checks
 * compare lengths.
 */
const corridas: unknown[] = [];
/**
 * While false, `enviar` answers with an error object, which must not count as a run.
 */
let llega = false;
let leToca = true;
let hayLugar = true;
before(async () => {
  pagina = await abrirTodo(
    {
      rutina: () => paraPantalla(guardada),
      // It throws before touching `guardada`, so a failed save keeps the earlier schedule.
      guardarRutina(horario: Horario) {
        if (!hayLugar) throw new Error('sin espacio');
        guardada = normalizar(horario);
        return paraPantalla(guardada);
      },
      apartarRutina: () => leToca,
      // `push` returns the new length, so this records the run and answers true in one expression.
      rutinaCorrio: (como: unknown) => corridas.push(como) > 0,
      // The pause goes out in the answer but is not kept in `guardada`; after this, the page alone
      // remembers it.
      responderRutina: (decision: string) => ({
        ...paraPantalla(guardada),
        pausada: decision === 'pausar',
      }),
      auditoria: () => ({ trabajo: '/a', alta: {} }),
      abrirSesion: () => ({
        ok: true,
        retomada: false,
        chat: [],
        preguntas: [],
        ocupada: false,
        aparte: 0,
        plan: { tareas: [], creando: [] },
        esperando: [],
        detenidos: [],
        eventos: [],
      }),
      loEscrito: () => null,
      guardarEscrito: () => true,
      enviar: () => llega || { error: 'No llegó.' },
    },
    `import { pintarSinAcceso } from './despacho/cuenta/renderer/acceso.ts'; window.pintarSinAcceso = pintarSinAcceso;`,
  );
});
after(() => pagina.cerrar());

/**
 * `mas` is spread last and replaces whole top-level keys: whoever passes `avance` must bring its
 * own `preparacion`, or the routine button is hidden.
 */
const panel = (mas = {}) =>
  pagina.ver(
    `pintarVisor(${JSON.stringify({ trabajo: '/a', sinLeer: [], ejercicio: '2026', avance: { rubros: [], papeles: [], preparacion: { estado: 'lista' } }, ...mas })})`,
  );

test('se escoge cuándo corre; sola se pregunta antes, y sin días no se puede', async () => {
  const { ver, pica, hasta } = pagina;
  // An empty object is still truthy, which is enough to mark the example and hide the button.
  await panel({ ejemplo: {} });
  assert.equal(await ver(`seVe('#rutina-boton')`), false);
  await panel();
  await pica('#rutina-boton');
  await pica('#rutina-modo [data-valor="sola"]');
  // The question is left open on purpose, to see that closing and reopening the box takes it away.
  await pica('#rutina-listo');
  // Al cerrar la caja y volver a abrirla se escoge desde lo guardado.
  await pica('#rutina-boton');
  await pica('#rutina-boton');
  assert.equal(await ver(`$('#rutina-panel .pregunta-quita')`), null);
  // Reopening dropped the unsaved choice. The hours and days respond only with `sola` chosen,
  // because otherwise their fieldset is disabled.
  await pica('#rutina-modo [data-valor="sola"]');
  // Picado dos veces seguidas, cuenta las dos.
  await pica('#rutina-antes', { veces: 2 });
  // Lo que se pregunta es siempre lo que se ve escogido.
  await pica('#rutina-listo');
  // Changing a day goes through `escoger`, which closes the open question before repainting.
  await pica('#rutina-dias [data-dia="1"]');
  assert.equal(await ver(`$('#rutina-panel .pregunta-quita')`), null);
  // Monday is already off, so removing these four leaves the list empty and turns off the ready
  // button.
  for (const dia of [2, 3, 4, 5]) await pica(`#rutina-dias [data-dia="${dia}"]`);
  assert.equal(await ver(`$('#rutina-listo').ariaDisabled`), 'true');
  await pica('#rutina-dias [data-dia="6"]');
  await pica('#rutina-listo');
  // Two half-hour steps back took 8:00 to 7:00, and day 6 is the one left. `\s` also accepts the
  // non-breaking spaces inside the hour.
  assert.match(
    String(await ver(`$('.pregunta-quita-texto').textContent`)),
    /corre sola a las 7:00\sa\.\sm\., los sábados, con la compu/,
  );
  await pica('.pregunta-quita button:last-child');
  await hasta(`$('#rutina-resumen').textContent.startsWith('Sáb, 7:00')`);
  assert.deepEqual([guardada.dias, await ver(`seVe('#rutina-panel')`)], [[6], false]);

  // Choosing by hand saves without asking, so the rejection reaches the message directly. The box
  // stays open, since `guardar` closes it only after a good answer, and has to be cancelled.
  // Saving keeps failing until the end of the next test.
  hayLugar = false;
  await pica('#rutina-boton');
  await pica('#rutina-modo [data-valor="mano"]');
  await pica('#rutina-listo');
  await hasta(`$('#rutina-mensaje').textContent.startsWith('No se pudo guardar')`);
  await pica('#rutina-cancelar');
});

test('la revisión sale sola, y sólo cuenta si le llegó al asistente', async () => {
  const { ver, hasta } = pagina;
  // The chat entry is enabled once the session is ready; asking for a run before that would prove
  // nothing.
  await hasta(`!$('#entrada-chat').disabled`);
  const toca = (mas = {}) =>
    ver(
      `correrRutina(${JSON.stringify({ trabajo: '/a', atrasada: true, hora: '8:00 a. m.', ...mas })})`,
    );
  // Two different reasons for no run: the first is for an audit that isn't open, the second is for
  // the open one but `enviar` fails.
  await toca({ trabajo: '/otra' });
  await toca();
  assert.deepEqual(corridas, []);
  llega = true;
  // Sin acceso tampoco la puede pedir la persona.
  await ver(`pintarSinAcceso({ sinAcceso: true, error: 'Se quitó.' })`);
  await toca();
  assert.deepEqual(corridas, []);
  await ver('pintarSinAcceso({})');
  leToca = false;
  await toca();
  assert.deepEqual(corridas, [], 'la hace otra compu');
  leToca = true;
  // The only call so far with everything in its favour, hence exactly one entry in `corridas`.
  await toca({ dia: 'ayer' });
  assert.deepEqual(corridas, [{ trabajo: '/a', boton: false }]);
  // The current hour depends on the clock, so `las?` accepts both “a la 1” and “a las 2”, and `.*`
  // skips the rest.
  assert.match(
    String(await ver(`$('#aviso-rutina').innerText`)),
    /corre ahora, a las? .* y no ayer a las\s8:00/,
  );
  // El asistente trabaja: no se le pide otra vez.
  await toca();
  assert.equal(corridas.length, 1);

  const preguntar = () =>
    ver(`avisarRutina({ tipo: 'pregunta', pct: 95, renueva: 'el 7 de octubre a las 6 p. m.' })`);
  await preguntar();
  assert.equal(
    await ver(`$('#aviso-rutina ~ #te-espera') !== null`),
    true,
    'bajo todo lo que espera a la persona no se vería',
  );
  // The last button is the one that pauses, as the summary shows further down.
  await pagina.pica('#aviso-rutina button:last-child');
  // Contestada, regresa lo que se avisó antes de la pregunta.
  await hasta(`$('#aviso-rutina').innerText.includes('corre ahora')`);
  await pagina.pica('#aviso-rutina button');
  await hasta(`$('#rutina-resumen').textContent.endsWith(' · en pausa')`);
  // Lo que la espera tampoco dice que se corrige a su hora.
  const papeles = [{ rubro: '500', nombre: 'Caja', estado: 'por_corregir' }];
  // `papeles` travels inside `avance` because `panel` does not merge that object with its default.
  const conPapeles = (estado: string, mas = {}) =>
    panel({ avance: { rubros: [], papeles, preparacion: { estado } }, ...mas });
  await conPapeles('lista');
  await ver(`$('#lista-revisar .plegable-boton').click()`);
  const seCorrige = () => ver(`$('#revisar-filas').textContent`);
  assert.match(String(await seCorrige()), /Se corrige solo la próxima vez que pidas/);
  // Si le vuelve a tocar es que el límite ya se renovó.
  await toca();
  assert.equal(await ver(`$('#rutina-resumen').textContent.includes('pausa')`), false);
  assert.match(String(await seCorrige()), /Se corrige solo en la revisión d/);
  await conPapeles('lista', { ejemplo: {} });
  assert.doesNotMatch(String(await seCorrige()), /Se corrige solo/, 'en la de ejemplo no corre');
  // The routine is no longer paused here, but while the audit is being prepared `horarioDeRutina`
  // answers as if it were by hand.
  await conPapeles('en_curso');
  assert.match(String(await seCorrige()), /Se corrige solo la próxima vez que pidas/);
  await conPapeles('lista');
  await preguntar();
  await toca();
  assert.equal(await ver(`seVe('#aviso-rutina')`), false, 'ya no espera respuesta');
  await preguntar();
  // Running out replaces the pending question. Closing this notice must not bring the question
  // back, unlike the earlier one that returned after an answer.
  await ver(`avisarRutina({ tipo: 'agotado', pct: 100 })`);
  await pagina.pica('#aviso-rutina button');
  assert.equal(await ver(`seVe('#aviso-rutina')`), false, 'ya se acabó: no hay qué contestar');
  // También se sabe que se renovó antes de que le toque.
  await preguntar();
  await pagina.pica('#aviso-rutina button:last-child');
  await hasta(`$('#rutina-resumen').textContent.endsWith(' · en pausa')`);
  // The pause ends on the change from no `confirmaEspera` to having one; the earlier paints had
  // none.
  await panel({ confirmaEspera: 'Lo confirma la rutina del lunes.' });
  assert.equal(await ver(`$('#rutina-resumen').textContent.includes('pausa')`), false);
  // Ya corre a mano: no hay cuál seguir ni cuál pausar.
  await preguntar();
  // Saving works again, so `guardar` gets as far as removing the question.
  hayLugar = true;
  for (const pica of ['#rutina-boton', '#rutina-modo [data-valor="mano"]', '#rutina-listo'])
    await pagina.pica(pica);
  await hasta(`$('#rutina-resumen').textContent === 'A mano'`);
  assert.equal(await ver(`seVe('#aviso-rutina')`), false);
});

test('lo que se avisó de la revisión de una auditoría no se lee en otra, ni cuando ya corre la siguiente', async () => {
  const { ver } = pagina;
  const seLee = () => ver(`seVe('#aviso-rutina')`);
  const otra = { tipo: 'otra', trabajo: '/a', texto: 'La hace otra compu.' };
  await ver(`avisarRutina(${JSON.stringify(otra)})`);
  assert.equal(await seLee(), true);
  await panel({ trabajo: '/b' });
  assert.equal(await seLee(), false);
  // This notice arrives with `/b` open and must not replace the one kept for `/a`, which is seen
  // again on return.
  await ver(`avisarRutina(${JSON.stringify({ ...otra, trabajo: '/b' })})`);
  await panel();
  assert.equal(await seLee(), true);
  // Ends the assistant's turn, since no run is requested while it is working.
  await ver(`alEventoChat({ type: 'result' })`);
  // Se quedó a la vista la copia de otra: la abierta se revisa igual.
  const soloVer = { empresa: 'e', compu: 'c', compus: [], notas: [], indice: [], enLinea: true };
  // What is on view is another audit's read-only copy, but the session is still that of `/a`, so
  // its run must go out.
  await panel({ trabajo: '/vistas/b', avance: null, soloVer });
  const antes = corridas.length;
  await ver(`correrRutina({ trabajo: '/a', atrasada: false, hora: '8:00 a. m.' })`);
  assert.equal(corridas.length, antes + 1);
  await panel();
  // The new run of `/a` retires its old notice, and only its own: that of `/b` is still there
  // afterwards.
  assert.equal(await seLee(), false);
  await panel({ trabajo: '/b' });
  assert.equal(await seLee(), true, 'el de la otra sigue siendo cierto');
});
