// Mandar lo que la persona contesta a un pendiente, con lo que tuvo a la vista al contestarlo.

import { alDecirQueSi, miNombre } from '../../../cimientos/panel/renderer/en_esta.ts';
import { visor } from '../../../cimientos/panel/renderer/visor.ts';
import { almacen } from '../../../cimientos/piezas/renderer/almacen.ts';
import { preguntaDe } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { DEL_SOCIO, decideComoSocio } from '../comun/le_toca.ts';
import type { Contestada, Pendiente } from '../comun/panel.ts';
import type { Platicado } from '../comun/puente.ts';

/** Lo que se le dice a quien no le toca decidirlo; null si le toca. */
export function quienLoDecide({ contestada, delSocio }: Pendiente): string | null {
  const yo = visor?.correcciones?.yo ?? null;
  return delSocio && !contestada && yo && !decideComoSocio(yo) ? DEL_SOCIO : null;
}

export const preguntaAsi = (p: Pendiente) =>
  preguntaDe(p.deUnaPlantilla ? 'asiPlantilla' : 'asiPendiente', p);

/** `trabajo` es la auditoría en que se picó. Sin `platicado`, acepta lo que recomienda el asistente. Si no se pudo, falla con la frase. */
export async function responder(
  { id, recomendacion, contestada }: Pendiente,
  trabajo: Trabajo,
  quien = miNombre(),
  platicado?: Platicado & { texto: string },
): Promise<Contestada> {
  const { respuesta } = await alDecirQueSi(
    varemo.responderPendiente({
      ...{ trabajo, quien, id, recomendacion },
      ...{ eleccion: platicado ? 'platicado' : 'asi', texto: '' },
      vista: contestada?.fecha ?? null,
      ...platicado,
    }),
  );
  almacen.setItem('varemo-quien', quien);
  return respuesta;
}
