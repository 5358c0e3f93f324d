// Lo que el panel enseña de las carpetas con que se dio de alta la auditoría.

import type { Rol } from '../../../cimientos/nucleo/comun/alta.ts';
import { enumerar } from '../../../cimientos/texto/comun/enumerar.ts';

export interface DeLasCarpetas {
  /** Las que el equipo no ve, porque no están en OneDrive. */
  fuera: CarpetaFuera[] | null;
}

export interface CarpetaFuera {
  rol: Extract<Rol, 'cliente' | 'legajo'>;
  ruta: string;
}

const QUE = { cliente: 'la carpeta del cliente', legajo: 'el legajo' };

/** Lo que se dice de ellas, con el botón de cada una. */
export function avisoFuera(carpetas: readonly CarpetaFuera[]) {
  const varias = carpetas.length > 1;
  const lo = varias ? 'los' : carpetas[0]!.rol === 'legajo' ? 'lo' : 'la';
  const que = carpetas.map(({ rol }) => QUE[rol]);
  return {
    titulo: `Tu equipo no ve ${varias ? `${carpetas.length} carpetas` : enumerar(que)}`,
    texto:
      `Tu equipo no ve ${que.join(' ni ')}: no ${varias ? 'están' : 'está'} en OneDrive. ` +
      `Muéve${lo} a OneDrive y vuelve a elegir${lo} aquí, para que ${lo} vean todos. Mientras, nada se detiene.`,
    botones: carpetas.map(({ rol }) => {
      if (!varias) return `Volver a elegir${lo}`;
      return rol === 'legajo' ? 'Elegir el legajo' : 'Elegir la del cliente';
    }),
  };
}
