// Subir archivos y fotos con un mensaje.
import { mkdtemp, readdir, rm, stat, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Escritorio } from '../../../../../escritorio/tipos.ts';
import { Falta, NoContesta, SinPermiso } from '../../../../cimientos/carpetas/principal/puerta.ts';
import type { Anotar } from '../../../../cimientos/nucleo/principal/aparte.ts';
import type { Registro } from '../../../../cimientos/nucleo/principal/registro.ts';
import type { Respuestas } from '../../../../cimientos/puente/comun/tabla.ts';
import { hoyIso } from '../../../../cimientos/texto/comun/fecha.ts';
import type { Contenido } from '../../comun/mensajes.ts';
import type { adjuntos as tabla } from '../../comun/puente_adjuntos.ts';
import { MES } from '../mensajes/guardado.ts';
import {
  anotar,
  type ChatImage,
  type Contexto,
  carpetaEquipo,
  contenido,
  deshacer,
  guardar,
} from './adjuntos.ts';
import { buscarRepetidos } from './repetidos.ts';

/** Lo más grande que ve Claude. */
const LADO = 1568;
const PESO_PNG = 3.5 * 2 ** 20;
/** Lo que pueden sumar las de un mensaje en PNG; Claude no recibe más de 32 MB, y las demás pesan poco. */
const PESO_DE_TODAS = 8 * 2 ** 20;

function porQueNo(error: unknown): string {
  if (error instanceof NoContesta)
    return 'La carpeta de tus archivos, o la del equipo, no contesta: mándalos otra vez en un rato.';
  if (error instanceof Falta)
    return 'No encuentro la carpeta de tus archivos, o la del equipo: si vive en otro disco, conéctalo y mándalos otra vez.';
  if (error instanceof SinPermiso)
    return 'Tu compu no tiene permiso de leer tus archivos o de escribir en la carpeta del equipo: pídelo y mándalos otra vez.';
  return 'No se pudieron guardar tus archivos en la carpeta del equipo: revisa que haya espacio y mándalos otra vez.';
}

export interface PiezasDeSubir {
  datos: string;
  escritorio: Pick<Escritorio, 'achicarFoto' | 'portapapeles'>;
  registro: Pick<Registro, 'exigirAlta'>;
  anotar: Anotar;
  /** Los lleva a la copia de la carpeta del equipo; contesta dónde está, o null si todavía no llegan. */
  traerDelEquipo: (trabajo: string, archivos: readonly string[]) => Promise<string | null>;
}

/** Los deja en la carpeta del equipo de esa auditoría, y arma lo que recibe su asistente. */
export type ConAdjuntos = (
  trabajo: string,
  texto: string,
  rutas: readonly string[],
  contexto?: Contexto,
) => Promise<{ contenido: Contenido } | { error: string }>;

/**
 * Una imagen pegada puede seguir días en la caja sin mandarse, y no está en otro lado: con lo temporal, la compu la
 * borraría al reiniciarse.
 */
export const PEGADO = 'varemo-pegado-';

/** Al arrancar. Las versiones anteriores las dejaban entre lo temporal. */
export async function limpiarPegados(datos: string, ahora = Date.now()): Promise<void> {
  for (const donde of [datos, tmpdir()]) {
    const pegadas = (await readdir(donde)).filter(nombre => nombre.startsWith(PEGADO));
    // La que no se deja borrar, como la de otra cuenta de esta compu, no detiene a las demás.
    await Promise.allSettled(
      pegadas.map(async nombre => {
        const carpeta = join(donde, nombre);
        if (ahora - (await stat(carpeta)).mtimeMs > MES) await rm(carpeta, { recursive: true });
      }),
    );
  }
}

const dosCifras = (n: number) => String(n).padStart(2, '0');

export function crearSubir({
  datos,
  escritorio,
  registro,
  anotar: enBitacora,
  traerDelEquipo,
}: PiezasDeSubir) {
  const enBase64 = (tipo: ChatImage['tipo'], foto: Uint8Array): ChatImage => ({
    tipo,
    datos: Buffer.from(foto).toString('base64'),
  });

  /** La foto como va en el mensaje, en PNG sólo si cabe en `queda`; null si no se puede leer. */
  async function foto(ruta: string, queda = PESO_PNG): Promise<ChatImage | null> {
    if (queda > 0 && /\.png$/i.test(ruta)) {
      const png = await escritorio.achicarFoto(ruta, { lado: LADO, tipo: 'image/png' });
      if (!png) return null;
      if (png.length <= Math.min(queda, PESO_PNG)) return enBase64('image/png', png);
    }
    const jpeg = await escritorio.achicarFoto(ruta, {
      lado: LADO,
      tipo: 'image/jpeg',
      calidad: 0.85,
    });
    return jpeg && enBase64('image/jpeg', jpeg);
  }

  const conAdjuntos: ConAdjuntos = async (trabajo, texto, rutas, contexto = { origen: 'chat' }) => {
    const alta = await registro.exigirAlta(trabajo).catch((error: Error) => error);
    // Que no se deje leer no es que no tenga carpeta del equipo.
    if (alta instanceof Error) return { error: alta.message };
    const equipo = carpetaEquipo(trabajo, alta);
    try {
      const yaEsta = equipo ? await buscarRepetidos(trabajo, equipo, contexto) : undefined;
      const hecho = await guardar(equipo, rutas, yaEsta);
      if ('error' in hecho) return hecho;
      try {
        await anotar(trabajo, hecho.guardados, contexto);
      } catch (error) {
        await deshacer(hecho.guardados);
        throw error;
      }
      const fotos: ChatImage[] = [];
      let queda = PESO_DE_TODAS;
      for (const guardado of hecho.guardados) {
        const suya = guardado.imagen ? await foto(guardado.ruta, queda) : null;
        guardado.imagen = suya !== null;
        if (suya) fotos.push(suya);
        if (suya?.tipo === 'image/png') queda -= Buffer.byteLength(suya.datos, 'base64');
      }
      const relativas = hecho.guardados.map(g => g.relativa);
      const copia = await traerDelEquipo(trabajo, relativas).catch(() => null);
      return { contenido: contenido(texto, hecho.guardados, fotos, contexto, copia) };
    } catch (error) {
      // Con una frase, la persona recupera su mensaje; con una falla, se quedaría esperando.
      enBitacora(
        `no se guardaron los archivos de un mensaje (${(error as NodeJS.ErrnoException).code})`,
      );
      return { error: porQueNo(error) };
    }
  };

  const respuestas: Respuestas<typeof tabla> = {
    async pegarImagen() {
      const imagen = await escritorio.portapapeles.leerImagen();
      if (!imagen) return null;
      const carpeta = await mkdtemp(join(datos, PEGADO));
      const ahora = new Date();
      const hora = [ahora.getHours(), ahora.getMinutes(), ahora.getSeconds()].map(dosCifras);
      const ruta = join(carpeta, `Captura ${hoyIso(ahora)} ${hora.join('.')}.png`);
      await writeFile(ruta, imagen);
      return ruta;
    },
  };

  return { foto, conAdjuntos, respuestas };
}
