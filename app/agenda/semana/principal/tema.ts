import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import type { ListaDeAuditorias } from '../../../cimientos/nucleo/comun/registros.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { prendido } from '../../../cimientos/nucleo/principal/candados.ts';
import { MINUTO } from '../../../cimientos/nucleo/principal/reloj.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/trabajo.ts';
import { crearDeEstaCompu } from '../../agenda/principal/de_esta_compu.ts';
import { noSeTrajeron } from '../../agenda/principal/reunir.ts';
import type { Copia, Mias } from '../comun/fuentes.ts';
import { crearSemana } from './crear.ts';
import { ejemplo } from './ejemplo.ts';

interface Necesita {
  base: Base;
  nube: Pick<Nube, 'esperarYo'>;
  auditorias: { listaAuditorias(): Promise<ListaDeAuditorias> };
  copiasDelDespacho: {
    /** La misma bajada que la tabla: las dos enseñan las mismas copias. */
    bajarPronto(
      forzar: boolean,
    ): Promise<{ vistas?: readonly Copia[]; error?: string } | { sinNube: true }>;
    conocidas(): Promise<Mias>;
    copiaPrendida(): boolean | null;
    laLlevanVarios(trabajo: Trabajo): boolean;
  };
}

export function semana(casa: Necesita) {
  const { base, nube } = casa;
  let cambios = 0;
  const listaAuditorias = () => casa.auditorias.listaAuditorias();
  const prendida = () => prendido(base.sistema.recursos, 'semana');
  const deEstaCompu = crearDeEstaCompu('semana.py', {
    ...base,
    ...base.registro,
    listaAuditorias,
    cambios: () => cambios,
  });
  const { respuestas } = crearSemana({
    prendida,
    listaAuditorias,
    deEstaCompu,
    yo: nube.esperarYo,
    laLlevanVarios: trabajo => casa.copiasDelDespacho.laLlevanVarios(trabajo),
    async copias(forzar) {
      const bajadas = await casa.copiasDelDespacho.bajarPronto(forzar);
      if (noSeTrajeron(bajadas, casa.copiasDelDespacho.copiaPrendida())) return null;
      const vistas = 'vistas' in bajadas ? (bajadas.vistas ?? []) : [];
      return { vistas, ...(vistas.length > 0 && (await casa.copiasDelDespacho.conocidas())) };
    },
  });
  const siguePanel = () => {
    cambios += 1;
  };
  const adelantar = () => prendida() && deEstaCompu.adelantar();
  const ritmo = base.foto ? {} : { cada: [[5 * MINUTO, adelantar]] as const };
  return { da: { respuestas, ejemplo, siguePanel, ritmo } satisfies Da };
}
