// Cómo se escriben los números, los montos y las fechas de lo que se bajó del SAT.
import { conComas } from '../../../cimientos/texto/comun/cifras.ts';
import { enumerar } from '../../../cimientos/texto/comun/enumerar.ts';
import { fechaCorta as corta, hoyIso, texto } from '../../../cimientos/texto/comun/fecha.ts';

const dinero = new Intl.NumberFormat('es-MX', {
  minimumFractionDigits: 2,
  maximumFractionDigits: 2,
});

export const pesos = (monto = 0): string =>
  `${monto < 0 ? '−' : ''}$${dinero.format(Math.abs(monto))}`;
export const comprobantes = (n = 0): string =>
  `${conComas(n)} ${n === 1 ? 'comprobante' : 'comprobantes'}`;
export const facturas = (n: number): string =>
  n === 1 ? 'una factura' : `${conComas(n)} facturas`;

/** El día de una fecha o, en la hora de esta compu, el de un momento. */
const dia = (valor: string): string => {
  const momento = valor.includes('T') ? new Date(valor) : null;
  if (!momento) return valor.slice(0, 10);
  return Number.isNaN(momento.getTime()) ? '' : hoyIso(momento);
};

/** «30 de septiembre de 2026»; vacío si no es fecha. */
export const fechaLarga = (valor: string): string => texto(dia(valor));

/** «el 8 de noviembre», con su año si no es éste; vacío si no es fecha. */
export function fechaCorta(valor: string): string {
  const dicha = corta(valor);
  return dicha && `el ${dicha}`;
}

/** «Faltan unos 40 minutos»; vacío si no se sabe. */
export function tiempo(segundos: unknown): string {
  if (typeof segundos !== 'number' || !Number.isFinite(segundos)) return '';
  const minutos = Math.round(segundos / 60);
  if (minutos < 1) return 'Falta menos de un minuto';
  if (minutos === 1) return 'Falta un minuto';
  if (minutos < 60) return `Faltan unos ${minutos} minutos`;
  const horas = Math.round(minutos / 60);
  return horas === 1 ? 'Falta una hora' : `Faltan unas ${horas} horas`;
}

/** Lo que falta para poder bajar, o vacío si ya está todo. */
export function listos(tiene: { cer: unknown; key: unknown; contrasena: unknown }): string {
  const faltan = [
    !tiene.cer && 'el certificado (.cer)',
    !tiene.key && 'la llave privada (.key)',
    !tiene.contrasena && 'su contraseña',
  ].filter(una => una !== false);
  return faltan.length > 0 ? `Falta ${enumerar(faltan)}.` : '';
}
