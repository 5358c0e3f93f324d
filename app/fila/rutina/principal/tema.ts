import type { SesionesDeLaApp } from '../../../asistente/sesiones/principal/crear.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { MINUTO, SEGUNDO } from '../../../cimientos/nucleo/principal/reloj.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import type { Limites } from '../../turnos/principal/limites.ts';
import { crearRutina } from './crear.ts';
import { ejemplo } from './ejemplo.ts';
import { crearReparto } from './reparto.ts';

interface Necesita {
  base: Base;
  fila: { limites: Pick<Limites, 'leerLimites' | 'limitesAhora'> };
  sesiones: Pick<SesionesDeLaApp, 'encargos' | 'trabaja'>;
  copias: { copiaInicialDe(trabajo: string): Promise<unknown> };
}

export function rutina(casa: Necesita) {
  const { respuestas, claves, revisarRutina, revisarMedida, mudar, ...paraVecinos } = crearRutina({
    ...casa.base,
    leerLimites: () => casa.fila.limites.leerLimites(),
    limitesAhora: edad => casa.fila.limites.limitesAhora(edad),
    trabaja: trabajo => casa.sesiones.trabaja(trabajo),
    encargos: () => casa.sesiones.encargos,
    copiaInicialDe: trabajo => casa.copias.copiaInicialDe(trabajo),
    ...crearReparto(casa.base.programa),
  });
  return {
    ...paraVecinos,
    da: {
      respuestas,
      ejemplo,
      claves,
      ritmo: {
        alAbrir: [[8 * SEGUNDO, revisarRutina]],
        cada: [[MINUTO, revisarRutina]],
        alDespertar: [[15 * SEGUNDO, revisarRutina]],
      },
      pasosDeLaFila: [revisarMedida],
      sigueAuditorias: { cerrada: (trabajo, _, hoy) => hoy && mudar(trabajo, hoy) },
    } satisfies Da,
  };
}
