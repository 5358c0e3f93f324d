// La hoja «Tu compu»: cada pieza que Varemo necesita, con su versión. Quien ayuda a una persona le pide
// una foto de esta hoja, o lo que copia su botón.

import type { Pill } from '../../../cimientos/piezas/comun/pastilla.ts';
import { botonCopiar } from '../../../cimientos/piezas/renderer/botones/copiar.ts';
import {
  botonesJuntos,
  ponerOculto,
  ponerTexto,
  renglonTitulo,
} from '../../../cimientos/piezas/renderer/comunes.ts';
import { type Hoja, hojaDe } from '../../../cimientos/piezas/renderer/hojas/hoja.ts';
import { $, boton, con, nodo, talCual } from '../../../cimientos/piezas/renderer/nodo.ts';
import { comoFunciona } from '../../../cimientos/piezas/renderer/pliegues/filas.ts';
import { ponerLista } from '../../../cimientos/piezas/renderer/pliegues/listas.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { NECESITA, type Pieza, soloTarda, type Tono, type TuCompu } from '../comun/piezas.ts';
import { compu } from './estado.ts';

const NO_SE_PUDO = 'No se pudo revisar tu compu; intenta otra vez.';
/** Para no estorbar mientras la aplicación abre. */
const PRIMERA_LECTURA = 13_000;
/** Para entonces ya quedó lo que se pone al día solo al abrir. */
const SEGUNDA_LECTURA = 5 * 60_000;
const MINUTO = 60_000;
/**
 * Counts down 4, 3, 2, 1, 0, so there are at most five reads, a minute apart, and the last is
 * accepted even if something is still slow.
 */
const OTRAS_VECES = 4;

const PASTILLA: Readonly<Record<Tono, Pill>> = {
  rojo: { texto: 'Falta', tono: 'rojo' },
  warn: { texto: 'Revisar', tono: 'warn' },
  ok: { texto: 'Bien', tono: 'ok' },
  gris: { texto: 'No hace falta' },
};
/**
 * The order of the keys in PASTILLA is also the order of the list: missing first, then to review,
 * fine, and not needed. Moving a key there moves the pieces on the sheet.
 */
const ORDEN = Object.keys(PASTILLA);

/**
 * Set by iniciarTuCompu, which must run before the sheet can be opened.
 */
let hoja: Hoja;
let ultima: TuCompu | null = null;

/**
 * Before the first reading there is no summary, so the button shows the neutral text and no tone.
 */
function pintarBoton(): void {
  const { texto, tono } = ultima?.resumen ?? { texto: NECESITA, tono: '' };
  ponerTexto($('#tucompu-estado')!, texto);
  $('#tucompu-boton')!.dataset.tono = tono;
}

const renglon = ({ nombre, valor, tono, nota }: Pieza): HTMLElement =>
  con(
    nodo('li', 'fila-lista compu-pieza'),
    renglonTitulo(
      con(nodo('p', 'nombre-papel'), `${nombre} · `, talCual(valor)),
      pastillas([PASTILLA[tono]]),
    ),
    nodo('p', 'nota chica', nota),
  );

function enGeneral(filas: readonly Pieza[]): Pill {
  if (filas.some(({ tono }) => tono === 'rojo')) return { texto: 'Falta algo', tono: 'rojo' };
  if (filas.some(({ tono }) => tono === 'warn')) return { texto: 'Revisar', tono: 'warn' };
  return { texto: 'Todo bien', tono: 'ok' };
}

const QUITAR_EL_OTRO =
  'Para quitar el otro Python 3.14: en el Finder, arrastra “Python 3.14” de Aplicaciones a la Papelera. Luego, con Ir › Ir a la carpeta…, entra a /Library/Frameworks/Python.framework/Versions y arrastra la carpeta “3.14” a la Papelera (la Mac te pide tu contraseña). Varemo no lo usa.';

const explica = (filas: readonly Pieza[]) =>
  comoFunciona([
    'Varemo revisa cada pieza con la versión con la que se probó: Python 3.14, el que Varemo trae adentro en la Mac; Claude Code desde la versión que dice la nube; y lo de los papeles (LibreOffice, el lector de PDF y el de imágenes) desde la del ensayo.',
    'Lo que dice “Falta” detiene a Varemo: “¿Mi compu sirve?” sale al abrir con cómo arreglarlo. Lo gris todavía no hace falta: sólo para hacer papeles.',
    'Lo que Varemo instala o baja va siempre con la versión probada, nunca con “la más nueva”.',
    filas.some(({ clave }) => clave === 'otro-python') && QUITAR_EL_OTRO,
  ]);

/** La hoja se arma una vez; después sólo cambia lo que ya es otra cosa. */
function armar() {
  const titulo = nodo('h3', '', NECESITA);
  const general = nodo('div');
  const nota = nodo('p', 'nota chica');
  const lista = nodo('ul', 'filas');
  const revisar = boton('boton-texto', 'Revisar otra vez', preguntar);
  const copiar = botonCopiar(() => ultima?.texto ?? '');
  const botones = botonesJuntos('bloque-botones', revisar, copiar);
  const mensaje = nodo('p', 'mensaje-campo es-error');
  mensaje.role = 'alert';
  const como = nodo('div');
  const bloque = con(
    nodo('section', 'leyes-bloque compu-piezas'),
    renglonTitulo(titulo, general),
    nota,
    lista,
    botones,
    mensaje,
  );
  $('#tucompu-cuerpo')!.replaceChildren(bloque, como);
  return { general, nota, lista, revisar, copiar, mensaje, como };
}
/**
 * Empty until the first paint, which builds the sheet; later paints reuse the same nodes.
 */
let partes: ReturnType<typeof armar> | null = null;

/**
 * An error does not clear the sheet: if there was a reading, its pieces stay under the message's
 * bloque and can still be copied.
 */
function pintar(error = ''): void {
  pintarBoton();
  partes ??= armar();
  const { general, nota, lista, copiar, mensaje, como } = partes;
  ponerTexto(mensaje, error);
  ponerOculto(mensaje, !error);
  ponerOculto(copiar, !ultima);
  if (!ultima) {
    ponerTexto(nota, error ? '' : 'Revisando tu compu…');
    return;
  }
  const { filas } = ultima;
  ponerTexto(
    nota,
    'Cada pieza, con su versión y si está bien. Si quien te ayuda te pide una foto de “Tu compu”, es ésta; o usa “Copiar”.',
  );
  general.replaceChildren(pastillas([enGeneral(filas)]));
  // toSorted leaves the reading untouched and keeps the order of pieces with equal tone: ok, rojo,
  // gris becomes rojo, ok, gris.
  const enOrden = filas.toSorted((a, b) => ORDEN.indexOf(a.tono) - ORDEN.indexOf(b.tono));
  ponerLista(lista, enOrden, { clave: ({ clave }) => clave, fila: renglon }, 'tucompu');
  // Noted before the explanation is replaced; otherwise each new reading would fold it while
  // someone is reading it.
  const abierto = como.querySelector('details')?.open === true;
  const nuevo = explica(filas);
  nuevo.open = abierto;
  como.replaceChildren(nuevo);
}

/**
 * The button doubles as the busy mark, so a second click during a reading does nothing. It is
 * taken before the wait: if the sheet was not built yet, pintar builds it and there is no button
 * to restore.
 */
async function preguntar(): Promise<void> {
  const revisar = partes?.revisar;
  if (revisar?.ariaDisabled) return;
  if (revisar) {
    revisar.ariaDisabled = 'true';
    revisar.textContent = 'Revisando…';
  }
  const leida = await varemo.piezasCompu().catch(() => null);
  // A failed reading keeps the previous one, and only the message tells that this attempt did not
  // work.
  ultima = leida ?? ultima;
  pintar(leida ? '' : NO_SE_PUDO);
  if (!revisar) return;
  revisar.ariaDisabled = null;
  revisar.textContent = 'Revisar otra vez';
}

/**
 * Algo pudo arreglarse o empezar a faltar: el botón dice lo mismo que los avisos. `avisan`: de algo que no está entre lo que
 * se revisa de la compu.
 */
export function ponerAlDiaTuCompu(avisan = false): void {
  // Does nothing until there is a first reading. After that it asks again only with a reason: the
  // caller says so, the summary has a tone, or the last check found something missing.
  if (ultima && (avisan || ultima.resumen.tono || compu.ultima?.faltas.length)) void preguntar();
}

/**
 * Paints what is already known before opening, so the sheet is not blank while the new reading
 * arrives.
 */
export function abrirTuCompu(): void {
  pintar();
  hoja.abrir();
  void preguntar();
}

/** Lo que sólo tarda en contestar se vuelve a preguntar antes de decir que hay algo por revisar. */
export async function leerAlAbrir(quedan = OTRAS_VECES): Promise<void> {
  const leida = await varemo.piezasCompu().catch(() => null);
  if (leida && soloTarda(leida) && quedan > 0) {
    setTimeout(leerAlAbrir, MINUTO, quedan - 1);
    return;
  }
  // Fills the reading only if there is none, so one obtained from the open sheet in the meantime
  // is not replaced by this one.
  ultima ??= leida;
  pintarBoton();
}

export function iniciarTuCompu(): void {
  hoja = hojaDe('tucompu');
  const suyo = $('#tucompu-boton')!;
  suyo.hidden = false;
  suyo.addEventListener('click', abrirTuCompu);
  pintarBoton();
  // Called without arguments, so the retry count takes its default.
  setTimeout(leerAlAbrir, PRIMERA_LECTURA);
  setTimeout(ponerAlDiaTuCompu, SEGUNDA_LECTURA);
}
