// Lo que la página pide sobre la aplicación misma y su ayuda.
import { pide } from '../../../cimientos/puente/comun/tabla.ts';
import type { DatosDeAyuda } from '../../../cimientos/texto/comun/soporte.ts';

export const version = {
  ayuda: pide<() => DatosDeAyuda>('ayuda:datos'),
  /** Abre el aviso completo en el navegador, o un correo nuevo a soporte. */
  abrirAyuda: pide<(que: 'aviso' | 'correo') => boolean>('ayuda:abrir'),
};
