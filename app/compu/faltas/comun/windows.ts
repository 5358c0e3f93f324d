// Lo que Windows dice de la compu: si puede correr Linux y, si no, cómo se arregla en esa marca.
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { DE_MARCA, MICROSOFT } from './ligas.ts';
import type { Virtualizacion } from './revision.ts';

/** Lo que Windows no dejó leer viene en null. */
export interface WindowsProbe {
  hipervisor: boolean | null;
  firmware: boolean | null;
  /** El código de Microsoft: 0 de 32 bits, 9 de 64, 12 ARM. */
  arquitectura: number | null;
  procesador: string;
  fabricanteProcesador: string;
  marca: string;
  modelo: string;
  /** 2 es una laptop. */
  tipo: number | null;
  /** La instalada, en bytes: puede ser más que la que Windows reporta. */
  memoria: number;
  sistema: string;
  /** Sus nombres, separados con «|»; null si no se pudo preguntar. */
  antivirus: string | null;
}

const texto = (valor: unknown) => (typeof valor === 'string' ? valor.trim() : '');
const numero = (valor: unknown) => (typeof valor === 'number' ? valor : null);
const siNo = (valor: unknown) => (typeof valor === 'boolean' ? valor : null);

export function leerSondaWindows(salida: string | null): WindowsProbe | null {
  try {
    const dicho: unknown = JSON.parse((salida ?? '').trim().split('\n').at(-1)!);
    if (!esRegistro(dicho)) return null;
    return {
      hipervisor: siNo(dicho.hipervisor),
      firmware: siNo(dicho.firmware),
      arquitectura: numero(dicho.arquitectura),
      procesador: texto(dicho.procesador),
      fabricanteProcesador: texto(dicho.fabricanteProcesador),
      marca: texto(dicho.marca),
      modelo: texto(dicho.modelo),
      tipo: numero(dicho.tipo),
      memoria: numero(dicho.memoria) ?? 0,
      sistema: texto(dicho.sistema),
      antivirus: typeof dicho.antivirus === 'string' ? dicho.antivirus : null,
    };
  } catch {
    return null;
  }
}

const MAQUINA_VIRTUAL = /virtual|vmware|qemu|kvm|xen|parallels|bochs/i;

const equipo = ({ marca, modelo }: WindowsProbe) => [marca, modelo].filter(Boolean).join(' ');

/** Primero el hipervisor: con uno corriendo, el procesador dice «apagada» aunque no lo esté. */
export function virtualizacion(
  sonda: WindowsProbe | null,
): Pick<Virtualizacion, 'estado' | 'razon'> {
  if (sonda?.hipervisor)
    return {
      estado: 'si',
      razon: MAQUINA_VIRTUAL.test(equipo(sonda))
        ? 'es una máquina virtual: no se puede saber si trae la anidada; si Linux no arranca, la preparación lo dice'
        : 'Windows ya corre sobre su hipervisor (por eso el dato del procesador sale apagado)',
    };
  if (sonda?.firmware) return { estado: 'si', razon: 'el procesador la trae prendida' };
  // Lo que Windows no deja leer no está apagado: no se sabe.
  if (sonda?.hipervisor !== false || sonda.firmware !== false)
    return { estado: 'no-se', razon: 'no se pudo preguntar a Windows' };
  return {
    estado: 'no',
    razon: 'sin hipervisor y con la virtualización del procesador apagada',
  };
}

function deAsus({ procesador, fabricanteProcesador, tipo }: WindowsProbe): string {
  if (/amd/i.test(fabricanteProcesador) || /amd|ryzen/i.test(procesador)) return DE_MARCA.asusAmd;
  return tipo === 2 ? DE_MARCA.asusLaptop : DE_MARCA.asusEscritorio;
}

/** Las instrucciones de quien hizo la compu. */
export function marcaDe(
  sonda: WindowsProbe | null,
): Pick<Virtualizacion, 'marca' | 'liga' | 'nota'> {
  const { marca = '', modelo = '' } = sonda ?? {};
  if (/microsoft/i.test(marca) && /surface/i.test(modelo))
    return {
      marca: 'Surface',
      liga: MICROSOFT,
      nota: 'En las Surface ya viene prendida: si aquí sale apagada, revisa con quien administra tu compu.',
    };
  if (/acer/i.test(marca)) return { marca: 'Acer', liga: DE_MARCA.acer };
  if (sonda && /asus/i.test(marca)) return { marca: 'ASUS', liga: deAsus(sonda) };
  if (/dell/i.test(marca)) return { marca: 'Dell', liga: DE_MARCA.dell };
  if (/^hp\b|hewlett/i.test(marca)) return { marca: 'HP', liga: DE_MARCA.hp };
  if (/lenovo/i.test(marca)) return { marca: 'Lenovo', liga: DE_MARCA.lenovo };
  return { marca: null, liga: MICROSOFT };
}

/** Lo que la persona le manda a quien administra su compu. */
export function mensajeSistemas(sonda: WindowsProbe | null, sistema: string): string {
  const datos = [
    ['Compu', sonda && equipo(sonda)],
    ['Procesador', sonda?.procesador],
    ['Sistema', sistema],
  ].flatMap(([que, dato]) => (dato ? `${que}: ${dato}` : []));
  return [
    'Hola. Para instalar Varemo necesito que se prenda la virtualización del procesador en mi compu (Intel VT-x o AMD-V/SVM, en la UEFI o BIOS). Varemo trabaja dentro de Linux con WSL2, que la necesita. Al preparar Linux, Varemo también activa la “Plataforma de máquina virtual” de Windows y pide un permiso de administrador una vez.',
    datos.join(' · '),
    'Para comprobarlo: Administrador de tareas › Rendimiento › CPU › “Virtualización: Habilitado”. ¡Gracias!',
  ].join('\n');
}

/** El número de la compilación en «10.0.22631»; 0 si no lo trae. */
export const compilacion = (version: string): number => Number(version.split('.')[2]) || 0;

export function nombreSistema(
  plataforma: string,
  version: string,
  sonda: WindowsProbe | null,
): string {
  if (plataforma === 'darwin') return `macOS ${version}`.trim();
  if (plataforma !== 'win32') return version || 'Linux';
  const numero = compilacion(version);
  const suyo = /windows/i.test(sonda?.sistema ?? '') && sonda!.sistema.replace(/^Microsoft /, '');
  const nombre = suyo || (numero >= 22_000 ? 'Windows 11' : 'Windows 10');
  return `${nombre} (compilación ${numero || '?'})`;
}
