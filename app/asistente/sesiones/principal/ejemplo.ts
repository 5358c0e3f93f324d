// Lo que contesta este tema mientras la aplicación se fotografía: ni lee ni cierra nada de verdad.
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { sesiones } from '../comun/puente.ts';
import type { AntesDeCambiar } from '../comun/registros.ts';

export const NADIE_TRABAJA: AntesDeCambiar = {
  trabaja: false,
  lleno: false,
  detras: [],
  aqui: '',
  gb: 8,
  maximo: 1,
};

/** Lo que una escena de fotos puede cambiar. */
export const foto = {
  antes: NADIE_TRABAJA,
  /** Los que la persona escoge con el clip. */
  archivos: [] as string[],
};

export const ejemplo: Pick<
  Respuestas<typeof sesiones>,
  | 'chatGuardado'
  | 'loEscrito'
  | 'guardarEscrito'
  | 'anotarTarjeta'
  | 'antesDeCambiar'
  | 'detenerParaCambiar'
  | 'elegirArchivos'
> = {
  chatGuardado: () => null,
  loEscrito: () => null,
  guardarEscrito: () => false,
  anotarTarjeta: () => false,
  antesDeCambiar: () => foto.antes,
  detenerParaCambiar: () => true,
  elegirArchivos: () => foto.archivos,
};
