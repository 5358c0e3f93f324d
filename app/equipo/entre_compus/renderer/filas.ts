// Los renglones de «De tu equipo»: una pregunta, un pendiente o un papel por corregir de otra compu, con lo que se
// puede contestar desde aquí.

import { enLlanoConCitas } from '../../../asistente/chat/renderer/texto/markdown.ts';
import { llavePapel } from '../../../cimientos/panel/comun/avance.ts';
import { dijeronDe } from '../../../cimientos/panel/comun/dijeron.ts';
import { type Pastilla, vaJunto } from '../../../cimientos/panel/comun/estados.ts';
import { notaDeLoQueDijeron } from '../../../cimientos/panel/renderer/dijeron.ts';
import { laQueSeVe } from '../../../cimientos/panel/renderer/en_esta.ts';
import { irASeccion } from '../../../cimientos/panel/renderer/ir.ts';
import { nombreDeRubro } from '../../../cimientos/panel/renderer/rubro.ts';
import { repintarVisor, visor } from '../../../cimientos/panel/renderer/visor.ts';
import { botonesJuntos, renglonTitulo } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, boton, con, nodo, type Quiza } from '../../../cimientos/piezas/renderer/nodo.ts';
import { conPregunta } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { llevarA } from '../../../cimientos/piezas/renderer/teclado/llevar.ts';
import { conPunto } from '../../../cimientos/texto/comun/frases.ts';
import { pregunta } from '../comun/contestar.ts';
import {
  corregirEnPalabras,
  notasDePregunta,
  pastillasDePendiente,
  pastillasDePregunta,
  quienLoDecide,
} from '../comun/palabras.ts';
import type {
  CompuEnPantalla,
  CorregirEnPantalla,
  PendienteEnPantalla,
  PreguntaEnPantalla,
} from '../comun/pantalla.ts';
import type { PapelEnOtra } from '../comun/papeles.ts';
import { contestarConPalabras } from './escribir.ts';
import { botonDeOtra, losDeOtras } from './papeles.ts';
import { responderDeEquipo } from './responder.ts';
import { vecinos } from './vecinos.ts';

/**
 * Counted after trimming, so "  ok  " has 2 and is refused, while "sí." has 3 and passes. Choices
 * marked opcional skip this minimum.
 */
const MINIMO = 3;

/** La clave de un grupo de una compu: con ella se abre su «Ver más». */
export const claveDeGrupo = (compu: string, grupo: string) => `de-equipo-${compu}-${grupo}`;

/**
 * Returns loose nodes for the caller to spread into fila, in a fixed order: title row, place,
 * pills. An empty donde adds no paragraph.
 */
function cabeza(titulo: Node, chips: readonly Pastilla[], donde: string): HTMLElement[] {
  const suyas = chips.length > 0 && pastillas(chips);
  // The pills go in exactly one spot: inside the title row when vaJunto accepts them, otherwise
  // after the place. With no chips, suyas is false and neither spot gets anything.
  const junto = vaJunto(chips);
  return [
    renglonTitulo(titulo, junto && suyas),
    ...(donde ? [nodo('p', 'rubro-papel tal-cual', donde)] : []),
    ...(suyas && !junto ? [suyas] : []),
  ];
}

/**
 * Shared shell of every row here. The children may be the false or empty results of `condition &&
 * node`, which is why the builders below can list optional parts inline.
 */
const fila = (llave: string, ...dentro: Quiza<Node>[]): HTMLElement => {
  const suya = nodo('div', 'fila-lista fila-papel fila-pendiente de-equipo-fila con-distancia');
  // contestar and irACorregir find a row again through this data-llave, so the key given here must
  // be built exactly like the one they search for.
  suya.dataset.llave = llave;
  return con(suya, ...dentro);
};

export function filaPendiente(p: PendienteEnPantalla): HTMLElement {
  const { cuanto, id, llave, materialidad = '', papel, puedo, recomendacion, rubro, tema } = p;
  const titulo = boton('nombre-papel boton-titulo', `${id} · ${p.titulo ?? ''}`, () =>
    vecinos.abrirPendiente?.(p),
  );
  titulo.title = 'Ver el detalle';
  // The paper wins over the topic, and the rubro is appended only if there is one: paper "Bancos"
  // with a rubro named "Caja" gives "Bancos · Caja". With none of them the result is empty and
  // cabeza leaves the line out.
  const donde = [papel || tema, rubro && nombreDeRubro(rubro)].filter(Boolean).join(' · ');
  const deOtro = quienLoDecide(p);
  const dijeron = dijeronDe(p);
  const asi =
    puedo.asi &&
    conPregunta(boton('boton-acento', 'Así'), `de-equipo:${llave}:asi`, () => {
      // Read when the question is put together, not inside alSi, so the answer goes out with the
      // audit that was in view when it was asked, even if another is on screen by the time of the
      // yes.
      const trabajo = laQueSeVe();
      return {
        q: pregunta(p, 'asi'),
        alSi: () => responderDeEquipo(p, { eleccion: 'asi' }, trabajo),
      };
    });
  // Opens the same sheet as the title, but asks for it ready to write. When puedo.escribir is
  // false this stays false, and if asi is missing too, no button row is drawn.
  const platicarlo =
    puedo.escribir &&
    boton('boton-vidrio', 'Platicarlo', () => vecinos.abrirPendiente?.(p, { escribir: true }));
  const suya = fila(
    llave,
    ...cabeza(titulo, pastillasDePendiente(p), donde),
    cuanto && nodo('p', 'pendiente-cuanto', cuanto),
    dijeron && notaDeLoQueDijeron(dijeron),
    recomendacion &&
      nodo('p', 'recomienda-papel', `Recomiendo: ${conPunto(enLlanoConCitas(recomendacion))}`),
    deOtro && nodo('p', 'nota nota-papel', deOtro),
    (asi || platicarlo) && botonesJuntos('botones-pendiente', asi, platicarlo),
  );
  // materialidad defaults to an empty string above because dataset turns values into text:
  // undefined would be stored as the word "undefined".
  suya.dataset.pesa = materialidad;
  return suya;
}

type Boton = PreguntaEnPantalla['botones'][number];

/** Lo que se contesta con palabras: se escribe ahí mismo, en lugar de los botones. */
function escribir(q: PreguntaEnPantalla, { caja, eleccion, opcional, texto }: Boton, de: Element) {
  const pide = {
    pregunta: `¿Contestar “${texto}” a ${q.id}?`,
    texto: `Le llega al asistente de ${q.deOtra.quien}, que preguntó; si su compu está apagada, al prenderse. Queda con tu nombre.`,
    boton: 'Mandar',
    campo: caja ?? '',
    // null means the text can be sent; a string is the reason it cannot. An optional choice gives
    // null even for an empty box.
    falta: (escrito: string) =>
      opcional || escrito.trim().length >= MINIMO ? null : 'Escribe lo que le quieres decir.',
  };
  // Lo que llegó mientras escribía se pinta al acabar.
  contestarConPalabras(q, eleccion, pide, de.parentElement!, () =>
    queueMicrotask(() => repintarVisor('equipo')),
  );
}

function botonDe(q: PreguntaEnPantalla, uno: Boton): HTMLElement {
  const clase = uno.recomendada ? 'boton-acento' : 'boton-vidrio';
  // The presence of caja text decides the path: with it the click opens a writing box, without it
  // the choice is sent after a plain confirmation.
  if (uno.caja) {
    // The callback reads suyo only on click, once it is assigned. By then the button must already
    // sit in its row, because escribir takes its parent as the element the box replaces.
    const suyo: HTMLButtonElement = boton(clase, uno.texto, () => escribir(q, uno, suyo));
    return suyo;
  }
  // The key joins the question and the choice, so two buttons of the same question do not share
  // one.
  return conPregunta(boton(clase, uno.texto), `de-equipo:${q.llave}:${uno.eleccion}`, () => {
    const trabajo = laQueSeVe();
    return {
      q: pregunta(q, uno.eleccion),
      alSi: () => responderDeEquipo(q, { eleccion: uno.eleccion }, trabajo),
    };
  });
}

export function filaPregunta(q: PreguntaEnPantalla): HTMLElement {
  const titulo = `${q.id} · ${q.titulo || 'Pregunta de su asistente'}`;
  return fila(
    q.llave,
    ...cabeza(
      nodo('span', 'nombre-papel', titulo),
      pastillasDePregunta(q),
      `Pregunta el asistente de ${q.deOtra.quien}`,
    ),
    ...notasDePregunta(q).map(nota => nodo('p', 'nota-papel', enLlanoConCitas(nota))),
    q.botones.length > 0 &&
      botonesJuntos('botones-pendiente', ...q.botones.map(uno => botonDe(q, uno))),
  );
}

export const llaveAvisos = (compu: string) => `${compu}:avisos`;

/** Lo que se insistió contra un aviso se decide platicándolo, en la copia de la compu donde pasó. */
export function filaAvisos({ avisos, compu, compuDe }: CompuEnPantalla): HTMLElement {
  // Only exactly 1 takes the singular; any other count, 0 included, reads as plural, so whether to
  // draw the row at all is up to the caller.
  const insistio = avisos === 1 ? 'Alguien insistió' : 'Insistieron';
  const decidir = boton('boton-vidrio ver', avisos === 1 ? 'Decidirlo' : 'Decidirlos', () =>
    vecinos.irADecidirEn?.(compu),
  );
  return fila(
    llaveAvisos(compu),
    ...cabeza(
      nodo('span', 'nombre-papel', `Por autorizar · ${avisos}`),
      [{ tono: 'warn', texto: 'Espera al socio que firma' }],
      `En ${compuDe}`,
    ),
    nodo(
      'p',
      'nota-papel',
      `${insistio} sin fundamento contra un aviso del asistente: lo decides tú, platicándolo.`,
    ),
    botonesJuntos('botones-pendiente', decidir),
  );
}

/** A lo que espera la respuesta de la persona: su hoja, si es uno; si son varios, a todos ellos. */
function contestar({ compu, pendientes }: CompuEnPantalla, faltan: readonly string[]): void {
  // Ids in faltan that match no pendiente of this compu drop out. With faltan P1 and P7 but only
  // P1 listed, one remains and its sheet opens directly; with two or more, the list is expanded
  // and the first is brought into view.
  const suyos = pendientes.filter(({ id }) => faltan.includes(id));
  if (suyos.length === 1) {
    vecinos.abrirPendiente?.(suyos[0]!);
    return;
  }
  $(`#ver-mas-${claveDeGrupo(compu, 'pendientes')}.ver-mas`)?.click();
  llevarA(suyos[0] && $(`[data-llave="${suyos[0].llave}"]`));
}

const llaveCorregir = (compu: string, rubro: string, nombre: string) =>
  `${compu}:corregir:${rubro}|${nombre}`;

/** A un papel por corregir de otra compu, aunque ahí espere tras «Ver más». */
export function irACorregir({ deOtra: { compu }, rubro, nombre }: PapelEnOtra): void {
  // The order matters: go to the section, expand the group, and only then look for the row, which
  // may not be in the page before expanding. If the group has no «Ver más», the click is skipped.
  irASeccion('#lista-de-equipo');
  $(`#ver-mas-${claveDeGrupo(compu, 'corregir')}.ver-mas`)?.click();
  // The name of a paper is free text, so it is escaped: a quote in it would otherwise end the
  // attribute value early and break the selector.
  llevarA($(`[data-llave="${CSS.escape(llaveCorregir(compu, rubro, nombre))}"]`));
}

export function filaCorregir(x: CorregirEnPantalla, compu: CompuEnPantalla): HTMLElement {
  // Looks for the same paper among those the other compus hold, matching both the compu and the
  // rubro with name, since two compus can hold the same paper. It may find none, so suyo can be
  // undefined from here on.
  const suyo = losDeOtras().find(
    p =>
      p.deOtra.compu === x.deOtra.compu &&
      llavePapel(p.rubro, p.nombre) === llavePapel(x.rubro, x.nombre),
  );
  const { corrige, espera, pedido } = corregirEnPalabras(x, suyo);
  // Both sides are compared as text, so 3 and "3" match. If the rubro is not in the progress shown
  // here, or there is none yet, the place names only the compu.
  const rubro = visor?.avance?.rubros.some(({ clave }) => String(clave) === String(x.rubro));
  const donde = rubro
    ? `${nombreDeRubro(x.rubro)} · en ${x.deOtra.compuDe}`
    : `En ${x.deOtra.compuDe}`;
  // The two buttons exclude each other: while x.faltan has entries only «Contestar» is offered,
  // and «Corregir ahora» appears once it is empty, provided the matching paper was found and can
  // be corrected.
  return fila(
    llaveCorregir(x.deOtra.compu, x.rubro, x.nombre),
    ...cabeza(
      nodo('span', 'nombre-papel tal-cual', x.nombre),
      [{ tono: 'warn', texto: 'Por corregir' }],
      donde,
    ),
    ...corrige.map(que => nodo('p', 'nota-papel', que)),
    pedido && pastillas([pedido]),
    espera && nodo('p', 'nota-papel', espera),
    x.faltan.length > 0 &&
      botonesJuntos(
        'botones-pendiente',
        boton('boton-acento', 'Contestar', () => contestar(compu, x.faltan)),
      ),
    x.faltan.length === 0 &&
      suyo?.puedo.corregir &&
      botonesJuntos('botones-pendiente', botonDeOtra(suyo, 'corregir', 'Corregir ahora')),
  );
}
