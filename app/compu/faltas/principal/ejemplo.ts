// Lo que se contesta de la compu mientras la aplicación se fotografía: una en la que todo está bien.
import { version } from '../../../../package.json';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { antivirusQueRevisa } from '../comun/antivirus.ts';
import { MAC, PIEZAS, revisada } from '../comun/ejemplo.ts';
import { avisoCarpetaCliente } from '../comun/pausa.ts';
import { tuCompu } from '../comun/piezas.ts';
import type { antivirus, compu } from '../comun/puente.ts';

/** Una escena puede poner otra compu. */
export const foto = {
  compu: revisada(MAC),
  piezas: { ...PIEZAS, varemo: version },
  antivirus: [] as string[],
};

export const ejemplo: Omit<Respuestas<typeof compu & typeof antivirus>, 'seguirCompu'> = {
  pasoConAntivirus: () => ({ enPausa: null }),
  antivirusCarpeta: () => avisoCarpetaCliente(antivirusQueRevisa(foto.antivirus)),
  revisarCompu: () => foto.compu,
  abrirLigaCompu: () => false,
  piezasCompu: () => tuCompu(foto.piezas),
  moverAAplicaciones: () => ({ error: 'Aquí no se mueve.' }),
};
