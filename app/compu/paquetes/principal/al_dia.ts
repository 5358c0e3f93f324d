// Poner al día los paquetes de Python: se mira qué hay, se baja sólo lo que falte y se vuelve a mirar.
import { type Falta, faltan, leerSonda, pedidos, SONDA } from './lista.ts';

const TOPE_SONDA = 60_000;
const TOPE_PIP = 10 * 60_000;

export interface Corrio {
  /** -1 si no arrancó o se le acabó el tiempo. */
  codigo: number;
  salida: string;
}
/** `enOtro`: en uno nuevo, que toma el lugar del de siempre si todo salió bien. */
export type CorrerPython = (
  args: readonly string[],
  tope: number,
  enOtro?: boolean,
) => Promise<Corrio>;

export type Resultado =
  /** No se pudo preguntar: no se dice ni se baja nada. */
  | { estado: 'no-se' }
  | { estado: 'bien'; instalo: boolean }
  | { estado: 'fallo'; faltan: readonly Falta[]; codigo: number; salida: string };

export const ordenPip = (ruta: string): string[] => [
  '-m',
  'pip',
  'install',
  '-q',
  '--disable-pip-version-check',
  '-r',
  ruta,
];

export async function ponerAlDia({
  requisitos,
  ruta,
  correr,
  alEmpezar,
}: {
  requisitos: string;
  ruta: string;
  correr: CorrerPython;
  alEmpezar?: (faltan: readonly Falta[]) => void;
}): Promise<Resultado> {
  const pide = pedidos(requisitos, 'linux');
  async function mirar(): Promise<Falta[] | null> {
    const { codigo, salida } = await correr(['-c', SONDA], TOPE_SONDA);
    const hay = codigo === 0 ? leerSonda(salida) : null;
    return hay && faltan(pide, hay);
  }
  const antes = await mirar();
  if (!antes) return { estado: 'no-se' };
  if (antes.length === 0) return { estado: 'bien', instalo: false };
  alEmpezar?.(antes);
  const pip = await correr(ordenPip(ruta), TOPE_PIP, true);
  // Decide lo que haya quedado, no lo que diga pip.
  const quedan = (await mirar()) ?? antes;
  return quedan.length > 0
    ? { estado: 'fallo', faltan: quedan, ...pip }
    : { estado: 'bien', instalo: true };
}
