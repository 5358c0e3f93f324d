// La caja con que se hace algo en «La calidad del encargo», y lo que después se le dice a quien lo hizo en su tarjeta.
//
//   botonDecide('boton-acento', 'Aprobar la planeación', () =>
//     cajaCalidad(fila, botones, {
//       donde: 'planeacion',
//       pregunta: '¿Apruebas la planeación?',
//       …
//       largo: LARGO.razon,
//       vio: ({ planeacion }) => planeacion,
//       alMandar: (razon, en) => mandarCalidad('aprobar_planeacion', { razon }, en),
//     }),
//   );
import { visor } from '../../../cimientos/panel/renderer/visor.ts';
import type { PanelDePregunta } from '../../../cimientos/piezas/renderer/pregunta/panel.ts';
import { avisoTrasDecidir } from '../../piezas/renderer/aviso.ts';
import { type Caja, cajaConRazon } from '../../piezas/renderer/caja.ts';
import type { ConHuella } from '../comun/revisor.ts';
import type { QualityReviewView } from '../comun/ver.ts';
import type { EnLaQueVio } from './mandar.ts';

/** De qué tarjeta, de qué punto o de qué junta. */
export type Lugar =
  'revision' | 'planeacion' | 'equipo' | 'familiaridad' | `punto:${string}` | `junta:${string}`;

export const avisoCalidad = avisoTrasDecidir<Lugar>();

interface CajaDeCalidad extends Omit<Caja, 'vio' | 'alMandar'> {
  donde: Lugar;
  /** La parte que la persona tiene a la vista: si ya es otra al mandar, no se manda. */
  vio?: (calidad: QualityReviewView) => ConHuella | null | undefined;
  alMandar: (escrito: string, en: EnLaQueVio) => Promise<{ mensaje?: string } | { error: string }>;
}

/** Se abre en su fila, en el lugar de sus botones. */
export function cajaCalidad(
  fila: HTMLElement,
  botones: HTMLElement,
  { donde, vio = () => null, alMandar, ...caja }: CajaDeCalidad,
): PanelDePregunta | null {
  const suya = () => (visor?.calidad && vio(visor.calidad)) || null;
  const huella = suya()?.huella ?? null;
  return cajaConRazon(fila, botones, {
    ...caja,
    // Sin huella se compara entera.
    vio: () => suya()?.huella ?? suya(),
    async alMandar(escrito, en) {
      const dicho = await alMandar(escrito, { ...en, vio: huella });
      if (!('error' in dicho)) avisoCalidad.poner(donde, dicho.mensaje || 'Listo.', en, dicho);
      return dicho;
    },
  });
}
