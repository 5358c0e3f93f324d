import type { ListaDeAuditorias } from '../../../cimientos/nucleo/comun/registros.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import type { ElPanel } from '../../../cimientos/panel/principal/tema.ts';
import type { Fila } from '../../turnos/principal/crear.ts';
import { crearCapacidad } from './crear.ts';
import { ejemplo } from './ejemplo.ts';

interface Necesita {
  base: Base;
  fila: Pick<Fila, 'contestan' | 'escribirCompu' | 'planDeLaCompu'>;
  panel: ElPanel;
  auditorias: { listaAuditorias(): Promise<ListaDeAuditorias> };
}

export function capacidad(casa: Necesita) {
  const { base, fila, panel } = casa;
  const { respuestas, claves, firma } = crearCapacidad({
    programa: base.programa,
    trabajos: fila.contestan,
    async sinLeer() {
      const { auditorias } = await casa.auditorias.listaAuditorias();
      const suyas = auditorias.filter(({ existe, falla, prueba }) => !prueba && (!existe || falla));
      return suyas.map(({ empresa }) => empresa);
    },
    plan: fila.planDeLaCompu,
    escribirCompu: fila.escribirCompu,
    otraVuelta: panel.otraVueltaPronto,
  });
  return { firma, da: { respuestas, ejemplo, claves } satisfies Da };
}
