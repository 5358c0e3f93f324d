// Las tarjetas se hacen otra vez cuando cambian, y con ellas sus partes que se abren. La que la persona
// abrió sigue abierta: se reconoce por su lugar y por lo que dice, sin contar sus números.
import { cortarParrafos } from '../../piezas/renderer/pliegues/pliegues.ts';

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

const todos = () => document.querySelectorAll<HTMLDetailsElement>('#visor details');

export function llavesDePlegados(): Abiertos {
  if (!document.querySelector('#visor details[open]')) return new Map();
  return new Map(conLlave(todos()).filter(([, parte]) => parte.open));
}

export function reabrirPlegados(antes: Abiertos): void {
  const perdidos = [...antes].filter(([, parte]) => !parte.isConnected);
  if (perdidos.length === 0) return;
  const ahora = new Map(conLlave(todos()));
  for (const [llave] of perdidos) {
    const parte = ahora.get(llave);
    if (!parte || parte.open) continue;
    parte.open = true;
    cortarParrafos(parte);
  }
}
