// Lo que el asistente debe saber de la copia de la carpeta del cliente, una vez cada vez que cambia: que
// sigue, que no se terminó o que ya acabó. Cuenta como dicho cuando el mensaje que lo lleva salió.

import { chat } from '../../../asistente/chat/renderer/estado.ts';
import { abierta } from '../../../cimientos/panel/renderer/visor.ts';
import { almacen } from '../../../cimientos/piezas/renderer/almacen.ts';
import { conComas } from '../../../cimientos/texto/comun/cifras.ts';
import { type CopiaDeFondo, copiando } from '../comun/fondo.ts';
import { copiaEnVista, quedoIncompleta } from './estado.ts';

const YA_ACABO =
  '[Aviso de la app: la primera copia de la carpeta del cliente ya terminó en esta compu.]';
const NO_ACABO =
  '[Aviso de la app: la primera copia de la carpeta del cliente no se terminó en esta compu. Lo que no esté en la copia no falta: no lo des por faltante ni se lo pidas al cliente.]';

type Como = 'entera' | 'sigue' | 'incompleta';

/**
 * Lo que sabe el asistente de cada auditoría, que lo recuerda aunque se cierre la aplicación. Si nadie le ha dicho nada,
 * la da por entera.
 */
const SABE = 'varemo-sabe-de-la-copia:';
const loQueSabe = (trabajo: string) => almacen.getItem(SABE + trabajo) ?? 'entera';

function yaSabe(trabajo: string, como: Como): void {
  if (como === 'entera') almacen.removeItem(SABE + trabajo);
  else almacen.setItem(SABE + trabajo, como);
}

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
  // Recién abierta, la página todavía no sabe de las copias: hasta que lo diga el panel, no se dice que acabó.
  if (!copia && (abierta?.trabajo !== auditoria || copiando(abierta.copiaInicial))) return null;
  const como: Como = copia ? 'sigue' : quedoIncompleta(auditoria) ? 'incompleta' : 'entera';
  if (como === loQueSabe(auditoria)) return null;
  const texto = copia ? sigue(copia) : como === 'incompleta' ? NO_ACABO : YA_ACABO;
  return { texto, dicha: () => yaSabe(auditoria, como) };
}
