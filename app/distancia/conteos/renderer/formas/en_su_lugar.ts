// Una forma que se abre donde se cuenta. Lo escrito regresa aunque la hoja se pinte otra vez o se cierre: sólo guardarlo
// o «Cancelar» lo quitan.
import { yaCerrada } from '../../../../cimientos/panel/renderer/cerrada.ts';
import { alDecirQueSi } from '../../../../cimientos/panel/renderer/en_esta.ts';
import { llaveDe } from '../../../../cimientos/piezas/comun/borradores.ts';
import { dejarAviso } from '../../../../cimientos/piezas/renderer/botones/globo.ts';
import { mensajeDeForma } from '../../../../cimientos/piezas/renderer/campos/formas.ts';
import { botonesJuntos, ponerOculto } from '../../../../cimientos/piezas/renderer/comunes.ts';
import {
  type FormaConBorrador,
  formaConBorrador,
  hayBorrador,
} from '../../../../cimientos/piezas/renderer/hojas/borradores.ts';
import { boton, con, nodo, type Quiza } from '../../../../cimientos/piezas/renderer/nodo.ts';
import {
  type PanelDePregunta,
  preguntaEn,
} from '../../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import type { ActionQuestion } from '../../../../cimientos/preguntas/comun/registros.ts';
import type { Trabajo } from '../../../../cimientos/puente/comun/tabla.ts';
import { type Caso, faltaAlgo } from './falta.ts';

/** La lista que se ve, y qué sigue de lo que se escribe en ella. */
export interface EnLaHoja {
  trabajo: Trabajo;
  id: string;
  alGuardar(clave: string): Promise<void>;
  alCancelar(): void;
}

export interface FormaArmada<T> {
  contenido: readonly Quiza<Node>[];
  campos: { leer: () => T; poner: (escrito: T) => void };
  /** Donde se empieza a escribir. */
  primero: HTMLElement;
  guardar: string;
  falta?: () => readonly Caso[];
  /** Lo que se va a anotar, como está escrito en ese momento. */
  pregunta: () => ActionQuestion;
  mandar: (vez: string) => Promise<{ ok: true } | { error: string }>;
  alAcabar?: () => void;
}

interface Donde {
  lugar: HTMLElement;
  /** La distingue en su hoja. */
  clave: string;
  rotulo: string;
}

/** Lo que ya va en camino no sale dos veces, aunque se vuelva a oprimir Enter o se cierre la hoja y se abra otra vez. */
const enCamino = new Set<string | null>();
const YA_VA = 'Ya se está guardando: sale aquí en un momento.';

function abrir<T>(
  hoja: EnLaHoja,
  { lugar, clave }: Donde,
  abre: HTMLElement,
  armada: FormaArmada<T>,
  llave: string | null,
): void {
  const forma = nodo('form', 'toma-forma');
  // Su renglón no se hace otra vez mientras: quien escribe no pierde su campo.
  forma.dataset.escribe = '';
  const cancelar = boton('boton-texto', 'Cancelar');
  cancelar.type = 'reset';
  const guardar = boton('boton-acento', armada.guardar);
  guardar.type = 'submit';
  const acciones = botonesJuntos('hoja-acciones', cancelar, guardar);
  const mensaje = mensajeDeForma();
  con(forma, ...armada.contenido, mensaje.renglon, acciones);
  const borrador: FormaConBorrador = formaConBorrador(forma, llave, armada.campos);
  let panel: PanelDePregunta | null = null;

  const acabar = () => {
    borrador.quitar();
    armada.alAcabar?.();
    lugar.replaceChildren();
    ponerOculto(abre, false);
  };
  // Lo que se pregunta es siempre lo que está escrito.
  forma.addEventListener('input', () => {
    if (panel?.isConnected) panel.decirOtra?.(armada.pregunta());
  });
  forma.addEventListener('reset', () => {
    acabar();
    abre.focus();
    hoja.alCancelar();
  });
  forma.addEventListener('submit', suceso => {
    suceso.preventDefault();
    if (enCamino.has(llave) || faltaAlgo(armada.falta?.() ?? [], mensaje, panel)) return;
    panel = preguntaEn(
      forma,
      armada.pregunta(),
      async () => {
        enCamino.add(llave);
        await alDecirQueSi(armada.mandar(borrador.vez())).finally(() => enCamino.delete(llave));
        acabar();
        void hoja.alGuardar(clave);
      },
      { reemplaza: acciones },
    );
    // Quien cuenta cientos de renglones sigue con la misma tecla; si se equivoca, lo cuenta otra vez.
    panel?.querySelector<HTMLElement>('.boton-acento')?.focus({ preventScroll: true });
  });
  ponerOculto(abre, true);
  lugar.replaceChildren(forma);
}

const llaveDeForma = ({ id, trabajo }: EnLaHoja, clave: string) =>
  llaveDe('toma', trabajo, id, clave);

export const quedoAMedias = (hoja: EnLaHoja, clave: string): boolean =>
  hayBorrador(llaveDeForma(hoja, clave));

/** El botón que abre una forma en su lugar. Si se quedó a medias, ya está abierta. Con el legajo cerrado ya no se cuenta. */
export function botonDeForma<T>(
  hoja: EnLaHoja,
  donde: Donde,
  armar: () => FormaArmada<T>,
): HTMLButtonElement | null {
  if (yaCerrada()) return null;
  const llave = llaveDeForma(hoja, donde.clave);
  const abre = boton('boton-vidrio', donde.rotulo, () => {
    if (enCamino.has(llave)) return dejarAviso(abre, { estado: YA_VA });
    const armada = armar();
    abrir(hoja, donde, abre, armada, llave);
    armada.primero.focus();
  });
  abre.dataset.abre = donde.clave;
  if (hayBorrador(llave) && !enCamino.has(llave)) abrir(hoja, donde, abre, armar(), llave);
  return abre;
}
