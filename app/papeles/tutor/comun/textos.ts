// Lo que dice la tarjeta «Para aprender de este papel».

import type { Tono } from '../../../cimientos/panel/comun/estados.ts';
import { type LibrosQueFaltan, nombreCorto } from '../../../cimientos/texto/comun/citas.ts';
import type { Tarjeta } from './puente.ts';

export const RESULTADOS: Readonly<Record<string, { texto: string; tono: Tono }>> = {
  acerto: { texto: 'Así es', tono: 'ok' },
  fallo: { texto: 'No exactamente', tono: 'warn' },
  salto: { texto: 'La saltaste', tono: '' },
};

/** Lo de la auditoría de ejemplo, o de quien trabaja sin despacho, no le llega a nadie. */
export const comoFuncionaElTutor = (leLlegaAlDespacho: boolean): string[] => [
  'Varemo te explica en dos renglones qué se probó en este papel y con qué norma, y te hace una pregunta para comprobar que se entendió. No frena tu revisión: la puedes saltar, y aprobarlo no depende de ella.',
  'Lo arma Varemo con lo que el papel ya guarda, sin el asistente: no gasta de tu límite.',
  ...(leLlegaAlDespacho
    ? [
        'Lo que contestas queda anotado como evidencia de la capacitación del equipo para la calidad del despacho. Sólo lo ve quien responde por la calidad; no es una calificación.',
      ]
    : []),
  'Lo prendes o lo apagas sólo para ti, en esta compu: aquí o en Configuración, “Modo tutor”.',
];

/** Sin el libro no se puede comprobar lo que dice la norma. */
export function lineaDeNorma(
  { norma, por_verificar }: Pick<Tarjeta, 'norma' | 'por_verificar'>,
  { nia }: LibrosQueFaltan,
): string {
  const dicha = norma.trim().replace(/\.$/, '');
  return dicha && `${dicha}${por_verificar || nia ? ' (por verificar)' : ''}.`;
}

export const deDonde = ({ de_donde, norma }: Pick<Tarjeta, 'de_donde' | 'norma'>): string =>
  de_donde === 'lector'
    ? `Qué se probó, de lo que entendió alguien de fuera que leyó este papel sin sus fuentes${norma && '; las normas, de las que cita su instructivo'}.`
    : 'De la ficha técnica de su instructivo: lo que el papel revisa y las normas que cita.';

const LEYES = /^(?:LISR|LIVA|LIEPS|CFF|LFD|LSS|LFT|LGSM|CCF|RLISR|RLIVA|RCFF)$/;

/** Las que se pueden abrir, con lo que dice el botón de cada una. */
export function normasConBoton(
  normas: readonly string[],
  { nif }: LibrosQueFaltan,
): { norma: string; rotulo: string }[] {
  const abren = normas.filter(
    una => /^NIA \d{3}/.test(una) || LEYES.test(una) || (!nif && /^NIF [A-E]-\d/.test(una)),
  );
  return abren.map(norma => ({
    norma,
    rotulo:
      abren.length === 1 ? 'Ver la norma' : `Ver ${nombreCorto(norma.replace(/\s*\(.*$/, ''))}`,
  }));
}
