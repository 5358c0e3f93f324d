// ¿Sirve esta compu? De lo que se midió sale qué le falta. Lo que no se pudo medir no es una falta, pero
// se dice: nadie da por bueno lo que no se revisó.
import { memoriaEnGb } from '../../../cimientos/programas/comun/agentes.ts';
import { antivirusQueRevisa, nombresAntivirus } from './antivirus.ts';
import {
  type EnDonde,
  faltaAntivirus,
  faltaAplicaciones,
  faltaArchivos,
  faltaEspacio,
  faltaMemoria,
  faltaPausa,
  faltaProcesador,
  faltaPython,
  faltaSistema,
  faltaVirtualizacion,
} from './faltas.ts';
import type { ClaveDeFalta, ComputerCheck, ComputerFault, PythonProbe } from './revision.ts';
import {
  compilacion,
  marcaDe,
  mensajeSistemas,
  nombreSistema,
  virtualizacion,
  type WindowsProbe,
} from './windows.ts';

export const GB = 2 ** 30;
export const MEMORIA_MINIMA = 8;
const MAC_MINIMA = 13;
/** Windows 10 versión 2004. */
const WINDOWS_MINIMA = 19_041;
/** Los GB libres que se piden. */
export const ESPACIO: Readonly<Record<EnDonde, number>> = {
  mac: 5,
  windows: 3,
  windowsSinLinux: 8,
  linux: 5,
};

export interface LoMedido {
  plataforma: string;
  /** En bytes; 0 si no se supo. */
  memoria: number;
  /** En bytes; null si no se supo. */
  libre: number | null;
  /** La del sistema: «14.6.1», «10.0.22631». */
  version: string;
  linuxListo: boolean;
  sonda: WindowsProbe | null;
  dias: number;
  /** Sin esto, no se preguntó por él; null si la compu no tiene. */
  python?: PythonProbe | null;
  /** Corre desde la carpeta Aplicaciones; null si no se preguntó. */
  enAplicaciones: boolean | null;
  /** Los archivos de la aplicación que no están; null si no se pudo ver. */
  archivos: readonly string[] | null;
  /** Los que se sabe que hay, aunque esta vez no se le haya preguntado a Windows. */
  antivirus: readonly string[];
  /** La falta de los paquetes de Python, si faltan. */
  paquetes: ComputerFault | null;
  /** El antivirus que se quedó en pausa. */
  pausa: string | null;
}

type Veredicto = Omit<ComputerCheck, 'avisado' | 'linux' | 'python'>;

const DE_32_BITS = 0;
const ARM = 12;

/** Con lo mismo que faltaba cuando la persona escogió seguir, no se le vuelve a preguntar. */
export const firmaDe = (faltas: readonly ComputerFault[]): string =>
  faltas
    .map(({ clave }) => clave)
    .sort()
    .join('|');

/** La persona ya escogió seguir con esto mismo; lo que esta vez no se pudo ver, cuenta como estaba. */
export function yaSiguio(
  { faltas, bloquea, sinSaber, antivirus }: Veredicto,
  conFirma: unknown,
): boolean {
  if (faltas.length === 0 || bloquea || typeof conFirma !== 'string') return false;
  const hay = faltas.map(({ clave }) => clave);
  const sinVer = [...sinSaber, ...(antivirus ? [] : ['antivirus'])];
  const antes = conFirma.split('|');
  return (
    hay.every(clave => antes.includes(clave)) &&
    antes.every(clave => [...hay, ...sinVer].includes(clave))
  );
}

/** Windows reporta menos de la instalada, que es un número par: sin su respuesta, 7.4 son 8. */
const instalada = (memoria: number) => 2 * GB * Math.ceil(memoria / GB / 2);

export function revisar(medido: LoMedido): Veredicto {
  const { plataforma, version, linuxListo, sonda, libre, python } = medido;
  const esWindows = plataforma === 'win32';
  const esMac = plataforma === 'darwin';
  const sinSaber: ClaveDeFalta[] = [];
  const sistema = nombreSistema(plataforma, version, sonda);
  const preguntaWindows = esWindows && !linuxListo;

  const donde: EnDonde = esWindows
    ? linuxListo
      ? 'windows'
      : 'windowsSinLinux'
    : esMac
      ? 'mac'
      : 'linux';
  const necesitaGB = ESPACIO[donde];
  const libreGB = libre === null ? null : Math.round((libre / GB) * 10) / 10;
  const memoriaGB = memoriaEnGb(
    esWindows ? sonda?.memoria || instalada(medido.memoria) : medido.memoria,
  );

  const delSistema = esMac ? Number.parseInt(version, 10) : compilacion(version);
  const minimo = esMac ? MAC_MINIMA : WINDOWS_MINIMA;

  const suya = preguntaWindows ? virtualizacion(sonda) : null;
  const { arquitectura = null } = sonda ?? {};
  const otroProcesador = arquitectura === ARM || arquitectura === DE_32_BITS;

  const antivirus =
    esWindows && sonda?.antivirus != null ? nombresAntivirus(sonda.antivirus) : null;
  const losQueHay = antivirus ?? medido.antivirus;
  const antivirusRevisa = antivirusQueRevisa(losQueHay);
  // En una compu ocupada tarda: eso no es que falte.
  const pythonTarde = !!python && 'tarde' in python;

  if ((esMac || esWindows) && !delSistema) sinSaber.push('sistema');
  if (preguntaWindows && arquitectura === null) sinSaber.push('procesador');
  if (suya?.estado === 'no-se') sinSaber.push('virtualizacion');
  if (pythonTarde) sinSaber.push('python', 'certificados', 'paquetes');
  if (!memoriaGB) sinSaber.push('memoria');
  if (libre === null) sinSaber.push('espacio');
  if (preguntaWindows && !antivirus) sinSaber.push('antivirus');
  if (esWindows && !medido.archivos) sinSaber.push('archivos');

  const faltas = [
    esWindows && faltaArchivos(medido.archivos ?? [], losQueHay, linuxListo),
    medido.paquetes,
    python !== undefined && !pythonTarde && faltaPython(python, !esMac),
    medido.enAplicaciones === false && faltaAplicaciones(),
    (esMac || esWindows) &&
      delSistema > 0 &&
      delSistema < minimo &&
      faltaSistema(sistema, esWindows),
    preguntaWindows && otroProcesador && faltaProcesador(arquitectura === ARM),
    suya?.estado === 'no' && !otroProcesador && faltaVirtualizacion(),
    memoriaGB > 0 && memoriaGB < MEMORIA_MINIMA && faltaMemoria(memoriaGB, medido.dias, esWindows),
    libreGB !== null && libreGB < necesitaGB && faltaEspacio(libreGB, necesitaGB, donde),
    antivirus && antivirusRevisa && faltaAntivirus(antivirusRevisa),
    esWindows && medido.pausa && faltaPausa(medido.pausa),
  ].filter(una => !!una);

  return {
    faltas,
    datos: { memoriaGB, libreGB, necesitaGB, sistema },
    virtualizacion: suya && {
      ...suya,
      ...marcaDe(sonda),
      mensaje: mensajeSistemas(sonda, sistema),
    },
    firma: firmaDe(faltas),
    bloquea: faltas.some(({ bloquea }) => bloquea),
    antivirus,
    antivirusRevisa,
    sinSaber,
  };
}
