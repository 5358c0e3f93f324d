// Lo que la aplicación pone en su entorno para que lo hereden los programas que abre.
import { join } from 'node:path';
import type { Linux } from '../../linux/principal/tipos.ts';
import { conProgramas } from '../../programas/principal/python.ts';
import type { Sistema } from './sistema.ts';

/**
 * Lo que ningún asistente abre: la lista de las carpetas de todas las auditorías. En una carpeta suya: lo demás de los
 * datos queda tapado para las sesiones.
 */
export const archivoAlDia = (datos: string): string => join(datos, 'vedado', 'vedado.json');

export function ponerHerencia(sistema: Sistema, linux: Pick<Linux, 'activo'>): void {
  const { entorno, plataforma, instalada, casa, datos } = sistema;
  // Sin esto, el alta haría la carpeta de trabajo dentro de Linux, donde la aplicación no llega.
  if (linux.activo()) entorno.VAREMO_TRABAJOS = join(casa, 'Varemo');
  // El Finder abre las aplicaciones sin los programas con que se hacen los papeles.
  if (plataforma === 'darwin') entorno.PATH = conProgramas(entorno.PATH ?? '');
  // Con otros datos se trabaja aparte: los papeles de la persona no se mezclan con los de prueba.
  if (entorno.VAREMO_DATOS) {
    entorno.VAREMO_FILA ||= join(datos, 'fila');
    // En una carpeta suya: a las sesiones se les tapa entera.
    entorno.VAREMO_SELLOS ||= join(datos, 'llaves', 'sellos.json');
    entorno.VAREMO_COMENTARIOS ||= join(datos, 'llaves', 'comentarios.jsonl');
    entorno.VAREMO_RESPALDOS ||= join(datos, 'llaves', 'respaldos');
  }
  // Con ella cuidan los programas del plugin a las sesiones que abren.
  entorno.VAREMO_VEDADO_AL_DIA = archivoAlDia(datos);
  if (instalada) entorno.VAREMO_PLANTILLAS ||= join(datos, 'plantillas');
}
