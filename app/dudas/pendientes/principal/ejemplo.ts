// Lo que se contesta a los pendientes mientras la aplicación se fotografía: nada se anota en la auditoría.
import { foto as delPanel } from '../../../cimientos/panel/principal/ejemplo.ts';
import type { Llega, Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { Contestada } from '../comun/panel.ts';
import type { DecisionDeApartado, pendientes, RespuestaAPendiente } from '../comun/puente.ts';

/** Lo que se habría anotado, en orden: una escena lo lee. */
export const foto = {
  respuestas: [] as Llega<RespuestaAPendiente>[],
  apartados: [] as Llega<DecisionDeApartado>[],
};

/** El panel ya lo dice contestado la siguiente vez que se pinta. */
function contestar(id: string, contestada: Contestada): Contestada {
  const { insiste, quien, razon = '' } = contestada;
  const queda = {
    contestada,
    aviso: null,
    ...(insiste && { espera: 'socio' as const, insistio: { quien, razon } }),
  };
  const { visor } = delPanel;
  if (visor?.pendientes) {
    const abiertas = visor.pendientes.abiertas.map(p => (p.id === id ? { ...p, ...queda } : p));
    delPanel.visor = { ...visor, pendientes: { ...visor.pendientes, abiertas } };
  }
  return contestada;
}

export const ejemplo: Respuestas<typeof pendientes> = {
  responderPendiente(pedido) {
    foto.respuestas.push(pedido);
    const { id, quien, eleccion, recomendacion, aviso, fundamento, razon = '' } = pedido;
    const texto =
      eleccion === 'asi' ? `Así, como lo recomienda el asistente: ${recomendacion}` : pedido.texto;
    // Una plantilla corregida se pone en ese momento.
    const suyo = delPanel.visor?.pendientes?.abiertas.find(p => p.id === id);
    const puesta = eleccion === 'asi' && suyo?.deUnaPlantilla;
    const respuesta = contestar(id, {
      fecha: new Date().toISOString(),
      texto,
      quien,
      eleccion,
      ...(puesta && { aplicada: true }),
      ...(fundamento ? { fundamento } : aviso && { insiste: true, razon }),
    });
    return { ok: true, respuesta };
  },
  resolverApartado(pedido) {
    foto.apartados.push(pedido);
    const { pendiente, quien, usa, razon } = pedido;
    const { visor } = delPanel;
    // El que se usa cierra su pendiente.
    if (usa && visor?.pendientes) {
      const abiertas = visor.pendientes.abiertas.filter(({ id }) => id !== pendiente);
      delPanel.visor = { ...visor, pendientes: { ...visor.pendientes, abiertas } };
    }
    const dicha = { fecha: new Date().toISOString(), texto: `No se usa: ${razon}`, quien };
    return {
      ok: true,
      respuesta: usa ? null : contestar(pendiente, { ...dicha, eleccion: 'asi' }),
    };
  },
};
