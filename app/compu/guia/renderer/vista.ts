// La vista de los pasos: los primeros de la compu o los del papel de la persona en su despacho.

import { pintarBotonesEjemplo } from '../../../auditorias/ejemplo/renderer/ofertas.ts';
import { alListarAuditorias } from '../../../auditorias/lista/renderer/lista.ts';
import {
  alCambiarVista,
  alEntrarEn,
  enLaEntrada,
  mostrar,
  vistaActual,
} from '../../../cimientos/marco/renderer/vistas.ts';
import { trozosDeLoTuyo } from '../../../cimientos/piezas/comun/pastilla.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import { ponerPastilla } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { guiaAbierta } from '../../entrada/comun/destino.ts';
import { entrada } from '../../entrada/renderer/estado.ts';
import { seguir } from '../../entrada/renderer/seguir.ts';
import type { EstadoDeGuia, LoTuyoState } from '../comun/estado.ts';
import type { MarcasDeGuia } from '../comun/puente.ts';
import { alCambiarGuia, guia, leerGuia, marcarGuia, ponerGuia } from './estado.ts';
import { pintarInicio } from './inicio.ts';
import { notaDeLoTuyo, pintarTuyo } from './tuyo.ts';

/** Con tan pocos pasos, basta el «Terminar después» de arriba. */
const POCOS = 3;

const INICIO = {
  titulo: 'Primeros pasos',
  nota: 'Unos pasos para dejar Varemo listo en esta compu. Puedes saltar cualquiera y seguir después.',
  cerrar: 'Empezar a trabajar',
};

function pintar(actual: EstadoDeGuia): void {
  const tuyo = guia.modo === 'inicio' ? null : actual.tuyo;
  const { completo, total } = tuyo ?? actual;
  const dice = tuyo
    ? {
        titulo: completo ? 'Ya conoces lo tuyo' : tuyo.titulo,
        nota: completo
          ? 'Cuando quieras repasarlo, está en Configuración › Tu cuenta.'
          : notaDeLoTuyo(tuyo),
        cerrar: 'Entendido',
      }
    : {
        titulo: completo ? actual.acabo : INICIO.titulo,
        nota: completo ? actual.listo : INICIO.nota,
        cerrar: INICIO.cerrar,
      };
  ponerTexto($('#vista-guia-titulo')!, dice.titulo);
  ponerTexto($('#guia-nota')!, dice.nota);
  ponerTexto($('#guia-empezar')!, dice.cerrar);
  ponerOculto($('#guia-despues')!, completo);
  ponerOculto($('#guia-despues-abajo')!, completo || total <= POCOS);
  ponerOculto($('#guia-empezar')!, !completo);
  // Lo que sigue se ve siempre, por larga que sea la lista.
  $('#guia-empezar')!.parentElement!.classList.toggle('vista-pie', completo);
  // Quien ya trabaja no necesita que le ofrezcan ver cómo se trabaja.
  $('#vista-guia')!.classList.toggle('de-lo-tuyo', !!tuyo);
  if (tuyo) pintarTuyo(tuyo);
  else pintarInicio(actual);
}

/** El renglón de arriba que lleva de regreso a los pasos que faltan. */
function pintarAviso(): void {
  const { aviso = null, tuyo = null, soloRevisa = false } = guia.actual ?? {};
  document.body.classList.toggle('solo-revisa', soloRevisa);
  const suyo = aviso ?? (vistaActual === 'asistente' ? (tuyo?.aviso ?? null) : null);
  const pastilla = $('#aviso-guia')!;
  ponerOculto(pastilla, !suyo || vistaActual === 'guia' || enLaEntrada());
  if (!suyo) return;
  // «Lo tuyo», su papel y cuántos van: el papel se calla si la barra no alcanza.
  ponerPastilla($('#aviso-guia-texto')!, ...trozosDeLoTuyo(suyo.texto));
  pastilla.setAttribute('aria-description', suyo.detalle);
}

/** De los primeros pasos salió a otra pantalla, y todavía no llega al panel. */
let vieneDeInicio = false;

/** Quien llega al panel con pasos pendientes los tiene a la mano arriba. */
function alIrse(): void {
  if (vistaActual === 'guia') vieneDeInicio = guia.modo === 'inicio';
  if (vieneDeInicio && vistaActual === 'asistente') {
    vieneDeInicio = false;
    if (guiaAbierta(guia.actual) && !guia.actual?.aviso) void marcarGuia({ despues: true });
  }
  pintarAviso();
}

// Cómo quedan los pasos lo dicen también la nube y Claude Code, que pueden tardar: nadie los espera para seguir.
function salir(marcas: MarcasDeGuia): Promise<void> {
  // Al llegar al panel no se marcan otra vez.
  vieneDeInicio = false;
  void marcarGuia(marcas);
  return seguir();
}

const despues = (): unknown =>
  guia.modo === 'inicio' ? salir({ despues: true }) : mostrar('asistente');

function cerrar(): unknown {
  const { modo } = guia;
  if (modo === 'inicio') return salir({ cerrar: true });
  void marcarGuia({ [modo]: { cerrar: true } });
  return mostrar('asistente');
}

/** Llega con cada lectura de la cuenta del despacho. */
export function alSaberLoTuyo(tuyo: LoTuyoState | null): void {
  const { actual } = guia;
  if (!actual) return;
  ponerGuia({ ...actual, tuyo });
  // Se pintaron antes de que la nube contestara, y ella dice cuáles le tocan a la persona.
  const delDespacho = actual.pasos.some(
    ({ id, estado }) => id === 'despacho' && estado === 'hecho',
  );
  // Los que esperan arriba también cambian con su papel.
  if (delDespacho && (actual.despacho === null || actual.aviso)) void leerGuia();
}

export function iniciarGuia(): void {
  alCambiarGuia(actual => {
    // Los del papel que tenía ya no le tocan: no los cambia por los de una compu nueva.
    if (vistaActual === 'guia' && guia.modo !== 'inicio' && !actual.tuyo) mostrar('asistente');
    else if (vistaActual === 'guia') pintar(actual);
    pintarAviso();
  });
  // Con su primera auditoría en esta compu, o ya sin ninguna, lo que aquí le toca a la persona es otra cosa.
  let llevaba = false;
  alListarAuditorias(({ auditorias }) => {
    const lleva = auditorias.some(({ existe, falla, prueba }) => existe && !falla && !prueba);
    const cambio = lleva !== llevaba && guia.actual?.aviso;
    if (cambio || (lleva ? guia.actual?.soloRevisa : llevaba)) void leerGuia();
    llevaba = lleva;
  });
  alEntrarEn('guia', () => {
    // Ya regresó, por donde haya sido: lo que abra después desde otra parte sigue su camino.
    entrada.volverAGuia = false;
    if (guia.actual) pintar(guia.actual);
    void leerGuia();
    void pintarBotonesEjemplo();
    $('#vista-guia')!.scrollTop = 0;
    // Con el teclado, lo que sigue es el primer botón de esta vista.
    $('#vista-guia-titulo')!.focus({ preventScroll: true });
  });
  alCambiarVista(alIrse);
  $('#guia-despues')!.addEventListener('click', despues);
  $('#guia-despues-abajo')!.addEventListener('click', despues);
  $('#guia-empezar')!.addEventListener('click', cerrar);
  $('#aviso-guia')!.addEventListener('click', () => {
    guia.modo = guia.actual?.aviso ? 'inicio' : (guia.actual?.tuyo?.modo ?? 'inicio');
    mostrar('guia');
  });
  varemo.alTuyo(alSaberLoTuyo);
}
