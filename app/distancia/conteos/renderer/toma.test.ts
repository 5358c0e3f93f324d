/*
 * Drives the real panel in a page against a fake bridge, and checks the counts section and its
 * sheet through what is on screen and what reached the bridge. The bridge answers from the
 * variables below at the time of each call, so a test changes a variable, causes a reading and
 * waits for the text. One page serves the whole run and the tests go in order: each has to leave
 * the sheet closed, no form half written and the section open for the next. Only the example data,
 * the recorded calls and the reply are renewed before each test; other switches must be put back
 * by the test that moves them.
 */
import assert from 'node:assert/strict';
import { after, before, beforeEach, test } from 'node:test';
import { PANEL } from '../../../../photo/ejemplo_panel.ts';
import { abrirTodo, type Prueba } from '../../../casa/renderer/de-prueba.ts';
import { paraElVisor } from '../../../equipo/entre_compus/comun/visor.ts';
import { desdeElCelular } from '../comun/celular.ts';
import { ARQUEO_DE_EJEMPLO, ejemplo, LISTA_DE_EJEMPLO } from '../comun/ejemplo.ts';
import { paraLaHoja } from '../comun/hoja.ts';
import type { TeamCountList } from '../comun/registros.ts';
import { paraLaSeccion } from '../comun/seccion.ts';

/**
 * The example data is built around this moment, so expected ages such as «hace 24 min» hold on any
 * day the tests run.
 */
const AHORA = Date.parse('2027-01-05T18:00:00Z');
/**
 * Shared and changed in place by the pairing test, which has to leave `copiaDespacho` true again.
 */
const CON_CELULAR = {
  sinNube: false,
  sabido: true,
  copiaDespacho: true,
  copiaAuditoria: null,
  rol: 'encargado',
  titular: false,
};
/**
 * `estado` feeds the section's list and `vistas`, by id, the sheet. A change meant to show in both
 * has to be made in both.
 */
let { estado, ver: vistas } = ejemplo(AHORA);
let delEquipo: TeamCountList[] = [];
let pagina: Prueba;
/**
 * Counts the sheet's readings over the whole run and is not reset, so tests compare it with a
 * value taken earlier.
 */
let leidas = 0;
let anotado: Record<string, unknown>[] = [];
/**
 * What the writing calls return. It may also be a promise, which leaves a save under way until the
 * test settles it.
 */
let responde: object = { ok: true };
let seLee = true;
let estadoSeLee = true;
/**
 * Holds back one reading of the sheet; tomaVer takes it and clears it.
 */
let espera: Promise<void> | null = null;
let celularMio = false;
/**
 * Replaced by each tomaMemorandum call with the function that ends that call, so it is to be used
 * after the button was pressed.
 */
let acabarMemorandum = (_dicho: object) => {};

before(async () => {
  pagina = await abrirTodo(
    {
      // Rebuilt on every call, so a change to `estado`, `delEquipo` or the phone's data appears
      // with the next reading and not before.
      tomaEstado: () =>
        estadoSeLee
          ? paraLaSeccion(estado, {
              celular: desdeElCelular({ ...CON_CELULAR, celularMio }),
              delEquipo,
            })
          : { prendida: true, tomas: [], cuenta: { texto: 'Sin leer', tono: '' }, error: 'No.' },
      async tomaVer(id: string) {
        leidas++;
        // The answer is built before the wait. A held reading therefore brings the data as it was
        // when asked for, which is what makes it stale on arrival.
        const dicho = seLee ? paraLaHoja(vistas[id]) : null;
        const suya = espera;
        // Cleared before waiting, so a second reading made meanwhile goes straight through and can
        // overtake the first.
        espera = null;
        await suya;
        return dicho;
      },
      tomaContar(dicho: { renglon: number; contado: string }) {
        anotado.push(dicho);
        // Rows are numbered from 1 and the array from 0: row 4 is index 3.
        const linea = vistas[LISTA_DE_EJEMPLO]!.toma!.renglones[dicho.renglon - 1]!;
        // Only an accepted reply changes the data. With an error the call is recorded but the next
        // reading shows the row as before.
        if ('ok' in responde) linea.conteo = { contado: dicho.contado };
        return responde;
      },
      tomaAgregar(dicho: Record<string, unknown>) {
        anotado.push(dicho);
        return responde;
      },
      tomaArqueo(dicho: Record<string, unknown>) {
        anotado.push(dicho);
        // Never settles, so from here on the page has a cash count being set up.
        return new Promise(() => {});
      },
      tomaElegirInventario: () => ({ nombre: 'Inventario.xlsx' }),
      tomaMemorandum: () =>
        new Promise(listo => {
          acabarMemorandum = listo;
        }),
      tomaArqueoContar(dicho: { conteo: Record<string, unknown> }) {
        // Records just the count itself, so the tests find `vales` directly on the entry.
        anotado.push(dicho.conteo);
        return responde;
      },
    },
    `import { pintarVisor } from './cimientos/panel/renderer/visor.ts';
     import { llegoAlgo } from './distancia/conteos/renderer/hoja.ts';
     import { avanzarVivos } from './cimientos/piezas/renderer/senales/vivo.ts';
     import { leerRenglon } from './despacho/cuenta/renderer/hoja.ts';
     Object.assign(window, { pintarVisor, llegoAlgo, avanzarVivos, leerRenglon });
     window.escribe = (donde, texto) => {
       const campo = $(donde);
       campo.value = texto;
       campo.dispatchEvent(new Event('input', { bubbles: true }));
     };`,
  );
  await pagina.ver(`pintarVisor(${JSON.stringify(PANEL)})`);
  // Opens the section for the whole run. Several tests depend on it, because a closed one is not
  // read again in the same cases.
  await pagina.pica('#lista-toma .plegable-boton');
});
after(() => pagina.cerrar());

// Renewing `estado` and `vistas` undoes what a test changed in them, but the page still shows the
// old reading until something makes it read.
beforeEach(() => {
  ({ estado, ver: vistas } = ejemplo(AHORA));
  anotado = [];
  responde = { ok: true };
});

const ver = <T>(guion: string) => pagina.ver<T>(guion);
const tecla = (cual: string) => pagina.ventana.tecla(cual);

/** La lectura que sigue se queda en camino hasta que se llame lo que contesta. */
function detenerLectura(): () => Promise<void> {
  // A promise runs its function at once, so `soltar` is already the real one when the caller gets
  // its release function.
  let soltar = () => {};
  espera = new Promise(listo => (soltar = listo));
  return () => {
    soltar();
    return pagina.asienta();
  };
}

/**
 * Opens a count from its row and unfolds the part whose text contains `parte`. An empty `parte`
 * matches any text, so it unfolds the first folded part, if there is one. The title goes inside
 * single quotes in the script and cannot contain one.
 */
async function abrir(titulo: string, parte: string) {
  await pagina.hasta(`textos('#toma-filas .nombre-papel').includes('${titulo}')`);
  await ver(`[...document.querySelectorAll('#toma-filas .fila-lista')]
    .find(una => una.textContent.includes('${titulo}')).querySelector('.boton-vidrio:last-child').click()`);
  // Waits for the footer as well as the title before touching the parts of the sheet.
  await pagina.hasta(`$('#toma-titulo').textContent === '${titulo}' && $('.toma-pie')`);
  await ver(`[...document.querySelectorAll('#toma-cuerpo .parte-boton[aria-expanded="false"]')]
    .find(una => una.textContent.includes('${parte}'))?.click()`);
}

test('la lista que hace otra compu sale en la sección que ya estaba abierta, y en su título aunque esté cerrada', async () => {
  const equipo = (publicado: string) =>
    paraElVisor({ espera: { activo: true, compus: [{ compu: 'a', publicado }] } }, () => '');
  const pinta = (cuando: string) =>
    ver(`pintarVisor(${JSON.stringify({ ...PANEL, equipo: equipo(cuando) })})`);
  await pinta('2027-01-05T18:00:00.000Z');
  // Lets the reading caused by this first paint finish. Otherwise it could pick up the new title,
  // and the second paint would prove nothing.
  await pagina.asienta();
  estado.tomas![0]!.titulo = 'Almacén de Mérida';
  // The publishing time is the one thing that differs from the paint before; that alone has to
  // cause the reading.
  await pinta('2027-01-05T18:03:00.000Z');
  await pagina.hasta(`textos('#toma-filas .nombre-papel').includes('Almacén de Mérida')`);

  estado.tomas = [];
  await pinta('2027-01-05T18:06:00.000Z');
  await pagina.hasta(`$('#cuenta-toma').textContent === 'Nada todavía'`);
  // Closes the section. With no counts of its own, the title must still go from «Nada todavía» to
  // «1 del equipo».
  await pagina.pica('#lista-toma .plegable-boton');
  delEquipo = [{ id: 't1', tipo: 'inventario', titulo: 'Almacén de Mérida', total: 3 }];
  await pinta('2027-01-05T18:09:00.000Z');
  await pagina.hasta(`$('#cuenta-toma').textContent === '1 del equipo'`);
  delEquipo = [];
  // Opens it again for the tests that follow, and `delEquipo` was emptied because beforeEach does
  // not do it.
  await pagina.pica('#lista-toma .plegable-boton');
  ({ estado } = ejemplo(AHORA));
  await ver(`pintarVisor(${JSON.stringify(PANEL)})`);
  await pagina.hasta(`textos('#toma-filas .nombre-papel').includes('Almacén general')`);
});

test('lo que no se pudo leer con el disco desconectado llega con lo demás de su panel', async () => {
  estadoSeLee = false;
  // Painting null first makes the panel forget its audit, so the same one is read again, now with
  // the error.
  await ver(`pintarVisor(null), pintarVisor(${JSON.stringify(PANEL)})`);
  await pagina.hasta(`$('#toma-filas .es-error')`);
  estadoSeLee = true;
  // The extra space changes the company name but neither the audit nor the year. The section is
  // repainted without counting as another audit, and the pending error is what makes it read.
  await ver(`pintarVisor(${JSON.stringify({ ...PANEL, empresa: `${PANEL.empresa} ` })})`);
  await pagina.hasta(`!$('#toma-filas .es-error') && $('#toma-filas .fila-lista')`);
  // Puts back the panel without the added space.
  await ver(`pintarVisor(${JSON.stringify(PANEL)})`);
});

test('cuánto hace que se contó avanza aunque no llegue nada más', async () => {
  // Swaps the page's clock just while the live texts advance and restores it in the same script,
  // so nothing else runs with the false time.
  const alas = (momento: number, donde = '#toma-filas') =>
    ver<string>(`(() => {
      const suyo = Date.now;
      Date.now = () => ${momento};
      avanzarVivos();
      Date.now = suyo;
      return $('${donde}').textContent;
    })()`);
  assert.match(await alas(AHORA), /Laura Medina, desde su celular, hace 24 min/);
  // 24 minutes plus three hours is 3 h 24 min, which is shown as «hace 3 h».
  const tresHoras = AHORA + 3 * 3_600_000;
  assert.match(await alas(tresHoras), /Laura Medina, desde su celular, hace 3 h/);
  await abrir('Almacén general', 'Qué contar');
  // The open sheet keeps its own live text, so it is checked apart from the list.
  assert.match(await alas(tresHoras, '#toma-cuerpo'), /Laura Medina, desde su celular, hace 3 h/);
  await tecla('Escape');
});

test('quien empareja su celular en «Tu cuenta» regresa y ya no se le pide', async () => {
  await pagina.hasta(`$('#toma-celular').textContent.includes('Falta tu celular')`);
  // Opens and closes the account sheet as a user would. The pairing happens in between, and the
  // closing is what sets off the reading.
  await ver(`$('#cuenta').hidden = false`);
  celularMio = true;
  await ver(`$('#cuenta').hidden = true`);
  await pagina.hasta(`$('#toma-celular').textContent.includes('Listo')`);
  // La copia se apaga y se prende desde otra compu: aquí se sabe al leer la cuenta.
  CON_CELULAR.copiaDespacho = false;
  // Reading the account sets off the section's own reading, with no need to open or close
  // anything.
  await ver('leerRenglon()');
  await pagina.hasta(`$('#toma-celular').textContent.includes('No viaja')`);
  CON_CELULAR.copiaDespacho = true;
  await ver('leerRenglon()');
  await pagina.hasta(`$('#toma-celular').textContent.includes('Listo')`);
});

test('un renglón se cuenta sin soltar el teclado, y el que sigue queda a una tecla', async () => {
  // A low window, so that whatever stays fixed over the list has a chance of covering the next
  // row.
  await pagina.ventana.ponerTamano({ ancho: 1100, alto: 640 });
  await abrir('Almacén general', 'Qué contar');
  await pagina.pica('[data-abre="r4"]');
  // The comma makes it invalid: the message appears, and focus and text stay in the field to be
  // corrected.
  await ver(`escribe('#toma-cuerpo .toma-cifra', '11,8')`);
  await tecla('Enter');
  assert.deepEqual(
    await ver(`[$('.toma-forma .es-error').textContent, document.activeElement.value]`),
    ['Escribe lo que contaste, sólo con números.', '11,8'],
  );
  await ver(`escribe('#toma-cuerpo .toma-cifra', '118')`);
  // A valid number is not saved yet: Enter brings up the question that repeats quantity and row.
  await tecla('Enter');
  assert.match(
    await ver(`$('.toma-forma .pregunta-quita-texto').textContent`),
    /^Se anota 118 pza en “MT-0117 · /,
  );
  // Lo que se corrige con la pregunta abierta es lo que se anota, y lo dice.
  await ver(`escribe('#toma-cuerpo .toma-cifra', '119')`);
  assert.match(
    await ver(`$('.toma-forma .pregunta-quita-texto').textContent`),
    /^Se anota 119 pza/,
  );
  await ver(`$('.toma-forma .pregunta-quita .boton-acento').focus()`);
  await tecla('Enter');
  // Once row 4 is saved, focus must land on the button of row 5.
  await pagina.hasta(`document.activeElement.dataset.abre === 'r5'`);
  // Asks which element is on top 9 pixels inside the corner of the row's name. Null means the name
  // itself; otherwise the class of what covers it shows up in the failure.
  const tapa = await ver(`(() => {
    const nombre = document.activeElement.closest('.fila-lista').querySelector('.nombre-papel');
    const { left, top } = nombre.getBoundingClientRect();
    const encima = document.elementFromPoint(left + 9, top + 9);
    return encima === nombre ? null : encima.className;
  })()`);
  assert.equal(tapa, null, 'se lee qué se va a contar');
  assert.equal(anotado.length, 1);
  // One call in all, with the corrected 119 and not the 118 the question first showed. The
  // quantity travels as text.
  assert.deepEqual([anotado[0]!.renglon, anotado[0]!.contado, anotado[0]!.foto], [4, '119', null]);
  await tecla('Enter');
  assert.equal(await ver(`document.activeElement.matches('.toma-cifra')`), true);
  // The reset throws away the form of row 5. Closing the sheet alone would keep it as a draft for
  // the next test.
  await ver(`$('.toma-forma [type="reset"]').click(); $('#toma-cerrar').click()`);
  await pagina.ventana.ponerTamano({ ancho: 1280, alto: 840 });
});

test('lo escrito no se pierde porque llegue algo, se cierre la hoja o se guarde otro renglón', async () => {
  await abrir('Almacén general', 'Qué contar');
  await pagina.pica('[data-abre="r5"]');
  await ver(`escribe('#toma-cuerpo .toma-cifra', '77')`);
  const antes = leidas;
  await ver('llegoAlgo()');
  await pagina.asienta();
  // A new reading could rebuild the list under the user's hands, so it waits until no form is
  // open.
  assert.equal(leidas, antes, 'con algo a medio escribir, la lista no se mueve');

  await tecla('Escape');
  assert.equal(await ver(`$('#toma-hoja').hidden`), true);
  await abrir('Almacén general', 'Qué contar');
  assert.equal(await ver(`$('#toma-cuerpo .toma-cifra').value`), '77');

  await pagina.pica('[data-abre="r6"]');
  // Two forms are open now. `escribe` would go to the first field, the one of row 5, so row 6 is
  // reached through its own button.
  await ver(`$('[data-abre="r6"]').closest('.fila-lista').querySelector('.toma-cifra').value = '3';
    $('[data-abre="r6"]').closest('.fila-lista').querySelector('form').requestSubmit()`);
  // The reading after the save comes back empty, and the draft of row 5 must survive that too.
  seLee = false;
  await pagina.pica('.toma-forma .pregunta-quita .boton-acento');
  await pagina.hasta(`document.querySelectorAll('.toma-forma').length === 1`);
  await pagina.asienta();
  assert.equal(await ver(`$('#toma-cuerpo .toma-cifra')?.value`), '77', 'aunque no se pueda leer');
  seLee = true;

  await ver('llegoAlgo()');
  // The notice arrives with row 5 still open, so it stays pending and the count does not move yet.
  const cerrada = leidas;
  await ver(`$('.toma-forma [type="reset"]').click()`);
  await pagina.asienta();
  // Closing the last form releases the pending reading: exactly one more.
  assert.equal(leidas, cerrada + 1, 'al cerrar la última se lee lo que llegó');
  assert.equal(await ver(`$('.toma-forma')`), null);
  await ver(`$('#toma-cerrar').click()`);
});

test('lo que se vio y no se supo si quedó se manda como lo mismo, aunque antes se cierre la hoja', async () => {
  const agregar = async () => {
    await abrir('Almacén general', 'Del almacén a la lista');
    // After the failed attempt the form comes back on its own when the sheet opens, so the button
    // is pressed only if there is no form.
    if (!(await ver(`$('.toma-forma')`))) await pagina.pica('[data-abre="nuevo"]');
    await pagina.pica('.toma-forma .campo');
    await ver(`escribe('.toma-forma .campo', 'Tarima sin etiqueta');
      escribe('.toma-forma .toma-cifra', '3'); $('.toma-forma').requestSubmit()`);
    await pagina.pica('.toma-forma .pregunta-quita .boton-acento');
  };
  responde = { error: 'No se supo si quedó.' };
  await agregar();
  await pagina.hasta(`$('.toma-forma').textContent.includes('No se supo si quedó.')`);
  await ver(`$('#toma-cerrar').click()`);
  responde = { ok: true };
  // Two more rounds with the same text: the first repeats the attempt whose result was unknown,
  // the second is a new item.
  for (const _ of ['la misma', 'otra']) {
    await agregar();
    await pagina.hasta(`!$('.toma-forma')`);
    await ver(`$('#toma-cerrar').click()`);
  }
  // The three recorded calls in order. The retry carries the same `vez` as the failed one; after
  // an accepted save, identical text gets a different one.
  const [una, laMisma, otra] = anotado.map(({ vez }) => vez);
  assert.ok(una);
  assert.equal(laMisma, una);
  assert.notEqual(otra, una);
});

test('lo que ya se está guardando no se ofrece otra vez al cerrar la hoja y volver', async () => {
  await abrir('Almacén general', 'Del almacén a la lista');
  await pagina.pica('[data-abre="nuevo"]');
  await ver(`escribe('#toma-cuerpo [aria-label="Qué es"]', 'Tarima sin etiqueta');
    escribe('.toma-forma .toma-cifra', '3'); $('.toma-forma').requestSubmit()`);
  let guardado = (_dicho: object) => {};
  // The save stays under way until `guardado` is called, which gives time to close the sheet and
  // come back.
  responde = new Promise<object>(listo => {
    guardado = listo;
  });
  await pagina.pica('.toma-forma .pregunta-quita .boton-acento');
  await ver(`$('#toma-cerrar').click()`);
  await abrir('Almacén general', 'Del almacén a la lista');
  await pagina.pica('[data-abre="nuevo"]');
  // Pressing the button again brings the notice instead of a second form.
  await pagina.hasta(`$('#globo').textContent.includes('Ya se está guardando')`);
  guardado({ ok: true });
  await pagina.asienta();
  assert.equal(await ver(`$('.toma-forma')`), null);
  assert.equal(anotado.length, 1);
  await ver(`$('#toma-cerrar').click()`);
});

test('lo que se leyó antes de contar no borra lo contado, aunque conteste después', async () => {
  await abrir('Almacén general', 'Qué contar');
  // The next reading is held and will answer with the data from before the count.
  const llega = detenerLectura();
  await ver(`llegoAlgo()`);
  vistas[LISTA_DE_EJEMPLO]!.toma!.renglones[3]!.conteo = { contado: '118' };
  // This second reading is not held, so it shows 118 first.
  await ver(`llegoAlgo()`);
  await pagina.hasta(`$('#toma-cuerpo').textContent.includes('Contado: 118')`);
  // The old answer arrives last. If it were painted, «Contado: 118» would disappear.
  await llega();
  assert.match(await ver<string>(`$('#toma-cuerpo').textContent`), /Contado: 118/);
  await ver(`$('#toma-cerrar').click()`);
});

test('quien ya corrige un renglón sigue en su campo cuando la lista se acaba de leer', async () => {
  await abrir('Almacén general', 'Qué contar');
  await pagina.pica('[data-abre="r4"]');
  await ver(`escribe('#toma-cuerpo .toma-cifra', '11'); $('.toma-forma').requestSubmit()`);
  // What gets held is the reading that follows the save, not the save itself.
  const llega = detenerLectura();
  await pagina.pica('.toma-forma .pregunta-quita .boton-acento');
  await pagina.hasta(`!$('.toma-forma')`);
  // Row 4 is opened again and a first digit typed while that reading is still on its way.
  await ver(`$('[data-abre="r4"]').click()`);
  await tecla('1');
  await llega();
  await pagina.hasta(`$('#toma-cuerpo').textContent.includes('4 de 6 contados')`);
  await tecla('8');
  // The field must be the same one before and after the reading: with 1 and then 8 it holds «18».
  // A rebuilt field would lose the first digit or the focus.
  assert.equal(await ver('document.activeElement.value'), '18');
  await ver(`$('.toma-forma [type="reset"]').click()`);
  // The correction is dropped, so the row goes back to the 11 that was saved.
  await pagina.hasta(`$('#toma-cuerpo').textContent.includes('Contado: 11 pza')`);
  assert.ok(await ver('document.activeElement.dataset.abre'), 'el teclado sigue en la lista');
  await ver(`$('#toma-cerrar').click()`);
});

test('un arqueo que se está armando no se arma otra vez al cerrar su hoja y volver', async () => {
  const armar = async () => {
    await pagina.pica('#toma-arqueo');
    // Fills the fields in page order: the name first and the amount second.
    await ver(`document.querySelectorAll('.toma-nueva input.campo')
      .forEach((campo, i) => { campo.value = ['Caja chica', '1500'][i]; })`);
    await ver(`$('.toma-nueva').requestSubmit()`);
  };
  await armar();
  // Lo que se corrige con la pregunta abierta es lo que se arma, y lo dice.
  await ver(`escribe('.toma-nueva input.campo', 'Caja de Mérida')`);
  assert.match(await ver(`$('.toma-nueva .pregunta-quita').textContent`), /“Caja de Mérida”/);
  await pagina.pica('.toma-nueva .pregunta-quita .boton-acento');
  await tecla('Escape');
  // This attempt says «Caja chica» and the one under way «Caja de Mérida», so what stops it is
  // that one is being set up, not a repeated name.
  await armar();
  assert.match(await ver(`$('.toma-nueva .mensaje-campo').textContent`), /^Ya se está armando/);
  assert.equal(anotado.length, 1);
  await ver(`$('.toma-nueva [type="reset"]').click()`);
});

test('quien pide contar más renglones de los que caben lo sabe antes de que se le pregunte', async () => {
  await pagina.pica('#toma-lista');
  await pagina.pica('.toma-archivo button');
  await pagina.hasta(`$('.toma-archivo').textContent.includes('Inventario.xlsx')`);
  await ver(`escribe('.toma-nueva input.campo', 'Almacén general')`);
  // 300 is over the limit of 200, so the form answers with the message and the question does not
  // come up.
  await ver(`escribe('[aria-label="Al azar, de los demás"]', '300')`);
  await ver(`$('.toma-nueva').requestSubmit()`);
  const mensaje = await ver(`$('.toma-nueva .mensaje-campo').textContent`);
  assert.equal(mensaje, 'En “Al azar, de los demás” caben hasta 200.');
  await ver(`$('.toma-nueva [type="reset"]').click()`);
});

test('quien cierra la hoja mientras se arma su memorándum lo sigue viendo al volver, y si falla se entera', async () => {
  // Both are pieces of script, not values: they are looked up again in the page each time, because
  // the sheet is rebuilt on coming back.
  const armar = `[...document.querySelectorAll('.toma-pie button')]
    .find(uno => uno.textContent === 'Armar el memorándum')`;
  const dice = `$('.toma-pie .mensaje-campo').textContent`;
  await abrir('Almacén general', '');
  await ver(`${armar}.click(); $('#toma-cerrar').click()`);
  await abrir('Almacén general', '');
  // The wait belongs to the count and not to the open sheet: on return the button is still
  // disabled and the text still says it is working.
  assert.deepEqual(await ver(`[${armar}.disabled, ${dice}]`), [true, 'Armándolo…']);
  acabarMemorandum({ ok: true, nombre: 'Almacén.docx' });
  await pagina.hasta(`${dice} === 'Guardado: “Almacén.docx”.' && !${armar}.disabled`);

  // This time it fails with the sheet closed. There is no footer to show it, so it must appear
  // among the general messages with the name of the count.
  await ver(`${armar}.click(); $('#toma-cerrar').click()`);
  await pagina.hasta(`$('#toma-hoja').hidden`);
  acabarMemorandum({ error: 'Está abierto en Word.' });
  await pagina.hasta(
    `$('#mensajes').textContent.includes('“Almacén general” no se guardó. Está abierto en Word.')`,
  );
});

test('una caja suma lo escrito al centavo, y si algo no se entiende lo dice sin borrar nada', async () => {
  await abrir('Caja chica de oficina', '');
  await pagina.pica('[data-abre="caja"]');
  const pieza = (nombre: string) => `#toma-cuerpo [aria-label="${nombre}"]`;
  await ver(`escribe('${pieza('Billetes de $500')}', '3');
    escribe('${pieza('Monedas de $0.50')}', '2')`);
  await ver(`[...document.querySelectorAll('#toma-cuerpo button')]
    .find(uno => uno.textContent === 'Agregar vale').click()`);
  assert.equal(await ver(`document.activeElement.ariaLabel`), 'Concepto');
  await ver(`escribe('${pieza('Importe')}', '$1,200.00')`);
  // Three $500 bills are 1,500 and two 50-cent coins are 1, so 1,501.00 in cash; the voucher adds
  // 1,200.00 and the total is 2,701.00. The amount is understood with its sign and comma.
  assert.deepEqual(await ver(`textos('.toma-totales dd')`), [
    '$1,501.00',
    '$1,200.00',
    '$2,701.00',
  ]);

  responde = { error: 'Revisa lo escrito.' };
  await ver(`$('.toma-forma').requestSubmit()`);
  await pagina.pica('.toma-forma .pregunta-quita .boton-acento');
  await pagina.hasta(`$('.toma-forma .es-error')?.textContent === 'Revisa lo escrito.'`);
  assert.equal(await ver(`$('${pieza('Billetes de $500')}').value`), '3');
  // The voucher travels as typed, with its sign, comma and empty concept.
  assert.deepEqual(anotado[0]!.vales, [{ concepto: '', importe: '$1,200.00' }]);
  await ver(`$('.toma-forma [type="reset"]').click(); $('#toma-cerrar').click()`);
});

test('la caja que se empieza a contar no se cierra sola cuando lo de antes se acaba de leer', async () => {
  await abrir('Caja chica de oficina', '');
  const llega = detenerLectura();
  const antes = leidas;
  // The held reading starts before the form is opened, so it arrives with the box already being
  // filled in.
  await ver(`llegoAlgo()`);
  await ver(`$('[data-abre="caja"]').click()`);
  await llega();
  await tecla('3');
  assert.equal(await ver('document.activeElement.value'), '3');
  await ver(`$('.toma-forma [type="reset"]').click()`);
  await pagina.hasta(`$('[data-abre="caja"]')`);
  // Two more: the held one, and the one made on closing the form.
  assert.equal(leidas, antes + 2, 'al cerrarla se lee');
  await ver(`$('#toma-cerrar').click()`);
});

test('la que alguien cuenta en su celular mientras aquí se escribe ya no dice que nadie la ha contado', async () => {
  const arqueo = vistas[ARQUEO_DE_EJEMPLO]!.toma!.arqueo!;
  const { contado } = arqueo;
  // Left uncounted to begin with; the same count is put back further down as if it had come from a
  // phone.
  arqueo.contado = null;
  await abrir('Caja chica de oficina', '');
  await pagina.pica('[data-abre="caja"]');
  await tecla('7');
  assert.match(await ver(`$('#toma-cuerpo').innerText`), /Todavía no se cuenta/);
  arqueo.contado = contado;
  await ver(`llegoAlgo()`);
  await pagina.hasta(`/Lo contó/.test($('#toma-cuerpo').innerText)`);
  // innerText leaves out what is hidden, so this checks what the user sees.
  assert.doesNotMatch(await ver(`$('#toma-cuerpo').innerText`), /Todavía no se cuenta/);
  // The notice above changed around the form, while the field kept its digit and the focus.
  assert.equal(await ver('document.activeElement.value'), '7');
  await ver(`$('.toma-forma [type="reset"]').click(); $('#toma-cerrar').click()`);
});

test('Enter pasa a la pieza que sigue: quien cuenta una caja como en Excel no la guarda a medias', async () => {
  await abrir('Caja chica de oficina', '');
  await pagina.pica('[data-abre="caja"]');
  // Each Enter moves on: 12, 5 and 3 land in the first three fields and the fourth is left focused
  // and empty.
  for (const una of ['1', '2', 'Enter', '5', 'Enter', '3', 'Enter']) await tecla(una);
  assert.deepEqual(
    await ver(
      `[...document.querySelectorAll('.toma-pieza input')].slice(0, 4).map(una => una.value)`,
    ),
    ['12', '5', '3', ''],
  );
  // None of the three Enters sent the form.
  assert.deepEqual(anotado, []);
  await ver(`$('.toma-forma [type="reset"]').click(); $('#toma-cerrar').click()`);
});

test('con el teclado, ningún campo de una caja queda debajo de lo que va sumando', async () => {
  await pagina.ventana.ponerTamano({ ancho: 1100, alto: 640 });
  await abrir('Caja chica de oficina', '');
  await pagina.pica('[data-abre="caja"]');
  const tapados: string[] = [];
  // Looks 9 pixels above the lower left corner of the focused field and asks whether the totals
  // are what lies on top.
  const donde = `(() => {
    const { left, bottom } = document.activeElement.getBoundingClientRect();
    const encima = document.elementFromPoint(left + 9, bottom - 9);
    return [document.activeElement.ariaLabel, !!encima.closest('.toma-totales')];
  })()`;
  // Goes through the form with Tab and stops at the field labelled «Una nota», so that label has
  // to stay reachable by keyboard.
  for (let cual = ''; cual !== 'Una nota'; ) {
    await tecla('Tab');
    const [nombre, tapado] = await ver<[string, boolean]>(donde);
    cual = nombre;
    if (tapado) tapados.push(nombre);
  }
  assert.deepEqual(tapados, []);
  await ver(`$('.toma-forma [type="reset"]').click(); $('#toma-cerrar').click()`);
  await pagina.ventana.ponerTamano({ ancho: 1280, alto: 840 });
});

test('con el legajo cerrado, lo contado se lee y se guarda, y ya no se ofrece contar ni quitarlo', async () => {
  // The closing date comes in `fechas`, one of the fields that repaint the section, so the note
  // changes with no reading needed.
  const fechas = { ...PANEL.fechas, legajo: { cerrado: '2027-05-20' } };
  await ver(`pintarVisor(${JSON.stringify({ ...PANEL, fechas })})`);
  assert.match(await ver(`$('#toma-nota').textContent`), /^Lo que se contó antes de cerrar/);
  assert.doesNotMatch(await ver(`$('#lista-toma').textContent`), /por contar/i);
  for (const titulo of ['Almacén general', 'Caja chica de oficina']) {
    await abrir(titulo, '');
    // Every button that opens a form carries `data-abre`, so zero means neither rows nor box can
    // be counted.
    assert.equal(await ver(`document.querySelectorAll('#toma-cuerpo [data-abre]').length`), 0);
    const pie = await ver<string[]>(`textos('.toma-pie button')`);
    assert.ok(pie.includes('Armar el memorándum') && !pie.includes('Quitarla'), pie.join());
    await ver(`$('#toma-cerrar').click()`);
  }
});

test('en una copia sólo se lee cómo va', async () => {
  const soloVer = { quien: 'la compu de Ana Solís' };
  // A copy brings its counts inside the panel data, and they are painted from there without asking
  // the bridge.
  const toma = [
    {
      tipo: 'inventario',
      id: 't-1',
      titulo: 'Almacén',
      fecha: '2025-12-31',
      total: 15,
      contados: 9,
    },
    { tipo: 'arqueo', id: 't-2', titulo: 'Caja', fecha: null, contado: true },
  ];
  await ver(`pintarVisor(${JSON.stringify({ ...PANEL, trabajo: '/copia', soloVer, toma })})`);
  await pagina.pica('#lista-toma .plegable-boton');
  // The title counts unfinished counts, not rows: the stock list is missing some and the cash box
  // is done, so 1. The chip does count rows: 15 less 9 is 6.
  await pagina.hasta(`$('#cuenta-toma').textContent === '1 por contar'`);
  assert.deepEqual(await ver(`textos('#toma-filas .chip')`), [
    '9 de 15 contados',
    '6 por contar',
    'Contado',
  ]);
  assert.match(
    await ver(`textos('#toma-filas .nota-papel')[0]`),
    /el conteo, el 31 de diciembre de 2025$/,
  );
  assert.equal(await ver(`seVe('.toma-botones')`), false);
  assert.deepEqual(pagina.errores, []);
});
