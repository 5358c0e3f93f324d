import type { ListaDeAuditorias } from '../../../cimientos/nucleo/comun/registros.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { MINUTO } from '../../../cimientos/nucleo/principal/reloj.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import type { ElPanel } from '../../../cimientos/panel/principal/tema.ts';
import { crearContexto } from './crear.ts';
import { ejemplo } from './ejemplo.ts';

interface Necesita {
  base: Base;
  panel: Pick<ElPanel, 'enEsta'>;
  auditorias: { listaAuditorias(): Promise<ListaDeAuditorias> };
}

export function contexto({ base, panel, auditorias }: Necesita) {
  const { respuestas, aprender } = crearContexto({
    ...base,
    enEsta: panel.enEsta,
    auditorias: async () => (await auditorias.listaAuditorias()).auditorias,
  });
  return {
    da: {
      respuestas,
      ejemplo,
      ritmo: base.foto ? {} : { cada: [[MINUTO, aprender]] },
    } satisfies Da,
  };
}
