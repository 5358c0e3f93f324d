import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import type { Sellos } from '../../../cimientos/sellos/principal/tema.ts';
import { crearTutor } from './crear.ts';
import { ejemplo } from './ejemplo.ts';

interface Necesita {
  base: Base;
  nube: Nube;
  sellos: Sellos;
}

export function tutor({ base, nube, sellos }: Necesita) {
  const { respuestas } = crearTutor({
    ...base,
    persona: sellos.persona,
    yo: nube.yoEnElDespacho,
    mandar: null,
  });
  return { da: { respuestas, ejemplo: ejemplo(base.programa) } satisfies Da };
}
