// «La toma física y el arqueo», en el panel: qué hay que contar, cómo va y qué llegó del celular.
import { botonPlaticar } from '../../../asistente/chat/renderer/caja/sobre.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { auxiliarEnEquipo } from '../../../cimientos/panel/renderer/en_equipo.ts';
import { laQueSeVe } from '../../../cimientos/panel/renderer/en_esta.ts';
import { pintarSeccion } from '../../../cimientos/panel/renderer/seccion.ts';
import { alPintarVisor, type Pintor } from '../../../cimientos/panel/renderer/visor.ts';
import {
  iconoEn,
  ponerOculto,
  ponerTexto,
  renglonTitulo,
} from '../../../cimientos/piezas/renderer/comunes.ts';
import { ponerFilas } from '../../../cimientos/piezas/renderer/filas_vivas.ts';
import { $, boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import {
  ponerCuenta,
  ponerLista,
  seccionAbierta,
} from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { alLeerCuenta } from '../../../despacho/cuenta/renderer/hoja.ts';
import type { RegistroDeCopia } from '../../mirar/comun/registros.ts';
import { hace } from '../comun/palabras.ts';
import type {
  CountSection,
  PastillaDeConteo,
  SeccionDeConteos,
  TomaDelEquipo,
  TomaEnLista,
} from '../comun/pintado.ts';
import { filaCelularToma, seSupoDelCelular } from './celular.ts';
import { pintarTomaCopia } from './copia.ts';
import { abrirHojaToma, alGuardarToma, iniciarHojaToma, llegoAlgo } from './hoja.ts';
import { detalle, filaToma, vivoQuienConto } from './piezas.ts';

/**
 * Shown while the audit is open and the user is not an assistant on the team. pintarSeccionToma
 * tries the closed note first, then the assistant's, then this one.
 */
const NOTA_TOMA =
  'Varemo escoge qué contar en el almacén, y se cuenta desde el celular o aquí. Las diferencias, la hoja para contar y el memorándum salen aquí.';
const NOTA_TOMA_EQUIPO =
  'Cada lista vive en la compu de quien la arma: las del equipo llegan aquí para leer, con quién la tiene, y lo contado se escribe en su compu. Si te toca contar una de ésas, pídele la hoja para contar impresa.';
const VACIO_TOMA_EQUIPO =
  'Si el encargado ya armó una lista o un arqueo, sale aquí en cuanto su compu la comparta en la carpeta del equipo; lo contado se escribe en su compu.';
const NOTA_TOMA_CERRADA =
  'Lo que se contó antes de cerrar el legajo. Las diferencias y el memorándum salen al abrir cada conteo.';
const SE_VEN = 6;

/**
 * The last reading accepted for the audit in tomaDe. It goes back to null when the audit or fiscal
 * year changes, so one audit's counts are not painted under another.
 */
let tomaUltimo: CountSection | null = null;
/** De cuál auditoría, o null para leerla otra vez. */
let tomaDe: string | null = null;
/** Cuántas lecturas se han pedido y cuál se ve: una de antes puede contestar después. */
let pedidas = 0;
/**
 * Number of the newest reading already shown. It only grows, which lets leerToma drop an answer
 * that was overtaken.
 */
let leida = 0;
/** Cuándo dejó algo cada una de las demás compus: una lista suya pudo cambiar. */
let dejaron = '';

/**
 * `que` tells the kinds apart. Only the two kinds that carry `toma` have an id, and claveDe relies
 * on that.
 */
type Renglon =
  | { que: 'error'; texto: string }
  | { que: 'mia'; toma: TomaEnLista }
  | { que: 'equipo'; toma: TomaDelEquipo }
  | { que: 'vacia'; titulo: string; texto: string };

/**
 * With the audit closed, a pill that brings a `cerrada` text shows that text and loses its tone.
 * One without it stays as it came.
 */
const comoSeDice = (una: PastillaDeConteo): PastillaDeConteo =>
  una.cerrada && yaCerrada() ? { texto: una.cerrada, tono: '' } : una;

/**
 * Works on a copy made at paint time. The stored reading keeps both wordings, so closing or
 * reopening the audit needs a repaint and not another read.
 */
const hoy = <T extends { pastillas: PastillaDeConteo[] }>(toma: T): T => ({
  ...toma,
  pastillas: toma.pastillas.map(comoSeDice),
});

/**
 * Fixes the order on screen: the error, this computer's counts, the team's, then the empty notice.
 * The notice depends on `vacio` alone, so it can stand below team rows.
 */
const renglones = (
  { error, tomas, delEquipo = [], vacio }: SeccionDeConteos,
  auxiliar: boolean,
): Renglon[] => [
  ...(error ? [{ que: 'error' as const, texto: error }] : []),
  ...tomas.map(toma => ({ que: 'mia' as const, toma: hoy(toma) })),
  ...delEquipo.map(toma => ({ que: 'equipo' as const, toma: hoy(toma) })),
  ...(vacio
    ? [
        {
          que: 'vacia' as const,
          titulo: auxiliar ? 'Ninguna en esta compu' : 'Nada que contar todavía',
          texto: auxiliar ? VACIO_TOMA_EQUIPO : vacio,
        },
      ]
    : []),
];

/**
 * The error and empty rows leave first, because past them the type guarantees a `toma`. Team rows
 * get no buttons: those counts are written on their owner's computer.
 */
function fila(renglon: Renglon): HTMLElement {
  if (renglon.que === 'error') return nodo('p', 'mensaje-campo es-error', renglon.texto);
  if (renglon.que === 'vacia')
    return filaToma({
      clase: 'toma-vacia',
      titulo: renglon.titulo,
      partes: [nodo('p', 'nota-papel', renglon.texto)],
    });
  const { titulo, sub, pastillas: suyas } = renglon.toma;
  const queEs = nodo('p', 'nota-papel', sub);
  if (renglon.que === 'equipo')
    return filaToma({
      clase: 'toma-del-equipo',
      titulo,
      pastillas: suyas,
      partes: [queEs, detalle(renglon.toma.quien)],
    });
  const { id, ultimo } = renglon.toma;
  // Context handed to the chat button: the subtitle, a colon and the pill texts. Pills «9 de 15
  // contados» and «6 por contar» give «…: 9 de 15 contados, 6 por contar».
  const dice = `${sub}: ${suyas.map(({ texto }) => texto).join(', ')}`;
  return filaToma({
    titulo,
    pastillas: suyas,
    partes: [queEs, vivoQuienConto(ultimo, 'detalle tal-cual', quien => `Lo último: ${quien}.`)],
    botones: [
      botonPlaticar('La toma física y el arqueo', titulo, dice),
      boton('boton-vidrio', 'Abrir', () =>
        abrirHojaToma({ modo: 'ver', id, trabajo: laQueSeVe() }),
      ),
    ],
  });
}

/**
 * The kind goes before the id, so an own count and a team one that share an id stay separate rows:
 * «mia|t1» and «equipo|t1». The error and the empty notice appear at most once each, so their kind
 * is key enough.
 */
const claveDe = (uno: Renglon): string => ('toma' in uno ? `${uno.que}|${uno.toma.id}` : uno.que);

const filaLlegada = ({ t, tono, texto }: NonNullable<SeccionDeConteos['llegada']>) =>
  con(
    nodo('div', 'fila-lista'),
    renglonTitulo(
      iconoEn(nodo('p', 'nombre-papel', 'Llegó del celular'), 'llego'),
      pastillas([{ texto: () => hace(t, Date.now()), tono }]),
    ),
    nodo('p', 'nota-papel tal-cual', texto),
  );

/**
 * Paints from tomaUltimo without reading anything, so it can run whenever the closed state or the
 * user's role changes.
 */
function pintarSeccionToma(): void {
  const seccion = tomaUltimo?.prendida ? tomaUltimo : null;
  // Con el legajo cerrado ya no se cuenta: sólo queda lo que se contó.
  const cerrada = yaCerrada();
  // The title's count is set outside the callback below, so it does not depend on the list being
  // painted.
  if (seccion)
    ponerCuenta(
      $('#cuenta-toma'),
      comoSeDice(seccion.cuenta).texto,
      cerrada ? '' : seccion.cuenta.tono,
    );
  // Nothing of one's own and nothing from the team. On a closed audit that hides the whole
  // section; on an open one the empty notice still shows.
  const nada = Boolean(seccion?.vacio) && !seccion?.delEquipo?.length;
  pintarSeccion('#lista-toma', seccion !== null && !(cerrada && nada), () => {
    // The condition passed above does not narrow the type inside the callback, hence the second
    // null check.
    if (!seccion) return false;
    const auxiliar = auxiliarEnEquipo();
    const { llegada, celular } = seccion;
    const nota = auxiliar ? NOTA_TOMA_EQUIPO : NOTA_TOMA;
    ponerTexto($('#toma-nota')!, cerrada ? NOTA_TOMA_CERRADA : nota);
    ponerOculto($('.toma-botones')!, cerrada);
    const caja = $('#toma-llegada')!;
    ponerOculto(caja, !llegada);
    // One arrival or none, under a fixed key: a newer arrival counts as the same row, not a second
    // one.
    ponerFilas(caja, llegada ? [llegada] : [], { clave: () => 'llegada', fila: filaLlegada });
    ponerFilas($('#toma-celular')!, celular && !cerrada ? [celular] : [], {
      clave: () => 'celular',
      fila: filaCelularToma,
    });
    const como = { clave: claveDe, fila };
    return ponerLista($('#toma-filas')!, renglones(seccion, auxiliar), como, 'toma', SE_VEN);
  });
}

/**
 * Reads the section and repaints it. A failed call becomes null and leaves on screen what was
 * there.
 */
export async function leerToma(): Promise<void> {
  const suya = tomaDe;
  const esta = ++pedidas;
  const dicho = await varemo.tomaEstado(laQueSeVe()).catch(() => null);
  // Drops the answer if the audit changed meanwhile or a later request was already shown. If 4
  // answers before 3, `leida` is 4 and 3 is discarded; if 3 comes first, both get painted in turn.
  if (!dicho || suya === null || suya !== tomaDe || esta < leida) return;
  leida = esta;
  tomaUltimo = dicho;
  if (dicho.prendida) seSupoDelCelular(dicho.celular);
  pintarSeccionToma();
}

/** Lo que se contó en los celulares llega ahora, sin esperar al siguiente aviso. */
async function alAbrir(): Promise<void> {
  // The same button opens and closes the section, so the phones' counts are asked for only when it
  // is left open.
  if (soloVer || !seccionAbierta($('#lista-toma')!)) return;
  // `false` marks a failed call, so any other answer, even undefined, leads to a reading.
  const contesto = await varemo.tomaRecibir().catch(() => false as const);
  if (contesto !== false) await leerToma();
}

export const pintores: readonly Pintor[] = [
  {
    // Con qué papel se está en el equipo cambia lo que la sección dice.
    de: ['empresa', 'ejercicio', 'correcciones', 'equipo', 'fechas'],
    pintar(visor) {
      if (soloVer) {
        // With no audit of its own set, a reading still under way is thrown away and cannot paint
        // over the copy.
        tomaDe = null;
        pintarTomaCopia((visor as RegistroDeCopia).toma, soloVer.quien);
        return;
      }
      const cual = JSON.stringify([visor.trabajo, visor.ejercicio]);
      // Kept before `dejaron` is overwritten below, since the comparison needs both values.
      const antes = dejaron;
      // Su carpeta no se dejó leer entonces, y lo que acaba de llegar es de ella.
      const sinLeer = tomaUltimo?.prendida && tomaUltimo.error;
      // Sin ninguna aquí, el título cuenta las del equipo aunque nadie la abra.
      const ninguna = tomaUltimo?.prendida && tomaUltimo.tomas.length === 0;
      dejaron = (visor.equipo?.espera?.compus ?? []).map(una => una.publicado).join();
      // Another audit or year: tomaDe has to be set before leerToma, which notes it on entry.
      // Clearing tomaUltimo hides the section until the answer arrives.
      if (cual !== tomaDe) {
        tomaDe = cual;
        tomaUltimo = null;
        void leerToma();
      } else if (sinLeer || (antes !== dejaron && (ninguna || seccionAbierta($('#lista-toma')!))))
        void leerToma();
      // Repaints at once with what is already known, because a new role or closing date changes
      // the wording without any reading.
      pintarSeccionToma();
    },
  },
];

/**
 * Meant to run once, with the panel's HTML in place: it looks up its elements without checking
 * them, and a second call would add the listeners again.
 */
export function iniciarToma(): void {
  iniciarHojaToma();
  alGuardarToma(leerToma);
  const siSeVe = () => {
    if (tomaDe !== null && seccionAbierta($('#lista-toma')!)) void leerToma();
  };
  // En «Tu cuenta» se empareja el celular: lo que faltaba para contar con él pudo quedar hecho.
  const cuenta = $('#cuenta')!;
  // The observer fires both when the account sheet opens and when it closes; `cuenta.hidden` lets
  // only the closing through.
  new MutationObserver(() => cuenta.hidden && siSeVe()).observe(cuenta, {
    attributeFilter: ['hidden'],
  });
  // O lo hizo alguien más: la copia del despacho se prende desde otra compu.
  alLeerCuenta(siSeVe);
  alPintarVisor(visor => {
    // With no audit on screen, pending answers are dropped, and the next one painted counts as new
    // even if it is the same.
    if (!visor) tomaDe = null;
  });
  $('#toma-arqueo')!.addEventListener('click', () =>
    abrirHojaToma({ modo: 'arqueo', trabajo: laQueSeVe() }),
  );
  $('#toma-lista')!.addEventListener('click', () =>
    abrirHojaToma({ modo: 'lista', trabajo: laQueSeVe() }),
  );
  $('#lista-toma .plegable-boton')!.addEventListener('click', () => void alAbrir());
  // Something arrived from a phone: the section is read again and the sheet is told separately,
  // since it decides for itself when to read.
  varemo.alTomaLlego(() => {
    void leerToma();
    llegoAlgo();
  });
}
