// Lo que se le pide a la nube sobre la gente del despacho y sus compus.
import { nombreLimpio } from '../../../cimientos/nube/comun/palabras.ts';
import type { CloudConfig, Datos, Papel } from '../../../cimientos/nube/comun/registros.ts';
import { PAPELES } from '../../../cimientos/nube/comun/yo.ts';
import { partes } from '../../../cimientos/nube/principal/config.ts';
import { preguntar } from '../../../cimientos/nube/principal/cuenta.ts';
import type { MandarEscrito } from '../../../cimientos/nube/principal/escrito.ts';
import { muestraDe } from '../../../cimientos/nube/principal/nombres.ts';
import { conJson, fallo } from '../../../cimientos/nube/principal/pedir.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import {
  type ConError,
  type InvitationResult,
  type Lugar,
  papelSinCambiar,
} from '../comun/registros.ts';

type Config = CloudConfig | null;

export const SIN_NUBE =
  'Esta compu no está conectada a la nube de tu despacho: conéctala en “Tu cuenta”.';

interface Cambio {
  ruta: string;
  cuerpo: object;
  /** Qué no se pudo, para la frase de la persona. */
  por: string;
  /** Lo que trae la respuesta cuando sí se hizo; vacío, con que conteste. */
  trae?: string;
  /** Lo que se dice si esa nube todavía no sabe de esto. */
  deAntes?: string;
}

export async function mandar(
  config: Config,
  { ruta, cuerpo, por, trae = 'ok', deAntes }: Cambio,
  enviar: MandarEscrito = conJson,
): Promise<ConError<{ datos: Datos }>> {
  if (!config) return { error: SIN_NUBE };
  const r = await enviar(config, ruta, cuerpo);
  if (r.codigo === 200 && esRegistro(r.datos) && (!trae || r.datos[trae]))
    return { datos: r.datos };
  return { error: r.codigo === 404 && deAntes ? deAntes : fallo(r, por) };
}

const NO_PUEDE = { noPuede: true } as const;

export const compus = (config: Config) =>
  preguntar(config, {
    ruta: '/v1/compus',
    por: 'No se pudieron leer las compus del despacho',
    lista: 'compus',
    marcas: { 403: NO_PUEDE, 404: NO_PUEDE },
  });

/** La llave del despacho va junto al código, y sólo ahí: la nube nunca la recibe. */
export async function invitar(
  config: Config,
  quien: { nombre: string } | { id: string },
): Promise<ConError<InvitationResult>> {
  const [acceso, llave] = config ? partes(config.licencia) : [];
  // Sin llave propia, lo que viajaría en la invitación es el acceso de quien invita.
  if (config && llave === acceso)
    return {
      error: 'A esta compu le falta la llave del despacho: invita desde la compu del titular.',
    };
  const ruta = 'nombre' in quien ? '/v1/personas' : '/v1/personas/invitar';
  const por = 'No se pudo invitar';
  // Con la muestra, quien la pegue sabe si le faltó el final de la llave.
  const cuerpo = { ...quien, ...(llave && { muestra: muestraDe(llave) }) };
  const r = await mandar(config, { ruta, cuerpo, por, trae: 'invitacion' });
  if ('error' in r) return r;
  const { id, vence, invitacion } = r.datos;
  return { id: String(id), vence: String(vence), invitacion: `${invitacion}.${llave}` };
}

export async function cambiarRol(
  config: Config,
  id: string,
  rol: Papel | null,
): Promise<ConError<{ ok: true; rol: Papel | null }>> {
  if (config && rol !== null && !PAPELES.includes(rol))
    return { error: 'El papel es socio, encargado o ninguno.' };
  const por = papelSinCambiar(id);
  const r = await mandar(config, { ruta: '/v1/personas/rol', cuerpo: { id, rol }, por });
  return 'error' in r ? r : { ok: true, rol };
}

export async function cambiarAdministra(
  config: Config,
  id: string,
  administra: boolean,
): Promise<ConError<{ ok: true; administra: boolean }>> {
  const cuerpo = { id, administra };
  const r = await mandar(config, { ruta: '/v1/personas/rol', cuerpo, por: 'No se pudo cambiar' });
  return 'error' in r ? r : { ok: true, administra: r.datos.administra === true };
}

export async function nombrePersona(
  config: Config,
  id: string,
  escrito: unknown,
): Promise<ConError<{ ok: true; nombre: string }>> {
  const nombre = nombreLimpio(escrito);
  if (config && nombre.length < 2) return { error: 'Escribe el nombre de la persona.' };
  const por = 'No se pudo cambiar su nombre';
  const r = await mandar(config, { ruta: '/v1/personas/nombre', cuerpo: { id, nombre }, por });
  return 'error' in r ? r : { ok: true, nombre: String(r.datos.nombre) };
}

/** Sin `id`, el de quien usa esta compu. */
export async function cambiarLugar(
  config: Config,
  { id, lugar, noSe = false }: { id?: string; lugar: Lugar | null; noSe?: boolean },
): Promise<ConError<{ ok: true; lugar: Lugar | null; noSe: boolean }>> {
  const cuerpo = { ...(id && { id }), lugar, ...(noSe && { no_se: true }) };
  const por = 'No se pudo guardar el lugar';
  const r = await mandar(config, { ruta: '/v1/lugar', cuerpo, por });
  return 'error' in r ? r : { ok: true, lugar, noSe };
}
