// Lo que se dice al cambiar algo de la gente del despacho.
import type { Papel } from '../../../cimientos/nube/comun/registros.ts';
import type { Pill } from '../../../cimientos/piezas/comun/pastilla.ts';
import { plano } from '../../../cimientos/texto/comun/orden.ts';
import type { PeopleView, PersonRow } from './registros.ts';

/** Para reconocer a quien ya está en la lista, aunque su nombre se escriba distinto. */
export const mismoNombre = (uno: string, otro: string): boolean => plano(uno) === plano(otro);

/** Con el nombre de otra, lo que apruebe cada una se leería como de las dos. */
export const SI_ES_OTRA = 'Si es otra persona, escribe también su segundo apellido.';

/** En el renglón del titular. */
export const OTRA_TUYA = 'Invitar otra compu tuya';

/** Al quitarle el acceso a una compu con el nombre de quien lo lee: la que sigue es la suya. */
export const TU_SIGUES = 'Desde ese momento la nube no le contesta nada. Tú sigues en ésta.';

/** Quien se llevó la compu pudo conectar el suyo: quitárselo también a quien sí es suyo lo dejaría sin nada. */
export const siguenEntrando = (celulares: number): string =>
  celulares === 1
    ? ' Con ella se emparejó un celular, que sigue entrando: si no lo reconocen, quítenlo en “Tu celular”.'
    : ` Con ella se emparejaron ${celulares} celulares, que siguen entrando: el que no reconozcan, quítenlo en “Tu celular”.`;

/** Lo que va después del nombre de la persona, o entero para el titular. */
export const papelCambiado = (rol: Papel | null): string =>
  rol ? ` tiene el papel de ${rol}.` : ' ya no tiene papel.';
export const miPapelCambiado = (rol: Papel | null): string =>
  rol ? `Listo: ahora tienes el papel de ${rol}.` : 'Listo: tu papel es auxiliar.';

/** Le falta o le falla algo. Quien ya no está en el despacho no espera nada. */
export const conAlgoMal = ({ estado, tono }: Pick<PersonRow, 'estado' | 'tono'>): boolean =>
  estado !== 'sin_acceso' && (tono === 'espera' || tono === 'warn');

/** Lo que «Personas del despacho» dice cerrada: cuántas trabajan ahí y lo que falta. */
export function resumenDeLaGente({ soyTitular, titular, personas, miNombre }: PeopleView): Pill[] {
  const cuantas = 1 + personas.filter(({ estado }) => estado !== 'sin_acceso').length;
  const cuentas = new Map<string, number>();
  for (const { etiqueta } of personas.filter(conAlgoMal))
    cuentas.set(etiqueta, (cuentas.get(etiqueta) ?? 0) + 1);
  const faltan = [
    titular.sinElegir && 'Falta tu papel',
    ...[...cuentas].map(([texto, n]) => (n === 1 ? texto : `${texto} · ${n}`)),
  ];
  const espera = (texto: string | false): Pill => ({ texto: texto || '', tono: 'espera' });
  const [papel, ...demas] = faltan.map(espera) as [Pill, ...Pill[]];
  return [
    { texto: cuantas === 1 ? 'Sólo tú' : `${cuantas} personas` },
    papel,
    { texto: soyTitular && !miNombre ? 'Falta tu nombre' : '', tono: 'warn' },
    ...demas,
  ];
}
