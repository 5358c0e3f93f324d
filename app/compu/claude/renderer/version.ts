// La tarjeta de la versión de Claude Code: qué pasó y lo único que queda por hacer. Es de la compu, no de
// una auditoría: espera a que se vea el panel.

import { alCambiarVista, vistaActual } from '../../../cimientos/marco/renderer/vistas.ts';
import { armarAviso, mostrarAviso } from '../../../cimientos/panel/renderer/avisos.ts';
import type { Pill } from '../../../cimientos/piezas/comun/pastilla.ts';
import { ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { cabezaAviso } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { ponerAlDiaTuCompu } from '../../faltas/renderer/tu_compu.ts';
import type { BotonDeTarjeta, ClaudeCodeCard } from '../comun/version/tarjeta.ts';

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
  const abierta = tono === 'rojo' || espera;
  // Al cambiar de auditoría se pliegan los demás.
  $(`#${AVISO} > .aviso-cabeza`)!.toggleAttribute('data-se-queda', abierta);
  mostrarAviso(AVISO, abierta);
}

/** Con null la esconde. Las vistas de la entrada no se tapan: se pinta al llegar al panel. */
export function mostrarClaudeCode(tarjeta: ClaudeCodeCard | null): void {
  visible = tarjeta;
  // Ya quedó o no se pudo, y «Tu compu» también lo dice.
  if (tarjeta?.tono !== 'azul') ponerAlDiaTuCompu(tarjeta !== null);
  if (!tarjeta) ponerOculto($(`#${AVISO}`)!, true);
  else if (vistaActual === 'asistente') pintar(tarjeta);
}

export function iniciarVersionDeClaude(): void {
  varemo.alClaudeCode(mostrarClaudeCode);
  alCambiarVista(() => {
    if (visible && visible !== pintada && vistaActual === 'asistente') pintar(visible);
  });
  setTimeout(() => void varemo.claudeCode().then(mostrarClaudeCode, () => {}), AL_ABRIR);
}
