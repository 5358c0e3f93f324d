// Dos compus inventadas, para las fotos y las pruebas: como las mide la aplicación, y lo que les halla.
import type { LoQueHay } from './piezas.ts';
import { GB, type LoMedido, revisar } from './revisar.ts';
import type { ComputerCheck } from './revision.ts';

/** No le falta nada. */
export const MAC: LoMedido = {
  plataforma: 'darwin',
  version: '14.6.1',
  memoria: 16 * GB,
  libre: 120 * GB,
  linuxListo: true,
  sonda: null,
  dias: 12,
  enAplicaciones: true,
  archivos: [],
  antivirus: [],
  paquetes: null,
  pausa: null,
};

/** Lo que hay en ella. */
export const PIEZAS: LoQueHay = {
  plataforma: MAC.plataforma,
  varemo: '0.1.0',
  sistema: `macOS ${MAC.version}`,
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
  faltas: [],
};

/** Con la virtualización apagada. */
export const WINDOWS: LoMedido = {
  ...MAC,
  plataforma: 'win32',
  version: '10.0.22631',
  linuxListo: false,
  enAplicaciones: null,
  sonda: {
    hipervisor: false,
    firmware: false,
    arquitectura: 9,
    tipo: 2,
    memoria: 16 * GB,
    procesador: 'Intel(R) Core(TM) i5 de ejemplo',
    fabricanteProcesador: 'GenuineIntel',
    marca: 'Dell Inc.',
    modelo: 'Modelo de ejemplo',
    sistema: 'Microsoft Windows 11 Pro',
    antivirus: 'Windows Defender',
  },
};

export const revisada = (medido: LoMedido): ComputerCheck => ({
  ...revisar(medido),
  avisado: false,
  linux: { activo: medido.plataforma === 'win32', listo: medido.linuxListo, wsl: null },
});
