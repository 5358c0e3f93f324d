// Las partes de una hoja de configuración: cada una se abre aparte, y cerrada ya dice lo que hay que
// saber junto a su título.
//
//   const parte = parteHoja('Tu celular', 'celular', nota, boton);
//   resumenDeParte(parte, [{ texto: 'Conectado', tono: 'ok' }]);

import type { Pill } from '../../comun/pastilla.ts';
import { iconoEn, ponerOculto } from '../comunes.ts';
import { lugarDe, regresarA } from '../desplazar.ts';
import { adorno, con, nodo, type Quiza } from '../nodo.ts';
import { llavesDePlegados, reabrirPlegados } from '../pliegues/plegados.ts';
import { pastillas } from '../senales/pastillas.ts';
import { llevarA } from '../teclado/llevar.ts';

export type Parte = HTMLElement & {
  parteBoton: HTMLButtonElement;
  parteCuerpo: HTMLElement;
  parteResumen: HTMLElement;
};

let partes = 0;

export function plegarParte(parte: Parte, abierta: boolean): void {
  parte.parteBoton.ariaExpanded = String(abierta);
  ponerOculto(parte.parteCuerpo, !abierta);
}

/** Cambia lo que tiene dentro; sigue abierta o cerrada como estaba, y lo que se abrió dentro también. */
export function ponerParte(parte: Parte, ...contenido: readonly Quiza<Node>[]): void {
  const cuerpo = parte.parteCuerpo;
  const abiertos = llavesDePlegados(cuerpo);
  cuerpo.replaceChildren();
  con(cuerpo, ...contenido);
  reabrirPlegados(cuerpo, abiertos);
}

export function parteHoja(
  titulo: string,
  icono: string,
  ...contenido: readonly Quiza<Node>[]
): Parte {
  const boton = nodo('button', 'parte-boton press');
  const resumen = nodo('span', 'parte-resumen');
  const nombre = nodo('h3', 'plegable-nombre', titulo);
  boton.append(con(nodo('span', 'parte-rotulo'), nombre, resumen), adorno('flecha'));
  const cuerpo = nodo('div', 'parte-cuerpo');
  cuerpo.id = `parte-${++partes}`;
  boton.setAttribute('aria-controls', cuerpo.id);

  const seccion = nodo('section', 'leyes-bloque sub-plegable parte-hoja');
  const parte = Object.assign(
    con(
      seccion,
      con(nodo('div', 'parte-titulo'), adorno('parte-fondo'), iconoEn(boton, icono)),
      cuerpo,
    ),
    {
      parteBoton: boton,
      parteCuerpo: cuerpo,
      parteResumen: resumen,
    },
  );
  plegarParte(parte, false);
  boton.addEventListener('click', () => {
    // El título se queda a la vista mientras se lee lo de abajo: al cerrarla, sigue donde se picó.
    const lugar = lugarDe(boton);
    plegarParte(parte, boton.ariaExpanded !== 'true');
    if (lugar) regresarA(boton, lugar);
  });
  ponerParte(parte, ...contenido);
  return parte;
}

const escrito = new WeakMap<Parte, string>();

/** Las pastillas que se ven junto al título. */
export function resumenDeParte(parte: Parte, lista: readonly Pill[]): void {
  const conTexto = lista.filter(({ texto }) => texto !== '');
  const firma = JSON.stringify(conTexto);
  if (escrito.get(parte) === firma) return;
  escrito.set(parte, firma);
  parte.parteResumen.replaceChildren(...(conTexto.length ? [pastillas(conTexto)] : []));
}

/** Un bloque sencillo, con su título. */
export const bloqueCuenta = (titulo: string, ...contenido: readonly Quiza<Node>[]): HTMLElement =>
  con(nodo('section', 'leyes-bloque'), nodo('h3', '', titulo), ...contenido);

/** Abre la parte donde está un elemento y lo trae a la vista. */
export function abrirSuParte(
  elemento: HTMLElement | null | undefined,
  como: ScrollIntoViewOptions = { block: 'start' },
): boolean {
  if (!elemento) return false;
  const parte = elemento.closest<Parte>('.parte-hoja');
  if (parte) plegarParte(parte, true);
  llevarA(elemento, como);
  return true;
}

/** El bloque de una hoja con exactamente ese título, o null. */
export function parteDe(hoja: string, titulo: string): HTMLElement | null {
  const bloques = document.querySelectorAll<HTMLElement>(`#${hoja}-cuerpo .leyes-bloque`);
  return [...bloques].find(b => b.querySelector('h3')?.textContent === titulo) ?? null;
}
