// En cuál año de una auditoría se trabaja. Lo dice quien lo pide, al pedirlo, y acompaña a todo lo que se haga por
// eso aunque haya que esperar: los programas del plugin también lo reciben. Lo que corre solo lo dice él mismo.
//
//   for (const ejercicio of await abiertosDe(trabajo, alta))
//     await enElAno(trabajo, ejercicio, () => programa('espejo.py', …, { cwd: trabajo }));
import { AsyncLocalStorage } from 'node:async_hooks';
import { join } from 'node:path';
import { siCambio } from '../../carpetas/principal/si_cambio.ts';
import type { Linux } from '../../linux/principal/tipos.ts';
import { comoTrabajo, type Trabajo } from '../../puente/comun/trabajo.ts';
import { ejerciciosDe, seTrabaja } from '../comun/altas.ts';
import { esRegistro } from '../comun/formas.ts';
import type { Alta } from '../comun/registros.ts';

interface Cual {
  carpeta: string;
  ejercicio: string | null;
}

const pedido = new AsyncLocalStorage<Cual>();

export const enElAno = <T>(carpeta: string, ejercicio: string | null, hacer: () => T): T =>
  pedido.run({ carpeta, ejercicio }, hacer);

/** El año en que se pidió lo que se está haciendo en esa auditoría; null si no se dijo. */
export function anoPedido(carpeta: string | null | undefined): string | null {
  const suyo = pedido.getStore();
  return suyo !== undefined && suyo.carpeta === carpeta ? suyo.ejercicio : null;
}

export interface ConSuAnoEnVista {
  ejercicioEnVista: (trabajo: string) => Promise<string | null>;
}

/** Lo que corre solo con la auditoría que se ve: en el año pedido o, si nadie lo dijo, en el que se ve de ella. */
export const enElQueSeVe = async <T>(
  carpeta: string,
  { ejercicioEnVista }: ConSuAnoEnVista,
  hacer: () => Promise<T>,
): Promise<T> => enElAno(carpeta, anoPedido(carpeta) ?? (await ejercicioEnVista(carpeta)), hacer);

/** Lo que le dice a un programa, o a una sesión que es de un solo año, cuál es; vacío si nadie lo dijo. */
export const entornoDelAno = (
  carpeta: string | undefined,
  ejercicio: string | null | undefined,
  linux: Pick<Linux, 'activo' | 'aLinux'>,
): NodeJS.ProcessEnv =>
  carpeta && ejercicio
    ? { VAREMO_EN: comoTrabajo(linux.activo() ? linux.aLinux(carpeta) : carpeta, ejercicio) }
    : {};

/** La auditoría de esa carpeta en el año en que se pidió, como la conoce la página. */
export const enSuAno = (carpeta: string): Trabajo => comoTrabajo(carpeta, anoPedido(carpeta));

/** El pedido o, en la que sólo lleva uno, ése. Con varios y sin que nadie diga cuál, null: nunca se adivina. */
export function ejercicioDe(carpeta: string, alta: Alta | null): string | null {
  const suyos = ejerciciosDe(alta);
  const dicho = anoPedido(carpeta);
  if (dicho !== null) return suyos.includes(dicho) ? dicho : null;
  return suyos.length === 1 ? suyos[0]! : null;
}

/** Los que tienen su legajo cerrado, sin ningún cambio en marcha. */
const cerradosDe = siCambio(dicho => {
  const ejercicios = esRegistro(dicho) && esRegistro(dicho.ejercicios) ? dicho.ejercicios : {};
  return Object.keys(ejercicios).filter(ejercicio => !seTrabaja(ejercicios[ejercicio]));
});

/** Los años de esa auditoría en que ya no se trabaja. */
export const anosCerrados = (trabajo: string): Promise<readonly string[]> =>
  cerradosDe(join(trabajo, '_control', 'avance.json'));

/** El año en que se pidió ya tiene cerrado su legajo. */
export async function yaCerro(trabajo: string): Promise<boolean> {
  const ejercicio = anoPedido(trabajo);
  if (ejercicio === null) return false;
  return (await anosCerrados(trabajo)).includes(ejercicio);
}

/** Los años en que todavía se trabaja, del más viejo al más nuevo. */
export async function abiertosDe(trabajo: string, alta: Alta | null): Promise<string[]> {
  const suyos = ejerciciosDe(alta);
  if (suyos.length < 2) return suyos;
  const cerrados = await anosCerrados(trabajo);
  return suyos.filter(uno => !cerrados.includes(uno));
}
