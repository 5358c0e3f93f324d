// La lista con que se inspecciona una auditoría terminada, con lo que su legajo ya dice de cada punto.
import { mensajeDeForma } from '../../../../cimientos/piezas/renderer/campos/formas.ts';
import { ponerOculto } from '../../../../cimientos/piezas/renderer/comunes.ts';
import { boton, nodo } from '../../../../cimientos/piezas/renderer/nodo.ts';
import { noSePudo } from '../../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { varemo } from '../../../../cimientos/puente/renderer/puente.ts';
import type { FirmQuality, InspectionPrefill } from '../../comun/puente.ts';
import type { Inspeccion, RespuestaDeInspeccion } from '../../comun/registros.ts';
import { abrirCaja, escoger, escribir, opcionesDe, SI_NO } from '../caja.ts';
import { elegirPrincipal, mandar, renglonDe } from '../marco.ts';
import { aTi } from './asignar.ts';

/**
 * Turns the row of a finished audit into its inspection checklist and sends the answers.
 * inspeccionar reads what the audit's file says without asking for a folder, then hands the result
 * to abrirLista, which either refuses through noPuede or opens the box with its fields. Saving
 * goes through mandar, which repaints the whole section. When there was no folder, an extra button
 * reads again, this time letting the person choose one, and abrirLista runs once more with the new
 * result.
 */
export const COMO_ESTA: Readonly<Record<RespuestaDeInspeccion, string>> = {
  cumple: 'Cumple',
  hallazgo: 'Con hallazgo',
  no_aplica: 'No aplica',
};
const RESPUESTAS = opcionesDe(COMO_ESTA);
const SIN_LEGAJO =
  'Sin la carpeta de esta auditoría en tu compu, la lista va sin lo que dice su legajo: contéstala con el legajo a la vista.';

type Legajo = Extract<InspectionPrefill, { objetividad: unknown }>;

/** Uno por renglón; los vacíos no cuentan. */
export const hallazgosDe = (escrito: string, deficiencia: boolean) =>
  escrito
    .split('\n')
    .map(renglon => renglon.replace(/\s+/g, ' ').trim())
    .filter(Boolean)
    .map(texto => ({ texto, deficiencia }));

/**
 * A rejected call becomes null, so callers handle it as an answer: inspeccionar still opens the
 * list, with the SIN_LEGAJO text, and the folder button leaves the open list alone.
 */
const leer = ({ empresa, ejercicio }: Inspeccion, elegir: boolean) =>
  varemo.calidadInspeccion({ empresa, ejercicio, elegir }).catch(() => null);

/**
 * Only an answer with the objetividad key counts as a file that was read; errors, a lacking folder
 * and null all give null here.
 */
const elLegajo = (dicho: InspectionPrefill | null): Legajo | null =>
  dicho && 'objetividad' in dicho ? dicho : null;

/** Lo dice en su renglón; si a esa persona le toca asignarla, ahí mismo se la da a otra. */
function noPuede(fila: HTMLElement, { objetividad }: Legajo): void {
  // Looks only at direct children, so buttons inside a nested box are not taken by mistake. The
  // row must have its own .botones-tarjeta, or the next step throws.
  const botones = fila.querySelector<HTMLElement>(':scope > .botones-tarjeta')!;
  // The button with priority goes first, so whichever button is left is taken as the one that
  // assigns. With none left, the button strip is hidden and the message sends the person to
  // whoever answers for follow-up.
  botones.querySelector('[data-prioridad]')?.remove();
  const asignar = botones.querySelector('button');
  ponerOculto(botones, !asignar);
  const sigue = asignar
    ? 'Asígnala a otra persona.'
    : 'Avísale a quien responde por el seguimiento para que la asigne a otra persona.';
  const { renglon, decir } = mensajeDeForma();
  fila.append(renglon);
  decir(
    `No puedes inspeccionarla: ${aTi(objetividad.por_que)}. Quien estuvo en el equipo o hizo la revisión de calidad no la inspecciona (NIGC 1, párrafo 39, inciso b, y A155). ${sigue}`,
    true,
  );
  asignar?.focus({ preventScroll: true });
  // The button removed above may have been the accented one, so the main button of the section is
  // chosen again.
  elegirPrincipal();
}

function abrirLista(
  renglon: HTMLElement,
  una: Inspeccion,
  datos: FirmQuality,
  dicho: InspectionPrefill | null,
  eligio = false,
): void {
  const legajo = elLegajo(dicho);
  // Objectivity is settled before any field is built: someone who may not inspect never gets the
  // list.
  if (legajo && !legajo.objetividad.puede) {
    noPuede(renglon, legajo);
    return;
  }
  const puntos = datos.preguntas.map(({ id, texto }) => {
    // The empty object covers both having no file and a question the file says nothing about; then
    // no fact is shown and the suggestion passed on is null.
    const { dato, sugerencia = null } = legajo?.puntos[id] ?? {};
    const etiqueta = sugerencia ? 'Su legajo' : 'Cómo se revisa';
    return {
      id,
      campo: escoger(texto, RESPUESTAS, sugerencia, {
        dato: dato ? { etiqueta, texto: dato } : null,
      }),
    };
  });
  const encontro = escribir('Lo que encontraste: un hallazgo por renglón (sin datos del cliente)', {
    conRenglones: true,
  });
  const esDeficiencia = escoger(
    '¿Lo que encontraste es una deficiencia del sistema de calidad?',
    SI_NO,
    'si',
  );
  const conclusion = escribir('Tu conclusión de la inspección', {
    minimo: 20,
    falta: 'Escribe tu conclusión de la inspección.',
  });
  // A function, so the choices are read at saving time and not when the list opens. It gives one
  // entry per question, id to answer.
  const respuestas = () => Object.fromEntries(puntos.map(({ id, campo }) => [id, campo.valor()]));
  // Used only when there is no legajo: the answer's own error if it brought one, else the general
  // text, which also covers null.
  const error = dicho && 'error' in dicho ? dicho.error : SIN_LEGAJO;
  const forma = abrirCaja(renglon, {
    pregunta: 'La lista de la inspección',
    texto: legajo
      ? 'Cada punto trae lo que su legajo ya dice y lo que Varemo sugiere contestar; lo decides tú (NIGC 1, A154).'
      : error,
    boton: 'Guardar la inspección',
    campos: [...puntos.map(({ campo }) => campo), encontro, esDeficiencia, conclusion],
    conLasDemas: true,
    esLista: true,
    async alGuardar() {
      // The one yes/no answer applies to every finding. With 'si', "Falta  firma", a blank line
      // and "Sin fecha" give two findings, "Falta firma" and "Sin fecha", both with deficiencia
      // true.
      const hallazgos = hallazgosDe(encontro.valor(), esDeficiencia.valor() === 'si');
      const contestadas = respuestas();
      // Thrown before mandar, so nothing is sent while a point says 'hallazgo' and no finding is
      // written.
      if (hallazgos.length === 0 && Object.values(contestadas).includes('hallazgo'))
        throw noSePudo('Hay puntos con hallazgo: escribe cada hallazgo, uno por renglón.');
      await mandar(
        {
          tipo: 'inspeccion_concluir',
          id: una.id,
          respuestas: contestadas,
          hallazgos,
          conclusion: conclusion.valor(),
        },
        'inspecciones',
      );
    },
  });
  // También después de una carpeta que no era.
  if (legajo || !(eligio || (dicho && 'sinCarpeta' in dicho))) return;
  const elegir = boton('boton-texto', 'Elegir la carpeta', async () => {
    elegir.disabled = true;
    // The button stays disabled during the wait, so a second click cannot start another read.
    const otro = await leer(una, true);
    elegir.disabled = false;
    // Sin carpeta nueva, la lista sigue como estaba.
    const lugar = forma.isConnected && forma.parentElement;
    // The parent is looked up after the wait because pintar can move an open box to a freshly
    // painted row; a box no longer on the page stops here. An answer with an error does go on: the
    // list reopens with that message and, since eligio is true, with this button again.
    if (!lugar || !otro || 'cancelado' in otro || 'sinCarpeta' in otro) return;
    forma.cerrarla();
    abrirLista(lugar, una, datos, otro, true);
  });
  forma.pie.querySelector('button')!.before(elegir);
}

export async function inspeccionar(
  renglon: HTMLElement,
  una: Inspeccion,
  datos: FirmQuality,
): Promise<void> {
  const botones = renglon.querySelector<HTMLElement>(':scope > .botones-tarjeta')!;
  const leyendo = nodo('p', 'nota', 'Leyendo su legajo…');
  leyendo.role = 'status';
  ponerOculto(botones, true);
  renglon.append(leyendo);
  const dicho = await leer(una, false);
  leyendo.remove();
  // Must come before abrirLista: noPuede may hide these same buttons, and showing them later would
  // undo that.
  ponerOculto(botones, false);
  // Mientras se leía, la parte se pudo pintar otra vez, y la persona picar dos veces.
  const aqui = renglon.isConnected ? renglon : renglonDe(una.id);
  // Stops if the row is gone, if a box is already open in it, or if the read was cancelled. A null
  // answer goes on and opens the list without the file.
  if (!aqui || aqui.querySelector('.calidad-caja') || (dicho && 'cancelado' in dicho)) return;
  abrirLista(aqui, una, datos, dicho);
}
