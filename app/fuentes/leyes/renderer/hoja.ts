// «Leyes y normas»: el renglón de la barra lateral y su hoja. Todo se pinta de un solo registro, venga de
// donde venga.

import { esWeb } from '../../../asistente/chat/comun/copiar.ts';
import { pintarOpciones } from '../../../cimientos/piezas/renderer/campos/opciones.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { ponerFilas } from '../../../cimientos/piezas/renderer/filas_vivas.ts';
import { type Hoja, hojaDe } from '../../../cimientos/piezas/renderer/hojas/hoja.ts';
import { $, boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import {
  conPregunta,
  preguntaDe,
  preguntaEn,
} from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { vivo } from '../../../cimientos/piezas/renderer/senales/vivo.ts';
import { QUITA } from '../../../cimientos/preguntas/comun/fijas.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { texto as enLetra } from '../../../cimientos/texto/comun/fecha.ts';
import { hace } from '../../../cimientos/texto/comun/hora.ts';
import { citasDe, DE_LEYES, tituloDe } from '../../../dudas/notas/comun/citas.ts';
import { leerNota } from '../../../dudas/notas/renderer/hoja.ts';
import { TIPOS_NORMA } from '../comun/libros.ts';
import type { Hueco, LawsState, Mia } from '../comun/registros.ts';
import { leyes } from './actuales.ts';
import { remarcarCitas } from './citas.ts';
import { pintarEstados } from './estados.ts';

const ELECCIONES = [
  { valor: 'fiscal', texto: 'Fiscales y laborales' },
  { valor: 'completo', texto: 'Con jurisprudencia' },
] as const;
const NO_SE_GUARDO = 'No se pudo guardar; intenta otra vez.';

/**
 * Set by iniciarHojaLeyes, which has to run before anything opens the sheet.
 */
let hoja: Hoja | undefined;

/**
 * Null and the empty string both hide the element and clear its text, so no old message is left
 * behind.
 */
const ponerSiHay = (elemento: HTMLElement, texto: string | null) => {
  ponerOculto(elemento, !texto);
  ponerTexto(elemento, texto ?? '');
};

/** Lo escogido aquí que todavía se guarda: una respuesta atrasada no lo regresa. */
let porGuardar = 0;
/**
 * Choices laid over whatever state arrives while saves are pending. pintarHoja applies them last,
 * so they win over the reply.
 */
let puesto: Partial<Pick<LawsState, 'eleccion' | 'estados'>> = {};

/** Guarda algo de aquí y pinta lo que quedó. */
async function guardar(cambio: typeof puesto): Promise<void> {
  // Merged and counted before the await, so a second click made during the save already sees the
  // first.
  puesto = { ...puesto, ...cambio };
  porGuardar++;
  // A failed save becomes null and goes on through the same path, so the counter still goes down.
  const dicho = await varemo.guardarLeyes(cambio).catch(() => null);
  // Cleared when the last pending save ends. With sonora and then colima clicked, the first reply
  // knows just sonora; the counter goes from 2 to 1, the overlay stays, and both remain painted.
  if (--porGuardar === 0) puesto = {};
  // After a failure the last known state is painted. If no other save is pending, the overlay is
  // already empty and the rejected choice goes back to what it was.
  pintarLeyes(dicho ?? leyes.actuales);
  // Has to follow pintarLeyes, which writes the normal status into this same element.
  if (!dicho) ponerTexto($('#leyes-texto')!, NO_SE_GUARDO);
}

function pintarBoton({ eleccion, corto, texto, esperaInternet, ultima, mias }: LawsState): void {
  const soloRevisa = document.body.classList.contains('solo-revisa');
  // Judged from the opening words of the short status: «Al día · hoy 7:03 a. m.» passes, while one
  // starting with «Falta» or «Bajando» does not. Changing those words where they are written
  // changes this title too. Waiting for the Internet counts against it just when there is no last
  // date.
  const alDia =
    eleccion !== null &&
    !/^(?:Por bajar|Bajando|Sin revisar|Faltan?)/.test(corto) &&
    !(esperaInternet && ultima === null);
  const dice = eleccion === null && soloRevisa ? 'Sin bajar en esta compu' : corto || texto;
  // One own norm adds « · 1 tuya», three add « · 3 tuyas», and none adds nothing.
  const tuyas = mias.length > 0 ? ` · ${mias.length} ${mias.length === 1 ? 'tuya' : 'tuyas'}` : '';
  ponerTexto($('#leyes-boton .textos > span')!, alDia ? 'Leyes al día' : 'Leyes oficiales');
  ponerTexto($('#leyes-estado')!, `${dice}${tuyas}`);
}

/**
 * When the date gives no text, the sentence says «una copia» without a day. Any motivo other than
 * 'falta' is described as a copy.
 */
const deHueco = ({ nombre, corto, motivo, fecha }: Hueco): string => {
  const cuando = enLetra(fecha ?? '');
  const copia = cuando ? `una copia del ${cuando}` : 'una copia';
  return `${nombre}: ${corto}. ${
    motivo === 'falta'
      ? 'No está publicada en su página oficial.'
      : `Es ${copia} y puede ir atrasada.`
  }`;
};

function pintarHuecos(huecos: readonly Hueco[]): void {
  // Counts distinct states, not gaps: three laws from one state and one from another give 2.
  const cuantos = new Set(huecos.map(({ estado }) => estado)).size;
  ponerOculto($('#leyes-huecos')!, cuantos === 0);
  if (cuantos === 0) return;
  ponerTexto(
    $('#leyes-huecos-cuantos')!,
    `En ${cuantos} ${cuantos === 1 ? 'estado' : 'estados'} hay leyes que su página oficial no publica o que sólo encontramos en una copia que puede ir atrasada (la del Orden Jurídico Nacional). Si tienes la versión vigente, súbela a “Mis normas” y Varemo usará ésa.`,
  );
  // The whole sentence is the key, so a gap whose reason or date changes counts as a different
  // row.
  ponerFilas($('#leyes-huecos-lista')!, huecos.map(deHueco), {
    clave: texto => texto,
    fila: texto => nodo('li', 'nota', texto),
  });
}

function verHuecos(abrir: boolean): void {
  const suyo = $('#leyes-huecos-ver')!;
  // This attribute is the only record of whether the list is open. The click handler reads it back
  // to decide the next state.
  suyo.ariaExpanded = String(abrir);
  suyo.className = `boton-texto press ${abrir ? 'ver-menos' : 'ver-mas'}`;
  ponerTexto(suyo, abrir ? 'Ocultar' : 'Ver cuáles');
  ponerOculto($('#leyes-huecos-lista')!, !abrir);
}

function filaDeNorma(mia: Mia): HTMLElement {
  // A function and not a fixed string, because vivo calls it again as time passes: «hace 3 días»
  // moves on while the row stays in place. An unknown type uses the label of 'otro', and a missing
  // edition drops out in the filter.
  const detalle = () =>
    [
      TIPOS_NORMA[mia.tipo] ?? TIPOS_NORMA.otro,
      mia.edicion && `edición ${mia.edicion}`,
      `${mia.delEquipo ? 'llegó de tu despacho' : 'subida'} ${hace(mia.subido)}`,
    ]
      .filter(Boolean)
      .join(' · ');
  const fila = nodo('li', 'fila-lista mia-fila');
  const quitar = boton('boton-texto chico peligro', 'Quitar');
  quitar.ariaLabel = `Quitar ${mia.nombre}`;
  // The id in the key ties the question to this norm. While it is asked it takes the place of the
  // button inside the row, and nothing is removed until the answer is yes.
  conPregunta(quitar, `norma:${mia.id}`, () => ({
    q: QUITA.norma,
    cont: fila,
    reemplaza: quitar,
    peligro: true,
    alSi: async () => {
      // The reply is a full state, so the list, the button and the citations are refreshed
      // together. Then any message from an earlier upload is cleared.
      pintarLeyes(await varemo.quitarNorma(mia.id));
      decir([]);
    },
  }));
  return con(
    fila,
    con(
      nodo('div', 'mia-textos'),
      nodo('p', 'nombre-papel tal-cual', mia.nombre),
      vivo('p', 'nota chica', detalle),
    ),
    quitar,
  );
}

function pintarMias({ mias, sinNif, sinNia, sinDespacho, sinDespachoLinux }: LawsState): void {
  ponerSiHay($('#mias-sin-nif')!, sinNif);
  ponerSiHay($('#mias-sin-nia')!, sinNia);
  ponerSiHay($('#mias-solas')!, sinDespacho);
  // Paragraphs marked data-llegan are hidden together when sinDespachoLinux is true.
  for (const parrafo of document.querySelectorAll<HTMLElement>('#mias-bloque [data-llegan]'))
    ponerOculto(parrafo, sinDespachoLinux);
  const lista = $('#mias-lista')!;
  ponerOculto(lista, mias.length === 0);
  // La hoja se abre días después y dice la hora de hoy; abierta, la avanza su renglón.
  const conSuTiempo = mias.map(mia => ({ ...mia, llego: hace(mia.subido) }));
  ponerFilas(lista, conSuTiempo, { clave: ({ id }) => id, fila: filaDeNorma });
}

const QUE_SE_GUARDA =
  'De las leyes y los reglamentos se guardan todas sus versiones; de la RMF, lo vigente y lo que dejó de estarlo hace diez años o menos, lo más que el SAT puede revisar para atrás';

function pintarHoja(dicho: LawsState): void {
  // The pending choices go last so they override the stored ones. The sidebar button is painted
  // from the stored state, without this overlay.
  const estado = { ...dicho, ...puesto };
  const { eleccion, estados, catalogo, obligatorios, ocupa, resumen, tipoCambio } = estado;
  // With no choice made yet, 'fiscal' is shown as selected although nothing has been saved.
  pintarOpciones($('#leyes-eleccion')!, ELECCIONES, eleccion ?? 'fiscal', escoger, true);
  // The states stay hidden until there is a choice, since before that there are no laws to narrow
  // down.
  ponerOculto($('#leyes-de-estados')!, eleccion === null);
  pintarEstados($('#leyes-estados')!, {
    valor: estados,
    catalogo,
    obligatorios,
    alCambiar: nuevos => void guardar({ estados: nuevos }),
  });
  pintarHuecos(estado.huecos);
  ponerTexto($('#leyes-texto')!, estado.texto);
  ponerOculto($('#leyes-novedades')!, !resumen?.archivo);
  const jurisprudencia =
    eleccion === 'completo'
      ? '; y la jurisprudencia de la SCJN, porque obliga hasta que se interrumpe.'
      : '.';
  // Needs both a choice and a size. The ending depends on the choice: 'fiscal' closes with a full
  // stop, 'completo' adds the clause about case law.
  ponerSiHay(
    $('#leyes-ocupa')!,
    eleccion && ocupa ? `${ocupa} ${QUE_SE_GUARDA}${jurisprudencia}` : null,
  );
  ponerOculto($('#tc-bloque')!, !tipoCambio);
  if (tipoCambio) {
    ponerTexto($('#tc-fecha')!, tipoCambio.fecha);
    ponerTexto($('#tc-valor')!, tipoCambio.valor);
    ponerSiHay($('#tc-desde')!, tipoCambio.desde);
  }
  pintarMias(estado);
}

/** La jurisprudencia pesa: se pregunta antes de bajarla. */
function escoger(valor: string): void {
  // La que se ve escogida se guarda con su clic, si nadie lo había hecho.
  if (valor === '' && leyes.actuales?.eleccion) return;
  // An empty value that reaches this point means no choice was stored, and it is saved as
  // 'fiscal', the option shown as selected.
  if (valor !== 'completo') return void guardar({ eleccion: 'fiscal' });
  const riel = $('#leyes-eleccion')!;
  // Nothing is saved until the question is accepted. The rail is replaced by the question
  // meanwhile.
  preguntaEn(
    riel.parentElement,
    preguntaDe('jurisprudencia'),
    () => guardar({ eleccion: 'completo' }),
    {
      reemplaza: riel,
    },
  );
}

/**
 * The one entry for every state, whether from a reply, a notice or a repaint. Null is ignored, so
 * a failed call leaves the last state on screen.
 */
export function pintarLeyes(estado: LawsState | null | undefined): void {
  if (!estado) return;
  // Uno sin catálogo no borra el que ya se tenía.
  const catalogo = estado.catalogo?.length ? estado.catalogo : (leyes.actuales?.catalogo ?? []);
  // Stored before painting, because the handlers and the citations consult the shared state and
  // not this argument.
  leyes.actuales = { ...estado, catalogo };
  pintarBoton(leyes.actuales);
  pintarHoja(leyes.actuales);
  remarcarCitas();
}

function abrirDesdeArriba(): void {
  hoja!.abrir();
  $('#leyes-cuerpo')!.scrollTop = 0;
}

/**
 * Opens at once with what was already painted and refreshes when the reply comes. The list of gaps
 * starts folded on each opening.
 */
export async function abrirLeyes(): Promise<void> {
  abrirDesdeArriba();
  decir([]);
  verHuecos(false);
  pintarLeyes(await varemo.leyes().catch(() => null));
}

/** Para las fotos: ese estado, sin tocar lo guardado. */
export function probarLeyes(estado: LawsState): void {
  pintarLeyes(estado);
  abrirDesdeArriba();
}

/**
 * An empty list clears both the text and the error colour, which is how the other methods reset
 * the message.
 */
function decir(errores: readonly string[]): void {
  const mensaje = $('#mias-mensaje')!;
  ponerTexto(mensaje, errores.join(' '));
  mensaje.classList.toggle('es-error', errores.length > 0);
  // Va debajo del botón, que pudo estar en la orilla de la hoja.
  if (errores.length > 0) mensaje.scrollIntoView({ block: 'nearest', behavior: 'instant' });
}

/** Contesta lo que salió mal con cada uno. */
export async function subirLibros(): Promise<readonly string[]> {
  // A rejected call becomes one error with null data, so callers get a list in every case and the
  // painted state is kept. Data and errors can also come together when just some of the norms
  // failed.
  const { datos, errores } = await varemo
    .subirNormas()
    .catch(() => ({ datos: null, errores: ['No se pudieron subir: intenta otra vez.'] }));
  pintarLeyes(datos);
  return errores;
}

async function subir(): Promise<void> {
  const suyo = $<HTMLButtonElement>('#mias-subir')!;
  // Blocks a second upload while this one waits. No finally is needed, because subirLibros turns a
  // rejected call into errors.
  suyo.disabled = true;
  decir([]);
  // También mientras baja una que sólo está en la nube.
  ponerTexto($('#mias-mensaje')!, 'Esperando tus normas…');
  const errores = await subirLibros();
  suyo.disabled = false;
  decir(errores);
}

async function verNovedades(): Promise<void> {
  const dicho = await varemo
    .abrirNovedades()
    .catch(() => ({ error: 'No se pudieron leer: intenta otra vez.' }));
  // The error takes the place of the status line, and the next pintarHoja writes the status back
  // over it.
  if ('error' in dicho) return ponerTexto($('#leyes-texto')!, dicho.error);
  // Mientras llegaban pudo cerrarla.
  if (hoja?.fondo.hidden) return;
  leerNota({
    id: DE_LEYES,
    deLeyes: true,
    ubicacion: 'Leyes y normas',
    apartado: null,
    ...tituloDe(dicho.texto, 'Novedades'),
    texto: dicho.texto,
    citas: citasDe(dicho.texto)
      .filter(esWeb)
      .map(texto => ({ texto, tipo: 'web' as const })),
  });
}

export function iniciarHojaLeyes(): void {
  hoja = hojaDe('leyes');
  const suyo = $('#leyes-boton')!;
  suyo.hidden = false;
  suyo.addEventListener('click', abrirLeyes);
  $('#leyes-huecos-ver')!.addEventListener('click', () =>
    verHuecos($('#leyes-huecos-ver')!.ariaExpanded !== 'true'),
  );
  $('#leyes-novedades')!.addEventListener('click', verNovedades);
  $('#mias-subir')!.addEventListener('click', subir);
  // Subscribed before the first read is requested, so a change that comes while that read is on
  // its way is also painted.
  varemo.alLeyes(pintarLeyes);
  // A failure here is dropped: the button keeps its initial text until a notice or an opening of
  // the sheet brings a state.
  void varemo.leyes().then(pintarLeyes, () => {});
}
