// Abrir algo con su programa. El botón que lo pide sabe que espera: mientras no toma otro clic, si tarda
// lo dice, y en su globo sale lo que pasó.
//
//   trasAbrir(boton, await abriendo(varemo.abrirPapel(corrida)));

import { varemo } from '../../../puente/renderer/puente.ts';
import type { Nota } from '../../../rutas/comun/registros.ts';
import { vecinos } from '../vecinos.ts';
import { apagar } from './apagar.ts';
import {
  abrirGlobo,
  aLaVista,
  cerrarGloboDe,
  dejarAviso,
  enLaMisma,
  globoAbiertoDe,
  seguirBoton,
} from './globo.ts';
import type { ConGlobo, Globo } from './que_dice.ts';

/** Lo que contesta una petición de abrir algo. */
export interface Apertura {
  ok?: boolean;
  error?: string;
  /** Se abrió una copia: lo que hay que saber de ella. */
  copia?: Globo;
  /** Con `error`: todavía no se puede, y el botón sigue prendido para intentar otra vez. */
  aviso?: Globo;
  /** Era una nota: se lee aquí. */
  nota?: Nota;
  /** Falta que la persona lea a dónde lleva. */
  porConfirmar?: { direccion: string; sitio: string };
}

const PREPARANDO_COPIA: Globo = {
  estado: 'Preparando una copia para abrirla en esta compu…',
  vivo: true,
  nota: 'Si OneDrive todavía la baja, tarda lo que tarde en bajarla. Se abre sola en cuanto esté lista.',
};

const ABRIENDO: Globo = { estado: 'Abriendo…', vivo: true };

/** Una apertura rápida no alcanza a cambiar nada. */
const SE_NOTA_MS = 300;
const TARDA_MS = 700;
const GLOBO_MS = 2700;
const PILDORAS = '.boton-vidrio, .boton-acento, .boton-texto';

interface Espera {
  /** Lo que dice el botón. */
  globo: Globo;
  reloj: ReturnType<typeof setTimeout>;
  titulo: string | null;
}

let botonDelClic: ConGlobo | null = null;
/** Las peticiones sin respuesta de cada botón. */
const esperanAbrir = new Map<ConGlobo, Set<Promise<unknown>>>();
const loDicen = new Map<ConGlobo, Espera>();

const abrieron = new WeakSet<ConGlobo>();

/** Ya abrió algo con su programa, que puede tardar en salir. */
export const yaAbrio = (boton: ConGlobo): boolean => abrieron.has(boton);

function decirQueEspera(boton: ConGlobo, globo: Globo): void {
  if (loDicen.get(boton)?.globo === globo) return;
  yaNoEspera(boton);
  const copia = globo === PREPARANDO_COPIA;
  const espera: Espera = {
    globo,
    titulo: null,
    reloj: setTimeout(
      () => {
        espera.titulo = boton.getAttribute('title');
        apagar(boton, globo);
        // Se ve ocupado, no apagado.
        boton.setAttribute('data-prepara-copia', '');
        // Un archivo con su nombre no cambia de texto: lo de su copia lo dice en seguida su globo.
        const luego = copia && !boton.matches(PILDORAS) ? 0 : GLOBO_MS;
        espera.reloj = setTimeout(() => {
          if (aLaVista(boton) && !globoAbiertoDe()) abrirGlobo(boton);
        }, luego);
      },
      copia ? SE_NOTA_MS : TARDA_MS,
    ),
  };
  loDicen.set(boton, espera);
}

function yaNoEspera(boton: ConGlobo): void {
  const espera = loDicen.get(boton);
  if (!espera) return;
  loDicen.delete(boton);
  clearTimeout(espera.reloj);
  boton.removeAttribute('data-prepara-copia');
  // Si ya dice otra cosa (por qué falló), eso se queda.
  if (boton.globo !== espera.globo) return;
  cerrarGloboDe(boton);
  apagar(boton);
  if (espera.titulo !== null) boton.title = espera.titulo;
}

/** Cuántas copias se preparan. No se sabe de qué botón es cada una: lo dicen todos los que esperan. */
export function alPrepararCopia(cuantas: number): void {
  const globo = cuantas > 0 ? PREPARANDO_COPIA : ABRIENDO;
  for (const boton of esperanAbrir.keys()) decirQueEspera(boton, globo);
}

/** Ahí ya se ve otra cosa: lo que todavía abre la de antes no ocupa sus botones, ni deja en ellos su aviso. */
export function soltarAperturas(caja: Node = document): void {
  for (const boton of [...esperanAbrir.keys()])
    if (caja.contains(boton)) {
      esperanAbrir.delete(boton);
      yaNoEspera(boton);
    }
}

function alContestar(boton: ConGlobo, pedido: Promise<unknown>, respuesta?: Apertura | null) {
  const suyas = esperanAbrir.get(boton);
  if (!suyas?.delete(pedido)) return;
  if (suyas.size === 0) {
    // Su renglón no se pintó mientras lo decía.
    if (boton.dataset.preparaCopia !== undefined)
      queueMicrotask(() => vecinos.pintarLoQueLlego?.());
    esperanAbrir.delete(boton);
    yaNoEspera(boton);
  }
  const { error, aviso, copia } = respuesta ?? {};
  if (respuesta && !error && !respuesta.porConfirmar) abrieron.add(boton);
  // Quien pidió abrir dice antes su frase; ésta explica más y toma su lugar.
  if (error && aviso?.titulo) setTimeout(dejarAviso, 0, boton, aviso);
  else if (copia) dejarAviso(boton, copia);
}

/** Pasa por aquí toda petición de abrir algo con su programa, en el momento de hacerla. */
export function abriendo<T extends Apertura | null | undefined>(pedido: Promise<T>): Promise<T> {
  const boton = botonDelClic;
  if (!boton || !(pedido instanceof Promise)) return pedido;
  esperanAbrir.set(boton, (esperanAbrir.get(boton) ?? new Set()).add(pedido));
  if (!loDicen.has(boton)) decirQueEspera(boton, ABRIENDO);
  pedido.then(
    respuesta => alContestar(boton, pedido, respuesta),
    () => alContestar(boton, pedido),
  );
  return pedido;
}

/** Dice la frase donde se picó. El botón sigue prendido: el siguiente clic lo vuelve a intentar. */
export function noSeAbrio(boton: ConGlobo, error: string): void {
  apagar(boton);
  dejarAviso(boton, { estado: error });
}

export function trasAbrir(boton: ConGlobo, respuesta: Apertura | null | undefined): void {
  if (respuesta?.error) noSeAbrio(boton, respuesta.error);
}

/**
 * Abre algo y contesta si se pudo. Si no, el globo del botón dice por qué, y el botón sigue prendido para
 * volver a intentarlo.
 */
export async function abrirDesde(
  boton: ConGlobo,
  pedido: Promise<Apertura | null>,
): Promise<boolean> {
  const noContesto: Apertura = { error: 'No se pudo abrir: vuelve a intentarlo.' };
  const [suBoton, sigueAhi] = [seguirBoton(boton), enLaMisma()];
  const siYaSeFue = vecinos.paraDecirDespues?.();
  const respuesta = await abriendo(pedido.catch(() => noContesto));
  if (respuesta?.error) {
    const hoy = suBoton();
    if (hoy) dejarAviso(hoy, { estado: respuesta.error });
    else siYaSeFue?.(respuesta.error);
  }
  // La nota de un cliente no se abre sobre lo de otro.
  if (respuesta?.nota && sigueAhi()) vecinos.leerNota?.(respuesta.nota);
  return !respuesta?.error;
}

/** Empieza a saber de qué botón es cada petición. */
export function montarAbrir(): void {
  varemo?.alPrepararCopia?.(alPrepararCopia);
  document.addEventListener(
    'click',
    clic => {
      const boton = (clic.target as Element).closest<ConGlobo>('button');
      if (!boton) return;
      if (esperanAbrir.has(boton) && boton.ariaDisabled !== 'true') {
        // Ya viene en camino: otro clic no lo abre dos veces.
        clic.preventDefault();
        clic.stopImmediatePropagation();
        return;
      }
      botonDelClic = boton;
      setTimeout(() => {
        if (botonDelClic === boton) botonDelClic = null;
      });
    },
    true,
  );
}
