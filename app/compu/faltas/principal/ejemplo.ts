// Lo que se contesta de la compu mientras la aplicación se fotografía: una en la que todo está bien.
import { version } from '../../../../package.json';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { antivirusQueRevisa } from '../comun/antivirus.ts';
import { avisoCarpetaCliente } from '../comun/pausa.ts';
import { type LoQueHay, tuCompu } from '../comun/piezas.ts';
import type { antivirus, compu } from '../comun/puente.ts';
import { GB, revisar } from '../comun/revisar.ts';
import type { ComputerCheck } from '../comun/revision.ts';

const MAC: ComputerCheck = {
  ...revisar({
    plataforma: 'darwin',
    version: '14.6.1',
    memoria: 16 * GB,
    libre: 120 * GB,
    linuxListo: true,
    sonda: null,
    dias: 1,
    enAplicaciones: true,
    archivos: [],
    antivirus: [],
    paquetes: null,
    pausa: null,
  }),
  avisado: false,
  linux: { activo: false, listo: true, wsl: null },
};

const PIEZAS: LoQueHay = {
  plataforma: 'darwin',
  varemo: version,
  sistema: 'macOS 14.6.1',
  memoriaGB: 16,
  libreGB: 120,
  necesitaGB: 5,
  otroPython: false,
  python: { version: '3.14.3', certificados: 'sistema', adentro: true, ruta: '' },
  claude: { version: '2.1.300', estado: 'bien', minima: '2.1.290' },
  libreoffice: '26.8.2.2',
  poppler: '26.04.0',
  tesseract: '5.5.1',
  linuxListo: true,
  antivirus: null,
};

/** Una escena puede poner otra compu. */
export const foto = { compu: MAC, piezas: PIEZAS, antivirus: [] as string[] };

export const ejemplo: Omit<Respuestas<typeof compu & typeof antivirus>, 'seguirCompu'> = {
  pasoConAntivirus: () => ({ enPausa: null }),
  antivirusCarpeta: () => avisoCarpetaCliente(antivirusQueRevisa(foto.antivirus)),
  revisarCompu: () => foto.compu,
  abrirLigaCompu: () => false,
  piezasCompu: () => tuCompu(foto.piezas),
  moverAAplicaciones: () => ({ error: 'Aquí no se mueve.' }),
};
