// Las visitas de la auditoría abierta.

import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { Avance } from '../../../cimientos/panel/comun/avance.ts';
import { leerVisitas } from '../../../cimientos/panel/comun/visitas.ts';
import { desde, type Fuente } from '../../../cimientos/panel/principal/fuentes.ts';
import { LIMITE_MS } from '../../../cimientos/programas/principal/preguntar.ts';
import { porQueNo, ultimoJson } from '../../../cimientos/programas/principal/respuesta.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { Firmante } from '../../../cimientos/sellos/principal/persona.ts';
import type { visitas } from '../comun/puente.ts';
import { paraVer } from '../comun/ver.ts';

const NO_SE_PUDO = 'No se pudo abrir; intenta otra vez.';
const LARGO = 120;

/**
 * Recomputed from the progress data. A dated report marks the visits as finished, and when there
 * is no progress yet the missing paper list falls back to an empty scope.
 */
export const clavesDeLasVisitas = (avance: Fuente<Avance | null>) => ({
  visitas: desde([avance], dicho =>
    paraVer(leerVisitas(dicho?.visitas), Boolean(dicho?.legajo?.fechado), dicho?.papeles),
  ),
});

type Piezas = Pick<Base, 'programa'> & {
  quienFirma: Firmante['quienFirma'];
  alCambiar: () => void;
};

export const crearVisitas = ({
  alCambiar,
  programa,
  quienFirma,
}: Piezas): Respuestas<typeof visitas> => ({
  async abrirVisitaFinal(dicho, trabajo) {
    const quien = String(dicho?.quien ?? '')
      .trim()
      .slice(0, LARGO);
    // The name is trimmed and cut to 120 characters first, so one made only of spaces stops here,
    // before any signature is requested or the program runs.
    if (!quien) return { error: 'Escribe tu nombre.' };
    const suya = await quienFirma();
    if ('error' in suya) return { error: suya.error };
    const args = ['abrir', '--visita', 'final', '--quien', quien];
    const { codigo, salida } = await programa('visitas.py', args, {
      cwd: trabajo,
      persona: suya.presentacion,
      limite: LIMITE_MS,
    });
    // A non-zero exit code returns before `alCambiar`, so the change notice goes out only after
    // the program has succeeded.
    if (codigo !== 0) return { error: porQueNo(salida, NO_SE_PUDO) };
    alCambiar();
    // Output without a final JSON still counts as success: the empty object leaves `mensaje`
    // undefined, and the reply carries null.
    const { mensaje } = (ultimoJson(salida) ?? {}) as { mensaje?: string };
    return { ok: true, mensaje: mensaje ?? null };
  },
});
