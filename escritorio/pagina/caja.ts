// La caja que pregunta sobre la página.
import type { Caja } from '../tipos.ts';
import type { Hilo } from './canal.ts';
import { nodo, rincon } from './rincon.ts';

/** Contesta el número del botón. */
function preguntar(caja: Caja): Promise<number> {
  return new Promise(contestar => {
    const { raiz, quitar } = rincon();
    const dialogo = nodo('dialog');
    dialogo.setAttribute('role', 'alertdialog');
    const titulo = nodo('h2', caja.mensaje);
    titulo.id = 'titulo';
    dialogo.setAttribute('aria-labelledby', 'titulo');
    dialogo.append(
      titulo,
      ...(caja.detalle ?? '')
        .split('\n\n')
        .filter(Boolean)
        .map(t => nodo('p', t)),
    );
    const pie = nodo('footer');
    let elegido = caja.alCerrar;
    caja.botones.forEach((texto, numero) => {
      const boton = nodo('button', texto);
      if (numero === caja.porOmision) {
        boton.className = 'principal';
        boton.autofocus = true;
      }
      boton.onclick = () => {
        elegido = numero;
        dialogo.close();
      };
      pie.append(boton);
    });
    // Las teclas de la página no se enteran de lo que pasa en la caja.
    dialogo.addEventListener('keydown', e => e.stopPropagation());
    dialogo.onclose = () => {
      quitar();
      contestar(elegido);
    };
    dialogo.append(pie);
    raiz.append(dialogo);
    dialogo.showModal();
  });
}

export const ponerCaja = (hilo: Hilo): void => hilo.alSuyo('preguntar', preguntar);
