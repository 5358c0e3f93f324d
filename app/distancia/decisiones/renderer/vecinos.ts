// Lo que las pantallas de siempre usan de las decisiones a distancia cuando enseñan una copia.
import type {
  DesdeUnaCopia,
  Objetos,
  RemoteDecisionType,
  YaDecidido,
} from '../../../cimientos/panel/comun/a_distancia.ts';
import { noSePudo } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { esDeAntes } from '../../mirar/comun/control.ts';
import { EN_CAMINO, SIN_QUEDAR } from '../comun/clases.ts';
import { pastillaDe } from '../comun/de_la_copia.ts';
import { decidirDistancia, type LoQueDecide, loMandado } from './decidir.ts';
import { decisionDe } from './mias.ts';

export async function decidirEnLaCopia(d: DesdeUnaCopia): Promise<string> {
  const dicho = await decidirDistancia(d as LoQueDecide);
  if ('error' in dicho) throw noSePudo(dicho.error);
  if ('ok' in dicho) return loMandado(dicho);
  throw noSePudo('Eso mismo ya va en camino: espera un momento.');
}

export function yaDecidio<T extends RemoteDecisionType>(
  tipo: T,
  es?: (objeto: Partial<Objetos[T]>) => boolean,
  desde?: string | null,
): YaDecidido | null {
  const suya = decisionDe(tipo, es);
  if (!suya || esDeAntes(suya, { desde: desde ?? '' })) return null;
  const { detalle, escribio, estado, id, objeto } = suya;
  return {
    id,
    objeto,
    pastilla: pastillaDe(suya),
    detalle,
    otraVez: SIN_QUEDAR.includes(estado),
    enCamino: EN_CAMINO.includes(estado),
    porMandar: estado === 'por_mandar',
    aplicada: estado === 'aplicada',
    ...(escribio && { escribio }),
  };
}
