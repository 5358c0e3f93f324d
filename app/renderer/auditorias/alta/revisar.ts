// El alta se revisa sola mientras se escribe: sólo se pinta la última respuesta, y nada se guarda sin
// estar revisado.
import type { AltaCheck } from '../../../comun/auditorias/registros.ts';
import { vistaActual } from '../../marco/vistas.ts';
import { varemo } from '../../puente.ts';
import { formulario } from './estado.ts';

/** Cada cuánto se vuelve a preguntar por una carpeta que no contesta. */
const OTRA_VEZ = 3000;
/** Y por lo que viene en camino. */
const PRONTO = 400;

let pintar: (revision: AltaCheck | null) => void = () => {};
let reloj: ReturnType<typeof setTimeout> | undefined;
let turno = 0;
let enCurso: Promise<void> | null = null;
let detenida = false;

/** Quien pinta cada revisión. */
export const alRevisar = (f: typeof pintar): void => {
  pintar = f;
};

async function empezar(): Promise<void> {
  clearTimeout(reloj);
  reloj = undefined;
  const este = ++turno;
  const revision = await varemo.revisarAlta(formulario()).catch(() => null);
  if (este !== turno || detenida) return;
  enCurso = null;
  pintar(revision);
  const otraVez = revision?.porLlegar ? PRONTO : revision?.calladas && OTRA_VEZ;
  if (otraVez && !reloj) reloj = setTimeout(() => vistaActual === 'alta' && revisarAlta(), otraVez);
}

/** Revisa el alta después de esa pausa; la que estuviera esperando ya no corre. */
export function revisarAlta(ms = 0): void {
  clearTimeout(reloj);
  reloj = setTimeout(() => {
    enCurso = empezar();
  }, ms);
}

/** Acaba cuando lo que está escrito ya se revisó y se pintó. */
export async function alDia(): Promise<void> {
  if (reloj) enCurso = empezar();
  while (enCurso) await enCurso;
}

/** Mientras se guarda, ninguna revisión cambia lo que se ve. */
export function detener(si: boolean): void {
  detenida = si;
  clearTimeout(reloj);
  reloj = undefined;
  enCurso = null;
  turno++;
}
