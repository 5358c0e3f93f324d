// Lo que se contesta a las preguntas del asistente mientras la aplicación se fotografía: nada se anota.
import { foto as delPanel } from '../../../cimientos/panel/principal/ejemplo.ts';
import { visibleDeRespuesta } from '../../../cimientos/preguntas/comun/despues.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { pideQuitar } from '../comun/palabras.ts';
import type { tarjetas } from '../comun/puente.ts';

type Puente = Respuestas<typeof tarjetas>;

/** Lo que se pidió quitar de la ficha, en orden: una escena lo lee. */
export const foto = { quitadas: [] as Parameters<Puente['quitarDeLaFicha']>[0][] };

export const ejemplo: Puente = {
  contestarPregunta({ id, eleccion, texto }) {
    const tarjeta = delPanel.visor?.preguntas?.find(una => una.id === id);
    const visible = visibleDeRespuesta(tarjeta ?? {}, eleccion, texto);
    // Confirmar lo que ya está en la ficha no le da nada que hacer.
    return { ok: true, mensaje: eleccion === 'bien' ? '' : `[${id}] ${visible}`, visible };
  },
  decirConUnClic: () => ({ ok: true }),
  quitarDeLaFicha(pedido) {
    foto.quitadas.push(pedido);
    const { id, quien } = pedido;
    const dice = delPanel.visor?.entraron?.find(una => una.id === id)?.ficha.texto ?? '';
    return {
      ok: true,
      mensaje: `[${id}] ${quien} pidió quitar de la ficha lo que entró.`,
      visible: pideQuitar(dice),
    };
  },
  abrirFuentePregunta: () => ({ ok: true }),
};
