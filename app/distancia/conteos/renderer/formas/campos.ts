// Los campos con que se escribe lo contado, cada uno bajo su nombre.
import { campoTexto } from '../../../../cimientos/piezas/renderer/campos/formas.ts';
import { ponerTexto } from '../../../../cimientos/piezas/renderer/comunes.ts';
import { boton, con, nodo } from '../../../../cimientos/piezas/renderer/nodo.ts';
import { varemo } from '../../../../cimientos/puente/renderer/puente.ts';
import type { EnLaHoja } from './en_su_lugar.ts';

export const conRotulo = (rotulo: string, ...campo: Node[]): HTMLElement =>
  con(nodo('label', 'campo-con-rotulo'), nodo('span', 'toma-rotulo', rotulo), ...campo);

export interface CampoConRotulo<C extends HTMLElement = HTMLInputElement> {
  caja: HTMLElement;
  campo: C;
}

export function campoCorto(rotulo: string, lugar: string, largo = 160): CampoConRotulo {
  const campo = campoTexto(lugar, rotulo, largo);
  return { campo, caja: conRotulo(rotulo, campo) };
}

/** Una cantidad o un importe. */
export function campoCifra(rotulo: string, lugar: string): CampoConRotulo {
  const suyo = campoCorto(rotulo, lugar, 20);
  suyo.campo.inputMode = 'decimal';
  suyo.campo.classList.add('toma-cifra');
  return suyo;
}

export function campoNota(lugar: string): CampoConRotulo<HTMLTextAreaElement> {
  const campo = nodo('textarea', 'campo');
  campo.placeholder = lugar;
  campo.ariaLabel = 'Una nota';
  campo.maxLength = 600;
  campo.rows = 2;
  return { campo, caja: conRotulo('Una nota', campo) };
}

/** La foto que se escogió en cada forma; dónde está sólo lo sabe el proceso principal. */
const fotos = new Map<string, string>();

export function campoFoto({ trabajo, id }: EnLaHoja, clave: string) {
  const llave = `${trabajo}|${id}|${clave}`;
  const nombre = nodo('p', 'nota chica tal-cual');
  const elegir = boton('boton-vidrio', '', async () => {
    const dicho = await varemo.tomaElegirFoto({ id, clave }, trabajo).catch(() => null);
    if (!dicho) return;
    fotos.set(llave, dicho.nombre);
    pintar();
  });
  function pintar() {
    const elegida = fotos.get(llave);
    ponerTexto(nombre, elegida ?? 'Sin foto');
    ponerTexto(elegir, elegida ? 'Elegir otra' : 'Elegir una foto…');
  }
  pintar();
  return {
    caja: con(nodo('div', 'toma-foto'), nombre, elegir),
    nombre: () => fotos.get(llave) ?? null,
    soltar: () => void fotos.delete(llave),
  };
}
