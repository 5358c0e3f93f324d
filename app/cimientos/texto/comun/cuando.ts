// Un momento que está por llegar, en palabras: «mañana a las 9:00 a. m.».
import { DIAS, fechaCorta, MESES } from './fecha.ts';
import { horaDoce, laHora } from './hora.ts';

export function cuando(
  momento: string | number,
  ahora: string | number = Date.now(),
  { conFecha = true } = {},
): string {
  const fecha = new Date(momento);
  const aLas = `a ${laHora(horaDoce(fecha))}`;
  const fin = new Date(ahora);
  fin.setHours(24, 0, 0, 0);
  if (fecha < fin) return `hoy ${aLas}`;
  fin.setDate(fin.getDate() + 1);
  if (fecha < fin) return `mañana ${aLas}`;
  const dia = `el ${DIAS[fecha.getDay()]}`;
  return conFecha
    ? `${dia} ${fecha.getDate()} de ${MESES[fecha.getMonth()]} ${aLas}`
    : `${dia} ${aLas}`;
}

/** Un momento que ya pasó: «hoy a las 12:20 p. m.», «el 3 de noviembre a la 1:05 p. m.»; vacío si no se puede leer. */
export function cuandoEnLetra(momento: unknown, ahora: string | number = Date.now()): string {
  const fecha = new Date(String(momento));
  if (Number.isNaN(fecha.getTime())) return '';
  const hoy = new Date(ahora);
  const aLas = `a ${laHora(horaDoce(fecha))}`;
  if (fecha.toDateString() === hoy.toDateString()) return `hoy ${aLas}`;
  return `el ${fechaCorta(fecha, hoy)} ${aLas}`;
}
