// Lo que se contesta del SAT mientras la aplicación se fotografía: nada corre.
import { comoTrabajo } from '../../../cimientos/nucleo/principal/estado.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { sat } from '../comun/puente.ts';
import type { SatState } from '../comun/registros.ts';

export const EMPRESA = { rfc: 'CEJ140318AB1', nombre: 'Comercializadora Ejemplo' };

/**
 * The fallback for satEstado, and what satApartar gives back as the state after removal.
 */
export const SIN_BAJAR: SatState = {
  trabajo: comoTrabajo(''),
  estado: {},
  pruebas: null,
  lista69b: null,
  corriendo: false,
  que: null,
  cer: null,
  key: null,
};

/** Lo que una escena de fotos puede cambiar. */
export const foto: { sat: SatState | null } = { sat: null };

/**
 * Handlers read foto.sat when called, so a scene can set it after this table is built. With
 * foto.sat null, satEstado falls back to SIN_BAJAR, but satComparar and satLista69b answer null.
 */
export const ejemplo: Respuestas<typeof sat> = {
  satEstado: () => foto.sat ?? SIN_BAJAR,
  satComparar: () => foto.sat,
  satLista69b: () => foto.sat,
  satElegir: cual =>
    cual === 'cer'
      ? { nombre: 'certificado_ejemplo.cer', empresa: EMPRESA }
      : { nombre: 'llave_ejemplo.key' },
  satApartar: () => ({ estado: SIN_BAJAR, pendientes: 0, papeles: [] }),
  // Answers as started yet leaves foto.sat alone, so a scene showing progress must set it.
  satBajar: () => ({ ok: true, corriendo: true }),
  satDetener: () => ({ ok: true }),
};
