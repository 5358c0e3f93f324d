// Las palabras de todos los días en lugar de los nombres internos con que escriben los programas
// y el asistente. Se cambian al mostrar, copiar o exportar; lo guardado queda igual.
import { LETRA, regla } from './base.ts';
import { fechasEnLetra, sinCorridas } from './corridas.ts';

const CAMBIOS: Record<string, string> = {
  'agentes juez': 'asistentes revisores',
  'agentes jueces': 'asistentes revisores',
  'agente juez': 'asistente revisor',
  'corridas en frío': 'pruebas desde cero',
  'corrida en frío': 'prueba desde cero',
  'se prueban en frío': 'se prueban desde cero',
  'se prueba en frío': 'se prueba desde cero',
  'pruebas en frío': 'pruebas desde cero',
  'prueba en frío': 'prueba desde cero',
  'el agente juez': 'el asistente revisor',
  'al agente juez': 'al asistente revisor',
  'del agente juez': 'del asistente revisor',
  'los agentes juez': 'los asistentes revisores',
  'los agentes jueces': 'los asistentes revisores',
  'los agentes': 'los asistentes',
  'las agentes': 'las asistentes',
  'el agente': 'el asistente',
  'al agente': 'al asistente',
  'del agente': 'del asistente',
  'en esfuerzo máximo': 'a fondo',
  'con esfuerzo máximo': 'a fondo',
  'esfuerzo máximo': 'a fondo',
  'en esfuerzo medio': 'normal',
  'con esfuerzo medio': 'normal',
  'esfuerzo medio': 'normal',
  'el anclaje': 'la guía de fuentes',
  'del anclaje': 'de la guía de fuentes',
  'al anclaje': 'a la guía de fuentes',
  'los anclajes': 'las guías de fuentes',
  anclajes: 'guías de fuentes',
  anclaje: 'guía de fuentes',
  porteros: 'filtros de archivos',
  portero: 'filtro de archivos',
  regresiones: 'pruebas contra lo aprobado',
  regresión: 'prueba contra lo aprobado',
  regresion: 'prueba contra lo aprobado',
  redactores: 'asistentes redactores',
  redactor: 'asistente redactor',
  'el diff': 'la comparación celda por celda',
  'del diff': 'de la comparación celda por celda',
  'al diff': 'a la comparación celda por celda',
  'un diff': 'una comparación celda por celda',
  diff: 'comparación celda por celda',
};

/** Lo que hay en toda palabra de la tabla: casi ningún texto lo trae. */
const ALGUNA = /juez|jueces|agente|frío|esfuerzo|anclaje|portero|regresi|redactor|diff/i;

const INTERNAS = (() => {
  const claves = Object.keys(CAMBIOS)
    .sort((a, b) => b.length - a.length)
    .map(clave => clave.replaceAll(' ', '\\s+'));
  const estadistica = 'lineal(?:es)?|(?:múltiple|simple|logística|estadística)s?';
  const persona = '(?:aduanal|retenedor|capacitador|fiscal)(?:es)?|inmobiliari[oa]s?';
  return new RegExp(
    [
      // Ni dentro de una ruta o de otra palabra, ni lo que ya está en palabras de hoy.
      String.raw`(?<![${LETRA}_./\\-])(?<!(?:asistente|agente)s?\s)`,
      // Una regresión estadística es otra cosa.
      String.raw`(?<!(?:análisis|modelo|línea|recta|coeficiente|ecuación)\s{1,9}de\s{1,9})`,
      `(?:${claves.join('|')})`,
      String.raw`(?![${LETRA}_/\\-]|\.[${LETRA}]|\s+(?:${estadistica})(?![${LETRA}]))`,
      // Un agente aduanal, fiscal o de ventas es una persona.
      String.raw`(?<!agentes?(?=\s+(?:de\s|(?:${persona})(?![${LETRA}]))))`,
    ].join(''),
    'gi',
  );
})();

/** Las mayúsculas de lo que había pasan a lo que queda. */
function comoEstaba(antes: string, nuevo: string): string {
  if (antes === antes.toUpperCase()) return nuevo.toUpperCase();
  return antes[0] === antes[0]!.toUpperCase() ? nuevo[0]!.toUpperCase() + nuevo.slice(1) : nuevo;
}

const AJUSTES = (() => {
  const hojas =
    'Tu cuenta|Tu equipo|Respaldo|Tu compu|Leyes|Apariencia|Modo tutor|Lo nuevo de Varemo|Glosario';
  return new RegExp(
    `(?<![${LETRA}_./-])(?<!(?<!Varemo )› )Ajustes` +
      `(?= *› *[“"«]?(?:${hojas})(?![${LETRA}_])|, *[“"«]Modo tutor[”"»])`,
    'g',
  );
})();

function cambiarTrozo(trozo: string): string {
  let nuevo = trozo.startsWith('Juez:') ? `Asistente revisor:${trozo.slice(5)}` : trozo;
  if (ALGUNA.test(nuevo)) {
    nuevo = nuevo.replace(INTERNAS, hallada =>
      comoEstaba(hallada, CAMBIOS[hallada.toLowerCase().replace(/\s+/g, ' ')] ?? hallada),
    );
  }
  if (nuevo.includes('Ajustes')) nuevo = nuevo.replace(AJUSTES, 'Configuración');
  return fechasEnLetra(nuevo);
}

/** Lo que nunca cambia: código, marcas HTML y el destino de una liga. */
const INTACTO =
  /`[^`\n]*`|<code\b[^<>]*>(?:[^<]|<(?!\/?code\b))*<\/code>|<[/!]?[a-z][^<>]*>|\]\((?:(?!\]\()[^)\n])*\)/gi;

/** El texto (plano o HTML) en palabras de todos los días. */
export const alDia = regla(texto => {
  const fechado = sinCorridas(texto);
  const conMarcas = fechado.includes('`') || fechado.includes('<') || fechado.includes('](');
  if (!conMarcas) return cambiarTrozo(fechado);
  let salida = '';
  let desde = 0;
  for (const intacto of fechado.matchAll(INTACTO)) {
    salida += cambiarTrozo(fechado.slice(desde, intacto.index)) + intacto[0];
    desde = intacto.index + intacto[0].length;
  }
  return salida + cambiarTrozo(fechado.slice(desde));
});

/** Si `alDia` cambiaría el texto. */
export const cambia = (texto: unknown): boolean => alDia(texto) !== texto;
