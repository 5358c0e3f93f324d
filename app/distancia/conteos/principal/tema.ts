import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { prendido } from '../../../cimientos/nucleo/principal/candados.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import type { ElPanel } from '../../../cimientos/panel/principal/tema.ts';
import { crearConteos } from './crear.ts';
import { ejemplo } from './ejemplo.ts';
import { crearRecibir } from './recibir.ts';

interface Necesita {
  base: Base;
  celular: { hayMio(): boolean | null; revisar(): Promise<unknown> };
  fila: { contestan(): Promise<readonly string[]> };
  mientras: { contar(trabajo: string, frases: readonly string[]): void };
  nube: Nube;
  panel: Pick<ElPanel, 'enEsta' | 'guardar'>;
  copiasDelDespacho: {
    copiaPrendida(): boolean | null;
    publicarVista(trabajos: readonly string[], forzar?: boolean): Promise<unknown>;
  };
}

export function conteos(casa: Necesita) {
  const { base, nube, panel } = casa;
  const prendida = () => prendido(base.sistema.recursos, 'toma');
  const { tomaRecibir, celular, llegada } = crearRecibir({
    ...base,
    nube,
    prendida,
    trabajos: () => casa.fila.contestan(),
    copiaPrendida: () => casa.copiasDelDespacho.copiaPrendida(),
    publicar: trabajos => casa.copiasDelDespacho.publicarVista(trabajos, true),
    contar: (...que) => casa.mientras.contar(...que),
    celulares: {
      hayMio: () => casa.celular.hayMio() === true,
      revisar: () => casa.celular.revisar(),
    },
  });
  return {
    tomaRecibir,
    da: {
      respuestas: {
        ...crearConteos({ ...base, ...panel, puerta, prendida, celular, llegada }),
        tomaRecibir,
      },
      ejemplo,
    } satisfies Da,
  };
}
