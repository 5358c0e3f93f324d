// Lo que alguien pide de un papel desde otra compu, como se le dice al asistente de ésta.

import { citado } from '../../../cimientos/texto/comun/comillas.ts';

interface Pedido {
  rubro: string;
  papel: string;
  que: string;
  texto: string;
  /** Su número, si pide mejorarlo. */
  mejora?: string;
}

type Dice = readonly [mensaje: string, visible: string];

/** Este chat no lo lee quien lo pidió: la nota del papel sí le llega. */
const LO_LEE = 'es lo que esa persona lee en su compu';
const SI_NO = `si no, pon en su nota qué sigue faltando, con \`avance.py papel --estado espera\`: ${LO_LEE}.`;

const QUE: Readonly<Record<string, Dice>> = {
  corregir: [
    'pide corregirlo con las respuestas que ya tiene: mándalo a la fila con sus correcciones.',
    'corregir',
  ],
  instruir: [
    `pide instruirlo, a fondo, y hacerlo después. Si le falta algo para instruirse, ponlo en su nota, con \`avance.py papel --estado por_instruir\`: ${LO_LEE}.`,
    'instruir',
  ],
  calificar: ['pide calificarlo: ya terminó.', 'calificar'],
  llego: [
    `pide revisar si ya llegó lo que le falta. Si ya está, hazlo; ${SI_NO}`,
    'revisar si ya llegó lo de',
  ],
  aclarar: [
    `aclara lo que le falta. Revísalo contra la evidencia y, si con eso basta, hazlo; ${SI_NO}`,
    'tomar en cuenta lo que aclara de',
  ],
  hacer: [
    `pide hacerlo: mándalo a la fila. Si Varemo todavía no lo sabe hacer, no lo improvises: déjalo en \`por_instruir\`, y si le falta información, en \`espera\`. Di por qué en su nota: ${LO_LEE}.`,
    'hacer',
  ],
  mejorar: [
    'pide mejorarlo. Revisa lo que dice contra el papel, sus fuentes y la norma antes de aplicarlo.',
    'mejorar',
  ],
};

/** Cómo se le pide una mejora: lo dice su tema. */
export type MensajeDeMejora = (
  suya: Omit<Pedido, 'que' | 'mejora'> & { id: string; quien: string },
) => { pedido: string };

export function elPedido(
  quien: string,
  { rubro, papel, que, texto, mejora: id }: Pedido,
  mensajeDeMejora: MensajeDeMejora,
) {
  const [pide, hacer] = QUE[que] ?? ['pide atenderlo.', 'atender'];
  const dijo = texto ? ` Dice: “${texto}”.` : '';
  const alla = `${quien}, desde su compu,`;
  return {
    mensaje: id
      ? mensajeDeMejora({ id, rubro, papel, texto, quien: alla }).pedido
      : `[De tu equipo] ${alla} ${pide} Es el papel “${papel}” del rubro ${rubro}.${dijo}`,
    visible: `${quien} pide ${hacer} ${citado(papel)}, desde su compu.${texto ? ` ${texto}` : ''}`,
  };
}
