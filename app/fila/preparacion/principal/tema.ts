import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { MINUTO } from '../../../cimientos/nucleo/principal/reloj.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import type { ElPanel } from '../../../cimientos/panel/principal/tema.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { Limites } from '../../turnos/principal/limites.ts';
import type { preparacion as puente } from '../comun/puente.ts';
import { clavesDeLaPreparacion } from './claves.ts';
import { crearPausas, type PiezasDePausas } from './pausas.ts';
import { crearPreparaciones } from './preparacion.ts';

interface Necesita {
  base: Base;
  fila: { limites: Pick<Limites, 'paraPausas'> };
  nube: Pick<Nube, 'ultimaCuenta'>;
  panel: ElPanel;
  sesiones: PiezasDePausas['sesiones'];
}

export function preparacion({ base, fila, nube, panel, sesiones }: Necesita) {
  const preparaciones = crearPreparaciones(base.registro);
  const { revisarPausas, pausarPreparacion } = crearPausas({
    ...base,
    preparaciones,
    sesiones,
    sinAcceso: () => nube.ultimaCuenta()?.sinAcceso === true,
    // En las fotos, el límite es el del ejemplo.
    limites: base.foto ? null : fila.limites.paraPausas,
  });
  return {
    revisarPausas,
    prepDe: preparaciones.prepDe,
    da: {
      respuestas: { pausarPreparacion } satisfies Respuestas<typeof puente>,
      ejemplo: { pausarPreparacion: () => true } satisfies Respuestas<typeof puente>,
      claves: clavesDeLaPreparacion(panel.fuentes.avance, preparaciones),
      ritmo: { cada: [[MINUTO, revisarPausas]] },
    } satisfies Da,
  };
}
