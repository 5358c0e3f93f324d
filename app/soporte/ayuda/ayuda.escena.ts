// Dónde se lee a quién escribirle y el aviso de privacidad: «Comentarios» y cada parte de «Tu cuenta» que junta o manda
// datos de alguien.

import { conSuAviso, elCorreo, loQueSeAbrio } from '../../../photo/ayuda.ts';
import { type Marco, recorrido } from '../../../photo/marco.ts';
import { foto as portapapeles } from '../../asistente/chat/principal/ejemplo.ts';
import { foto as deLaNube } from '../../cimientos/nube/principal/ejemplo.ts';
import { CORREO } from '../../cimientos/texto/comun/soporte.ts';

/**
 * Runs against example data: the clipboard and the opened address are read back from records kept
 * by the examples, so the foot's two buttons can be checked by their effect and not just by their
 * look.
 */
async function enComentarios(marco: Marco): Promise<void> {
  const { pon, clicEn, esperaHoja, dice, revisa, foto } = marco;
  const PIE = '#comentario-ayuda-pie';
  // Clears the recorded copy first; otherwise a value left by an earlier scene could make the
  // later comparison pass without the button working.
  pon(portapapeles, { copiado: null });
  await clicEn('#comentarios-boton');
  await clicEn('#comentarios-menu [data-tipo="error"]');
  await esperaHoja('comentario');
  await elCorreo(marco, PIE, '¿Prefieres escribirnos un correo?');
  await conSuAviso(marco, PIE, 'en Comentarios');
  await revisa('Comentarios, con el correo y el aviso');
  await foto('j-comentarios');
  // The result is dropped on purpose: the answer that counts is the one read after the two clicks
  // below.
  loQueSeAbrio();
  await clicEn(`${PIE} .correo-soporte .boton-vidrio`);
  await clicEn(`${PIE} .correo-soporte .boton-texto`);
  const copiado = portapapeles.copiado?.texto;
  const abierto = loQueSeAbrio();
  dice(
    copiado === CORREO && abierto === 'correo',
    `«Copiar» copia el correo y «Escribir» abre uno nuevo (${copiado}, ${abierto})`,
  );
  await clicEn('#comentario-cerrar');
}

/** Marca esa parte de «Tu cuenta» cuando ya se lee `dice`, y contesta cómo nombrarla. */
async function parte({ js, hasta }: Marco, titulo: string, dice: string): Promise<string> {
  // This is source text for the page, pasted into three places below. `titulo` goes inside single
  // quotes and must match the heading exactly, so a title with an apostrophe would break the
  // expression.
  const suya = `[...document.querySelectorAll('#cuenta-cuerpo > .parte-hoja')]
    .find(una => una.querySelector('h3').textContent === '${titulo}')`;
  // While the part is not drawn yet, `?.` gives undefined, which counts as not ready, so the wait
  // goes on instead of failing.
  await hasta(`(${suya})?.querySelector('.parte-cuerpo').innerText.includes('${dice}')`);
  // The old mark goes before the new one is set, so `[data-foto]` names a single part. A selector
  // returned by an earlier call therefore points to the latest part marked.
  await js(`document.querySelector('[data-foto]')?.removeAttribute('data-foto'),
    (${suya}).dataset.foto = '', (${suya}).scrollIntoView({ block: 'center' })`);
  return '[data-foto]';
}

export const ayuda = recorrido({ nombre: 'ayuda', etiqueta: 'j' }, async marco => {
  const { js, pon, dice, clicEn, diseno, hasta, lee, revisa, foto } = marco;
  await enComentarios(marco);

  pon(deLaNube, { cuenta: 'copia' });
  await clicEn('#cuenta-boton');
  const personas = await parte(marco, 'Personas del despacho', 'Aviso de privacidad');
  await conSuAviso(marco, personas, 'junto al nombre de quien se invita');
  await diseno('Tu cuenta, el aviso al invitar');
  await foto('j-aviso-invitar');

  const celular = await parte(marco, 'Tu celular', 'Aviso de privacidad');
  await conSuAviso(marco, celular, 'antes de conectar un celular');
  await diseno('Tu cuenta, el aviso del celular');
  await foto('j-aviso-celular');

  const suya = await parte(marco, 'Ayuda', 'escríbenos');
  await elCorreo(marco, suya, '¿Algo no funciona? Repórtalo en “Comentarios” o escríbenos:');
  // Both facts come from one trip to the page: whether the marked part is the last one, and how
  // many privacy notices it holds.
  const [ultima, avisos] = await js(cual => {
    const partes = [...document.querySelectorAll('#cuenta-cuerpo > .parte-hoja')];
    const ayuda = document.querySelector(cual)!;
    return [partes.at(-1) === ayuda, ayuda.querySelectorAll('.aviso-privacidad').length] as const;
  }, suya);
  dice(ultima && avisos === 0, 'la ayuda va al final de Tu cuenta, sin otro aviso');
  const OFRECE = `${suya} [data-ejemplo]`;
  // The offer may be in the page before it shows, so this waits for a button that is really
  // visible before reading it.
  await hasta(`document.querySelector('${OFRECE} button')?.checkVisibility()`);
  const oferta = await lee(OFRECE);
  await revisa('Tu cuenta, la ayuda');
  await foto('j-cuenta-ayuda');
  await clicEn(`${OFRECE} button`);
  // The question takes the place of the offer in the same container, so the same selector gives a
  // different reading after the click.
  const pregunta = await lee(OFRECE);
  marco.crearDice('gustos2')(
    oferta?.texto.includes('no toca tus auditorías') &&
      JSON.stringify(oferta.botones) === '[["Probar con una auditoría de ejemplo",""]]' &&
      pregunta?.texto.includes('¿Abrir una auditoría de ejemplo?') &&
      pregunta.botones.map(([texto]) => texto).join() === 'Cancelar,Abrir la auditoría de ejemplo',
    `con auditorías de verdad, la ayuda ofrece la de ejemplo, de secundaria, y pregunta antes de armarla (${JSON.stringify([oferta, pregunta?.botones])})`,
  );
  await clicEn(`${OFRECE} .pregunta-quita .boton-texto`);
});
