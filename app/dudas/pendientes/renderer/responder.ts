// Mandar lo que la persona contesta a un pendiente, con lo que tuvo a la vista al contestarlo.

import { alDecirQueSi, enEsta, miNombre } from '../../../cimientos/panel/renderer/en_esta.ts';
import { almacen } from '../../../cimientos/piezas/renderer/almacen.ts';
import { preguntaDe } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { Contestada, Pendiente } from '../comun/panel.ts';
import type { Platicado } from '../comun/puente.ts';

export const preguntaAsi = (p: Pendiente) =>
  preguntaDe(p.deUnaPlantilla ? 'asiPlantilla' : 'asiPendiente', p);

/** `palabras` vacías aceptan lo que recomienda el asistente. Si no se pudo, falla con la frase. */
export async function responder(
  { id, recomendacion, contestada }: Pendiente,
  palabras = '',
  quien = miNombre(),
  platicado?: Platicado,
): Promise<Contestada> {
  const { respuesta } = await alDecirQueSi(
    varemo.responderPendiente({
      ...{ ...enEsta(), quien, id, recomendacion },
      ...{ eleccion: palabras ? 'otra' : 'asi', texto: palabras },
      vista: contestada?.fecha ?? null,
      ...platicado,
    }),
  );
  almacen.setItem('varemo-quien', quien);
  return respuesta;
}
