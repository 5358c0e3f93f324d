/*
 * Puts the cards together for the rest of the application: from the base services, the panel and
 * the opener it builds the header check, the panel's keys and the real answers, and returns them
 * with the chat cards and the sample answers.
 */
import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import type { ElPanel } from '../../../cimientos/panel/principal/tema.ts';
import type { AbrirDeUna } from '../../../cimientos/rutas/principal/abrir.ts';
import { crearEscritas } from '../../../fuentes/ligas/principal/escritas.ts';
import { clavesDeLasTarjetas, crearTarjetas, tarjetasDelChat } from './crear.ts';
import { ejemplo } from './ejemplo.ts';
import { crearEncabezado } from './encabezado.ts';

interface Necesita {
  base: Base;
  notas: { abrir: AbrirDeUna };
  panel: ElPanel;
}

export function tarjetas({ base, notas, panel }: Necesita) {
  // Built once per call, because its waiting times and its busy flag live inside it; a second
  // instance would not see them.
  const encabezado = crearEncabezado({ ...base, corridas: panel.corridas });
  const claves = clavesDeLasTarjetas({ ...base, alAcabar: panel.otraVueltaPronto });
  return {
    preguntas: claves.preguntas,
    delChat: tarjetasDelChat,
    da: {
      respuestas: crearTarjetas({
        ...base,
        puerta,
        enEsta: panel.enEsta,
        abrir: notas.abrir,
        escritas: crearEscritas(base.programa, base.escritorio.abrirConSuPrograma),
      }),
      ejemplo,
      claves,
      siguePanel: () => encabezado(),
    } satisfies Da,
  };
}
