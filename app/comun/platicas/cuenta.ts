// Lo que le falta a la cuenta de Claude para platicar de una auditoría, y cómo se pide.
import { type ClaudeCodeStatus, conectada, lista, type Privacidad } from '../entrada/cuenta.ts';

export type FaltaDeCuenta = 'cuenta' | 'datos';

export const FALTA_DE_LA_CUENTA: Readonly<
  Record<FaltaDeCuenta, { texto: string; boton: string; estado: string }>
> = {
  cuenta: {
    texto:
      'Para platicar con el asistente, conecta tu cuenta de Claude: es una sola vez. Lo demás (ver las copias, aprobar, “Así”) no la necesita.',
    boton: 'Conectar mi cuenta',
    estado: 'Sin cuenta',
  },
  datos: {
    texto:
      'Para platicar con el asistente falta una cosa, y es una sola vez: apaga “Ayudar a mejorar Claude”, para que Anthropic no entrene con los datos de tus clientes. Lo demás no la necesita.',
    boton: 'Ir a confirmarlo',
    estado: 'Te espera',
  },
};

/** Sin saber de la cuenta no falta nada: la sesión dirá qué pasa. */
export function loQueLeFalta(
  e: ClaudeCodeStatus | null,
  privacidad: Privacidad,
): FaltaDeCuenta | null {
  if (!e || lista(e, privacidad)) return null;
  return conectada(e) ? 'datos' : 'cuenta';
}
