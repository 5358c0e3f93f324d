// Lo que el asistente debe saber de la copia de la carpeta del cliente, una vez cada vez que cambia: que
// sigue, que no se terminó o que ya acabó. Cuenta como dicho cuando el mensaje que lo lleva salió.

import { chat } from '../../../asistente/chat/renderer/estado.ts';
import { conComas } from '../../../cimientos/texto/comun/cifras.ts';
import type { CopiaDeFondo } from '../comun/fondo.ts';
import { copiaEnVista, quedoIncompleta } from './estado.ts';

const YA_ACABO =
  '[Aviso de la app: la primera copia de la carpeta del cliente ya terminó en esta compu.]';
const NO_ACABO =
  '[Aviso de la app: la primera copia de la carpeta del cliente no se terminó en esta compu. Lo que no esté en la copia no falta: no lo des por faltante ni se lo pidas al cliente.]';

type Como = 'entera' | 'sigue' | 'incompleta';

/** Lo que sabe el asistente de cada auditoría. Si nadie le ha dicho nada, la da por entera. */
const sabe = new Map<string, Como>();

export interface NotaDeLaCopia {
  texto: string;
  /** El mensaje salió. */
  dicha(): void;
}

function sigue({ hechos, total }: CopiaDeFondo): string {
  const va = total ? ` (va en ${conComas(hechos)} de ${conComas(total)} archivos)` : '';
  return `[Aviso de la app: en esta compu sigue en curso la primera copia de la carpeta del cliente${va}. Lo que todavía no llega a la copia no falta: no lo des por faltante ni se lo pidas al cliente. Si lo que te piden necesita esa carpeta, di que espera a que termine la copia (la app avisa al terminar) y mientras no lances papeles ni revises lo nuevo.]`;
}

export function notaDeLaCopia(): NotaDeLaCopia | null {
  const { auditoria } = chat;
  if (!auditoria) return null;
  const copia = copiaEnVista();
  const como: Como = copia ? 'sigue' : quedoIncompleta(auditoria) ? 'incompleta' : 'entera';
  if (como === (sabe.get(auditoria) ?? 'entera')) return null;
  const texto = copia ? sigue(copia) : como === 'incompleta' ? NO_ACABO : YA_ACABO;
  return { texto, dicha: () => sabe.set(auditoria, como) };
}
