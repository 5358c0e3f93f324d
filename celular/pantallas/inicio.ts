// Antes de emparejarlo: cómo se instala, y dónde se pone el código.
import { $, nodo } from '../../app/cimientos/piezas/renderer/nodo.ts';
import { esIphone, instalada } from '../marco/aparato.ts';
import { olvidarBorradores } from '../marco/borradores.ts';
import { mostrar } from '../marco/pantallas.ts';
import { decir } from '../marco/piezas.ts';

const PASOS = {
  iphone: ['Pica Compartir, abajo.', 'Escoge “Agregar a inicio”.', 'Ábrela desde ahí.'],
  demas: [
    'Abre el menú del navegador.',
    'Escoge “Agregar a pantalla de inicio”.',
    'Ábrela desde ahí.',
  ],
};

/** El código con que se abrió la página, si se abrió con la cámara del celular. */
export const codigoDeLaLiga = (): string => location.hash.slice(1);

export function inicio(mensaje = ''): void {
  olvidarBorradores();
  decir($('#inicio-mensaje')!, mensaje);
  // Lo que se guarda en una pestaña del iPhone no llega a la pantalla de inicio: ahí se empareja hasta que se abre desde ella.
  const primeroInstalar = esIphone() && !instalada();
  $('#instalar')!.hidden = !primeroInstalar;
  $('#copiar-codigo')!.hidden = !primeroInstalar || !codigoDeLaLiga();
  $('#emparejar')!.hidden = primeroInstalar;
  mostrar('inicio');
}

export function prepararInicio(): void {
  const pasos = PASOS[esIphone() ? 'iphone' : 'demas'];
  $('#instalar-pasos')!.replaceChildren(...pasos.map(uno => nodo('li', '', uno)));
  const copiar = $('#copiar-codigo-boton')!;
  copiar.addEventListener('click', async () => {
    const copiado = await navigator.clipboard.writeText(location.href).then(
      () => true,
      () => false,
    );
    copiar.textContent = copiado ? 'Copiado' : 'No se pudo copiar';
  });
}
