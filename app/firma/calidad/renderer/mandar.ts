// Lo que se hace en «La calidad del encargo»: aquí lo anota el plugin, y desde una copia va a la compu que la lleva.
//
//   mandarCalidad('aprobar_planeacion', { razon }, en)
import type { DesdeUnaCopia } from '../../../cimientos/panel/comun/a_distancia.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { EnCual } from '../../piezas/renderer/caja.ts';
import { decideElSocio } from '../../piezas/renderer/socio.ts';
import type { MomentoJunta } from '../comun/puente.ts';

/** En cuál auditoría, y la huella de lo que se leyó al decidirlo. */
export type EnLaQueVio = EnCual & { vio: string | null };

/** Lo que lleva cada cosa. */
export interface LoQueSeManda {
  calidad_decidir: { lleva: 'si' | 'no'; revisor: string | null; razon: string };
  calidad_terminar: { conclusion: string };
  aprobar_planeacion: { razon: string };
  /** `nota` puede ir vacía. */
  calidad_revisar: { punto: string; titulo: string; nota: string };
  /** `desde`: el año, o null si es el de la auditoría. */
  calidad_equipo: { razon: string; desde: number | null };
  calidad_familiaridad: { razon: string };
  calidad_junta: { momento: MomentoJunta; asistieron: string; minuta: string; quien: string };
}
type Tipo = keyof LoQueSeManda;
type Quedo = { mensaje: string } | { error: string };

interface Como<T extends Tipo> {
  aqui: (d: LoQueSeManda[T] & EnLaQueVio) => Promise<Quedo>;
  /** Lo que no la trae se hace sólo en la compu que la lleva. */
  lejos?: (d: LoQueSeManda[T]) => DesdeUnaCopia;
}

const UN_PUNTO = 'un punto de la revisión de calidad';

const COMO: { readonly [T in Tipo]: Como<T> } = {
  calidad_decidir: {
    aqui: varemo.calidadDecidir,
    lejos: ({ lleva, revisor, razon }) => ({
      tipo: 'calidad_decidir',
      objeto: { lleva, ...(revisor && { revisor }) },
      razon,
      titulo: lleva === 'si' ? 'Lleva revisión de calidad' : 'No lleva revisión de calidad',
    }),
  },
  calidad_terminar: {
    aqui: varemo.calidadTerminar,
    lejos: ({ conclusion: texto }) => ({
      tipo: 'calidad_terminar',
      objeto: {},
      texto,
      titulo: 'Terminar la revisión de calidad',
    }),
  },
  aprobar_planeacion: {
    aqui: varemo.calidadPlaneacion,
    lejos: ({ razon }) => ({
      tipo: 'aprobar_planeacion',
      objeto: {},
      razon,
      titulo: 'Aprobar la planeación',
    }),
  },
  calidad_revisar: {
    aqui: varemo.calidadRevisar,
    lejos: ({ punto, titulo, nota: texto }) => ({
      tipo: 'calidad_revisar',
      objeto: { punto },
      texto,
      titulo: `Revisado: ${titulo || UN_PUNTO}`,
    }),
  },
  calidad_equipo: {
    aqui: varemo.calidadEquipo,
    lejos: ({ razon, desde }) => ({
      tipo: 'calidad_equipo',
      objeto: desde ? { desde: String(desde) } : {},
      razon,
      titulo: 'El equipo y su tiempo',
    }),
  },
  calidad_familiaridad: { aqui: varemo.calidadFamiliaridad },
  calidad_junta: { aqui: varemo.calidadJunta },
};

/** Contesta lo que se le dice a la persona, o `error` con su frase. */
export async function mandarCalidad<T extends Tipo>(
  tipo: T,
  datos: LoQueSeManda[T],
  en: EnLaQueVio,
): Promise<Quedo> {
  const { aqui, lejos }: Como<T> = COMO[tipo];
  const anotar = () => aqui({ ...en, ...datos });
  return lejos ? decideElSocio({ ...lejos(datos), vio: { huella: en.vio } }, anotar) : anotar();
}
