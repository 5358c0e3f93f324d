// El panel de la auditoría abierta. Cada tema pinta lo suyo y sólo cuando cambió lo que mira:
//
//   export const pintores: readonly Pintor[] = [
//     { de: ['avance', 'corridas'], pintar: visor => ponerFilas($('#lista')!, papelesDe(visor), …) },
//   ];
//
// y se suma, en su lugar, a `tabla.ts`. Lo que además depende de otra cosa (el chat, el límite) pide
// `repintarVisor('avance')` cuando esa cosa cambia.
//
// También pinta la copia de una que lleva otra compu (`copia.ts`). Mientras, lo de la abierta se guarda y no se ve.

import type { CambiosDelPanel, ClaveDelPanel, VisorRecord } from '../../../casa/comun/claves.ts';
import { alCambiarVista } from '../../marco/renderer/vistas.ts';
import { soltarAperturas } from '../../piezas/renderer/botones/abrir.ts';
import { soltarEsperas } from '../../piezas/renderer/botones/espera.ts';
import { filasDe } from '../../piezas/renderer/filas_vivas.ts';
import { $ } from '../../piezas/renderer/nodo.ts';
import { llavesDePlegados, reabrirPlegados } from '../../piezas/renderer/pliegues/plegados.ts';
import { cerrarTodo } from '../../piezas/renderer/pliegues/pliegues.ts';
import { cerrarPreguntas } from '../../piezas/renderer/pregunta/pregunta.ts';
import { olvidarLoDe } from '../../piezas/renderer/teclado/lugar.ts';
import { sinMoverElFoco } from '../../piezas/renderer/teclado/quieto.ts';
import type { Trabajo } from '../../puente/comun/tabla.ts';
import { varemo } from '../../puente/renderer/puente.ts';
import type { SoloVer } from '../comun/copia.ts';
import { enDespacho, ponerEnDespacho, ponerSoloVer, soloVer } from './copia.ts';
import { conLaManoQuieta, seguirLaMano } from './mano.ts';

export interface Pintor {
  /** Las claves que mira. Se pinta al abrir la auditoría y cuando alguna cambia. */
  de: readonly ClaveDelPanel[];
  /** Es de la auditoría abierta aunque se vea una copia: lo suyo está en el chat, o sale solo. */
  deLaAbierta?: true;
  pintar(visor: VisorRecord): void;
}

/** La auditoría abierta en esta compu, siempre al día; null sin ninguna. */
export let abierta: VisorRecord | null = null;

/** Lo que se ve: la abierta, o la copia que se abrió del despacho. Null sin ninguna. */
export let visor: VisorRecord | null = null;

/** Se está en una auditoría, o en su copia; en la lista del despacho, en ninguna. */
export const enUnaAuditoria = (): boolean => visor !== null && (soloVer !== null || !enDespacho);

let tabla: readonly Pintor[] = [];

const alPintar: ((visor: VisorRecord | null) => void)[] = [];

/** Corre después de pintar, también cuando ya no hay auditoría abierta. */
export const alPintarVisor = (f: (visor: VisorRecord | null) => void): void =>
  void alPintar.push(f);

const alCambiar: (() => void)[] = [];

/** Corre antes de pintar otra auditoría: lo que la persona tenía a medias en el panel de una no pasa a la otra. */
export const alDejarDeVer = (f: () => void): void => void alCambiar.push(f);

/** Con otra vista encima el panel no se mueve: espera a que se vea. */
let porSubir = false;

function subir(): void {
  const panel = $('#visor')!;
  porSubir = !panel.checkVisibility();
  panel.scrollTo({ top: 0, behavior: 'instant' });
}

/** La última que se vio. */
let deCual: string | undefined;

/** `sigue`: es la misma auditoría, que pasó a otra compu. Quien la lee se queda donde va. */
function dejarLaAnterior(trabajo: string | undefined, sigue = false): void {
  // Sin ninguna abierta todavía no es otra: la de ejemplo se rehace y vuelve.
  if (trabajo === undefined || deCual === trabajo) return;
  deCual = trabajo;
  if (!sigue) {
    // Aquí y no después: lo que la persona abra en cuanto ve la suya se queda abierto.
    cerrarTodo();
    olvidarLoDe($('#visor')!);
    subir();
  }
  soltarEsperas($('#visor')!);
  soltarAperturas();
  filasDe(trabajo);
  for (const f of alCambiar) f();
}

function pintarUno(pintor: Pintor, suyo: VisorRecord): void {
  try {
    pintor.pintar(suyo);
  } catch (error) {
    // Una tarjeta que falla no deja sin pintar a las demás.
    varemo.anotar(`panel: ${pintor.de[0]}: ${error instanceof Error ? error.message : error}`);
  }
}

/** Pinta lo que mira alguna de esas claves, sin cerrar ni mover lo que la persona tiene abierto. */
const pintar = (claves: ReadonlySet<string>, como: { seVe?: boolean } = {}): void =>
  sinMoverElFoco(() => pintarLasQue(claves, como));

function pintarLasQue(claves: ReadonlySet<string>, { seVe = true }: { seVe?: boolean }): void {
  const ahora = visor;
  const tocan = tabla.filter(({ de }) => de.some(clave => claves.has(clave)));
  if (abierta) for (const uno of tocan) if (uno.deLaAbierta) pintarUno(uno, abierta);
  if (!seVe) return;
  $('#visor')!.classList.toggle('sin-auditoria', ahora === null);
  if (ahora) {
    const abiertos = llavesDePlegados($('#visor')!);
    for (const uno of tocan) if (!uno.deLaAbierta) pintarUno(uno, ahora);
    reabrirPlegados($('#visor')!, abiertos);
  }
  for (const f of alPintar) f(ahora);
}

const clavesDe = (registro: object | null) => new Set(Object.keys(registro ?? {}));

/** Lo que llegó mientras la persona llevaba el ratón a algo: pintado entonces, picaría el renglón de junto. */
const porRecibir: CambiosDelPanel[] = [];

const recibirLoQueEspera = (): void => {
  for (const cambios of porRecibir.splice(0)) recibir(cambios);
};

function llegaron(cambios: CambiosDelPanel | null): void {
  // Lo de otra auditoría es lo que la persona pidió ver.
  if (cambios === null || cambios.trabajo !== visor?.trabajo) recibirCambios(cambios);
  else if (porRecibir.push(cambios) === 1) conLaManoQuieta(recibirLoQueEspera);
}

/** Espera a que se vea lo que se acaba de hacer. */
export async function panelAlDia(): Promise<void> {
  await varemo.releerVisor().catch(() => {});
  await new Promise<void>(listo => conLaManoQuieta(listo));
  recibirLoQueEspera();
}

/** Lo que llega del proceso principal: lo que cambió o, de otra auditoría, todo. */
export function recibirCambios(cambios: CambiosDelPanel | null): void {
  recibirLoQueEspera();
  recibir(cambios);
}

function recibir(cambios: CambiosDelPanel | null): void {
  if (soloVer && visor && cambios?.trabajo === visor.trabajo) {
    visor = { ...visor, ...cambios };
    pintar(clavesDe(cambios));
    return;
  }
  const misma = cambios !== null && abierta?.trabajo === cambios.trabajo;
  abierta = cambios && ({ ...(misma && abierta), ...cambios } as VisorRecord);
  if (!soloVer) visor = abierta;
  const seVe = !soloVer && !enDespacho;
  if (seVe) dejarLaAnterior(cambios?.trabajo);
  pintar(clavesDe(cambios), { seVe });
}

type ConCopia = VisorRecord & { soloVer?: SoloVer | null };

/** Pinta un panel completo: el de la auditoría abierta o, si trae `soloVer`, el de una copia. */
export function pintarVisor(registro: ConCopia | null): void {
  recibirLoQueEspera();
  if (registro?.soloVer) {
    const { empresa } = registro.soloVer;
    const sigue = soloVer?.empresa === empresa && visor?.ejercicio === registro.ejercicio;
    dejarLaAnterior(registro.trabajo, sigue);
    ponerSoloVer(registro.soloVer);
    visor = registro;
    pintar(clavesDe(registro));
    return;
  }
  // El despacho sigue a la vista: lo de la abierta espera a que se salga de él.
  if (!enDespacho) ponerSoloVer(null);
  abierta = null;
  recibirCambios(registro);
}

/** La lista del despacho toma el lugar del panel; de la copia que se veía no queda nada a medias. */
export function verDespacho(): void {
  if (soloVer) cerrarPreguntas();
  ponerEnDespacho(true);
  ponerSoloVer(null);
  visor = abierta;
}

/** De regreso a la auditoría abierta, como va ahora. */
export function dejarDespacho(): void {
  if (!enDespacho && !soloVer) return;
  ponerEnDespacho(false);
  ponerSoloVer(null);
  visor = abierta;
  if (abierta) dejarLaAnterior(abierta.trabajo);
  else cerrarPreguntas();
  pintar(clavesDe(abierta));
}

/** Lo que se acaba de anotar se ve así desde ahora, sin ofrecerlo otra vez mientras el panel lo vuelve a leer. */
export function verYa<C extends ClaveDelPanel>(
  trabajo: Trabajo,
  clave: C,
  como: (antes: NonNullable<VisorRecord[C]>) => VisorRecord[C],
): void {
  recibirLoQueEspera();
  const antes = visor?.trabajo === trabajo ? visor[clave] : null;
  if (antes) recibirCambios({ trabajo, [clave]: como(antes) });
}

/** Otra vez lo que mira esas claves: cambió algo que no está en el panel. */
export const repintarVisor = (...claves: ClaveDelPanel[]): void => {
  if (visor) pintar(new Set(claves), { seVe: !enDespacho || soloVer !== null });
};

/** La persona cerró lo que tenía a medias, y con eso se pinta lo que esperaba. */
export function pintarLoQueLlego(): void {
  recibirLoQueEspera();
  if (visor) pintar(clavesDe(visor), { seVe: !enDespacho || soloVer !== null });
}

/** Lo que la vuelta avisó antes de que la página tuviera el panel es más nuevo; lo demás sólo viene en él. */
export function completar(registro: VisorRecord): void {
  const ya: object | null = abierta;
  if (!ya || abierta?.trabajo !== registro.trabajo) return;
  const faltan = Object.entries(registro).filter(([clave]) => !(clave in ya));
  if (faltan.length > 0)
    recibirCambios({ ...Object.fromEntries(faltan), trabajo: registro.trabajo });
}

export function iniciarVisor(pintores: readonly Pintor[]): void {
  tabla = pintores;
  alCambiarVista(() => porSubir && subir());
  varemo.alVisor(llegaron);
  seguirLaMano();
  void varemo.visor().then(registro => {
    if (abierta === null) recibirCambios(registro);
    else if (registro) completar(registro);
  });
}
