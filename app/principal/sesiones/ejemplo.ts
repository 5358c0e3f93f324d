// Lo que contesta este tema mientras la aplicación se fotografía: ni lee ni cierra nada de verdad.
import type { Respuestas } from '../../comun/puente/tabla.ts';
import type { sesiones } from '../../comun/sesiones/puente.ts';

export const ejemplo: Pick<
  Respuestas<typeof sesiones>,
  | 'chatGuardado'
  | 'loEscrito'
  | 'guardarEscrito'
  | 'anotarTarjeta'
  | 'detenerParaCambiar'
  | 'elegirArchivos'
> = {
  chatGuardado: () => null,
  loEscrito: () => null,
  guardarEscrito: () => false,
  anotarTarjeta: () => false,
  detenerParaCambiar: () => true,
  elegirArchivos: () => [],
};
