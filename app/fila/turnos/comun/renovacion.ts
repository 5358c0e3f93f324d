// Cuándo se renueva una ventana de uso, como lo escribe Claude Code: «Oct 7 at 6pm» o, según su versión,
// «Oct 7, 6pm», en la hora de esta compu y casi siempre sin año.
import { MESES } from '../../../cimientos/texto/comun/fecha.ts';
import { laHora } from '../../../cimientos/texto/comun/hora.ts';

const MINUTO = 60_000;

const EN_INGLES = 'Jan Feb Mar Apr May Jun Jul Aug Sep Oct Nov Dec'.split(' ');
const FORMA = new RegExp(
  String.raw`^(${EN_INGLES.join('|')})[a-z]*\s+(\d{1,2})(?:,\s*\d{4})?(?:(?:\s+at|,)\s+(\d{1,2})(?::(\d{2}))?\s*([ap])m)?`,
  'i',
);

function partes(texto: string | null) {
  const [, mes, dia, hora, minutos, mitad] = FORMA.exec(texto ?? '') ?? [];
  if (!mes || !dia) return null;
  return {
    mes: EN_INGLES.findIndex(uno => uno.toLowerCase() === mes.toLowerCase()),
    dia: Number(dia),
    hora: hora && mitad ? { hora: Number(hora), minutos, tarde: /p/i.test(mitad) } : null,
  };
}

export function textoRenueva(fecha: Date): string {
  const hora = fecha.getHours();
  const minutos = fecha.getMinutes();
  const conMinutos = minutos ? `:${String(minutos).padStart(2, '0')}` : '';
  return `${EN_INGLES[fecha.getMonth()]} ${fecha.getDate()} at ${hora % 12 || 12}${conMinutos}${hora < 12 ? 'am' : 'pm'}`;
}

/** El momento que nombra el texto, leído en `ahora`; null si no tiene esa forma. */
export function fechaRenueva(texto: string | null, ahora: number): number | null {
  const dicho = partes(texto);
  if (!dicho) return null;
  const { mes, dia, hora } = dicho;
  const en = (anio: number) =>
    new Date(
      anio,
      mes,
      dia,
      hora ? (hora.hora % 12) + (hora.tarde ? 12 : 0) : 0,
      Number(hora?.minutos ?? 0),
    ).getTime();
  const anio = new Date(ahora).getFullYear();
  // El más cercano: en diciembre se lee una renovación de enero, y en enero queda alguna de diciembre.
  const lejos = (cual: number) => Math.abs(en(cual) - ahora);
  return en(
    [anio - 1, anio, anio + 1].reduce((uno, otro) => (lejos(otro) < lejos(uno) ? otro : uno)),
  );
}

/**
 * De lo que se renueva hoy o mañana, Claude Code puede decir sólo la hora: es la próxima vez que sea ésa. Si apenas pasó,
 * es que lo dijo de memoria: ya se renovó.
 */
export function conSuDia(texto: string, ahora: number): string {
  if (!/^\d[\d:]*\s*[ap]m/i.test(texto)) return texto;
  const desde = ahora - 60 * MINUTO;
  const elDia = (dias: number) => {
    const fecha = new Date(desde);
    fecha.setDate(fecha.getDate() + dias);
    return textoRenueva(fecha).replace(/at .+/, `at ${texto}`);
  };
  const primero = elDia(0);
  return (fechaRenueva(primero, ahora) ?? 0) > desde ? primero : elDia(1);
}

/** «el 7 de octubre a las 6 p. m.»; lo que no tiene esa forma queda como está. */
export function renuevaEnEspanol(texto: string | null): string | null {
  const dicho = partes(texto);
  if (!dicho) return texto || null;
  const { mes, dia, hora } = dicho;
  const fecha = `el ${dia} de ${MESES[mes]}`;
  if (!hora) return fecha;
  const conMinutos = hora.minutos ? `:${hora.minutos}` : '';
  return `${fecha} a ${laHora(`${hora.hora}${conMinutos} ${hora.tarde ? 'p. m.' : 'a. m.'}`)}`;
}

/** Dos lecturas de la misma renovación pueden decirla con unos minutos de diferencia. */
export const mismoMomento = (uno: number, otro: number): boolean =>
  Math.abs(uno - otro) <= 10 * MINUTO;

export function mismaRenovacion(uno: string, otro: string, ahora: number): boolean {
  if (uno === otro) return true;
  const [a, b] = [fechaRenueva(uno, ahora), fechaRenueva(otro, ahora)];
  return a !== null && b !== null && mismoMomento(a, b);
}
