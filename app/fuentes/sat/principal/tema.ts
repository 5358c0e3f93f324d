import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import { crearSat } from './crear.ts';
import { ejemplo } from './ejemplo.ts';

export function sat({ base }: { base: Base }) {
  const { respuestas, trabajo, detener } = crearSat({ ...base, puerta });
  return { da: { respuestas, ejemplo, trabajo, alSalir: [detener] } satisfies Da };
}
