// Lo que la página pide sobre la aplicación misma y su ayuda.
import { pide } from '../puente/tabla.ts';
import type { DatosDeAyuda } from './soporte.ts';

export const version = {
  ayuda: pide<() => DatosDeAyuda>('ayuda:datos'),
  /** Abre el aviso completo en el navegador, o un correo nuevo a soporte. */
  abrirAyuda: pide<(que: 'aviso' | 'correo') => boolean>('ayuda:abrir'),
};
