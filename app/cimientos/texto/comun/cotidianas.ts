// Las palabras de todos los días en lugar de los nombres internos con que escriben los programas y
// el asistente.
import { LETRA } from './base.ts';

/**
 * Sólo lo que nadie diría de un cliente: un portero, un agente, una regresión o el anclaje de una nave
 * también son cosas suyas, y ésas se quedan.
 */
const CAMBIOS: Record<string, string> = {
  'agente juez': 'asistente revisor',
  'agentes juez': 'asistentes revisores',
  'agentes jueces': 'asistentes revisores',
  'agente redactor': 'asistente redactor',
  'agentes redactores': 'asistentes redactores',
  'corrida en frío': 'prueba desde cero',
  'corridas en frío': 'pruebas desde cero',
  'prueba en frío del papel': 'prueba desde cero del papel',
  'papel se prueba en frío': 'papel se prueba desde cero',
  'papeles se prueban en frío': 'papeles se prueban desde cero',
  'en esfuerzo máximo': 'a fondo',
  'con esfuerzo máximo': 'a fondo',
  'en esfuerzo medio': 'normal',
  'con esfuerzo medio': 'normal',
  'el anclaje del ejercicio': 'la guía de fuentes del ejercicio',
  'del anclaje del ejercicio': 'de la guía de fuentes del ejercicio',
  'al anclaje del ejercicio': 'a la guía de fuentes del ejercicio',
  'el diff': 'la comparación celda por celda',
  'del diff': 'de la comparación celda por celda',
  'al diff': 'a la comparación celda por celda',
  'un diff': 'una comparación celda por celda',
};

/** Lo que hay en toda frase de la tabla: casi ningún texto lo trae. */
const ALGUNA = /agente|en frío|esfuerzo m|anclaje|diff/i;

const INTERNAS = (() => {
  const claves = Object.keys(CAMBIOS)
    .sort((a, b) => b.length - a.length)
    .map(clave => clave.replaceAll(' ', '\\s+'));
  // Ni dentro de una ruta, de un archivo o de otra palabra.
  return new RegExp(
    `(?<![${LETRA}_./\\\\-])(?:${claves.join('|')})(?![${LETRA}_/\\\\-]|\\.[${LETRA}])`,
    'gi',
  );
})();

/** Las mayúsculas de lo que había pasan a lo que queda. */
function comoEstaba(antes: string, nuevo: string): string {
  if (antes === antes.toUpperCase()) return nuevo.toUpperCase();
  return antes[0] === antes[0]!.toUpperCase() ? nuevo[0]!.toUpperCase() + nuevo.slice(1) : nuevo;
}

/** «Corrida en frío» se lee «Prueba desde cero». */
export const palabrasDeHoy = (texto: string): string =>
  ALGUNA.test(texto)
    ? texto.replace(INTERNAS, hallada =>
        comoEstaba(hallada, CAMBIOS[hallada.toLowerCase().replace(/\s+/g, ' ')] ?? hallada),
      )
    : texto;

const AJUSTES = (() => {
  const hojas =
    'Tu cuenta|Tu equipo|Respaldo|Tu compu|Leyes|Apariencia|Modo tutor|Lo nuevo de Varemo|Glosario';
  return new RegExp(
    `(?<![${LETRA}_./-])(?<!(?<!Varemo )› )Ajustes` +
      `(?= *› *[“"«]?(?:${hojas})(?![${LETRA}_])|, *[“"«]Modo tutor[”"»])`,
    'g',
  );
})();

/** «Ajustes › Respaldo» es hoy «Configuración › Respaldo»; una carpeta que se llame Ajustes, no. */
export const hojasDeHoy = (texto: string): string =>
  texto.includes('Ajustes') ? texto.replace(AJUSTES, 'Configuración') : texto;
