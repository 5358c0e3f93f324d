// La hoja «Comentarios»: lo que la persona cuenta, lo que la aplicación agrega y, antes de que nada salga,
// todo a la vista.
import { apagar } from '../../../cimientos/piezas/renderer/botones/apagar.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { avisoCorto, correoSoporte } from '../../../cimientos/piezas/renderer/hojas/ayuda.ts';
import { type Hoja, hojaDe } from '../../../cimientos/piezas/renderer/hojas/hoja.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { guiaAbierta } from '../../../compu/entrada/comun/destino.ts';
import { guia } from '../../../compu/guia/renderer/estado.ts';
import { alHaberRed, alLeerCuenta } from '../../../despacho/cuenta/renderer/hoja.ts';
import type { Contexto, TipoDeComentario } from '../comun/registros.ts';
import { PANTALLA, SISTEMA, ULTIMO } from '../comun/reporte.ts';
import { COMENTARIO } from '../comun/textos.ts';
import { esperarCaptura, iniciarCaptura, pintarCaptura, tomarCaptura } from './captura.ts';
import { type Comentando, comentando, ponerComentando } from './estado.ts';
import { pintarMandados } from './mandados.ts';
import { cerrarMenuComentarios, iniciarMenu } from './menu.ts';
import { describirPantalla } from './pantalla.ts';
import { limpiarResultado, pasoComentario } from './pasos.ts';
import { pintarReporte } from './previa.ts';
import { iniciarRevision, traerDevuelto, verSalir, verSiSalio } from './revisar.ts';

/** Una ventana que no se ve no pinta cuadros. */
const SIN_CUADROS = 300;

let hoja: Hoja;
let sinDespacho = false;

/**
 * Resolves on whichever comes first, the second frame or 300 ms. The loser's call does nothing,
 * since a promise settles once. Without the timer, an opening asked for while the window is hidden
 * would wait for a frame that does not come.
 */
const dosCuadros = () =>
  new Promise<void>(listo => {
    // The first callback runs before its frame is painted, so the second is needed to know that a
    // frame with the menu hidden has gone by.
    requestAnimationFrame(() => requestAnimationFrame(() => listo()));
    setTimeout(listo, SIN_CUADROS);
  });

/**
 * Missing fields become an empty string, except the latest events, which read 'nada todavía' when
 * the list is empty or absent.
 */
const pintarContexto = ({ pantalla, haciendo, version, sistema, ultimo = [] }: Contexto) =>
  pintarReporte($('#comentario-contexto')!, $('#comentario-tecnico')!, [
    [PANTALLA, pantalla ?? ''],
    ['Qué hacía la app', haciendo ?? ''],
    ['Versión', version],
    [SISTEMA, sistema],
    [ULTIMO, ultimo.join('\n') || 'nada todavía'],
  ]);

/**
 * Besides the texts, it resets what the last opening left behind: the diagnostic box goes back to
 * unchecked and the details fold shut, so consent given for one report does not carry over to the
 * next.
 */
function pintarTipo(tipo: TipoDeComentario): void {
  const { titulo, ayuda, etiqueta, lugar } = COMENTARIO[tipo];
  ponerTexto($('#comentario-titulo')!, titulo);
  ponerTexto($('#comentario-ayuda')!, ayuda);
  ponerTexto($('#comentario-etiqueta')!, etiqueta);
  $<HTMLTextAreaElement>('#comentario-texto')!.placeholder = lugar;
  const esError = tipo === 'error';
  ponerOculto($('#comentario-diagnostico')!, !esError);
  $<HTMLInputElement>('#comentario-con-diagnostico')!.checked = false;
  const va = $<HTMLDetailsElement>('#comentario-va')!;
  ponerOculto(va, !esError);
  va.open = false;
}

/** Lo demás lo contesta el proceso principal, y a veces tarda. */
const pintarLoQueSeSabe = (pantalla: string) =>
  pintarReporte($('#comentario-contexto')!, $('#comentario-tecnico')!, [[PANTALLA, pantalla]]);

/** Quien ya acabó sus primeros pasos, o los cerró, no los vuelve a ver. */
function pintarSinDespacho(): void {
  const donde = guiaAbierta(guia.actual) ? 'Primeros pasos' : 'Tu cuenta';
  const sigue = `en “${donde}”, o escríbenos al correo de aquí abajo.`;
  const aviso = $('#comentario-sin-despacho')!;
  ponerTexto(
    aviso,
    `Todavía no conectas tu despacho, y sin él esto no tiene a dónde ir. Conéctalo ${sigue}`,
  );
  ponerOculto(aviso, !sinDespacho);
  const estado = `Sin tu despacho conectado no tiene a dónde ir: conéctalo ${sigue}`;
  // apagar receives false when the office is connected, and otherwise the reason to show for the
  // button being off.
  apagar($('#comentario-enviar')!, sinDespacho && { estado });
}

/**
 * Number of the latest opening; abrirComentario compares its own against it after waiting.
 */
let aperturas = 0;

export async function abrirComentario(tipo: TipoDeComentario): Promise<void> {
  const esta = ++aperturas;
  cerrarMenuComentarios();
  // El menú ya cerrado tiene que dejar de verse antes de la captura.
  await dosCuadros();
  // Described before the sheet opens, while the screen being reported is still the one in view.
  const pantalla = describirPantalla();
  const { llega } = await tomarCaptura();
  // Two quick openings both wait above; with numbers 1 and 2, the first finds 2 here and leaves,
  // so a single sheet is set up.
  if (esta !== aperturas) return;

  const nueva: Comentando = {
    tipo,
    pantalla,
    revisado: null,
    espera: null,
    captura: null,
    llega: null,
    propia: false,
    salio: false,
  };
  // Assigned after the literal because esperarCaptura needs the finished object to know which
  // opening the picture belongs to.
  nueva.llega = esperarCaptura(nueva, llega);
  ponerComentando(nueva);
  pintarTipo(tipo);
  pintarLoQueSeSabe(pantalla);
  pintarCaptura();
  limpiarResultado();
  ponerOculto($('#comentario-recibido')!, true);
  pasoComentario('escribir');
  pintarSinDespacho();
  $('#comentario-ayuda-pie')!.replaceChildren(
    correoSoporte('¿Prefieres escribirnos un correo?'),
    avisoCorto(),
  );
  hoja.abrir($('#comentario-texto')!);
  $('.comentario-cuerpo')!.scrollTop = 0;
  // These three are not awaited, so a slow answer does not hold back the sheet, already open by
  // now.
  void pintarMandados();
  void verSalir();
  void traerDevuelto();

  if (tipo !== 'error') return;
  const contexto = await varemo.contextoComentario(tipo, pantalla).catch(() => null);
  // Compares the object, not the type: if the sheet was closed or reopened meanwhile, this answer
  // belongs to another opening and is dropped. A failed request arrives as null and leaves the
  // screen line already painted.
  if (comentando === nueva && contexto) pintarContexto(contexto);
}

export function cerrarComentario(): void {
  ponerComentando(null);
  hoja.cerrar();
}

export function iniciarComentarios(): void {
  // Must run before any opening or closing, since both use hoja without checking it.
  hoja = hojaDe('comentario');
  $('#comentario-cerrar')!.addEventListener('click', cerrarComentario);
  iniciarMenu(abrirComentario);
  iniciarCaptura(hoja.fondo, $<HTMLTextAreaElement>('#comentario-texto')!);
  iniciarRevision();
  alHaberRed(verSiSalio);
  alLeerCuenta(({ error, sinNube }) => {
    // A failed reading says nothing about the office, so the last known value stays. The notice
    // picks it up at the next opening.
    if (!error) sinDespacho = !!sinNube;
  });
}
