// La puerta: todo lo que se lee y se escribe en las carpetas de una auditoría pasa por aquí. Viven en
// discos de red y en carpetas que una nube baja cuando quiere, así que cualquiera puede no contestar.
// Ninguna petición espera más que su límite; entonces falla con `NoContesta`, que ya es una frase.
import { appendFile, mkdir, readdir, readFile, stat } from 'node:fs/promises';
import { escribirEntero } from '../nucleo/archivos.ts';
import { aLoMas } from '../nucleo/plazo.ts';

export class NoContesta extends Error {
  constructor() {
    super('La carpeta de esta auditoría no contesta.');
  }
}

export interface Datos {
  bytes: number;
  /** Cuándo cambió, en milisegundos. */
  cambio: number;
  carpeta: boolean;
}

export interface Entrada extends Datos {
  nombre: string;
}

/** Lo que no está contesta null (o una lista vacía); lo que no contesta a tiempo, falla. */
export interface Puerta {
  leer(ruta: string): Promise<string | null>;
  /** Null también si está roto. */
  leerJson(ruta: string): Promise<unknown>;
  datos(ruta: string): Promise<Datos | null>;
  listar(carpeta: string): Promise<Entrada[]>;
  /** Entero, con otro nombre, y luego en su lugar; crea la carpeta si falta. */
  escribir(ruta: string, contenido: string | Uint8Array): Promise<void>;
  /** Un renglón de JSON por valor, completos o ninguno. */
  agregar(ruta: string, valores: readonly unknown[]): Promise<void>;
}

const LIMITE = 4000;
const falta = (error: NodeJS.ErrnoException) => {
  if (error.code === 'ENOENT' || error.code === 'ENOTDIR') return null;
  throw error;
};

async function aTiempo<T>(llega: Promise<T>): Promise<T> {
  const listo = await aLoMas(
    LIMITE,
    llega.then(valor => ({ valor })),
  );
  if (!listo) throw new NoContesta();
  return listo.valor;
}

const datosDe = async (ruta: string): Promise<Datos> => {
  const una = await stat(ruta);
  return { bytes: una.size, cambio: una.mtimeMs, carpeta: una.isDirectory() };
};

export const puerta: Puerta = {
  leer: ruta => aTiempo(readFile(ruta, 'utf8').catch(falta)),
  async leerJson(ruta) {
    try {
      return JSON.parse((await puerta.leer(ruta)) ?? 'null');
    } catch (error) {
      if (error instanceof SyntaxError) return null;
      throw error;
    }
  },
  datos: ruta => aTiempo(datosDe(ruta).catch(falta)),
  listar: carpeta =>
    aTiempo(
      (async () => {
        const nombres = (await readdir(carpeta).catch(falta)) ?? [];
        const todas = nombres.map(async nombre => {
          const datos = await datosDe(`${carpeta}/${nombre}`).catch(falta);
          return datos && { nombre, ...datos };
        });
        return (await Promise.all(todas)).filter(una => una !== null);
      })(),
    ),
  escribir: (ruta, contenido) => aTiempo(escribirEntero(ruta, contenido)),
  async agregar(ruta, valores) {
    await aTiempo(mkdir(ruta.replace(/[^/\\]*$/, ''), { recursive: true }));
    await aTiempo(appendFile(ruta, valores.map(valor => `${JSON.stringify(valor)}\n`).join('')));
  },
};
