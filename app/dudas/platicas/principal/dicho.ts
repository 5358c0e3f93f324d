// Lo que ya se dijo en una plática: Claude Code guarda la conversación y de ahí se lee. Lo que la
// persona escribe también se guarda aquí, por si él se cierra antes de apuntarlo, y una copia de lo
// platicado, por si él ya no la puede continuar.
import { createReadStream } from 'node:fs';
import { access, readdir, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import {
  borrarRastro,
  carpetaConfig,
  idDeSesion,
} from '../../../asistente/sesiones/principal/proceso/rastro.ts';
import type { Equipo } from '../../../asistente/sesiones/principal/programa/equipo.ts';
import { escribirSiSePuede, leerJsonYa } from '../../../cimientos/nucleo/principal/archivos.ts';
import { type MensajeDeAclaracion, mensajeDe } from '../comun/aclaraciones.ts';

export interface LoDicho {
  /** Claude Code ya tiene esa conversación: se puede continuar. */
  guardada: boolean;
  /** La tenía, y ya no está. */
  perdida: boolean;
  mensajes: MensajeDeAclaracion[];
  /** Cuántos mensajes de la persona trae. */
  tuyos: number;
  /** Lo que la persona escribió y el asistente no leyó antes de cerrarse. */
  sinLeer: string | null;
  /** Lo platicado que la conversación de Claude Code no trae, para sus instrucciones. */
  contexto: string | null;
}

/** La copia propia: lo de conversaciones que no se pudieron continuar, y lo de la actual. */
interface Platicado {
  previos: MensajeDeAclaracion[];
  ultimos: MensajeDeAclaracion[];
}

const TOPE_CONTEXTO = 12_000;
const ENCABEZADO =
  '[Varemo] Ya habías platicado de esto con la persona. Esa conversación no se pudo continuar y ésta es nueva; aquí está lo que se dijo, para que sigas donde iban:';

function enPalabras(mensajes: readonly MensajeDeAclaracion[]): string | null {
  if (mensajes.length === 0) return null;
  const dicho = mensajes.map(
    ({ quien, texto }) => `${quien === 'tuya' ? 'La persona' : 'Tú'}: ${texto}`,
  );
  // Lo último, sin medio emoji al principio.
  const cabe = dicho
    .join('\n\n')
    .slice(-TOPE_CONTEXTO)
    .replace(/^[\udc00-\udfff]/, '');
  return `${ENCABEZADO}\n\n${cabe}`;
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

  const rutaPlaticado = (id: string) => join(carpetaDe(id), 'platicado.json');
  const platicado = (id: string) =>
    (leerJsonYa(rutaPlaticado(id)) as Platicado | null) ?? { previos: [], ultimos: [] };
  const copiar = (id: string, copia: Platicado) =>
    escribirSiSePuede(rutaPlaticado(id), JSON.stringify(copia), { modo: 0o600 });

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
    const { previos, ultimos } = platicado(id);
    const mensajes = ruta ? [] : [...ultimos];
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
      perdida: ruta === null && ultimos.length > 0,
      mensajes: [...previos, ...mensajes],
      contexto: enPalabras(previos),
      tuyos: tuyos.length,
      sinLeer: sinLeer.join('\n\n') || null,
    };
  }

  return {
    carpetaDe,
    leer,
    /** Guarda una copia de lo que lleva. */
    async recordar(id: string): Promise<void> {
      const { previos } = platicado(id);
      const { mensajes } = await leer(id);
      if (mensajes.length > 0) copiar(id, { previos, ultimos: mensajes.slice(previos.length) });
    },
    /** La conversación de Claude Code ya no sirve: empieza otra, que sabe lo que se dijo. */
    async volverAEmpezar(id: string): Promise<LoDicho> {
      const { mensajes, sinLeer } = await leer(id);
      copiar(id, { previos: mensajes, ultimos: [] });
      guardar(id, { antes: 0, textos: sinLeer ? [sinLeer] : [] });
      await borrarRastro(entorno(), id, equipo);
      return leer(id);
    },
    /** Se abre otra vez: la cuenta empieza con lo que se quedó sin leer. */
    empezar: (id: string, { tuyos, sinLeer }: LoDicho) =>
      guardar(id, { antes: tuyos, textos: sinLeer ? [sinLeer] : [] }),
    escribio(id: string, texto: string): void {
      const { antes, textos } = escritos(id);
      guardar(id, { antes, textos: [...textos, texto.trim()] });
    },
    /** Las que nadie ha tocado desde entonces, sean de la auditoría que sean: lo que se dice en una cambia su carpeta. */
    async sinUsoDesde(cuando: number): Promise<string[]> {
      const ids = (await readdir(carpetaDe('')).catch(() => [])).filter(idDeSesion);
      const datos = await Promise.all(ids.map(id => stat(carpetaDe(id)).catch(() => null)));
      return ids.filter((_, i) => Number(datos[i]?.mtimeMs) < cuando);
    },
    /** Borra la conversación con todo lo suyo. */
    async borrar(id: string): Promise<void> {
      await borrarRastro(entorno(), id, equipo);
      await rm(carpetaDe(id), { recursive: true, force: true, maxRetries: 5 });
    },
  };
}
