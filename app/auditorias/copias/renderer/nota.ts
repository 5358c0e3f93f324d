// Lo que el asistente debe saber de la copia de la carpeta del cliente: que sigue, y una vez más cómo acabó.
// Cuenta como dicho cuando el mensaje que lo lleva salió.

import { chat } from '../../../asistente/chat/renderer/estado.ts';
import { conComas } from '../comun/medidas.ts';
import { copiaDe, copiaEnVista } from './estado.ts';

const YA_ACABO =
  '[Aviso de la app: la primera copia de la carpeta del cliente ya terminó en esta compu.]';
const NO_ACABO =
  '[Aviso de la app: la primera copia de la carpeta del cliente no se terminó en esta compu. Lo que no esté en la copia no falta: no lo des por faltante ni se lo pidas al cliente.]';

/** Las auditorías cuyo asistente sabe que la copia sigue. */
const dichas = new Set<string>();

export interface NotaDeLaCopia {
  texto: string;
  /** El mensaje salió. */
  dicha(): void;
}

export function notaDeLaCopia(): NotaDeLaCopia | null {
  const { auditoria } = chat;
  if (!auditoria) return null;
  const copia = copiaEnVista();
  if (!copia) {
    if (!dichas.has(auditoria)) return null;
    const texto = copiaDe(auditoria) ? NO_ACABO : YA_ACABO;
    return { texto, dicha: () => dichas.delete(auditoria) };
  }
  if (dichas.has(auditoria)) return null;
  const va = copia.total
    ? ` (va en ${conComas(copia.hechos)} de ${conComas(copia.total)} archivos)`
    : '';
  return {
    texto: `[Aviso de la app: en esta compu sigue en curso la primera copia de la carpeta del cliente${va}. Lo que todavía no llega a la copia no falta: no lo des por faltante ni se lo pidas al cliente. Si lo que te piden necesita esa carpeta, di que espera a que termine la copia (la app avisa al terminar) y mientras no lances papeles ni revises lo nuevo.]`,
    dicha: () => dichas.add(auditoria),
  };
}
