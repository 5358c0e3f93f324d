// Lo que la nube dice de las versiones que hay: se le pregunta al abrir y cada hora, y sólo se recuerda
// mientras la aplicación esté abierta.
import type { Datos } from '../../../cimientos/nube/comun/registros.ts';
import { version } from '../../../cimientos/nube/principal/cuenta.ts';
import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import type { Sistema } from '../../../cimientos/nucleo/principal/sistema.ts';

interface Piezas {
  sistema: Pick<Sistema, 'instalada' | 'entorno'>;
  nube: Pick<Nube, 'alVolverLaConexion' | 'configNube' | 'urlNube'>;
  foto: boolean;
}

export function crearVersiones({ sistema, nube, foto }: Piezas) {
  // Una copia de desarrollo no le pregunta a la nube de verdad.
  const pregunta = !foto && (sistema.instalada || Boolean(sistema.entorno.VAREMO_NUBE_URL));
  let dicho: Datos | null = null;

  async function revisarVersion(): Promise<void> {
    if (!pregunta) return;
    const nuevo = await version((await nube.configNube()) ?? { url: nube.urlNube() });
    // Sin respuesta vale la de antes.
    dicho = nuevo ?? dicho;
  }
  nube.alVolverLaConexion(revisarVersion, 3000);

  return { versionNube: () => dicho, revisarVersion };
}
