// Lo que el equipo contestó en el modo tutor; sólo le llega a quien responde por la calidad.
import { plural } from '../../../cimientos/nube/comun/palabras.ts';
import { nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { conMayuscula, diaEnLetra } from '../../../cimientos/texto/comun/fecha.ts';
import { ajusteDelTutor } from '../../../papeles/tutor/renderer/ajuste.ts';
import type { FirmQuality } from '../comun/puente.ts';
import type { CapacitacionDelTutor, ResultadoDelTutor } from '../comun/registros.ts';
import { bloque, chips, detalle, etiquetado, fila, lista, plegado } from './piezas.ts';

/**
 * Derived from the record's own lists, so a change in its shape reaches the functions below as a
 * type error.
 */
type Persona = CapacitacionDelTutor['personas'][number];
type Reciente = CapacitacionDelTutor['recientes'][number];

/**
 * Keyed by the whole union: a new kind of result does not compile until it has its text here.
 * Skipping has no tone because it is neither right nor wrong.
 */
const RESULTADOS: Readonly<Record<ResultadoDelTutor, { texto: string; tono?: string }>> = {
  acerto: { texto: 'Le atinó', tono: 'ok' },
  fallo: { texto: 'No le atinó', tono: 'espera' },
  salto: { texto: 'La saltó' },
};

/** «700 CUENTAS POR COBRAR - CONFIRMACIONES» se lee «Cuentas por cobrar, confirmaciones». */
export const temaTutor = (instructivo: string): string =>
  conMayuscula(
    instructivo
      .replace(/^\d+\s*/, '')
      .replace(/\s+-\s+/g, ', ')
      .toLowerCase(),
  ) || 'Un papel';

/**
 * With 3 right, 1 wrong and 2 skipped, the row says 4 answered and «a 3 de 4; saltó 2».
 */
function filaDePersona({ id, nombre, acerto, fallo, salto, ultima }: Persona): HTMLElement {
  // Skipped questions stay out, so they do not lower the proportion of right answers.
  const contestadas = acerto + fallo;
  const saltadas = salto > 0 ? `; saltó ${salto}` : '';
  return fila(
    id,
    nombre,
    [{ texto: plural(contestadas, 'contestada', 'contestadas') }],
    // Quien saltó todas no le atinó «a 0 de 0».
    contestadas > 0
      ? etiquetado('Le atinó', `a ${acerto} de ${contestadas}${saltadas}`)
      : etiquetado('Saltó', plural(salto, 'pregunta', 'preguntas')),
    detalle(ultima ? `La última, el ${diaEnLetra(ultima)}.` : ''),
  );
}

function filaReciente({ fecha, nombre, instructivo, tipo, resultado }: Reciente): HTMLElement {
  // Any type other than «norma» gets the second sentence.
  const que =
    tipo === 'norma' ? 'Lo que pide una norma que cita el papel.' : 'Qué comprobó el papel.';
  // The id is left empty, unlike in a person's row, because one person can appear in several
  // entries.
  return fila(
    '',
    temaTutor(instructivo),
    [RESULTADOS[resultado]],
    detalle(`${nombre}, el ${diaEnLetra(fecha)}. ${que}`),
  );
}

/**
 * Gives null when there is nothing to show, so whoever calls it must allow for a missing block.
 */
export function bloqueCapacitacion({ capacitacion }: FirmQuality): HTMLElement | null {
  // Compares with exactly false: while the setting is absent or has no `candado`, the block is
  // still shown.
  if (!capacitacion || ajusteDelTutor?.candado === false) return null;
  const { total, personas, recientes } = capacitacion;
  // The recent entries depend on their own length and not on `total`; when empty, false goes in
  // their place.
  return bloque(
    'capacitacion',
    'La capacitación del equipo',
    'Lo que contestó cada quien en el modo tutor, al revisar los papeles de los asistentes: la evidencia de que el equipo entiende lo que revisa y mantiene su competencia (NIGC 1, párrafo 32, incisos a y b). Sólo lo ve quien responde por la calidad; no es una calificación.',
    ...(total > 0
      ? [
          chips(
            { texto: plural(total, 'pregunta', 'preguntas') },
            { texto: plural(personas.length, 'persona', 'personas') },
          ),
          lista(personas.map(filaDePersona)),
        ]
      : [nodo('p', 'nota', 'Nadie ha contestado todavía.')]),
    recientes.length > 0 &&
      plegado('capacitacion:recientes', `Lo más reciente · ${recientes.length}`, [
        lista(recientes.map(filaReciente)),
      ]),
  );
}
