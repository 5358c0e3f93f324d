// Decidir desde la copia de una auditoría que lleva otra compu, y seguir cómo va.
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { NoSeAplico } from '../../../cimientos/nucleo/principal/no_se_aplico.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { quienLleva } from '../../copias/comun/nombres.ts';
import { ESPERAN_A_DISTANCIA, SIN_SABERSE } from '../comun/clases.ts';
import { paraLaLista, recienMandada } from '../comun/lista.ts';
import type { decisiones as tabla } from '../comun/puente.ts';
import type { DecisionList } from '../comun/registros.ts';
import { porAvisar } from './avisar.ts';
import { crearConLasQueEsperan } from './esperan.ts';
import { crearMandar, type Piezas as DeMandar } from './mandar.ts';
import { type CorrerDistancia, conQuienLleva, crearMias } from './mias.ts';

/** Sin internet el programa se tarda en rendirse; después, la decisión espera a que vuelva. */
const LIMITE_MS = 120_000;

type Piezas = Pick<Base, 'programa'> &
  Pick<DeMandar, 'copias' | 'normal' | 'pasoHecho' | 'platicas' | 'quienFirma'> & {
    hayNube: () => Promise<boolean>;
    /** Avisa de lo que no se aplicó, una vez. */
    decirNoSeAplico: (unas: readonly NoSeAplico[]) => Promise<void>;
  };

export function crearDecisiones(piezas: Piezas) {
  const { copias, hayNube, programa, quienFirma } = piezas;
  const distancia: CorrerDistancia = (args, opciones) =>
    programa('distancia.py', args, {
      limite: LIMITE_MS,
      ...opciones,
      conEntorno: { VAREMO_VISTAS: copias.carpeta() },
    });
  const deHoy = (lista: DecisionList) => conQuienLleva(lista, copias.ultimas(), quienLleva);
  const mias = crearMias({
    hayNube,
    distancia,
    alLeer: lista =>
      void piezas.decirNoSeAplico(porAvisar(deHoy(lista), Date.now())).catch(() => {}),
  });
  const alCambiar = mias.olvidar;
  const mandar = crearMandar({ ...piezas, distancia, quienLleva, alCambiar });
  const decidir: typeof mandar = async d => {
    const dicho = await mandar(d);
    if ('ok' in dicho) mias.agregar(recienMandada(d, dicho));
    return dicho;
  };
  const conLaQueEspera = crearConLasQueEsperan({ distancia, quienFirma, alCambiar });
  const respuestas: Respuestas<typeof tabla> = {
    async misDecisiones(d) {
      const lista = d?.sabidas ? mias.ultima() : await mias.misDecisiones(d?.forzar === true);
      return paraLaLista(deHoy(lista), Date.now());
    },
    decidirDistancia: decidir,
    confirmarDecision: d => conLaQueEspera('confirmar', d),
    retirarDecision: d => conLaQueEspera('retirar', d),
  };
  return {
    respuestas,
    decidir,
    /** Las que se leyeron la última vez, sin preguntar otra vez. */
    sabidas: mias.sabidas,
    misDecisiones: mias.misDecisiones,
    porMandar: () => mias.sabidas().filter(({ estado }) => SIN_SABERSE.includes(estado)).length,
    esperan: () => mias.sabidas().some(({ estado }) => ESPERAN_A_DISTANCIA.includes(estado)),
  };
}
