// Cómo se acomodan las piezas: su símbolo, el aire entre tarjetas, los avisos y los rieles de opciones.
import { rgba } from '../../botones_foto.ts';
import { caja, corto, encima, idDe, renglonesDe, todos } from '../visto.ts';
import type { Revision } from './revision.ts';

export function* sinSimbolo({ seVe }: Revision): Generator<string> {
  const tiene = (elemento: Element | null) => {
    const icono = elemento?.querySelector('svg.icono');
    return Boolean(icono && seVe(icono));
  };
  for (const boton of todos('.plegable-boton, .sub-boton'))
    if (seVe(boton) && !tiene(boton))
      yield `un plegable sin su ícono: «${corto(boton.querySelector('.plegable-nombre') ?? boton, 44)}»`;
  for (const [cuadro, cabeza] of [
    ['.te-espera', '.te-espera-titulo'],
    ['.mientras', '.mientras-cabeza'],
  ] as const)
    for (const elemento of todos(cuadro).filter(seVe)) {
      const suya = elemento.querySelector(cabeza);
      if (!tiene(suya)) yield `sin su símbolo: «${corto(suya ?? elemento, 44)}»`;
    }
  for (const aviso of todos('.aviso-rutina, .aviso-suelto'))
    if (seVe(aviso) && !tiene(aviso))
      yield `un aviso sin su símbolo: «${corto(aviso.querySelector('strong, b, h2, h3') ?? aviso, 44)}»`;
}

const sinFondo = (elemento: Element) =>
  (rgba(getComputedStyle(elemento).backgroundColor)?.a ?? 0) === 0;

export function* porQueNo({ seVe }: Revision): Generator<string> {
  const suelto = (elemento: Element) =>
    `un aviso de por qué no se puede, suelto, sin su caja: «${corto(elemento, 44)}»`;
  for (const aviso of todos('.mensaje-campo.es-error')) {
    if (!seVe(aviso) || !corto(aviso, 44)) continue;
    if (sinFondo(aviso)) {
      yield suelto(aviso);
      continue;
    }
    let previo = aviso.previousElementSibling;
    while (previo && !seVe(previo)) previo = previo.previousElementSibling;
    if (!previo) continue;
    const botones = previo.matches('button')
      ? [previo]
      : todos('button:not([role="radio"])', previo).filter(seVe);
    if (botones.some(b => caja(b).bottom <= caja(aviso).top + 2))
      yield `un aviso de por qué no se puede, debajo de sus botones: «${corto(aviso, 44)}»`;
  }
}

export function* pegadas({ seVe }: Revision): Generator<string> {
  for (const lista of todos('.filas')) {
    const tarjetas = todos(':scope > :is(.fila-lista, .papel)', lista).filter(seVe);
    const pegada = tarjetas.find((tarjeta, i) => {
      const previa = tarjetas[i - 1];
      if (!previa) return false;
      const hueco = caja(tarjeta).top - caja(previa).bottom;
      // Las que van lado a lado no comparten su ancho; una montada sobre la otra, sí.
      return hueco < 6 && (hueco >= -1 || encima(caja(tarjeta), caja(previa)).x > 1);
    });
    if (pegada)
      yield `tarjetas pegadas, sin aire entre ellas: «${corto(pegada, 44)}» (#${idDe(lista)})`;
  }
}

export function* opcionSola({ seVe }: Revision): Generator<string> {
  for (const riel of todos('.segmento').filter(seVe)) {
    const botones = todos(':scope > button', riel).filter(seVe);
    const renglones: number[][] = [];
    for (const alto of botones.map(b => caja(b).top).sort((a, b) => a - b)) {
      const actual = renglones.at(-1);
      if (actual && alto - actual[0]! <= 4) actual.push(alto);
      else renglones.push([alto]);
    }
    if (renglones.length > 1 && renglones.at(-1)!.length === 1 && renglones[0]!.length > 1)
      yield `un riel de opciones con una sola en su último renglón: «${corto(botones.at(-1), 44)}» (#${idDe(riel)})`;
  }
}

/** “Arriba” y “Abajo” no tapan nada del título de su sección. */
export function* saltosEncima({ seVe }: Revision): Generator<string> {
  for (const saltos of todos('.plegable-titulo > .saltos').filter(seVe)) {
    const boton = saltos.parentElement?.querySelector('.plegable-boton');
    const nombre = boton?.querySelector('.plegable-nombre');
    if (!boton || !nombre) continue;
    const partes: [string, DOMRect][] = [
      ...renglonesDe(nombre).map((c): [string, DOMRect] => ['su nombre', c]),
      ...[...boton.children]
        .filter(hijo => hijo !== nombre && !hijo.matches('.flecha') && seVe(hijo))
        .map((hijo): [string, DOMRect] => [
          hijo.matches('.icono') ? 'su ícono' : `su pastilla “${corto(hijo, 44)}”`,
          caja(hijo),
        ]),
    ];
    for (const salto of todos('button', saltos).filter(seVe)) {
      const tapada = partes.find(([, parte]) => {
        const { x, y } = encima(parte, caja(salto));
        return x > 1 && y > 1;
      });
      if (!tapada) continue;
      yield `“${corto(salto, 44)}” tapa lo de su título, ${tapada[0]}: «${corto(nombre, 44)}»`;
      break;
    }
  }
}
