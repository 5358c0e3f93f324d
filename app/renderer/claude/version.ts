// La tarjeta de la versión de Claude Code: qué pasó y lo único que queda por hacer. Es de la compu, no de
// una auditoría: espera a que se vea el panel.
import type { BotonDeTarjeta, ClaudeCodeCard } from '../../comun/claude/version/tarjeta.ts';
import type { Pill } from '../../comun/piezas/pastilla.ts';
import { alCambiarVista, vistaActual } from '../marco/vistas.ts';
import { FOTO } from '../pagina.ts';
import { armarAviso } from '../panel/avisos.ts';
import { ponerOculto } from '../piezas/comunes.ts';
import { $, boton, con, nodo } from '../piezas/nodo.ts';
import { desplegar } from '../piezas/pliegues/todo.ts';
import { cabezaAviso } from '../piezas/senales/pastillas.ts';
import { varemo } from '../puente.ts';

const AVISO = 'claude-code-aviso';
const AL_ABRIR = 7000;

let visible: ClaudeCodeCard | null = null;
let pintada: ClaudeCodeCard | null = null;

function pastillaDe({ tono, botones }: ClaudeCodeCard): Pill {
  if (tono === 'rojo') return { texto: 'Te espera', tono: 'rojo' };
  if (tono === 'azul') return { texto: 'En curso', tono: 'azul' };
  if (tono === 'verde') return { texto: 'Listo', tono: 'ok' };
  const porDecidir = botones.some(({ accion }) => accion === 'volver');
  return { texto: porDecidir ? 'Por decidir' : 'Con una falla', tono: 'warn' };
}

function queCorre(orden: string): HTMLElement {
  const copiar = boton('boton-vidrio', 'Copiar la orden', async () => {
    const seCopio = await varemo
      .escribirPortapapeles({ texto: orden, html: '' })
      .catch(() => false);
    copiar.textContent = seCopio ? 'Copiada' : 'No se pudo copiar';
  });
  return con(
    nodo('details', 'como-funciona'),
    nodo('summary', '', '¿Qué corre?'),
    con(nodo('div', 'como-cuerpo'), nodo('code', 'tal-cual claude-orden', orden), copiar),
  );
}

async function hacer({ accion }: BotonDeTarjeta): Promise<void> {
  const suya = visible;
  if (!suya) return;
  for (const uno of $(`#${AVISO}`)!.querySelectorAll<HTMLButtonElement>('.aviso-botones button'))
    uno.disabled = true;
  const sigue = await varemo.accionClaudeCode({ accion, clave: suya.clave }).catch(() => suya);
  mostrarClaudeCode(sigue);
}

function pintar(tarjeta: ClaudeCodeCard): void {
  pintada = tarjeta;
  const { titulo, texto, orden, botones, tono } = tarjeta;
  const suyos = botones.map(uno =>
    boton(uno.principal ? 'boton-acento' : 'boton-texto', uno.texto, () => void hacer(uno)),
  );
  armarAviso(
    AVISO,
    'terminal',
    titulo,
    nodo('p', '', texto),
    orden && queCorre(orden),
    suyos.length > 0 && con(nodo('div', 'aviso-botones'), ...suyos),
  );
  cabezaAviso(AVISO, { titulo, pastillas: [pastillaDe(tarjeta)] });
  // Lo que espera una decisión se lee sin tener que abrirlo.
  const espera = botones.some(({ accion }) => accion === 'volver' || accion === 'terminal');
  const cabeza = $(`#${AVISO} > .aviso-cabeza`)!;
  const abierta = tono === 'rojo' || espera;
  // Al cambiar de auditoría se pliegan los demás.
  cabeza.toggleAttribute('data-se-queda', abierta);
  if (abierta || FOTO) desplegar(cabeza, $(`#cuerpo-${AVISO}`)!, true);
  ponerOculto($(`#${AVISO}`)!, false);
}

/** Con null la esconde. Las vistas de la entrada no se tapan: se pinta al llegar al panel. */
export function mostrarClaudeCode(tarjeta: ClaudeCodeCard | null): void {
  visible = tarjeta;
  if (!tarjeta) ponerOculto($(`#${AVISO}`)!, true);
  else if (FOTO || vistaActual === 'asistente') pintar(tarjeta);
}

export function iniciarVersionDeClaude(): void {
  varemo.alClaudeCode(mostrarClaudeCode);
  alCambiarVista(() => {
    if (visible && visible !== pintada && vistaActual === 'asistente') pintar(visible);
  });
  if (FOTO) return;
  setTimeout(() => void varemo.claudeCode().then(mostrarClaudeCode, () => {}), AL_ABRIR);
}
