// Lo que gasta y tarda hacer un papel, de lo que se ha medido.
import { clavePapel } from '../../comun/fila/tablero/corriendo.ts';
import type { Papel } from '../../comun/panel/avance.ts';
import { cuantoLleva } from '../../comun/preguntas/costo.ts';
import type { CostEstimate } from '../../comun/preguntas/registros.ts';
import { visor } from '../panel/visor.ts';

/** Null mientras no se sepa nada de los papeles de esta auditoría. */
export function llevaDe({ rubro, nombre }: Pick<Papel, 'rubro' | 'nombre'>): CostEstimate | null {
  const tablero = visor?.tablero;
  if (!tablero) return null;
  const clave = clavePapel(rubro, nombre);
  const suyo = tablero.papeles.find(una => clavePapel(una.rubro, una.papel) === clave);
  return cuantoLleva(suyo, tablero.medido, {
    despacho: tablero.despacho[clave],
    referencia: tablero.referencia,
  });
}
