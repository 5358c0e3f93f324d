// Un diagnóstico inventado de cada origen, para las fotos.
import type { Envio } from '../../../cimientos/nube/comun/envio.ts';
import { RAZONES } from '../../respaldos/comun/palabras.ts';
import type { Armado } from './armar.ts';
import type { Diagnostic, Origen } from './registros.ts';

/** Lo que contestaría la nube. */
export const EJEMPLO_RECIBIDO = {
  estado: 'recibido',
  ok: true,
  id: 'D-20261014-100958-7f3a9c',
  folio: 'D-7F3A9C',
} as const satisfies Envio & Record<string, unknown>;

/**
 * Base data shared by the examples: preparar uses this very object, respaldo copies it and changes
 * some values, and actualizacion takes only its version. A change here shows in all three, and
 * code that receives an example should not modify it.
 */
const COMPU = {
  varemo: '0.0.4',
  sistema: 'Windows 10.0.26100 (x64) · Edge 141 · 16 GB',
  memoria: '16 GB; libres 9.5 GB (instalada: 16 GB)',
  espacio: '118.2 GB (pide 8)',
  compu: 'sin faltas',
  virtualizacion: 'sí: Windows ya corre sobre su hipervisor',
  procesador: 'Intel(R) Core(TM) i7-1355U',
  modelo: 'LENOVO 21HD',
  linux: 'Varemo: no lista; quedó en «preparando»',
  wsl: 'Versión de WSL: 2.6.1.0 · Versión de kernel: 6.6.87.2-1 · Versión de WSLg: 1.0.66',
  claude: 'no instalado',
};

/**
 * Also serves as the body for the origins without an example of their own, which get these same
 * lines under another origen.
 */
const preparar: Diagnostic = {
  origen: 'preparar',
  falla:
    'No se pudo terminar en el paso 4, “los programas de los papeles”. Vuelve a intentarlo: sigue donde se quedó.',
  datos: COMPU,
  preparar: [
    '== 2026-10-14 10:02 ==',
    'varemo: paso 1',
    'varemo: paso 2',
    'varemo: paso 3',
    'varemo: paso 4',
    'E: Failed to fetch poppler-utils: Connection timed out',
    'varemo: error: programas',
  ],
  app: [
    '10:02:11 linux: empieza la preparación',
    '10:09:40 linux: la preparación no terminó',
    '10:09:58 diagnostico:ver',
  ],
};

/**
 * The spread has to come first: linux and claude are then replaced, since here the computer is
 * already prepared, and codigo and motivo are added.
 */
const respaldo: Diagnostic = {
  origen: 'respaldo',
  falla:
    'No se pudo guardar el respaldo en su carpeta: revisa que tu OneDrive esté abierto y con espacio.',
  datos: {
    ...COMPU,
    linux: 'Varemo: lista',
    claude: '2.0.14',
    codigo: 'EPERM al crear',
    motivo: RAZONES.sin_escribir!,
  },
  preparar: [],
  app: [
    '09:10:02 respaldo: empieza',
    '09:10:31 respaldo: no se pudo guardar',
    '09:12:05 diagnostico:ver',
  ],
};

/**
 * It lists its datos by hand instead of spreading COMPU, because this computer is a Mac and the
 * Linux, WSL and processor rows describe a Windows one.
 */
const actualizacion: Diagnostic = {
  origen: 'actualizacion',
  falla: 'No se instaló la versión 0.0.5: al abrir Varemo otra vez, seguía en la 0.0.4.',
  datos: {
    varemo: COMPU.varemo,
    sistema: 'macOS 15.6 (arm64) · Chrome 141 · 16 GB',
    memoria: '16 GB; libres 3.2 GB',
    espacio: '201.4 GB (pide 5)',
    de: '0.0.4',
    a: '0.0.5',
    paso: 'al instalarla',
    por: 'al cerrar Varemo',
    codigo: 'sin código',
    canal: 'el de todos',
  },
  preparar: [],
  app: [
    '08:58:40 cierre: la persona cerró Varemo',
    '08:59:12 actualizar: se instala al cerrar',
    '09:01:03 abrir: sigue en la versión de antes',
  ],
  actualizador: [
    'Checking for update',
    'Found version 0.0.5',
    'Downloading update',
    'Update downloaded',
    'Install on quit is set',
    'Quit requested',
    'Install did not start',
  ],
};

export function ejemplo(origen: Origen = 'preparar'): Armado {
  // For «papel» neither key exists, so the result is preparar with origen set to «papel». The copy
  // is shallow: its lists and datos are still the shared ones.
  const suyo = { respaldo, actualizacion }[origen as string] ?? { ...preparar, origen };
  // A comment has no failure to tell, so falla is taken out altogether rather than left as
  // undefined. The count is 0 because nothing was cleaned to make these examples.
  if (origen !== 'comentario') return { diagnostico: suyo, quitados: 0 };
  const { falla: _, ...sinFalla } = suyo;
  return { diagnostico: sinFalla, quitados: 0 };
}
