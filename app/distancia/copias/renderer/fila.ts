// El renglón de una auditoría del despacho: quién la lleva, en qué va y qué espera de quien la mira. Lo que cambia con
// el reloj se escribe en su lugar: un renglón que se rehace bajo el cursor pierde el clic.
import type { Pastilla } from '../../../cimientos/panel/comun/estados.ts';
import { ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { boton, con, negritas, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import type { CompuDeLaFila, CopiesTableRow } from '../comun/registros.ts';

export interface AlPicar {
  laDeEstaCompu(fila: CopiesTableRow): unknown;
  laCopia(fila: CopiesTableRow, compu?: string): unknown;
}

export function estadoDeFila(fila: CopiesTableRow): Pastilla[] {
  const { error, enLinea, faltaFirma, porQue, trabajo } = fila;
  const estado = (): Pastilla | null => {
    if (trabajo) return { tono: 'azul', texto: 'En esta compu' };
    if (error) return { tono: 'rojo', texto: 'No se pudo leer' };
    // Sin la nube nadie sabe si está prendida.
    if (enLinea === null || enLinea === undefined) return null;
    return enLinea
      ? { tono: 'azul', texto: 'Su compu, prendida' }
      : { tono: '', texto: 'Su compu, apagada' };
  };
  const suyas: (Pastilla | null)[] = [
    porQue && !error ? { tono: '', texto: porQue } : null,
    faltaFirma && !error ? { tono: 'warn', texto: faltaFirma } : null,
    estado(),
  ];
  return suyas.filter(una => una !== null);
}

export const detalleDeFila = ({ alDia, error, lleva }: CopiesTableRow): string =>
  error || `${lleva} · ${alDia}`;

function lineaProxima({ legajo, proxima, proximaVencida }: CopiesTableRow): HTMLElement {
  const linea = nodo('span', 'despacho-proxima');
  if (proxima) con(linea, negritas(proximaVencida ? 'Ya venció:' : 'Lo que sigue:'), ` ${proxima}`);
  return con(linea, proxima && legajo && ' · ', legajo);
}

const conSuClase = (clase: string, lista: readonly Pastilla[]) => pastillas(lista, clase);

/** Lo que espera a alguien llama; en qué va el trabajo sólo se dice. */
function susPastillas({ avance, chips, espera }: CopiesTableRow): HTMLElement | null {
  const todas = chips ?? [...avance, ...espera];
  if (todas.length === 0) return null;
  const fila = conSuClase('despacho-chips', todas);
  const delAvance = new Set(avance.map(({ texto }) => texto));
  for (const [i, { texto }] of todas.entries())
    if (delAvance.has(texto)) fila.children[i]!.classList.add('del-avance');
  return fila;
}

export function filaDespacho(fila: CopiesTableRow, alPicar: AlPicar): HTMLButtonElement {
  const { clave, equipo, error, legajo, proxima, quitada, seBorra } = fila;
  const suya = boton('fila-despacho', '', () =>
    fila.trabajo ? alPicar.laDeEstaCompu(fila) : alPicar.laCopia(fila),
  );
  suya.dataset.clave = clave;
  suya.disabled = Boolean(error) && !fila.trabajo;
  con(
    suya,
    con(
      nodo('span', 'despacho-cabeza'),
      nodo('strong', 'despacho-titulo tal-cual', fila.titulo),
      conSuClase('despacho-estado', estadoDeFila(fila)),
    ),
    nodo('span', 'despacho-detalle', detalleDeFila(fila)),
  );
  if (error) return suya;
  return con(
    suya,
    susPastillas(fila),
    equipo?.length > 0 &&
      con(
        nodo('span', 'despacho-equipo'),
        nodo('span', 'etiqueta-renglon', 'Contra el equipo'),
        pastillas(equipo),
      ),
    (proxima || legajo) && lineaProxima(fila),
    ...[seBorra, quitada].map(aviso => aviso && nodo('span', 'despacho-aviso', aviso)),
  );
}

/** De una auditoría de esta compu, las copias que mandan las demás que la llevan. */
function otrasCompus({ compus, error, trabajo }: CopiesTableRow): readonly CompuDeLaFila[] {
  if (!trabajo || error) return [];
  // Lo que quedó de la que ya no entra se lee en la copia de las que siguen.
  const siguen = compus.filter(({ quitada }) => !quitada);
  return (siguen.length > 0 ? siguen : compus).filter(({ estaCompu }) => !estaCompu);
}

export function conSusOtrasCopias(fila: CopiesTableRow, alPicar: AlPicar): HTMLElement {
  const botones = otrasCompus(fila).map(({ compu, quien }) =>
    boton('liga', `Ver la copia de ${quien}`, () => alPicar.laCopia(fila, compu)),
  );
  return con(
    nodo('div', 'despacho-auditoria'),
    filaDespacho(fila, alPicar),
    botones.length > 0 && con(nodo('div', 'despacho-otras'), ...botones),
  );
}

/** Las reglas de texto ponen espacios que no se parten. */
const dice = (elemento: Element) => (elemento.textContent ?? '').replaceAll('\u00a0', ' ');

function cambiar(viejo: Element | null, nuevo: HTMLElement): void {
  if (viejo && dice(viejo) !== dice(nuevo)) viejo.replaceWith(nuevo);
}

/** Sólo lo que cambia con el reloj, en el renglón que ya está. */
export function ponerTiempo(pintada: Element, fila: CopiesTableRow): void {
  const detalle = pintada.querySelector('.despacho-detalle');
  if (detalle) ponerTexto(detalle, detalleDeFila(fila));
  cambiar(
    pintada.querySelector('.despacho-estado'),
    conSuClase('despacho-estado', estadoDeFila(fila)),
  );
  if (!fila.error && (fila.proxima || fila.legajo))
    cambiar(pintada.querySelector('.despacho-proxima'), lineaProxima(fila));
}
