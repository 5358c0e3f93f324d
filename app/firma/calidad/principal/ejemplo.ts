// Mientras la aplicación se fotografía nada se anota.
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { elegibles, SOCIOS_EJEMPLO } from '../comun/elegibles.ts';
import type { calidadDelEncargo } from '../comun/puente.ts';

/** Los del despacho, si una escena quiere otros. */
export const foto = { socios: SOCIOS_EJEMPLO };

/**
 * Returns a handler that ignores its request and gives the same success each time. `true as const`
 * keeps the literal type that the answer's shape asks for, instead of widening it to boolean.
 */
const quedo = (mensaje: string) => () => ({ ok: true as const, mensaje });

export const ejemplo: Respuestas<typeof calidadDelEncargo> = {
  // Reads `foto.socios` on each call, so a scene that replaces the list is heeded, and still
  // applies the real exclusion rules.
  calidadSocios: excluye => ({ lista: elegibles(foto.socios, excluye) }),
  calidadDecidir: quedo('Listo: quedó con tu nombre.'),
  calidadTerminar: quedo('Listo: quedó la conclusión, con su nombre y su fecha.'),
  calidadPlaneacion: quedo('Aprobaste la planeación: ya corren los papeles de pruebas.'),
  calidadRevisar: quedo('Quedó revisado, con la fecha de hoy.'),
  calidadEquipo: quedo('Confirmaste que el equipo tiene la competencia y el tiempo.'),
  calidadFamiliaridad: quedo('Quedó tu razón: no hace falta rotar ni que otro la revise.'),
  calidadJunta: quedo('Quedó la minuta de la junta, con su fecha.'),
};
