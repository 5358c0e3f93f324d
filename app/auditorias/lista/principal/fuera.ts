// Las carpetas de la auditoría abierta que el resto del despacho no ve.

import { join } from 'node:path';
import { NoContesta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { ROLES } from '../../../cimientos/nucleo/comun/alta.ts';
import { anoEnVista } from '../../../cimientos/nucleo/comun/altas.ts';
import type { Alta } from '../../../cimientos/nucleo/comun/registros.ts';
import { deMemoria, desde, type Fuente } from '../../../cimientos/panel/principal/fuentes.ts';
import type { CarpetaFuera, CarpetaPerdida } from '../comun/panel.ts';
import { crearEnOneDrive, type PiezasDeOneDrive } from './en_onedrive.ts';

const MINUTO = 60_000;

/** `alta` es de donde el panel la lee. OneDrive tarda en contestar la primera vez: se mira cada minuto. */
export function crearFuera(piezas: PiezasDeOneDrive) {
  const mirar = crearEnOneDrive(piezas);
  const rato = deMemoria(() => Math.floor(Date.now() / MINUTO));
  return (alta: Fuente<Alta | null>): Fuente<CarpetaFuera[] | null> =>
    desde([alta, rato], async (suya, _, vuelta) => {
      if (!suya || suya.prueba || suya.ejemplo) return null;
      const { carpetas = {} } = suya.ejercicios?.[anoEnVista(suya, vuelta.ejercicio) ?? ''] ?? {};
      const { cliente = null, legajo = null } = carpetas;
      const { fuera = [] } = await mirar({ cliente, legajo });
      return fuera.length > 0 ? fuera.map(rol => ({ rol, ruta: carpetas[rol]! })) : null;
    });
}

/**
 * Las que se escogieron y hoy no están, o no contestan. Se mira cada minuto, en cuanto una de ellas regresa, y en cuanto
 * acaba su copia: si le faltó la carpeta, la persona la busca aquí para elegirla otra vez.
 */
export function carpetasPerdidas(
  alta: Fuente<Alta | null>,
  comoVaSuCopia: (trabajo: string) => Promise<unknown>,
): Fuente<CarpetaPerdida[] | null> {
  const rato = deMemoria(() => Math.floor(Date.now() / MINUTO));
  /** De las que faltaban, cuándo cambió cada una; nada mientras sigan sin estar. */
  let regreso = async () => '';
  return desde(
    [alta, rato, deMemoria(comoVaSuCopia), deMemoria(() => regreso())],
    async (suya, _, __, ___, { ejercicio, puerta }) => {
      if (!suya || suya.prueba || suya.ejemplo) return null;
      const { carpetas = {}, espejos = {} } =
        suya.ejercicios?.[anoEnVista(suya, ejercicio) ?? ''] ?? {};
      /** Lo que queda de un disco desconectado, o de una nube que se cerró, es su carpeta sin nada. */
      const seVacio = async (carpeta: string, copia: string | null | undefined) =>
        !!copia && (await puerta.vacia(carpeta)) && !(await puerta.vacia(join(copia, 'archivos')));
      const dichas = ROLES.filter(rol => carpetas[rol]).map(
        async (rol): Promise<CarpetaPerdida[]> => {
          const hay = await puerta.datos(carpetas[rol]!).catch((error: Error) => error);
          if (hay instanceof NoContesta) return [{ rol, callada: true }];
          if (hay === null) return [{ rol }];
          const vacia = await seVacio(carpetas[rol]!, espejos[rol]).catch(() => false);
          return vacia ? [{ rol, callada: true }] : [];
        },
      );
      const perdidas = (await Promise.all(dichas)).flat();
      const cambio = (ruta: string) =>
        puerta.datos(ruta).then(
          datos => datos?.cambio,
          () => null,
        );
      regreso = async () =>
        (await Promise.all(perdidas.map(({ rol }) => cambio(carpetas[rol]!)))).join('');
      return perdidas.length > 0 ? perdidas : null;
    },
  );
}
