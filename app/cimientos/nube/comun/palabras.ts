// Las palabras y los números que comparten las pantallas de la cuenta.
import { conComas } from '../../texto/comun/cifras.ts';
import { fechaCorta, MESES } from '../../texto/comun/fecha.ts';
import { conPunto } from '../../texto/comun/frases.ts';
import { horaDoce, laHora } from '../../texto/comun/hora.ts';
import type { OtraCompu } from './registros.ts';

/** «12 de octubre de 2026» de «2026-10-12»; vacío si le falta el año, el mes o el día. */
export function fechaLarga(iso: unknown): string {
  const [ano, mes, dia] = String(iso ?? '')
    .split('-')
    .map(Number);
  const nombre = MESES[(mes || 0) - 1];
  if (!ano || !nombre || !dia) return '';
  return `${dia} de ${nombre} de ${ano}`;
}

/** «octubre de 2026» de un texto que empieza con «2026-10». */
export function mesLargo(iso: unknown): string {
  const [ano, mes] = String(iso ?? '')
    .slice(0, 7)
    .split('-')
    .map(Number);
  const nombre = MESES[(mes || 0) - 1];
  return ano && nombre ? `${nombre} de ${ano}` : '';
}

/** Pone en palabras las fechas que la nube escribe con guiones; lo que no es texto pasa igual. */
export function fechasEnLetra<T>(texto: T): T | string {
  if (typeof texto !== 'string') return texto;
  return texto.replace(/\b\d{4}-\d{2}-\d{2}\b/g, fecha => fechaLarga(fecha) || fecha);
}

/** Sin espacios de más y de 80 letras cuando mucho. */
export const nombreLimpio = (nombre: unknown): string =>
  Array.from(
    String(nombre ?? '')
      .replace(/\s+/g, ' ')
      .trim(),
  )
    .slice(0, 80)
    .join('');

/** El nombre de quien administra la cuenta del despacho mientras no dice el suyo: uno solo en todas las pantallas. */
export const NOMBRE_TITULAR = 'quien administra la licencia';

export const SIN_ACCESO =
  'Esta compu ya no entra con el acceso que tenía. Si te invitaron otra vez, pega tu invitación nueva; si no, pídele una a quien administra la cuenta de tu despacho.';

/** De quien firmaba una auditoría y se fue, ya tiene otro papel o, si es el titular, perdió su única compu. */
export const laFirmaba = (nombre: string): string =>
  `la firmaba ${nombre}, que no es socio del despacho o no tiene acceso`;

/** «El 14 de octubre a las 4:42 p. m., con una invitación que hizo Rosa Peña.» */
export function cuandoEntro({ entro, invito }: OtraCompu, hoy: Date | number): string {
  const cuando = `El ${fechaCorta(entro, hoy)} a ${laHora(horaDoce(new Date(entro)))}`;
  return conPunto(invito ? `${cuando}, con una invitación que hizo ${invito}` : cuando);
}

export const plural = (n: number, uno: string, varios: string): string =>
  `${conComas(n)} ${n === 1 ? uno : varios}`;

/** Lo que una persona escribió como cifra: «$185,000.50» es 185000.5. NaN si no hay una, o si «12,5» puede ser 125. */
export function numeroDe(escrito: unknown): number {
  const dicho = String(escrito ?? '').replace(/[$\s]/g, '');
  if (/,(?!\d{3}(?!\d))/.test(dicho)) return Number.NaN;
  const limpio = dicho.replaceAll(',', '');
  return limpio === '' ? Number.NaN : Number(limpio);
}

const mexicano = (n: unknown, decimales: number): string => {
  const entero = 10 ** decimales;
  return ((Math.round(Number(n) * entero) || 0) / entero).toLocaleString('es-MX', {
    maximumFractionDigits: decimales,
  });
};

export const pesos = (n: unknown): string => `$${mexicano(n, 0)}`;
export const horasTexto = (h: unknown): string => `${mexicano(h, 1)} h`;
export const semanasTexto = (n: unknown): string => {
  const semanas = mexicano(n, 2);
  return `${semanas} ${semanas === '1' ? 'semana' : 'semanas'}`;
};

export const TEMAS_CAPACITACION = {
  auditoria: 'Auditoría',
  contabilidad: 'Contabilidad',
  etica: 'Ética',
  fiscal: 'Fiscal',
  tecnologia: 'Tecnología',
  otro: 'Otro',
} as const;

export const TAMANOS = {
  1: 'Ventas hasta 20 millones',
  2: 'Ventas de 20 a 100 millones',
  3: 'Ventas de 100 a 500 millones',
  4: 'Ventas de más de 500 millones',
} as const;

export const COMPLEJIDADES = ['baja', 'media', 'alta'] as const;

/** Lo que citan los avisos de honorarios: su nivel y los vencidos son amenazas a la independencia. */
export const IESBA = 'Código de Ética del IESBA, 410.5 y 330.3';
export const IESBA_VENCIDOS = 'Código de Ética del IESBA, 410.12 y R410.13';
export const MAS_CHICO =
  'Si el cliente no necesita una auditoría completa, ofrécele un servicio más chico (una revisión limitada o procedimientos convenidos) en lugar de un descuento.';
