// De la hoja a Varemo en dos clics: el primero revisa y enseña lo que saldría; el segundo manda justo eso.
import { enEspera } from '../../../cimientos/piezas/renderer/botones/espera.ts';
import { botonesJuntos, ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import {
  type ConBorrador,
  conBorrador,
} from '../../../cimientos/piezas/renderer/hojas/borradores.ts';
import { $, boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { abrirDiagnostico } from '../../diagnostico/renderer/hoja.ts';
import { elFolio } from '../../diagnostico/renderer/pintar.ts';
import { recibido } from '../comun/palabras.ts';
import type {
  ComentarioEscrito,
  NoSalio,
  ResultadoDeComentario,
  Salio,
} from '../comun/registros.ts';
import { COMENTARIO } from '../comun/textos.ts';
import { capturaElegida, pintarCaptura } from './captura.ts';
import { type Comentando, comentando } from './estado.ts';
import { pintarMandados } from './mandados.ts';
import { decir, decirEnMarcha, decirError, limpiarResultado, pasoComentario } from './pasos.ts';
import { loQueHayQueQuitar, pintarPrevia } from './previa.ts';

const SIN_REVISAR = 'Reportar un error: no corrió lo que revisa el comentario';

const caja = () => $<HTMLTextAreaElement>('#comentario-texto')!;
const enviar = () => $<HTMLButtonElement>('#comentario-enviar')!;
const conDiagnostico = () => $<HTMLInputElement>('#comentario-con-diagnostico')!;

let borrador: ConBorrador;
/** El que ya salió de la hoja y todavía no contesta la nube. */
let enCamino: { pedido: ComentarioEscrito; quedo: Promise<ResultadoDeComentario | null> } | null =
  null;

export function pedidoDeLaHoja({ tipo, pantalla }: Comentando): ComentarioEscrito {
  return {
    tipo,
    texto: caja().value.trim(),
    pantalla,
    captura: capturaElegida(),
    diagnostico: tipo === 'error' && conDiagnostico().checked,
  };
}

/** Por qué no salió y, si su compu no pudo revisarlo, cómo mandar lo de ella. */
function pintarNoSalio(dicho: NoSalio | null, sinRespuesta = ''): void {
  if (dicho && 'quitar' in dicho) decir(...loQueHayQueQuitar(dicho));
  else if (dicho?.diagnostico) {
    const mandar = boton('boton-vidrio', 'Mandar diagnóstico', () =>
      abrirDiagnostico('comentario', SIN_REVISAR),
    );
    mandar.id = 'comentario-mandar-diagnostico';
    decirError(dicho.texto, botonesJuntos('hoja-acciones comentario-diagnostico-fila', mandar));
  } else decirError(dicho?.texto ?? sinRespuesta);
}

export async function revisarComentario(): Promise<void> {
  const esta = comentando;
  // Enter no revisa otra vez lo que ya se revisa.
  if (!esta || enviar().disabled) return;
  if (enCamino) return verSalir();
  if (!caja().value.trim()) {
    decirError(COMENTARIO[esta.tipo].sinTexto);
    caja().focus();
    return;
  }
  const yaContesto = enEspera(enviar());
  decirEnMarcha('Revisando que no lleve datos de tus clientes…');
  await esta.llega;
  const pedido = pedidoDeLaHoja(esta);
  const dicho = await varemo.revisarComentario(pedido).catch(() => null);
  if (esta !== comentando) return;
  yaContesto();
  if (!dicho?.ok) return pintarNoSalio(dicho, 'No se pudo revisar. Intenta otra vez.');
  limpiarResultado();
  pintarPrevia(dicho.previa);
  esta.revisado = pedido;
  pasoComentario('previa');
  // El foco va a lo que hay que leer: otro Enter no lo manda.
  $('#comentario-previa')!.focus({ preventScroll: true });
  $('.comentario-cuerpo')!.scrollTop = 0;
}

/** El texto que ya salió se va de la caja; lo que se escribió después se queda. */
function yaSalio({ texto }: ComentarioEscrito): void {
  if (caja().value.trim() !== texto) return;
  caja().value = '';
  borrador.quitar();
}

function pintarRecibido({ folio, texto }: Salio): void {
  const recibido = $('#comentario-recibido')!;
  const antes = `Recibido, ${folio}`;
  if (folio && texto.startsWith(antes)) {
    recibido.replaceChildren();
    con(recibido, 'Recibido, ', elFolio(folio), texto.slice(antes.length));
  } else recibido.textContent = texto;
  ponerOculto(recibido, false);
  $('.comentario-cuerpo')!.scrollTop = 0;
}

export async function mandarComentario(): Promise<void> {
  const pedido = comentando?.revisado;
  if (!pedido || enCamino) return;
  const quedo = varemo.enviarComentario(pedido).catch(() => null);
  enCamino = { pedido, quedo };
  void quedo.then(dicho => {
    enCamino = null;
    if (dicho?.ok) yaSalio(pedido);
  });
  await verSalir();
}

/** También en la hoja que se abre mientras tanto: si no dijera nada, la persona lo mandaría otra vez. */
export async function verSalir(): Promise<void> {
  const esta = comentando;
  if (!esta || !enCamino) return;
  const { pedido, quedo } = enCamino;
  const deAqui = esta.revisado === pedido;
  enviar().disabled = true;
  decirEnMarcha('Mandando…');
  const dicho = await quedo;
  if (esta !== comentando) return;
  pasoComentario('escribir');
  if (deAqui) caja().focus({ preventScroll: true });
  if (!dicho?.ok) return pintarNoSalio(dicho, 'No se pudo mandar. Intenta otra vez.');
  esta.revisado = null;
  if (deAqui) {
    if (pedido.captura) Object.assign(esta, { captura: null, propia: false, salio: true });
    conDiagnostico().checked = false;
    pintarCaptura();
  }
  limpiarResultado();
  pintarRecibido(dicho);
  esta.espera = null;
  const antes = (await pintarMandados()).map(({ id }) => id);
  if (dicho.pendiente) esta.espera = { texto: pedido.texto, antes };
}

/** Lo que esperaba la conexión sale, o regresa, también con la hoja abierta. */
export async function verSiSalio(): Promise<void> {
  const esta = comentando;
  if (!esta) return;
  void traerDevuelto();
  const mandados = await pintarMandados();
  const { texto, antes = [] } = esta.espera ?? {};
  const suyo = mandados.find(uno => uno.texto === texto && !antes.includes(uno.id));
  if (!suyo || esta !== comentando) return;
  esta.espera = null;
  if (!$('#comentario-recibido')!.hidden) pintarRecibido(recibido(suyo.tipo, suyo.folio));
}

const NO_SALIO = 'Esto que escribiste no se pudo mandar cuando volvió la conexión.';
const HAY_OTRO =
  'Algo que escribiste antes no se pudo mandar. Manda o borra esto, y sale aquí al abrir “Comentarios” otra vez.';

/** Con la caja vacía, regresa a ella lo que esperaba la conexión y la nube no quiso, con su porqué. */
export async function traerDevuelto(): Promise<void> {
  const esta = comentando;
  const devuelto = await varemo.comentarioDevuelto().catch(() => null);
  if (!devuelto || esta !== comentando || enCamino) return;
  if (caja().value.trim()) {
    // Lo que ya se contesta de lo que está escrito va primero.
    if (!$('#comentario-resultado')!.hasChildNodes()) decir(nodo('p', 'mensaje-campo', HAY_OTRO));
    return;
  }
  const { id, texto, porque } = devuelto;
  caja().value = texto;
  // Desde aquí lo cuida el borrador de la caja.
  caja().dispatchEvent(new Event('input'));
  pintarNoSalio('quitar' in porque ? porque : { ...porque, texto: `${NO_SALIO} ${porque.texto}` });
  await varemo.recogerComentario(id).catch(() => {});
}

export function iniciarRevision(): void {
  borrador = conBorrador(caja(), () => 'comentario');
  borrador.traer();
  caja().addEventListener('input', () => ponerOculto($('#comentario-recibido')!, true));
  caja().addEventListener('keydown', e => {
    if (e.key !== 'Enter' || !(e.metaKey || e.ctrlKey)) return;
    e.preventDefault();
    void revisarComentario();
  });
  enviar().addEventListener('click', () => {
    const enPrevia = comentando && !$('#comentario-previa')!.hidden;
    void (enPrevia ? mandarComentario() : revisarComentario());
  });
  $('#comentario-cambiar')!.addEventListener('click', () => {
    if (comentando) comentando.revisado = null;
    pasoComentario('escribir');
    caja().focus();
  });
}
