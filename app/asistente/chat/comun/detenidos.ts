// Lo que la persona detuvo. Se le dice al asistente una sola vez, con el siguiente mensaje, para que
// no lo retome por su cuenta. Se guarda por auditoría y dura aunque se cierre la aplicación.
import type { Almacen } from '../../../cimientos/piezas/comun/almacen.ts';
import { recortar } from '../../../cimientos/texto/comun/base.ts';

export const LLAVE = 'varemo-detenido:';
/** Letras de cada pedido y cuántos se recuerdan. */
export const LARGO = 200;
export const TOPE = 8;

export interface Tomado {
  texto: string;
  lista: string[];
}

/** Un pedido en un renglón. */
export function corto(texto: string): string {
  const renglon = texto.replace(/\s+/g, ' ').trim();
  return renglon.length > LARGO ? `${recortar(renglon, LARGO - 1).trimEnd()}…` : renglon;
}

export function leer(almacen: Almacen, auditoria: string): { lista: string[] } | null {
  try {
    const dato = JSON.parse(almacen.getItem(LLAVE + auditoria) ?? 'null');
    return Array.isArray(dato?.lista)
      ? { lista: dato.lista.filter((t: unknown) => typeof t === 'string') }
      : null;
  } catch {
    return null;
  }
}

/** Sin textos también queda anotado: algo se detuvo, aunque no se sepa qué. */
export function anotar(almacen: Almacen, auditoria: string, textos: readonly string[]): void {
  const antes = leer(almacen, auditoria)?.lista ?? [];
  const lista = [...new Set([...antes, ...textos.map(corto).filter(Boolean)])].slice(-TOPE);
  try {
    almacen.setItem(LLAVE + auditoria, JSON.stringify({ lista }));
  } catch {
    // Sin dónde guardarlo, el asistente no se entera.
  }
}

export function aviso(lista: readonly string[]): string {
  const cuales = lista.length > 0 ? ` (${lista.map(t => `“${t}”`).join('; ')})` : '';
  return `[Aviso de Varemo, de parte de la persona] Lo que pidió antes${cuales} lo detuvo: no lo retomes ni actúes sobre ello, salvo que te lo vuelva a pedir. Lo que contestó a tus preguntas o decidió en su pantalla sí vale: tenlo en cuenta.`;
}

export function tomar(almacen: Almacen, auditoria: string): Tomado | null {
  const guardado = leer(almacen, auditoria);
  if (!guardado) return null;
  try {
    almacen.removeItem(LLAVE + auditoria);
  } catch {
    // Se le repetirá con el siguiente mensaje: es mejor que no decírselo.
  }
  return { texto: aviso(guardado.lista), lista: guardado.lista };
}

/** El mensaje que lo llevaba no salió. */
export const devolver = (almacen: Almacen, auditoria: string, { lista }: Tomado): void =>
  anotar(almacen, auditoria, lista);
