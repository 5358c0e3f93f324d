// Lo que esta compu guarda de su lugar en el equipo: el plan de Claude de cada cuenta que ha usado y si
// se queda prendida en la noche.
import { join } from 'node:path';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { type Cuaderno, crearCuaderno } from '../../../cimientos/nucleo/principal/cuaderno.ts';
import { esPlan, type PlanId } from '../comun/plan/planes.ts';

export type Asiento = 'estandar' | 'premium';

export interface AjustesDeEquipo {
  /** El tamaño escogido para cada cuenta de Claude; `sin-cuenta` es el de antes de conectar una. */
  planes: Readonly<Record<string, PlanId>>;
  /** La huella de la primera cuenta de Claude de esta compu; null es que ya no se sabe cuál fue. */
  cuenta_legado?: string | null;
  noche?: boolean;
  /** El asiento de Team que la nube del despacho todavía no sabe. */
  asiento_por_mandar?: Asiento | null;
}

function formaDe(leido: unknown): AjustesDeEquipo {
  // Con el archivo dañado, la de ahora pasaría por la primera y se quedaría con lo medido de otra.
  if (!esRegistro(leido)) return { planes: {}, cuenta_legado: null };
  const planes = Object.entries(esRegistro(leido.planes) ? leido.planes : {});
  return {
    ...leido,
    planes: Object.fromEntries(planes.filter(([, id]) => esPlan(id))) as AjustesDeEquipo['planes'],
  };
}

export type Ajustes = Cuaderno<AjustesDeEquipo>;

export const crearAjustes = (datos: string): Ajustes =>
  crearCuaderno(join(datos, 'equipo.json'), formaDe);
