// Los botones que le piden trabajo al asistente con palabras, como si la persona las escribiera.
//
//   tarjeta.append(botonPedir('Instruirlo', `instruir-${clave}`, { pedido: '…', pregunta: 'instruir' }));

import type { Papel } from '../../../../cimientos/panel/comun/avance.ts';
import { yaCerrada } from '../../../../cimientos/panel/renderer/cerrada.ts';
import { miNombre } from '../../../../cimientos/panel/renderer/en_esta.ts';
import { noCorre, sinEncargo } from '../../../../cimientos/panel/renderer/encargo.ts';
import { alPintarVisor, panelAlDia, visor } from '../../../../cimientos/panel/renderer/visor.ts';
import { apagar } from '../../../../cimientos/piezas/renderer/botones/apagar.ts';
import type { Globo } from '../../../../cimientos/piezas/renderer/botones/que_dice.ts';
import { ponerTexto } from '../../../../cimientos/piezas/renderer/comunes.ts';
import { nodo } from '../../../../cimientos/piezas/renderer/nodo.ts';
import {
  conPregunta,
  FILAS_PREGUNTA,
  noSePudo,
  preguntaDe,
} from '../../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import type { ClaveDePregunta } from '../../../../cimientos/preguntas/comun/pregunta.ts';
import type { ActionQuestion } from '../../../../cimientos/preguntas/comun/registros.ts';
import { type Trabajo, YA_NO_ESTA } from '../../../../cimientos/puente/comun/tabla.ts';
import { varemo } from '../../../../cimientos/puente/renderer/puente.ts';
import { nuevoId } from '../../../sesiones/comun/espera.ts';
import type { ConUnClic } from '../../../sesiones/comun/tarjeta.ts';
import { razonOcupado } from '../../comun/enfila.ts';
import { mostrarChat } from '../columna/columna.ts';
import { type ComoEnviar, type Enviada, enviar } from '../envio/enviar.ts';
import { mandarDetras } from '../envio/mandar.ts';
import { alCambiarChat, alReiniciar, avisarCambio, chat, conectado } from '../estado.ts';
import { deSuAno } from '../vecinos.ts';
import { juntarEn } from './juntas.ts';

/** Lo que ya se pidió con una tarjeta y todavía se atiende, por su clave. */
export const pedidosTarjeta: ReadonlySet<string> = new Set();
const losDeEsta = pedidosTarjeta as Set<string>;

/** Un papel por hacer sale en varias listas: pedido en una, se ve «Pedido» en todas. */
export const claveDeHacer = ({ rubro, nombre }: Pick<Papel, 'rubro' | 'nombre'>): string =>
  `${rubro}|${nombre}|pendiente`;

type AlSoltar = (cortado: boolean, claves: readonly string[]) => void;
const alSoltar: AlSoltar[] = [];

/**
 * Lo que cada tema marcó «Pedido» regresa cuando ya nadie lo atiende. `cortado` dice si el asistente no
 * lo acabó: la persona lo detuvo, o se cerró su sesión; `claves`, lo que se atendía, si Claude contestó.
 */
export const alSoltarPedidos = (f: AlSoltar): void => void alSoltar.push(f);

export function soltarPedidos(cortado = false): void {
  const claves = [...losDeEsta];
  losDeEsta.clear();
  for (const f of alSoltar) f(cortado, claves);
  avisarCambio();
}

/** Acabó su turno. Hasta que el panel enseñe lo que hizo, «Hacer» se ofrecería otra vez. */
export async function soltarAtendidos(cortado: boolean, sinRespuesta: boolean): Promise<void> {
  const { auditoria } = chat;
  const claves = [...losDeEsta];
  for (const f of alSoltar) f(cortado, sinRespuesta ? [] : claves);
  avisarCambio();
  if (claves.length === 0) return;
  await panelAlDia();
  if (chat.auditoria !== auditoria) return;
  for (const clave of claves) losDeEsta.delete(clave);
  avisarCambio();
}

/** Llama cuando se piden, acaban o se sueltan los que cumplen `son`. */
export function alCambiarPedidos(son: (clave: string) => boolean, f: () => void): void {
  let dichos = '';
  alCambiarChat(() => {
    const ahora = [...pedidosTarjeta].filter(son).join();
    if (ahora === dichos) return;
    dichos = ahora;
    f();
  });
}

/** Los de cada auditoría que dejó de verse. */
const deLasQueNoSeVen = new Map<Trabajo, Set<string>>();

const losQueNoSeVen = (auditoria: Trabajo): Set<string> => {
  const suyos = deLasQueNoSeVen.get(auditoria) ?? new Set();
  deLasQueNoSeVen.set(auditoria, suyos);
  return suyos;
};

/**
 * Se le pidieron al asistente de esa auditoría o, con `siguen` en falso, no le llegaron. Al saberse, la persona ya pudo
 * irse a otra, que tiene papeles que se llaman igual.
 */
export function marcarPedidos(
  en: Trabajo | null,
  claves: readonly string[],
  { siguen = true } = {},
): void {
  const suyos = en && en !== laDelPanel() ? losQueNoSeVen(en) : losDeEsta;
  for (const clave of claves)
    if (siguen) suyos.add(clave);
    else suyos.delete(clave);
  avisarCambio();
}

/** Se vuelve a una. `sigue`: su asistente no ha acabado, y lo que se le pidió sigue pedido. */
export function retomarPedidos(auditoria: Trabajo, sigue: boolean): void {
  const suyos = losQueNoSeVen(auditoria);
  deLasQueNoSeVen.delete(auditoria);
  if (!sigue || suyos.size === 0) return;
  for (const clave of suyos) losDeEsta.add(clave);
  avisarCambio();
}

interface ComoPedir {
  /** La auditoría en que la persona lo pidió, tomada al picar: sólo a su asistente se le dice. */
  en: Trabajo | null;
  visible?: string;
  /** Lo lee al acabar el paso en que va. */
  aunqueTrabaje?: boolean;
  alFallar?: () => void;
  loNuevo?: ComoEnviar['loNuevo'];
  /** Los que van con él. */
  archivos?: readonly string[];
}

/** El chat ya es de otra auditoría: le llega por detrás al asistente de la suya, o cuando se vuelva a abrir. */
function pedirEnOtra(
  en: Trabajo,
  mensaje: string,
  { visible = mensaje, loNuevo, archivos = [], alFallar }: Partial<ComoPedir>,
): Enviada {
  const adjuntos = [...archivos];
  const suyo = { texto: mensaje, visible, adjuntos, ...(loNuevo && { loNuevo }) };
  const contesta = mandarDetras(en, suyo);
  const envio = contesta.then(({ llego }) => llego);
  const rechazo = contesta.then(({ error }) => (error === YA_NO_ESTA ? error : null));
  void Promise.all([envio, rechazo]).then(([salio, nunca]) => {
    if (salio) return;
    // Lo que se junta no lleva archivos: con ellos, se vuelve a pedir.
    if (nunca || adjuntos.length > 0) alFallar?.();
    else juntarEn(en, { id: `pedido-${nuevoId()}`, mensaje, visible });
  });
  return Object.assign(nodo('div'), { envio, rechazo });
}

/** Lo que una pregunta espera de su pedido: si nadie lo va a atender, lo dice y se queda abierta. */
export async function seAcepta(enviada: Enviada | null): Promise<boolean> {
  const nunca = await enviada?.rechazo;
  if (nunca) throw noSePudo(nunca);
  return enviada !== null;
}

/** La burbuja de la persona; null si ahora no se le puede pedir. */
export function pedir(
  texto: string,
  { en, visible = texto, aunqueTrabaje = false, alFallar, loNuevo, archivos = [] }: ComoPedir,
): Enviada | null {
  if (en && chat.auditoria && en !== chat.auditoria)
    return pedirEnOtra(en, texto, { visible, loNuevo, archivos, alFallar });
  if (chat.ocupado && !aunqueTrabaje) return null;
  if (!chat.abierto) return null;
  mostrarChat(true);
  const nota = deSuAno(en ?? chat.auditoria);
  const enviada = enviar(texto, visible, archivos, { alFallar, loNuevo, nota });
  // Si no salió y su burbuja ya no está, la persona se fue a otra mientras su asistente abría.
  const llega = enviada.envio?.then(salio => {
    if (salio || !en || enviada.isConnected) return salio;
    return pedirEnOtra(en, texto, { visible, loNuevo, archivos, alFallar }).envio ?? false;
  });
  return Object.assign(enviada, llega && { envio: llega });
}

/** Corre en cuanto se sepa que el pedido salió; si no salió, nunca. */
export function siSale({ envio = Promise.resolve(true) }: Enviada, f?: () => void): void {
  if (f) void envio.then(salio => salio && f());
}

export interface ComoBotonPedir {
  /** Lo que recibe el asistente. */
  pedido: string;
  /** Lo que muestra la burbuja. */
  visible?: string;
  clase?: string;
  /** Lo que dice mientras se atiende. */
  yaPedido?: string;
  /** La pregunta que hace antes, o cómo se arma al picarlo. */
  pregunta: ClaveDePregunta | (() => ActionQuestion | null);
  loNuevo?: ComoEnviar['loNuevo'];
  /** La de su pregunta, si la del botón cambia con lo que pide: la que ya se lee sigue abierta y dice lo nuevo. */
  claveDePregunta?: string;
  /** Lo demás que necesita la pregunta. */
  datos?: Record<string, unknown>;
  /** Dónde pregunta, si no es en su renglón. */
  en?: HTMLElement;
  /** Ya salió, para el asistente de esa auditoría. */
  alPedir?: (en: Trabajo) => void;
  /** Le toca a alguien más: por qué. */
  noLeToca?: Globo | null;
  /** Después de decir que sí, la persona escoge los que van con él; sin ninguno, no se pide nada. */
  conArchivos?: boolean;
  /** Lo que con este clic ya queda dicho: no se pregunta otra vez en una tarjeta. */
  yaDice?: ConUnClic;
  /** No es de un año: también se pide viendo uno con el legajo cerrado. */
  deTodos?: boolean;
  /** De cuáles papeles se hace algo: si ninguno corre, no se ofrece. */
  de?: readonly Pick<Papel, 'rubro'>[];
  /** Se le pide algo al cliente: sin encargo no se ofrece. */
  alCliente?: boolean;
  /** No necesita la carpeta del cliente: no espera a su copia. */
  sinCliente?: boolean;
}

type BotonVivo = HTMLButtonElement & { ponerAlDia?: () => void };

const DONDE_PREGUNTA = `${FILAS_PREGUNTA}, .del-grupo, .fila-cuerpo, .plegable-cuerpo`;

/** Por qué ahora no se le puede pedir nada; null si se puede, aunque esté trabajando. */
const porQueNo = (sinCliente = false) =>
  razonOcupado({ conectado: conectado(), ocupado: chat.ocupado, aunqueTrabaje: true, sinCliente });

const laDelPanel = () => visor?.trabajo ?? chat.auditoria;

let dicho = '';

/**
 * Los botones que ya se ven dicen «Pedido», o por qué no, sin que nadie vuelva a pintar su tarjeta. Con el legajo
 * cerrado, o sin encargo, no se ven: lo que harían se negaría.
 */
function ponerAlDia(): void {
  const ahora = JSON.stringify([
    porQueNo(),
    yaCerrada(),
    visor?.auditable?.frenaPruebas,
    ...pedidosTarjeta,
  ]);
  if (ahora === dicho) return;
  dicho = ahora;
  for (const boton of document.querySelectorAll<BotonVivo>('[data-pide]')) boton.ponerAlDia?.();
}

/**
 * Un botón de tarjeta: pregunta antes, pide y dice «Pedido» mientras se atiende. El que pide varias cosas lleva la clave de
 * cada una: las que quedan, mientras las otras van saliendo, ya están pedidas.
 */
export function botonPedir(
  texto: string,
  clave: string | readonly string[],
  {
    pedido,
    visible = pedido,
    clase = 'boton-vidrio',
    yaPedido = 'Pedido',
    pregunta,
    claveDePregunta = String(clave),
    datos,
    en,
    alPedir,
    loNuevo,
    noLeToca,
    conArchivos = false,
    yaDice,
    deTodos = false,
    de = [],
    alCliente = false,
    sinCliente = false,
  }: ComoBotonPedir,
): HTMLButtonElement {
  const claves = typeof clave === 'string' ? [clave] : clave;
  const boton: BotonVivo = nodo('button', `${clase} press`);
  boton.ponerAlDia = () => {
    const razon = porQueNo(sinCliente);
    const pedida = claves.every(una => pedidosTarjeta.has(una));
    ponerTexto(boton, pedida ? yaPedido : texto);
    boton.disabled = pedida;
    // Y no `hidden`, que es de quien lo pinta.
    const sinHacerse = (de.length > 0 && de.every(noCorre)) || (alCliente && sinEncargo());
    boton.toggleAttribute('data-cerrada', sinHacerse || (!deTodos && yaCerrada()));
    apagar(boton, noLeToca ?? (razon !== null && !pedida && { titulo: texto, estado: razon }));
  };
  boton.dataset.pide = '';
  boton.ponerAlDia();
  return conPregunta(boton, `pedir:${claveDePregunta}`, () => {
    const suya = laDelPanel();
    return {
      cont: en ?? boton.closest<HTMLElement>(DONDE_PREGUNTA),
      q:
        typeof pregunta === 'function'
          ? pregunta()
          : preguntaDe(pregunta as 'revisarNuevo', { visible, ...datos }),
      // El botón que quita pregunta en rojo.
      peligro: boton.matches('.peligro'),
      async alSi() {
        const archivos = conArchivos ? await varemo.elegirArchivos() : [];
        if (conArchivos && archivos.length === 0) return true;
        // Si no se pudo, o no se sabe quién es, el asistente lo pregunta.
        if (yaDice && suya && miNombre())
          await varemo
            .decirConUnClic({ trabajo: suya, cual: yaDice, quien: miNombre() })
            .catch(() => {});
        const enviada = pedir(pedido, {
          en: suya,
          visible,
          archivos,
          aunqueTrabaje: true,
          loNuevo,
          alFallar: () => marcarPedidos(suya, claves, { siguen: false }),
        });
        if (!enviada) return false;
        if (suya) siSale(enviada, () => alPedir?.(suya));
        marcarPedidos(suya, claves);
        return seAcepta(enviada);
      },
    };
  });
}

alReiniciar(() => {
  const { auditoria } = chat;
  // Se va antes de que se retomen: los de antes se quedan.
  if (auditoria) for (const clave of pedidosTarjeta) losQueNoSeVen(auditoria).add(clave);
  soltarPedidos();
});
alCambiarChat(ponerAlDia);
alPintarVisor(ponerAlDia);
