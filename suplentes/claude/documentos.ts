// Los documentos que tiene a la mano: las copias de las carpetas de la auditoría en que corre.
import { readdirSync } from 'node:fs';
import { basename, extname, join } from 'node:path';
import { inflateSync } from 'node:zlib';
import { AUDITORIA } from './ambiente.ts';
import { raices } from './palabras.ts';

function todos(): string[] {
  const copias = `${AUDITORIA} (espejos)`;
  try {
    return readdirSync(copias, { recursive: true, withFileTypes: true })
      .filter(uno => uno.isFile() && !uno.name.startsWith('.'))
      .map(uno => join(uno.parentPath, uno.name))
      .filter(ruta => !/[\\/]_control[\\/]/.test(ruta.slice(copias.length)));
  } catch {
    return [];
  }
}

/** El documento que un texto nombra: todas las palabras de su nombre, sin contar la fecha, están ahí. */
export function documentoDe(texto: string): string | null {
  const dichas = new Set(raices(texto));
  const cifras = new Set(texto.match(/\d+/g));
  const nombrado = (ruta: string): number => {
    const nombre = basename(ruta, extname(ruta));
    const suyas = raices(nombre);
    const faltan = suyas.filter(raiz => !dichas.has(raiz)).length;
    if (suyas.length === 0 || faltan > suyas.length / 3) return 0;
    return suyas.length - faltan + (nombre.match(/\d+/g) ?? []).filter(n => cifras.has(n)).length;
  };
  const mejor = todos().toSorted((a, b) => nombrado(b) - nombrado(a))[0];
  return mejor && nombrado(mejor) > 1 ? mejor : null;
}

/** El texto de un PDF sencillo, renglón por renglón. De uno escaneado no sale nada. */
export function textoDePdf(archivo: Buffer): string {
  const partes = archivo
    .toString('latin1')
    .matchAll(/<<([^>]*)>>\s*stream\r?\n([\s\S]*?)endstream/g);
  return [...partes]
    .map(([, dice, dentro]) => {
      if (!dice!.includes('FlateDecode')) return dentro!;
      try {
        return inflateSync(Buffer.from(dentro!, 'latin1')).toString('latin1');
      } catch {
        return '';
      }
    })
    .flatMap(dibujo => dibujo.match(/\((?:\\.|[^\\)])*\)\s*Tj/g) ?? [])
    .map(texto => texto.slice(1, texto.lastIndexOf(')')).replace(/\\(.)/g, '$1'))
    .join('\n');
}
