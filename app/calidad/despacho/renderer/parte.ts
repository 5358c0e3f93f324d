// «La calidad del despacho», en la hoja de la cuenta: lo que la norma le pide al despacho y no a cada auditoría.
import {
  type Parte,
  parteHoja,
  ponerParte,
  resumenDeParte,
} from '../../../cimientos/piezas/renderer/hojas/partes.ts';
import { nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { Cuenta } from '../../../despacho/cuenta/comun/vista.ts';
import { leerAlHaberRed } from '../../../despacho/cuenta/renderer/hoja.ts';
import { alCambiarLaGente } from '../../../despacho/gente/renderer/cambios.ts';
import type { CalidadLeida } from '../comun/puente.ts';
import { bloqueAmenazas } from './amenazas.ts';
import { bloqueCapacitacion } from './capacitacion.ts';
import { bloqueConsultas } from './consultas.ts';
import { bloqueDeficiencias } from './deficiencias.ts';
import { bloqueEvaluacion } from './evaluacion.ts';
import { bloqueIndependencia } from './independencia.ts';
import { bloqueInspecciones } from './inspecciones/bloque.ts';
import { esperaLeerse, estrenar, pintar, ponerAlDia } from './marco.ts';
import { bloqueMatriz } from './matriz/bloque.ts';

/**
 * Adds the firm's quality section to the account sheet. bloqueCalidad returns it at once with a
 * waiting note, and leer fills it when the cloud answers, through the painting shared in marco.ts.
 * The order of this list is the order of the blocks on screen.
 */
const BLOQUES = [
  bloqueMatriz,
  bloqueInspecciones,
  bloqueDeficiencias,
  bloqueConsultas,
  bloqueIndependencia,
  bloqueAmenazas,
  bloqueCapacitacion,
  bloqueEvaluacion,
];

/**
 * Data is painted, an error leaves a message, and any other answer removes the section.
 */
function alLeer(parte: Parte, leida: CalidadLeida): void {
  // pintar draws on the section marco.ts holds, not on the one received here; the esperaLeerse
  // check in leer is what makes them the same.
  if ('datos' in leida) pintar(leida.datos);
  else if ('error' in leida) {
    ponerParte(parte, nodo('p', 'nota', leida.error || 'No se pudo leer la calidad del despacho.'));
    resumenDeParte(parte, [{ texto: 'No se pudo revisar', tono: 'espera' }]);
    // The retry can still paint: after an error no data has been stored, so esperaLeerse remains
    // true for this section.
    leerAlHaberRed(parte, () => leer(parte));
  } else parte.remove();
}

/**
 * Both outcomes are dropped if another section has taken this one's place or if a change already
 * brought newer data. Otherwise a failed call removes the section.
 */
const leer = (parte: Parte) =>
  varemo
    .calidadDespacho()
    // La hoja se pudo armar otra vez mientras contestaba.
    .then(leida => esperaLeerse(parte) && alLeer(parte, leida))
    .catch(() => esperaLeerse(parte) && parte.remove());

export function bloqueCalidad(cuenta: Cuenta): Parte | null {
  if (cuenta.sinNube || cuenta.error) return null;
  const parte = parteHoja(
    'La calidad del despacho',
    'despacho',
    nodo('p', 'nota', 'Trayendo la calidad del despacho…'),
  );
  resumenDeParte(parte, [{ texto: 'Revisando…' }]);
  // Must come before leer: it registers this section and clears the old data, and without it
  // esperaLeerse would reject the answer.
  estrenar(parte, BLOQUES);
  alCambiarLaGente(parte, ponerAlDia);
  void leer(parte);
  return parte;
}
