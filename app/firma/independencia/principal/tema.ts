import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { MINUTO } from '../../../cimientos/nucleo/principal/reloj.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import type { ElPanel } from '../../../cimientos/panel/principal/tema.ts';
import type { Sellos } from '../../../cimientos/sellos/principal/tema.ts';
import { crearIndependencia } from './crear.ts';
import { ejemplo } from './ejemplo.ts';

interface Necesita {
  base: Base;
  nube: Pick<Nube, 'configNube'>;
  panel: Pick<ElPanel, 'otraVueltaPronto'>;
  sellos: Pick<Sellos, 'persona'>;
}

export function independencia({ base, nube, panel, sellos }: Necesita) {
  const suya = crearIndependencia({
    ...base,
    configNube: nube.configNube,
    persona: sellos.persona,
    alTraer: panel.otraVueltaPronto,
  });
  const { ponerIndependenciaEnLaAuditoria, cambioLaIndependencia, respuestas } = suya;
  async function deLaAbierta() {
    const trabajo = base.abierta();
    // El año que se acaba de abrir todavía no se sabe.
    if (trabajo) await base.registro.ejercicioEnVista(trabajo);
    return ponerIndependenciaEnLaAuditoria();
  }
  const deOtra = async () => suya.ponerlaEnOtra(await base.trabajos());
  return {
    cambioLaIndependencia,
    independenciaAlDia: async (trabajo: string) =>
      base.conocida(trabajo) && ponerIndependenciaEnLaAuditoria(trabajo, true),
    da: {
      respuestas,
      ejemplo,
      ...(!base.foto && {
        ritmo: {
          cada: [
            [MINUTO, deLaAbierta],
            [MINUTO, deOtra],
          ],
        },
        sigueAuditorias: { enVista: deLaAbierta },
      }),
    } satisfies Da,
  };
}
