// «Lo que llevó cada auditoría», en la hoja de la cuenta: lo que costó contra lo que se cobró, para cotizar la
// siguiente. La ve quien la nube diga.
import { plural } from '../../../cimientos/nube/comun/palabras.ts';
import { deUnaEnUna, seguirEn } from '../../../cimientos/piezas/renderer/campos/formas.ts';
import {
  iconoEn,
  ponerOculto,
  ponerTexto,
  renglonTitulo,
} from '../../../cimientos/piezas/renderer/comunes.ts';
import { ponerFilas } from '../../../cimientos/piezas/renderer/filas_vivas.ts';
import {
  type Parte,
  parteHoja,
  resumenDeParte,
} from '../../../cimientos/piezas/renderer/hojas/partes.ts';
import { boton, con, nodo, parrafoConEtiqueta } from '../../../cimientos/piezas/renderer/nodo.ts';
import { comoFunciona, ponerLista } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { preguntaDe, preguntaEn } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { leerAlHaberRed } from '../../cuenta/renderer/hoja.ts';
import type { AvisoDeHonorarios, FeesRow, FeesView } from '../comun/registros.ts';
import { formaCostoDespacho, formaHonorarios } from './formas.ts';

/** Se conservan al pintar otra vez, para no mover a quien lee. */
interface Cuerpo {
  nota: HTMLElement;
  costo: HTMLElement;
  lista: HTMLElement;
  pie: HTMLElement;
  como: HTMLElement;
}

/**
 * These three are set by bloqueHonorarios and used by the functions below, so nothing here can
 * paint or read before it has run.
 */
let parte: Parte;
let cuerpo: Cuerpo;
let abre: ReturnType<typeof deUnaEnUna>;

/**
 * Reads the view and paints it. A failed call becomes null, which hides the block and, like a view
 * that is allowed but brings no cost, asks to read again when there is a network.
 */
async function leer(): Promise<void> {
  // Kept to compare after the wait: if the block was rebuilt meanwhile, this answer is dropped and
  // the newer block's own read does the painting.
  const suya = parte;
  const vista = await varemo.honorarios().catch(() => null);
  // La hoja se pudo armar otra vez mientras contestaba.
  if (suya !== parte) return;
  pintarHonorarios(vista);
  // Le toca verlo, y sólo trae por qué no se pudo.
  if (!vista || (vista.puede && !vista.costo)) leerAlHaberRed(parte, leer);
}

/**
 * Company plus year, as in "Norte 2026". The list and data-clave both use it, so releer can find
 * the row again after a repaint.
 */
const claveDe = ({ empresa, ejercicio }: FeesRow) => `${empresa} ${ejercicio}`;

/**
 * Reads first and only then goes to the row, because painting may have replaced the element that
 * was there before.
 */
async function releer(clave: string): Promise<void> {
  await leer();
  seguirEn(parte, clave);
}

/** Los renglones llevan lo que alguien escribió. */
const renglon = (texto: string) => parrafoConEtiqueta('nota tal-cual', texto);

/** Lo que propone cobrar va en negritas: es lo que se viene a buscar. */
function propuesta(cotiza: string, propone = ''): HTMLElement {
  const parrafo = parrafoConEtiqueta('nota cotiza', cotiza);
  // Splits the text around the proposed amount. With "Cobra unos $200,000 o más" and "$200,000",
  // antes is "Cobra " and despues is [" o más"], so the amount alone goes into the strong element.
  // Later repeats are joined back as plain text.
  const [antes, ...despues] = String(parrafo.lastChild!.textContent).split(`unos ${propone}`);
  // With no amount, or one the text doesn't mention, the paragraph stays whole.
  if (propone && despues.length > 0)
    parrafo.lastChild!.replaceWith(
      `${antes}unos `,
      nodo('strong', '', propone),
      despues.join(`unos ${propone}`),
    );
  return parrafo;
}

function avisoDe(aviso: AvisoDeHonorarios, una: FeesRow): HTMLElement {
  const { empresa, ejercicio } = una;
  const { clave, titulo, tono, texto } = aviso;
  const caja = con(
    nodo('div', `aviso-honorarios ${tono}`),
    iconoEn(nodo('strong', '', titulo), 'aviso'),
    nodo('p', 'entero', texto),
  );
  // The unpaid notice is the one kind that can be settled on the spot; the others are text alone.
  if (clave !== 'sin_pagar') return caja;
  const pagado = boton('boton-vidrio', 'Ya se pagó', () => {
    const alSi = async () => {
      // Sends the payment state and nothing else, so figures already recorded for that year are
      // not part of the message.
      const hecho = await varemo.anotarHonorarios({ empresa, ejercicio, cobro: 'pagado' });
      if ('error' in hecho) return false;
      await releer(claveDe(una));
      return true;
    };
    preguntaEn(caja, preguntaDe('honorariosPagados'), alSi, { reemplaza: pagado });
  });
  return con(caja, pagado);
}

function filaDe(una: FeesRow, opciones: FeesView['opciones']): HTMLElement {
  const { chips, cifras, cotiza } = una;
  // With figures, these lines go inside a fold that explains them; without figures they are shown
  // openly, as they are all the row has to say.
  const renglones = una.renglones.map(renglon);
  const forma = formaHonorarios(una, () => releer(claveDe(una)), opciones);
  const fila = nodo('div', 'fila-lista honorarios-fila');
  fila.dataset.clave = claveDe(una);
  return con(
    fila,
    renglonTitulo(nodo('strong', 'tal-cual', una.titulo), chips.length > 0 && pastillas(chips)),
    ...(cifras.length > 0
      ? [
          nodo('p', 'honorarios-cobrado', una.cobrado),
          pastillas(cifras, 'honorarios-cifras'),
          comoFunciona(renglones, 'De dónde sale cada cifra'),
        ]
      : renglones),
    ...una.avisos.map(aviso => avisoDe(aviso, una)),
    cotiza && propuesta(cotiza, una.propone),
    abre('Anotar lo que se cobró', forma),
    forma,
  );
}

function filaDelCosto({ costoHora, texto }: NonNullable<FeesView['costo']>): HTMLElement {
  // The key passed here must match the data-clave set below, or the reread would have no row to
  // return to.
  const forma = formaCostoDespacho(() => releer('costo'));
  const fila = nodo('div', 'fila-lista honorarios-fila costo-despacho');
  fila.dataset.clave = 'costo';
  return con(
    fila,
    nodo('strong', '', 'Lo que le cuesta a tu despacho'),
    renglon(texto),
    abre(costoHora ? 'Cambiar lo que cuesta' : 'Anotar lo que cuesta', forma),
    forma,
  );
}

/**
 * Without permission, or with no view at all, the block is hidden and its contents are left
 * untouched. Otherwise each container is updated in place.
 */
export function pintarHonorarios(vista: FeesView | null): void {
  ponerOculto(parte, !vista?.puede);
  if (!vista?.puede) return;
  const { nota, costo, filas, pie, como, opciones } = vista;
  const cuantas = plural(filas.length, 'auditoría', 'auditorías');
  resumenDeParte(parte, filas.length > 0 ? [{ texto: cuantas }] : []);
  ponerTexto(cuerpo.nota, nota);
  // A single optional value is treated as a list of none or one with a fixed key, so the same row
  // painter also removes it when it is missing.
  ponerFilas(cuerpo.costo, costo ? [costo] : [], { clave: () => 'costo', fila: filaDelCosto });
  const fila = (una: FeesRow) => filaDe(una, opciones);
  ponerLista(cuerpo.lista, filas, { clave: claveDe, fila }, 'honorarios');
  ponerFilas(cuerpo.pie, pie ? [pie] : [], {
    clave: () => 'pie',
    fila: texto => parrafoConEtiqueta('nota honorarios-pie', texto),
  });
  ponerFilas(cuerpo.como, como ? [como] : [], { clave: () => 'como', fila: comoFunciona });
}

export function bloqueHonorarios(): Parte {
  const caja = () => nodo('div', 'filas');
  // The property order is the order on screen, because Object.values feeds these straight into the
  // sheet.
  cuerpo = { nota: nodo('p', 'nota'), costo: caja(), lista: caja(), pie: caja(), como: caja() };
  abre = deUnaEnUna();
  parte = parteHoja('Lo que llevó cada auditoría', 'honorarios', ...Object.values(cuerpo));
  parte.classList.add('honorarios-bloque');
  // Hasta que la nube diga que le toca verlo.
  parte.hidden = true;
  // Must come last: leer takes hold of parte as soon as it starts, and painting needs cuerpo and
  // abre in place.
  void leer();
  return parte;
}
