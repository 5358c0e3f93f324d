// El mensaje con lo que se le pide al equipo de la auditoría. Se copia y lo manda una persona.

import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { deQuien, type EnEsta } from '../../../cimientos/panel/principal/en_esta.ts';
import {
  cambioDe,
  deMemoria,
  type Fuente,
  respuestaDe,
} from '../../../cimientos/panel/principal/fuentes.ts';
import { preguntar } from '../../../cimientos/programas/principal/preguntar.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { hoyIso } from '../../../cimientos/texto/comun/fecha.ts';
import type { MensajeAlEquipo } from '../comun/panel.ts';
import type { alEquipo } from '../comun/puente.ts';

type Piezas = Pick<Base, 'anotar' | 'programa'> & { alAcabar: () => void };

export const claveDelEquipo = ({
  anotar,
  programa,
  alAcabar,
}: Piezas): Fuente<MensajeAlEquipo | null> =>
  respuestaDe<MensajeAlEquipo>({
    cuando: [
      ...['pedir_al_equipo.json', 'pendientes.json'].map(cambioDe),
      deMemoria(() => hoyIso()),
    ],
    async correr(trabajo) {
      const dicho = await preguntar(programa, ['pedir_al_equipo.py', 'mensaje', '--json'], trabajo);
      const cosas = Array.isArray(dicho.cosas) ? dicho.cosas.filter(esRegistro) : [];
      const { mandado } = dicho;
      return {
        cosas: cosas.map(({ titulo }) => String(titulo)),
        texto: String(dicho.texto ?? ''),
        mandado: esRegistro(mandado)
          ? { quien: String(mandado.quien), fecha: String(mandado.fecha) }
          : null,
      };
    },
    alAcabar,
    anotar,
  });

export const crearAlEquipo = (enEsta: EnEsta): Respuestas<typeof alEquipo> => ({
  async pedirEquipoMandado(pedido) {
    const args = ['mandado', ...deQuien(pedido)];
    const { error } = await enEsta(pedido, 'pedir_al_equipo.py', args, {
      noSePudo: 'No se pudo anotar; intenta otra vez.',
    });
    return error === undefined ? { ok: true } : { error };
  },
});
