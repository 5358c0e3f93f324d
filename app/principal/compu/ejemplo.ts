// Lo que se contesta de la compu mientras la aplicación se fotografía: una en la que todo está bien.
import { antivirusQueRevisa } from '../../comun/compu/antivirus.ts';
import { avisoCarpetaCliente } from '../../comun/compu/pausa.ts';
import type { antivirus, compu } from '../../comun/compu/puente.ts';
import { GB, revisar } from '../../comun/compu/revisar.ts';
import type { ComputerCheck } from '../../comun/compu/revision.ts';
import type { Respuestas } from '../../comun/puente/tabla.ts';

const MAC: ComputerCheck = {
  ...revisar({
    ...{ plataforma: 'darwin', version: '14.6.1', memoria: 16 * GB, libre: 120 * GB },
    ...{ linuxListo: true, sonda: null, dias: 1, enAplicaciones: true },
    ...{ archivos: [], antivirus: [], paquetes: null, pausa: null },
  }),
  avisado: false,
  linux: { activo: false, listo: true, wsl: null },
};

/** Una escena puede poner otra compu. */
export const foto = { compu: MAC, antivirus: [] as string[] };

export const ejemplo: Omit<Respuestas<typeof compu & typeof antivirus>, 'seguirCompu'> = {
  pasoConAntivirus: () => ({ enPausa: null }),
  antivirusCarpeta: () => avisoCarpetaCliente(antivirusQueRevisa(foto.antivirus)),
  revisarCompu: () => foto.compu,
  abrirLigaCompu: () => false,
  moverAAplicaciones: () => ({ error: 'Aquí no se mueve.' }),
};
