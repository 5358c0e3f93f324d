// Cuánto lleva la cuenta de Claude de su límite de uso.
import type { fila } from '../../comun/fila/puente.ts';
import type { Respuestas } from '../../comun/puente/tabla.ts';

export function crearLimites() {
  const respuestas: Respuestas<typeof fila> = { limites: () => null };
  return { respuestas };
}
