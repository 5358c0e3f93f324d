import { miHuellaCompu } from '../../../cimientos/nube/principal/huellas.ts';
import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import type { ListaDeAuditorias } from '../../../cimientos/nucleo/comun/registros.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { aLoMas } from '../../../cimientos/nucleo/principal/plazo.ts';
import { SEGUNDO } from '../../../cimientos/nucleo/principal/reloj.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import { quienLleva } from '../../copias/comun/nombres.ts';
import { huellaDeEmpresa } from '../../copias/principal/lista/conocidas.ts';
import type { CopiasBajadas } from '../../copias/principal/tema.ts';
import { crearInterruptores } from './crear.ts';
import { ejemplo } from './ejemplo.ts';

interface Necesita {
  base: Base;
  nube: Nube;
  auditorias: { listaAuditorias(): Promise<ListaDeAuditorias> };
  copiasDelDespacho: Pick<CopiasBajadas, 'bajarVistas'> & {
    cambioLaCopia(prendida: boolean): void;
    publicarVista(trabajos: string[], forzar: boolean): Promise<unknown>;
  };
  reparto: { vueltaEquipo(): Promise<unknown> };
}

/** Ya se apagó: sólo se dice más si la nube contesta pronto. */
const PACIENCIA = 5 * SEGUNDO;

export function interruptores(casa: Necesita) {
  const { base, nube } = casa;
  const respuestas = crearInterruptores({
    programa: base.programa,
    leerAlta: base.registro.leerAlta,
    nube,
    auditorias: () => casa.auditorias.listaAuditorias(),
    alCambiar: prendida => casa.copiasDelDespacho.cambioLaCopia(prendida),
    async otrasQueLaMandan({ empresa, identidad }) {
      const config = await nube.configNube();
      const r = await aLoMas(PACIENCIA, casa.copiasDelDespacho.bajarVistas(true));
      if (!config || !r || !('vistas' in r) || r.sin_red) return null;
      const [suya, esta] = [
        huellaDeEmpresa(config, { empresa, identidad: identidad ?? '' }),
        miHuellaCompu(config),
      ];
      const otras = r.vistas?.filter(
        una => una.empresa === suya && una.compu !== esta && !una.quitada,
      );
      // Cada compu manda una copia por año.
      return [...new Map(otras?.map(una => [una.compu, quienLleva(una)])).values()];
    },
    publicar: trabajo => void casa.copiasDelDespacho.publicarVista([trabajo], true).catch(() => {}),
    avisar: () => casa.reparto.vueltaEquipo(),
  });
  return { da: { respuestas, ejemplo } satisfies Da };
}
