import { join } from 'node:path';
import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { anoPedido } from '../../../cimientos/nucleo/principal/ano.ts';
import { aparte } from '../../../cimientos/nucleo/principal/aparte.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { SEGUNDO } from '../../../cimientos/nucleo/principal/reloj.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import { archivo, desde, nuevaVuelta } from '../../../cimientos/panel/principal/fuentes.ts';
import type { ElPanel } from '../../../cimientos/panel/principal/tema.ts';
import type { AbrirDeUna } from '../../../cimientos/rutas/principal/abrir.ts';
import type { Sellos } from '../../../cimientos/sellos/principal/tema.ts';
import { copiasDelLegajo } from './copias.ts';
import { crearRevision } from './crear.ts';
import { ejemplo } from './ejemplo.ts';
import { crearTiempo } from './tiempo.ts';

interface Necesita {
  base: Base;
  notas: { abrir: AbrirDeUna };
  panel: ElPanel;
  sellos: Sellos;
  tiempo: { mandarTiempo(trabajo: string): Promise<unknown> };
  entreCompus: {
    porRevisar(
      trabajo: string,
    ): Promise<{ id: string; corrida: string; copias: readonly string[] }[]>;
  };
}

export function revision(casa: Necesita) {
  const { base, notas, panel, sellos } = casa;
  const copias = desde(
    [
      archivo('_control/legajo.json', indice => indice),
      panel.fuentes.alta,
      panel.fuentes.ejercicio,
    ],
    (indice, alta, ejercicio) => copiasDelLegajo(indice, alta, ejercicio),
  );
  const abiertos = crearTiempo({
    ...base,
    puerta,
    papeles: async trabajo => (await panel.datosVisor(trabajo))?.avance?.papeles ?? [],
    aLaVista: () => panel.ultimo()?.avance?.papeles,
    copias: (trabajo, suya) => copias(nuevaVuelta(trabajo, suya, anoPedido(trabajo))),
    deOtrasCompus: trabajo => casa.entreCompus.porRevisar(trabajo),
    sinUso: base.escritorio.segundosSinUso,
    hayAlguien: base.escritorio.hayAlguien,
  });
  return {
    anotarTiempo: abiertos.anotar,
    da: {
      respuestas: crearRevision({
        ...base,
        puerta,
        abrir: notas.abrir,
        quienFirma: sellos.quienFirma,
        alCambiar: panel.otraVueltaPronto,
        alAprobar: trabajo => void aparte(() => casa.tiempo.mandarTiempo(trabajo), base.anotar),
        anotarTiempo: abiertos.anotar,
        normal: join(base.datos, 'revision_normal.json'),
      }),
      ejemplo,
      ritmo: { cada: [[10 * SEGUNDO, abiertos.vuelta]] },
    } satisfies Da,
  };
}
