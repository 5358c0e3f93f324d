import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import type { ListaDeAuditorias } from '../../../cimientos/nucleo/comun/registros.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { agendaPrendida } from '../../../cimientos/nucleo/principal/candados.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import { crearEscogerDonde } from '../../../cimientos/panel/principal/guardar.ts';
import { crearAgenda } from './crear.ts';
import { crearDeEstaCompu } from './de_esta_compu.ts';
import { ejemplo } from './ejemplo.ts';
import type { CopiasDelDespacho } from './reunir.ts';

interface Necesita {
  base: Base;
  nube: Pick<Nube, 'esperarYo'>;
  auditorias: { listaAuditorias(): Promise<ListaDeAuditorias> };
  copiasDelDespacho: CopiasDelDespacho;
}

export function agenda({ auditorias, base, copiasDelDespacho, nube }: Necesita) {
  let cambios = 0;
  const deEstaCompu = crearDeEstaCompu(
    'agenda.py',
    {
      ...base,
      ...base.registro,
      listaAuditorias: auditorias.listaAuditorias,
      cambios: () => cambios,
    },
    ({ ejemplo: deEjemplo }) => !deEjemplo,
  );
  return {
    da: {
      respuestas: crearAgenda({
        deEstaCompu,
        copias: copiasDelDespacho,
        esperarYo: nube.esperarYo,
        prendida: () => agendaPrendida(base.sistema),
        escogerDonde: crearEscogerDonde(base),
        escritorio: base.escritorio,
        escribir: puerta.escribir,
      }),
      ejemplo,
      siguePanel() {
        cambios += 1;
      },
    } satisfies Da,
  };
}
