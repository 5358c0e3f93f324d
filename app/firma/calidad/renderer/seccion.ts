// «La calidad del encargo»: si la auditoría lleva revisión de calidad, quién la revisa, y lo que la acompaña.
import type { VisorRecord } from '../../../cimientos/panel/comun/registro.ts';
import { pintarSeccion } from '../../../cimientos/panel/renderer/seccion.ts';
import { type Pintor, repintarVisor, visor } from '../../../cimientos/panel/renderer/visor.ts';
import { ponerFilas } from '../../../cimientos/piezas/renderer/filas_vivas.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import { ponerCuenta } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import {
  alCambiarCapacitacion,
  capacitacionVista,
  pedirCapacitacion,
} from '../../../despacho/capacitacion/renderer/vista.ts';
import { deQuienMira } from '../../piezas/renderer/renglon.ts';
import { quienMira } from '../comun/palabras.ts';
import type { QualityReviewView } from '../comun/ver.ts';
import { avisoCalidad } from './caja.ts';
import { tarjetaRevision } from './revision.ts';
import type { Tarjeta } from './tarjeta.ts';
import { tarjetaEquipo } from './tarjetas/equipo.ts';
import { tarjetaFamiliaridad } from './tarjetas/familiaridad.ts';
import { tarjetaJuntas } from './tarjetas/juntas.ts';
import { tarjetaPlaneacion } from './tarjetas/planeacion.ts';
import { tarjetaPuntos } from './tarjetas/puntos.ts';

/** En el orden en que se ven. */
const TARJETAS: readonly Tarjeta[] = [
  tarjetaFamiliaridad,
  tarjetaRevision,
  tarjetaPuntos,
  tarjetaPlaneacion,
  tarjetaEquipo,
  tarjetaJuntas,
];

const TONOS = { listo: 'ok', espera: 'warn', '': '' } as const;

/** Lo que el despacho pide y falta: que el socio apruebe la planeación. */
function detalle({
  fechado,
  planeacion: { politica, vigente, cambio },
}: QualityReviewView): string | null {
  if (!politica || vigente || fechado) return null;
  return cambio ? 'La planeación cambió' : 'Planeación por aprobar';
}

export function pintarCalidad({ calidad }: Pick<VisorRecord, 'calidad'>): void {
  pintarSeccion('#lista-calidad', Boolean(calidad), () => {
    const suya = calidad!;
    const mira = quienMira(suya, visor?.correcciones?.yo?.personaId);
    if (suya.equipo) void pedirCapacitacion();
    const de = [...deQuienMira(), avisoCalidad.vez(), suya.equipo && capacitacionVista];
    const hay = TARJETAS.filter(una => una.hay(suya));
    for (const { renglones } of hay) renglones?.(suya, mira, de);
    const filas = hay.map(({ clave }) => ({ clave, suya, de }));
    const fila = (una: { clave: string }) =>
      TARJETAS.find(({ clave }) => clave === una.clave)!.fila(suya, mira);
    return ponerFilas($('#calidad-filas')!, filas, { clave: ({ clave }) => clave, fila });
  });
  if (calidad)
    ponerCuenta($('#cuenta-calidad'), calidad.chip, TONOS[calidad.tono], detalle(calidad));
}

export const pintores: readonly Pintor[] = [
  { de: ['calidad', 'correcciones'], pintar: pintarCalidad },
];

export function iniciarCalidad(): void {
  alCambiarCapacitacion(() => repintarVisor('calidad'));
}
