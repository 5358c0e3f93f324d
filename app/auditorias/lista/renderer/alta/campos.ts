// El nombre y el año del alta, y quién auditó el año anterior.
import { ponerOculto } from '../../../../cimientos/piezas/renderer/comunes.ts';
import { $ } from '../../../../cimientos/piezas/renderer/nodo.ts';
import { alta, mudando } from './estado.ts';
import { revisarAlta } from './revisar.ts';

export const entrada = (cual: 'empresa' | 'ejercicio'): HTMLInputElement =>
  $<HTMLInputElement>(`#alta-${cual}`)!;

let yaSeSabe = false;

/** `sabido`: ya lo dijo su equipo, o se llevó aquí mismo. Sin decirlo, sigue como estaba. */
export function pintarAnterior(sabido = yaSeSabe): void {
  yaSeSabe = sabido;
  ponerOculto($('#alta-anterior')!, mudando || alta.union !== null || yaSeSabe);
  for (const boton of $('#alta-anterior')!.querySelectorAll('button'))
    boton.ariaPressed = String(boton.dataset.valor === alta.anterior && !alta.union);
}

/** Escribe en los campos lo que el alta lleva, y lo revisa. */
export function pintarCampos(): void {
  entrada('empresa').value = alta.empresa;
  entrada('ejercicio').value = alta.ejercicio;
  // A la que cambió de lugar se le dan las carpetas de ese año: con otro, seguiría esperándolas.
  entrada('ejercicio').disabled = mudando;
  ponerOculto($('#alta .stepper')!, mudando);
  pintarAnterior();
  revisarAlta();
}
