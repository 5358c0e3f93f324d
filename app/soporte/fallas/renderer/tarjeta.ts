// Algo falló y la aplicación ya lo contó sola: su tarjeta, arriba del panel, una a la vez. Cuál sigue lo sabe
// el proceso principal; la que no se alcanzó a enseñar se le vuelve a preguntar.
import { agregar } from '../../../asistente/chat/renderer/mensajes/burbujas.ts';
import { alCambiarVista, vistaActual } from '../../../cimientos/marco/renderer/vistas.ts';
import { armarAviso, mostrarAviso } from '../../../cimientos/panel/renderer/avisos.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { desplegar } from '../../../cimientos/piezas/renderer/pliegues/todo.ts';
import { cabezaAviso } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { FailureCard } from '../comun/registros.ts';
import { verLoMandado } from './mandada.ts';

const AVISO = 'falla-actualizacion';
const AL_ABRIR = 6000;

let visible: FailureCard | null = null;

const conId = <E extends HTMLElement>(elemento: E, parte: string): E =>
  Object.assign(elemento, { id: `${AVISO}-${parte}` });

const seVeElPanel = () => vistaActual === 'asistente';

async function traer(): Promise<void> {
  if (visible || !seVeElPanel()) return;
  mostrarFallaActualizacion(await varemo.fallaActualizacion().catch(() => null));
}

/** Qué dicen la pastilla y el botón, según en qué quedó su diagnóstico. */
function comoVa({ pendiente, folio }: FailureCard): [string, string] {
  if (pendiente) return ['Por avisar', 'Ver lo que se va a mandar'];
  return folio
    ? ['Ya se avisó', 'Ver lo que se mandó']
    : ['Sin avisar', 'Ver lo que no se pudo mandar'];
}

export function mostrarFallaActualizacion(tarjeta: FailureCard | null | undefined): void {
  if (tarjeta?.yaPaso) {
    if (visible?.clave === tarjeta.clave) cerrarFallaActualizacion();
    return;
  }
  // La que ya salió se pone al día aunque se vea otra pantalla: nadie la vuelve a pedir.
  if (!tarjeta || (visible ? visible.clave !== tarjeta.clave : !seVeElPanel())) return;
  visible = tarjeta;
  const [pastilla, ver] = comoVa(tarjeta);
  cabezaAviso(AVISO, {
    titulo: tarjeta.titulo,
    pastillas: [{ texto: pastilla, tono: 'warn' }],
  });
  ponerTexto($(`#${AVISO}-texto`)!, tarjeta.texto);
  ponerTexto($(`#${AVISO}-ver`)!, ver);
  mostrarAviso(AVISO);
}

export function cerrarFallaActualizacion(): void {
  ponerOculto($(`#${AVISO}`)!, true);
  // La que sigue es otra: sale plegada.
  desplegar($(`#${AVISO} > .aviso-cabeza`)!, $(`#cuerpo-${AVISO}`)!, false);
  const vista = visible;
  visible = null;
  // Si no se guardó, vuelve hasta que se abra otra vez: no en cuanto la cierra.
  if (vista) void varemo.fallaVista(vista.clave).then(traer, () => {});
}

/** Lo que se mandó por esa tarjeta o, sin decir cuál, por la que se ve. */
export async function verFallaMandada(
  desde?: Pick<FailureCard, 'clave' | 'origen' | 'sub'>,
): Promise<void> {
  const tarjeta = desde ?? visible;
  if (!desde) cerrarFallaActualizacion();
  if (tarjeta) await verLoMandado(tarjeta);
}

export function iniciarFallas(): void {
  armarAviso(
    AVISO,
    'reintentar',
    'Algo no terminó',
    conId(nodo('p', 'aviso-flotante-textos'), 'texto'),
    con(
      nodo('div', 'aviso-botones que-cambio-botones'),
      conId(
        boton('boton-texto', '', () => verFallaMandada()),
        'ver',
      ),
      conId(boton('boton-acento', 'Entendido', cerrarFallaActualizacion), 'listo'),
    ),
  );
  $(`#${AVISO} .icono`)!.classList.add('aviso-flotante-icono');
  conId($(`#${AVISO} .aviso-rotulo`)!, 'titulo');
  varemo.alFallaActualizacion(mostrarFallaActualizacion);
  varemo.alFallaMandada(({ texto }) => agregar('aviso', texto));
  alCambiarVista(() => void traer());
  setTimeout(traer, AL_ABRIR);
}
