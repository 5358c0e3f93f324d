// Lo que comparten las partes del registro de calidad: de qué día es, quién lo anota y lo que no se acepta a medias.
import type { Decision } from '../../../app/cimientos/nube/comun/derechos.ts';
import type { Despacho } from '../datos.ts';
import { esTitular } from '../despacho/papel.ts';
import { leToca, NO_LE_TOCA } from '../despacho/quien.ts';
import { fechaDe, type Pedido, rechazar } from '../pedido.ts';

/** Quién lo anotó y cuándo. */
export interface Anotado {
  quien: string;
  fecha: string;
}

export const anotado = ({ persona, ahora }: Pick<Pedido, 'persona' | 'ahora'>): Anotado => ({
  quien: persona.id,
  fecha: fechaDe(ahora),
});

/** «2026-12-31»: el día y el año cambian a la medianoche de México, no a la de la nube. */
const enMexico = new Intl.DateTimeFormat('en-CA', { timeZone: 'America/Mexico_City' });
export const diaEnMexico = (momento: number | string): string =>
  enMexico.format(typeof momento === 'string' ? Date.parse(momento) : momento);
export const hoyDe = ({ ahora }: Pick<Pedido, 'ahora'>): string => diaEnMexico(ahora);
export const anioDe = (pedido: Pick<Pedido, 'ahora'>): string => hoyDe(pedido).slice(0, 4);

/** El último momento del año pasado: con él se junta lo de ese año. */
export const finDelPasado = (pedido: Pick<Pedido, 'ahora'>): number =>
  Date.parse(`${anioDe(pedido)}-01-01T06:00:00Z`) - 1;

export const nombreDe = ({ personas }: Despacho, quien: string | null): string | null =>
  personas.find(({ id }) => id === quien)?.nombre ?? null;

/** Las listas sólo crecen: un número nunca se repite. */
export const idNuevo = (letra: string, lista: readonly unknown[]): string =>
  `${letra}${lista.length + 1}`;

type DeQuien = Pick<Pedido, 'despacho' | 'persona'>;

/** De la calidad decide quien aceptó responder por ella y, mientras nadie, el titular. */
export function respondePor({ despacho, persona }: DeQuien, decision: Decision): boolean {
  const suya = (una: DeQuien['persona']) =>
    !una.baja && leToca({ despacho, persona: una }, decision);
  return suya(persona) || (esTitular(despacho, persona) && !despacho.personas.some(suya));
}

export function exigirQueResponda(pedido: DeQuien, decision: Decision): void {
  if (!respondePor(pedido, decision)) rechazar(403, NO_LE_TOCA);
}

/** El registro entero le llega a cada persona, cada vez. */
const LETRAS = 10_000;

/** Lo que alguien escribió, en un renglón. */
export function escrito(valor: unknown, minimo: number, falta: string): string {
  const texto = typeof valor === 'string' ? valor.replace(/\s+/g, ' ').trim() : '';
  if (texto.length > LETRAS) rechazar(400, 'Es muy largo: caben 10,000 letras en cada texto.');
  return texto.length < minimo ? rechazar(400, falta) : texto;
}

export const unoDe = <Valor extends string>(
  valores: readonly Valor[],
  dicho: unknown,
  falta: string,
): Valor => valores.find(uno => uno === dicho) ?? rechazar(400, falta);

export const elDeId = <Uno extends { id: string }>(
  lista: readonly Uno[],
  id: unknown,
  falta: string,
): Uno => lista.find(uno => uno.id === id) ?? rechazar(404, falta);

/** Quien lo manda no ha visto lo último que alguien más dejó ahí. */
export const yaEsOtra = ({ visto }: Pedido['cuerpo'], fecha: string | undefined): boolean =>
  visto !== undefined && visto !== (fecha ?? null);
