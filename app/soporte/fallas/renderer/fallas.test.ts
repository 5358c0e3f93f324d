// La tarjeta de una falla y «Ver lo que se mandó», en la página de verdad.
import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { abrirTodo, type Prueba } from '../../../casa/renderer/de-prueba.ts';
import type { FailureCard, FallaMandada } from '../comun/registros.ts';

let pagina: Prueba;
/**
 * Cards the page has not yet marked as seen, playing the part of the main process. The page asks
 * for one at a time and gets the last added.
 */
let porVer: FailureCard[] = [];
let mandada: FallaMandada | null = null;

before(async () => {
  pagina = await abrirTodo({
    fallaActualizacion: () => porVer.at(-1) ?? null,
    fallaMandada: () => mandada,
    // Closing a card reports its clave here, and the page then asks again. Dropping it from porVer
    // is what makes the other card come up next instead of the same one.
    fallaVista: (vista: string) => {
      porVer = porVer.filter(({ clave }) => clave !== vista);
      return true;
    },
  });
});
after(() => pagina.cerrar());

const tarjeta = (clave: string, mas: Partial<FailureCard> = {}): FailureCard => ({
  clave,
  titulo: `Falló ${clave}`,
  texto: 'Ya se avisó.',
  folio: 'D-1',
  ...mas,
});
/**
 * Queues the card once per clave but pushes it to the page every time, so a second arrival of the
 * same clave can update the card on screen.
 */
const llega = (una: FailureCard) => {
  if (!porVer.some(({ clave }) => clave === una.clave)) porVer.push(una);
  return pagina.ver(`mostrarFallaActualizacion(${JSON.stringify(una)})`);
};
const clic = (selector: string) => pagina.ver(`$('${selector}').click()`);
/**
 * Null while the card is hidden, otherwise title, pill and button text, in that order.
 */
const dice = () =>
  pagina.ver<string[] | null>(
    `seVe('#falla-actualizacion') ? textos('#falla-actualizacion :is(.aviso-rotulo, .chip, #falla-actualizacion-ver)') : null`,
  );

test('las tarjetas salen una a la vez, y cada una dice en qué va', async () => {
  await llega(tarjeta('a', { pendiente: true, folio: null }));
  assert.deepEqual(await dice(), ['Falló a', 'Por avisar', 'Ver lo que se va a mandar']);
  // With 'a' on screen, 'b' is not drawn, but it stays in porVer and so can be fetched later.
  await llega(tarjeta('b', { folio: null }));
  assert.equal((await dice())![0], 'Falló a');
  // Ya salió, y la persona estaba en otra pantalla: es la misma, con su folio.
  await pagina.ver(`mostrar('alta')`);
  // The update is accepted on another screen because 'a' is still the visible card; a card with a
  // different clave would be ignored. The default folio D-1 moves it from waiting to sent.
  await llega(tarjeta('a'));
  await pagina.ver(`mostrar('asistente')`);
  assert.deepEqual(await dice(), ['Falló a', 'Ya se avisó', 'Ver lo que se mandó']);
  // Unfolds the card first, so that the later check that 'b' comes out folded really proves that
  // closing resets the fold.
  await clic('#falla-actualizacion .aviso-cabeza');
  await clic('#falla-actualizacion-listo');
  // Waits instead of asserting at once: 'b' appears after two asynchronous answers, the one to
  // fallaVista and then the one to fallaActualizacion.
  await pagina.hasta(`$('#falla-actualizacion-titulo').textContent === 'Falló b'`);
  assert.equal(await pagina.ver(`seVe('#falla-actualizacion-texto')`), false, 'sale plegada');
  assert.deepEqual(await dice(), ['Falló b', 'Sin avisar', 'Ver lo que no se pudo mandar']);
  // Sólo se quita la que ya no es cierta.
  await llega(tarjeta('a', { yaPaso: true }));
  assert.equal((await dice())![0], 'Falló b');
  // This one matches the visible clave, so the card closes. The question that follows gets the
  // stored 'a' marked yaPaso, which is not drawn either, and the panel stays empty.
  await llega(tarjeta('b', { yaPaso: true }));
  assert.equal(await dice(), null);
});

test('se ve justo lo que se mandó, o por qué no salió, sin mandar nada otra vez', async () => {
  const previa = {
    titulo: '',
    falla: 'Un papel no pudo terminar.',
    filas: [],
    nota: '',
    preparar: [],
    app: [],
    actualizador: [],
    shipit: [],
    corrida: ['KeyError'],
  };
  // Each case gives the fields that differ from nada, the expected title and a piece of the
  // expected text. The null case stands for a record that can no longer be found.
  const casos: readonly [Partial<FallaMandada> | null, string, RegExp][] = [
    [{ noSalio: true }, 'Lo que no se pudo mandar', /no salió, y queda anotado en esta compu/],
    [{ pendiente: true }, 'Lo que se va a mandar', /Sin internet: se manda solo/],
    [{ pendiente: true, porTope: true }, 'Lo que se va a mandar', /en cuanto se pueda/],
    [{ folio: 'D-7F3A9C' }, 'Lo que se mandó', /Recibido, D-7F3A9C\./],
    [null, 'Lo que se mandó', /Ya no está en esta compu lo que se mandó\./],
  ];
  const nada = { folio: null, pendiente: false, porTope: false, noSalio: false };
  for (const [caso, titulo, texto] of casos) {
    // Null has to stay null rather than turn into an object of defaults, or the last case would
    // not reach the branch for a missing record.
    mandada = caso && { ...nada, previa, ...caso };
    // Passing a card explicitly opens its sheet without closing or needing a visible card.
    await pagina.ver(`verFallaMandada({ clave: 'x', origen: 'papel', sub: 'Un papel' })`);
    assert.equal(await pagina.ver(`$('#diagnostico-titulo').textContent`), titulo);
    assert.match(await pagina.ver(`$('#diagnostico').textContent`), texto);
    await clic('#diagnostico-mandar');
    assert.equal(await pagina.ver(`seVe('#diagnostico')`), false);
  }
});
