/*
 * Runs the firm's quality sheet in an opened page against a fake cloud held in memory, and checks
 * what a person would see, click and type. Each test prepares its data from the shared example and
 * hands it to `abrir`, which answers the page's calls from one mutable object, so a test can fail,
 * delay or change the cloud between two clicks. Accepted requests go through the same `anotar` as
 * the example, so later reads reflect earlier saves. Most assertions are strings of code evaluated
 * inside the page, and steps that depend on an answer wait for a condition before they go on.
 */
import assert from 'node:assert/strict';
import test, { type TestContext } from 'node:test';
import { abrirTodo } from '../../../casa/renderer/de-prueba.ts';
import { BASE, loQueSeConfirma } from '../comun/base.ts';
import type { FirmQuality, FirmQualityChange, InspectionPrefill } from '../comun/puente.ts';
import { anotar } from '../principal/ejemplo/anotar.ts';
import { ejemplo } from '../principal/ejemplo/registro.ts';

/**
 * Page code kept as text, not a value: each use evaluates it again, so it gives the accent buttons
 * present at that moment.
 */
const PRINCIPALES = `textos('.calidad-bloque .boton-acento')`;
/**
 * Yields undefined while no box with a message is open, so waits built on it keep polling instead
 * of throwing.
 */
const MENSAJE = `$('.calidad-caja .mensaje-campo')?.textContent`;
/**
 * Without `cual` the selector ends in a space, which selector parsing ignores, so it then matches
 * the block itself.
 */
const en = (bloque: string, cual = '') => `[data-bloque="${bloque}"] ${cual}`;
/**
 * The child combinator keeps to the block's own row of buttons and leaves out the rows that belong
 * to items inside it.
 */
const pie = (bloque: string) => en(bloque, '> .botones-tarjeta');

/** Lo que se pica está quieto. */
const SIN_DESLIZARSE = `
  window.llevar = Element.prototype.scrollIntoView;
  Element.prototype.scrollIntoView = function (como) {
    llevar.call(this, { ...como, behavior: 'instant' });
  };`;

/** La hoja abierta en la calidad de ese despacho; `mandados` es lo que se le pidió a la nube. */
async function abrir(t: TestContext, datos: FirmQuality, legajo?: InspectionPrefill) {
  const mandados: FirmQualityChange[] = [];
  // Handlers read these fields when a call arrives, so a test changes the cloud's behaviour by
  // assigning to them; replacing `espera` does not release a request already waiting on the
  // earlier promise.
  const nube = {
    datos,
    legajo,
    falla: '',
    espera: Promise.resolve(),
    lectura: Promise.resolve(),
    /** Lo anota, y la respuesta no llega a tiempo. */
    tarda: '',
    sinLeer: false,
  };
  const pagina = await abrirTodo(
    {
      cuenta: () => ({ resumen: 'Norte' }),
      // `sinLeer` makes reading fail on its own, apart from saving, which is how a test leaves the
      // page unable to find out whether a late save went through.
      calidadDespacho: () => (nube.sinLeer ? { error: 'No.' } : { datos: nube.datos }),
      async calidadInspeccion() {
        await nube.lectura;
        return nube.legajo ?? { sinCarpeta: true };
      },
      async calidadMandar(pedido: FirmQualityChange) {
        // Recorded before the wait and before any failure, so `mandados` also holds the requests
        // that were rejected or answered late.
        mandados.push(pedido);
        await nube.espera;
        if (nube.falla) return { error: nube.falla };
        // Applied to the data as they stand after the wait, so whatever changed meanwhile is kept
        // and not overwritten by an older copy.
        const queda = anotar(nube.datos, pedido);
        if ('error' in queda) return queda;
        nube.datos = queda;
        // The data were already replaced above, so with `tarda` the page receives an error for
        // something that is in fact stored. `falla`, in contrast, returns earlier and leaves the
        // data as they were.
        return nube.tarda ? { error: nube.tarda } : { ok: true, datos: queda };
      },
    },
    SIN_DESLIZARSE,
  );
  t.after(pagina.cerrar);
  await pagina.pica('#cuenta-boton');
  await pagina.hasta(`$('.calidad-bloque')`);
  // The button is outside the block, so the code climbs to the enclosing part of the sheet and
  // looks for it from there.
  await pagina.ver(
    `$('.calidad-bloque').closest('.parte-hoja').querySelector('.parte-boton').click()`,
  );
  // `escribir` is bound because tests destructure it and call it alone, which would otherwise lose
  // its window. `nube` is returned as the same object the handlers read, not a copy.
  return { ...pagina, mandados, nube, escribir: pagina.ventana.escribir.bind(pagina.ventana) };
}

/** A quien mira le falta confirmar su independencia, y le toca una inspección, después de muchas ya concluidas. */
function conPendientes(): FirmQuality {
  const datos = ejemplo(BASE, new Date(), 'titular', false);
  const { independencia: suya, inspecciones } = datos;
  // The five concluded inspections go first, ahead of the pending work. The index in the second
  // map counts the example's own list, so it is the example's first inspection that becomes the
  // viewer's. Independence has to be cleared in two places, `mia` and the viewer's entry in
  // `personas`, for the data to agree with themselves.
  return {
    ...datos,
    inspecciones: [
      ...[1, 2, 3, 4, 5].map(n => ({
        ...inspecciones[0]!,
        id: `vieja${n}`,
        mia: false,
        concluida: '2020-03-01T18:00:00Z',
        hallazgos: [],
      })),
      ...inspecciones.map((una, n) => (n === 0 ? { ...una, mia: true } : una)),
    ],
    independencia: {
      ...suya,
      mia: null,
      personas: suya.personas.map(una => (una.yo ? { ...una, fecha: null } : una)),
    },
  };
}

// Two copies of one deficiency under way differ just in who carries the action, so the extra
// button and the notice can come from nothing but the name that is no longer in the team.
test('si se fue quien llevaba lo que corrige una deficiencia, se dice y se le da a alguien más', async t => {
  const datos = ejemplo(BASE, new Date(), 'titular', false);
  const una = datos.deficiencias.find(({ estado }) => estado === 'en_curso')!;
  const [sigue, seFue] = [
    { ...una, id: 'sigue' },
    { ...una, id: 'seFue' },
  ];
  // Assigns a new array instead of editing the action, because both copies are shallow and share
  // the original one; a change in place would also alter `sigue`.
  seFue.acciones = [{ ...una.acciones[0]!, responsable: 'Quien se fue' }];
  const { ver } = await abrir(t, { ...datos, deficiencias: [sigue, seFue] });
  const botones = (id: string) => ver(`textos('[data-id="${id}"] button')`);
  assert.deepEqual(await botones('sigue'), ['Anotar la prueba']);
  assert.deepEqual(await botones('seFue'), ['Anotar la prueba', 'Otra acción']);
  assert.match(await ver(`$('[data-id="seFue"]').textContent`), /Quien se fue ya no está/);
});

test('el título del bloque al que se llega no queda debajo del de su parte', async t => {
  const { ver, ventana } = await abrir(t, conPendientes());
  // En la ventana más chica, sus pastillas ocupan varios renglones.
  await ventana.ponerTamano({ ancho: 800, alto: 600 });
  // Asks which element is painted 4 pixels inside the heading's corner. If a fixed strip covered
  // it, the answer would be that strip, even though the heading's own coordinates would still look
  // right.
  const aLaVista = await ver(`(() => {
    $('${en('independencia')}').scrollIntoView({ block: 'start' });
    const titulo = $('${en('independencia', 'h4')}');
    const { left, top } = titulo.getBoundingClientRect();
    return document.elementFromPoint(left + 4, top + 4) === titulo;
  })()`);
  // The size goes back before the assertion, so a failure cannot skip it.
  await ventana.ponerTamano({ ancho: 1280, alto: 840 });
  assert.equal(aLaVista, true);
});

// Follows the accent button as it moves: first the pending confirmation, then whichever box is
// open, and at the end the inspection, once independence is confirmed. Every check expects a list
// of exactly one text.
test('hay un solo botón principal: lo más urgente, o el de la caja abierta', async t => {
  const datos = conPendientes();
  // The text has no final full stop, and the match below expects one before the next sentence, so
  // the page has to supply it.
  Object.assign(datos.deficiencias[0]!.acciones[0]!, { texto: 'Se capacita a todos' });
  const { ver, pica, hasta, mandados } = await abrir(t, datos);
  assert.match(await ver(`$('${en('deficiencias')}').textContent`), /a todos\. La lleva /);
  assert.deepEqual(await ver(PRINCIPALES), ['Confirmarla']);
  await pica(`${pie('matriz')} > :first-child`);
  assert.deepEqual(await ver(PRINCIPALES), ['Agregarlo']);
  await pica(`${pie('deficiencias')} > button`);
  assert.deepEqual(await ver(PRINCIPALES), ['Anotarla'], 'una caja a la vez');
  await pica('.calidad-caja .boton-texto');
  // Quien inspecciona se escoge entre los que pueden; cancelar la pregunta deja escoger otra vez.
  await pica('[data-id="i2"] button');
  assert.deepEqual(await ver(`textos('.calidad-elegir [role="radio"]')`), ['Tú', 'Julián Ortega']);
  // The second pass repeats the same choice after cancelling; it would fail if the cancelled
  // question left the option marked or unresponsive.
  for (const _ of [1, 2]) {
    await pica('.calidad-elegir [data-valor="p2"]');
    assert.deepEqual(await ver(PRINCIPALES), ['Asignarla']);
    await pica('[data-id="i2"] .pregunta-quita .boton-texto');
  }
  await pica('.calidad-mia .boton-acento');
  await pica('.calidad-mia .pregunta-quita .boton-acento');
  await hasta(`${PRINCIPALES}.join() === 'Inspeccionarla'`);
  // One request in total: opening boxes, choosing an inspector and cancelling twice sent nothing.
  assert.deepEqual(mandados, [{ tipo: 'independencia', anio: String(new Date().getFullYear()) }]);
});

// The page opens the question for one year while the cloud has moved to the next. The first click
// sends the old year and is refused; the page must then show the new year's wording in the same
// question, and the second click sends the new one. With 2025 in the data, the requests carry 2025
// and then 2026.
test('si al confirmar la independencia ya es otro año, la misma pregunta es desde ahí la de ése', async t => {
  const datos = conPendientes();
  const { ver, pica, hasta, mandados, nube } = await abrir(t, datos);
  const { anio } = datos.independencia;
  const otro = String(Number(anio) + 1);
  await pica('.calidad-mia .boton-acento');
  const texto = loQueSeConfirma(BASE, otro);
  // The year and the text change together, because the person confirms the sentence they read and
  // it depends on the year.
  nube.datos = { ...datos, independencia: { ...datos.independencia, anio: otro, texto } };
  nube.falla = `Ya es ${otro}: lee otra vez lo que confirmas.`;
  await pica('.calidad-mia .pregunta-quita .boton-acento');
  await hasta(`$('.calidad-mia .mensaje-campo')?.textContent.startsWith('Ya es')`);
  await hasta(`$('.calidad-mia .pregunta-quita-titulo').textContent.includes('de ${otro}?')`);
  assert.ok(await ver(`$('.calidad-mia > .nota').textContent.includes('${texto}')`));
  nube.falla = '';
  await pica('.calidad-mia .pregunta-quita .boton-acento');
  await hasta(`/^Confirmaste/.test($('.calidad-mia').textContent)`);
  assert.deepEqual(
    mandados.map(uno => 'anio' in uno && uno.anio),
    [anio, otro],
  );
});

test('la matriz se aprueba con todo valorado y una conclusión; si la nube no la guarda, lo escrito se queda', async t => {
  const datos = ejemplo(BASE, new Date(), 'titular', false);
  const [primero, ...demas] = datos.matriz.sin_valorar as [string, ...string[]];
  // The cast drops the error that `anotar` can return, so this helper holds just for risks that
  // exist and can be valued.
  const valorar = (antes: FirmQuality, riesgo: string) =>
    anotar(antes, {
      tipo: 'matriz_valorar',
      riesgo,
      valor: 'bajo',
      respuesta: null,
    }) as FirmQuality;
  // Values every unvalued risk but the first by chaining `anotar` over the data. That leaves
  // exactly one, which is why the text below is in the singular.
  const { ver, pica, hasta, escribir, mandados, nube } = await abrir(
    t,
    demas.reduce(valorar, datos),
  );
  assert.match(await ver(`$('${en('matriz')}').textContent`), /falta un riesgo por valorar\./);

  await pica(`${pie('matriz')} > :last-child`);
  await pica(`[data-id="${primero}"] button`);
  await pica('.calidad-caja [data-valor="bajo"]');
  await pica('.calidad-caja .boton-acento');
  await hasta(`$('${pie('matriz')} > :last-child').textContent === 'Aprobar la matriz'`);
  assert.equal(await ver(`$('[data-id="${primero}"]').checkVisibility()`), true, 'sigue abierto');

  await pica(`${pie('matriz')} > :last-child`);
  await escribir('  Revisé   todo  ya  ');
  await pica('.calidad-caja .boton-acento');
  assert.match(await ver(MENSAJE), /^Escribe tu conclusión/);
  await escribir('y las respuestas alcanzan');
  nube.falla = 'Alguien la cambió.';
  await pica('.calidad-caja .boton-acento');
  await hasta(`${MENSAJE} === 'Alguien la cambió.'`);
  nube.falla = '';
  await pica('.calidad-caja .boton-acento');
  await hasta(`$('${en('matriz')}').textContent.includes('La aprobó Laura Medina')`);
  // Taken from the data before any risk was valued, so the test also requires that valuing risks
  // leaves `huella` unchanged.
  const { huella } = datos.matriz;
  const conclusion = 'Revisé todo ya y las respuestas alcanzan';
  const aprobar = { tipo: 'matriz_aprobar', huella, conclusion };
  // The first request is the valuation, hence the slice. The refused approval and its retry must
  // be identical, with spaces already normalised.
  assert.deepEqual(mandados.slice(1), [aprobar, aprobar]);
});

test('quien valora un riesgo tras otro con el teclado sigue en el que acaba de guardar', async t => {
  const datos = ejemplo(BASE, new Date(), 'titular', false);
  const { pica, hasta, ver } = await abrir(t, datos);
  const [id] = datos.matriz.sin_valorar;
  await pica(`${pie('matriz')} > :last-child`);
  await pica(`[data-id="${id}"] button`);
  await pica('.calidad-caja .boton-acento');
  await hasta(`!$('.calidad-caja')`);
  // Saving removes the box that had the focus. If the page did not move it to the row,
  // `activeElement` would be the body, `closest` would give null and the comparison would fail.
  assert.equal(await ver(`document.activeElement.closest('.calidad-fila')?.dataset.id`), id);
});

// The file answers every question except the last two. One is answered «no aplica», the other as a
// finding, and the box must refuse to conclude until the findings are written. The first request
// received is already the complete one, so the incomplete attempts were stopped in the page.
test('la lista de la inspección trae lo del legajo, y cada renglón es un hallazgo', async t => {
  const datos = conPendientes();
  const { preguntas } = datos;
  const puntos = Object.fromEntries(
    preguntas.map(({ id }, n) => [
      id,
      { dato: `Dato ${n}.`, sugerencia: n < preguntas.length - 2 ? ('cumple' as const) : null },
    ]),
  );
  const legajo = { objetividad: { puede: true, por_que: [] }, puntos };
  const { ver, pica, hasta, escribir, mandados } = await abrir(t, datos, legajo);
  await pica('[data-id="i1"] button');
  await hasta(`$('.calidad-caja')`);
  await pica('.calidad-caja .boton-acento');
  assert.equal(await ver(MENSAJE), 'Faltan 2 puntos por contestar.');
  // Counts fields among `.calidad-campo` siblings and ignores other children. Positions start at
  // 1, so `ultimo` is the last question and higher numbers are the fields that follow the
  // questions.
  const punto = (n: number) => `.calidad-caja :nth-child(${n} of .calidad-campo)`;
  const ultimo = preguntas.length;
  await pica(`${punto(ultimo - 1)} [data-valor="no_aplica"]`);
  // Otra caja la cierra; lo contestado sigue ahí, también si se cierra la aplicación.
  await pica(`${pie('consultas')} > button`);
  assert.match(await ver(`localStorage['varemo-borradores']`), /no_aplica/);
  await pica('[data-id="i1"] button');
  await pica(`${punto(ultimo)} [data-valor="hallazgo"]`);
  await pica(`${punto(ultimo + 3)} textarea`);
  await escribir('El informe no dice lo que se vio.');
  await pica('.calidad-caja .boton-acento');
  await hasta(`${MENSAJE}?.startsWith('Hay puntos con hallazgo')`);
  await pica(`${punto(ultimo + 1)} textarea`);
  // Set directly because it holds line breaks; no input event is fired, so concluding has to read
  // the field itself. The blank line is dropped and the spaces are collapsed, leaving two
  // findings.
  await ver(`$('${punto(ultimo + 1)} textarea').value = ' Sin  fecha \\n\\nSin firma'`);
  await pica('.calidad-caja .boton-acento');
  await hasta(`$('[data-id="i1"]').textContent.includes('2 hallazgos')`);
  const [pedido] = mandados as Extract<FirmQualityChange, { tipo: 'inspeccion_concluir' }>[];
  assert.deepEqual(pedido!.hallazgos, [
    { texto: 'Sin fecha', deficiencia: true },
    { texto: 'Sin firma', deficiencia: true },
  ]);
  // Compares by position, so the answers must be sent in the order of the questions.
  assert.deepEqual(Object.values(pedido!.respuestas).slice(-3), [
    'cumple',
    'no_aplica',
    'hallazgo',
  ]);
});

// Holds the answer to one save while the person types in another box, then releases it halfway
// through the sentence. The rest is typed without clicking again, so repainting must preserve the
// text, the focus and the cursor.
test('lo que se escribe en una caja no se pierde cuando contesta la nube lo de otra', async t => {
  const { ver, pica, hasta, escribir, nube } = await abrir(t, conPendientes());
  let contestar = () => {};
  // The promise's function runs at once, so `contestar` is already the real release by the next
  // line; the empty one above merely gives it an initial value.
  nube.espera = new Promise(listo => {
    contestar = listo;
  });
  await pica('.calidad-mia .boton-acento');
  await pica('.calidad-mia .pregunta-quita .boton-acento');
  await pica(`${pie('consultas')} > button`);
  await escribir('Un arrendamiento');
  contestar();
  await hasta(`$('.calidad-mia').textContent.startsWith('Confirmaste la tuya')`);
  await escribir(' con opción');
  assert.equal(await ver(`$('.calidad-caja textarea').value`), 'Un arrendamiento con opción');
  await pica('.calidad-caja .boton-texto');
  assert.equal(await ver(`$('${pie('consultas')}').checkVisibility()`), true);
  // Cerrarla tampoco lo pierde.
  await pica(`${pie('consultas')} > button`);
  assert.equal(await ver(`$('.calidad-caja textarea').value`), 'Un arrendamiento con opción');
});

// Each round saves a risk, opens a question while that answer is pending, and then lets it arrive.
// The question must survive, and the new value must appear in the row once the question is closed.
// Each round uses its own risk, so the second cannot pass on the first one's result.
test('la pregunta que se lee no se quita cuando contesta la nube lo de antes, y al cerrarla se ve', async t => {
  const datos = conPendientes();
  const { ver, pica, hasta, asienta, nube } = await abrir(t, datos);
  const riesgos = datos.matriz.sin_valorar.slice(0, 2).map(id => `[data-id="${id}"]`);
  const preguntas = [
    ['.calidad-mia [data-prioridad]', '.calidad-mia .pregunta-quita'],
    ['[data-id="i2"] > .botones-tarjeta button', '.calidad-elegir'],
  ] as const;
  for (const [i, [abre, pregunta]] of preguntas.entries()) {
    let contestar = () => {};
    nube.espera = new Promise(listo => {
      contestar = listo;
    });
    // The row is inside a collapsible group, which has to be open before its button can be
    // clicked.
    await ver(`$('${riesgos[i]}').closest('details').open = true`);
    await pica(`${riesgos[i]} button`);
    await pica('.calidad-caja .boton-acento');
    await pica(abre);
    contestar();
    // The check is that nothing disappears, so there is no change to wait for; the page is left to
    // settle instead.
    await asienta();
    assert.equal(await ver(`$('${pregunta}')?.checkVisibility()`), true, pregunta);
    await pica(`${pregunta} .boton-texto`);
    await hasta(`$('${riesgos[i]}').textContent.includes('Riesgo medio')`);
  }
});

// In the first half the late save is found by reading again, and the box closes as if it had been
// answered. In the second half that reading fails too, and something else is saved before the
// retry, so the page has to recognise the entry even though it is no longer the latest change.
test('lo que la nube anotó sin alcanzar a decirlo cuenta como guardado: no se anota doble', async t => {
  const { ver, pica, hasta, escribir, nube } = await abrir(t, conPendientes());
  nube.tarda = 'No se pudo guardar: la nube tardó demasiado en contestar';
  await pica(`${pie('amenazas')} > button`);
  await pica('.calidad-caja textarea');
  await escribir('Su hermano es el contralor');
  await pica('.calidad-caja .boton-acento');
  await hasta(`!$('.calidad-caja')`);
  assert.match(await ver(`$('${en('amenazas')}').textContent`), /Su hermano es el contralor/);

  // Ni se supo entonces, ni fue lo último que anotó antes de intentarlo otra vez.
  const anotar = async (que: string) => {
    await pica(`${pie('amenazas')} > button`);
    await pica('.calidad-caja textarea');
    await escribir(que);
    await pica('.calidad-caja .boton-acento');
  };
  nube.sinLeer = true;
  await anotar('Su primo es proveedor');
  await hasta(`${MENSAJE}?.includes('tardó')`);
  await pica('.calidad-caja .boton-texto');
  [nube.tarda, nube.sinLeer] = ['', false];
  await pica('.calidad-mia .boton-acento');
  await pica('.calidad-mia .pregunta-quita .boton-acento');
  await hasta(`$('.calidad-mia').textContent.startsWith('Confirmaste la tuya')`);
  // Adds no text: the box reopens with its draft, so this sends the same words again.
  await anotar('');
  await hasta(`!$('.calidad-caja')`);
  // Splitting on a text that appears once gives two pieces; a duplicate would give three.
  assert.equal(JSON.stringify(nube.datos).split('Su primo es proveedor').length, 2);
});

// The counterpart of the previous test. The first decision really failed and could not be checked;
// then a different threat receives the same words. Comparing text alone would take the first one
// as saved, so its retry has to reach the cloud and leave both decided.
test('lo que no se guardó no se da por guardado porque otra cosa diga lo mismo', async t => {
  const datos = conPendientes();
  const amenazas = ['a1', 'a2'].map(id => ({ ...datos.amenazas[0]!, id }));
  const { pica, hasta, escribir, nube } = await abrir(t, { ...datos, amenazas });
  const decidir = async (id: string, que: string) => {
    await pica(`[data-id="${id}"] > .botones-tarjeta button`);
    await pica('.calidad-caja textarea');
    await escribir(que);
    await pica('.calidad-caja .boton-acento');
  };
  [nube.falla, nube.sinLeer] = ['No hay conexión.', true];
  await decidir('a1', 'La revisa otro socio');
  await hasta(`${MENSAJE} === 'No hay conexión.'`);
  await pica('.calidad-caja .boton-texto');
  [nube.falla, nube.sinLeer] = ['', false];
  await decidir('a2', 'La revisa otro socio');
  await hasta(`!$('.calidad-caja')`);
  await decidir('a1', '');
  await hasta(`!$('.calidad-caja')`);
  assert.deepEqual(
    nube.datos.amenazas.map(una => una.decision?.texto),
    ['La revisa otro socio', 'La revisa otro socio'],
  );
});

// Builds a January situation: with 2025 as the current year, 2024 is still open with its draft and
// 2023 is concluded. Accepting the box untouched must send 2024 and the draft's paragraph, not the
// current year.
test('en enero se ve lo que se concluyó del año pasado, y se puede concluir', async t => {
  const datos = conPendientes();
  const anio = String(Number(datos.anio) - 1);
  const antes = String(Number(anio) - 1);
  const una = { anio: antes, fecha: `${antes}-12-20T17:00:00Z`, acciones: null, propuesta: null };
  const { ver, pica, mandados, hasta } = await abrir(t, {
    ...datos,
    evaluaciones: [{ ...una, conclusion: 'a', fundamento: 'Se revisó todo el año.', quien: 'Ana' }],
    anterior: { anio, borrador: { parrafos: ['Lo que se juntó de ese año.'], propuesta: 'a' } },
    puede: { ...datos.puede, evaluacion: true },
  });
  assert.match(
    await ver(`textos('${en('evaluacion', 'details')}').join()`),
    /Da seguridad razonable.*La concluyó Ana.*Se revisó todo el año/,
  );
  await pica(`${pie('evaluacion')} > button`);
  await pica('.calidad-caja .boton-acento');
  await hasta(`!$('.calidad-caja')`);
  const [pedido] = mandados as Extract<FirmQualityChange, { tipo: 'evaluacion' }>[];
  assert.deepEqual([pedido!.anio, pedido!.fundamento], [anio, 'Lo que se juntó de ese año.']);
});

test('la del año pasado que no salió limpia se lee donde lleva su aviso, sin buscarla', async t => {
  const datos = conPendientes();
  const anio = String(Number(datos.anio) - 1);
  const { ver } = await abrir(t, {
    ...datos,
    evaluaciones: [
      {
        anio,
        fecha: `${datos.anio}-01-12T17:00:00Z`,
        conclusion: 'b',
        propuesta: null,
        fundamento: 'Se revisó todo.',
        acciones: 'Se revisa antes de cerrar.',
        quien: 'Ana',
      },
    ],
    anterior: { anio, borrador: { parrafos: [], propuesta: null } },
  });
  // `innerText` leaves out text that is not displayed, such as the content of a closed group, so
  // the match proves it can be read without opening anything. The `s` flag lets the pattern cross
  // line breaks.
  assert.match(
    await ver(`$('[data-bloque="evaluacion"]').innerText`),
    /todavía no se concluye.*Lo que se hace: Se revisa antes de cerrar/s,
  );
});

// Both clicks on the inspection wait on the same held reading, with a repaint between them caused
// by confirming independence. When the reading is released, the two continuations must end in a
// single box.
test('la lista de la inspección se abre una vez, aunque la parte se pinte mientras se lee su legajo', async t => {
  const { ver, pica, hasta, nube } = await abrir(t, conPendientes());
  let leido = () => {};
  nube.lectura = new Promise(listo => {
    leido = listo;
  });
  await pica('[data-id="i1"] [data-prioridad]');
  await pica('.calidad-mia [data-prioridad]');
  await pica('.calidad-mia .pregunta-quita .boton-acento');
  await hasta(`$('.calidad-mia').textContent.startsWith('Confirmaste la tuya')`);
  await pica('[data-id="i1"] [data-prioridad]');
  leido();
  await hasta(`$('.calidad-caja') && !$('[data-id="i1"]').textContent.includes('Leyendo')`);
  assert.equal(await ver(`document.querySelectorAll('.calidad-caja').length`), 1);
});

// The list first opens without a folder. The file is supplied afterwards, and the button in the
// box's foot makes it be read; the longer list must then show its beginning, so its top edge has
// to be inside the window.
test('al elegir la carpeta, la lista de la inspección se lee desde el principio; Escape la cierra', async t => {
  const { ver, pica, hasta, nube, ventana } = await abrir(t, conPendientes());
  await pica('[data-id="i1"] [data-prioridad]');
  await hasta(`$('.calidad-caja')`);
  await ventana.tecla('Escape');
  await hasta(`!$('.calidad-caja')`);
  await pica('[data-id="i1"] [data-prioridad]');
  await hasta(`$('.calidad-caja')`);
  nube.legajo = { objetividad: { puede: true, por_que: [] }, puntos: {} };
  await pica('.calidad-caja .pregunta-pie > .boton-texto');
  await hasta(`$('.calidad-caja').textContent.includes('Cada punto trae lo que su legajo')`);
  assert.ok(await ver(`$('.calidad-caja').getBoundingClientRect().top > 0`));
});

test('si alguien más cambió lo que se contesta, se ve lo que hay ahora y lo escrito se queda', async t => {
  const datos = conPendientes();
  const { ver, pica, hasta, escribir, mandados, nube } = await abrir(t, datos);
  const { id, fecha: antes } = datos.matriz.componentes[0]!.riesgos[0]!;
  // Simulates another person's save together with the refusal it causes. The data are cloned first
  // so that `datos` stays intact, and the name doubles as the date, which makes it easy to
  // recognise later in `visto`.
  const loCambia = (quien: string, valor: 'alto' | 'bajo') => {
    const queda = { valor, respuesta: `Lo revisa ${quien}.`, quien, fecha: quien };
    nube.datos = structuredClone(nube.datos);
    Object.assign(nube.datos.matriz.componentes[0]!.riesgos[0]!, queda);
    nube.falla = `${quien} lo valoró.`;
  };
  await ver(`$('[data-id="${id}"]').closest('details').open = true`);
  await pica(`[data-id="${id}"] button`);
  await pica('.calidad-caja textarea');
  await escribir('Lo mío');
  loCambia('Ana', 'bajo');
  await pica('.calidad-caja .boton-acento');
  await hasta(`$('[data-id="${id}"]').textContent.includes('Lo revisa Ana.')`);
  assert.equal(await ver(MENSAJE), 'Ana lo valoró.');
  assert.match(await ver(`$('.calidad-caja textarea').value`), /Lo mío/);
  nube.falla = '';
  await pica('.calidad-caja .boton-acento');
  await hasta(`!$('.calidad-caja')`);
  // Each request states which version the person had in view: first the original date, then the
  // one shown after the refusal. Were the old date sent again, the retry could not be told from
  // one made without seeing the change.
  assert.deepEqual(
    mandados.map(uno => 'visto' in uno && uno.visto),
    [antes, 'Ana'],
  );

  // Una pregunta se queda con su frase; lo nuevo se ve al cerrarla.
  await pica('.calidad-mia .boton-acento');
  loCambia('Luis', 'alto');
  await pica('.calidad-mia .pregunta-quita .boton-acento');
  await hasta(`$('.calidad-mia .mensaje-campo').textContent === 'Luis lo valoró.'`);
  await pica('.calidad-mia .pregunta-quita .boton-texto');
  await hasta(`$('[data-id="${id}"]').textContent.includes('Lo revisa Luis.')`);
});

// The reason arrives in the third person and the message must turn it into the second. With the
// viewer ruled out, assigning is the one button left. The added names make a list long enough to
// wrap, and all options must share a single width.
test('a quien no la puede inspeccionar y le toca asignarla, se le ofrece dársela a otra persona', async t => {
  const legajo = { objetividad: { puede: false, por_que: ['la firmó'] }, puntos: {} };
  const datos = conPendientes();
  const [una, otra] = datos.inspecciones.slice(-2);
  const mas = ['María Fernanda Castañeda', 'José Antonio Villalobos', 'Sofía Núñez'].map(
    (nombre, n) => ({ id: `m${n}`, nombre, por_que: [] }),
  );
  const inspecciones = [{ ...una!, elegibles: [...otra!.elegibles!, ...mas] }];
  const { ver, pica, hasta } = await abrir(t, { ...datos, inspecciones }, legajo);
  await pica('[data-id="i1"] [data-prioridad]');
  const dice = `$('[data-id="i1"] .mensaje-campo')?.textContent`;
  await hasta(`${dice}?.endsWith('Asígnala a otra persona.')`);
  assert.match(String(await ver(dice)), /^No puedes inspeccionarla: la firmaste\./);
  assert.deepEqual(await ver(`textos('[data-id="i1"] button')`), ['Asignarla a otra persona']);
  await pica('[data-id="i1"] button');
  const anchos = `new Set([...document.querySelectorAll('.calidad-elegir [role="radio"]')].map(b => b.offsetWidth)).size`;
  assert.equal(await ver(anchos), 1, 'la última no queda estirada');
});

// A draft must keep just what the person changed. The actions are typed and the reasoning left as
// suggested; after the suggestion changes in the cloud, reopening shows the new reasoning beside
// the typed actions.
test('al volver a una caja está lo que la persona escribió, y lo demás como se sugiere hoy', async t => {
  const datos = conPendientes();
  const { ver, pica, hasta, escribir, nube } = await abrir(t, {
    ...datos,
    puede: { ...datos.puede, evaluacion: true },
  });
  const evaluar = `${pie('evaluacion')} > :last-child`;
  const textos = `[...document.querySelectorAll('.calidad-caja textarea')].map(una => una.value)`;
  await pica(evaluar);
  await pica('.calidad-caja [aria-label^="Lo que se hace"]');
  await escribir('Se capacita al equipo');
  await pica('.calidad-caja .boton-texto');
  nube.datos = { ...nube.datos, borrador: { ...datos.borrador, parrafos: ['Ya nada espera.'] } };
  // Confirming independence serves here to bring the new data to the page, since its answer
  // carries all of them.
  await pica('.calidad-mia [data-prioridad]');
  await pica('.calidad-mia .pregunta-quita .boton-acento');
  await hasta(`$('.calidad-mia').textContent.startsWith('Confirmaste la tuya')`);
  await pica(evaluar);
  assert.deepEqual(await ver(textos), ['Ya nada espera.', 'Se capacita al equipo']);

  const anotar = `${pie('amenazas')} > button`;
  await pica(anotar);
  await pica('.calidad-caja [data-valor="incumplimiento"]');
  await pica('.calidad-caja textarea');
  await escribir('Se prestó dinero');
  await pica('.calidad-caja .boton-texto');
  await pica(anotar);
  assert.deepEqual(await ver(textos), ['Se prestó dinero']);
  assert.deepEqual(await ver(PRINCIPALES), ['Anotarlo']);
});

test('lo que se acaba de anotar o de acabar se ve, aunque su lista ya lo guarde con los demás', async t => {
  const datos = ejemplo(BASE, new Date(), 'titular', false);
  // Six copies of the first item with distinct ids, so that the lists are long enough to put some
  // of their items away.
  const seis = <T>([una]: readonly T[]) => [1, 2, 3, 4, 5, 6].map(n => ({ ...una!, id: `x${n}` }));
  const { ver, pica, hasta, escribir, asienta } = await abrir(t, {
    ...datos,
    consultas: seis(datos.consultas),
    deficiencias: seis(datos.deficiencias),
  });
  // La página se desliza como con la gente: la pregunta que se cierra la podía regresar.
  await ver('void (Element.prototype.scrollIntoView = llevar)');
  // Waits for the box to close and the scrolling to finish, then checks that the item's title is
  // what is painted at its own position. A missing item gives false; one that is folded away or
  // covered does too.
  const seVe = async (id: string) => {
    await hasta(`!$('.calidad-caja')`);
    await asienta();
    return ver(`(() => {
      const suyo = $('[data-id="${id}"] strong');
      const { left, top } = suyo?.getBoundingClientRect() ?? { left: 0, top: 0 };
      return suyo !== null && document.elementFromPoint(left + 4, top + 4) === suyo;
    })()`);
  };
  await pica(en('deficiencias', '[data-id="x1"] button'));
  await pica('.calidad-caja textarea');
  await escribir('Se revisaron tres y ya no pasa');
  await pica('.calidad-caja .boton-acento');
  assert.equal(await seVe('x1'), true);

  await pica(`${pie('consultas')} > button`);
  for (const n of [1, 2, 3, 4]) {
    await pica(`.calidad-caja :nth-child(${n} of .calidad-campo) textarea`);
    await escribir('Lo que se consultó');
  }
  await pica('.calidad-caja .boton-acento');
  // This id is given by `anotar` to the new consultation; it is not one of the copies made above.
  assert.equal(await seVe('c8'), true);
});
