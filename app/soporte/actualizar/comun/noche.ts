// Las horas de la noche en que esta compu se actualiza sola: las escoge el despacho, y aquí queda copia para
// cuando no haya internet.
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { iso } from '../../../cimientos/texto/comun/fecha.ts';
import { esInicioDeNoche, type VentanaDeNoche } from '../../../despacho/cuenta/comun/noche.ts';

export function deMadrugada(ahora: Date, { desde, hasta }: VentanaDeNoche): boolean {
  const hora = ahora.getHours();
  return desde < hasta ? hora >= desde && hora < hasta : hora >= desde || hora < hasta;
}

/** De cuál noche es ese momento: el día en que empezó. */
export function nocheDe(ahora: Date, { desde, hasta }: VentanaDeNoche): string {
  const dia = new Date(ahora);
  if (desde > hasta && ahora.getHours() < hasta) dia.setDate(dia.getDate() - 1);
  return iso(dia);
}

export interface CopiaDeNoche {
  desde: number;
  por_omision: boolean;
  cuando: string;
}

/** Lo que hay que guardar de lo que dijo la cuenta, o null si no trae nada nuevo. */
export function copiaNoche(datos: unknown, antes: unknown, ahora: Date): CopiaDeNoche | null {
  const dicha = esRegistro(datos) ? datos.noche_actualizar : null;
  if (!esRegistro(dicha) || !esInicioDeNoche(dicha.desde)) return null;
  const por_omision = dicha.por_omision === true;
  const igual =
    esRegistro(antes) && antes.desde === dicha.desde && antes.por_omision === por_omision;
  return igual ? null : { desde: dicha.desde, por_omision, cuando: ahora.toISOString() };
}
