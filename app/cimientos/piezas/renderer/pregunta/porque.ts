// La pregunta que pide una razón: la persona va contra lo que la aplicación decidió o propuso.
import { LUGARES, type LugarPorQue, falta as loQueFalta } from '../../../preguntas/comun/porque.ts';
import type { ActionQuestion } from '../../../preguntas/comun/registros.ts';
import { recordarLoEscrito } from '../hojas/borradores.ts';
import { nodo } from '../nodo.ts';
import { intentar, paraDecirloDespues } from './abrir.ts';
import {
  armarPanel,
  cerrarLaDeAhi,
  type PanelDePregunta,
  ponerPanel,
  quitarPanel,
} from './panel.ts';

interface Sitio {
  reemplaza?: HTMLElement | null;
  alCerrar?: () => void;
}

interface Campo {
  elemento?: HTMLElement | null;
  /** Lo que además se escoge o se escribe, antes del campo. */
  partes?: readonly HTMLElement[];
  /** Lo que se le dice a quien no lo ha llenado; null si ya se puede mandar. */
  falta?: () => string | null;
}

const seEscribe = (campo: HTMLElement): campo is HTMLInputElement | HTMLTextAreaElement =>
  campo instanceof HTMLInputElement || campo instanceof HTMLTextAreaElement;

/** Donde sigue escribir: lo primero que está vacío; si ya todo dice algo, el último. */
const dondeSigue = (campos: readonly HTMLElement[]): HTMLElement | undefined => {
  const suyos = campos.filter(seEscribe);
  return suyos.find(({ value }) => !value.trim()) ?? suyos.at(-1);
};

/** Una pregunta que además se contesta con algo: unas palabras, una opción. */
export function preguntaConCampo(
  cont: HTMLElement | null | undefined,
  q: ActionQuestion,
  { elemento = null, partes = [], falta = () => null }: Campo,
  alSi: () => unknown,
  { reemplaza = null, alCerrar }: Sitio = {},
): PanelDePregunta | null {
  if (!cont) return null;
  cerrarLaDeAhi(cont);

  const campos = [...partes, ...(elemento ? [elemento] : [])];
  const { panel, cancelar, actuar, decir, ocupar } = armarPanel(q, q.peligro === true, campos);
  // Su renglón no se hace otra vez mientras la persona escribe en él.
  panel.dataset.escribe = '';
  const cerrar = () => {
    if (!panel.isConnected) return;
    quitarPanel(panel);
    alCerrar?.();
  };
  panel.cerrarPregunta = cerrar;
  // Lo que le faltaba ya lo está escribiendo, o ya lo escogió.
  panel.addEventListener('input', () => decir(''), { capture: true });
  panel.addEventListener('click', ({ target }) => {
    if ((target as Element).closest('[role="radio"]')) decir('');
  });
  panel.addEventListener('keydown', tecla => {
    if (tecla.key !== 'Enter' || tecla.isComposing || !(tecla.target instanceof HTMLInputElement))
      return;
    tecla.preventDefault();
    actuar.click();
  });
  cancelar.addEventListener('click', cerrar);
  actuar.addEventListener('click', async () => {
    const loQueFalta = falta();
    decir(loQueFalta ?? '');
    if (loQueFalta) {
      if (elemento) (dondeSigue(campos) ?? elemento).focus();
      // Lo que se dice no saca de la vista al botón que se acaba de picar.
      return actuar.scrollIntoView({ block: 'nearest', behavior: 'instant' });
    }
    ocupar(true);
    const decirDespues = paraDecirloDespues(panel.regresaA, q.pregunta);
    const falla = await intentar(alSi);
    ocupar(false);
    // También con su hoja cerrada: ahí nadie lo lee.
    if (!panel.checkVisibility()) decirDespues(falla);
    // Lo que llenó no se pierde: se puede volver a mandar.
    if (falla !== null) decir(falla);
    else cerrar();
  });

  ponerPanel(panel, cont, reemplaza);
  return panel;
}

export interface ConCaja extends ActionQuestion {
  /** Lo que se lee dentro de la caja vacía. */
  campo: string;
  alto?: number;
  largo?: number;
  /** Lo que ya trae escrito. */
  escrito?: string;
  /** Sus renglones se quedan como se escribieron; si no, todo va en uno. */
  conRenglones?: boolean;
  partes?: readonly HTMLElement[];
  falta: (escrito: string) => string | null;
}

/** `llave`, de qué es lo que se escribe: si no se manda, regresa al abrirla otra vez. */
export function preguntaConCaja(
  cont: HTMLElement | null | undefined,
  llave: string | null,
  { campo, falta, largo, alto = 1, escrito = '', conRenglones, partes, ...q }: ConCaja,
  alSi: (escrito: string) => unknown,
  sitio: Sitio = {},
): PanelDePregunta | null {
  const caja = nodo('textarea', 'campo porque-campo');
  caja.rows = alto;
  caja.placeholder = campo;
  caja.ariaLabel = campo;
  caja.value = escrito;
  if (largo) caja.maxLength = largo;
  const panel = preguntaConCampo(
    cont,
    q,
    { elemento: caja, partes, falta: () => falta(caja.value) },
    async () => {
      const dicho = conRenglones ? caja.value : caja.value.replace(/\s+/g, ' ');
      const hecho = await alSi(dicho.trim());
      if (hecho !== false) olvidar?.();
      return hecho;
    },
    sitio,
  );
  panel?.classList.add('con-porque');
  const olvidar = panel && recordarLoEscrito(panel, llave, partes);
  dondeSigue([...(partes ?? []), caja])?.focus();
  panel?.scrollIntoView({ block: 'nearest', behavior: 'instant' });
  return panel;
}

export function preguntaPorque(
  cont: HTMLElement | null | undefined,
  llave: string | null,
  clave: keyof typeof LUGARES,
  alSi: (razon: string) => unknown,
  { partes = [], ...sitio }: Sitio & Pick<ConCaja, 'partes'> = {},
): PanelDePregunta | null {
  const { explica, ...lugar }: LugarPorQue = LUGARES[clave];
  const falta = (escrito: string) => loQueFalta(escrito, { corto: explica });
  return preguntaConCaja(cont, llave, { ...lugar, partes, falta }, alSi, sitio);
}
