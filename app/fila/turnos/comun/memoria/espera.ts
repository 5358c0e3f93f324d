// Los papeles que esperan memoria libre: cuándo se avisa y qué se dice.
import { esRegistro } from '../../../../cimientos/nucleo/comun/formas.ts';
import { enumerar } from '../../../../cimientos/texto/comun/enumerar.ts';
import { consejos } from './compu_chica.ts';

const MINUTO = 60_000;
/** Lo que un papel espera antes de que se le avise a la persona. */
const ESPERA_AVISO = 5 * MINUTO;

/** Un papel de la fila que espera memoria. */
export interface MemoryWaiter {
  llave: string;
  papel: string;
  /** La carpeta de trabajo de su auditoría. */
  trabajo: string;
  ejercicio: string;
  desde: string;
  corrida: string | null;
}

export interface AvisoDeMemoria {
  papeles: readonly MemoryWaiter[];
  /** El que lleva más esperando. */
  primero: MemoryWaiter;
}

/** Una aplicación abierta que ocupa mucha memoria; `tamano` viene en palabras. */
export interface OpenApp {
  nombre: string;
  bytes: number;
  tamano: string;
}

/** La clave `memoria` del panel. */
export interface MemoryWaitNotice {
  texto: string;
  apps: string | null;
  reinicia: string;
  /** El papel que arranca con «Arrancar ya». */
  llave: string;
}

/** La clave `memoriaFila` del panel: lo que dice el renglón de un papel en la fila. */
export interface MemoriaFila {
  ocupa: string | null;
  cierra: string;
}

/** Los que esperan memoria, de lo que contestó la fila. */
export function esperanMemoria(respuesta: unknown): MemoryWaiter[] {
  const esperan = esRegistro(respuesta) ? respuesta.esperan : null;
  if (!Array.isArray(esperan)) return [];
  const texto = (valor: unknown) => String(valor ?? '');
  return esperan
    .filter(uno => esRegistro(uno) && uno.tipo === 'memoria' && Date.parse(texto(uno.desde)) > 0)
    .map(({ llave, papel, trabajo, ejercicio, desde, corrida }) => ({
      llave: texto(llave),
      papel: texto(papel),
      trabajo: texto(trabajo),
      ejercicio: texto(ejercicio),
      desde: texto(desde),
      corrida: corrida ? texto(corrida) : null,
    }));
}

const esperaDe = ({ llave, desde }: MemoryWaiter) => `${llave}@${desde}`;

/**
 * Si hay que avisar, y si con una notificación: una sola por espera, aunque se le sumen papeles o la
 * aplicación se cierre. `avisadas` son las esperas de las que ya se notificó.
 */
export function revisarEspera(
  papeles: readonly MemoryWaiter[],
  avisadas: readonly string[],
  ahora: number,
): { aviso: AvisoDeMemoria | null; notificar: boolean; avisadas: string[] } {
  const desde = (uno: MemoryWaiter) => Date.parse(uno.desde);
  const primero = papeles.toSorted((a, b) => desde(a) - desde(b))[0];
  const larga = primero !== undefined && ahora - desde(primero) >= ESPERA_AVISO;
  const esperas = papeles.map(esperaDe);
  const sigue = esperas.some(una => avisadas.includes(una));
  return {
    aviso: larga ? { papeles, primero } : null,
    notificar: larga && !sigue,
    avisadas: sigue || larga ? esperas : [],
  };
}

function cuantoLleva(desde: string, ahora: number): string {
  const minutos = Math.max(1, Math.floor((ahora - Date.parse(desde)) / MINUTO));
  const [horas, resto] = [Math.floor(minutos / 60), minutos % 60];
  return [horas && `${horas} h`, resto && `${resto} min`].filter(Boolean).join(' ');
}

const ultimaCarpeta = (ruta: string) => ruta.split(/[/\\]/).findLast(Boolean) ?? '';

/** La auditoría que no es la que se ve, o el año; vacío si es ése. */
function deCual({ trabajo, ejercicio }: MemoryWaiter, { abierta, ano }: ALaVista): string {
  const suya = ultimaCarpeta(trabajo);
  if (suya && suya !== ultimaCarpeta(abierta ?? '')) return ` (de ${suya})`;
  return ejercicio && ano && ejercicio !== ano ? ` (de ${ejercicio})` : '';
}

/** «“Arqueo de caja” lleva 7 min esperando». */
function quienEspera({ papeles, primero }: AvisoDeMemoria, ahora: number, vista?: ALaVista) {
  const lleva = cuantoLleva(primero.desde, ahora);
  if (papeles.length > 1) return `${papeles.length} papeles llevan ${lleva} esperando`;
  return `“${primero.papel}”${vista ? deCual(primero, vista) : ''} lleva ${lleva} esperando`;
}

const loQueOcupa = (apps: readonly OpenApp[]) =>
  apps.length > 0
    ? `Lo que más ocupa ahora: ${enumerar(apps.map(({ nombre, tamano }) => `${nombre} (${tamano})`))}.`
    : null;

interface ALaVista {
  /** La carpeta de trabajo de la auditoría a la vista. */
  abierta: string | null;
  /** Y en cuál de sus años. */
  ano: string | null;
}

interface Momento extends ALaVista {
  /** Las aplicaciones que más ocupan; vacía si no se sabe. */
  apps: readonly OpenApp[];
  ahora: number;
  /** Los días que lleva prendida la compu. */
  dias: number | null;
  esWindows: boolean;
}

export function paraElVisor(aviso: AvisoDeMemoria, momento: Momento): MemoryWaitNotice {
  const { apps, ahora, dias, esWindows } = momento;
  const cierras = apps.length > 0 ? 'una de las apps de abajo' : 'lo que no uses';
  const [solos, cual] =
    aviso.papeles.length > 1
      ? ['arrancan solos', 'arranca el primero']
      : ['arranca solo', 'lo arranca'];
  return {
    texto: `${quienEspera(aviso, ahora, momento)}: esta compu tiene mucho abierto y no le queda memoria libre. Si cierras ${cierras}, ${solos}; si no, “Arrancar ya” ${cual} aunque la compu vaya lenta, o déjala trabajando en la noche.`,
    apps: loQueOcupa(apps),
    reinicia: consejos(dias, esWindows)[1],
    llave: aviso.primero.llave,
  };
}

export const paraElRenglon = (apps: readonly OpenApp[]): MemoriaFila => ({
  ocupa: loQueOcupa(apps),
  cierra: `Si cierras ${apps.length > 0 ? 'una de esas apps' : 'lo que no uses'}, arranca solo en uno o dos minutos: la compu tarda en soltar la memoria.`,
});

export const paraLaNotificacion = (aviso: AvisoDeMemoria, ahora: number) => ({
  titulo:
    aviso.papeles.length > 1
      ? 'Tus papeles esperan memoria libre'
      : 'Tu papel espera memoria libre',
  texto: `${quienEspera(aviso, ahora)}: la compu tiene mucho abierto. Cierra lo que no uses, o déjala trabajando en la noche.`,
});
