// Un momento que está por llegar, en palabras: «mañana a las 9:00 a. m.».
import { DIAS, MESES } from './fecha.ts';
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
