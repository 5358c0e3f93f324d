import type { Espera } from '../../../agenda/teespera/comun/teespera.ts';
import { irASeccion } from '../../../cimientos/panel/renderer/ir.ts';
import { visor } from '../../../cimientos/panel/renderer/visor.ts';
import { sinVerse } from '../../piezas/renderer/socio.ts';
import { CON_QUE, loQueEspera } from '../comun/espera.ts';
import { quienMira, revisaSuCalidad } from '../comun/palabras.ts';

const yaVa = ({ clave }: Espera) => CON_QUE[clave]?.some(tipo => sinVerse(tipo)) === true;

/** De quien mira la auditoría, o su copia. */
export function esperaDeLaCalidad(): Espera[] {
  const { calidad, correcciones } = visor ?? {};
  if (!calidad) return [];
  const mira = quienMira(calidad, correcciones?.yo?.personaId);
  return loQueEspera(calidad, mira).filter(una => !yaVa(una));
}

export function revisaLaCalidad(): boolean {
  const { calidad = null, correcciones } = visor ?? {};
  return revisaSuCalidad(calidad, correcciones?.yo?.personaId);
}

export const irALaCalidad = (): void => irASeccion('#lista-calidad');
