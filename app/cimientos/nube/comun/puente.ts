// Lo que la página pregunta sobre la cuenta del despacho y la conexión.
import { avisa, pide } from '../../puente/comun/tabla.ts';
import type { AccountView, NetworkNotice } from './registros.ts';

export const nube = {
  cuenta: pide<() => AccountView>('cuenta:leer', { callada: true }),
  red: pide<() => NetworkNotice | null>('red:leer'),
  revisarRed: pide<() => NetworkNotice | null>('red:revisar'),
  /** La nube ya le da otra cosa a la persona, le quitó el acceso, o los socios son otros: hay que leer otra vez su cuenta. */
  alAcceso: avisa('cuenta:acceso'),
  alRed: avisa<NetworkNotice | null>('red:estado'),
};
