// Una lista larga enseña sus primeros renglones y guarda los demás tras «Ver N más».
import { ponerOculto } from '../comunes.ts';
import { type LugarEnPantalla, lugarDe, regresarA } from '../desplazar.ts';
import { nodo } from '../nodo.ts';
import { abiertasAqui } from './abiertas.ts';
import { alCambiarEn, cortarParrafos } from './todo.ts';

const LOS_PRIMEROS = 5;

/** Dónde estaba cada «Ver N más» cuando la persona lo picó. */
const lugaresVerMas = new Map<string, LugarEnPantalla | null>();

export function verMas(caja: HTMLElement, clave: string, cuantos = LOS_PRIMEROS): void {
  const filas = [...caja.children] as HTMLElement[];
  const id = `ver-mas-${clave}`;
  const junto = caja.nextElementSibling;
  const anterior = junto?.id === id ? (junto as HTMLElement) : document.getElementById(id);
  const sobran = filas.length - cuantos;
  const abierta = sobran <= 0 || abiertasAqui.has(clave);
  for (const [i, fila] of filas.entries()) ponerOculto(fila, !abierta && i >= cuantos);
  if (sobran <= 0) {
    anterior?.remove();
    return;
  }

  const boton = anterior ?? nodo('button');
  boton.id = id;
  boton.className = `boton-texto press ${abierta ? 'ver-menos' : 'ver-mas'}`;
  boton.textContent = abierta ? 'Ver menos' : `Ver ${sobran} más`;
  boton.onclick = clic => {
    if (abiertasAqui.delete(clave)) {
      verMas(caja, clave, cuantos);
      alCambiarEn(caja);
      if (clic.isTrusted) regresarA(boton, lugaresVerMas.get(clave));
      lugaresVerMas.delete(clave);
      return;
    }
    // «Abrir todo» también pica aquí: entonces no hay un lugar al que regresar.
    lugaresVerMas.set(clave, clic.isTrusted ? lugarDe(boton) : null);
    abiertasAqui.add(clave);
    verMas(caja, clave, cuantos);
    cortarParrafos(caja.closest<HTMLElement>('.plegable-cuerpo') ?? caja);
  };
  if (junto === boton) return;
  if (caja.parentNode) caja.after(boton);
  // La lista todavía no está en su lugar: el botón llega en cuanto la pongan.
  else queueMicrotask(() => caja.after(boton));
}

/** Una carta larga al cliente se lee por partes; lo que se copia es siempre la carta entera. */
export function cortarCarta(carta: HTMLElement, clave: string): void {
  const listas = [...carta.children].filter(hijo => hijo.matches('ul, ol')) as HTMLElement[];
  for (const [i, lista] of listas.entries()) {
    for (const cosa of lista.querySelectorAll('li:not(:has(> .renglon-carta))')) {
      const renglon = nodo('span', 'renglon-carta');
      renglon.append(...[...cosa.childNodes].filter(n => !(n as Element).matches?.('ul, ol')));
      cosa.prepend(renglon);
    }
    verMas(lista, `${clave}-${i}`);
  }
  cortarParrafos(carta);
}
