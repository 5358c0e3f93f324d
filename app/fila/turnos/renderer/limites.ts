// "Tu límite de Claude": su caja en la barra lateral y, cuando ésta no se ve y queda poco, su aviso arriba.

import {
  alMoverLateral,
  lateralALaVista,
  traerLateral,
} from '../../../cimientos/marco/renderer/lateral.ts';
import { alCambiarVista, vistaActual } from '../../../cimientos/marco/renderer/vistas.ts';
import { repintarVisor } from '../../../cimientos/panel/renderer/visor.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import {
  ponerCuenta,
  type TonoDeCuenta,
} from '../../../cimientos/piezas/renderer/pliegues/cuenta.ts';
import { ponerPastilla } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { llevarA } from '../../../cimientos/piezas/renderer/teclado/llevar.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import {
  medida,
  type NivelDeUso,
  quedaDelLimite,
  renovacion,
  resumenLimite,
} from '../comun/medidor.ts';
import type { LimitsView } from '../comun/registros.ts';

const CADA_CUANTO = 5 * 60_000;
const TONOS: Record<NivelDeUso, TonoDeCuenta> = { '': '', aviso: 'warn', alto: 'rojo' };

/** Lo último que se pintó. */
let vista: LimitsView | null = null;

function pintarAvisoLimite(): void {
  const { texto, nivel } = resumenLimite(vista);
  const aviso = $('#aviso-limite')!;
  ponerOculto(aviso, !nivel || vistaActual !== 'asistente' || lateralALaVista());
  aviso.classList.toggle('alto', nivel === 'alto');
  if (nivel) ponerPastilla($('#aviso-limite-texto')!, 'Tu límite', ' de Claude', `: ${texto}`);
}

function pintarVentana(cual: 'semana' | 'cinco', ventana: LimitsView['semana']): void {
  const { pct, texto, nivel } = medida(ventana);
  ponerTexto($(`#limite-${cual}`)!, texto);
  const barra = $<HTMLProgressElement>(`#limite-${cual}-barra`)!;
  barra.value = pct;
  barra.className = nivel;
}

export function pintarLimites(nueva: LimitsView | null): void {
  vista = nueva;
  // Antes de preparar la auditoría se dice cuánto queda.
  repintarVisor('prepGasto');
  pintarAvisoLimite();
  ponerOculto($('#limites-lateral')!, !nueva);
  if (!nueva) return;
  const { texto, nivel } = resumenLimite(nueva);
  ponerCuenta($('#limites-resumen'), texto, TONOS[nivel]);
  $('#limites-boton')!.ariaLabel =
    `Tu límite de Claude: ${nueva.sinDato ? 'sin dato reciente' : texto}`;
  pintarVentana('semana', nueva.semana);
  pintarVentana('cinco', nueva.cinco);
  ponerOculto($('#limite-de-cinco')!, nueva.sinCinco);
  const ritmo = nueva.sinDato ? null : nueva.ritmo;
  ponerTexto($('#limite-ritmo')!, ritmo ?? '');
  ponerOculto($('#limite-ritmo')!, !ritmo);
  ponerTexto($('#limite-renueva')!, renovacion(nueva));
}

export function plegarLimites(abrir: boolean): void {
  $('#limites-boton')!.ariaExpanded = String(abrir);
  $('#limites-cuerpo')!.hidden = !abrir;
  // Abierta, la caja ya dice lo mismo.
  $('#limites-resumen')!.hidden = abrir;
}

function verEnLaLateral(): void {
  traerLateral();
  // Con muchas auditorías, su caja queda más abajo de lo que se ve.
  llevarA($('#limites-lateral'), { block: 'nearest' });
}

async function volverAPreguntar(): Promise<void> {
  const nueva = await varemo.limites();
  if (JSON.stringify(nueva) !== JSON.stringify(vista)) pintarLimites(nueva);
}

/** Lo que queda del límite de Claude antes de la reserva de la persona. */
export const loQueQueda = () => quedaDelLimite(vista);

export function iniciarLimites(): void {
  const boton = $('#limites-boton')!;
  boton.addEventListener('click', () => {
    plegarLimites(boton.ariaExpanded !== 'true');
    // Es lo último de la lista: lo que se abre puede quedar más abajo de lo que se ve.
    $('#limites-cuerpo')!.scrollIntoView({ block: 'nearest' });
  });
  $('#aviso-limite')!.addEventListener('click', verEnLaLateral);
  alCambiarVista(pintarAvisoLimite);
  alMoverLateral(pintarAvisoLimite);
  varemo.alLimites(pintarLimites);
  // Si no contesta, se queda lo que ya se ve.
  const preguntar = () => void volverAPreguntar().catch(() => {});
  preguntar();
  setInterval(preguntar, CADA_CUANTO);
}
