// Cómo se dicen los porcentajes, las cuentas y las horas de los papeles: sin más finura de la que se sabe.
import { conComas } from '../../../cimientos/texto/comun/cifras.ts';
import { deIso, texto } from '../../../cimientos/texto/comun/fecha.ts';

export { porcentaje } from '../../../cimientos/preguntas/comun/costo.ts';

/** «unos 2,700»: nunca más de los que caben. `deMil`: de cuánto en cuánto se dicen los que pasan de mil. */
export function unos(n: number, deMil: number): string {
  if (!(n > 0 && Number.isFinite(n))) return '';
  // Lo que una división deja apenas abajo de un entero es ese entero.
  const casi = n + 1e-9;
  const paso = casi < 10 ? 1 : casi < 100 ? 5 : casi < 1000 ? 10 : deMil;
  const dicho = Math.floor(casi / paso) * paso;
  if (dicho === 1) return 'uno';
  return dicho > 1 ? `unos ${conComas(dicho)}` : 'menos de 1';
}

export const cuantos = (n: number): string => unos(n, 100);

/** «3.2 h», «36 min». */
export function horasDe(horas: number): string {
  if (!(horas > 0)) return '0 min';
  const minutos = Math.round(horas * 60);
  return minutos < 60
    ? `${Math.max(1, minutos)} min`
    : `${conComas(Math.round(horas * 10) / 10)} h`;
}

/** «9 de octubre de 2026»; vacío si no es una fecha. */
export const fechaLarga = (valor: string): string => texto(valor.slice(0, 10));

/** La fecha de un valor que empieza con ella, o null. */
export const diaDe = (valor: unknown): string | null => {
  const dia = typeof valor === 'string' ? valor.slice(0, 10) : '';
  return deIso(dia) ? dia : null;
};
