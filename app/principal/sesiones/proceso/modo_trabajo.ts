// Lo que el plugin dice de cómo trabaja el asistente, y los candados de lo que no puede leer.
import { realpathSync } from 'node:fs';
import { isAbsolute, join, resolve } from 'node:path';
import { esRegistro, textos } from '../../../comun/nucleo/formas.ts';
import { leerJsonYa } from '../../nucleo/archivos.ts';
import type { Equipo } from '../programa/equipo.ts';

export interface ModoTrabajo {
  argumentos: string[];
  herramientas: string[];
  modelo: string;
  esfuerzo: string;
  ajustes: Record<string, unknown>;
  /** Todo lo que la sesión no puede leer. */
  vedado: string[];
}

const registro = (valor: unknown) => (esRegistro(valor) ? valor : {});

const leer = (plugin: string) => leerJsonYa(join(plugin, 'modo_trabajo.json'));

/** El idioma en que contestan las conversaciones, si el plugin lo dice. */
export function idioma(plugin: string): unknown {
  return registro(registro(leer(plugin)).ajustes).language;
}

/** La regla que prohíbe leer una carpeta, o lo que diga un patrón. */
export function reglaRead(entrada: string): string {
  // Con una sola diagonal contaría desde donde están los ajustes.
  const desdeLaRaiz = entrada.startsWith('/') ? `/${entrada}` : entrada;
  if (entrada.includes('*')) return `Read(${desdeLaRaiz})`;
  // En una regla, «[2024]» es una sola letra: sin esto, una carpeta que se llame así quedaría abierta.
  return `Read(${desdeLaRaiz.replace(/\/+$/, '').replaceAll('[', '\\[')}/**)`;
}

/**
 * La lista con el lugar de verdad de cada carpeta: si se llega a ella por una liga, la regla también
 * tiene que valer para donde la liga lleva.
 */
export function conSuLugar(vedado: readonly string[], { linux, sistema }: Equipo): string[] {
  const todas = new Set(vedado);
  // Dentro de Linux en Windows las rutas son de allá: desde aquí no se pueden seguir.
  if (linux.activo()) return [...todas];
  for (const entrada of vedado) {
    const ruta = entrada.replace(/^~(?=\/)/, () => sistema.casa);
    if (!isAbsolute(ruta) || ruta.includes('*')) continue;
    try {
      const lugar = realpathSync.native(ruta);
      if (lugar !== resolve(ruta)) todas.add(lugar);
    } catch {
      // Todavía no existe: no lleva a ningún otro lugar.
    }
  }
  return [...todas];
}

/** En Windows los comandos de la sesión sólo ven de la compu lo que está en esta lista. */
export const lecturaDeTrabajo = (carpeta: string, entorno: NodeJS.ProcessEnv): string[] =>
  [
    carpeta,
    `${resolve(carpeta)} (espejos)`,
    entorno.VAREMO_NORMAS,
    entorno.VAREMO_PLANTILLAS,
  ].filter((ruta): ruta is string => Boolean(ruta));

interface Donde {
  plugin: string;
  carpeta: string;
  vedado: readonly string[];
  entorno: NodeJS.ProcessEnv;
}

export function modoTrabajo(
  { plugin, carpeta, vedado, entorno }: Donde,
  equipo: Equipo,
): ModoTrabajo {
  const { linux } = equipo;
  const archivo = leer(plugin);
  if (!esRegistro(archivo)) throw new Error('No se pudo leer cómo trabaja el asistente.');
  const enLinux = linux.activo();
  const suPlugin = enLinux ? linux.aLinux(plugin) : plugin;
  const lista = [...textos(archivo.vedado), ...vedado]
    .map(entrada => (enLinux ? linux.deWindows(entrada) : entrada))
    .map(entrada => entrada.replace('{PLUGIN}', () => suPlugin));
  const todo = conSuLugar(lista, equipo);

  const ajustes = registro(archivo.ajustes);
  const sandbox = registro(ajustes.sandbox);
  const filesystem: Record<string, unknown> = { ...registro(sandbox.filesystem), denyRead: todo };
  if (enLinux) {
    // Windows no distingue mayúsculas y el candado sí: se cierra todo el disco y se abre lo justo.
    filesystem.denyRead = [...todo, '/mnt'];
    filesystem.allowRead = [
      suPlugin,
      ...lecturaDeTrabajo(carpeta, entorno).map(ruta => linux.aLinux(ruta)),
    ];
  }
  return {
    argumentos: textos(archivo.argumentos),
    herramientas: textos(archivo.herramientas),
    modelo: String(archivo.modelo ?? ''),
    esfuerzo: String(archivo.esfuerzo ?? ''),
    vedado: todo,
    ajustes: {
      ...ajustes,
      sandbox: { ...sandbox, filesystem },
      permissions: { ...registro(ajustes.permissions), deny: todo.map(reglaRead) },
    },
  };
}
