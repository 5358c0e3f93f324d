// La hoja «Mejorar» de un papel terminado: lo que ya se le pidió y cómo quedó, y cómo se pide otra cosa.
//
//   botonMejorar(papel)    en cualquier lista de papeles terminados

import { razonOcupado } from '../../../asistente/chat/comun/enfila.ts';
import { platicarSobre } from '../../../asistente/chat/renderer/caja/sobre.ts';
import { alCambiarChat, chat, conectado } from '../../../asistente/chat/renderer/estado.ts';
import { paraDecirDespues } from '../../../asistente/chat/renderer/mensajes/despues.ts';
import { pedir } from '../../../asistente/chat/renderer/pedidos/pedir.ts';
import type { Papel } from '../../../cimientos/panel/comun/avance.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { deCualEs } from '../../../cimientos/panel/renderer/copia.ts';
import { alDecirQueSi, miNombre } from '../../../cimientos/panel/renderer/en_esta.ts';
import { nombreDeRubro } from '../../../cimientos/panel/renderer/rubro.ts';
import { alDejarDeVer, visor } from '../../../cimientos/panel/renderer/visor.ts';
import { llaveDe, loQueSiguio } from '../../../cimientos/piezas/comun/borradores.ts';
import { almacen } from '../../../cimientos/piezas/renderer/almacen.ts';
import { apagar } from '../../../cimientos/piezas/renderer/botones/apagar.ts';
import { enEspera } from '../../../cimientos/piezas/renderer/botones/espera.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import {
  borradorSuelto,
  type ConBorrador,
  conBorrador,
  mudarBorrador,
} from '../../../cimientos/piezas/renderer/hojas/borradores.ts';
import { type Hoja, hojaDe } from '../../../cimientos/piezas/renderer/hojas/hoja.ts';
import {
  $,
  boton,
  con,
  nodo,
  type Quiza,
  talCual,
} from '../../../cimientos/piezas/renderer/nodo.ts';
import {
  cerrarPreguntas,
  conPregunta,
  noSePudo,
  preguntaDe,
} from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { quienAplica } from '../../../cimientos/preguntas/comun/acciones/frases.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { comoEmpieza } from '../../../cimientos/texto/comun/base.ts';
import { fechaCorta } from '../../../cimientos/texto/comun/fecha.ts';
import { correSola } from '../../../dudas/pendientes/renderer/responder.ts';
import { llevaDe } from '../../../fila/tablero/renderer/lleva.ts';
import { filaDeCelda } from '../../lista/renderer/celda.ts';
import type { Comentario } from '../comun/leer.ts';
import { comoQuedo } from '../comun/palabras.ts';
import type { CambiosDeSuVersion } from '../comun/puente.ts';

interface Abierta {
  readonly trabajo: Trabajo;
  readonly papel: Papel;
  readonly llave: string | null;
  /** Lo que se le dirá al asistente de la versión de la persona. */
  suVersion: { mensaje: string; visible: string } | null;
}

/** La que no corre sola espera a que la persona la pida. */
const cuando = () => (correSola() ? 'ahí' : `cuando pidas ${quienAplica(correSola())}`);
const guardado = () => `Guardado para la rutina del día: ${cuando()} se lo pasa al asistente.`;
const sinAsistente = () =>
  `El asistente ya no está conectado: quedó guardado para la rutina del día, y ${cuando()} se lo pasa.`;

let hoja: Hoja | undefined;
let borrador: ConBorrador;
let actual: Abierta | null = null;
/** Los papeles cuya versión se compara: quien cierra la hoja y vuelve lo sigue viendo, y no la da otra vez. */
const comparando = new Set<string | null>();
/** De un texto largo: los botones que le siguen tienen que caber. */
const SE_REPITE = 200;
const COMPARANDO = 'Comparando tu versión con la de Varemo…';
const ERA_OTRA =
  'Tu versión dice lo mismo que la de Varemo: escoge la que arreglaste o, si le cambiaste la forma, escribe qué.';

const caja = () => $<HTMLTextAreaElement>('#mejora-texto')!;
const quien = () => $<HTMLInputElement>('#mejora-quien')!;
const ya = () => $<HTMLButtonElement>('#mejora-ya')!;

function decir(texto: string, falla = false): void {
  const mensaje = $('#mejora-mensaje')!;
  ponerTexto(mensaje, texto);
  mensaje.classList.toggle('es-error', falla);
  ponerOculto(mensaje, !texto);
}

/** De cuál papel se habla. */
const de = ({ trabajo, papel: { rubro, nombre } }: Abierta) => ({ trabajo, rubro, papel: nombre });

function comentario(uno: Comentario): HTMLElement {
  const { pastilla, nota } = comoQuedo(uno);
  return con(
    nodo('li', 'mejora-comentario'),
    nodo('p', 'tal-cual', uno.texto),
    con(nodo('p', 'nota'), talCual(uno.quien), ` · ${fechaCorta(uno.fecha)}`),
    pastillas([pastilla]),
    nota && nodo('p', 'nota', nota),
  );
}

function pintarMejoras(comentarios: readonly Comentario[]): void {
  const lista = $('#mejora-comentarios')!;
  lista.replaceChildren(...comentarios.map(comentario));
  ponerOculto(lista, comentarios.length === 0);
}

async function traerMejoras(esta: Abierta): Promise<void> {
  const dichas = await varemo.mejorasDelPapel(de(esta)).catch(() => null);
  if (actual === esta && dichas) pintarMejoras(dichas);
}

/** Por qué ahora no se le puede pedir al asistente. */
function ponerAlDia(): void {
  if (!actual) return;
  const estado = razonOcupado({
    conectado: conectado(),
    ocupado: chat.ocupado,
    aunqueTrabaje: true,
    sinCliente: true,
  });
  apagar(ya(), estado !== null && { titulo: 'Hacerlo ya', estado });
}

/** Lo que cambió la persona en su versión; null lo esconde. */
function pintarCambios(cambios: CambiosDeSuVersion | null): void {
  const parte = $('#mejora-cambios')!;
  ponerOculto(parte, cambios === null);
  // Lo que sigue es una sola cosa: que lo revise. Para pedir otra, se abre otra vez.
  const hayQueRevisar = cambios !== null && cambios.total > 0;
  ponerOculto($('#mejora-form')!, hayQueRevisar);
  ponerOculto($('#mejora-cambios-pie')!, !hayQueRevisar);
  if (!cambios) return;
  const { total, lista } = cambios;
  const titulo = total > 0 ? `Lo que cambió · ${total}` : 'No cambió ninguna celda';
  ponerTexto($('#mejora-cambios-titulo')!, titulo);
  const mas = total - lista.length;
  $('#mejora-cambios-lista')!.replaceChildren(
    ...lista.map(una => filaDeCelda(una, una.que)),
    ...(mas > 0 ? [nodo('li', 'nota', `Y ${mas} más: el asistente los revisa todos.`)] : []),
  );
  // Lo que se dice abajo le quita lugar: va antes de traerla a la vista.
  if (!hayQueRevisar) decir(ERA_OTRA);
  parte.scrollIntoView({ block: 'start' });
  if (hayQueRevisar) $('#mejora-revisar')!.focus({ preventScroll: true });
}

/** `yaEscrito`: la llave de lo que se escribió en otra hoja y se va a mandar aquí. */
export function abrirMejora(papel: Papel, yaEscrito: string | null = null): void {
  if (!visor) return;
  const { trabajo, empresa, ejercicio } = visor;
  const { rubro, nombre } = papel;
  hoja ??= hojaDe('mejora');
  cerrarPreguntas();
  const esta: Abierta = {
    trabajo,
    papel,
    suVersion: null,
    llave: llaveDe('mejora', trabajo, rubro, nombre),
  };
  mudarBorrador(llaveDe('mejora', empresa, ejercicio, rubro, nombre), esta.llave);
  mudarBorrador(yaEscrito, esta.llave);
  // La nota que se quedó sin mandar cuando alguien más lo aprobó: ya sólo se puede mandar así.
  if (papel.estado === 'revisado')
    mudarBorrador(llaveDe('aprobar', deCualEs(trabajo, ejercicio), rubro, nombre), esta.llave);
  actual = esta;
  ponerTexto($('#mejora-sub')!, nombreDeRubro(rubro));
  ponerTexto($('#mejora-titulo')!, `Mejorar “${nombre}”`);
  pintarMejoras([]);
  pintarCambios(null);
  quien().value = miNombre();
  borrador.traer($('#mejora-mensaje'));
  decir(comparando.has(esta.llave) ? COMPARANDO : $('#mejora-mensaje')!.textContent);
  // En la de ejemplo no se hace: el asistente sólo lo explica.
  ponerTexto($('#mejora-lleva')!, visor.ejemplo ? '' : (llevaDe(papel)?.texto ?? 'Sin medir'));
  ponerAlDia();
  hoja.abrir(caja());
  $('#mejora-cuerpo')!.scrollTop = 0;
  void traerMejoras(esta);
}

export const cerrarMejora = (): void => hoja?.cerrar();

/** Con el legajo cerrado no hay: lo primero que cambia una mejora es la entrega. */
export const botonMejorar = (papel: Papel): Quiza<HTMLButtonElement> =>
  !yaCerrada() && boton('boton-vidrio boton-mejorar', 'Mejorar', () => abrirMejora(papel));

/** Lo que le falta a la persona, dicho donde se escribe. */
function falta(conTexto: boolean): boolean {
  const [frase, donde] =
    conTexto && !caja().value.trim()
      ? ['Escribe qué le cambiarías.', caja()]
      : quien().value.trim()
        ? []
        : ['Escribe quién lo pide.', quien()];
  if (!frase) return false;
  decir(frase, true);
  donde!.focus();
  return true;
}

/** Así se llama la persona en lo demás que haga. */
function quedoDe(nombre: string): void {
  almacen.setItem('varemo-quien', nombre);
  quien().value = nombre;
}

/** Ya quedó anotado: su texto ya no es un borrador. */
function quedo(esta: Abierta, nombre: string, texto: string): void {
  quedoDe(nombre);
  // Pudo cerrar la hoja y abrirla otra vez en el mismo papel.
  const seVe = actual?.llave === esta.llave;
  // Lo que siguió escribiendo mientras se guardaba se queda, aunque ya la haya cerrado.
  if (seVe && caja().value !== texto) return;
  const suyo = borradorSuelto(esta.llave);
  suyo.guardar(loQueSiguio(suyo.leer(), texto.trim()));
  if (seVe) caja().value = '';
}

async function guardarMejora(): Promise<void> {
  const esta = actual;
  if (!esta || falta(true)) return;
  const guardar = $<HTMLButtonElement>('#mejora-guardar')!;
  if (guardar.disabled) return;
  const siYaSeFue = paraDecirDespues();
  const yaContesto = enEspera(guardar);
  const [texto, nombre] = [caja().value, quien().value.trim()];
  const dicho = await varemo
    .mejorar({ ...de(esta), texto, quien: nombre })
    .catch(() => ({ error: 'No se pudo guardar; intenta otra vez.' }));
  yaContesto();
  if ('ok' in dicho) quedo(esta, dicho.quien, texto);
  if (actual !== esta) {
    if ('error' in dicho)
      siYaSeFue(`Lo que pediste para “${esta.papel.nombre}” no se guardó. ${dicho.error}`);
    return;
  }
  if ('error' in dicho) return decir(dicho.error, true);
  pintarCambios(null);
  decir(guardado());
  await traerMejoras(esta);
}

/** La pregunta de «Hacerlo ya», o null si falta algo que escribir. */
function preguntarYa() {
  const esta = actual;
  if (!esta || falta(true)) return null;
  decir('');
  const [texto, nombre] = [caja().value, quien().value.trim()];
  return {
    cont: $('#mejora-form')!,
    // La pregunta repite lo escrito: en una ventana chica no caben las dos cosas.
    reemplaza: $('#mejora-campos')!,
    q: preguntaDe('mejoraYa', {
      visible: `Mejora para “${esta.papel.nombre}”, ya: ${comoEmpieza(texto.trim(), SE_REPITE)}`,
      lleva: llevaDe(esta.papel),
    }),
    async alSi() {
      const {
        quien: suyo,
        mensaje,
        visible,
      } = await alDecirQueSi(
        varemo
          .mejorar({ ...de(esta), texto, quien: nombre, ya: true })
          .catch(() => ({ error: 'No se pudo pedir; intenta otra vez.' })),
      );
      quedo(esta, suyo, texto);
      const en = esta.trabajo;
      if (!mensaje || pedir(mensaje, { en, visible, aunqueTrabaje: true })) {
        if (actual === esta) cerrarMejora();
        return;
      }
      // La rutina también toma lo que se pidió para ya y nadie atendió.
      if (actual !== esta) return;
      decir(sinAsistente());
      await traerMejoras(esta);
    },
  };
}

async function mejoraYo(): Promise<void> {
  const esta = actual;
  if (!esta || comparando.has(esta.llave) || falta(false)) return;
  comparando.add(esta.llave);
  const siYaSeFue = paraDecirDespues();
  const nombre = quien().value.trim();
  // Lo de la versión de antes ya no es de ésta.
  pintarCambios(null);
  decir(COMPARANDO);
  const dicho = await varemo
    .mejoraArchivo({ ...de(esta), quien: nombre })
    .catch(() => ({ error: 'No se pudo comparar tu versión: intenta otra vez.' }));
  comparando.delete(esta.llave);
  // Pudo cerrar la hoja y abrirla otra vez en el mismo papel.
  const seVe = actual?.llave === esta.llave ? actual : null;
  if (!seVe) {
    if ('error' in dicho)
      siYaSeFue(`Tu versión de “${esta.papel.nombre}” no se comparó. ${dicho.error}`);
    return;
  }
  if ('cancelado' in dicho) return decir('');
  if ('error' in dicho) {
    decir(dicho.error, true);
    return traerMejoras(seVe);
  }
  quedoDe(dicho.quien);
  // Su renglón entra arriba de lo que cambió: si llega después, lo saca de la vista.
  await traerMejoras(seVe);
  if (actual !== seVe) return;
  decir('');
  seVe.suVersion = dicho;
  pintarCambios(dicho.cambios);
}

function preguntarRevisar() {
  const esta = actual;
  const suya = esta?.suVersion;
  if (!suya) return null;
  return {
    cont: $('#mejora-cambios-pie')!,
    reemplaza: $('#mejora-cambios-acciones')!,
    q: preguntaDe('mejoraRevisar', { visible: suya.visible, lleva: llevaDe(esta.papel) }),
    alSi() {
      const { mensaje, visible } = suya;
      if (!pedir(mensaje, { en: esta.trabajo, visible, aunqueTrabaje: true }))
        throw noSePudo(sinAsistente());
      esta.suVersion = null;
      cerrarMejora();
    },
  };
}

export function iniciarMejora(): void {
  borrador = conBorrador(caja(), () => actual?.llave ?? null);
  $('#mejora-form')!.addEventListener('submit', suceso => {
    suceso.preventDefault();
    void guardarMejora();
  });
  caja().addEventListener('keydown', tecla => {
    if (tecla.key !== 'Enter' || !(tecla.ctrlKey || tecla.metaKey)) return;
    tecla.preventDefault();
    void guardarMejora();
  });
  quien().addEventListener('keydown', tecla => {
    // Terminar de escribir su nombre no guarda nada todavía.
    if (tecla.key === 'Enter') tecla.preventDefault();
  });
  conPregunta(ya(), 'mejora-ya', preguntarYa);
  conPregunta($('#mejora-revisar')!, 'mejora-revisar', preguntarRevisar);
  $('#mejora-yo')!.addEventListener('click', () => void mejoraYo());
  $('#mejora-platicar')!.addEventListener('click', () => {
    if (!actual) return;
    const { rubro, nombre } = actual.papel;
    cerrarMejora();
    platicarSobre({
      donde: 'Mejorar',
      titulo: nombre,
      contexto: `rubro ${rubro} (${nombreDeRubro(rubro)}); la persona quiere mejorar este papel y no sabe cómo decirlo`,
    });
  });
  alCambiarChat(ponerAlDia);
  // Sus botones llevan a lo que se ve: con otra auditoría, a la de otro cliente. Lo escrito regresa al abrirla en la suya.
  alDejarDeVer(cerrarMejora);
  // Cerrada de cualquier modo, lo que conteste tarde ya no pinta nada en ella.
  new MutationObserver(() => {
    if ($('#mejora')!.hidden) actual = null;
  }).observe($('#mejora')!, { attributeFilter: ['hidden'] });
}
