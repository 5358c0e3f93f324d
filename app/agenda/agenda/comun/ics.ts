// Las fechas de la agenda en un archivo para cualquier calendario (RFC 5545). Cada una lleva siempre la misma seña: al
// agregarlo otra vez se pone al día, sin repetirse.
import { deIso, iso } from '../../../cimientos/texto/comun/fecha.ts';
import type { AgendaItem, AgendaSheet } from './registros.ts';

const NOMBRE = 'Agenda de auditorías';
const LO_AGREGO =
  'Lo agregó Varemo, de la agenda de auditorías. Si cambia una fecha, vuelve a agregar el archivo: se pone al día.';
const MAXIMO = 75;

/** Dos cuentas de 32 bits sobre las letras del texto, en 16 cifras. */
export function huella(texto: string): string {
  const [inicio, primo] = [0x811c9dc5, 0x01000193];
  let [a, b] = [inicio, primo];
  for (const letra of texto) {
    const codigo = letra.codePointAt(0)!;
    a = Math.imul(a ^ codigo, primo);
    b = Math.imul(b ^ codigo, inicio);
  }
  return [a, b].map(una => (una >>> 0).toString(16).padStart(8, '0')).join('');
}

/** Ninguno pasa de 75 bytes; lo que sigue va en otro, después de un espacio, sin partir ninguna letra. */
export function doblar(renglon: string): string {
  const partes = [''];
  let bytes = 0;
  for (const letra of renglon) {
    const codigo = letra.codePointAt(0)!;
    const suyos = codigo < 0x80 ? 1 : codigo < 0x800 ? 2 : codigo < 0x10000 ? 3 : 4;
    if (bytes + suyos > MAXIMO) {
      partes.push('');
      // El espacio con que empieza.
      bytes = 1;
    }
    partes[partes.length - 1] += letra;
    bytes += suyos;
  }
  return partes.join('\r\n ');
}

// Los que un calendario no acepta.
const DE_CONTROL = /[\u0000-\u0008\u000b-\u001f\u007f]/g;

const textoIcs = (texto: string): string =>
  texto
    .replace(/\r\n?/g, '\n')
    .replace(DE_CONTROL, '')
    .replace(/[\\;,]/g, '\\$&')
    .replaceAll('\n', '\\n');

const sinGuiones = (fecha: string): string => fecha.replaceAll('-', '');

function evento(
  una: Pick<AgendaItem, 'auditoria' | 'fecha' | 'que'> & { nota?: string },
  sena: string,
  sello: string,
  vez: number,
  como: 'por venir' | 'en curso' | 'ya no es' = 'por venir',
): string[] {
  const dia = deIso(una.fecha.slice(0, 10))!;
  const empieza = sinGuiones(iso(dia));
  dia.setDate(dia.getDate() + 1);
  const { auditoria, nota, que } = una;
  const titulo = textoIcs(`${auditoria}: ${que}`);
  const avisa = ['BEGIN:VALARM', 'ACTION:DISPLAY', `DESCRIPTION:${titulo}`, 'TRIGGER:-P1D'];
  return [
    'BEGIN:VEVENT',
    // La pudo escribir otra compu: en su renglón sólo cabe un texto.
    `UID:${textoIcs(sena)}`,
    `DTSTAMP:${sello}`,
    // Sin ella, un calendario que ya la tiene de un archivo de su auditoría no la mueve.
    `SEQUENCE:${vez}`,
    `DTSTART;VALUE=DATE:${empieza}`,
    `DTEND;VALUE=DATE:${sinGuiones(iso(dia))}`,
    `SUMMARY:${titulo}`,
    `DESCRIPTION:${textoIcs(nota ? `${nota}\n${LO_AGREGO}` : LO_AGREGO)}`,
    'TRANSP:TRANSPARENT',
    ...(como === 'ya no es' ? ['STATUS:CANCELLED'] : []),
    ...(como === 'por venir' ? [...avisa, 'END:VALARM'] : []),
    'END:VEVENT',
  ];
}

export function ics(
  { grupos, hechas = [] }: Pick<AgendaSheet, 'grupos' | 'hechas'>,
  { ahora = new Date() } = {},
): { texto: string; eventos: number } {
  const cosas = new Map<string, AgendaItem>();
  for (const grupo of grupos)
    for (const una of grupo.clave === 'sin' ? [] : grupo.cosas) {
      const sena = una.uid ? `${una.uid}@varemo` : `${huella(una.clave)}@varemo-agenda`;
      if (!cosas.has(sena)) cosas.set(sena, una);
    }
  const sello = `${ahora.toISOString().slice(0, 19).replace(/[-:]/g, '')}Z`;
  const vez = Math.floor(ahora.getTime() / 60_000);
  const renglones = [
    'BEGIN:VCALENDAR',
    'VERSION:2.0',
    'PRODID:-//Varemo//La agenda de auditorías//ES',
    'CALSCALE:GREGORIAN',
    'METHOD:PUBLISH',
    `X-WR-CALNAME:${textoIcs(NOMBRE)}`,
    ...[...cosas].flatMap(([sena, una]) => evento(una, sena, sello, vez)),
    ...hechas
      .filter(({ uid }) => !cosas.has(`${uid}@varemo`))
      .flatMap(una =>
        evento(una, `${una.uid}@varemo`, sello, vez, una.enCurso ? 'en curso' : 'ya no es'),
      ),
    'END:VCALENDAR',
  ];
  return { texto: renglones.map(uno => `${doblar(uno)}\r\n`).join(''), eventos: cosas.size };
}
