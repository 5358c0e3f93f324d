// Las sesiones del asistente con todo lo que las rodea, ya unido: el chat guardado, los archivos que se
// suben, las pausas de la preparación y las pláticas aparte.
import type { Registro } from '../../../cimientos/nucleo/principal/registro.ts';
import type { Asuntos } from '../../../dudas/platicas/principal/asunto.ts';
import {
  crearAclaraciones,
  type PiezasDeAclaraciones,
} from '../../../dudas/platicas/principal/crear.ts';
import { crearPausas, type PiezasDePausas } from '../../../fila/preparacion/principal/pausas.ts';
import { crearPreparaciones } from '../../../fila/preparacion/principal/preparacion.ts';
import { crearSubir, limpiarPegados, type PiezasDeSubir } from './adjuntos/subir.ts';
import { crearCanales } from './canales.ts';
import { crearSesiones, type PiezasDeSesiones } from './crear.ts';
import * as chat from './mensajes/guardado.ts';
import { preparar } from './proceso/historia.ts';

type Piezas = Omit<PiezasDeSesiones, 'chat' | 'prepararHistorial' | 'conAdjuntos'> &
  PiezasDeSubir &
  Pick<PiezasDePausas, 'limites'> &
  Pick<PiezasDeAclaraciones, 'distancia'> &
  Asuntos & { registro: Registro };

export function encenderSesiones(piezas: Piezas) {
  const { registro, entorno } = piezas;
  const { conAdjuntos, respuestas: deSubir } = crearSubir(piezas);
  const completas: PiezasDeSesiones = {
    ...piezas,
    chat,
    conAdjuntos,
    prepararHistorial: trabajo => preparar(trabajo, piezas, entorno()),
    async alLimite(ev) {
      await piezas.alLimite?.(ev);
      await revisarPausas();
    },
  };
  const sesiones = crearSesiones(completas);
  const preparaciones = crearPreparaciones(registro);
  const { revisarPausas } = crearPausas({ ...piezas, preparaciones, sesiones });
  const aclaraciones = crearAclaraciones({ ...piezas, sesiones, conAdjuntos });

  return {
    ...sesiones,
    ...preparaciones,
    revisarPausas,
    limpiarPegados,
    aclaraciones,
    respuestas: {
      ...crearCanales(sesiones, completas),
      ...deSubir,
      ...aclaraciones.respuestas,
    },
  };
}
