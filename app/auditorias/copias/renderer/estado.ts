// Lo que la página sabe de las copias de fondo, de la auditoría que sean. Llega por los avisos, y lo que
// se pierda en el camino se repone con el panel.

import { chat } from '../../../asistente/chat/renderer/estado.ts';
import type { Rol } from '../../../cimientos/nucleo/comun/alta.ts';
import { bytesHechos, crearRitmo, type Ritmo } from '../comun/avance.ts';
import { type CopiaDeFondo, copiando } from '../comun/fondo.ts';

/** Las que terminaron bien se quitan; las que fallaron se quedan hasta que la persona las deje. */
const copias = new Map<string, CopiaDeFondo>();
const clave = (trabajo: string | null, rol: Rol = 'cliente') => `${rol} ${trabajo}`;
/** Las que fallaron y nadie ha vuelto a copiar, aunque la persona ya haya leído su aviso. */
const incompletas = new Set<string>();
/** A qué paso va la que se está copiando. */
let ritmo: Ritmo = crearRitmo();

export const todas = (): readonly CopiaDeFondo[] => [...copias.values()];
/** Sin decir cuál, la de la carpeta del cliente. */
export const copiaDe = (trabajo: string | null, rol?: Rol): CopiaDeFondo | null =>
  copias.get(clave(trabajo, rol)) ?? null;
export const olvidar = (trabajo: string, rol?: Rol): void =>
  void copias.delete(clave(trabajo, rol));
/** A la copia de la carpeta del cliente le faltan archivos. */
export const quedoIncompleta = (trabajo: string): boolean => incompletas.has(clave(trabajo));
export const porSegundo = (): number | null => ritmo.porSegundo();

export function anotar(copia: CopiaDeFondo): void {
  if (copia.estado === 'lista') olvidar(copia.trabajo, copia.rol);
  else copias.set(clave(copia.trabajo, copia.rol), copia);
  if (copia.estado === 'fallo') incompletas.add(clave(copia.trabajo, copia.rol));
  else incompletas.delete(clave(copia.trabajo, copia.rol));
  if (copia.estado !== 'copiando') return;
  // Lo que ya estaba de antes no se copió en este rato: se mide desde que se sabe cuánto era.
  if (copia.total) ritmo.anotar(bytesHechos(copia));
  else ritmo = crearRitmo();
}

/** La de la auditoría en pantalla mientras no acaba: lo que necesita esa carpeta la espera. */
export function copiaEnVista(): CopiaDeFondo | null {
  const suya = copiaDe(chat.auditoria);
  return copiando(suya) ? suya : null;
}
