// La imagen que puede llevar un comentario: la de la ventana, con lo que podría ser de un cliente hecho
// cuadros antes de tocar el disco, u otra que la persona escoja, que después se lee como su texto.
import { mkdir, open, readdir, rm, stat } from 'node:fs/promises';
import { basename, isAbsolute, join } from 'node:path';
import type { Escritorio, Ventana } from '../../../../escritorio/tipos.ts';
import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { mensajeDe } from '../../../cimientos/nucleo/principal/aparte.ts';
import { escribirEntero } from '../../../cimientos/nucleo/principal/archivos.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { comentarios as tabla } from '../comun/puente.ts';
import type { ImagenGuardada, Zona } from '../comun/registros.ts';
import { fijoEn } from './fijos.ts';
import { pixelar } from './pixelar.ts';
import { abrirPng, cerrarPng } from './png.ts';

/**
 * `ventana`, `fuentes` and `enEspera` are functions because their answers change: they are asked
 * again at each capture or cleanup instead of being kept from the start.
 */
export interface PiezasDeCaptura {
  /** Donde se quedan mientras no sale su comentario. */
  carpeta: string;
  ventana: () => Pick<Ventana, 'foto'> | null;
  escritorio: Pick<Escritorio, 'achicarFoto' | 'elegirArchivos' | 'portapapeles'>;
  /** Lo que la página trae escrito. */
  fuentes: () => Promise<readonly string[]>;
  alTomarla: () => void;
  /** Las de los comentarios que esperan la conexión: ésas no se borran. */
  enEspera: () => readonly string[];
}

const MIB = 2 ** 20;
const UN_DIA = 24 * 60 * 60_000;
const VISTA = { lado: 560, ancho: true, tipo: 'image/png' } as const;
const GRANDE = { lado: 2400, ancho: true, tipo: 'image/png' } as const;
const NO_ESTA = 'No encontré esa imagen.';
const NO_ABRE = 'No se pudo abrir esa imagen.';

/**
 * Eight bytes become sixteen hex digits, and the match is on their beginning, so the file's
 * extension plays no part.
 */
const esImagen = (inicio: Buffer): boolean =>
  ['89504e470d0a1a0a', 'ffd8ff'].some(firma => inicio.toString('hex').startsWith(firma));

async function comoEmpieza(ruta: string): Promise<Buffer> {
  const archivo = await open(ruta);
  try {
    return (await archivo.read(Buffer.alloc(8), 0, 8, 0)).buffer;
  } finally {
    await archivo.close();
  }
}

/** Una cifra suelta nunca es el nombre de un botón. */
const conLetras = (texto: string) => /\p{L}/u.test(texto);

/**
 * Every image that is kept ends in `guardarCaptura`. The window's photo passes through `porTapar`
 * and `pixelar` first; a chosen file passes through `traer` and `abrir`; a pasted one goes
 * straight there.
 */
export function crearCapturas(piezas: PiezasDeCaptura) {
  const { carpeta, escritorio, fuentes, enEspera } = piezas;

  /** Las que nunca se mandaron: la que puso la persona no va borrosa. */
  async function quitarViejas(): Promise<void> {
    // Compared by file name, since `readdir` gives names and the waiting comments give paths.
    const esperan = new Set(enEspera().map(ruta => basename(ruta)));
    const todas = await readdir(carpeta).catch(() => []);
    const nombres = todas.filter(nombre => !esperan.has(nombre));
    // A file that disappears or cannot be deleted does not stop the others from being cleaned up.
    await Promise.allSettled(
      nombres.map(async nombre => {
        const ruta = join(carpeta, nombre);
        if (Date.now() - (await stat(ruta)).mtimeMs > UN_DIA) await rm(ruta);
      }),
    );
  }

  async function guardarCaptura(png: Uint8Array): Promise<ImagenGuardada> {
    await mkdir(carpeta, { recursive: true, mode: 0o700 });
    await quitarViejas();
    const ruta = join(carpeta, `captura-${Date.now()}.png`);
    await escribirEntero(ruta, png, { modo: 0o600 });
    const vista = await escritorio.achicarFoto(ruta, VISTA);
    if (vista)
      return { ruta, vista: `data:image/png;base64,${Buffer.from(vista).toString('base64')}` };
    // If no preview can be made, the file just written is removed, so a failed save leaves no
    // image behind.
    await rm(ruta, { force: true });
    return { error: NO_ABRE };
  }

  /** Sólo se queda nítido lo que la aplicación trae escrito. */
  async function porTapar(zonas: readonly Zona[]): Promise<Zona[]> {
    const suyas = await fuentes();
    // Remembers each label's answer during one capture, so a label repeated on screen is searched
    // for once.
    const fijos = new Map<string, boolean>();
    const esFijo = (texto: string) => {
      if (!fijos.has(texto)) fijos.set(texto, conLetras(texto) && fijoEn(texto, suyas) !== null);
      return fijos.get(texto);
    };
    // What remains is what gets covered: zones with no text, with no letters in it, or with text
    // the sources do not hold whole. `1,250` is covered even if a source contains it.
    return zonas.filter(({ texto }) => !texto || !esFijo(texto));
  }

  async function capturaPixelada(pedida: {
    zonas: readonly Zona[];
    ancho: number;
  }): Promise<ImagenGuardada> {
    const ventana = piezas.ventana();
    if (!ventana) return { error: 'No hay ventana que capturar.' };
    try {
      const foto = await ventana.foto();
      // Called as soon as the photo exists, before the slow work, so the page need not hold still
      // until the file is saved.
      piezas.alTomarla();
      const zonas = await porTapar(pedida.zonas);
      const mapa = await abrirPng(foto);
      // The zones come in CSS pixels and the photo may be finer: 1200 pixels for a 600 wide page
      // gives a scale of 2. A width of 0 falls back to 1.
      pixelar(mapa.datos, mapa.ancho, mapa.alto, zonas, mapa.ancho / (pedida.ancho || mapa.ancho));
      // The `await` keeps a failed save inside this `try`, where it becomes a message instead of a
      // rejection.
      return await guardarCaptura(await cerrarPng(mapa));
    } catch (error) {
      return { error: `No se pudo tomar la captura (${mensajeDe(error)}).` };
    }
  }

  /** Puede estar en un disco lento: primero se trae, y de ahí se abre. */
  async function traer(ruta: string): Promise<string | { error: string }> {
    const datos = await puerta.datos(ruta).catch(() => null);
    if (!datos) return { error: NO_ESTA };
    // Checked before copying, so a huge file is not brought over. Exactly 40 MiB still passes.
    if (datos.carpeta || datos.bytes > 40 * MIB) return { error: 'Esa imagen pesa demasiado.' };
    // The copy lands in the same folder that `quitarViejas` sweeps, so one left by an interrupted
    // run is deleted after a day.
    return puerta.copiar(ruta, carpeta, `elegida-${Date.now()}`).then(
      nombre => join(carpeta, nombre),
      () => ({ error: NO_ESTA }),
    );
  }

  async function abrir(suya: string): Promise<ImagenGuardada> {
    if (!esImagen(await comoEmpieza(suya))) return { error: 'La imagen va en PNG o JPG.' };
    const png = await escritorio.achicarFoto(suya, GRANDE);
    if (!png) return { error: NO_ABRE };
    // Measures the reduced PNG, not the file the person chose: a 20 MiB photo passes if it shrinks
    // to 8 MiB or less.
    if (png.length > 8 * MIB)
      return { error: 'Esa imagen pesa más de 8 MB: recórtala o elige otra.' };
    return guardarCaptura(png);
  }

  async function capturaDeArchivo(ruta: string): Promise<ImagenGuardada> {
    if (typeof ruta !== 'string' || !isAbsolute(ruta)) return { error: NO_ESTA };
    const suya = await traer(ruta);
    if (typeof suya !== 'string') return suya;
    try {
      // Without `await`, the `finally` would delete the copy while it was still being read, and
      // the `catch` would miss its failures.
      return await abrir(suya);
    } catch {
      return { error: NO_ABRE };
    } finally {
      await rm(suya, { force: true }).catch(() => {});
    }
  }

  const respuestas: Pick<
    Respuestas<typeof tabla>,
    'capturaComentario' | 'pegarCaptura' | 'elegirCaptura' | 'capturaDeArchivo'
  > = {
    capturaComentario: capturaPixelada,
    async pegarCaptura() {
      const imagen = await escritorio.portapapeles.leerImagen().catch(() => null);
      if (!imagen) return { error: 'No hay una imagen en el portapapeles.' };
      return guardarCaptura(imagen).catch(() => ({ error: NO_ABRE }));
    },
    async elegirCaptura() {
      const [ruta] = await escritorio.elegirArchivos({
        titulo: 'Elegir una imagen',
        boton: 'Agregar',
        tipos: { nombre: 'Imágenes', extensiones: ['png', 'jpg', 'jpeg'] },
      });
      // Closing the dialog with nothing chosen leaves `ruta` undefined, which counts as
      // cancelling, not as an error.
      return ruta ? capturaDeArchivo(ruta) : { cancelado: true };
    },
    capturaDeArchivo,
  };
  return { capturaDeArchivo, quitarViejas, respuestas };
}
