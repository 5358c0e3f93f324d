// Lo que la persona escribió y todavía espera a que el asistente lo lea. Vive junto al chat guardado
// hasta que queda en él o ella lo quita: si la aplicación o la compu se apagan antes, aparece en el
// chat al volver a abrir la auditoría. Nunca se manda solo otra vez.
import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { esRegistro } from '../../../comun/sesiones/eventos.ts';
import { escribirEnteroYa, leerJsonYa } from '../../nucleo/archivos.ts';

export interface PorDecir {
  id: string;
  texto: string;
  adjuntos: readonly string[];
  /** La hora con que se está anotando en el chat: dice si ese renglón ya alcanzó a quedar. */
  t?: string;
}

const ruta = (trabajo: string) => join(trabajo, '_control', 'en_espera.json');

export function leerResguardo(trabajo: string): PorDecir[] {
  const lista = leerJsonYa(ruta(trabajo));
  return Array.isArray(lista)
    ? lista.filter(m => esRegistro(m) && typeof m.id === 'string' && typeof m.texto === 'string')
    : [];
}

/** Contesta si quedó en el disco. */
function cambiar(trabajo: string, cambio: (lista: PorDecir[]) => PorDecir[]): boolean {
  try {
    const lista = cambio(leerResguardo(trabajo));
    if (lista.length === 0) rmSync(ruta(trabajo), { force: true });
    else escribirEnteroYa(ruta(trabajo), JSON.stringify(lista), { modo: 0o600 });
    return true;
  } catch {
    return false;
  }
}

export const resguardar = (trabajo: string, mensaje: PorDecir): boolean =>
  cambiar(trabajo, lista => [...lista.filter(m => m.id !== mensaje.id), mensaje]);

export const ponerHora = (trabajo: string, id: string, t: string): boolean =>
  cambiar(trabajo, lista => lista.map(m => (m.id === id ? { ...m, t } : m)));

export const soltarResguardo = (trabajo: string, id: string): boolean =>
  cambiar(trabajo, lista => lista.filter(m => m.id !== id));
