// Las palabras que comparten la sección y la hoja de un conteo.
import { plural } from '../../../cimientos/nube/comun/palabras.ts';
import type { Pastilla, Tono } from '../../../cimientos/panel/comun/estados.ts';
import { fechaCorta, texto } from '../../../cimientos/texto/comun/fecha.ts';
import type { Conto, EstadoDeConteo, TipoDeToma } from './registros.ts';

const MINUTO = 60_000;
const TONOS: readonly unknown[] = ['ok', 'warn', 'rojo', 'azul'] satisfies Tono[];

export const ESTADOS: Readonly<Record<EstadoDeConteo, { tono: Tono; chip: string }>> = {
  igual: { tono: 'ok', chip: 'Igual' },
  diferencia: { tono: 'rojo', chip: 'Con diferencia' },
  por_contar: { tono: 'warn', chip: 'Por contar' },
};

/** Las que trae el programa y dicen algo. */
export const pastillasDe = (dadas: readonly Partial<Pastilla>[] | undefined): Pastilla[] =>
  (dadas ?? []).flatMap(({ texto, tono }) =>
    texto ? [{ texto, tono: TONOS.includes(tono) ? (tono as Tono) : '' }] : [],
  );

/** «31 de diciembre de 2026»; vacío si no es una fecha. */
export const fechaLarga = (valor: unknown): string => texto(String(valor ?? '').slice(0, 10));

/** Cuánto hace, o el día; el reloj de otra compu puede ir adelantado. */
export function hace(momento: string | null | undefined, ahora: number): string {
  const pasaron = ahora - Date.parse(momento ?? '');
  if (Number.isNaN(pasaron)) return '';
  const minutos = Math.max(0, Math.round(pasaron / MINUTO));
  if (pasaron < -MINUTO || minutos >= 1440) return `el ${fechaCorta(momento, ahora)}`;
  if (minutos < 1) return 'hace un momento';
  return minutos < 60 ? `hace ${minutos} min` : `hace ${Math.round(minutos / 60)} h`;
}

/** «Ana Ruiz, desde su celular, hace 5 min», o null si no dice quién. */
export function quienConto(conto: Conto | null | undefined, ahora: number): string | null {
  if (!conto?.quien) return null;
  const desde = conto.desde === 'celular' ? 'desde su celular' : 'en esta compu';
  return [conto.quien, desde, hace(conto.cuando, ahora)].filter(Boolean).join(', ');
}

export const clase = (tipo: TipoDeToma): string =>
  tipo === 'arqueo' ? 'Arqueo de caja' : 'Toma física';

/** Qué es, de cuántos renglones y de cuándo. */
export const queEs = (
  { tipo, fecha }: { tipo: TipoDeToma; fecha?: string },
  renglones?: number,
): string =>
  [
    clase(tipo),
    tipo !== 'arqueo' && renglones !== undefined && plural(renglones, 'renglón', 'renglones'),
    fechaLarga(fecha),
  ]
    .filter(Boolean)
    .join(' · ');
