import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import { crearCelulares } from './crear.ts';
import { crearEjemplo } from './ejemplo.ts';

interface Necesita {
  base: Base;
  nube: Pick<Nube, 'configNube'>;
  copiasDelDespacho: { cambioLaLlave(): void };
  reparto: { vueltaEquipo(): Promise<unknown> };
  guia: { decirLoTuyo(): Promise<void> };
}

export function celular(casa: Necesita) {
  const { base, nube } = casa;
  const { hayMio, respuestas, revisar } = crearCelulares({
    programa: base.programa,
    hayNube: async () => (await nube.configNube()) !== null,
    cambioLaLlave: () => casa.copiasDelDespacho.cambioLaLlave(),
    avisar: () => casa.reparto.vueltaEquipo(),
    alCambiarMio: () => void casa.guia.decirLoTuyo(),
  });
  return { hayMio, revisar, da: { respuestas, ejemplo: crearEjemplo(base) } satisfies Da };
}
