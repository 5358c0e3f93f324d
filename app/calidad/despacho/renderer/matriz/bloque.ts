// Los objetivos de calidad del despacho, lo que los podría hacer fallar y lo que se hace para evitarlo.

import { plural } from '../../../../cimientos/nube/comun/palabras.ts';
import { con, parrafoConEtiqueta } from '../../../../cimientos/piezas/renderer/nodo.ts';
import { llevarA } from '../../../../cimientos/piezas/renderer/teclado/llevar.ts';
import { enumerar } from '../../../../cimientos/texto/comun/enumerar.ts';
import { diaEnLetra } from '../../../../cimientos/texto/comun/fecha.ts';
import type { FirmQuality } from '../../comun/puente.ts';
import type { Matriz, Objetivo, Riesgo, ValorDeRiesgo } from '../../comun/registros.ts';
import {
  bloque,
  boton,
  botones,
  chips,
  detalle,
  etiquetado,
  fila,
  lista,
  plegado,
} from '../piezas.ts';
import { agregarRiesgo, aprobarMatriz, valorarRiesgo } from './cajas.ts';

/**
 * Paints the firm's quality matrix: how its approval stands, the counts, one fold per objective
 * with its risks, the approval record and the buttons. bloqueMatriz passes the same data down
 * through pliegueDe to filaDeRiesgo, and nothing here changes it; the boxes opened by the buttons
 * send the change, and the section is then painted again from the reply. Fold keys have the form
 * "matriz:" plus the objective's id, the same key valorarRiesgo and agregarRiesgo give to mandar,
 * and that match is what keeps the right fold open after saving.
 */
const VALORES: Readonly<Record<ValorDeRiesgo, string>> = {
  alto: 'Riesgo alto',
  medio: 'Riesgo medio',
  bajo: 'Riesgo bajo',
  no_aplica: 'No aplica',
};
/**
 * Each phrase continues the sentence begun in comoVa, so it starts in lower case and has no full
 * stop.
 */
const PORQUE: Readonly<Record<Matriz['porque'][number], string>> = {
  cambio: 'algo de la matriz cambió',
  socios: 'cambiaron los socios del despacho',
  anio: 'pasó más de un año',
};

function comoVa({ estado, porque, aprobaciones, sin_valorar: { length: faltan } }: Matriz): string {
  // The last approval is treated as the current one, which relies on the list running from oldest
  // to newest; registro reverses it for the same reason. An empty list gives undefined.
  const ultima = aprobaciones.at(-1);
  // The state 'sin_aprobar' falls through to the texts below even if earlier approvals exist, and
  // so does any state without an approval to quote.
  if (estado !== 'sin_aprobar' && ultima) {
    const { quien, fecha, version } = ultima;
    const cuando = diaEnLetra(fecha);
    if (estado === 'aprobada') return `La aprobó ${quien} el ${cuando}, con Varemo ${version}.`;
    // A reason with no phrase in PORQUE is shown by its own code instead of as undefined.
    const razones = enumerar(porque.map(una => PORQUE[una] ?? una));
    return `Por revisar: desde que ${quien} la aprobó el ${cuando}, ${razones}.`;
  }
  if (faltan === 0) return 'Todavía sin aprobar.';
  // One missing risk reads "falta un riesgo por valorar"; three read "faltan 3 riesgos por
  // valorar".
  return `Todavía sin aprobar: ${faltan === 1 ? 'falta un riesgo' : `faltan ${faltan} riesgos`} por valorar.`;
}

/**
 * Takes the objective only for its id, which valorarRiesgo needs to name the fold to keep open.
 */
function filaDeRiesgo(riesgo: Riesgo, { id: objetivo }: Objetivo, { matriz, puede }: FirmQuality) {
  const { id, texto, valor, ia, propio, varemo, respuesta, cita } = riesgo;
  const renglon = fila(
    id,
    texto,
    [
      valor ? { texto: VALORES[valor] ?? valor } : { texto: 'Por valorar', tono: 'espera' },
      ia && { texto: 'De usar IA', tono: 'azul' },
      propio && { texto: 'Del despacho' },
      matriz.sin_respuesta.includes(id) && { texto: 'Sin respuesta', tono: 'rojo' },
    ],
    varemo.length > 0 && etiquetado('Lo que ya hace Varemo', varemo.join(' ')),
    respuesta && etiquetado('Lo que hace tu despacho', respuesta),
    detalle(cita),
  );
  // Runs on click, when renglon already exists; the box opens inside this same row.
  const abrir = () => valorarRiesgo(renglon, riesgo, objetivo);
  return con(renglon, puede.matriz && botones(boton(valor ? 'Cambiar' : 'Valorar', abrir)));
}

function pliegueDe(objetivo: Objetivo, datos: FirmQuality): HTMLDetailsElement {
  const { id, titulo, objetivo: que, cita, riesgos } = objetivo;
  // 'no_aplica' is a value like the others, so a risk marked that way no longer counts as missing.
  const faltan = riesgos.filter(({ valor }) => !valor).length;
  // With the title "Recursos", 8 risks and 2 without a value, the summary reads "Recursos · 8, 2
  // por valorar"; with none missing it is just "Recursos · 8".
  return plegado(
    `matriz:${id}`,
    `${titulo} · ${riesgos.length}${faltan > 0 ? `, ${faltan} por valorar` : ''}`,
    [
      etiquetado('Objetivo', `${que.replace(/\.$/, '')} (${cita}).`),
      lista(riesgos.map(uno => filaDeRiesgo(uno, objetivo, datos))),
    ],
  );
}

/**
 * Gives false with no approvals, so no empty fold appears. toReversed works on a copy, leaving the
 * order that comoVa depends on untouched.
 */
const registro = ({ aprobaciones }: Matriz) =>
  aprobaciones.length > 0 &&
  plegado(
    'matriz:registro',
    `Registro de la aprobación · ${aprobaciones.length}`,
    aprobaciones
      .toReversed()
      .map(({ fecha, version, quien, conclusion }) =>
        etiquetado(
          `${diaEnLetra(fecha)}, Varemo ${version}`,
          `la aprobó ${quien}. “${conclusion}”`,
        ),
      ),
  );

/** Abre el objetivo del primero que falta y lo trae a la vista. */
function verLoQueFalta(suyo: HTMLElement, { sin_valorar, sin_respuesta }: Matriz): void {
  // Unvalued risks go before unanswered ones. At least one of the two lists must have an element;
  // bloqueMatriz ensures it by offering this button only when falta is true.
  const id = sin_valorar[0] ?? sin_respuesta[0]!;
  const renglon = suyo.querySelector<HTMLElement>(`[data-id="${CSS.escape(id)}"]`);
  const pliegue = renglon?.closest('details');
  // Opened before moving to the row, which is not visible inside a closed fold. Opening also fires
  // the toggle event, so plegado remembers it for the next painting.
  if (pliegue) pliegue.open = true;
  llevarA(renglon);
}

export function bloqueMatriz(datos: FirmQuality): HTMLElement {
  const { matriz, puede } = datos;
  const { componentes, total, sin_valorar, sin_respuesta, ia, estado } = matriz;
  // Either kind of gap holds back approval: with 0 unvalued and 1 unanswered, the button still
  // leads to what is missing instead of to aprobarMatriz.
  const falta = sin_valorar.length + sin_respuesta.length > 0;
  const rotulo = estado === 'por_revisar' ? 'Aprobarla otra vez' : 'Aprobar la matriz';
  // The type is written out because the click handlers mention suyo inside its own initial value,
  // where TypeScript cannot infer it. They run only on a click, once the block has been assigned.
  const suyo: HTMLElement = bloque(
    'matriz',
    'Objetivos, riesgos y respuestas',
    'Lo que podría hacer fallar la calidad de tu despacho y lo que se hace para evitarlo. Varemo te propone la matriz y liga como respuesta lo que ya hace; tu despacho valora cada riesgo y agrega lo suyo (NIGC 1, párrafos 23 a 27).',
    parrafoConEtiqueta('nota', comoVa(matriz)),
    chips(
      { texto: plural(total, 'riesgo', 'riesgos') },
      sin_valorar.length > 0 && { texto: `${sin_valorar.length} por valorar`, tono: 'espera' },
      sin_respuesta.length > 0 && { texto: `${sin_respuesta.length} sin respuesta`, tono: 'rojo' },
      { texto: `${ia.length} de usar IA`, tono: 'azul' },
    ),
    ...componentes.map(uno => pliegueDe(uno, datos)),
    registro(matriz),
    puede.matriz &&
      botones(
        boton('Agregar un riesgo', () => agregarRiesgo(suyo, componentes)),
        estado !== 'aprobada' &&
          (falta
            ? boton('Ver lo que falta', () => verLoQueFalta(suyo, matriz), 3)
            : boton(rotulo, () => aprobarMatriz(suyo), 3)),
      ),
  );
  return suyo;
}
