// Lo que el despacho lleva de su propia calidad. Vive en su nube: aquí no queda nada.
import type { Guardado } from '../../../cimientos/panel/comun/pedidos.ts';
import { pide } from '../../../cimientos/puente/comun/tabla.ts';
import type { FirmQuality, FirmQualityChange, InspectionPrefill } from './registros.ts';

export type { FirmQuality, FirmQualityChange, InspectionPrefill };

export type CalidadLeida =
  { datos: FirmQuality } | { sinNube: true } | { sinRuta: true } | { error: string };

export type CalidadMandada = { ok: true; datos: FirmQuality } | { error: string };

/** La auditoría que se inspecciona; con `elegir`, la persona puede decir cuál es su carpeta. */
export interface PorInspeccionar {
  empresa: string;
  ejercicio: string;
  elegir: boolean;
}

export const calidad = {
  calidadDespacho: pide<() => CalidadLeida>('calidad:leer'),
  calidadMandar: pide<(pedido: FirmQualityChange) => CalidadMandada>('calidad:mandar'),
  /** La conclusión de un año, como se lee. */
  calidadEnWord: pide<(d: { anio: string; texto: string }) => Guardado>('calidad:word'),
  calidadInspeccion: pide<(cual: PorInspeccionar) => InspectionPrefill>('calidad:inspeccion'),
};
