// Decidir desde la copia de una auditoría que lleva otra compu, y seguir cómo va.
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { quienLleva } from '../../copias/comun/nombres.ts';
import { ESPERAN_A_DISTANCIA } from '../comun/clases.ts';
import { paraLaLista } from '../comun/lista.ts';
import type { decisiones as tabla } from '../comun/puente.ts';
import { crearConLasQueEsperan } from './esperan.ts';
import { crearMandar, type Piezas as DeMandar } from './mandar.ts';
import { type CorrerDistancia, conQuienLleva, crearMias } from './mias.ts';

/** Sin internet el programa se tarda en rendirse; después, la decisión espera a que vuelva. */
const LIMITE_MS = 120_000;

type Piezas = Pick<Base, 'programa'> &
  Pick<DeMandar, 'copias' | 'normal' | 'pasoHecho' | 'platicas' | 'quienFirma'> & {
    hayNube: () => Promise<boolean>;
  };

export function crearDecisiones(piezas: Piezas) {
  const { copias, hayNube, programa, quienFirma } = piezas;
  const distancia: CorrerDistancia = (args, opciones) =>
    programa('distancia.py', args, {
      limite: LIMITE_MS,
      ...opciones,
      conEntorno: { VAREMO_VISTAS: copias.carpeta() },
    });
  const mias = crearMias({ hayNube, distancia });
  const alCambiar = mias.olvidar;
  const decidir = crearMandar({ ...piezas, distancia, quienLleva, alCambiar });
  const conLaQueEspera = crearConLasQueEsperan({ distancia, quienFirma, alCambiar });
  const respuestas: Respuestas<typeof tabla> = {
    misDecisiones: async d =>
      paraLaLista(
        conQuienLleva(await mias.misDecisiones(d?.forzar === true), copias.ultimas(), quienLleva),
        Date.now(),
      ),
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
    porMandar: () => mias.sabidas().filter(({ estado }) => estado === 'por_mandar').length,
    esperan: () => mias.sabidas().some(({ estado }) => ESPERAN_A_DISTANCIA.includes(estado)),
  };
}
