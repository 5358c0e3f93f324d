import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import { crearTutor } from './crear.ts';
import { ejemplo } from './ejemplo.ts';

export function tutor({ base, nube }: { base: Base; nube: Nube }) {
  const { respuestas } = crearTutor({ ...base, yo: nube.yoEnElDespacho, mandar: null });
  return { da: { respuestas, ejemplo: ejemplo(base.programa) } satisfies Da };
}
