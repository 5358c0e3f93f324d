// La carta de observaciones del año pasado en palabras: qué corrigió el cliente y qué sigue igual.
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';

export interface Observacion {
  id: string;
  titulo: string;
  area: string | null;
  estado: string;
  estadoTexto: string;
  tono: '' | 'listo' | 'espera';
  observado: string;
  /** Lo último que se vio de ella; null si todavía nada. */
  esteAno: string | null;
  /** Lo que dirá de ella la carta de este año. */
  nota: string | null;
}

export interface Carta {
  total: number;
  corregidas: number;
  texto: string;
  markdown: string;
  filas: Observacion[];
}

const ESTADOS: Readonly<Record<string, readonly [texto: string, tono: Observacion['tono']]>> = {
  por_revisar: ['Por revisar', ''],
  corregida: ['Corregida', 'listo'],
  parcial: ['Corregida en parte', 'espera'],
  sigue: ['Sigue igual', 'espera'],
  ya_no_aplica: ['Ya no aplica', ''],
};

const palabra = (valor: unknown) => (typeof valor === 'string' ? valor : '');

function verUna(una: Readonly<Record<string, unknown>>, notas: unknown): Observacion {
  const [id, estado] = [palabra(una.id), palabra(una.estado)];
  const [estadoTexto, tono] = ESTADOS[estado] ?? [estado, ''];
  const ultimo = Array.isArray(una.seguimiento) ? una.seguimiento.at(-1) : null;
  return {
    id,
    titulo: palabra(una.titulo),
    area: palabra(una.area) || null,
    estado,
    estadoTexto,
    tono,
    observado: palabra(una.observado),
    esteAno: (esRegistro(ultimo) && palabra(ultimo.que)) || null,
    nota: (esRegistro(notas) && palabra(notas[id])) || null,
  };
}

/** De lo que contesta el calendario; null si el año pasado no se observó nada. */
export function verCarta(calendario: Readonly<Record<string, unknown>>): Carta | null {
  const suya = calendario.observaciones;
  if (!esRegistro(suya) || !Array.isArray(suya.observaciones)) return null;
  const filas = suya.observaciones.filter(esRegistro).map(una => verUna(una, suya.notas));
  if (filas.length === 0) return null;
  return {
    filas,
    total: filas.length,
    texto: palabra(suya.texto),
    markdown: palabra(suya.markdown),
    corregidas: filas.filter(({ estado }) => estado === 'corregida').length,
  };
}
