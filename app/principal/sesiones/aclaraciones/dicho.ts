// Lo que ya se dijo en una plática: Claude Code guarda la conversación y de ahí se lee. Lo que la
// persona escribe también se guarda aquí, por si él se cierra antes de apuntarlo.
import { createReadStream } from 'node:fs';
import { access, readdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { type MensajeDeAclaracion, mensajeDe } from '../../../comun/sesiones/aclaraciones.ts';
import { escribirSiSePuede, leerJsonYa } from '../../nucleo/archivos.ts';
import { borrarRastro, carpetaConfig } from '../proceso/rastro.ts';
import type { Equipo } from '../programa/equipo.ts';

export interface LoDicho {
  /** Claude Code ya tiene esa conversación: se puede continuar. */
  guardada: boolean;
  mensajes: MensajeDeAclaracion[];
  /** Cuántos mensajes de la persona trae. */
  tuyos: number;
  /** Lo que la persona escribió y el asistente no leyó antes de cerrarse. */
  sinLeer: string | null;
}

/** Lo que la persona escribió desde que se abrió la plática, cuando ya traía `antes` mensajes suyos. */
interface Escritos {
  antes: number;
  textos: string[];
}

export function crearDicho(equipo: Equipo, entorno: () => NodeJS.ProcessEnv) {
  /** Lo propio de una plática, aparte de lo que guarda Claude Code. */
  const carpetaDe = (id: string) => join(equipo.sistema.datos, 'aclaraciones', id);
  const rutaEscritos = (id: string) => join(carpetaDe(id), 'escritos.json');
  const escritos = (id: string) =>
    (leerJsonYa(rutaEscritos(id)) as Escritos | null) ?? { antes: 0, textos: [] };

  const guardar = (id: string, todos: Escritos) =>
    escribirSiSePuede(rutaEscritos(id), JSON.stringify(todos), { modo: 0o600 });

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
    const tuyos = mensajes.flatMap(m => (m.quien === 'tuya' ? m.texto : []));
    const { antes, textos } = escritos(id);
    // Los lee en su orden, y puede juntar varios en uno.
    let apuntado = tuyos.slice(antes).join('\n\n');
    const sinLeer = textos.filter(texto => {
      const lugar = apuntado.indexOf(texto);
      if (lugar >= 0) apuntado = apuntado.slice(lugar + texto.length);
      return lugar < 0;
    });
    return {
      guardada: ruta !== null,
      mensajes,
      tuyos: tuyos.length,
      sinLeer: sinLeer.join('\n\n') || null,
    };
  }

  return {
    carpetaDe,
    leer,
    /** Se abre otra vez: la cuenta empieza con lo que se quedó sin leer. */
    empezar: (id: string, { tuyos, sinLeer }: LoDicho) =>
      guardar(id, { antes: tuyos, textos: sinLeer ? [sinLeer] : [] }),
    escribio(id: string, texto: string): void {
      const { antes, textos } = escritos(id);
      guardar(id, { antes, textos: [...textos, texto.trim()] });
    },
    /** Borra la conversación con todo lo suyo. */
    async borrar(id: string): Promise<void> {
      await borrarRastro(entorno(), id, equipo);
      await rm(carpetaDe(id), { recursive: true, force: true });
    },
  };
}
