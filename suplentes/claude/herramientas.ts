// Lo que sus herramientas hacen de verdad en la carpeta de la auditoría.
import { spawnSync } from 'node:child_process';
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join, resolve } from 'node:path';
import { correrComando } from './caja.ts';

type Datos = Record<string, unknown>;

const PREGUNTAS = join('_control', 'preguntas.json');

/** Deja las tarjetas donde la aplicación las lee y contesta sus números. */
function dejarTarjetas(nuevas: Datos[]): string {
  let preguntas: Datos[] = [];
  try {
    preguntas = JSON.parse(readFileSync(PREGUNTAS, 'utf8')).preguntas;
  } catch {
    // Es la primera.
  }
  const mayor = Math.max(0, ...preguntas.map(p => Number(String(p.id).slice(1)) || 0));
  const ids = nuevas.map((nueva, i) => {
    const id = `Q${mayor + i + 1}`;
    preguntas.push({ id, t: new Date().toISOString(), estado: 'abierta', ...nueva });
    return id;
  });
  mkdirSync('_control', { recursive: true });
  writeFileSync(PREGUNTAS, JSON.stringify({ preguntas }, null, 1));
  return `Listo: ${ids.join(', ')}. La persona ya las ve en su chat.`;
}

const HACEN: Record<string, (datos: Datos) => string> = {
  Read: ({ file_path }) => readFileSync(resolve(String(file_path)), 'utf8').slice(0, 50_000),
  Glob: ({ path = '.' }) => readdirSync(resolve(String(path))).join('\n'),
  Grep: ({ pattern, path = '.' }) =>
    spawnSync('grep', ['-rn', '-e', String(pattern), '--', String(path)], { encoding: 'utf8' })
      .stdout,
  Bash: ({ command }) => correrComando(String(command)),
  Write: ({ file_path, content }) => {
    const ruta = resolve(String(file_path));
    mkdirSync(dirname(ruta), { recursive: true });
    writeFileSync(ruta, String(content));
    return 'Guardado.';
  },
  preguntar: ({ preguntas }) => dejarTarjetas(preguntas as Datos[]),
  proponer_ficha: datos => dejarTarjetas([{ tipo: 'ficha', ...datos }]),
};

/** Falla con una frase si no se pudo. */
export const hacer = (nombre: string, datos: Datos): string =>
  HACEN[nombre.split('__').at(-1) ?? '']?.(datos) ?? 'Hecho.';
