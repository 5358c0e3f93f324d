// Lo que la página pide de la ayuda.
import { pide } from '../../../cimientos/puente/comun/tabla.ts';
import type { DatosDeAyuda } from '../../../cimientos/texto/comun/soporte.ts';

export const ayuda = {
  ayuda: pide<() => DatosDeAyuda>('ayuda:datos'),
  /** Abre el aviso completo en el navegador, o un correo nuevo a soporte. */
  abrirAyuda: pide<(que: 'aviso' | 'correo') => boolean>('ayuda:abrir'),
};
