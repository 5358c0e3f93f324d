// Lo que necesita la carpeta del cliente mientras se copia: su botón dice por dónde va la copia y se puede
// dejar pedido para cuando acabe.
import { TRABAJANDO } from '../../../asistente/chat/comun/enfila.ts';
import { chat, conectado } from '../../../asistente/chat/renderer/estado.ts';
import { paraDecirDespues } from '../../../asistente/chat/renderer/mensajes/despues.ts';
import { vistaActual } from '../../../cimientos/marco/renderer/vistas.ts';
import { textos } from '../../../cimientos/nucleo/comun/formas.ts';
import { llavePapel } from '../../../cimientos/panel/comun/avance.ts';
import { visor } from '../../../cimientos/panel/renderer/visor.ts';
import { almacen } from '../../../cimientos/piezas/renderer/almacen.ts';
import { abrirGlobo } from '../../../cimientos/piezas/renderer/botones/globo.ts';
import type { ConGlobo, Globo } from '../../../cimientos/piezas/renderer/botones/que_dice.ts';
import type { ConPregunta } from '../../../cimientos/piezas/renderer/pregunta/vivas.ts';
import { QUITA } from '../../../cimientos/preguntas/comun/fijas.ts';
import { copiando, esEspera, textoEspera } from '../comun/fondo.ts';
import { copiaDe, copiaEnVista, todas } from './estado.ts';

type Boton = ConPregunta & ConGlobo;

const NO_ARRANCO =
  'La copia de la carpeta del cliente se había cortado, y algo de lo que dejaste pedido no arrancó solo: si todavía hace falta, pídelo otra vez.';

/** Una copia puede durar más que la aplicación abierta: al volver, ella sigue y lo pedido también. */
const GUARDADOS = 'varemo-tras-la-copia';

/** Los botones que se dejaron pedidos en cada auditoría, por su clave y en su orden; de los de antes, sólo la clave. */
const esperan = leer();

function leer(): Map<string, Map<string, Boton | null>> {
  try {
    const antes = Object.entries(JSON.parse(almacen.getItem(GUARDADOS) ?? '{}'));
    return new Map(
      antes.map(([trabajo, claves]) => [trabajo, new Map(textos(claves).map(una => [una, null]))]),
    );
  } catch {
    return new Map();
  }
}

function guardar(): void {
  const ahora = [...esperan].map(([trabajo, botones]) => [trabajo, [...botones.keys()]]);
  almacen.setItem(GUARDADOS, JSON.stringify(Object.fromEntries(ahora)));
}

const suyos = (): Map<string, Boton | null> => esperan.get(chat.auditoria ?? '') ?? new Map();

export function soltarPedidosDe(trabajo: string): void {
  if (esperan.delete(trabajo)) guardar();
}

/**
 * Queda en lugar de lo que esperaba a una copia que no se terminó: ya no arranca, ni al volver a copiar. Lo dice el aviso de
 * esa copia o, si se terminó sola antes de que alguien lo leyera, el chat.
 */
const SIN_ARRANCAR = 'sin-arrancar';
export const quedoSinArrancar = (trabajo: string): boolean =>
  esperan.get(trabajo)?.has(SIN_ARRANCAR) ?? false;

export function falloSuCopia(trabajo: string): void {
  if (!esperan.get(trabajo)?.size) return;
  esperan.set(trabajo, new Map([[SIN_ARRANCAR, null]]));
  guardar();
}

function dejar(clave: string, boton: Boton): void {
  if (!chat.auditoria || visor?.trabajo !== chat.auditoria) return;
  esperan.set(chat.auditoria, suyos().set(clave, boton));
  guardar();
}

function quitar(clave: string): void {
  suyos().delete(clave);
  guardar();
}

function enFila(boton: ConGlobo, clave: string, titulo: string | null | undefined): Globo {
  const globo = { titulo, vivo: true };
  const preguntar = () =>
    abrirGlobo(boton, {
      ...globo,
      titulo: QUITA.pedido.pregunta,
      seQueda: true,
      estado: 'En fila: arranca solo al terminar la copia.',
      botones: [
        ['Cancelar', null],
        [QUITA.pedido.boton, 'peligro', () => quitar(clave)],
      ],
    });
  return {
    ...globo,
    estado: 'En fila: arranca solo en cuanto termine la copia de la carpeta del cliente.',
    botones: [['Quitar de la fila', 'peligro', preguntar]],
  };
}

/** El globo de un botón apagado, con el avance de la copia si es lo que espera. */
export function globoConCopia(boton: ConGlobo): Globo | null | undefined {
  const { globo } = boton;
  const copia = copiaEnVista();
  if (!globo || !copia || !esEspera(globo.estado)) return globo;
  const suyo = { ...globo, estado: textoEspera(copia, todas()), vivo: true };
  const clave = boton.dataset.pregunta;
  const armar = (boton as ConPregunta).armarPregunta;
  if (!clave || !armar) return { ...suyo, nota: 'Varemo te avisa cuando termine.' };
  if (suyos().has(clave)) return enFila(boton, clave, globo.titulo);
  const pregunta = armar()?.q;
  return {
    ...suyo,
    ...(pregunta && {
      titulo: pregunta.pregunta,
      que: pregunta.texto,
      renglones: pregunta.renglones,
    }),
    nota: 'Si lo dejas pedido, arranca solo en cuanto termine la copia.',
    botones: [
      ['Ahora no', null],
      [
        'Hacerlo al terminar la copia',
        true,
        () => {
          dejar(clave, boton);
          // Que se vea que sí quedó, y cómo se quita.
          if (suyos().has(clave)) abrirGlobo(boton, enFila(boton, clave, globo.titulo));
        },
      ],
    ],
  };
}

const ESCONDIDO = ':is(button, .tarjeta, .aviso)[hidden]';

/** Su papel sigue como estaba al dejarlo pedido. */
function sigueIgual(boton: Boton): boolean {
  const { papel, estado } = boton.closest<HTMLElement>('[data-papel]')?.dataset ?? {};
  const suyo = visor?.avance?.papeles.find(uno => llavePapel(uno.rubro, uno.nombre) === papel);
  return !papel || suyo?.estado === estado;
}

/**
 * Un botón que ya no puede hacer lo suyo se salta; si sólo espera al asistente, él lo pone en su fila. Contesta false si
 * no se sabe cuál era: se dejó antes de cerrar la aplicación, y su sección no se ha abierto.
 */
function arrancar([clave, dejado]: [string, Boton | null]): boolean {
  const hoy = dejado?.isConnected
    ? dejado
    : document.querySelector<Boton>(`[data-pregunta="${CSS.escape(clave)}"]`);
  // Con otro rubro abierto no se pinta; y lo de una sección cerrada es de antes, quizá de otra auditoría.
  const deAntes = hoy?.closest('.plegable-cuerpo[hidden]');
  if (!hoy || (deAntes && hoy !== dejado)) {
    if (dejado && sigueIgual(dejado)) void dejado.armarPregunta?.()?.alSi();
    return dejado !== null;
  }
  // Mientras se copiaba pudo hacerlo alguien más: su botón sigue en la página, pero ya no se ofrece.
  if (hoy.closest(ESCONDIDO) || (deAntes && !sigueIgual(hoy))) return true;
  const apagado = hoy.ariaDisabled === 'true' && hoy.globo?.estado !== TRABAJANDO;
  if (!apagado && !(hoy as Partial<HTMLButtonElement>).disabled) void hoy.armarPregunta?.()?.alSi();
  return true;
}

/** Arranca lo que se dejó pedido, si la copia ya acabó y la auditoría está a la vista. */
export function arrancarPedidos(): void {
  const { auditoria } = chat;
  // Recién abierta, la página todavía no sabe de las copias; el panel sí.
  if (!auditoria || suyos().size === 0 || copiaDe(auditoria) || copiando(visor?.copiaInicial))
    return;
  // De regreso en ella, su sesión todavía puede estarse abriendo: antes no toma nada.
  if (!conectado() || !chat.sesionLista) return;
  if (vistaActual !== 'asistente' || visor?.trabajo !== auditoria) return;
  const dejados = [...suyos()];
  soltarPedidosDe(auditoria);
  const perdidos = dejados.filter(uno => !arrancar(uno));
  if (perdidos.length > 0) paraDecirDespues()(NO_ARRANCO);
}
