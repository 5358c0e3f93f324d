// El alta se revisa sola mientras se escribe: sólo se pinta la última respuesta, y nada se guarda sin
// estar revisado.

import { vistaActual } from '../../../../cimientos/marco/renderer/vistas.ts';
import type { AltaCheck } from '../../../../cimientos/nucleo/comun/alta.ts';
import { varemo } from '../../../../cimientos/puente/renderer/puente.ts';
import { anotarAlta, formulario } from './estado.ts';

/** Cada cuánto se vuelve a preguntar por una carpeta que no contesta. */
const OTRA_VEZ = 3000;
/** Y por lo que viene en camino. */
const PRONTO = 400;
/** La que tarda más se dice: si no, se sigue leyendo que falta lo que se acaba de escoger. */
const SE_NOTA = 300;

let pintar: (revision: AltaCheck | null) => void = () => {};
let alTardar = () => {};
/** Un cambio que espera su pausa. */
let reloj: ReturnType<typeof setTimeout> | undefined;
/** La vuelta que se da por lo que no había llegado. */
let repaso: ReturnType<typeof setTimeout> | undefined;
let tarda: ReturnType<typeof setTimeout> | undefined;
let turno = 0;
let enCurso: Promise<void> | null = null;
let detenida = false;

/** Quien pinta cada revisión, y quien dice que se está revisando. */
export function alRevisar(f: typeof pintar, siTarda: typeof alTardar): void {
  pintar = f;
  alTardar = siTarda;
}

function quitarRelojes(): void {
  clearTimeout(reloj);
  clearTimeout(repaso);
  reloj = undefined;
}

async function empezar(): Promise<void> {
  quitarRelojes();
  const este = ++turno;
  const revision = await varemo.revisarAlta(formulario()).catch(() => null);
  if (este !== turno) return;
  enCurso = null;
  if (!detenida) ponerRevision(revision);
}

/** Pinta una revisión; si algo no había contestado, en un momento se pregunta otra vez. */
export function ponerRevision(revision: AltaCheck | null): void {
  clearTimeout(tarda);
  pintar(revision);
  // Que no se haya podido revisar también puede pasar: una compu muy ocupada no alcanza a contestar.
  const otraVez = revision?.porLlegar ? PRONTO : (!revision || revision.calladas) && OTRA_VEZ;
  if (otraVez) repaso = setTimeout(() => vistaActual === 'alta' && programar(0), otraVez);
}

function programar(ms: number): void {
  quitarRelojes();
  reloj = setTimeout(() => {
    enCurso = empezar();
  }, ms);
}

/** Revisa el alta después de esa pausa; la que estuviera esperando ya no corre. */
export function revisarAlta(ms = 0): void {
  // Lo que llega cuando ya se salió no es algo que se haya dejado a medias.
  if (vistaActual === 'alta') anotarAlta();
  clearTimeout(tarda);
  if (!detenida) tarda = setTimeout(alTardar, ms + SE_NOTA);
  programar(ms);
}

/** Acaba cuando lo que está escrito ya se revisó y se pintó. */
export async function alDia(): Promise<void> {
  while (reloj || enCurso) {
    if (reloj) enCurso = empezar();
    await enCurso;
  }
}

/** Mientras se guarda, ninguna revisión cambia lo que se ve. */
export function detener(si: boolean): void {
  detenida = si;
  clearTimeout(tarda);
  quitarRelojes();
  enCurso = null;
  turno++;
}
