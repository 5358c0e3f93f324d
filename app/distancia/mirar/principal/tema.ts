/*
 * Wires up the viewing of copies that other computers send: it gives crearAbrir what it needs from
 * the cloud, the access log, the downloaded copies and the window, then shares out what comes
 * back. The replies go inside da, joined by one more for Word, and the remaining methods go
 * straight to the caller. When base.foto is unset, da also carries a rhythm that ties
 * volverAMostrar to entreVeces(MINUTO).
 */
import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { entreCompusPrendido } from '../../../cimientos/nucleo/principal/candados.ts';
import { avisar } from '../../../cimientos/nucleo/principal/estado.ts';
import { entreVeces, MINUTO } from '../../../cimientos/nucleo/principal/reloj.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import { estaEnfrente } from '../../../cimientos/nucleo/principal/ventana.ts';
import { crearGuardarAparte } from '../../../cimientos/panel/principal/guardar.ts';
import { abrioCopia } from '../../../despacho/cuenta/principal/operaciones.ts';
import type { CopiasBajadas } from '../../copias/principal/tema.ts';
import type { Decision } from '../../decisiones/comun/registros.ts';
import { mirar as tabla } from '../comun/puente.ts';
import { crearAbrir } from './abrir.ts';
import { foto } from './ejemplo.ts';
import { crearEnWord, crearGuardarNota } from './en_word.ts';
import { crearVisitas } from './visitas.ts';

interface Necesita {
  base: Base;
  nube: Pick<Nube, 'configNube' | 'yoEnElDespacho' | 'sigueSiendoSocio'>;
  accesos: {
    anotarAcceso(suyo: { que: 'abrio'; empresa: string; compu: string }): Promise<boolean>;
    mandarAccesos(): Promise<void>;
  };
  copiasDelDespacho: CopiasBajadas;
  decisiones: { sabidas(): readonly Decision[] };
}

export function mirar(casa: Necesita) {
  const { base, nube } = casa;
  const { respuestas, ...paraDecidir } = crearAbrir({
    puerta,
    copias: casa.copiasDelDespacho,
    visitas: crearVisitas(base),
    yo: nube.yoEnElDespacho,
    sigueSiendoSocio: nube.sigueSiendoSocio,
    // Wrapped in a function so the switch in base.sistema is looked up at each call instead of
    // being fixed when mirar runs; decisiones reads sabidas the same way.
    entreCompus: () => entreCompusPrendido(base.sistema),
    decisiones: () => casa.decisiones.sabidas(),
    mientrasFoto: base.foto ? () => foto.mientras : null,
    // A failed note counts as false, so accesses are sent only when anotarAcceso answers true.
    // Both steps swallow their own failures, so a broken log does not keep abrioCopia from being
    // reached.
    async anotarApertura(cual) {
      // Con el nombre de esta compu; otra vez en una hora ya no se anota.
      if (await casa.accesos.anotarAcceso({ que: 'abrio', ...cual }).catch(() => false))
        await casa.accesos.mandarAccesos().catch(() => {});
      // Y que se está viendo ahora: su compu manda sus cambios en cuanto los hay.
      await abrioCopia(await nube.configNube(), cual.empresa, cual.compu).catch(() => {});
    },
    mostrar: copia => avisar(base.estado, tabla.alVista, copia),
    quitar: cual => avisar(base.estado, tabla.alPerderVista, cual),
    estaEnfrente: () => estaEnfrente(base.estado, base.escritorio),
  });
  // One saver is shared by guardarNota and copiaEnWord.
  const guardar = crearGuardarAparte(base);
  return {
    ...paraDecidir,
    guardarNota: crearGuardarNota(guardar),
    da: {
      respuestas: {
        ...respuestas,
        copiaEnWord: crearEnWord({ guardar, copias: casa.copiasDelDespacho }),
      },
      ...(!base.foto && { ritmo: { cada: [[entreVeces(MINUTO), paraDecidir.volverAMostrar]] } }),
    } satisfies Da,
  };
}
