// Por qué nadie contesta en el chat: se dice una sola cosa, y mientras siga siendo cierta.
import { agregar } from './burbujas.ts';

let dicho: HTMLElement | undefined;

export function olvidarPorque(): void {
  dicho?.remove();
  dicho = undefined;
}

export function decirPorque(porque: string): void {
  olvidarPorque();
  dicho = agregar('aviso', porque);
}
