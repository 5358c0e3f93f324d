// Cómo se le dicen las cosas a la persona: archivos, errores y a quién se le pregunta.
export * from './citados.ts';

/** Lo que delata la salida de un programa que nadie debe leer. */
const CRUDO = new RegExp(
  [
    String.raw`\b[A-Z]\w*(?:Error|Exception)\b|Error: |Errno|Traceback`,
    String.raw`\b(?:ENOENT|EACCES|EPERM|EBUSY|EISDIR)\b|\.py\b|\s--\w`,
    String.raw`[/\\](?:Users|home|private|tmp|var|mnt|Volumes|Applications)[/\\]|\b[A-Za-z]:\\`,
  ].join('|'),
);

/** Si un texto trae rastros de un error de programa. */
export const esCrudo = (texto: string | null | undefined): boolean => CRUDO.test(texto ?? '');

/** El texto, o la frase de reserva cuando está vacío o crudo. */
export const sinCrudo = (texto: string | null | undefined, reserva: string): string =>
  texto && !esCrudo(texto) ? texto : reserva;

const empiezaCon = (palabras: string) => new RegExp(`^(?:${palabras})(?![\\wáéíóúñ])`, 'i');
const MASCULINOS =
  'cliente|encargado|socio|auxiliar|titular|revisor|equipo|despacho|coordinador|contador|gerente|' +
  'director|administrador|tesorero|jefe|responsable|abogado|asesor|auditor|comisario|notario|' +
  'actuario|representante|apoderado|contralor|supervisor|área|presidente|secretario|dueño|consejo|' +
  'comité|departamento|banco|proveedor|valuador|perito';
const FEMENINOS =
  'encargada|socia|coordinadora|revisora|contadora|directora|administradora|tesorera|jefa|abogada|' +
  'asesora|auditora|contralora|supervisora|presidenta|secretaria|dueña|gerencia|dirección|' +
  'administración|empresa|persona';
const ES_MASCULINO = empiezaCon(MASCULINOS);
const ES_FEMENINO = empiezaCon(FEMENINOS);
const ES_QUIEN = empiezaCon('quien|quienes');
const ES_COMUN = empiezaCon(`${MASCULINOS}|${FEMENINOS}|quien|quienes|la|los|las`);

/** Sin su mayúscula inicial, salvo en siglas: «ACME» se queda. */
const enMinuscula = (texto: string): string =>
  /^\p{Lu}(?!\p{Lu})/u.test(texto) ? texto[0]!.toLowerCase() + texto.slice(1) : texto;

/** A quién se le pregunta algo, con su «a» o su «al»; vacío si no se sabe. */
export function aQuien(quien: string | null | undefined): string {
  const limpio = (quien ?? '').trim().replace(/\s+/g, ' ');
  if (!limpio) return '';
  const [, inicio = '', resto = ''] = /^(al|el|a|la|los|las) (.*)$/i.exec(limpio) ?? [];
  const articulo = inicio.toLowerCase();
  if (articulo === 'al' || articulo === 'el') return `al ${resto}`;
  // Tras una «a» puede venir un nombre propio, que conserva su mayúscula.
  if (articulo === 'a') return `a ${ES_COMUN.test(resto) ? enMinuscula(resto) : resto}`;
  if (articulo) return `a ${articulo} ${resto}`;
  if (ES_MASCULINO.test(limpio)) return `al ${enMinuscula(limpio)}`;
  if (ES_FEMENINO.test(limpio)) return `a la ${enMinuscula(limpio)}`;
  return `a ${ES_QUIEN.test(limpio) ? enMinuscula(limpio) : limpio}`;
}

/** Junto a lo que pesa poco y pasó según él. El plugin lo dice igual. */
export const loDice = (quien: unknown): string =>
  quien === 'el asistente' ? ', lo dice el asistente' : '';

/** «Se le pregunta al cliente»; vacío si no se sabe a quién. */
export function seLePregunta(quien: string | null | undefined): string {
  const aAlguien = aQuien(quien);
  return aAlguien && `Se le pregunta ${aAlguien}`;
}
