// Cuándo fue algo, como se platica: «hoy a las 3:10 de la mañana», «ayer a la 1:31 de la tarde», «el 22 de octubre».
import { diasEntre, fechaCorta } from './fecha.ts';
import { laHora } from './hora.ts';

const parteDelDia = (hora: number): string =>
  hora < 12 ? 'de la mañana' : hora < 19 ? 'de la tarde' : 'de la noche';

function dia(fecha: Date, ahora: number): string {
  const hace = diasEntre(fecha, new Date(ahora));
  if (hace === 0) return 'hoy';
  if (hace === 1) return 'ayer';
  return `el ${fechaCorta(fecha, ahora)}`;
}

/** Sin su hora; vacío si no es una fecha. */
export function diaEnQueFue(valor: string | null | undefined, ahora: number): string {
  const fecha = new Date(valor ?? '');
  return Number.isNaN(fecha.getTime()) ? '' : dia(fecha, ahora);
}

export function cuandoEs(valor: string | null | undefined, ahora: number): string {
  const fue = diaEnQueFue(valor, ahora);
  if (fue !== 'hoy' && fue !== 'ayer') return fue;
  const fecha = new Date(valor!);
  const minutos = String(fecha.getMinutes()).padStart(2, '0');
  const hora = laHora(`${fecha.getHours() % 12 || 12}:${minutos}`);
  return `${fue} a ${hora} ${parteDelDia(fecha.getHours())}`;
}
