// Lo que la página enseña de la fila de papeles fuera del panel.
import { iniciarEnergia } from './energia.ts';
import { iniciarLimites } from './limites.ts';
import { iniciarCompuChica } from './memoria.ts';

export function iniciarFila(): void {
  iniciarLimites();
  iniciarEnergia();
  iniciarCompuChica();
}
