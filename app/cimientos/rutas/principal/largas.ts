// Windows no abre bien un archivo de ruta muy larga: Excel llega a 218 letras y lo demás de Office a
// 259. Esos se abren desde una copia corta de sólo lectura. Aquí están sus reglas y sus textos.
import { posix, win32 } from 'node:path';

export const TOPE_EXCEL = 218;
export const TOPE_OFFICE = 259;
/** No se sabe con qué programa abre esta compu cada archivo: vale el tope más corto. */
export const TOPE = TOPE_EXCEL;
export const SUFIJO = 'copia para revisar';
export const SIN_DATOS_MS = 120_000;
const MAX_NOMBRE = 80;
const CARPETA = 'copias para revisar';

/** El globo que explica qué se abrió. */
export const AVISO = {
  titulo: 'Es una copia para revisar',
  que: 'De sólo lectura: lo que cambies ahí no regresa al legajo.',
  nota: 'Se borra al cerrar Varemo: si quieres conservar algo, guárdalo con otro nombre en otra carpeta.',
};

/** `VAREMO_RUTAS_LARGAS_DESDE` deja seguir el camino de Windows en cualquier compu. */
export function hayQueCopiar(
  ruta: string,
  { plataforma, entorno }: { plataforma: NodeJS.Platform; entorno: NodeJS.ProcessEnv },
): boolean {
  const desde = entorno.VAREMO_RUTAS_LARGAS_DESDE ?? '';
  if (/^\d+$/.test(desde)) return ruta.length > Number(desde);
  return plataforma === 'win32' && ruta.length > TOPE;
}

const nombreDe = (ruta: string) =>
  ruta.slice(Math.max(...['/', '\\'].map(s => ruta.lastIndexOf(s))) + 1);
const extensionDe = (nombre: string) => /\.[a-z\d]{1,5}$/i.exec(nombre)?.[0] ?? '';

export function nombreDeCopia(origen: string, numero = 1, largo = MAX_NOMBRE): string {
  const nombre = nombreDe(origen);
  const extension = extensionDe(nombre);
  const base = nombre
    .slice(0, nombre.length - extension.length)
    .slice(0, Math.max(1, largo))
    // Un símbolo partido a la mitad se guardaría con otro nombre y la copia ya no se reconocería.
    .replace(/[\ud800-\udbff]$/, '')
    .trim();
  return `${base || 'Archivo'} (${SUFIJO}${numero > 1 ? ` ${numero}` : ''})${extension}`;
}

/**
 * Cuántas letras del nombre caben para que la copia numerada quede dentro del tope, o null si en esa
 * carpeta no cabe un nombre que se entienda.
 */
export function lugarParaElNombre(origen: string, carpeta: string, tope: number) {
  const marca = ` (${SUFIJO} 99)`.length;
  const lugar = tope - carpeta.length - 1 - marca - extensionDe(nombreDe(origen)).length;
  if (lugar < 8) return null;
  return (numero: number) => Math.min(MAX_NOMBRE, lugar) - Math.max(0, String(numero).length - 2);
}

/**
 * Dónde quedan las copias. En Windows, fuera del perfil móvil: lo que está ahí viaja al servidor del
 * despacho.
 */
export function carpetaDeCopias(
  datos: string,
  { plataforma, entorno }: { plataforma: NodeJS.Platform; entorno: NodeJS.ProcessEnv },
): string {
  const { APPDATA: movil, LOCALAPPDATA: local } = entorno;
  if (plataforma === 'win32' && movil && local) {
    const adentro = win32.relative(movil, datos);
    if (adentro && !adentro.startsWith('..') && !win32.isAbsolute(adentro))
      return win32.join(local, adentro, CARPETA);
  }
  return (/^[a-z]:|^\\/i.test(datos) ? win32 : posix).join(datos, CARPETA);
}

/** Por qué no hubo copia. */
export interface FallaDeCopia extends NodeJS.ErrnoException {
  /** Falló al guardarla, no al leer el original: la culpa no es de OneDrive. */
  alGuardar?: boolean;
  /** Se cortó porque no llegaba nada. */
  sinDatos?: boolean;
  /** Una lectura de antes sigue atorada. */
  sigue?: boolean;
  ms?: number;
}

function cuantoEspero(ms: number): string {
  const en = (n: number, unidad: string) => `${n} ${unidad}${n === 1 ? '' : 's'}`;
  return ms >= 60_000
    ? en(Math.round(ms / 60_000), 'minuto')
    : en(Math.max(1, Math.round(ms / 1000)), 'segundo');
}

/** La frase para la persona; `nombre` es el del archivo como ella lo ve. */
export function noSeCopio(nombre: string, falla?: FallaDeCopia | null): string {
  const porque = () => {
    if (falla?.code === 'ENOSPC' || falla?.code === 'EDQUOT')
      return 'tu compu ya no tiene lugar en el disco. Libera espacio y vuelve a intentarlo.';
    if (falla?.alGuardar) return 'no se pudo guardar su copia. Vuelve a intentarlo.';
    if (falla?.sinDatos && falla.sigue)
      return 'sigue sin bajar nada. Revisa tu internet y que OneDrive no esté en pausa; si sigue igual, cierra Varemo y vuelve a abrirlo.';
    if (falla?.sinDatos)
      return `lleva ${cuantoEspero(falla.ms ?? SIN_DATOS_MS)} sin bajar nada. Revisa tu internet y que OneDrive no esté en pausa, y vuelve a intentarlo.`;
    return 'espera a que OneDrive termine de bajarla y vuelve a intentarlo.';
  };
  return `No se pudo preparar “${nombre}” para abrirla en esta compu: ${porque()}`;
}
