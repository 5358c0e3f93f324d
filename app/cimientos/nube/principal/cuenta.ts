// Lo que se le pregunta y se le pide a la nube del despacho sobre su cuenta.
import type { Alta } from '../../nucleo/comun/registros.ts';
import { identidad, plano } from '../comun/nombres.ts';
import { SIN_ACCESO } from '../comun/palabras.ts';
import type {
  AccountAnswer,
  CloudConfig,
  CloudReply,
  ComoVuelve,
  CuentaLeida,
  Datos,
  Lectura,
} from '../comun/registros.ts';
import { partes } from './config.ts';
import { encabezados, huellaDe } from './huellas.ts';
import type { Hacer } from './llevar.ts';
import { cifrarNombre } from './nombres.ts';
import { conJson, contestoLaNube, fallo, loQueDijo, PROBLEMA, pedir } from './pedir.ts';

/** «Se quitó tu acceso el…»: la nube dice por qué, y eso es lo que se enseña. */
const SE_QUITO = /(?<![\p{L}\p{N}_])se (?:le )?quit[oó]\s/iu;

const VUELVE: Readonly<Record<string, ComoVuelve>> = {
  titular_con_otra: 'otra_compu',
  titular_sin_compus: 'soporte',
};

const esLaCuenta = (datos: unknown): datos is AccountAnswer =>
  Boolean((datos as AccountAnswer | null)?.estado);

/** La red del cliente, o la de un hotel, no deja pasar y contesta con su página: la nube no negó nada. */
export const loNegoOtro = (r: CloudReply): boolean =>
  (r.codigo === 401 || r.codigo === 403) && !contestoLaNube(r);

/** La cuenta del despacho, como la ve la persona de esta compu. */
export async function leer(config: CloudConfig | null, hacer?: Hacer): Promise<CuentaLeida> {
  if (!config) return { sinNube: true };
  const r = await pedir(config, '/v1/cuenta', { headers: encabezados(config) }, hacer);
  if (r.codigo === 200 && esLaCuenta(r.datos))
    return { datos: r.datos, ...(r.hora && { hora: r.hora }) };
  if (r.codigo === 401 && !loNegoOtro(r)) {
    const razon = loQueDijo(r);
    const error = SE_QUITO.test(razon) ? razon : SIN_ACCESO;
    const vuelve = VUELVE[String(r.datos?.razon)];
    return { error, noValida: true, sinAcceso: true, ...(vuelve && { vuelve }) };
  }
  const razon = r.error ?? PROBLEMA;
  return {
    error: `No se pudo leer la cuenta de tu despacho: ${razon}. En tu cuenta no cambió nada.`,
  };
}

interface Pregunta {
  ruta: string;
  /** Qué no se pudo, para la frase de la persona. */
  por: string;
  /** La lista que debe traer la respuesta. */
  lista?: string;
  /** Lo que quieren decir algunas respuestas. */
  marcas?: Readonly<Record<number, Lectura>>;
}

export async function preguntar(
  config: CloudConfig | null,
  { ruta, por, lista, marcas = {} }: Pregunta,
  hacer?: Hacer,
): Promise<Lectura> {
  if (!config) return { sinNube: true };
  const r = await conJson(config, ruta, undefined, hacer);
  if (conDatos(r) && (!lista || Array.isArray(r.datos[lista]))) return { datos: r.datos };
  return (loNegoOtro(r) ? null : marcas[r.codigo]) ?? { error: fallo(r, por) };
}

const conDatos = (r: CloudReply): r is CloudReply & { datos: Datos } =>
  r.codigo === 200 && r.datos != null;

const TU_GENTE = { ruta: '/v1/personas', por: 'No se pudo leer a tu gente' };

export const personas = (config: CloudConfig | null, hacer?: Hacer) =>
  preguntar(config, TU_GENTE, hacer);

const NO_PUEDE: Lectura = { noPuede: true };

/** Cuántas personas trabajan en el despacho, con su titular, o las que por lo menos son; null si no se sabe. */
export async function cuantasPersonas(config: CloudConfig | null): Promise<number | null> {
  if (!config) return null;
  const { datos, noPuede } = await preguntar(config, { ...TU_GENTE, marcas: { 403: NO_PUEDE } });
  // A quien no lleva a la gente se la lleva alguien más.
  if (noPuede) return 2;
  const gente = datos?.personas;
  if (!Array.isArray(gente)) return null;
  return 1 + gente.filter(una => una?.estado !== 'sin_acceso').length;
}

/** `por`, en ésta y en las que siguen: lo que no se pudo, si se lee para guardar algo. */
export const equipos = (
  config: CloudConfig | null,
  hacer?: Hacer,
  por = 'No se pudieron leer los equipos',
) =>
  preguntar(
    config,
    {
      ruta: '/v1/equipos',
      por,
      lista: 'equipos',
      marcas: { 403: NO_PUEDE, 404: NO_PUEDE },
    },
    hacer,
  );

export const honorarios = (
  config: CloudConfig | null,
  hacer?: Hacer,
  por = 'No se pudo leer lo que llevó cada auditoría',
) =>
  preguntar(
    config,
    {
      ruta: '/v1/honorarios',
      por,
      lista: 'auditorias',
      marcas: { 403: NO_PUEDE, 404: { sinServicio: true } },
    },
    hacer,
  );

export const capacitacion = (
  config: CloudConfig | null,
  hacer?: Hacer,
  por = 'No se pudo leer la capacitación',
) =>
  preguntar(
    config,
    {
      ruta: '/v1/capacitacion',
      por,
      lista: 'personas',
      marcas: { 404: { sinServicio: true } },
    },
    hacer,
  );

export async function loNuevo(
  config: CloudConfig | null,
  hacer?: Hacer,
): Promise<{ lista?: unknown[]; error?: string; sinNube?: true }> {
  const { datos, ...otra } = await preguntar(
    config,
    { ruta: '/v1/lo-nuevo', por: 'No se pudo leer lo nuevo' },
    hacer,
  );
  if (!datos) return otra;
  return { lista: Array.isArray(datos.lo_nuevo) ? datos.lo_nuevo : [] };
}

/** Le quita el acceso a una persona. */
export async function baja(
  config: CloudConfig,
  id: string,
  hacer?: Hacer,
): Promise<{ ok?: true; error?: string }> {
  const r = await conJson(config, '/v1/personas/baja', { id }, hacer);
  return conDatos(r) ? { ok: true } : { error: fallo(r, 'No se pudo quitar su acceso') };
}

/** Le quita el acceso a una compu, por su huella. */
export async function quitarCompu(
  config: CloudConfig,
  huella: string,
  hacer?: Hacer,
): Promise<{ ok?: true; error?: string; [otra: string]: unknown }> {
  const r = await conJson(config, '/v1/compus/quitar', { compu: String(huella) }, hacer);
  if (conDatos(r)) return { ...r.datos, ok: true };
  return { error: fallo(r, 'No se pudo quitar el acceso a esa compu') };
}

/** Lo que lleva una auditoría, en lugar de lo último que se mandó de ella. */
export async function mandarTiempo(
  config: CloudConfig,
  resumen: object,
  alta: Pick<Alta, 'empresa' | 'identidad'>,
  hacer?: Hacer,
): Promise<boolean> {
  const llave = partes(config.licencia)[1];
  const cuerpo = {
    ...resumen,
    empresa: huellaDe(llave, 'empresa', plano(identidad(alta))),
    nombre: cifrarNombre(llave, alta.empresa),
  };
  return conDatos(await conJson(config, '/v1/tiempo', cuerpo, hacer));
}

/** El tiempo ahorrado; con horas, anota cuántas y contesta cómo queda. */
export async function tiempo(
  config: CloudConfig,
  horas?: number | null,
  hacer?: Hacer,
): Promise<Datos> {
  const [ruta, cuerpo, por] =
    horas === undefined
      ? (['/v1/tiempo', undefined, 'No se pudo leer el tiempo'] as const)
      : (['/v1/tiempo/horas', { horas }, 'No se pudieron guardar las horas'] as const);
  const r = await conJson(config, ruta, cuerpo, hacer);
  return conDatos(r) ? r.datos : { error: fallo(r, por) };
}

/** Una configuración o, sin ella, sólo a qué nube se le habla. */
export type ConfigODireccion = CloudConfig | { url: string; licencia?: undefined };

/** Las versiones que hay, o null. Con credencial, la nube sabe si el despacho usa las de prueba. */
export async function version(config: ConfigODireccion, hacer?: Hacer): Promise<Datos | null> {
  const headers = config.licencia ? encabezados(config) : {};
  const r = await pedir(config, '/v1/version', { headers }, hacer);
  return conDatos(r) ? r.datos : null;
}

/**
 * El número que una compu conserva al volver a entrar a su mismo despacho, o null si le toca uno
 * nuevo: así la lista de compus del despacho no la cuenta dos veces.
 */
export async function compuQueSigue(
  antes: { compu?: unknown; licencia?: unknown } | null,
  nueva: { url: string; licencia: string } | null,
  hacer?: Hacer,
): Promise<string | null> {
  const compu = antes?.compu;
  const licencia = antes?.licencia;
  if (typeof compu !== 'string' || !/^[\w-]{8,80}$/.test(compu)) return null;
  if (typeof licencia !== 'string' || !licencia || !nueva?.licencia) return null;
  if (partes(licencia)[1] !== partes(nueva.licencia)[1]) return null;
  return (await leer({ ...nueva, compu }, hacer)).datos ? compu : null;
}
