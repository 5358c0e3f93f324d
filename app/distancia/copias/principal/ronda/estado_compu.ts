// Si a esta compu le llegan las copias del despacho, y desde cuándo no. Sólo viaja la clave del problema.
import type { CloudConfig } from '../../../../cimientos/nube/comun/registros.ts';
import { MINUTO } from '../../../../cimientos/nucleo/principal/reloj.ts';
import type { ProblemaDeCopias } from '../../../../despacho/cuenta/comun/copias.ts';
import type { mandarEstadoCompu } from '../../../../despacho/cuenta/principal/operaciones.ts';

/** Lo que sigue igual se repite a lo más cada tanto. */
const SE_REPITE = 30 * MINUTO;

interface Piezas {
  configNube: () => Promise<CloudConfig | null>;
  mandar: typeof mandarEstadoCompu;
  /** La versión de la aplicación. */
  app: string;
  ahora?: () => number;
}

export function crearEstadoCompu({ app, configNube, mandar, ahora = Date.now }: Piezas) {
  let esta: { problema: ProblemaDeCopias; desde: string } | null = null;
  let mandado: { problema: ProblemaDeCopias | null; t: number } | null = null;

  return async function avisarEstadoCompu(problema: ProblemaDeCopias | null): Promise<void> {
    const config = await configNube();
    if (!config) return;
    const t = ahora();
    if ((esta?.problema ?? null) !== problema)
      esta = problema && { problema, desde: new Date(t).toISOString() };
    if (mandado?.problema === problema && Math.abs(t - mandado.t) < SE_REPITE) return;
    mandado = { problema, t };
    const dicho = await mandar(config, { app, ...esta }).catch(() => null);
    // Lo que no llegó se dice la próxima vez.
    if (!dicho || !('ok' in dicho)) mandado = null;
  };
}
