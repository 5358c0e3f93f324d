// Dónde quedó el papel que hizo una corrida: su reporte lo nombra y está en alguna carpeta de `entregas/`.
import { basename, join } from 'node:path';
import { esRegistro } from '../../comun/nucleo/formas.ts';
import type { Puerta } from '../carpetas/puerta.ts';

interface Archivo {
  nombre: string;
  ruta: string;
  cambio: number;
}

const NIVELES = 6;
const DEL_ASISTENTE = /[^/`"“”«»|\n]*?\(AGENTE\)\.(?:xlsx|xlsm|xls|docx|doc|md)/giu;
const parejo = (nombre: string) => nombre.normalize('NFC').toLowerCase().trim();
const sinExtension = (nombre: string) => nombre.replace(/\.[^.]*$/, '');

async function archivosDe(puerta: Puerta, carpeta: string, niveles = NIVELES): Promise<Archivo[]> {
  const entradas = await puerta.listar(carpeta).catch(() => []);
  const suyos = entradas
    .filter(({ nombre }) => !nombre.startsWith('.') && !nombre.startsWith('~$'))
    .map(async ({ nombre, carpeta: esCarpeta, cambio }): Promise<Archivo[]> => {
      const ruta = join(carpeta, nombre);
      if (!esCarpeta) return [{ nombre, ruta, cambio }];
      return niveles > 0 ? archivosDe(puerta, ruta, niveles - 1) : [];
    });
  return (await Promise.all(suyos)).flat();
}

/** El renglón del reporte puede llevar el nombre dentro de una frase: se le quitan palabras de adelante. */
function losQueNombra(dicho: string, archivos: readonly Archivo[]): Archivo[] {
  const palabras = parejo(dicho).split(/\s+/);
  for (let i = 0; i < palabras.length; i++) {
    const nombre = palabras.slice(i).join(' ');
    const suyos = archivos.filter(uno => parejo(uno.nombre) === nombre);
    if (suyos.length > 0) return suyos;
  }
  return [];
}

/** La ruta del papel de esa corrida, o null si no está. */
export async function entregaDe(
  puerta: Puerta,
  trabajo: string,
  corrida: string,
): Promise<string | null> {
  const casa = join(trabajo, '_control', 'corridas', corrida);
  const [estado, reporte, archivos] = await Promise.all([
    puerta.leerJson(join(casa, 'estado.json')),
    puerta.leer(join(casa, 'reporte.md')).catch(() => null),
    archivosDe(puerta, join(trabajo, 'entregas')),
  ]);
  if (!esRegistro(estado)) return null;
  const nombrados = (reporte ?? '').normalize('NFC').match(DEL_ASISTENTE) ?? [];
  let hallados = nombrados.flatMap(dicho => losQueNombra(dicho, archivos));
  if (hallados.length === 0 && typeof estado.plantilla === 'string') {
    const suyo = parejo(`${sinExtension(basename(estado.plantilla))} (AGENTE)`);
    hallados = archivos.filter(uno => parejo(sinExtension(uno.nombre)) === suyo);
  }
  const delAnio = hallados.filter(uno =>
    uno.ruta.split(/[\\/]/).includes(String(estado.ejercicio ?? '')),
  );
  const [mejor] = (delAnio.length > 0 ? delAnio : hallados).toSorted((a, b) => b.cambio - a.cambio);
  return mejor?.ruta ?? null;
}
