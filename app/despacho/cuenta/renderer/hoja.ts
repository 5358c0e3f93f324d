// La hoja "Tu cuenta": lee la cuenta cada vez que se abre y pone las partes que le tocan a la persona.

import type { NetworkNotice } from '../../../cimientos/nube/comun/registros.ts';
import { sinAcceso } from '../../../cimientos/panel/renderer/en_equipo.ts';
import { miNombre } from '../../../cimientos/panel/renderer/en_esta.ts';
import { almacen } from '../../../cimientos/piezas/renderer/almacen.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { desplazarA } from '../../../cimientos/piezas/renderer/desplazar.ts';
import { acomodar } from '../../../cimientos/piezas/renderer/filas_vivas.ts';
import { type Hoja, hojaDe } from '../../../cimientos/piezas/renderer/hojas/hoja.ts';
import {
  abrirSuParte,
  type Parte,
  parteDe,
  plegarParte,
} from '../../../cimientos/piezas/renderer/hojas/partes.ts';
import { $, boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import {
  type ClaveDeParte,
  type Cuenta,
  estadoDeLaHoja,
  partesDeLaCuenta,
  porQueNoSalio,
  renglonDeLaCuenta,
} from '../comun/vista.ts';
import { pintarSinAcceso } from './acceso.ts';
import { unirAlChat } from './chat.ts';
import { armarPartes, hayParte } from './partes.ts';

export const CONECTAR = 'Conectar con mi despacho';
const NO_SE_PUDO: Cuenta = {
  resumen: 'No se pudo revisar',
  error: 'No se pudo revisar tu cuenta. Intenta otra vez en un momento.',
};

/** Lo más que se ve vacía: lo de esta compu no espera a una nube lenta. */
const TARDA = 2000;
const MIENTRAS: Cuenta = {
  resumen: '',
  error: 'Tu despacho tarda en contestar. Mientras, aquí está lo de esta compu.',
};

let hoja: Hoja;
const cuerpo = () => $('#cuenta-cuerpo')!;

/** Escribe el renglón bajo el botón de la barra lateral y lo contesta. */
export function textoBotonCuenta(vista: Cuenta): string {
  const { texto, espera } = renglonDeLaCuenta(vista);
  ponerTexto($('#cuenta-estado')!, texto);
  $('#cuenta-boton')!.dataset.tono = espera ? 'amarillo' : '';
  return texto;
}

async function pegarInvitacion(): Promise<void> {
  if (await abrirCuentaEn(CONECTAR))
    parteDe('cuenta', CONECTAR)?.querySelector<HTMLElement>('textarea, input')?.focus();
}

const alLeer: ((vista: Cuenta) => void)[] = [];

/** Corre cada vez que se lee la cuenta, aunque no se haya podido. */
export const alLeerCuenta = (f: (vista: Cuenta) => void): void => void alLeer.push(f);

/** La última vez no se pudo leer: su renglón lo dice hasta que haya internet. */
let porRevisar = false;

function aplicarAcceso(vista: Cuenta): void {
  porRevisar = !!vista.error && !vista.sinAcceso;
  pintarSinAcceso(vista, hayParte('conectar') ? pegarInvitacion : null);
  // Sin poder revisarla no se sabe si esta compu es de un despacho: se queda lo que se veía.
  if (!vista.error) ponerOculto($('#vacio-invitacion')!, !vista.sinNube);
  for (const f of alLeer) f(vista);
}

/** Esta compu acaba de entrar a un despacho: lo que se ve de él se pone al día, con la hoja como está. */
export function entroAlDespacho({ nombre }: { nombre: string }): Promise<void> {
  // El nombre con el que se firma aquí puede ser de quien tenía antes la compu.
  if (nombre) almacen.setItem('varemo-quien', nombre);
  cuerpo().querySelector(':scope > .aviso-hoja')?.remove();
  return leerRenglon();
}

/** Lo que se dice arriba de las partes. */
function aviso(texto: string, alRevisar?: () => unknown): HTMLElement {
  const caja = nodo('div', 'aviso-hoja');
  caja.role = 'status';
  const revisar = alRevisar && boton('boton-vidrio', 'Volver a revisar', alRevisar);
  return con(caja, nodo('p', '', texto), revisar);
}

function avisoDe({ nota, error, sinAcceso }: Cuenta): HTMLElement[] {
  if (error) return [aviso(error, sinAcceso ? undefined : abrirCuenta)];
  return nota ? [aviso(nota)] : [];
}

type Puestas = Map<ClaveDeParte, HTMLElement[]>;

/** Las que se enseñaron mientras contestaba la nube: al llegar lo demás, siguen como las dejó la persona. */
let mientras: Puestas = new Map();

/** Las de la hoja, como están. */
let puestas: Puestas = new Map();

/** Las de una hoja que dice que no se pudo revisar: en cuanto se lea la cuenta, se ponen las demás. */
let sinRevisar: Puestas | null = null;

function ponerPartes(vista: Cuenta, avisos: readonly HTMLElement[]): Puestas {
  cuerpo().dataset.estado = estadoDeLaHoja(vista);
  // Quien sólo revisa aquí no gasta de Claude ni necesita las carpetas.
  const soloRevisa = document.body.classList.contains('solo-revisa');
  puestas = new Map(
    partesDeLaCuenta(vista, soloRevisa).map(clave => [
      clave,
      mientras.get(clave) ?? armarPartes([clave], vista),
    ]),
  );
  acomodar(cuerpo(), [...avisos, ...[...puestas.values()].flat()]);
  return puestas;
}

export function pintarCuenta(vista: Cuenta, va = document.activeElement): void {
  textoBotonCuenta(vista);
  aplicarAcceso(vista);
  // En la que va la persona no se le mueve de donde la tiene, aunque le salgan otras partes arriba.
  const suya = [...mientras.values()].flat().find(parte => parte.contains(va));
  const estaba = suya?.getBoundingClientRect().top ?? 0;
  const partes = ponerPartes(vista, avisoDe(vista));
  if (suya)
    dejarALaVista(suya, () =>
      desplazarA(cuerpo(), cuerpo().scrollTop + suya.getBoundingClientRect().top - estaba),
    );
  mientras.clear();
  sinRevisar = porRevisar ? partes : null;
}

let aperturas = 0;

/**
 * Contesta si la pintó. Abierta otra vez mientras se leía, sólo la última: la de antes borraría lo que ya se escribe.
 * `alVerLoDeAqui` corre si la nube tarda, con las partes de esta compu ya en la hoja.
 */
async function leerYPintar(alVerLoDeAqui = () => {}): Promise<boolean> {
  const esta = ++aperturas;
  hoja.abrir();
  mientras.clear();
  sinRevisar = null;
  cuerpo().replaceChildren(nodo('p', 'nota', 'Revisando tu cuenta…'));
  const tarda = setTimeout(() => {
    if (esta !== aperturas) return;
    mientras = ponerPartes(MIENTRAS, [aviso(MIENTRAS.error!)]);
    alVerLoDeAqui();
  }, TARDA);
  const vista = await varemo.cuenta().catch(() => NO_SE_PUDO);
  clearTimeout(tarda);
  if (esta !== aperturas) return false;
  pintarCuenta(vista);
  return true;
}

export const abrirCuenta = (): Promise<boolean> => leerYPintar();

export const cerrarCuenta = (): void => hoja.cerrar();

/** Dice, arriba de la hoja abierta, por qué no está la parte a la que se quiso ir. */
export function avisarParteQueNoSalio(titulo: string): void {
  if (hoja.fondo.hidden) return;
  const estado = estadoDeLaHojaAbierta();
  cuerpo().querySelector(':scope > .aviso-hoja')?.remove();
  cuerpo().prepend(
    aviso(
      porQueNoSalio(titulo, estado),
      estado === 'error' ? () => abrirCuentaEn(titulo) : undefined,
    ),
  );
  cuerpo().scrollTop = 0;
}

const estadoDeLaHojaAbierta = () => cuerpo().dataset.estado as ReturnType<typeof estadoDeLaHoja>;

let soltarLaDeAntes = () => {};

/** Las partes de arriba crecen al llegar lo suyo: sin esto, la que se abrió se iría hacia abajo. */
export function dejarALaVista(
  suya: Element,
  poner = () => suya.scrollIntoView({ block: 'start' }),
): void {
  soltarLaDeAntes();
  poner();
  const vigia = new ResizeObserver(poner);
  for (const otra of cuerpo().children) {
    if (otra === suya) break;
    vigia.observe(otra);
    if (otra.contains(suya)) break;
  }
  const soltar = () => vigia.disconnect();
  soltarLaDeAntes = soltar;
  setTimeout(soltar, 2000);
  for (const suceso of ['wheel', 'pointerdown', 'keydown'])
    cuerpo().addEventListener(suceso, soltar, { once: true, passive: true });
}

function irAParte(titulo: string, adentro: string): boolean {
  const parte = parteDe('cuenta', titulo);
  const suya = (adentro && parte?.querySelector<HTMLElement>(adentro)) || parte;
  if (!suya || !abrirSuParte(suya)) return false;
  dejarALaVista(suya);
  return true;
}

/** En la que va la persona: la que tiene el foco o, si ya se desplazó a otra, la de en medio. */
function enLaQueVa(): Element | null {
  const { top, bottom, left, width } = cuerpo().getBoundingClientRect();
  const parteCon = (elemento: Element | null) =>
    elemento?.closest('#cuenta-cuerpo > *:not(.aviso-hoja)') ?? null;
  const suya = parteCon(document.activeElement);
  const donde = suya?.getBoundingClientRect();
  if (donde && donde.top < bottom && donde.bottom > top) return suya;
  return parteCon(document.elementFromPoint(left + width / 2, (top + bottom) / 2));
}

/**
 * Lo que se guardó en una parte se enseña como quedó. Las abiertas siguen abiertas, y quien ya va en otra ahí sigue, con
 * lo que lleve escrito.
 */
export async function volverALaCuenta(titulo: string, adentro = ''): Promise<void> {
  if (hoja.fondo.hidden) return;
  const esta = ++aperturas;
  const vista = await varemo.cuenta().catch(() => NO_SE_PUDO);
  if (esta !== aperturas || hoja.fondo.hidden) return;
  const abiertas = [...cuerpo().querySelectorAll('.parte-boton[aria-expanded=true] h3')];
  const va = enLaQueVa();
  const sigueAhi = va?.contains(parteDe('cuenta', titulo));
  mientras = new Map(
    [...puestas].filter(([, suyas]) => !sigueAhi && suyas.some(una => una === va)),
  );
  pintarCuenta(vista, va);
  for (const { textContent } of abiertas) {
    const parte = parteDe('cuenta', textContent);
    if (parte) plegarParte(parte as Parte, true);
  }
  if (sigueAhi && !irAParte(titulo, adentro)) avisarParteQueNoSalio(titulo);
}

/** Abre la hoja en una de sus partes, por su título, o en algo de adentro; contesta si está. */
export function abrirCuentaEn(titulo: string, adentro = ''): Promise<boolean> {
  return new Promise(listo => {
    let fue = false;
    // Una parte de esta compu no espera a la nube; y cuando ella conteste, la persona ya está en la suya.
    const ir = () => {
      fue ||= irAParte(titulo, adentro);
      if (fue) listo(true);
    };
    void leerYPintar(ir).then(pinto => {
      if (pinto) ir();
      if (pinto && !fue) avisarParteQueNoSalio(titulo);
      listo(fue);
    });
  });
}

export function iniciarCuenta(): void {
  hoja = hojaDe('cuenta');
  unirAlChat();
  $('#cuenta-boton')!.addEventListener('click', abrirCuenta);
  $('#vacio-cuenta')!.addEventListener('click', () => abrirCuentaEn(CONECTAR));
  void leerRenglon();
  varemo.alAcceso(leerRenglon);
  varemo.alRed(alRevisarLaRed);
}

const conRed: (() => unknown)[] = [];

/** Corre cada que se sabe que hay internet: una parte lee otra vez lo que no pudo. */
export const alHaberRed = (f: () => unknown): void => void conRed.push(f);

const sinLeer = new Map<HTMLElement, () => unknown>();

/** Esa parte de la hoja no se pudo leer: si sigue ahí en cuanto hay internet, se lee otra vez. */
export const leerAlHaberRed = (parte: HTMLElement, leer: () => unknown): void =>
  void sinLeer.set(parte, leer);

/** Con internet, revisa lo que no se pudo leer y si a quien se quedó sin acceso ya se lo regresaron. */
export function alRevisarLaRed(aviso: NetworkNotice | null): void {
  if (aviso && aviso.tipo !== 'volvio') return;
  if (porRevisar || sinAcceso) void leerRenglon();
  for (const f of conRed) f();
  const partes = [...sinLeer];
  sinLeer.clear();
  for (const [parte, leer] of partes) if (parte.isConnected) leer();
}

/** Lee la cuenta sin abrir su hoja: el renglón de su botón y si la persona sigue teniendo acceso. */
export function leerRenglon(): Promise<void> {
  porRevisar = false;
  return varemo.cuenta().then(
    vista => {
      // Lo que pregunta quién lo hizo ya trae su nombre.
      if (vista.miNombre && !miNombre()) almacen.setItem('varemo-quien', String(vista.miNombre));
      if (sinRevisar && !vista.error && !hoja.fondo.hidden) {
        mientras = sinRevisar;
        return pintarCuenta(vista);
      }
      if (vista.resumen) textoBotonCuenta(vista);
      aplicarAcceso(vista);
    },
    () => {
      porRevisar = true;
    },
  );
}
