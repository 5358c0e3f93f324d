// Lo que ya se abrió de cada papel al revisarlo: un hilo para quien revisa en esta compu, nunca evidencia.
import type { Almacen } from '../../../cimientos/piezas/comun/borradores.ts';

export const LLAVE = 'varemo-fuentes-abiertas';
const PAPELES = 200;

/** El papel mismo, entre lo que se abre para revisarlo. */
export const EL_PAPEL = 'papel';
/** Uno que se vuelve a hacer empieza sin nada abierto. */
export const claveDe = (trabajo: string, corrida: unknown): string => `${trabajo}|${corrida}`;

/** Uno que lleva otra compu: su corrida es de allá. El que cambió después de aprobarse también empieza sin nada abierto. */
export const claveDeOtra = (
  trabajo: string,
  { llave, corrida, desde }: { llave: string; corrida?: string; desde?: string },
): string => claveDe(trabajo, [llave, corrida, desde].join(':'));

function leer(almacen: Almacen): Map<string, string[]> {
  try {
    const dicho: unknown = JSON.parse(almacen.getItem(LLAVE) ?? '{}');
    if (dicho && typeof dicho === 'object' && !Array.isArray(dicho))
      return new Map(Object.entries(dicho).filter(([, lista]) => Array.isArray(lista)));
  } catch {
    // Lo que no se lee cuenta como nada abierto.
  }
  return new Map();
}

/** `papel` es su `claveDe`. */
export const abiertasDe = (almacen: Almacen, papel: string): Set<string> =>
  new Set(leer(almacen).get(papel));

export function marcarAbierta(almacen: Almacen, papel: string, cual: string): void {
  const todas = leer(almacen);
  const suyas = new Set(todas.get(papel)).add(cual);
  todas.delete(papel);
  todas.set(papel, [...suyas]);
  almacen.setItem(LLAVE, JSON.stringify(Object.fromEntries([...todas].slice(-PAPELES))));
}
