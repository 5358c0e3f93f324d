// La calidad de un despacho inventado, para las fotos: nada le llega a la nube.
import type { CorrerPrograma } from '../../../../cimientos/programas/principal/tipos.ts';
import type { Respuestas } from '../../../../cimientos/puente/comun/tabla.ts';
import { foto as delTutor } from '../../../../papeles/tutor/principal/ejemplo.ts';
import { BASE } from '../../comun/base.ts';
import type { calidad, FirmQuality } from '../../comun/puente.ts';
import { leerLegajo } from '../inspeccion.ts';
import { conNombres, paraAmenazas } from '../nombres.ts';
import { anotar } from './anotar.ts';
import { AUDITORIAS, type ComoQuien, LAURA, ejemplo as registro } from './registro.ts';

/** Lo que la cuenta dice que espera de quien mira. */
export interface Espera {
  anio: string;
  independencia: boolean;
  inspecciones: number;
  evaluacion: { fecha: string; conclusion: 'b' | 'c'; acciones: string | null } | null;
}

/** Lo que una escena de fotos puede cambiar. */
export const foto = {
  /** Sin él, la siguiente lectura lo arma otra vez. */
  calidad: null as FirmQuality | null,
  como: 'titular' as ComoQuien,
  espera: null as Espera | null,
  /** La carpeta de la auditoría terminada que se inspecciona. */
  inspeccion: null as string | null,
};

const elRegistro = (): FirmQuality => {
  foto.calidad ??= registro(BASE, new Date(), foto.como, delTutor.activo && !delTutor.sinCandado);
  return foto.calidad;
};

const NOMBRES = new Map(AUDITORIAS.map(({ huella, nombre }) => [huella, nombre] as const));

const loQueSeVe = (): FirmQuality => ({
  ...conNombres(structuredClone(elRegistro()), NOMBRES, null),
  auditorias: paraAmenazas(AUDITORIAS),
});

export const ejemplo = (programa: CorrerPrograma): Respuestas<typeof calidad> => ({
  calidadDespacho: () => ({ datos: loQueSeVe() }),
  calidadMandar(cambio) {
    const queda = anotar(elRegistro(), cambio);
    if ('error' in queda) return queda;
    foto.calidad = queda;
    if (foto.espera && cambio.tipo === 'independencia') foto.espera.independencia = false;
    if (foto.espera && cambio.tipo === 'inspeccion_concluir') foto.espera.inspecciones = 0;
    return { ok: true, datos: loQueSeVe() };
  },
  calidadEnWord: () => ({ cancelado: true }),
  calidadInspeccion: async ({ ejercicio }) =>
    foto.inspeccion
      ? leerLegajo(programa, foto.inspeccion, ejercicio, { nombre: LAURA.nombre, personaId: null })
      : { sinCarpeta: true },
});
