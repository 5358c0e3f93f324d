// Lo que la aplicación le agrega a un comentario: nunca nada de lo que dicen las pantallas.
import { version } from '../../../../package.json';
import type { Bitacora } from '../../../cimientos/nucleo/principal/bitacora.ts';
import { SIN_TRABAJO, type TrabajoEnCurso } from '../../../cimientos/nucleo/principal/despierta.ts';
import type { Contexto, TipoDeComentario } from '../comun/registros.ts';
import { LARGO_DE_PANTALLA } from '../comun/reporte.ts';

export interface PiezasDelContexto {
  bitacora: Pick<Bitacora, 'lista'>;
  sistemaDeLaCompu: () => Promise<string>;
  /** Lo que cada tema está haciendo ahora. */
  trabajos: () => readonly (() => Partial<TrabajoEnCurso>)[];
}

export function queHacia({ asistente, corridas, aparte }: TrabajoEnCurso): string {
  const partes = [asistente ? 'el asistente estaba trabajando' : 'el asistente estaba libre'];
  if (corridas > 0)
    partes.push(
      corridas === 1 ? '1 papel se estaba haciendo' : `${corridas} papeles se estaban haciendo`,
    );
  if (aparte > 0)
    partes.push(
      aparte === 1 ? '1 asistente trabajaba aparte' : `${aparte} asistentes trabajaban aparte`,
    );
  return partes.join('; ');
}

export type ContextoDe = (
  tipo: TipoDeComentario,
  pantalla: string,
  fijo?: boolean,
) => Promise<Contexto>;

export function crearContexto(piezas: PiezasDelContexto): ContextoDe {
  const { bitacora, sistemaDeLaCompu, trabajos } = piezas;
  return async (tipo, pantalla, fijo = false) => {
    const siempre = { version, sistema: await sistemaDeLaCompu() };
    if (tipo !== 'error') return siempre;
    const deUnError = { ...siempre, pantalla: String(pantalla ?? '').slice(0, LARGO_DE_PANTALLA) };
    // Se prometió que sólo va el nombre del botón y dónde está.
    if (fijo) return deUnError;
    const ahora = Object.assign({ ...SIN_TRABAJO }, ...trabajos().map(suyo => suyo()));
    return { ...deUnError, haciendo: queHacia(ahora), ultimo: bitacora.lista() };
  };
}
