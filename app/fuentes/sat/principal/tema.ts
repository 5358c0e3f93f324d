/*
 * Joins the SAT pieces to the rest of the application. crearSat gets the base, puerta and the
 * copies, and its handlers, running flag and closing hooks go out through da; vigilarIndicios
 * takes its sources from the panel and comes out apart as indicios.
 */
import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import type { ElPanel } from '../../../cimientos/panel/principal/tema.ts';
import { vigilarIndicios } from './balanzas.ts';
import { crearSat } from './crear.ts';
import { ejemplo } from './ejemplo.ts';

interface Necesita {
  base: Base;
  panel: Pick<ElPanel, 'fuentes' | 'otraVueltaPronto'>;
  copias: {
    copiaInicialDe(trabajo: string): Promise<unknown>;
    traerLoNuevo(trabajo: string, revisar: boolean): Promise<unknown>;
  };
}

/**
 * detener is also handed over in alSalir, so quitting asks a running download to stop.
 */
export function sat({ base, panel, copias }: Necesita) {
  const { respuestas, trabajo, detener, sigue } = crearSat({
    ...base,
    puerta,
    // Wrapped so the method is looked up and called on copias each time, keeping its this.
    traerLoNuevo: (...cual) => copias.traerLoNuevo(...cual),
  });
  return {
    /** Lo que sale de ahí son pendientes: quien los lee espera a que estén. */
    indicios: vigilarIndicios({
      ...base,
      alta: panel.fuentes.alta,
      sellados: panel.fuentes.sellados,
      copiaInicialDe: suyo => copias.copiaInicialDe(suyo),
      alAcabar: panel.otraVueltaPronto,
    }),
    da: { respuestas, ejemplo, trabajo, alSalir: [detener], sigueAuditorias: sigue } satisfies Da,
  };
}
