// Escoger la hora y los días de la rutina, y cómo se dice lo escogido antes de guardarlo.
import { DIAS } from '../../../cimientos/texto/comun/fecha.ts';
import { horaDeTexto, laHora } from '../../../cimientos/texto/comun/hora.ts';
import type { Horario } from './horario.ts';

/** De lunes a domingo, como se leen. */
export const SEMANA = [1, 2, 3, 4, 5, 6, 0] as const;
const DEL_DIA = 24 * 60;

/** La misma hora, esos minutos después; pasada la medianoche empieza de nuevo. */
export function moverHora(hora: string, minutos: number): string {
  const [horas = 0, suyos = 0] = hora.split(':').map(Number);
  const total = (horas * 60 + suyos + minutos + DEL_DIA) % DEL_DIA;
  const cifras = (n: number) => String(n).padStart(2, '0');
  return `${cifras(Math.floor(total / 60))}:${cifras(total % 60)}`;
}

const enPlural = (dia: string) => (dia.endsWith('o') ? `${dia}s` : dia);

/** «a las 8:00 a. m., los lunes y sábados» */
export function enFrase({ hora, dias }: Horario): string {
  const cuales = SEMANA.filter(dia => dias.includes(dia)).map(dia => enPlural(DIAS[dia]!));
  const ultimo = cuales.pop();
  const losDias =
    dias.length === 7
      ? 'todos los días'
      : `los ${cuales.length > 0 ? `${cuales.join(', ')} y ` : ''}${ultimo}`;
  return `a ${laHora(horaDeTexto(hora))}, ${losDias}`;
}
