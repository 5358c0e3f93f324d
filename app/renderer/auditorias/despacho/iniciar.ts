// Lo del despacho en la pantalla del alta.
import { ponerVecinosDelAlta } from '../alta/vecinos.ts';
import { pintarDespachoAlta } from './lista.ts';
import { dejarUnion, pintarUnion, unirme } from './union.ts';

export function iniciarDespacho(): void {
  ponerVecinosDelAlta({
    alAbrir: () => void pintarDespachoAlta(),
    pintarUnion,
    dejarUnion,
    unirme,
  });
}
