// Las mejoras que anotó cada compu de una misma auditoría, en una sola lista.
import { plano } from '../../../cimientos/texto/comun/orden.ts';
import type { DeOtra } from '../../../equipo/entre_compus/comun/registros.ts';
import type { Mejora } from './panel.ts';

export interface MejorasDeOtra {
  de: DeOtra;
  lista: readonly Mejora[];
}

/** La misma, anotada en dos compus. */
const llaveDe = ({ ejercicio, rubro, papel, quien, texto }: Mejora): string =>
  JSON.stringify([
    ejercicio,
    rubro,
    plano(papel),
    plano(quien),
    texto.replace(/\s+/g, ' ').trim().toLowerCase(),
  ]);

/** La de otra compu se deshace allá, y su pendiente es de los de allá. */
export function juntas(
  suyas: readonly Mejora[],
  otras: readonly MejorasDeOtra[],
  { aqui = 'esta compu' } = {},
): readonly Mejora[] {
  const vistas = new Set(suyas.map(llaveDe));
  const deOtras = otras.flatMap(({ de, lista }) =>
    lista.flatMap((mejora): Mejora[] => {
      const llave = llaveDe(mejora);
      if (vistas.has(llave)) return [];
      vistas.add(llave);
      return [{ ...mejora, deshacer: false, pendiente: null, deOtra: de, donde: de.compuDe }];
    }),
  );
  if (deOtras.length === 0) return suyas;
  return [...suyas.map(mejora => ({ ...mejora, donde: aqui })), ...deOtras].sort((a, b) =>
    a.fecha === b.fecha ? 0 : a.fecha < b.fecha ? 1 : -1,
  );
}
