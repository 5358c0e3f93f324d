// Lo que se dice de la auditoría de ejemplo donde se ofrece, en su letrero y al preguntar.
import type { ActionQuestion } from '../../../cimientos/preguntas/comun/registros.ts';

const MIRA = 'O mira primero cómo trabaja Varemo, con una empresa inventada y ya avanzada.';

export const TEXTOS = {
  boton: 'Probar con una auditoría de ejemplo',
  abrir: 'Abrir la auditoría de ejemplo',
  guia: '¿Quieres ver cómo trabaja Varemo antes de poner tus datos? Abre una auditoría de una empresa inventada, ya avanzada.',
  despacho: MIRA,
  vacio: MIRA,
  cuenta:
    '¿Quieres ver cómo trabaja Varemo con una empresa inventada y ya avanzada? Ábrela cuando quieras: no toca tus auditorías.',
  letreroTitulo: 'Auditoría de ejemplo',
  letrero:
    'Una empresa inventada, ya avanzada, para ver cómo trabaja Varemo. No cuenta en tu plan y no sale de esta compu.',
  como: [
    'Todo lo de aquí es inventado: la empresa, las personas, las cifras y los hallazgos. Sus papeles ya vienen hechos; unos aprobados, otros por revisar o por corregir, y lo que falta del cliente.',
    'No cuenta en las empresas de tu plan, no se manda a la nube ni a la copia del socio, no se comparte con tu equipo y no se respalda. En ella no se hacen papeles.',
    'El asistente te explica lo que ves: usa el modelo más chico de Claude y sólo lee, así que gasta muy poco de tu límite.',
  ] as readonly string[],
  otraVez: 'Volver a empezar',
  quitar: 'Quitarla',
} as const;

export type Textos = typeof TEXTOS;

export const PREGUNTAS = {
  armar: {
    pregunta: '¿Abrir una auditoría de ejemplo?',
    texto:
      'Varemo arma en tu compu una auditoría de una empresa inventada, ya avanzada. No gasta de tu límite de Claude, no cuenta en tu plan y la quitas cuando quieras.',
    boton: 'Abrir la auditoría de ejemplo',
  },
  otraVez: {
    pregunta: '¿Volver a empezar la auditoría de ejemplo?',
    texto: 'Se borra lo que cambiaste en ella y queda como la primera vez. No toca tus auditorías.',
    boton: 'Volver a empezar',
  },
  quitar: {
    pregunta: '¿Quitar la auditoría de ejemplo?',
    texto: 'Se borra de tu compu, con lo que cambiaste en ella. No toca tus auditorías.',
    boton: 'Quitarla',
    peligro: true,
  },
} as const satisfies Record<string, ActionQuestion>;

export const SALUDO =
  'Estás en la auditoría de ejemplo: una empresa inventada. Pregúntame qué es cada cosa o cómo lo haría Varemo con tu auditoría. Aquí sólo leo, con el modelo más chico de Claude: gasto muy poco de tu límite.';

/** Lo que lleva el botón que la ofrece: si ya existe, se abre sin preguntar. */
export interface BotonDelEjemplo {
  texto: string;
  pregunta: ActionQuestion | null;
}

export const vistaBoton = (prendida: boolean, existe: boolean): BotonDelEjemplo | null => {
  if (!prendida) return null;
  return existe
    ? { texto: TEXTOS.abrir, pregunta: null }
    : { texto: TEXTOS.boton, pregunta: PREGUNTAS.armar };
};
