// Abrir una dirección que escribió el asistente. La que nadie conoce se abre sólo si la persona ya la leyó.

import { textos } from '../../../cimientos/nucleo/comun/formas.ts';
import { preguntar } from '../../../cimientos/programas/principal/preguntar.ts';
import type { CorrerPrograma } from '../../../cimientos/programas/principal/tipos.ts';
import type { Apertura } from '../../../cimientos/rutas/comun/registros.ts';
import { esOficial, sitioDe, suOneDrive } from './direcciones.ts';

export interface Escritas {
  /** `trabajo` es null si la auditoría la lleva otra compu: aquí no se sabe cuál es su OneDrive. */
  seConoce: (direccion: string, trabajo: string | null) => Promise<boolean>;
  /** `leyo`: la que la persona tuvo a la vista al decir que sí. */
  abrir: (direccion: string, trabajo: string | null, leyo?: unknown) => Promise<Apertura>;
}

export function crearEscritas(
  programa: CorrerPrograma,
  abrirDireccion: (url: string) => Promise<boolean>,
): Escritas {
  async function seConoce(direccion: string, trabajo: string | null): Promise<boolean> {
    if (esOficial(direccion)) return true;
    const suyo = suOneDrive(direccion);
    if (!suyo || !trabajo) return false;
    const dicho = await preguntar(programa, ['legajo.py', 'ligas', '--json'], trabajo).catch(
      () => null,
    );
    return textos(dicho?.ligas).some(una => suOneDrive(una) === suyo);
  }
  return {
    seConoce,
    async abrir(direccion, trabajo, leyo) {
      if (leyo !== direccion && !(await seConoce(direccion, trabajo)))
        return { porConfirmar: { direccion, sitio: sitioDe(direccion) } };
      return (await abrirDireccion(direccion))
        ? { ok: true }
        : { error: 'No se pudo abrir la página.' };
    },
  };
}
