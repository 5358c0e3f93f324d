// La hoja «Mandar diagnóstico» en la página de verdad, abierta desde lo que falló.
import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { abrirTodo, type Prueba } from '../../../casa/renderer/de-prueba.ts';
import { ejemplo } from '../comun/ejemplo.ts';
import type { DiagnosticoMandado, Origen } from '../comun/registros.ts';
import { paraVer, resultado, TARDO } from '../comun/ver.ts';

/**
 * These variables are shared by both tests, which use one page in order; the second starts from
 * what the first leaves.
 */
const pedidos: string[] = [];
let avisados = 0;
let pagina: Prueba;
/**
 * `contestar` and `juntar` hold the resolver of the latest request, so a test decides when the
 * reply arrives and can act on the page meanwhile. A new request replaces the earlier resolver.
 */
let contestar: (quedo: DiagnosticoMandado | null) => void;
let juntar: (si: boolean) => void;
before(async () => {
  const contesta = {
    verDiagnostico(origen: Origen, falla: string) {
      pedidos.push(`${origen}: ${falla}`);
      const previa = paraVer(ejemplo(origen).diagnostico, { revisor: true });
      return new Promise(listo => {
        juntar = si => listo(si ? { ok: true, previa } : { ok: false });
      });
    },
    mandarDiagnostico: () =>
      new Promise(listo => {
        contestar = listo;
      }),
    // Counts the call and answers true, as if the notice had been shown.
    avisarDiagnostico: () => ++avisados > 0,
  };
  // The script leaves the Linux screen failed at step 4 with six last lines, and puts two
  // functions on `window` so that the expressions evaluated later can call them.
  pagina = await abrirTodo(
    contesta,
    `import { pintarLinux } from './compu/linux/renderer/vista.ts';
     import { anotarFolio } from './soporte/diagnostico/renderer/folio.ts';
     import { salioDespues } from './soporte/diagnostico/renderer/hoja.ts';
     verVista('linux');
     pintarLinux({ en: 'error', error: 'No se pudo en el paso 4.', paso: 4, ultimos: [...'abcdef'] });
     Object.assign(window, { anotarFolio, salioDespues });`,
  );
  await pagina.ventana.ponerTamano({ ancho: 1100, alto: 640 });
});
after(() => pagina.cerrar());

const boton = `$('#diagnostico-mandar')`;
const listo = () => pagina.hasta(`!${boton}.disabled`);
const dice = (donde: string) => pagina.ver(`$('${donde}').textContent`);

test('se ve lo que sale; si no llega se manda otra vez, y el folio se queda donde falló', async () => {
  const { pica, hasta, ver } = pagina;
  await pica('#linux-diagnostico');
  await hasta(`seVe('#diagnostico')`);
  // Nothing can be sent until the preview arrives, which here waits for `juntar`.
  assert.equal(await ver(`${boton}.disabled`), true);
  assert.deepEqual(pedidos, ['preparar: No se pudo en el paso 4.']);
  juntar(true);
  await listo();
  assert.equal(await dice('#diagnostico-sub'), 'Preparando tu compu');
  assert.deepEqual(await ver(`textos('#diagnostico-contenido summary')`), [
    'Lo último de la preparación (7 renglones)',
    'Lo último que pasó en la app (3 renglones)',
  ]);

  await pica('#diagnostico-mandar');
  await hasta(`$('#diagnostico-resultado').textContent === 'Mandando…'`);
  // An unknown outcome has to show the delay message and leave the button ready for another try.
  void contestar(resultado({ estado: 'sin_saber', error: '' }));
  await listo();
  assert.equal(await dice('#diagnostico-resultado .es-error'), TARDO);
  assert.equal(await dice('#diagnostico-mandar'), 'Mandar diagnóstico');

  // Se cierra mientras sale: el folio se lee en la pantalla de lo que falló.
  await pica('#diagnostico-mandar');
  // The sheet must be closed after sending has begun; the disabled button is the sign of that.
  await hasta(`${boton}.disabled`);
  await pica('#diagnostico-cerrar');
  // Puts the title at the bottom edge of the view, pushing what lies below it out of sight, so the
  // folio passes the next check only if the page brings it into view.
  await ver(`$('#vista-linux-titulo').scrollIntoView({ block: 'end' })`);
  void contestar(resultado({ estado: 'recibido', folio: 'D-0A1B2C' }));
  await hasta(`seVe('#linux-folio')`);
  assert.equal(await dice('#linux-folio .folio'), 'D-0A1B2C');
  // elementFromPoint gives the topmost element at a point and null outside the view, so a point 4
  // pixels above the line's lower edge fails if the line is covered or off screen.
  const encima = `document.elementFromPoint(innerWidth / 2, $('#linux-folio').getBoundingClientRect().bottom - 4)`;
  assert.equal(await ver(`$('#linux-folio').contains(${encima})`), true, 'quedó a la vista');
  assert.equal(await ver(`seVe('#diagnostico')`), false);
  // The folio was already readable on the screen that failed, so no separate notice is due.
  assert.equal(avisados, 0);

  // Si no salió, o su pantalla no tiene dónde decirlo, se le avisa aparte.
  for (const [origen, quedo] of [
    ['preparar', { estado: 'sin_saber', error: '' }],
    ['respaldo', { estado: 'recibido', folio: 'D-0A1B2C' }],
  ] as const) {
    await ver(`void abrirDiagnostico('${origen}', 'Falló.')`);
    await hasta(`seVe('#diagnostico')`);
    juntar(true);
    await listo();
    await pica('#diagnostico-mandar');
    await pica('#diagnostico-cerrar');
    void contestar(resultado(quedo));
    await pagina.asienta();
  }
  // One notice for each of the two cases above, starting from zero.
  assert.equal(avisados, 2);

  // Uno que salió después, y no llegó.
  await ver(`anotarFolio(null, null, { titulo: 'No llegó', texto: 'Vuelve a mandarlo.' })`);
  // With no origin, anotarFolio falls back to the line for `preparar`; with no folio, it marks
  // that line as an error and writes the title and text.
  assert.equal(await dice('#linux-folio.es-error'), 'No llegó. Vuelve a mandarlo.');
});

test('cada vez empieza de nuevo; lo que llega para una que ya se cerró no se pinta', async () => {
  const { pica, hasta, ver } = pagina;
  await pica('#linux-diagnostico');
  await hasta(`seVe('#diagnostico')`);
  // Keeps the first request's resolver, because opening the sheet again overwrites `juntar`.
  const tarde = juntar;
  await pica('#diagnostico-cerrar');
  await pica('#linux-diagnostico');
  await hasta(`seVe('#diagnostico')`);
  tarde(true);
  await pagina.asienta();
  // The late reply belonged to the closed sheet, so the new one must still be waiting for its own.
  assert.match((await dice('#diagnostico-contenido')) as string, /^Juntando lo que falló/);
  juntar(false);
  await hasta(`$('#diagnostico-contenido .es-error')`);
  // A preview that failed leaves nothing to send, so the button stays disabled.
  assert.equal(await ver(`${boton}.disabled`), true);

  await pica('#diagnostico-cerrar');
  await pica('#linux-diagnostico');
  juntar(true);
  await listo();
  await pica('#diagnostico-mandar');
  void contestar(resultado({ estado: 'esperando', porque: 'conexion', error: '' }));
  // Once the diagnostic is queued there is nothing left to send, and the same button now closes
  // the sheet, as the last click confirms.
  await hasta(`${boton}.textContent === 'Cerrar'`);
  assert.match((await dice('#diagnostico-resultado')) as string, /^Sin internet: el diagnóstico/);
  // Sale con la hoja todavía abierta, después de otro que no era éste.
  await ver(`salioDespues({ origen: 'copias', folio: 'D-FFFFFF' })`);
  // The folio sent just before carried another origin; the sheet must end up showing the one that
  // matches its own.
  await ver(`salioDespues({ origen: 'preparar', folio: 'D-0A1B2C' })`);
  assert.match((await dice('#diagnostico-resultado')) as string, /^Recibido, D-0A1B2C\. Con este/);
  await pica('#diagnostico-mandar');
  await hasta(`!seVe('#diagnostico')`);
});
