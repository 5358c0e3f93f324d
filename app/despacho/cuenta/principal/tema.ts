import { partes } from '../../../cimientos/nube/principal/config.ts';
import { huellasDeAntes } from '../../../cimientos/nube/principal/huellas.ts';
import { descifrarNombre } from '../../../cimientos/nube/principal/nombres.ts';
import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import { vistaConectada } from '../comun/conectada.ts';
import { crearAvisoDeOtraCompu } from './otra_compu.ts';

interface Necesita {
  base: Base;
  nube: Pick<Nube, 'alLeerCuenta' | 'completarCuenta' | 'configNube' | 'delDespacho'>;
  gente: { papelElegido(): Promise<boolean> };
}

const SIN_DESPACHO =
  'Esta compu no está conectada con un despacho: lo que aquí escojas vale sólo en ella.';
/** Ya estaba en uno: no es que nunca haya entrado. */
const SE_DANO =
  'Esta compu estaba en un despacho, y el archivo con que entra falta o se dañó: pide que te inviten otra vez. Mientras, lo que aquí escojas vale sólo en ella.';

/** Le pone a la hoja «Tu cuenta» quién es la persona en su despacho. */
export function cuenta({ base, nube, gente }: Necesita) {
  if (!base.foto) nube.alLeerCuenta(crearAvisoDeOtraCompu(base));
  nube.completarCuenta(async (vista, { datos }) => {
    if (vista.sinNube) vista.nota = nube.delDespacho() ? SE_DANO : SIN_DESPACHO;
    if (!datos) return;
    const config = await nube.configNube();
    const llave = config && partes(config.licencia)[1];
    const suya = vistaConectada(datos, await gente.papelElegido(), cifrado =>
      base.foto ? cifrado : descifrarNombre(llave, cifrado),
    );
    // A ésta ya la volvieron a invitar.
    const deAntes = huellasDeAntes(config);
    const compusQuitadas = suya.compusQuitadas.filter(({ compu }) => !deAntes.includes(compu));
    Object.assign(vista, suya, { compusQuitadas });
  });
  return { da: {} satisfies Da };
}
