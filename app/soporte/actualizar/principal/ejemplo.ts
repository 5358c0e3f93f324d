// Lo que se contesta de las versiones mientras la aplicación se fotografía: no se busca, ni se instala, ni se reinicia nada.
import { foto as deLaNube } from '../../../cimientos/nube/principal/ejemplo.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { ejemplo as ejemploDe } from '../comun/ejemplo.ts';
import type { Fijada } from '../comun/fijada.ts';
import { ejemploLoNuevo, vistaLoNuevo } from '../comun/lonuevo.ts';
import type { actualizar as tabla } from '../comun/puente.ts';
import type { Revisada } from '../comun/registros.ts';
import { estadoDe } from '../comun/revisada.ts';
import { horaPedida, NO_ES_HORA } from './noche.ts';

/** Lo que una escena de fotos puede poner y quitar; se lee en cada petición. */
export const foto = {
  version: null as Revisada | null,
  fijada: null as Fijada | null,
};

export const revisadaDeFoto = (actual: string, caso: string | undefined): Revisada =>
  foto.version ?? (caso ? ejemploDe(caso) : estadoDe(actual, null));

/** Una versión nueva de ejemplo ya se bajó sola. */
export const actualizadorDeFoto = (revisada: () => Revisada) => ({
  get sola() {
    return revisada().estado === 'nueva';
  },
  get lista() {
    return revisada().estado === 'nueva';
  },
  atorada: null,
  version: null,
});

export const ejemplo: Pick<
  Respuestas<typeof tabla>,
  'guardarNoche' | 'loNuevo' | 'queCambio' | 'queCambioVisto' | 'reanudar'
> = {
  reanudar: () => null,
  queCambio: () => null,
  queCambioVisto: () => true,
  loNuevo: () => vistaLoNuevo({ lista: ejemploLoNuevo() }),
  guardarNoche(dicha) {
    const desde = horaPedida(dicha);
    if (desde === undefined) return NO_ES_HORA;
    deLaNube.noche = desde;
    return { ok: true };
  },
};
