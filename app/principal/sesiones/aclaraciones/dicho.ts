// Lo que ya se dijo en una plática: Claude Code guarda la conversación y de ahí se lee. Mientras él no
// haya apuntado lo último que escribió la persona, se guarda aquí.
import { createReadStream, rmSync } from 'node:fs';
import { access, readdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { type MensajeDeAclaracion, mensajeDe } from '../../../comun/sesiones/aclaraciones.ts';
import { escribirEnteroYa, leerJson } from '../../nucleo/archivos.ts';
import { borrarRastro, carpetaConfig } from '../proceso/rastro.ts';
import type { Equipo } from '../programa/equipo.ts';

export interface PiezasDeDicho {
  equipo: Equipo;
  /** La carpeta de datos de la aplicación. */
  datos: string;
  entorno(): NodeJS.ProcessEnv;
}

export interface LoDicho {
  /** Claude Code ya tiene esa conversación: se puede continuar. */
  guardada: boolean;
  mensajes: MensajeDeAclaracion[];
  /** Lo último que la persona escribió, si el asistente se cerró antes de leerlo. */
  sinLeer: string | null;
}

export function crearDicho({ equipo, datos, entorno }: PiezasDeDicho) {
  /** Lo propio de una plática, aparte de lo que guarda Claude Code. */
  const carpetaDe = (id: string) => join(datos, 'aclaraciones', id);
  const porLeer = (id: string) => join(carpetaDe(id), 'por_leer.json');

  /** El archivo donde Claude Code guarda esa conversación, o null si todavía no hay nada. */
  async function transcript(id: string): Promise<string | null> {
    const proyectos = join(carpetaConfig(entorno(), equipo), 'projects');
    for (const proyecto of await readdir(proyectos).catch(() => [])) {
      const ruta = join(proyectos, proyecto, `${id}.jsonl`);
      const esta = await access(ruta).then(
        () => true,
        () => false,
      );
      if (esta) return ruta;
    }
    return null;
  }

  async function leer(id: string): Promise<LoDicho> {
    const ruta = await transcript(id);
    const mensajes: MensajeDeAclaracion[] = [];
    if (ruta)
      for await (const renglon of createInterface({ input: createReadStream(ruta) })) {
        const mensaje = mensajeDe(renglon);
        if (mensaje) mensajes.push(mensaje);
      }
    const ultimo = mensajes.findLast(m => m.quien === 'tuya')?.texto;
    const escrito = await leerJson(porLeer(id));
    const sinLeer = typeof escrito === 'string' && escrito !== ultimo ? escrito : null;
    return { guardada: ruta !== null, mensajes, sinLeer };
  }

  return {
    carpetaDe,
    leer,
    /** La persona escribió esto y Claude Code todavía no lo apunta. */
    escribio(id: string, texto: string): void {
      try {
        escribirEnteroYa(porLeer(id), JSON.stringify(texto.trim()), { modo: 0o600 });
      } catch {
        // Sin espacio para guardarlo, de todos modos se manda.
      }
    },
    apuntado: (id: string) => rmSync(porLeer(id), { force: true }),
    /** Borra la conversación con todo lo suyo. */
    async borrar(id: string): Promise<void> {
      await borrarRastro(entorno(), id, equipo);
      await rm(carpetaDe(id), { recursive: true, force: true });
    },
  };
}

export type Dicho = ReturnType<typeof crearDicho>;
