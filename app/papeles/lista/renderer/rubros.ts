// Una barra por rubro con lo que lleva. Picarla abre sus papeles; picarla otra vez regresa a donde la
// persona iba en ellos o, si ya los está viendo, los cierra.

import { plural } from '../../../cimientos/nube/comun/palabras.ts';
import { agrupar } from '../../../cimientos/nucleo/comun/agrupar.ts';
import {
  type Corrida,
  llavePapel,
  type Papel,
  type Rubro,
} from '../../../cimientos/panel/comun/avance.ts';
import { comoVa, leFaltaAlgo, TERMINADOS } from '../../../cimientos/panel/comun/estados.ts';
import { leerVisitas } from '../../../cimientos/panel/comun/visitas.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { auxiliarEnEquipo, comoSeCuentan } from '../../../cimientos/panel/renderer/en_equipo.ts';
import { sinEncargo } from '../../../cimientos/panel/renderer/encargo.ts';
import { pintarSeccion } from '../../../cimientos/panel/renderer/seccion.ts';
import { type Pintor, repintarVisor, visor } from '../../../cimientos/panel/renderer/visor.ts';
import {
  alBloque,
  lugarEnBloque,
  regresaAlBloque,
} from '../../../cimientos/piezas/comun/largas.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { ponerFilas } from '../../../cimientos/piezas/renderer/filas_vivas.ts';
import { $, adorno, boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { comoDesplazar } from '../../../cimientos/piezas/renderer/pantalla.ts';
import { plegar, ponerCuenta } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { enfocarEn, llevarA } from '../../../cimientos/piezas/renderer/teclado/llevar.ts';
import { sinSuPapel } from '../../../dudas/pendientes/comun/palabras.ts';
import type { Pendiente } from '../../../dudas/pendientes/comun/panel.ts';
import { filaCorta } from '../../../dudas/pendientes/renderer/corta.ts';
import { comoSeLeen } from '../../../dudas/pendientes/renderer/responder.ts';
import type { PapelConEquipo } from '../../../equipo/entre_compus/comun/papeles.ts';
import {
  papelesConEquipo,
  porHacerDe,
  quienMasLoHizo,
} from '../../../equipo/entre_compus/renderer/papeles.ts';
import { llevaDe } from '../../../fila/tablero/renderer/lleva.ts';
import { deRubro, type LoDelRubro } from '../comun/destraba.ts';
import { filaEnRubro, type PapelEnRubro } from './en_rubro.ts';
import { claveDePapel } from './renglon.ts';

/** El rubro cuyos papeles se ven. */
let rubroAbierto: string | null = null;
/** Dónde se detuvo la persona en los papeles de cada rubro: pixeles desde donde empiezan. */
const lugares = new Map<string, number>();
/**
 * The pending wait of the scroll listener. anotarLugarRubro clears it too, so a place saved by a
 * click is not saved again by a late timer.
 */
let reloj: ReturnType<typeof setTimeout> | undefined;
/**
 * Milliseconds without scrolling before a place counts as where the person stopped.
 */
const QUIETA = 1500;

interface Barra {
  rubro: Rubro;
  listos: number;
  total: number;
  /** Algo suyo espera información o su instructivo. */
  tono: '' | 'espera' | 'instruir';
  de: LoDelRubro;
  abierto: boolean;
}

function barraDe({ rubro, listos, total, tono, de, abierto }: Barra): HTMLElement {
  // A total of 0 would divide by zero, so it gives 0. With 3 finished out of 8, 37.5 rounds to 38.
  const porciento = total ? Math.round((100 * listos) / total) : 0;
  const relleno = adorno('rubro-relleno');
  // The fill has a floor so that an empty bar can still be seen: 3 %, or 8 % when it carries a
  // tone. At 0 finished the label says “0 %” while the fill shows 3 % or 8 %.
  relleno.style.backgroundSize = `${Math.max(porciento, tono ? 8 : 3)}%`;
  const barra = con(
    boton(`rubro ${tono}`, '', () => alPicar(rubro.clave)),
    relleno,
    nodo('b', 'tal-cual', rubro.nombre),
    // El que ya no tiene ninguno, porque salieron del alcance, no espera llegar a 100.
    nodo('span', 'rubro-porciento', total ? `${porciento} %` : 'Sin papeles'),
  );
  barra.classList.toggle('activo', de.activo);
  barra.title = rubro.nombre;
  barra.ariaExpanded = String(abierto);
  // Past “espera”, the one non-empty tone left is “instruir”, so a plain truth check is enough.
  // The label puts in words what the bar otherwise tells by its class alone.
  const espera = tono === 'espera' ? ', espera información' : tono ? ', un papel por instruir' : '';
  const activo = de.activo ? '; uno en curso o en la fila' : '';
  const cuantos = `${listos} de ${plural(total, 'papel terminado', 'papeles terminados')}`;
  barra.ariaLabel = `${rubro.nombre}: ${total ? cuantos : 'sin papeles'}${espera}${activo}`;
  const caja = nodo('div', 'rubro-caja');
  caja.dataset.rubro = String(rubro.clave);
  const que = pastillas(de.pastillas);
  que.classList.add('rubro-que');
  // pastillas is called even with an empty list, but its element is attached only when there is
  // something in it.
  return con(caja, barra, de.pastillas.length > 0 && que);
}

const cajaDePapeles = () => $('#papeles')!;

/** Dónde están ahora los papeles y el panel. */
function medidas() {
  // These are window coordinates, which change with each scroll and repaint. They are measured
  // anew at each use and should not be kept; what `lugares` stores is relative to the start of the
  // papeles.
  const papeles = cajaDePapeles().getBoundingClientRect();
  const panel = $('#visor')!.getBoundingClientRect();
  return {
    bloqueArriba: papeles.top,
    bloqueAbajo: papeles.bottom,
    panelArriba: panel.top,
    panelAbajo: panel.bottom,
  };
}

export function anotarLugarRubro(): void {
  clearTimeout(reloj);
  // With nothing open or the box hidden there is no position worth measuring, and saving one would
  // overwrite a good place.
  if (rubroAbierto === null || cajaDePapeles().hidden) return;
  const lugar = lugarEnBloque(medidas());
  // A null means there is no place to note, and the one saved earlier is kept. The place is filed
  // under the rubro open right now, so this has to run before rubroAbierto changes.
  if (lugar !== null) lugares.set(rubroAbierto, lugar);
}

function irARubro(clave: string): void {
  const lugar = lugares.get(clave);
  // Without a saved place, on a first opening or after cerrarRubro forgot it, the move goes to the
  // start of the papeles. The comparison is with undefined because 0 is a valid place.
  if (lugar === undefined) {
    llevarA(cajaDePapeles());
    return;
  }
  const visor = $('#visor')!;
  const antes = medidas();
  // The stored place is relative to the block, so it is turned into a scroll position using the
  // current measures and the panel's current scrollTop.
  const top = alBloque({ ...antes, lugar, scrollTop: visor.scrollTop });
  visor.scrollTo({ top, behavior: comoDesplazar() });
  // El foco llega a donde iba leyendo, como la vista.
  const desdeAhi = [...cajaDePapeles().querySelectorAll<HTMLElement>('.fila-papel')].find(
    fila => fila.getBoundingClientRect().top - antes.bloqueArriba >= lugar,
  );
  // When no row qualifies, as with an empty rubro, the focus goes to the box itself so that it is
  // not lost.
  enfocarEn(desdeAhi ?? cajaDePapeles());
}

/** Abre ese rubro y lleva a sus papeles. */
export function abrirRubro(clave: string): void {
  // Keys are handled as text throughout, since they are compared with strict equality, used in
  // `lugares` and written to data-rubro. A number 5 and a “5” would otherwise be two rubros.
  rubroAbierto = String(clave);
  plegar($('#visor-rubros')!, true);
  // The order matters: rubroAbierto is set first because pintar reads it to show and fill the box,
  // and the move comes last because irARubro measures that box.
  repintarVisor('avance');
  irARubro(rubroAbierto);
}

export function cerrarRubro({ llevar = false } = {}): void {
  // The key is copied because rubroAbierto is emptied before it is needed to find the bar. Closing
  // also forgets the place, so the next opening begins at the top.
  const clave = rubroAbierto;
  if (clave === null) return;
  lugares.delete(clave);
  rubroAbierto = null;
  repintarVisor('avance');
  // Sin los papeles el panel se encoge: la barra queda a la vista.
  if (llevar) llevarA($(`[data-rubro="${CSS.escape(clave)}"]`), { block: 'center' });
}

function alPicar(clave: string): void {
  const cual = String(clave);
  // Saves the place of the rubro open until now, before abrirRubro replaces it; going from A to B
  // and back to A then returns to where A was left.
  anotarLugarRubro();
  // Three outcomes: another rubro opens; the same one returns to the saved place if
  // regresaAlBloque says so; otherwise it closes. The last two work with the place just noted
  // above.
  if (rubroAbierto !== cual) abrirRubro(cual);
  else if (regresaAlBloque({ ...medidas(), lugar: lugares.get(cual) ?? null })) irARubro(cual);
  else cerrarRubro();
}

export const pintores: readonly Pintor[] = [
  {
    de: [
      'auditable',
      'avance',
      'corridas',
      'tablero',
      'legajo',
      'pendientes',
      'equipo',
      'correcciones',
      'fechas',
    ],
    pintar({ avance, corridas, pendientes }) {
      // Rubros without a single papel in the whole avance count as none: the counter gets 0 and
      // the section is painted as empty.
      const rubros = avance?.papeles.length ? avance.rubros : [];
      ponerCuenta($('#cuenta-rubros'), rubros.length);
      pintarSeccion('#visor-rubros', rubros.length > 0, () => {
        const porRubro = agrupar(avance?.papeles ?? [], ({ rubro }) => String(rubro));
        const claves = rubros.map(({ clave }) => String(clave));
        // Splits the open pendientes that have no papel in the avance: those whose rubro isn't
        // among `claves` go to the general list, and the rest are asked for by rubro when one is
        // open.
        const sueltos = sinSuPapel(pendientes?.abiertas ?? [], claves);
        const otros = pintarSueltos(sueltos.sinRubro, 'rubros-sin-papel');
        const barras = rubros.map((rubro): Barra => {
          // A rubro with no papeles has no entry in the map, so comoSeCuentan can receive
          // undefined. The bar's total and percentage come from its result, not from the raw
          // group.
          const papeles = comoSeCuentan(porRubro.get(String(rubro.clave)));
          const hay = (...cuales: string[]) =>
            papeles.some(({ estado }) => cuales.includes(estado));
          // Waiting for information wins over lacking instructions: a rubro with one papel in
          // “espera” and another in “por_instruir” gets the tone “espera”.
          return {
            rubro,
            listos: papeles.filter(({ estado }) => TERMINADOS.includes(estado)).length,
            total: papeles.length,
            tono: hay('espera', 'para_la_final') ? 'espera' : hay('por_instruir') ? 'instruir' : '',
            de: deRubro(papeles, corridas ?? []),
            abierto: String(rubro.clave) === rubroAbierto,
          };
        });
        const cambio = ponerFilas($('#rubros-lista')!, barras, {
          clave: ({ rubro }) => String(rubro.clave),
          fila: barraDe,
        });
        // The open rubro may no longer be among those of the avance. The box is then hidden, but
        // rubroAbierto stays, so its papeles show again if the rubro comes back.
        const abierto = rubros.find(({ clave }) => String(clave) === rubroAbierto);
        ponerOculto(cajaDePapeles(), !abierto);
        // The value returned tells whether anything changed. Each part was painted into a constant
        // beforehand, so the short circuit of || skips no painting, here or in the last return;
        // moving the calls into the expression would.
        if (!abierto) return cambio || otros;
        const deEste = sueltos.de(String(abierto.clave));
        const titulo = `Pendientes del rubro sin su papel en el avance · ${deEste.length}`;
        ponerTexto($('#papeles-pendientes-titulo')!, titulo);
        const suyosAparte = pintarSueltos(deEste, 'papeles-pendientes');
        // The ungrouped counting rule of the bars is not applied here: the list and its title take
        // the papeles as they come, so the number in the title need not match the total of the
        // bar.
        const suyos = porRubro.get(String(abierto.clave)) ?? [];
        const deSusPapeles = pintarPapeles(abierto, suyos, corridas ?? []);
        return deSusPapeles || cambio || otros || suyosAparte;
      });
    },
  },
];

/** Sin ninguno, no se ven. Contesta si algo cambió. */
function pintarSueltos(suyos: readonly Pendiente[], id: string): boolean {
  // The id names two elements, the block that is hidden and, with “-filas” added, the list that is
  // filled. The list is updated even when empty, so no old rows stay inside.
  ponerOculto($(`#${id}`)!, suyos.length === 0);
  return ponerFilas($(`#${id}-filas`)!, suyos, {
    clave: p => p.id,
    fila: filaCorta,
    con: comoSeLeen(),
  });
}

function pintarPapeles(
  rubro: Rubro,
  papeles: readonly Papel[],
  corridas: readonly Corrida[],
): boolean {
  const n = papeles.length === 1 ? '1 papel' : `${papeles.length} papeles`;
  ponerTexto($('#papeles-titulo')!, `${rubro.nombre} · ${n}`);
  // Indexed by rubro and name to find the team's version of each papel; one without such a version
  // is used as it came from the avance.
  const conEquipo = new Map(papelesConEquipo().map(uno => [claveDePapel(uno), uno]));
  const visitas = leerVisitas(visor?.avance?.visitas);
  const datos = papeles.map((deAqui): PapelEnRubro => {
    const papel: PapelConEquipo = conEquipo.get(claveDePapel(deAqui)) ?? deAqui;
    // Undefined when the papel's corrida isn't in the list, and the fields below that read it then
    // end up as null or false.
    const suya = corridas.find(({ id }) => id === papel.corrida);
    const dicho = visor?.equipo?.papeles[llavePapel(papel.rubro, papel.nombre)];
    // Del que aquí espera algo sólo cuenta a quién le toca.
    const leToca = leFaltaAlgo(papel) && (dicho?.tipo === 'asignado' || dicho?.tipo === 'mio');
    // What the team says is kept in three cases: the papel has a `suyo`, it is “pendiente”, or it
    // lacks something and is assigned or the reader's own. A “revisado” one with no `suyo` that
    // lacks nothing gives null, even if the team has an entry for it.
    const equipo = ((papel.suyo || papel.estado === 'pendiente' || leToca) && dicho) || null;
    // enFila asks for both the papel and its corrida to be in the queue; if the corrida has
    // already moved on while the papel still says “en_fila”, it is null.
    return {
      papel,
      equipo,
      porHacer: equipo?.tipo === 'asignado' ? porHacerDe(equipo.persona, papel) : null,
      va: comoVa(papel, visitas, yaCerrada()).estado,
      enFila: (papel.estado === 'en_fila' && suya?.estado === 'en_fila' && suya) || null,
      yaHecho: Boolean(suya?.corrige || suya?.completa || suya?.estaba),
      lleva: papel.estado === 'pendiente' ? llevaDe(papel) : null,
      enLegajo: papel.estado === 'revisado' && visor?.legajo === true,
      tambien: quienMasLoHizo(papel),
    };
  });
  return ponerFilas($('#papeles-filas')!, datos, {
    clave: ({ papel }) => claveDePapel(papel),
    fila: filaEnRubro,
    // Quién mira se sabe después que los papeles.
    con: [yaCerrada(), auxiliarEnEquipo(), sinEncargo()],
  });
}

/** El panel va a enseñar otra auditoría: lo que se recuerde de la anterior ya no vale. */
export function olvidarRubros(): void {
  // Both go together, since rubro keys can repeat from one auditoría to another. A timer still
  // waiting finds rubroAbierto null in anotarLugarRubro and saves nothing.
  rubroAbierto = null;
  lugares.clear();
}

/**
 * Meant to be called once: the listeners are new functions each time, so a second call would add
 * them again and not replace them.
 */
export function iniciarRubros(): void {
  $('#papeles-cerrar')!.addEventListener('click', () => cerrarRubro({ llevar: true }));
  $('#visor')!.addEventListener(
    'scroll',
    () => {
      // Each scroll event restarts the wait. With events at 0, 400 and 900 ms, the place is noted
      // once, at about 2400 ms.
      clearTimeout(reloj);
      // Sólo cuenta el lugar donde se detuvo, no los que fue pasando.
      if (rubroAbierto !== null && visor) reloj = setTimeout(anotarLugarRubro, QUIETA);
    },
    { passive: true },
  );
}
