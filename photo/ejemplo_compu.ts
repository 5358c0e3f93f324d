// Dos compus inventadas, como las mide la aplicación, y lo que les halla.
import { GB, type LoMedido, revisar } from '../app/compu/faltas/comun/revisar.ts';
import type { ComputerCheck } from '../app/compu/faltas/comun/revision.ts';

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
