// El mensaje con lo que se le pide al equipo de la auditoría. Se copia y lo manda una persona.

import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { deQuien, type EnEsta } from '../../../cimientos/panel/principal/en_esta.ts';
import {
  cambioDe,
  deMemoria,
  desde,
  type Fuente,
  respuestaDe,
} from '../../../cimientos/panel/principal/fuentes.ts';
import { preguntar } from '../../../cimientos/programas/principal/preguntar.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { hoyIso } from '../../../cimientos/texto/comun/fecha.ts';
import { fondoDeOtras } from '../../../equipo/entre_compus/comun/fondo.ts';
import type { EquipoDelPanel } from '../../../equipo/entre_compus/comun/visor.ts';
import type { MensajeAlEquipo } from '../comun/panel.ts';
import type { alEquipo } from '../comun/puente.ts';

type Piezas = Pick<Base, 'anotar' | 'programa'> & {
  alAcabar: () => void;
  /** Lo que dejaron las otras compus de la auditoría. */
  delEquipo: (trabajo: string) => EquipoDelPanel | null;
};

export function leerMensaje(dicho: Record<string, unknown>): MensajeAlEquipo {
  const cosas = Array.isArray(dicho.cosas) ? dicho.cosas.filter(esRegistro) : [];
  const { mandado } = dicho;
  return {
    cosas: cosas.map(({ titulo }) => String(titulo)),
    texto: String(dicho.texto ?? ''),
    mandado: esRegistro(mandado)
      ? { quien: String(mandado.quien), fecha: String(mandado.fecha) }
      : null,
  };
}

/** Si aquí no hay nada que pedir, el último que armó otra compu. */
function elDeOtra(equipo: EquipoDelPanel | null): MensajeAlEquipo | null {
  const [otro] = fondoDeOtras(equipo, 'pedir_equipo');
  return otro && esRegistro(otro.datos) ? { ...leerMensaje(otro.datos), deOtra: otro.de } : null;
}

export function claveDelEquipo({
  anotar,
  programa,
  alAcabar,
  delEquipo,
}: Piezas): Fuente<MensajeAlEquipo | null> {
  const mio = respuestaDe<MensajeAlEquipo>({
    cuando: [
      ...['pedir_al_equipo.json', 'pendientes.json'].map(cambioDe),
      deMemoria(() => hoyIso()),
    ],
    correr: async trabajo =>
      leerMensaje(await preguntar(programa, ['pedir_al_equipo.py', 'mensaje', '--json'], trabajo)),
    alAcabar,
    anotar,
  });
  return desde([mio, deMemoria(delEquipo)], (suyo, equipo) =>
    suyo && suyo.cosas.length > 0 ? suyo : (elDeOtra(equipo) ?? suyo),
  );
}

export const crearAlEquipo = (enEsta: EnEsta): Respuestas<typeof alEquipo> => ({
  async pedirEquipoMandado(pedido) {
    const args = ['mandado', ...deQuien(pedido)];
    const { error } = await enEsta(pedido, 'pedir_al_equipo.py', args, {
      noSePudo: 'No se pudo anotar; intenta otra vez.',
    });
    return error === undefined ? { ok: true } : { error };
  },
});
