// El renglón de un pendiente: lo que pregunta, lo que recomienda el asistente y cómo se contesta.

import { vaJunto } from '../../../cimientos/panel/comun/estados.ts';
import { notaDeLoQueDijeron } from '../../../cimientos/panel/renderer/dijeron.ts';
import { laQueSeVe, miNombre } from '../../../cimientos/panel/renderer/en_esta.ts';
import { nombreDeRubro } from '../../../cimientos/panel/renderer/rubro.ts';
import { renglonTitulo } from '../../../cimientos/piezas/renderer/comunes.ts';
import { boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { conPregunta } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { loQueSeAcepta } from '../../../cimientos/texto/comun/aceptar.ts';
import { conPunto } from '../../../cimientos/texto/comun/frases.ts';
import { botonesNorma } from '../../../fuentes/leyes/renderer/citas.ts';
import { platicar } from '../../platicas/renderer/platicar.ts';
import { dondeVa } from '../comun/palabras.ts';
import type { Fundamento, Pendiente } from '../comun/panel.ts';
import { type Repetido, SIN_CUANTO } from '../comun/peso.ts';
import { botonesDeApartado, seUsaEnOtra } from './apartado.ts';
import { avisoDe } from './aviso.ts';
import { asiADistancia, enLaCopia, preguntaAsiDistancia } from './de_copia.ts';
import { abrirPendiente } from './hoja.ts';
import {
  loDecideOtro,
  preguntaAsi,
  quienLoDecide,
  responder,
  suyasDe,
  yaNoSeContestan,
} from './responder.ts';

/**
 * The name is checked at the click, not when the row is painted. With a name, the callback hands
 * back the question and the action for a yes. Without one it opens the sheet, where the name can
 * be typed, and returns null because there is nothing to ask in the row. The id in the key tells
 * one row's question from another's.
 */
function botonAsi(p: Pendiente): HTMLElement {
  return conPregunta(boton('boton-acento', 'Así'), `asi:${p.id}`, () => {
    // Read when the question opens, so the answer goes to the audit that was showing then, even if
    // the panel moves to another one before the confirmation.
    const trabajo = laQueSeVe();
    if (miNombre()) return { q: preguntaAsi(p), alSi: () => responder(p, trabajo) };
    abrirPendiente(p);
    return null;
  });
}

/** En una copia se decide a distancia; lo que ya salió dice cómo va. */
function botonesEnLaCopia(p: Pendiente, suyo: NonNullable<ReturnType<typeof enLaCopia>>) {
  const asi = () => {
    const elAsi = boton('boton-acento a-distancia', 'Así');
    elAsi.dataset.hace = 'asi-distancia';
    return conPregunta(elAsi, `asi-distancia:${p.id}`, () => ({
      q: preguntaAsiDistancia(p),
      alSi: () => asiADistancia(p),
    }));
  };
  const platicarlo = () =>
    boton('boton-vidrio a-distancia', 'Platicarlo', () => abrirPendiente(p, { escribir: true }));
  // The pill of the decision goes before the pill of what was written. With neither, the list is
  // empty and the first entry returned below is false instead of an empty strip.
  const chips = [...(suyo.ya ? [suyo.ya.pastilla] : []), ...(suyo.escrito ? [suyo.escrito] : [])];
  return [chips.length > 0 && pastillas(chips), suyo.asi && asi(), suyo.escribir && platicarlo()];
}

function titulo(p: Pendiente): HTMLElement {
  const suyo = nodo('button', 'nombre-papel boton-titulo', `${p.id} · ${p.titulo}`);
  suyo.title = 'Ver el detalle';
  suyo.addEventListener('click', () => abrirPendiente(p));
  return suyo;
}

/** Lo recomendado se acepta con un clic; cualquier otra cosa se platica. */
function botonesDe(p: Pendiente): HTMLElement[] {
  // Order matters here: an answered item, or one that someone else decides, gets no buttons even
  // if it has a set-aside document, and a set-aside document wins over a recommendation, so it is
  // never accepted with a plain “Así”.
  if (p.contestada || loDecideOtro(p)) return [];
  if (p.apartado) return botonesDeApartado(p, p.apartado);
  return p.recomendacion ? [botonAsi(p)] : [];
}

/** De varios pasos, cuáles son: enteros se leen en su hoja. */
const loQueRecomienda = ({ pasos, recomendacion }: Pendiente) =>
  pasos.length > 0
    ? pasos.map(({ que }, n) => `${n + 1}. ${que}`).join(' · ')
    : loQueSeAcepta(recomendacion);

/** Con dónde leer la norma, mientras nadie la verifique. */
function enQueSeBasa({ cita, verificado }: Fundamento): HTMLElement {
  const falta = verificado ? '' : ' (por verificar)';
  const suyo = nodo('p', 'fundamento-papel', `Fundamento: ${cita}${falta}`);
  // Each button is preceded by its own space: two of them give space, button, space, button after
  // the citation.
  return falta ? con(suyo, ...botonesNorma(cita, suyo).flatMap(uno => [' ', uno])) : suyo;
}

export function filaPendiente(p: Pendiente, repetido: Repetido): HTMLElement {
  const { id, cuanto, fundamento, materialidad } = p;
  const recomendacion = loQueRecomienda(p);
  const chips = suyasDe(p, repetido);
  const suyas = chips.length > 0 && pastillas(chips);
  // Decides where the pills go. The two complementary conditions below place them either in the
  // title line or under the place line, never in both.
  const junto = vaJunto(chips);
  const donde = dondeVa(p, nombreDeRubro);
  const copia = enLaCopia(p);
  // Quien no lo decide lo puede platicar mientras nadie lo conteste, donde haya con quién.
  const sePlatica = !p.contestada && (copia ? copia.escribir : yaNoSeContestan() === null);
  // False when the item can't be discussed; otherwise whatever quienLoDecide answers. A text here
  // is shown as a note and also silences seUsaEnOtra, so a reader who doesn't decide isn't asked
  // to confirm anything.
  const deOtro = sePlatica && quienLoDecide(p);
  const fila = nodo('div', 'fila-lista fila-papel fila-pendiente');
  fila.dataset.pendiente = id;
  fila.dataset.pesa = materialidad;
  return con(
    fila,
    renglonTitulo(titulo(p), junto && suyas),
    donde && nodo('p', 'rubro-papel tal-cual', donde),
    !junto && suyas,
    cuanto &&
      !(repetido.sinCuanto && cuanto === SIN_CUANTO) &&
      nodo('p', 'pendiente-cuanto', cuanto),
    fundamento.cita && enQueSeBasa(fundamento),
    p.dijeron && notaDeLoQueDijeron(p.dijeron),
    recomendacion && nodo('p', 'recomienda-papel', `Recomiendo: ${conPunto(recomendacion)}`),
    p.aviso && avisoDe(p.aviso, p),
    deOtro && nodo('p', 'nota nota-papel', deOtro),
    !copia && sePlatica && !deOtro && seUsaEnOtra(p),
    con(
      nodo('div', 'botones-pendiente'),
      ...(copia
        ? botonesEnLaCopia(p, copia)
        : [...botonesDe(p), boton('boton-vidrio', 'Platicarlo', () => platicar({ pendiente: p }))]),
    ),
  );
}

/** En su rubro, el que ya salió completo arriba. */
export function filaRepetida(p: Pendiente): HTMLElement {
  // Carries neither the pending id nor the fila-pendiente class, so a lookup by data-pendiente
  // finds only the full row above. Its title still opens the same sheet.
  const fila = nodo('div', 'fila-lista fila-papel');
  return con(
    fila,
    titulo(p),
    nodo('p', 'nota chica', 'También sale arriba, entre lo que detiene el trabajo y lo que pesa'),
  );
}
