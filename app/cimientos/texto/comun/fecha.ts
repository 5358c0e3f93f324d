// Las fechas que la gente escoge: viajan como «2027-03-28» y se leen «28 de marzo de 2027».

export const MESES = [
  'enero',
  'febrero',
  'marzo',
  'abril',
  'mayo',
  'junio',
  'julio',
  'agosto',
  'septiembre',
  'octubre',
  'noviembre',
  'diciembre',
] as const;

export const DIAS = [
  'domingo',
  'lunes',
  'martes',
  'miércoles',
  'jueves',
  'viernes',
  'sábado',
] as const;

/** A mediodía: así ningún cambio de horario la pasa a otro día. El mes va de 1 a 12. */
function alMediodia(anio: number, mes: number, dia: number): Date {
  const fecha = new Date(2000, 0, 1, 12);
  fecha.setFullYear(anio, mes - 1, dia);
  return fecha;
}

/** La fecha de un valor, o null si no tiene esa forma o ese día no existe. */
export function deIso(valor: string): Date | null {
  const partes = /^(\d{4})-(\d{2})-(\d{2})$/.exec(valor);
  if (!partes) return null;
  const fecha = alMediodia(Number(partes[1]), Number(partes[2]), Number(partes[3]));
  return iso(fecha) === valor ? fecha : null;
}

/** El valor de una fecha, en la hora de esta compu. */
export function iso(fecha: Date): string {
  const cifras = (n: number, cuantas: number) => String(n).padStart(cuantas, '0');
  return `${cifras(fecha.getFullYear(), 4)}-${cifras(fecha.getMonth() + 1, 2)}-${cifras(fecha.getDate(), 2)}`;
}

export const hoyIso = (ahora = new Date()): string => iso(ahora);

/** «28 de marzo de 2027» o, con `conDia`, «domingo 28 de marzo de 2027»; vacío si no es fecha. */
export function texto(valor: string, { conDia = false } = {}): string {
  const fecha = deIso(valor);
  if (!fecha) return '';
  const dia = `${fecha.getDate()} de ${MESES[fecha.getMonth()]} de ${fecha.getFullYear()}`;
  return conDia ? `${DIAS[fecha.getDay()]} ${dia}` : dia;
}

/** El día («2027-03-28») de un texto ISO: una hora en UTC es del día que era aquí; cualquier otra, del que dice. */
export function elDia(valor: unknown): string {
  const dicho = typeof valor === 'string' ? valor.trim() : '';
  const enUtc = /T.*(Z|[+-]00:00)$/.test(dicho) && !Number.isNaN(Date.parse(dicho));
  return enUtc ? iso(new Date(dicho)) : dicho.slice(0, 10);
}

export const diaEnLetra = (valor: unknown): string => texto(elDia(valor));

/** Cuántos días del calendario hay de un momento a otro; un cambio de horario no mueve a nadie de día. */
export function diasEntre(desde: Date, hasta: Date): number {
  const dia = (fecha: Date) => deIso(iso(fecha))!.getTime();
  return Math.round((dia(hasta) - dia(desde)) / 86_400_000);
}

/** Cuántos días faltan para la fecha con que empieza ese texto, negativo si ya pasó; null si no es una fecha. */
export function diasHasta(valor: unknown, hoy: Date): number | null {
  const fecha = typeof valor === 'string' ? deIso(valor.slice(0, 10)) : null;
  return fecha && diasEntre(hoy, fecha);
}

/** «12 de noviembre», con su año si no es el de hoy: de un día o de un momento; vacío si no es una fecha. */
export function fechaCorta(valor: unknown, hoy: Date | number = Date.now()): string {
  const fecha = valor instanceof Date ? valor : deIso(elDia(valor));
  if (!fecha || Number.isNaN(fecha.getTime())) return '';
  const dicha = `${fecha.getDate()} de ${MESES[fecha.getMonth()]}`;
  const ano = fecha.getFullYear();
  return ano === new Date(hoy).getFullYear() ? dicha : `${dicha} de ${ano}`;
}

/** «jueves 12 de noviembre», con su año si no es el de hoy; vacío si no es una fecha. */
export function fechaLarga(valor: unknown, hoy: Date): string {
  const fecha = typeof valor === 'string' ? deIso(valor.slice(0, 10)) : null;
  return fecha ? `${DIAS[fecha.getDay()]} ${fechaCorta(fecha, hoy)}` : '';
}

export const conMayuscula = (frase: string): string =>
  frase.charAt(0).toUpperCase() + frase.slice(1);

export const conMinuscula = (frase: string): string =>
  frase.charAt(0).toLowerCase() + frase.slice(1);

export interface Mes {
  /** Cuántos lugares quedan vacíos antes del día 1, con el lunes primero. */
  hueco: number;
  dias: number;
  titulo: string;
}

/** Cómo se acomoda un mes (de 1 a 12). */
export function mes(anio: number, numero: number): Mes {
  return {
    hueco: (alMediodia(anio, numero, 1).getDay() + 6) % 7,
    dias: alMediodia(anio, numero + 1, 0).getDate(),
    titulo: conMayuscula(`${MESES[numero - 1]} de ${anio}`),
  };
}

/** El mismo día tantos meses después, o el último del mes si es más corto. */
export function sumarMeses(valor: string, cuantos: number): string {
  const fecha = deIso(valor);
  if (!fecha) return '';
  const primero = alMediodia(fecha.getFullYear(), fecha.getMonth() + 1 + cuantos, 1);
  const { dias } = mes(primero.getFullYear(), primero.getMonth() + 1);
  primero.setDate(Math.min(fecha.getDate(), dias));
  return iso(primero);
}

/** A qué día lleva una tecla del calendario, o null si no mueve. */
export function mover(valor: string, tecla: string): string | null {
  const fecha = deIso(valor);
  if (!fecha) return null;
  const desdeLunes = (fecha.getDay() + 6) % 7;
  const dias: Record<string, number> = {
    ArrowLeft: -1,
    ArrowRight: 1,
    ArrowUp: -7,
    ArrowDown: 7,
    Home: -desdeLunes,
    End: 6 - desdeLunes,
  };
  if (tecla === 'PageUp') return sumarMeses(valor, -1);
  if (tecla === 'PageDown') return sumarMeses(valor, 1);
  if (!Object.hasOwn(dias, tecla)) return null;
  fecha.setDate(fecha.getDate() + dias[tecla]!);
  return iso(fecha);
}
