// Lo que el plugin dice de cómo trabaja el asistente, y los candados de lo que no puede leer.
import { join, resolve } from 'node:path';
import { esRegistro, textos } from '../../../../cimientos/nucleo/comun/formas.ts';
import { leerJsonYa } from '../../../../cimientos/nucleo/principal/archivos.ts';
import { archivoAlDia } from '../../../../cimientos/nucleo/principal/herencia.ts';
import { comparar } from '../../../../cimientos/texto/comun/numeros.ts';
import type { Equipo } from '../programa/equipo.ts';
import { sinSusServidores } from '../vedado/ajenos.ts';
import { COMANDOS, deClaude, discos } from '../vedado/caja.ts';
import { conSuLugar } from '../vedado/lugares.ts';
import type { AlDia } from '../vedado/registro.ts';
import { carpetaConfig } from './rastro.ts';
import type { Borradores } from './temporal.ts';

export interface ModoTrabajo {
  argumentos: string[];
  herramientas: string[];
  modelo: string;
  esfuerzo: string;
  ajustes: Record<string, unknown>;
  /** Lo que la cuida en su entorno. */
  entorno: NodeJS.ProcessEnv;
}

const registro = (valor: unknown) => (esRegistro(valor) ? valor : {});

const leer = (plugin: string) => leerJsonYa(join(plugin, 'modo_trabajo.json'));

/** Lo que vale en toda sesión, trabaje o sólo lea: su idioma, y que de la cuenta de la persona no entre nada. */
export function ajustesDeSiempre(plugin: string): Record<string, unknown> {
  const { sandbox: _, ...ajustes } = registro(registro(leer(plugin)).ajustes);
  return ajustes;
}

/**
 * Las que usa sin pedir permiso y aquí no van: preguntan o planean donde nadie contesta, o mandan algo fuera de
 * esta compu.
 */
export const negadasSiempre = (ajustes: Record<string, unknown>): string[] =>
  textos(registro(ajustes.permissions).deny);

/** Lo que Claude Code toma de su entorno, igual en todas. */
export function entornoDeSiempre(plugin: string, version: string | null): NodeJS.ProcessEnv {
  const { desde, entorno } = registro(leer(plugin));
  // Antes de esa versión reintentaba sin tope: un papel esperaría horas sin decirlo.
  const entiende = ([cual]: [string, unknown]) =>
    comparar(version, String(registro(desde)[cual] ?? '')) !== -1;
  return Object.fromEntries(
    Object.entries(registro(entorno)).filter(entiende),
  ) as NodeJS.ProcessEnv;
}

/** Sin las opciones que esa versión todavía no conoce: con una sola, no abre. */
export function loQueEntiende(
  args: readonly string[],
  version: string | null,
  plugin: string,
): string[] {
  const desde = registro(registro(leer(plugin)).desde);
  let sobra = false;
  return args.filter(arg => {
    if (arg.startsWith('--')) sobra = comparar(version, String(desde[arg] ?? '')) === -1;
    return !sobra;
  });
}

/** La regla que prohíbe leer una carpeta, o lo que diga un patrón. */
export function reglaRead(entrada: string): string {
  // Con una sola diagonal contaría desde donde están los ajustes.
  const desdeLaRaiz = entrada.startsWith('/') ? `/${entrada}` : entrada;
  if (entrada.includes('*')) return `Read(${desdeLaRaiz})`;
  // En una regla, «[2024]» es una sola letra: sin esto, una carpeta que se llame así quedaría abierta.
  return `Read(${desdeLaRaiz.replace(/\/+$/, '').replaceAll('[', '\\[')}/**)`;
}

export const espejosDe = (carpeta: string): string => `${resolve(carpeta)} (espejos)`;

/** De lo que está cerrado, lo que la sesión sí lee: lo suyo y lo que la aplicación trae para trabajarlo. */
export const lecturaDeTrabajo = (carpeta: string, entorno: NodeJS.ProcessEnv): string[] =>
  [carpeta, espejosDe(carpeta), entorno.VAREMO_NORMAS, entorno.VAREMO_PLANTILLAS].filter(
    (ruta): ruta is string => Boolean(ruta),
  );

interface Donde {
  plugin: string;
  carpeta: string;
  vedado: readonly string[];
  entorno: NodeJS.ProcessEnv;
  /** Hay dónde encerrar sus comandos; si no, no corre ninguno. */
  caja: boolean;
  /** Las carpetas de todas las auditorías. */
  lista: AlDia;
  borradores?: Borradores | null | undefined;
}

/** Lo que los ganchos y las herramientas del plugin necesitan saber para cuidar a una sesión. */
export const entornoQueCuida = (
  carpeta: string,
  vedado: readonly string[],
  caja: readonly string[],
  { sistema }: Equipo,
) => ({
  VAREMO_TRABAJO: carpeta,
  VAREMO_VEDADO: JSON.stringify(vedado),
  VAREMO_VEDADO_AL_DIA: archivoAlDia(sistema.datos),
  VAREMO_CAJA: JSON.stringify(caja),
});

/** Lo que los comandos no ven. Lo que ya quedó adentro de otra carpeta cerrada no se repite. */
function cerrado(vedado: readonly string[], lista: AlDia, configuracion: string, equipo: Equipo) {
  const casas = discos(equipo);
  const sueltas = [configuracion, ...lista.aplicacion, ...lista.tapan].filter(
    ruta => !casas.some(casa => ruta.startsWith(`${casa}/`)),
  );
  return [...new Set([...vedado, ...casas, ...sueltas])];
}

/** Para la caja, «[2024]» es una sola letra: una carpeta que se llame así quedaría abierta, o vacía. */
const tal = (carpetas: readonly string[]) => carpetas.map(una => una.replaceAll('[', '[[]'));

export async function modoTrabajo(donde: Donde, equipo: Equipo): Promise<ModoTrabajo> {
  const { plugin, carpeta, vedado, entorno, caja, lista, borradores } = donde;
  const { linux } = equipo;
  const archivo = leer(plugin);
  if (!esRegistro(archivo)) throw new Error('No se pudo leer cómo trabaja el asistente.');
  const enLinux = linux.activo();
  const comoLaSesion = (ruta: string) => (enLinux ? linux.aLinux(ruta) : ruta);
  const suPlugin = comoLaSesion(plugin);
  const todo = await conSuLugar(
    [...textos(archivo.vedado), ...vedado]
      .map(entrada => (enLinux ? linux.deWindows(entrada) : entrada))
      .map(entrada => entrada.replace('{PLUGIN}', () => suPlugin)),
    equipo,
  );

  const ajustes = registro(archivo.ajustes);
  const sandbox = registro(ajustes.sandbox);
  const configuracion = comoLaSesion(carpetaConfig(entorno, equipo));
  const sinVer = caja ? cerrado(todo, lista, configuracion, equipo) : [];
  const suyo = [
    ...lecturaDeTrabajo(carpeta, entorno),
    ...(borradores ? Object.values(borradores) : []),
  ];
  // Escriben donde empieza la sesión, en sus borradores, y en lo pasajero de Claude Code: nada más. Cerrar algo de la
  // auditoría dejaría en ella archivos vacíos mientras corre cada comando.
  const filesystem = {
    ...registro(sandbox.filesystem),
    denyRead: tal(sinVer),
    allowRead: tal([
      suPlugin,
      ...deClaude(equipo, entorno),
      ...(await conSuLugar(suyo.map(comoLaSesion), equipo)),
    ]),
  };
  return {
    argumentos: textos(archivo.argumentos),
    herramientas: textos(archivo.herramientas),
    modelo: String(archivo.modelo ?? ''),
    esfuerzo: String(archivo.esfuerzo ?? ''),
    entorno: entornoQueCuida(carpeta, todo, sinVer, equipo),
    ajustes: {
      ...ajustes,
      ...sinSusServidores(equipo, entorno),
      sandbox: caja ? { ...sandbox, filesystem } : { enabled: false },
      permissions: {
        ...registro(ajustes.permissions),
        deny: [...negadasSiempre(ajustes), ...(caja ? [] : COMANDOS), ...todo.map(reglaRead)],
      },
    },
  };
}
