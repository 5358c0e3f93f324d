// Qué textos de la pantalla son de la aplicación: los que ella trae escritos. Lo demás podría ser de un
// cliente, y nunca sale.
import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { BotonFijo, BotonVisto } from '../comun/registros.ts';

const LARGO = 80;
/** Lo que encierra a un texto completo, en un guion o en el esqueleto. */
const ORILLAS = ["''", '""', '``', '><'];

function trae(fuente: string, texto: string): boolean {
  let lugar = fuente.indexOf(texto);
  while (lugar > 0) {
    if (ORILLAS.includes(`${fuente[lugar - 1]}${fuente[lugar + texto.length]}`)) return true;
    lugar = fuente.indexOf(texto, lugar + 1);
  }
  return false;
}

/** Ese texto, si la página lo trae escrito tal cual; null si no. */
export function fijoEn(texto: string, fuentes: readonly string[]): string | null {
  const junto = texto.replace(/\s+/g, ' ').trim();
  if (!junto || junto.length > LARGO) return null;
  return fuentes.some(fuente => trae(fuente, junto)) ? junto : null;
}

const idFijo = (id: string, fuentes: readonly string[]): string | null =>
  /^[\w-]{1,60}$/.test(id) && fuentes.some(fuente => fuente.includes(`id="${id}"`)) ? id : null;

export const botonFijo = (boton: BotonVisto, fuentes: readonly string[]): BotonFijo => ({
  nombre: fijoEn(boton.texto, fuentes) ?? fijoEn(boton.aria, fuentes),
  id: idFijo(boton.id, fuentes),
  dentro: boton.dentro.find(id => idFijo(id, fuentes)) ?? null,
});

/** Un texto del esqueleto puede ir en su propio renglón, con sangría. */
const sinSangria = (html: string) => html.replace(/\s+/g, ' ').replace(/(?<=>) | (?=<)/g, '');

/** En un guion ya armado, «mandó» es `mand\xF3`. */
const conAcentos = (guion: string) =>
  guion.replace(/\\(?:x([\da-f]{2})|u([\da-f]{4}))/gi, (_, una?: string, otra?: string) =>
    String.fromCharCode(Number.parseInt(una ?? otra ?? '', 16)),
  );

/** Los guiones y el esqueleto de la página, que no cambian mientras la aplicación está abierta. */
export function crearFuentes(pagina: string): () => Promise<readonly string[]> {
  let leidas: Promise<readonly string[]> | null = null;
  const leer = async () => {
    const nombres = (await readdir(pagina)).filter(nombre => /\.(?:js|html)$/.test(nombre));
    return Promise.all(
      nombres.map(async nombre => {
        const fuente = await readFile(join(pagina, nombre), 'utf8');
        return nombre.endsWith('.html') ? sinSangria(fuente) : conAcentos(fuente);
      }),
    );
  };
  return () => {
    leidas ??= leer().catch(() => []);
    return leidas;
  };
}
