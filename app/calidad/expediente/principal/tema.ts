import { version } from '../../../../package.json';
import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import { crearGuardarAparte } from '../../../cimientos/panel/principal/guardar.ts';
import { vistaExpediente } from '../comun/vista.ts';
import { crearExpediente } from './crear.ts';
import { ejemplo, foto } from './ejemplo.ts';

interface Necesita {
  base: Base;
  nube: Pick<Nube, 'completarCuenta' | 'configNube' | 'mandarEscrito' | 'ultimaCuenta'>;
  copiasDelDespacho: { carpeta(): string };
}

/** Le pone a la hoja «Tu cuenta» lo que el despacho decidió de cada versión. */
export function expediente(casa: Necesita) {
  const { base, nube } = casa;
  nube.completarCuenta((vista, { datos }) => {
    if (datos)
      vista.expediente = vistaExpediente(base.foto ? { ...datos, ...foto.de(datos) } : datos);
  });
  return {
    da: {
      respuestas: crearExpediente({
        ...nube,
        programa: base.programa,
        guardar: crearGuardarAparte(base),
        auditorias: () => base.registro.auditoriasDeLaCompu(),
        conocidas: () => base.registro.leerRegistro().recientes,
        copias: () => casa.copiasDelDespacho.carpeta(),
        version: () => version,
      }),
      ejemplo,
    } satisfies Da,
  };
}
