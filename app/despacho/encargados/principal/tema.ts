/*
 * Connects the cloud configuration and the office's audit lists to crearEncargados, and hands back
 * its answers together with the sample ones. When `base.foto` is set, auditoriasParaEquipos gives
 * a new copy of the sample list and the real lists aren't read for it.
 */
import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { SEGUNDO } from '../../../cimientos/nucleo/principal/reloj.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import { crearEncargados, type Piezas } from './crear.ts';
import { AUDITORIAS, ejemplo } from './ejemplo.ts';

interface Necesita {
  base: Pick<Base, 'foto'>;
  nube: Pick<Nube, 'configNube'>;
  auditorias: Pick<Piezas, 'listaAuditorias'> & {
    delDespacho(como: { vale: number }): ReturnType<Piezas['delDespacho']>;
    seSupoDelDespacho(): boolean;
  };
}

export function encargados(casa: Necesita) {
  // Asked through `casa` at each call, because the answer changes as readings succeed or fail; a
  // value taken here would stay frozen.
  const seConocenTodas = () => casa.auditorias.seSupoDelDespacho();
  const { auditoriasParaEquipos, respuestas } = crearEncargados({
    seConocenTodas,
    configNube: casa.nube.configNube,
    // Quien abre su cuenta ve la que alguien acaba de dar de alta.
    delDespacho: () => casa.auditorias.delDespacho({ vale: 3 * SEGUNDO }),
    listaAuditorias: () => casa.auditorias.listaAuditorias(),
  });
  return {
    auditoriasParaEquipos: casa.base.foto ? async () => [...AUDITORIAS] : auditoriasParaEquipos,
    /** Las de las demás compus se pudieron leer. */
    seConocenTodas,
    da: { respuestas, ejemplo } satisfies Da,
  };
}
