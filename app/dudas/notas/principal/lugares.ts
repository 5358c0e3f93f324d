// A dónde lleva lo que cita una nota. Sólo a la carpeta de trabajo y a las copias de las ajenas; y de lo que
// hay ahí, a notas, documentos y carpetas: nunca a algo que la compu correría.
import { homedir } from 'node:os';
import { posix, win32 } from 'node:path';
import { fileURLToPath } from 'node:url';
import { esWeb } from '../../../asistente/chat/comun/copiar.ts';
import type { Puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import type { Linux } from '../../../cimientos/linux/principal/tipos.ts';
import { ejerciciosDe } from '../../../cimientos/nucleo/comun/altas.ts';
import type { Alta } from '../../../cimientos/nucleo/comun/registros.ts';
import type { Sistema } from '../../../cimientos/nucleo/principal/sistema.ts';
import type { TipoDeCita } from '../../../cimientos/rutas/comun/registros.ts';
import { esDocumento, PAQUETE } from '../../../cimientos/rutas/principal/dentro.ts';

export const ES_NOTA = /\.(?:md|markdown)$/i;
const COPIAS = ['cliente', 'equipo', 'legajo'] as const;
const MUY_LARGA = 600;
const NO_CABE_EN_UNA_RUTA = /[\0\r\n]/;
/** Sus carpetas están en la compu que la lleva. */
const DE_UNA_COPIA = 'Del despacho · una copia para revisar';

export interface Copia {
  ejercicio: string;
  de: (typeof COPIAS)[number];
  carpeta: string;
}

/** Lo que alcanzan las notas de una auditoría. */
export interface Alcance {
  trabajo: string;
  /** Las del ejercicio que se ve, primero; después, del más nuevo al más viejo. */
  copias: readonly Copia[];
  /** Las carpetas del cliente, del equipo y el legajo: nunca se abre nada de ellas. */
  ajenas: readonly string[];
  /** La copia de lo que lleva otra compu: aquí no tiene carpeta de trabajo. */
  ajena?: true;
}

/** Las carpetas que nombra una copia son de otra compu. */
export const alcanceDeCopia = (trabajo: string): Alcance => ({
  trabajo,
  copias: [],
  ajenas: [],
  ajena: true,
});

/** Cada año, el cliente le pone los mismos nombres a sus documentos: `enVista` es el del que se lee. */
export function alcanceDe(trabajo: string, alta: Alta | null, enVista: string | null): Alcance {
  const copias: Copia[] = [];
  const ajenas: string[] = [];
  const esEl = (ejercicio: string) => Number(ejercicio === enVista);
  for (const ejercicio of ejerciciosDe(alta)
    .toReversed()
    .toSorted((uno, otro) => esEl(otro) - esEl(uno))) {
    const suyo = alta?.ejercicios?.[ejercicio];
    for (const de of COPIAS) {
      const carpeta = suyo?.espejos?.[de];
      if (typeof carpeta === 'string' && carpeta) copias.push({ ejercicio, de, carpeta });
    }
    for (const una of Object.values(suyo?.carpetas ?? {}))
      if (typeof una === 'string' && una) ajenas.push(una);
  }
  return { trabajo, copias, ajenas };
}

export type Hallada = { url: string } | { ruta: string; tipo: Exclude<TipoDeCita, 'web'> };

interface Piezas {
  puerta: Puerta;
  sistema: Pick<Sistema, 'plataforma'>;
  linux: Pick<Linux, 'activo' | 'casa' | 'aWindows'>;
}

export function crearLugares({ puerta, sistema, linux }: Piezas) {
  const windows = sistema.plataforma === 'win32';
  const camino = windows ? win32 : posix;
  /** Los discos de Mac y de Windows no distinguen mayúsculas ni la forma de los acentos. */
  const parejo = (ruta: string) =>
    sistema.plataforma === 'linux' ? ruta.normalize() : ruta.normalize().toLowerCase();
  const adentro = (ruta: string, carpeta: string) => {
    const [una, otra] = [parejo(ruta), parejo(carpeta)];
    return una === otra || una.startsWith(otra.endsWith(camino.sep) ? otra : otra + camino.sep);
  };

  const casa = () => {
    try {
      if (linux.activo()) return linux.casa();
    } catch {
      // Linux todavía no dice cuál es la suya.
    }
    return homedir();
  };

  /** Como está escrito y, si trae `%20`, también sin eso. */
  function formas(texto: string): string[] {
    try {
      if (/^file:\/\//i.test(texto)) return [fileURLToPath(texto, { windows })];
      return /%[\da-f]{2}/i.test(texto) ? [texto, decodeURIComponent(texto)] : [texto];
    } catch {
      return /^file:\/\//i.test(texto) ? [] : [texto];
    }
  }

  function deUnaForma(dicha: string, { trabajo, copias }: Alcance, desde: string | null) {
    const [, de, resto] = /^(cliente|equipo|legajo):\s*(.+)$/i.exec(dicha) ?? [];
    if (de)
      return copias
        .filter(copia => copia.de === de.toLowerCase())
        .map(({ carpeta }) => camino.join(carpeta, 'archivos', resto!));
    if (/^~(?:\/|$)/.test(dicha)) return [camino.join(casa(), dicha.slice(2))];
    if (windows && linux.activo() && /^\/(?!\/)/.test(dicha)) return [linux.aWindows(dicha)];
    if (camino.isAbsolute(dicha)) return [camino.normalize(dicha)];
    return [
      ...(desde ? [desde] : []),
      trabajo,
      ...copias.map(({ carpeta }) => camino.join(carpeta, 'archivos')),
    ].map(carpeta => camino.join(carpeta, dicha));
  }

  /** Los lugares donde puede estar lo citado, en orden. */
  function candidatas(dicho: string, alcance: Alcance, desde: string | null): string[] {
    const texto = dicho.trim();
    if (!texto || texto.length > MUY_LARGA || esWeb(texto)) return [];
    const propias = [alcance.trabajo, ...alcance.copias.map(({ carpeta }) => carpeta)];
    return formas(texto)
      .filter(forma => !NO_CABE_EN_UNA_RUTA.test(forma))
      .flatMap(forma => deUnaForma(forma, alcance, desde))
      .filter(
        ruta =>
          // Con sólo mirar en otra compu, Windows le manda la cuenta de la persona.
          !(windows && /^[\\/]{2}/.test(ruta)) ||
          propias.some(una => adentro(ruta.toLowerCase(), una.toLowerCase())),
      );
  }

  async function tipoDe(ruta: string): Promise<Exclude<TipoDeCita, 'web'> | null> {
    const datos = await puerta.datos(ruta);
    if (!datos) return null;
    if (datos.carpeta) return PAQUETE.test(ruta) ? null : 'carpeta';
    if (ES_NOTA.test(ruta)) return 'nota';
    return esDocumento(ruta) ? 'archivo' : null;
  }

  /** Lo que no contesta es como si no estuviera. */
  const deVerdad = (ruta: string) => puerta.lugar(ruta).catch(() => null);

  /** Busca lo que cita una auditoría; sus propias carpetas se miran una vez. */
  function buscador(alcance: Alcance) {
    const reales = async (carpetas: readonly string[]) =>
      (await Promise.all(carpetas.map(deVerdad))).filter(una => una !== null);
    const suyas = Promise.all([
      reales([alcance.trabajo, ...alcance.copias.map(({ carpeta }) => carpeta)]),
      reales(alcance.ajenas),
    ]);
    /** `desde` es la carpeta de la nota que lo cita. */
    return async (dicho: string, desde: string | null = null): Promise<Hallada | null> => {
      if (esWeb(dicho.trim())) return { url: dicho.trim() };
      const [propias, ajenas] = await suyas;
      for (const ruta of candidatas(dicho, alcance, desde)) {
        const real = await deVerdad(ruta);
        if (!real || !propias.some(una => adentro(real, una))) continue;
        if (ajenas.some(una => adentro(real, una))) continue;
        // El tipo es el de lo que de verdad se abriría, no el del nombre de una liga.
        const tipo = await tipoDe(real).catch(() => null);
        // De una copia sólo se leen sus notas: lo demás que trae es de la aplicación.
        if (tipo && (tipo === 'nota' || !alcance.ajena)) return { ruta, tipo };
      }
      return null;
    };
  }

  /** «en entregas › 500 Bancos › 2026»: dónde vive una nota, nunca su ruta. */
  function enPalabras(ruta: string, { trabajo, copias, ajena }: Alcance): string {
    if (ajena) return DE_UNA_COPIA;
    const carpeta = camino.dirname(ruta);
    const pasos = (casa: string) =>
      camino.relative(casa, carpeta).split(camino.sep).filter(Boolean);
    if (adentro(carpeta, trabajo)) {
      const suyos = pasos(trabajo);
      // Lo que la aplicación guarda ahí no es un lugar que la persona conozca.
      if (suyos[0] === '_control') return 'en esta compu';
      return suyos.length > 0 ? `en ${suyos.join(' › ')}` : 'en la carpeta de trabajo';
    }
    const copia = copias.find(una => adentro(carpeta, una.carpeta));
    if (!copia) return '';
    const suyos = pasos(copia.carpeta);
    if (suyos[0] === 'archivos') suyos.shift();
    const de = `en la copia de la carpeta del ${copia.de} ${copia.ejercicio}`;
    return [de, ...suyos].join(' › ');
  }

  return { buscador, candidatas, enPalabras, carpetaDe: camino.dirname, nombreDe: camino.basename };
}
