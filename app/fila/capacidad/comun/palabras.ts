// Cuántos papeles, para cuándo y cuándo terminan: sin más finura de la que se sabe.
import { conComas } from '../../../cimientos/texto/comun/cifras.ts';
import { DIAS, deIso, diasEntre, MESES, texto } from '../../../cimientos/texto/comun/fecha.ts';
import { unos } from '../../tablero/comun/palabras.ts';

const SEMANA = 7;

/** «unos 80»; aquí también se dice que no cabe ninguno. */
export const cuantos = (n = 0): string => unos(n, 10) || '0';

export const cuenta = (n: number, uno: string, varios: string): string =>
  `${conComas(n)} ${n === 1 ? uno : varios}`;
export const papeles = (n: number): string => cuenta(n, 'papel', 'papeles');
/** «unos 9 papeles»; de uno solo no se dice «unos». */
export const unosPapeles = (n: number): string => (n === 1 ? 'un papel' : `unos ${papeles(n)}`);
export const faltan = (n: number): string => `${n === 1 ? 'falta' : 'faltan'} ${unosPapeles(n)}`;

/** «Caben unos 80 papeles a la semana». */
export function losQueCaben(n: number | undefined): string {
  const dicho = cuantos(n);
  const alMasUno = { uno: 'un papel', 'menos de 1': 'menos de un papel' }[dicho];
  return `${alMasUno ? `Cabe ${alMasUno}` : `Caben ${dicho} papeles`} a la semana`;
}

export const fecha = (iso: string | null | undefined): string => texto((iso ?? '').slice(0, 10));

/** «28 de marzo», sin su año. */
export function diaYMes(iso: string | undefined): string {
  const dia = deIso((iso ?? '').slice(0, 10));
  return dia ? `${dia.getDate()} de ${MESES[dia.getMonth()]}` : '';
}

/** «octubre de 2026» */
export function mesDe(mes: string): string {
  const [, anio, numero] = /^(\d{4})-(\d{2})$/.exec(mes) ?? [];
  const nombre = MESES[Number(numero) - 1];
  return nombre ? `${nombre} de ${anio}` : mes;
}

export function unasHoras(minutos: number): string {
  const horas = Math.max(1, Math.round(minutos / 60));
  return horas === 1 ? 'Una hora' : `Unas ${horas} horas`;
}

/** «en unas 3 semanas»: de cerca, una fecha diría más de lo que se sabe. */
export function cuandoTermina(termina: string, hoy: string): string {
  const [dia, ahora] = [termina, hoy].map(una => deIso(una.slice(0, 10)));
  const faltan = dia && ahora ? diasEntre(ahora, dia) : Number.POSITIVE_INFINITY;
  if (faltan > 31) return `hacia el ${diaYMes(termina)}`;
  if (faltan > SEMANA) return `en unas ${Math.max(2, Math.round(faltan / SEMANA))} semanas`;
  const cual = DIAS[ahora!.getDay()];
  if (cual === 'sábado' || cual === 'domingo') return 'en los próximos días';
  const paraElLunes = 8 - ahora!.getDay();
  return faltan < paraElLunes ? 'esta semana' : 'la próxima semana';
}

const PARA: Readonly<Record<string, string>> = {
  visita_final: 'la visita final',
  informe: 'el informe',
  asamblea: 'tener listos los estados financieros 15 días antes de la asamblea',
  dictamen: 'el dictamen fiscal',
};
export const paraQue = (que: string | undefined): string => PARA[que ?? ''] ?? 'su fecha';
