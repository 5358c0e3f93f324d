// La pantalla del alta: se abre desde «Nueva auditoría», se llena con el teclado o con el ratón y se deja
// sin perder nada.

import { confirmarCambio } from '../../../../asistente/chat/renderer/platica/cambiar_auditoria.ts';
import { entrarALaAuditoria } from '../../../../cimientos/marco/renderer/despacho.ts';
import {
  alCambiarVista,
  alEntrarEn,
  mostrar,
  type Vista,
  vistaActual,
} from '../../../../cimientos/marco/renderer/vistas.ts';
import { AUDITO } from '../../../../cimientos/nucleo/comun/alta.ts';
import { AVISO } from '../../../../cimientos/piezas/comun/borradores.ts';
import { ponerOculto, ponerTexto } from '../../../../cimientos/piezas/renderer/comunes.ts';
import { $ } from '../../../../cimientos/piezas/renderer/nodo.ts';
import { varemo } from '../../../../cimientos/puente/renderer/puente.ts';
import type { EstadoAlta } from '../../comun/formulario.ts';
import { ultimaLista } from '../lista.ts';
import { entrada, pintarAnterior, pintarCampos } from './campos.ts';
import { iniciarCarpetas } from './carpetas.ts';
import { preguntarDeQuienEs } from './dueno.ts';
import {
  alta,
  anotarAlta,
  dejarAMedias,
  esLaDeAMedias,
  laDeAMedias,
  mudando,
  olvidarAlta,
  ponerAlta,
} from './estado.ts';
import { alPaso, continuarAlta } from './guardar.ts';
import { buscarEnLaCompu } from './otras.ts';
import { decirQueSeRevisa, pintarAlta, pintarPorRevisar } from './pintar.ts';
import { alRevisar, revisarAlta } from './revisar.ts';
import { cerrarSinNombre } from './sin_nombre.ts';
import { vecinosDelAlta } from './vecinos.ts';

const ESCRIBIENDO = 300;
const CAMBIANDO_ANIO = 150;
const PRIMERO = 2000;
const ULTIMO = 2100;

const NUEVA = {
  titulo: 'Cuatro carpetas y listo.',
  entrada:
    'Varemo sólo lee las carpetas del cliente, del equipo y el legajo: nunca mueve, cambia ni borra nada. Trabaja en su propia carpeta, en tu compu.',
};
const MUDADA = {
  titulo: 'Esta auditoría cambió de lugar.',
  entrada:
    'Todo lo hecho sigue en su carpeta de trabajo. Sólo dime dónde quedan, en esta compu, la carpeta del cliente, la del equipo y el legajo.',
};

/** A dónde se regresa al dejar el alta. */
let regresaA: Vista = 'asistente';

/** Abre el alta ya empezada: una nueva, el año que sigue de otra o una que cambió de lugar. */
export function abrirAltaCon(
  suya: Partial<EstadoAlta> = {},
  { seMudo = false, desde = 'asistente' as Vista } = {},
): void {
  ponerAlta(suya, seMudo);
  regresaA = desde;
  mostrar('alta');
}

/** Una nueva. La que se quedó a medias regresa como estaba. */
export function abrirNueva(desde: Vista = 'asistente'): void {
  abrirAltaCon(laDeAMedias() ?? {}, { desde });
}

export async function nuevaAuditoria(): Promise<void> {
  if (await confirmarCambio()) abrirNueva();
}

function abrirAlta(): void {
  ponerOculto($('#alta-error-buscar')!, true);
  const { titulo, entrada: dice } = mudando ? MUDADA : NUEVA;
  ponerTexto($('#vista-alta-titulo')!, titulo);
  ponerTexto($('#alta-entrada')!, !mudando && esLaDeAMedias() ? AVISO : dice);
  // La aplicación se cerró sin saberlo.
  if (alta.parece && !alta.parece.r) void preguntarDeQuienEs(alta.parece.ruta);
  ponerOculto($('#alta-buscar')!, mudando);
  // La que cambió de lugar ya tiene el suyo: con otro no se reconocería.
  ponerOculto($('#alta-nota-nombre')!, mudando);
  ponerTexto($('#alta-cancelar')!, ultimaLista.auditorias.length > 0 ? 'Cancelar' : 'Ahora no');
  vecinosDelAlta.alAbrir?.();
  cerrarSinNombre();
  pintarPorRevisar();
  pintarCampos();
  $('#vista-alta')!.scrollTop = 0;
  $('#alta-empresa')!.focus({ preventScroll: true });
}

async function salirDelAlta(): Promise<void> {
  if (mudando) await vecinosDelAlta.alSalirMudando?.();
  if (regresaA === 'asistente') entrarALaAuditoria();
  else mostrar(regresaA);
}

/** «Regresar» la deja a medias, como ir a cualquier otra parte. */
function cancelarAlta(): void {
  if (!mudando && regresaA !== 'guia') olvidarAlta();
  void salirDelAlta();
}

let estaba: Vista | null = null;

/** Quien va a otra parte a media alta, por donde sea, la encuentra como la dejó. */
function alCambiar(): void {
  if (estaba === 'alta' && vistaActual !== 'alta') dejarAMedias();
  estaba = vistaActual;
}

function cambiarNombre(): void {
  alta.empresa = entrada('empresa').value;
  if (!alta.union) alta.identidad = null;
  else if (alta.empresa !== alta.union.nombre) dejarLaUnion();
  revisarAlta(ESCRIBIENDO);
}

/** Con otro nombre u otro año ya no es a la que se unía. */
function dejarLaUnion(): void {
  Object.assign(alta, { union: null, identidad: null });
  vecinosDelAlta.dejarUnion?.();
}

function ponerEjercicio(ejercicio: string, ms: number): void {
  alta.ejercicio = ejercicio;
  if (alta.union && ejercicio !== alta.union.ejercicio) dejarLaUnion();
  revisarAlta(ms);
}

function escribirEjercicio(): void {
  const campo = entrada('ejercicio');
  const limpio = campo.value.replace(/\D/g, '').slice(0, 4);
  if (limpio !== campo.value) campo.value = limpio;
  ponerEjercicio(limpio, ESCRIBIENDO);
}

function moverEjercicio(cuanto: number): void {
  const desde = Number(alta.ejercicio) || new Date().getFullYear();
  const nuevo = String(Math.min(ULTIMO, Math.max(PRIMERO, desde + cuanto)));
  entrada('ejercicio').value = nuevo;
  ponerEjercicio(nuevo, CAMBIANDO_ANIO);
}

function conTeclado(tecla: KeyboardEvent): void {
  const { key, target } = tecla;
  if (key === 'Enter' && target instanceof HTMLInputElement) {
    tecla.preventDefault();
    if (!tecla.isComposing) void continuarAlta();
  }
  const paso = key === 'ArrowUp' ? 1 : key === 'ArrowDown' ? -1 : 0;
  // Mientras se guarda no se cambia.
  if (!paso || target !== entrada('ejercicio') || entrada('ejercicio').readOnly) return;
  tecla.preventDefault();
  moverEjercicio(paso);
}

function escogerAnterior(clic: Event): void {
  const valor = (clic.target as Element).closest('button')?.dataset.valor;
  const escogido = AUDITO.find(uno => uno === valor);
  if (!escogido) return;
  alta.anterior = alta.anterior === escogido ? null : escogido;
  pintarAnterior();
  anotarAlta();
}

export function iniciarAlta(): void {
  alRevisar(pintarAlta, decirQueSeRevisa);
  alEntrarEn('alta', abrirAlta);
  alCambiarVista(alCambiar);
  iniciarCarpetas();
  $('#nueva-auditoria')!.addEventListener('click', nuevaAuditoria);
  $('#alta-regresar')!.addEventListener('click', salirDelAlta);
  $('#alta-cancelar')!.addEventListener('click', cancelarAlta);
  $('#alta-buscar')!.addEventListener('click', buscarEnLaCompu);
  entrada('empresa').addEventListener('input', cambiarNombre);
  entrada('ejercicio').addEventListener('input', escribirEjercicio);
  $('#alta-anio-menos')!.addEventListener('click', () => moverEjercicio(-1));
  $('#alta-anio-mas')!.addEventListener('click', () => moverEjercicio(1));
  $('#alta-anterior .segmento')!.addEventListener('click', escogerAnterior);
  const forma = $('#alta')!;
  forma.addEventListener('keydown', conTeclado);
  forma.addEventListener('submit', envio => {
    envio.preventDefault();
    void continuarAlta();
  });
  varemo.alPasoAlta(alPaso);
}
