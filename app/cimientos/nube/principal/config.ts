// La configuración de la nube de esta compu (`nube.json`) y la credencial del despacho que trae.
import { varemo } from '../../../../package.json';
import { esRegistro, textos } from '../../nucleo/comun/formas.ts';
import { leerJson } from '../../nucleo/principal/archivos.ts';
import { nombreLimpio } from '../comun/palabras.ts';
import type { CloudConfig } from '../comun/registros.ts';

/** La nube a la que se va sin configuración. Se ajusta en package.json. */
export const NUBE: string = varemo.nube;

/** Con lo que empieza toda credencial de un despacho. */
export const PREFIJO_CREDENCIAL = 'varemo_';

const EN_ESTA_COMPU = ['localhost', '127.0.0.1'];

const comoTexto = (valor: unknown) => String(valor ?? '');

/** Sin cifrar sólo se habla con una nube que corra en esta misma compu. */
function esSegura(direccion: string): boolean {
  if (!URL.canParse(direccion)) return false;
  const { protocol, hostname } = new URL(direccion);
  return protocol === 'https:' || (protocol === 'http:' && EN_ESTA_COMPU.includes(hostname));
}

/** La configuración, o null si falta o no sirve: entonces se trabaja sin nube. `alNoLeerse`, como `leerJson`. */
export async function leerConfig(
  archivo: string,
  alNoLeerse?: () => void,
): Promise<CloudConfig | null> {
  const leido = await leerJson(archivo, alNoLeerse);
  if (!esRegistro(leido)) return null;
  const url = comoTexto(leido.url).replace(/\/+$/, '');
  const licencia = comoTexto(leido.licencia);
  if (!esSegura(url) || !licencia.startsWith(PREFIJO_CREDENCIAL)) return null;
  const antes = textos(leido.antes);
  return {
    url,
    licencia,
    compu: comoTexto(leido.compu) || null,
    ...(antes.length > 0 && { antes }),
  };
}

/** El acceso, que viaja, y la llave del despacho, que nunca sale de sus compus. */
export function partes(licencia: string): [acceso: string, llave: string] {
  const punto = licencia.indexOf('.');
  if (punto < 0) return [licencia, licencia];
  const acceso = licencia.slice(0, punto);
  return [acceso, licencia.slice(punto + 1) || acceso];
}

/** Cómo se llama quien usa esta compu; vacío si no se sabe. */
export async function miNombre(archivo: string): Promise<string> {
  const leido = await leerJson(archivo);
  return esRegistro(leido) ? nombreLimpio(leido.persona) : '';
}

/** El texto de `nube.json` con ese nombre y lo demás igual, o null si no es una configuración. */
export function conMiNombre(texto: string, nombre: string): string | null {
  let leido: unknown;
  try {
    leido = JSON.parse(texto);
  } catch {
    return null;
  }
  if (!esRegistro(leido) || !leido.licencia) return null;
  return `${JSON.stringify({ ...leido, persona: nombreLimpio(nombre) }, null, 1)}\n`;
}
