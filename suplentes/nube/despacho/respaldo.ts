// Lo último que avisó una compu de su respaldo, y cuándo.
import type { Compu, Despacho } from '../datos.ts';
import { lasQueLlevan } from './auditorias.ts';

/** Null si nunca lo dijo. */
export const respaldoDeCompu = ({ estado, vista }: Compu) =>
  estado?.respaldo ? { ...estado.respaldo, aviso: vista } : null;

/** El de las compus que llevan esa auditoría: el más nuevo que se conoce. */
export const respaldoDe = (despacho: Despacho, empresa: string) =>
  lasQueLlevan(despacho)
    .flatMap(([compu, { huella }]) => (huella === empresa ? (respaldoDeCompu(compu) ?? []) : []))
    .sort((a, b) => (b.ultimo ?? '').localeCompare(a.ultimo ?? ''))[0] ?? null;
