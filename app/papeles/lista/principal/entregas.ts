// Dónde quedó el papel que hizo una corrida, siempre en alguna carpeta de `entregas/`. Lo dice su estado; las
// corridas de antes sólo lo nombran en su reporte.
import { basename, join } from 'node:path';
import type { Puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { adentro } from '../../../cimientos/rutas/principal/dentro.ts';

interface Archivo {
  nombre: string;
  ruta: string;
  cambio: number;
}

const CORRIDA = /^(?!\.+$)[\w.-]{1,160}$/;
export const esCorrida = (dicha: unknown): dicha is string =>
  typeof dicha === 'string' && CORRIDA.test(dicha);

const NIVELES = 6;
const ES_PAPEL = /\(AGENTE\)\.(?:xlsx|xlsm|xls|docx|doc|md)$/iu;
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

const deLaPlantilla = ({ nombre }: Archivo, plantilla: string) =>
  parejo(sinExtension(nombre)) === parejo(`${sinExtension(basename(plantilla))} (AGENTE)`);

/** La nota de revisión que dejó junto a su papel, o null si no tiene. */
export async function notaDe(
  puerta: Puerta,
  trabajo: string,
  corrida: string,
): Promise<string | null> {
  const estado = await puerta.leerJson(
    join(trabajo, '_control', 'corridas', corrida, 'estado.json'),
  );
  const entrega = esRegistro(estado) && Array.isArray(estado.entrega) ? estado.entrega : [];
  const dicha = entrega.find(una => /(?:^|[\\/])REVISION_[^\\/]*\.md$/i.test(String(una)));
  return dicha ? adentro(puerta, join(trabajo, 'entregas'), join(trabajo, String(dicha))) : null;
}

/** La ruta del papel de esa corrida, o null si no está. */
export async function entregaDe(
  puerta: Puerta,
  trabajo: string,
  corrida: string,
): Promise<string | null> {
  const casa = join(trabajo, '_control', 'corridas', corrida);
  const entregas = join(trabajo, 'entregas');
  const estado = await puerta.leerJson(join(casa, 'estado.json'));
  if (!esRegistro(estado)) return null;
  const dicha = Array.isArray(estado.entrega)
    ? estado.entrega.find(una => ES_PAPEL.test(String(una)))
    : null;
  const suya = dicha && (await adentro(puerta, entregas, join(trabajo, String(dicha))));
  if (suya) return suya;
  const [reporte, archivos] = await Promise.all([
    puerta.leer(join(casa, 'reporte.md')).catch(() => null),
    archivosDe(puerta, entregas),
  ]);
  const nombrados = (reporte ?? '').normalize('NFC').match(DEL_ASISTENTE) ?? [];
  let hallados = nombrados.flatMap(dicho => losQueNombra(dicho, archivos));
  if (hallados.length === 0 && typeof estado.plantilla === 'string') {
    hallados = archivos.filter(uno => deLaPlantilla(uno, String(estado.plantilla)));
  }
  // El reporte puede nombrar otros papeles, y dos rubros pueden tener uno que se llame igual.
  const { rubro, plantilla, ejercicio } = estado;
  const pasos = (uno: Archivo) => uno.ruta.split(/[\\/]/);
  const preferir = (cuales: (uno: Archivo) => boolean) => {
    const suyos = hallados.filter(cuales);
    if (suyos.length > 0) hallados = suyos;
  };
  if (rubro) preferir(uno => pasos(uno).some(paso => paso.split(' ')[0] === String(rubro)));
  if (typeof plantilla === 'string') preferir(uno => deLaPlantilla(uno, plantilla));
  preferir(uno => pasos(uno).includes(String(ejercicio ?? '')));
  const [mejor] = hallados.toSorted((a, b) => b.cambio - a.cambio);
  return mejor ? adentro(puerta, entregas, mejor.ruta) : null;
}
