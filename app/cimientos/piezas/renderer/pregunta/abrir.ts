// Una pregunta se abre en la tarjeta o el renglón de su botón, y se queda abierta si la acción falla.
import { type ClaveDePregunta, pregunta } from '../../../preguntas/comun/pregunta.ts';
import type { ActionQuestion } from '../../../preguntas/comun/registros.ts';
import { dejarAviso, seguirBoton } from '../botones/globo.ts';
import { parrafosDePregunta } from '../pliegues/partir.ts';
import { vecinos } from '../vecinos.ts';
import { acomodar } from './acomodo.ts';
import {
  armarPanel,
  cerrarLaDeAhi,
  type PanelDePregunta,
  ponerPanel,
  quitarPanel,
} from './panel.ts';

/** Los renglones donde una pregunta se abre sola. */
export const FILAS_PREGUNTA = '.fila-lista, .papel, .te-espera-fila, .persona-fila, .paso-guia';

const SE_NOTA_LA_ESPERA = 300;
const YA_PASO_MUCHO = 2000;
const LEERLO = 10_000;
const NO_SE_PUDO = 'No se pudo; intenta otra vez.';

/** Puede terminar después; terminar en false es no haber podido. */
export type AlSi = () => unknown;

export interface OpcionesDePregunta {
  /** Lo que se esconde mientras la pregunta está abierta. */
  reemplaza?: HTMLElement | null;
  /** La pregunta en rojo aunque su registro no lo pida. */
  peligro?: boolean;
  alCerrar?: () => void;
}

/** Una falla con una frase para la persona; la pregunta la enseña y se queda abierta. */
export const noSePudo = (paraLaPersona: string): Error =>
  Object.assign(new Error(paraLaPersona), { paraLaPersona });

/** Corre la acción y contesta por qué no se pudo, o null si se pudo. */
export async function intentar(alSi: AlSi): Promise<string | null> {
  try {
    return (await alSi()) === false ? NO_SE_PUDO : null;
  } catch (falla) {
    return (falla as { paraLaPersona?: string } | null)?.paraLaPersona || NO_SE_PUDO;
  }
}

/** Al picar: lo que no se pudo con la pregunta ya cerrada se dice en su botón o, si ya no se ve, en el chat. */
export function paraDecirloDespues(boton: HTMLElement | null | undefined, pregunta: string) {
  const suBoton = seguirBoton(boton);
  const siYaSeFue = vecinos.paraDecirDespues?.();
  return (falla: string | null): void => {
    if (falla === null) return;
    const hoy = suBoton();
    if (hoy?.matches('button')) dejarAviso(hoy, { estado: falla });
    else siYaSeFue?.(`“${pregunta}” no quedó. ${falla}`);
  };
}

/** Una pregunta a la vez en cada renglón, y en cada parte de «Tu cuenta»; la que sale dentro de otra la deja abierta. */
function cerrarLasDemas(cont: HTMLElement) {
  cerrarLaDeAhi(cont);
  const deLaCuenta = cont.closest('#cuenta-cuerpo') && cont.closest('.leyes-bloque.parte-hoja');
  const fila = deLaCuenta ?? cont.closest(FILAS_PREGUNTA);
  for (const otra of fila?.querySelectorAll<PanelDePregunta>('.pregunta-quita') ?? [])
    if (!otra.contains(cont)) otra.cerrarPregunta?.();
}

export function preguntaEn(
  cont: HTMLElement | null | undefined,
  q: ActionQuestion | null | undefined,
  alSi: AlSi,
  { reemplaza = null, peligro = false, alCerrar }: OpcionesDePregunta = {},
): PanelDePregunta | null {
  if (!cont || !q) return null;
  cerrarLasDemas(cont);
  const { panel, texto, cancelar, actuar, decir, ocupar } = armarPanel(q, peligro || !!q.peligro);
  const acomodo = acomodar(panel, cont);
  let abierta = true;
  /** Con un renglón que se va al decir por qué no se pudo, como lo que ya le toca a alguien más, nadie lo alcanza a leer. */
  let siSeVa = () => {};

  function cerrar() {
    if (!abierta) return;
    abierta = false;
    if (!panel.isConnected) siSeVa();
    quitarPanel(panel);
    alCerrar?.();
  }

  cancelar.addEventListener('click', () => {
    const quieto = acomodo.quieto();
    cerrar();
    if (quieto) acomodo.regresar();
  });

  actuar.addEventListener('click', async () => {
    const quieto = acomodo.quieto();
    const desde = performance.now();
    const decirDespues = paraDecirloDespues(panel.regresaA, q.pregunta);
    const espera = setTimeout(() => {
      actuar.ariaBusy = 'true';
    }, SE_NOTA_LA_ESPERA);
    ocupar(true);
    decir('');
    siSeVa = () => {};
    const falla = await intentar(alSi);
    clearTimeout(espera);
    actuar.removeAttribute('aria-busy');
    ocupar(false);
    // También con su hoja cerrada: ahí nadie lo lee.
    const seVe = panel.checkVisibility();
    if (!seVe) decirDespues(falla);
    if (!abierta) return;
    if (falla !== null) {
      const dicho = performance.now();
      // Sin un porqué no hay nada que leer, y lo que se cortó a medias pudo sí quedar.
      if (seVe && falla !== NO_SE_PUDO)
        siSeVa = () => performance.now() - dicho < LEERLO && decirDespues(falla);
      return decir(falla);
    }
    cerrar();
    // Lo que hizo la acción ya pudo mover las cosas: sólo se regresa si fue pronto, y si no pide ahí mismo que se escriba algo.
    const escribe = cont.contains(document.activeElement?.closest('input, textarea') ?? null);
    if (quieto && !escribe && performance.now() - desde < YA_PASO_MUCHO) acomodo.regresar();
  });

  panel.addEventListener('focusin', suceso => {
    panel.ultimoFoco = suceso.target as HTMLElement;
  });
  panel.cerrarPregunta = cerrar;
  panel.bajoElTitulo = () => {
    // Al pintarse otra vez pudo decir algo más largo.
    parrafosDePregunta(texto);
    acomodo.bajoElTitulo();
  };
  ponerPanel(panel, cont, reemplaza);
  parrafosDePregunta(texto);
  cancelar.focus({ preventScroll: true });
  acomodo.mostrar();
  return panel;
}

/** La pregunta de una clave, siempre en rojo; `texto` cambia lo que dice que pasa. */
export function preguntaQuita(
  cont: HTMLElement | null | undefined,
  clave: ClaveDePregunta,
  alSi: AlSi,
  { texto, ...opciones }: OpcionesDePregunta & { texto?: string } = {},
): PanelDePregunta | null {
  const q = pregunta(clave as 'fila');
  return preguntaEn(cont, q && texto ? { ...q, texto } : q, alSi, { ...opciones, peligro: true });
}
