// Las secciones y sus partes empiezan cerradas. Lo que la persona abre sigue abierto mientras vea la
// misma auditoría; al cambiar de auditoría, todo vuelve a cerrarse.
import { almacen } from '../almacen.ts';
import { ponerOculto } from '../comunes.ts';
import { cerrarDesdeAbajo, trasPlegar } from '../largas/pegados.ts';
import { $ } from '../nodo.ts';
import { cerrarPreguntas } from '../pregunta/vivas.ts';
import { vecinos } from '../vecinos.ts';
import { abiertasAqui } from './abiertas.ts';
import { cerrarLoDe, cortarParrafos, desplegar } from './todo.ts';

const TRAS_EL_ULTIMO_ANCHO = 250;
/** Donde antes se guardaba qué secciones estaban abiertas. */
const YA_NO_SE_GUARDA = 'varemo-secciones';

const estaAbierto = (boton: Element | null) => boton?.ariaExpanded === 'true';

/** El botón de una sección o de una parte, y el cuerpo que nombra. */
function partesDe(caja: HTMLElement, clase: string) {
  const boton = caja.querySelector<HTMLElement>(clase);
  const cuerpo = document.getElementById(boton?.getAttribute('aria-controls') ?? '');
  return boton && cuerpo ? { boton, cuerpo } : null;
}

const antesDeAbrir = new WeakMap<HTMLElement, () => void>();

/** Lo que se pinta justo antes de que esa sección se abra. */
export const alAbrirSeccion = (seccion: HTMLElement, pintar: () => void): void =>
  void antesDeAbrir.set(seccion, pintar);

export const seccionAbierta = (seccion: HTMLElement): boolean =>
  estaAbierto(seccion.querySelector('.plegable-boton'));

export function plegar(seccion: HTMLElement, abierta: boolean): void {
  if (abierta && !seccionAbierta(seccion)) antesDeAbrir.get(seccion)?.();
  const partes = partesDe(seccion, '.plegable-boton');
  if (!partes) return;
  desplegar(partes.boton, partes.cuerpo, abierta);
  trasPlegar(seccion, abierta);
}

export function plegarApartado(apartado: HTMLElement, abierto: boolean): void {
  const partes = partesDe(apartado, '.sub-boton');
  if (partes) desplegar(partes.boton, partes.cuerpo, abierto);
}

/** Vuelve a cortar los párrafos de lo que está abierto en el panel. */
export function cortarAbiertas(): void {
  for (const boton of document.querySelectorAll('#visor .plegable-boton[aria-expanded="true"]'))
    cortarParrafos(document.getElementById(boton.getAttribute('aria-controls') ?? ''));
}

const todas = (clase: string) => document.querySelectorAll<HTMLElement>(clase);

/** El panel va a enseñar otra auditoría: nada de lo abierto en la anterior sigue abierto. */
export function cerrarTodo(): void {
  // Lo que se preguntaba era de la otra: aquí haría otra cosa.
  cerrarPreguntas();
  cerrarLoDe(document.body);
  abiertasAqui.clear();
  vecinos.olvidarAuditoria?.();
  const notaDeLaGuia = $('#aviso-guia-nota');
  if (notaDeLaGuia) ponerOculto(notaDeLaGuia, true);
  for (const seccion of todas('.plegable')) plegar(seccion, false);
  for (const aviso of todas('.aviso-cabeza[aria-expanded="true"]:not([data-se-queda])'))
    aviso.click();
  for (const bloque of todas(':is(#visor, #lateral) details[open]')) bloque.removeAttribute('open');
  const papeles = $('#papeles');
  if (papeles) ponerOculto(papeles, true);
}

function montarSeccion(seccion: HTMLElement) {
  const boton = seccion.querySelector<HTMLElement>('.plegable-boton');
  boton?.addEventListener('click', () => {
    if (estaAbierto(boton)) cerrarDesdeAbajo(seccion, () => plegar(seccion, false));
    else plegar(seccion, true);
  });
  // Todo el renglón del título responde, no sólo su botón.
  seccion.querySelector('.plegable-titulo')?.addEventListener('click', clic => {
    if (!(clic.target as Element).closest('button, .saltos')) boton?.click();
  });
  plegar(seccion, false);
}

function montarApartado(apartado: HTMLElement) {
  const boton = apartado.querySelector('.sub-boton');
  boton?.addEventListener('click', () => plegarApartado(apartado, !estaAbierto(boton)));
  plegarApartado(apartado, false);
}

const cortes: (() => void)[] = [];

/** Con la letra de otro tamaño también caben otros renglones, y el ancho es el mismo. */
export const volverACortar = (): void => {
  for (const cortar of cortes) cortar();
};

/**
 * Con otro ancho caben otros renglones: se vuelven a cortar cuando deja de moverse. Lo que se pintó mientras no se veía
 * todavía no se ha medido, y se corta en cuanto se ve.
 */
export function alCambiarAncho(caja: HTMLElement, cortar: () => void): void {
  cortes.push(cortar);
  // Lo dice el primer aviso: preguntarlo aquí obligaría a acomodar la página antes de tiempo.
  let ancho: number | undefined;
  let reloj: ReturnType<typeof setTimeout> | undefined;
  new ResizeObserver(() => {
    const antes = ancho;
    ancho = caja.clientWidth;
    if (antes === undefined || ancho === antes) return;
    clearTimeout(reloj);
    if (antes === 0) cortar();
    else if (ancho > 0) reloj = setTimeout(cortar, TRAS_EL_ULTIMO_ANCHO);
  }).observe(caja);
}

export function montarPliegues(): void {
  almacen.removeItem(YA_NO_SE_GUARDA);
  todas('.plegable').forEach(montarSeccion);
  todas('.sub-plegable').forEach(montarApartado);
  const visor = $('#visor');
  if (!visor) return;
  visor.addEventListener(
    'toggle',
    ({ target }) => {
      if (target instanceof HTMLDetailsElement && target.open) cortarParrafos(target);
    },
    true,
  );
  alCambiarAncho(visor, () => {
    cortarAbiertas();
    cortarParrafos($('#mientras-filas'));
  });
}
