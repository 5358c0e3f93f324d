// Lo que se lee de cada uno de los que hicieron varias compus, para escoger con cuál se queda el equipo.
import { fechaCorta } from '../../../cimientos/texto/comun/fecha.ts';
import { horaDoce, laHora } from '../../../cimientos/texto/comun/hora.ts';

/** «Lo hizo Ana Solís el 9 de octubre a las 10:42 a. m.» */
export function quienYCuando(
  quien: string | undefined,
  desde: string | undefined,
  ahora: number,
): string {
  const fecha = new Date(desde ?? '');
  const cuando = Number.isNaN(fecha.getTime())
    ? ''
    : ` el ${fechaCorta(fecha, ahora)} a ${laHora(horaDoce(fecha))}`;
  return `${quien ? `Lo hizo ${quien}` : 'Se hizo'}${cuando}`.replace(/(?<!\.)$/, '.');
}

/** `de`: con cuál se comparó. */
export function enCuantoDifieren(
  dicho: { cifras: number; iguales: boolean } | { error: string },
  de: string,
): string {
  if ('error' in dicho) return dicho.error;
  if (dicho.iguales) return `Dice lo mismo que ${de}.`;
  if (dicho.cifras === 0)
    return `Trae las mismas cifras que ${de}; cambian sus palabras o sus renglones.`;
  return dicho.cifras === 1
    ? `Una cifra no coincide con ${de}.`
    : `${dicho.cifras} cifras no coinciden con ${de}.`;
}
