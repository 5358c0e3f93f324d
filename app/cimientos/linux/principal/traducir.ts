// Los nombres de una misma ruta en Windows y en Linux, y las rutas que vienen dentro de datos,
// argumentos y de lo que imprime un programa.
import type { Traduccion } from './tipos.ts';

const UNIDAD = /^([a-z]):(?=[\\/]|$)/i;
const RED_WSL = /^[\\/]{2}wsl(?:\.localhost|\$)[\\/]([^\\/]+)(?:[\\/](.*))?$/is;
const DISCO = /^\/mnt\/([a-z])(?:\/(.*))?$/s;
const OPCION = /^(--[\w-]+=)(.*)$/s;
/** Una ruta de disco dentro de un renglón, entera hasta el blanco, la comilla o el paréntesis. */
const DISCO_EN_RENGLON = /(?<=^|[\s"'«(])\/mnt\/[a-z](?:\/[^\s"'»)]*|(?=[\s"'»)]|$))/g;

const esTexto = (valor: unknown): valor is string => typeof valor === 'string';
const sinDiagonalesAlFinal = (texto: string) => texto.replace(/\/+$/, '');

/** Copia un valor cambiando sus textos; los nombres de sus campos se quedan. */
function mapear(valor: unknown, cambiar: (texto: string) => string): unknown {
  if (esTexto(valor)) return cambiar(valor);
  if (Array.isArray(valor)) return valor.map(uno => mapear(uno, cambiar));
  if (valor !== null && typeof valor === 'object')
    return Object.fromEntries(
      Object.entries(valor).map(([nombre, uno]) => [nombre, mapear(uno, cambiar)]),
    );
  return valor;
}

/** El valor de un texto que parece JSON y lo es. */
function comoJson(texto: string): { valor: unknown } | null {
  if (!/^\s*[[{]/.test(texto)) return null;
  try {
    return { valor: JSON.parse(texto) };
  } catch {
    return null;
  }
}

/** `alPasar` recibe la letra de cada disco que se nombra, en cualquiera de los dos sentidos. */
export function crearTraduccion(
  distro: string,
  alPasar: (disco: string) => void = () => {},
): Traduccion {
  /** La ruta en Linux, o null si el texto no es una ruta que Linux alcance. */
  function enLinux(ruta: string): string | null {
    const unidad = UNIDAD.exec(ruta)?.[1];
    if (unidad) {
      alPasar(unidad.toUpperCase());
      const resto = sinDiagonalesAlFinal(ruta.slice(2).replaceAll('\\', '/')).replace(/^\/+/, '');
      return `/mnt/${unidad.toLowerCase()}${resto && `/${resto}`}`;
    }
    const red = RED_WSL.exec(ruta);
    if (red?.[1]?.toLowerCase() === distro.toLowerCase())
      return `/${sinDiagonalesAlFinal((red[2] ?? '').replaceAll('\\', '/'))}`;
    return null;
  }

  function enWindows(ruta: string): string {
    if (!ruta.startsWith('/')) return ruta;
    const disco = DISCO.exec(ruta);
    const resto = sinDiagonalesAlFinal(disco ? (disco[2] ?? '') : ruta).replaceAll('/', '\\');
    if (!disco) return `\\\\wsl.localhost\\${distro}${resto}`;
    const letra = disco[1]!.toUpperCase();
    alPasar(letra);
    return `${letra}:\\${resto}`;
  }

  function textoALinux(texto: string): string {
    const ruta = enLinux(texto);
    if (ruta !== null) return ruta;
    const json = comoJson(texto);
    if (!json) return texto;
    const antes = JSON.stringify(json.valor);
    const despues = JSON.stringify(mapear(json.valor, textoALinux));
    return antes === despues ? texto : despues;
  }

  const aLinux = <T>(ruta: T): T => (esTexto(ruta) ? ((enLinux(ruta) ?? ruta) as T) : ruta);
  const aWindows = <T>(ruta: T): T => (esTexto(ruta) ? (enWindows(ruta) as T) : ruta);
  // Un texto que empieza con "/" puede ser otra cosa (lo que se le pide a la nube): sólo los discos.
  const deLinux = <T>(valor: T): T =>
    mapear(valor, texto => (DISCO.test(texto) ? enWindows(texto) : texto)) as T;

  return {
    aLinux,
    aWindows,
    deWindows: <T>(valor: T): T => mapear(valor, textoALinux) as T,
    deLinux,
    argumento(argumento) {
      const opcion = OPCION.exec(argumento);
      const ruta = opcion && enLinux(opcion[2]!);
      return ruta ? `${opcion[1]}${ruta}` : textoALinux(argumento);
    },
    salidaAWindows: salida =>
      salida
        .split('\n')
        .map(renglon => {
          const json = comoJson(renglon);
          return json
            ? JSON.stringify(deLinux(json.valor))
            : renglon.replace(DISCO_EN_RENGLON, enWindows);
        })
        .join('\n'),
  };
}
