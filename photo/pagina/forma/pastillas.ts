// Pastillas y títulos: ninguna partida, ninguna apretando a su título, y el color de cada palabra.
import { caja, corto, encima, px, renglonesDe, todos } from '../visto.ts';
import type { Revision } from './revision.ts';

/** Las que nunca se parten, por el lugar donde van. */
const ENTERAS = `.plegable-boton .cuenta, .plegable-boton .cuenta-detalle, .sub-boton .cuenta,
  .parte-resumen .chip, .renglon-titulo > .chip, .renglon-titulo > .pastillas > .chip,
  .barra-derecha .pastilla`;

function renglones(elemento: Element): number {
  const { lineHeight, fontSize, paddingTop, paddingBottom } = getComputedStyle(elemento);
  const alto = caja(elemento).height - px(paddingTop) - px(paddingBottom);
  return Math.round(alto / (px(lineHeight) || 1.35 * px(fontSize)));
}

const alturas = (cajas: DOMRect[]): number => new Set(cajas.map(c => Math.round(c.top))).size;

export function* partidas({ seVe }: Revision): Generator<string> {
  for (const pastilla of todos(ENTERAS)) {
    if (!seVe(pastilla) || !corto(pastilla, 44)) continue;
    const n = renglones(pastilla);
    if (n > 1) yield `una pastilla partida en ${n} renglones: «${corto(pastilla, 44)}»`;
  }
}

export function* apretados({ seVe }: Revision): Generator<string> {
  for (const renglon of todos('.renglon-titulo').filter(seVe)) {
    const titulo = renglon.firstElementChild;
    if (!titulo) continue;
    const suya = caja(titulo);
    const alLado = todos('.chip', renglon)
      .filter(seVe)
      .map(caja)
      .filter(c => c.left >= suya.right - 1 && encima(c, suya).y > 2);
    if (alturas(alLado) > 1) yield `dos pastillas apretando a su título: «${corto(titulo, 44)}»`;
  }
  for (const titulo of todos('.parte-boton h3'))
    if (seVe(titulo) && renglones(titulo) > 1)
      yield `un título apretado por su pastilla: «${corto(titulo, 44)}»`;
}

export function* juntoALosSaltos({ seVe }: Revision): Generator<string> {
  for (const saltos of todos('.plegable.larga .saltos')) {
    const nombre = saltos.parentElement?.querySelector('.plegable-nombre');
    if (!nombre || !seVe(saltos) || caja(saltos).top >= caja(nombre).bottom - 1) continue;
    const cuenta = saltos.parentElement?.querySelector('.cuenta');
    if (renglones(nombre) > 1)
      yield `un título partido por “Arriba” y “Abajo”: «${corto(nombre, 44)}»`;
    else if (
      cuenta &&
      seVe(cuenta) &&
      corto(cuenta, 44) &&
      caja(cuenta).top >= caja(nombre).bottom - 1
    )
      yield `su pastilla, sola debajo de su título, por “Arriba” y “Abajo”: «${corto(nombre, 44)}»`;
  }
}

export function* avisosApretados({ seVe }: Revision): Generator<string> {
  for (const rotulo of todos('.aviso-cabeza .aviso-rotulo')) {
    const grupo = rotulo.parentElement?.querySelector('.aviso-pastillas');
    if (!grupo?.childElementCount || !seVe(rotulo) || renglones(rotulo) <= 1) continue;
    if (caja(grupo).top < caja(rotulo).bottom - 2)
      yield `un aviso con su título apretado por su pastilla: «${corto(rotulo, 44)}»`;
  }
}

export function* estadoDelChat({ seVe }: Revision): Generator<string> {
  const estado = document.getElementById('texto-estado');
  if (!estado || !seVe(estado) || !corto(estado, 44)) return;
  const n = alturas(renglonesDe(estado).filter(c => c.width > 0));
  if (n > 1) yield `el estado del chat, partido en ${n} renglones: «${corto(estado, 44)}»`;
}

const COLORES: [clases: string, color: string][] = [
  ['.warn, .espera, .por_instruir', 'amarillo'],
  ['.rojo, .falta', 'rojo'],
  ['.ok, .listo, .revisado, .firme, .hecho-otra', 'verde'],
  ['.azul, .curso, .elaborando, .por_calificar, .calificando, .prioritario', 'azul'],
];

/** Cada palabra corta de pastilla con su color: la misma palabra, siempre del mismo. */
export function colores({ seVe }: Revision): [string, string][] {
  return todos('.chip')
    .filter(seVe)
    .map((pastilla): [string, string] => {
      const palabra = (pastilla.textContent ?? '')
        .trim()
        .replace(/^\d+\s*/, '')
        .toLowerCase();
      return [palabra, COLORES.find(([clases]) => pastilla.matches(clases))?.[1] ?? 'gris'];
    })
    .filter(([palabra]) => palabra && palabra.length <= 24 && !/\d/.test(palabra));
}
