// Las tarjetas y las partes de una hoja se hacen otra vez cuando cambian, y con ellas lo que se abre dentro. Lo
// que la persona abrió sigue abierto: se reconoce por su lugar y por lo que dice, sin contar sus números.
import { cortarParrafos } from './todo.ts';

type Abiertos = ReadonlyMap<string, HTMLDetailsElement>;

const texto = (elemento: Element | null | undefined) => elemento?.textContent?.trim() ?? '';

function llaveDe(parte: HTMLDetailsElement): string {
  const lugar = parte.parentElement?.closest('[id]')?.id ?? '';
  const nombre = parte
    .closest('.fila-lista, .mientras-fila')
    ?.querySelector('.nombre-papel, .chip');
  const partes = [lugar, texto(nombre), texto(parte.querySelector('summary'))];
  return partes.join('|').replace(/\d+/g, '#');
}

function conLlave(partes: Iterable<HTMLDetailsElement>): [string, HTMLDetailsElement][] {
  const veces = new Map<string, number>();
  return [...partes].map(parte => {
    const llave = llaveDe(parte);
    const vez = (veces.get(llave) ?? 0) + 1;
    veces.set(llave, vez);
    return [`${llave}|${vez}`, parte];
  });
}

const todos = (caja: Element) => caja.querySelectorAll('details');

export function llavesDePlegados(caja: Element): Abiertos {
  if (!caja.querySelector('details[open]')) return new Map();
  return new Map(conLlave(todos(caja)).filter(([, parte]) => parte.open));
}

export function reabrirPlegados(caja: Element, antes: Abiertos): void {
  const perdidos = [...antes].filter(([, parte]) => !parte.isConnected);
  if (perdidos.length === 0) return;
  const ahora = new Map(conLlave(todos(caja)));
  for (const [llave] of perdidos) {
    const parte = ahora.get(llave);
    if (!parte || parte.open) continue;
    parte.open = true;
    cortarParrafos(parte);
  }
}
