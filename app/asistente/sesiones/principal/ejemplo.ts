// Lo que contesta este tema mientras la aplicación se fotografía: ni lee ni cierra nada de verdad.
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { SESION_NUEVA } from '../comun/ejemplo.ts';
import type { sesiones } from '../comun/puente.ts';
import type { AntesDeCambiar, Conversacion } from '../comun/registros.ts';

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
  /** Lo que contesta su sesión al abrirla. */
  conversacion: SESION_NUEVA as Conversacion,
  antes: NADIE_TRABAJA,
  /** Los que la persona escoge con el clip. */
  archivos: [] as string[],
};

export const ejemplo: Respuestas<typeof sesiones> = {
  abrirSesion: () => foto.conversacion,
  // Nadie contesta: lo que diga el asistente lo cuenta la escena.
  enviar: () => true,
  quitarEspera: () => ({ quitado: true }),
  detener: () => true,
  chatGuardado: () => null,
  loEscrito: () => null,
  guardarEscrito: () => false,
  anotarTarjeta: () => false,
  antesDeCambiar: () => foto.antes,
  detenerParaCambiar: () => true,
  elegirArchivos: () => foto.archivos,
};
