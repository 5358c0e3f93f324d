// Lo que se lee de un pedido programado: su renglón en «Ahora», su burbuja y lo que recibe el asistente.
import { conMayuscula } from '../../../../cimientos/preguntas/comun/costo.ts';
import { cuandoEnLetra, cuando as enPalabras } from '../../../../cimientos/texto/comun/cuando.ts';
import { conPunto } from '../../../../cimientos/texto/comun/frases.ts';
import { horaDoce } from '../../../../cimientos/texto/comun/hora.ts';
import type { ScheduledRequestView } from './registro.ts';

const comillas = (texto: string) => `“${texto.trim()}”`;

/** Se puede pedir antes de tiempo, salvo que su papel todavía se esté haciendo. */
export const sePuedeYa = ({ tras, trasEstado }: ScheduledRequestView): boolean =>
  !tras || trasEstado !== 'corre';

const papelDe = ({ trasPapel }: ScheduledRequestView) => comillas(trasPapel || 'su papel');
/**
 * cuando is in seconds and Date takes milliseconds, hence the factor of 1000 here and in yaPaso.
 */
const horaDe = ({ cuando }: ScheduledRequestView) =>
  cuando === null ? '' : horaDoce(new Date(cuando * 1000));
/** Salió más tarde que esto: su hora pasó con la compu apagada, o sin quien lo tomara. */
const TARDE = 10 * 60_000;
/**
 * Exactly ten minutes late still counts as on time; a 2:00 request sent at 2:11 is late. Without
 * an hour it cannot be late.
 */
const yaPaso = ({ cuando }: ScheduledRequestView, ahora: number): boolean =>
  cuando !== null && ahora - cuando * 1000 > TARDE;
const aDistancia = ({ de }: ScheduledRequestView) => de === 'distancia';
/**
 * desde alone is not enough: 'equipo' counts only on a request that came from a distance.
 */
const delEquipo = (uno: ScheduledRequestView) => aDistancia(uno) && uno.desde === 'equipo';

/** Lo que hizo quien lo mandó desde su compu: lo pidió, lo aprobó o lo contestó. */
const verboDe = ({ motivo }: ScheduledRequestView): string =>
  /^lo (pidió|aprobó|contestó)(?!\p{L})/u.exec(motivo ?? '')?.[1] ?? 'contestó';

/**
 * The team goes first because its requests are also remote; swapped, a teammate's approval would
 * read as a plain remote request.
 */
function deQuien(uno: ScheduledRequestView): string {
  if (delEquipo(uno)) return ` · lo ${verboDe(uno)} ${uno.quien || 'tu equipo'}`;
  return aDistancia(uno) ? ` · lo pidió ${uno.quien || 'el socio'}` : ' · lo dejó el asistente';
}

export function detalleProgramado(
  uno: ScheduledRequestView,
  ahora: number,
  /** La primera copia de la carpeta del cliente todavía no acaba. */
  conCopia = false,
): string {
  const pie = deQuien(uno);
  const pronto = conCopia ? 'al terminar la copia de la carpeta del cliente' : 'en cuanto pueda';
  // The state of the paper it depends on is looked at before vencido. While that paper runs, or
  // once it has stopped, no promise is made to ask the assistant soon.
  if (uno.trasEstado === 'corre') return `Cuando termine ${papelDe(uno)}${pie}`;
  if (uno.trasEstado === 'detuvo')
    return `${papelDe(uno)} se detuvo y no terminó: ya no se pide solo${pie}`;
  if (uno.tras && uno.vencido)
    return `Ya terminó ${papelDe(uno)}: se le pide al asistente ${pronto}${pie}`;
  // The reason is added only from here on; the lines above already explain themselves through the
  // paper.
  const motivo = uno.motivo ? ` · ${uno.motivo}` : '';
  if (uno.vencido) return `Ya es la hora: se le pide al asistente ${pronto}${motivo}${pie}`;
  const toca = uno.cuando === null ? '' : conMayuscula(enPalabras(uno.cuando * 1000, ahora));
  return `${toca}${motivo}${pie}`;
}

/** La línea bajo su burbuja. `ya`: la persona no esperó. */
export function marcaProgramado(
  uno: ScheduledRequestView,
  ya: boolean,
  ahora = Date.now(),
): string {
  // Origin outranks ya here: a remote request keeps its sender's name even when the person did not
  // wait for its time.
  if (delEquipo(uno)) return `Lo ${verboDe(uno)} ${uno.quien || 'tu equipo'}, desde su compu`;
  if (aDistancia(uno)) return `Lo pidió ${uno.quien || 'el socio'}, a distancia`;
  if (ya)
    return uno.trasEstado === 'detuvo'
      ? 'Lo pediste aunque su papel no terminó'
      : 'Lo pediste antes de su hora';
  if (uno.tras) return `Lo pidió Varemo solo, al terminar ${papelDe(uno)}`;
  const cuando = yaPaso(uno, ahora) ? 'después de' : 'a';
  return `Lo pidió Varemo solo, ${cuando} la hora que dejó el asistente`;
}

/**
 * Each note from conNota ends with this clause, directly or through DE_LO_PROGRAMADO, so the
 * assistant is told not to repeat work it has already done.
 */
const SI_YA_LO_HICISTE = 'si ya lo hiciste, no lo repitas.';
const DE_LO_PROGRAMADO = `Lo pide Varemo solo, de lo que programaste: ${SI_YA_LO_HICISTE}`;

/** La nota para el asistente y lo que enseña la burbuja. */
function conNota(
  uno: ScheduledRequestView,
  ya: boolean,
  ahora: number,
): [nota: string, visible: string] {
  const papel = papelDe(uno);
  const hora = horaDe(uno);
  const que = (siFalta: string) => uno.que.trim() || siFalta;
  const programado = que('Lo programado');
  // How the paper ended is checked before who sent the request, so a remote request that was
  // waiting for a paper gets the paper's wording. Both cases also depend on ya: a finished paper
  // is announced only when nobody asked early, and a stopped one only when somebody did.
  if (uno.trasEstado === 'termino' && !ya)
    return [
      `Ya terminó ${papel}, de lo que dependía. ${DE_LO_PROGRAMADO}`,
      `${programado}, al terminar ${papel}.`,
    ];
  if (uno.trasEstado === 'detuvo' && ya)
    return [
      `${papel}, de lo que dependía, no terminó, y la persona pidió hacerlo ya. ${DE_LO_PROGRAMADO}`,
      conPunto(programado),
    ];
  if (delEquipo(uno)) {
    const quien = uno.quien || 'alguien de tu equipo';
    return [
      `Lo ${verboDe(uno)} ${quien}, de tu equipo en esta auditoría, desde su compu; lo pide Varemo solo: ${SI_YA_LO_HICISTE}`,
      verboDe(uno) === 'pidió'
        ? `${que('Lo que pidió tu equipo')}: lo pidió ${quien}, desde su compu.`
        : `${que('Lo que contestó tu equipo')}, desde su compu.`,
    ];
  }
  if (aDistancia(uno)) {
    const quien = uno.quien || 'el socio';
    // Any origin other than 'copia', including none, is worded as the phone.
    const donde = uno.desde === 'copia' ? 'copia' : 'celular';
    return [
      `Lo mandó ${quien} a distancia, desde su ${donde}; lo pide Varemo solo: ${SI_YA_LO_HICISTE}`,
      `${que('Lo que pidió a distancia')}, desde ${donde === 'copia' ? 'la copia' : 'el celular'} de ${quien}.`,
    ];
  }
  const aLas = hora && ` (${hora})`;
  if (ya)
    return [
      `La persona pidió hacerlo ya, antes de la hora que dejaste${aLas}. ${DE_LO_PROGRAMADO}`,
      conPunto(programado),
    ];
  const motivo = uno.motivo ? `: ${uno.motivo}` : '';
  if (yaPaso(uno, ahora)) {
    // yaPaso is true only when cuando is not null, which is what allows the assertion. The date is
    // spelled out because the day may have changed: “el 9 de octubre a las 2:00 p. m.” instead of
    // the hour alone.
    const era = ` (${cuandoEnLetra(new Date(uno.cuando! * 1000), ahora)})`;
    return [
      `Ya pasó la hora que dejaste programada${era}${motivo}. ${DE_LO_PROGRAMADO}`,
      `${programado}, después de la hora que dejó el asistente${era}.`,
    ];
  }
  // What remains is a request sent by itself no more than ten minutes after its hour.
  return [
    `Es la hora que dejaste programada${aLas}${motivo}. ${DE_LO_PROGRAMADO}`,
    `${programado}, a la hora que dejó el asistente${aLas}.`,
  ];
}

/** Null si no trae qué pedir: nunca se manda. */
export function mensajeProgramado(
  uno: ScheduledRequestView,
  ya = false,
  ahora = Date.now(),
): { texto: string; visible: string } | null {
  if (!uno.pedido) return null;
  const [nota, visible] = conNota(uno, ya, ahora);
  // The assistant gets the full request, a blank line and the note in brackets; the bubble shows
  // only the short sentence. palabras.test.ts matches this exact frame.
  return { texto: `${uno.pedido}\n\n[${nota}]`, visible };
}
