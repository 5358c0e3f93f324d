// De quién es la revisión de cada día de una auditoría que llevan varias compus del despacho.
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { ultimoJson } from '../../../cimientos/programas/principal/respuesta.ts';
import type { CorrerPrograma } from '../../../cimientos/programas/principal/tipos.ts';
import type { Reserva } from './crear.ts';

export const crearReparto = (programa: CorrerPrograma) => ({
  /** Null si no se pudo saber: entonces la hace ésta. */
  async reservar(
    trabajo: string,
    { fecha, programada }: { fecha: string; programada: string },
  ): Promise<Reserva | null> {
    const args = ['rutina', '--fecha', fecha, '--programada', programada, '--json'];
    const { codigo, salida } = await programa('equipo.py', args, { cwd: trabajo });
    const dicho = codigo === 0 ? ultimoJson(salida) : null;
    return esRegistro(dicho) ? dicho : null;
  },
  terminar: (trabajo: string, fecha: string) =>
    programa('equipo.py', ['rutina', '--fecha', fecha, '--terminar', '--json'], { cwd: trabajo }),
});
