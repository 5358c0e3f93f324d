// La tarjeta del panel de la que se platica: va arriba de la caja y se suelta al mandar.

import { visor } from '../../../../cimientos/panel/renderer/visor.ts';
import { ponerOculto } from '../../../../cimientos/piezas/renderer/comunes.ts';
import { $, boton, negritas } from '../../../../cimientos/piezas/renderer/nodo.ts';
import { type DosTextos, mensajeSobre } from '../../comun/sobre.ts';
import { mostrarChat } from '../columna/columna.ts';
import { cambiar, chat, type TarjetaSobre } from '../estado.ts';
import { ponerLetrero } from './letreros.ts';

const entrada = () => $<HTMLTextAreaElement>('#entrada-chat')!;

/** Desde el panel. Si el chat ya es de otra auditoría, la tarjeta no va ahí: el panel está por cambiar. */
export function platicarSobre(tarjeta: TarjetaSobre): void {
  if (visor && chat.auditoria && visor.trabajo !== chat.auditoria) return;
  ponerSobre(tarjeta);
  mostrarChat(true);
  // Mientras la sesión abre, la caja no toma el foco: que se quede en el chat y no en la tarjeta.
  if (entrada().disabled) $('#sobre-chat')!.focus({ preventScroll: true });
  else entrada().focus();
}

export function ponerSobre(tarjeta: TarjetaSobre): void {
  cambiar({ sobre: tarjeta });
  const linea = $('#sobre-texto')!;
  const dice = ` ${tarjeta.donde} › ${tarjeta.titulo}`;
  if (linea.textContent !== `Sobre:${dice}`) linea.replaceChildren(negritas('Sobre:'), dice);
  ponerOculto($('#sobre-chat')!, false);
  ponerLetrero(entrada());
}

/** Lleva la tarjeta al chat, para preguntar o decir algo de ella. */
export function botonPlaticar(
  donde: string,
  titulo: string,
  contexto: string,
  clase = 'boton-vidrio',
): HTMLElement {
  const suyo = boton(`${clase} platicar-tarjeta`, 'Platicarlo', () =>
    platicarSobre({ donde, titulo, contexto }),
  );
  suyo.ariaLabel = `Platicarlo: ${titulo}`;
  return suyo;
}

export function soltarSobre(): void {
  cambiar({ sobre: null });
  ponerOculto($('#sobre-chat')!, true);
  ponerLetrero(entrada());
}

/** Los dos textos de lo escrito; si hay una tarjeta, va con él y se suelta. */
export function conSobre(escrito: string): DosTextos {
  const textos = mensajeSobre(chat.sobre, escrito);
  if (chat.sobre) soltarSobre();
  return textos;
}

export const iniciarSobre = (): void =>
  $('#sobre-quitar')!.addEventListener('click', () => {
    soltarSobre();
    entrada().focus();
  });
