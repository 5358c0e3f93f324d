// La carpeta de trabajo lleva el nombre de la empresa: si todavía no se escribe, se ofrece escribirlo o
// escoger el lugar donde se va a crear.
import { botonesJuntos } from '../../../../cimientos/piezas/renderer/comunes.ts';
import { $, boton, con, nodo } from '../../../../cimientos/piezas/renderer/nodo.ts';

const BRILLA = 1600;
let caja: { cerrar(): void } | null = null;

export const cerrarSinNombre = (): void => caja?.cerrar();

function escribirElNombre(): void {
  const empresa = $('#alta-empresa')!;
  empresa.focus();
  empresa.classList.add('brilla');
  setTimeout(() => empresa.classList.remove('brilla'), BRILLA);
}

export function ofrecerNombre(
  tarjeta: HTMLElement,
  botones: HTMLElement,
  elegirLugar: () => unknown,
): void {
  cerrarSinNombre();
  const cerrando = (seguir: () => unknown) => () => {
    cerrarSinNombre();
    return seguir();
  };
  const nombre = boton('boton-acento', 'Escribir el nombre', cerrando(escribirElNombre));
  const ofrece = con(
    nodo('div', 'alta-sin-nombre'),
    con(
      nodo('p', 'nota'),
      'Escribe primero el nombre de la empresa y te creo su carpeta en ',
      nodo('b', '', 'Inicio › Varemo'),
      '. Si prefieres otro lugar, elígelo y ahí la creo.',
    ),
    botonesJuntos(
      'bloque-botones',
      nombre,
      boton('boton-vidrio', 'Elegir otro lugar…', cerrando(elegirLugar)),
    ),
  );
  caja = {
    cerrar() {
      ofrece.remove();
      botones.hidden = false;
      caja = null;
    },
  };
  botones.hidden = true;
  tarjeta.append(ofrece);
  nombre.focus();
}
