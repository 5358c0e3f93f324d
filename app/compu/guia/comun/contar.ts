import type { Cuenta, Paso } from './estado.ts';

/** Marca el que sigue y cuenta los que ya no faltan. */
export function contar<P extends Paso>(lista: readonly Omit<P, 'actual'>[]): Cuenta<P> {
  const sigue = lista.find(({ estado }) => estado === 'falta');
  const pasos = lista.map(paso => ({ ...paso, actual: paso === sigue }) as P);
  const hechos = pasos.filter(({ estado }) => estado !== 'falta').length;
  return {
    pasos,
    actual: sigue?.id ?? null,
    hechos,
    total: pasos.length,
    completo: !sigue,
  };
}

/** «Primeros pasos · 2 de 4» */
export const cuantosVan = (titulo: string, { hechos, total }: Cuenta<Paso>): string =>
  `${titulo} · ${hechos} de ${total}`;
