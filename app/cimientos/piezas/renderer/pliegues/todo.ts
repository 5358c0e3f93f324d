// «Abrir todo» y «Cerrar todo» de una sección larga, y el corte de párrafos que los mantiene al día.
import { ponerOculto, ponerTexto } from '../comunes.ts';
import { lugarDe, regresarA } from '../desplazar.ts';
import { nodo } from '../nodo.ts';
import { enPantalla } from '../pantalla.ts';
import { picarTodos } from '../teclado/lugar.ts';
import { cortarEn } from './parrafos.ts';

const CERRADOS_DE_SECCION =
  '.ver-mas-parrafo, .ver-mas, :is(.sub-boton, .fila-cabeza)[aria-expanded="false"]';
const ABIERTOS_DE_SECCION =
  '.ver-menos-parrafo, .ver-menos, :is(.sub-boton, .fila-cabeza)[aria-expanded="true"]';
const MUCHAS_FILAS = 6;

const cuantosSeVen = (cuerpo: HTMLElement, cuales: string) =>
  [...cuerpo.querySelectorAll(cuales)].filter(e => !e.closest('[hidden]')).length;

const picar = (cuerpo: HTMLElement, cuales: string) =>
  picarTodos(cuerpo.querySelectorAll<HTMLElement>(cuales));

/** Mientras se abre o se cierra todo, lo que cada clic mide y repinta espera al final. */
let deUnaVez = false;
function deUnaSolaVez(f: () => void) {
  deUnaVez = true;
  try {
    f();
  } finally {
    deUnaVez = false;
  }
}

/** «Abrir todo» está picando lo que halla. */
export const seAbreTodo = (): boolean => deUnaVez;

/** Corta los párrafos largos de las cajas que se ven; todas juntas se miden una sola vez. */
export function cortarParrafos(...cajas: readonly (HTMLElement | null)[]): void {
  if (deUnaVez) return;
  const seVen = cajas.filter(caja => caja !== null && enPantalla(caja)) as HTMLElement[];
  if (seVen.length === 0) return;
  cortarEn(seVen, alCambiarEn);
  pintarSuAbrirTodo(seVen);
}

function pintarSuAbrirTodo(elementos: readonly HTMLElement[]): void {
  const cuerpos = elementos.map(uno => uno.closest<HTMLElement>('.plegable-cuerpo'));
  for (const cuerpo of new Set(cuerpos)) if (cuerpo) pintarAbrirTodo(cuerpo);
}

/** Algo se abrió o se cerró ahí: «Abrir todo» de su sección se pone al día. */
export function alCambiarEn(elemento: HTMLElement): void {
  pintarSuAbrirTodo([elemento]);
}

const ROTULOS = { abrir: 'Abrir todo', cerrar: 'Cerrar todo' } as const;

function queOfrece(cuerpo: HTMLElement): keyof typeof ROTULOS | null {
  const cerrados = cuantosSeVen(cuerpo, CERRADOS_DE_SECCION);
  if (cerrados === 0) return cuantosSeVen(cuerpo, ABIERTOS_DE_SECCION) >= 2 ? 'cerrar' : null;
  const largo =
    cuerpo.querySelectorAll('.fila-lista').length >= MUCHAS_FILAS ||
    cuerpo.querySelector('.cortado');
  return cerrados >= 2 && largo ? 'abrir' : null;
}

const botonDe = (cuerpo: HTMLElement) => cuerpo.querySelector<HTMLElement>(':scope > .abrir-todo');

export function pintarAbrirTodo(cuerpo: HTMLElement): void {
  if (deUnaVez || !cuerpo.matches('.plegable-cuerpo')) return;
  const ofrece = queOfrece(cuerpo);
  let boton = botonDe(cuerpo);
  if (!ofrece) {
    boton?.remove();
    return;
  }
  if (!boton) {
    const nuevo = nodo('button', 'boton-texto press abrir-todo');
    nuevo.addEventListener('click', () => {
      if (nuevo.classList.contains('cerrar-todo')) cerrarTodoDe(cuerpo, nuevo);
      else abrirTodo([cuerpo]);
    });
    cuerpo.prepend(nuevo);
    boton = nuevo;
  }
  ponerTexto(boton, ROTULOS[ofrece]);
  boton.classList.toggle('cerrar-todo', ofrece === 'cerrar');
}

/** Abre los renglones, las listas, las partes y los textos de unas cajas. */
export function abrirTodo(cajas: readonly HTMLElement[], otraVez = true): void {
  const picarEnTodas = (cuales: string) => {
    for (const caja of cajas) picar(caja, cuales);
  };
  deUnaSolaVez(() => {
    picarEnTodas('.sub-boton[aria-expanded="false"]');
    picarEnTodas('.fila-cabeza[aria-expanded="false"]');
    picarEnTodas('.ver-mas');
  });
  // Lo que acaba de aparecer también trae párrafos largos.
  cortarParrafos(...cajas);
  deUnaSolaVez(() => picarEnTodas('.ver-mas-parrafo'));
  pintarSuAbrirTodo(cajas);
  // Los renglones que salieron vienen cerrados y traen sus propias listas, con su botón cuando ya están en su lugar.
  const quedan = () => cajas.some(caja => cuantosSeVen(caja, CERRADOS_DE_SECCION) > 0);
  if (otraVez) queueMicrotask(() => quedan() && abrirTodo(cajas, false));
}

/** Cierra los textos, las listas, los renglones y las partes de una caja. */
export const cerrarLoDe = (caja: HTMLElement): void =>
  deUnaSolaVez(() => {
    picar(caja, '.ver-menos-parrafo, .ver-menos');
    picar(caja, '.fila-cabeza[aria-expanded="true"]');
    picar(caja, '.sub-boton[aria-expanded="true"]');
  });

export function cerrarTodoDe(cuerpo: HTMLElement, boton: HTMLElement): void {
  const lugar = lugarDe(boton);
  cerrarLoDe(cuerpo);
  cortarParrafos(cuerpo);
  const nuevo = botonDe(cuerpo);
  if (nuevo) regresarA(nuevo, lugar);
}

/** Abre o cierra el cuerpo de un botón; al abrirlo se cortan sus párrafos largos. */
export function desplegar(boton: Element, cuerpo: HTMLElement, abierto: boolean): void {
  boton.ariaExpanded = String(abierto);
  ponerOculto(cuerpo, !abierto);
  if (abierto) cortarParrafos(cuerpo);
  else alCambiarEn(cuerpo);
}
