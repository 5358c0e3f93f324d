// La pantalla «Preparando tu compu»: cómo se ve en cada momento.

import type { Vista } from '../../../cimientos/marco/renderer/vistas.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { svg } from '../../../cimientos/piezas/renderer/iconos/iconos.ts';
import { $, adorno, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { compu } from '../../faltas/renderer/estado.ts';
import { avance as avanceDe, PASOS_LINUX } from '../comun/pasos.ts';
import type { AvanceLinux, FallaDeLinux } from '../comun/puente.ts';
import { armarAnillo, type Marca, pintarAnillo } from './anillo.ts';
import { vecinosDeLinux } from './vecinos.ts';

/** En qué está la preparación, con lo que se sabe de ella. */
export type Momento =
  | { en: 'antes' | 'reiniciar' | 'lista' }
  | { en: 'corriendo'; avance?: AvanceLinux | null }
  | ({ en: 'error' } & FallaDeLinux);

/**
 * Keyed by every moment, so adding one to `Momento` without its texts fails type checking. An
 * empty `boton` hides the main button, as happens while running.
 */
const DICE: Readonly<Record<Momento['en'], { titulo: string; nota: string; boton: string }>> = {
  antes: {
    titulo: 'Preparemos tu compu',
    nota: 'En Windows, Varemo trabaja dentro de Linux, donde el asistente tiene sus candados. Se prepara una sola vez, con lo oficial de Microsoft, Ubuntu y Anthropic, y tarda unos 10 minutos.',
    boton: 'Preparar mi compu',
  },
  corriendo: {
    titulo: 'Preparando tu compu',
    nota: 'Tarda unos 10 minutos y puedes seguir usando tu compu. Si cierras Varemo, sigue la próxima vez que lo abras.',
    boton: '',
  },
  reiniciar: {
    titulo: 'Falta reiniciar una vez',
    nota: 'Windows ya activó Linux y necesita reiniciar para terminar. Guarda lo que tengas abierto. Al volver a entrar, Varemo se abre solo y termina de preparar tu compu.',
    boton: 'Reiniciar ahora',
  },
  error: {
    titulo: 'No se pudo preparar tu compu',
    nota: 'Algo falló. Vuelve a intentarlo.',
    boton: 'Volver a intentar',
  },
  lista: {
    titulo: 'Tu compu está lista',
    nota: 'Linux, sus programas y Claude Code quedaron instalados. Ahora conecta tu cuenta de Claude.',
    boton: 'Continuar',
  },
};

/** A quien ya trabajaba aquí no le falta prepararla: recién prendida la compu, Linux tarda. */
export const NO_CONTESTA: (typeof DICE)['antes'] = {
  titulo: 'Linux todavía no contesta',
  nota: 'Varemo trabaja dentro de Linux, que puede tardar un minuto recién prendida la compu: en cuanto conteste, sigues solo. Si no contesta, prepárala otra vez; tarda unos 10 minutos.',
  boton: 'Preparar mi compu',
};

const VA_A_PEDIR =
  'Windows te va a pedir permiso una vez para activar Linux: en su aviso, elige “Sí”. Luego quizá pida reiniciar: al volver a entrar, Varemo se abre solo y termina.';
const PIDE =
  'Windows te pide permiso para activar Linux: en su aviso, elige “Sí”. Si no lo ves al frente, búscalo en la barra de tareas.';

/**
 * Shared with the code that starts the preparation, which sets `volverA` and `hayTrabajo`
 * directly. Changing them paints nothing: `pintarLinux` has to run afterwards.
 */
export const linux = {
  momento: { en: 'antes' } as Momento,
  /** La pantalla desde la que se llegó, si se puede regresar a ella. */
  volverA: null as Vista | null,
  /** En esta compu ya se trabajaba. */
  hayTrabajo: false,
};

/**
 * Steps count from 1, and those below the returned number are taken as done. So `lista` gives one
 * past the end, 8 with seven steps, to mark them all, and 0 marks none, as in `antes` or an error
 * with no step.
 */
function pasoDe(momento: Momento): number {
  if (momento.en === 'lista') return PASOS_LINUX.length + 1;
  // Linux ya quedó activado; lo demás sigue al reiniciar.
  if (momento.en === 'reiniciar') return 2;
  // Until the first progress report arrives, the first step is taken as the current one.
  if (momento.en === 'corriendo') return momento.avance?.paso ?? 1;
  return momento.en === 'error' ? (momento.paso ?? 0) : 0;
}

/**
 * With `actual` at 4 in an error, steps 1 to 3 become `hecho`, the 4th `fallo` and the rest blank.
 * In `reiniciar`, `actual` is 2 but `suya` is empty, so only step 1 is marked.
 */
function pintarPasos({ en }: Momento, actual: number): void {
  const suya = en === 'corriendo' ? 'actual' : en === 'error' ? 'fallo' : '';
  const marcas = PASOS_LINUX.map((_, i): Marca => {
    if (i + 1 < actual) return 'hecho';
    return i + 1 === actual ? suya : '';
  });
  pintarAnillo(marcas);
  // The list items pair with `marcas` by position; this holds because `armarVistaLinux` creates
  // one per entry of `PASOS_LINUX`, in order.
  for (const [i, paso] of [...$('#linux-pasos')!.children].entries()) {
    const marca = marcas[i]!;
    (paso as HTMLElement).dataset.marca = marca;
    paso.ariaCurrent = marca === 'actual' ? 'step' : null;
    // Only the current or failed step shows its detail.
    ponerOculto(paso.querySelector('p')!, marca !== 'actual' && marca !== 'fallo');
  }
}

function pintarCentro({ en }: Momento, actual: number): void {
  const centro = $('#linux-centro')!;
  const dibujo = { antes: 'compu', reiniciar: 'reintentar', lista: '', corriendo: '', error: '' }[
    en
  ];
  // Moment and step together, such as `corriendo3`. Further progress within the same step gives
  // the same key, so the centre's nodes are left untouched instead of being rebuilt on each
  // report.
  const clave = `${en}${actual}`;
  if (centro.dataset.clave === clave) return;
  centro.dataset.clave = clave;
  if (en === 'lista') centro.replaceChildren(adorno('trazo listo'));
  else if (dibujo) centro.innerHTML = svg(dibujo);
  else centro.textContent = en === 'error' ? '!' : String(actual);
}

function permisoDe(momento: Momento): string {
  // Only a review that positively found WSL removes the warning; with no review yet, or an unknown
  // answer, the person is still told that permission will be asked.
  if (momento.en === 'antes') return compu.ultima?.linux?.wsl === true ? '' : VA_A_PEDIR;
  return momento.en === 'corriendo' && momento.avance?.permiso ? PIDE : '';
}

/**
 * An empty text also hides its element, so callers pass '' for whatever does not apply.
 */
const texto = (donde: string, que: string) => {
  ponerTexto($(donde)!, que);
  ponerOculto($(donde)!, que === '');
};

/**
 * Repaints the whole view from one moment and stores it first, since the notice and the timer read
 * `linux.momento`. Without an argument it repaints the current moment, for when only `volverA`
 * changed or the main button's text was replaced during a review.
 */
export function pintarLinux(momento: Momento = linux.momento): void {
  linux.momento = momento;
  const { en } = momento;
  // The waiting look is not a moment of its own: it is `antes` on a computer with earlier work, so
  // the main button still starts a preparation.
  const espera = en === 'antes' && linux.hayTrabajo;
  const { titulo, nota, boton } = espera ? NO_CONTESTA : DICE[en];
  const actual = pasoDe(momento);
  const fallo = en === 'error';
  $('#linux-tarjeta')!.dataset.momento = espera ? 'espera' : en;
  // A quien sólo espera a que conteste no se le pone enfrente todo lo que es prepararla.
  ponerOculto($('.linux-cuerpo')!, espera);
  $('#linux-principal')!.classList.toggle('boton-acento', !espera);
  $('#linux-principal')!.classList.toggle('boton-vidrio', espera);
  ponerTexto($('#vista-linux-titulo')!, titulo);
  // The failure's own message wins; if it is empty, the general note is used.
  ponerTexto($('#linux-nota')!, (fallo && momento.error) || nota);
  pintarPasos(momento, actual);
  pintarCentro(momento, actual);
  texto('#linux-paso', en === 'corriendo' ? (momento.avance ?? avanceDe(1)).texto : '');
  texto('#linux-permiso', permisoDe(momento));
  // Shown only while running and up to step 3.
  ponerOculto($('#linux-wsl')!, en !== 'corriendo' || actual > 3);

  const ultimos = fallo ? (momento.ultimos ?? []).filter(renglon => renglon.trim()) : [];
  ponerOculto($('#linux-ultimos')!, ultimos.length === 0);
  ponerTexto($('#linux-renglones')!, ultimos.join('\n'));
  ponerOculto($('#linux-bitacora')!, !fallo);
  // Looked up on each paint, because the neighbour may not be connected; without it there is
  // nothing to send the diagnosis with.
  const conDiagnostico = fallo && Boolean(vecinosDeLinux.mandarDiagnostico);
  ponerOculto($('#linux-soporte')!, !conDiagnostico);
  ponerOculto($('#linux-diagnostico')!, !conDiagnostico);
  // It is only hidden here, never revealed, so repainting the same error does not disturb a folio
  // already on display.
  if (!fallo) ponerOculto($('#linux-folio')!, true);

  // A message left by an earlier attempt to open the log does not survive a repaint.
  ponerTexto($('#linux-aviso')!, '');
  texto('#linux-principal', boton);
  ponerOculto($('#linux-ya')!, en !== 'reiniciar');
  // Mientras corre también se regresa: sigue sola.
  ponerTexto($('#linux-volver')!, en === 'antes' || fallo ? 'Ahora no' : 'Volver');
  // Hidden when there is no view to go back to, and once ready, when the way on is the main
  // button.
  ponerOculto($('#linux-volver')!, en === 'lista' || linux.volverA === null);
}

/**
 * Has to run before anything else paints: `pintarLinux` marks the arcs and list items created
 * here, and `pintarPasos` expects a `p` inside each item.
 */
export function armarVistaLinux(): void {
  armarAnillo();
  $('#linux-pasos')!.replaceChildren(
    ...PASOS_LINUX.map(({ titulo, detalle }) =>
      con(
        nodo('li'),
        adorno('linux-marca'),
        con(nodo('div'), nodo('h2', '', titulo), nodo('p', 'nota chica', detalle)),
      ),
    ),
  );
  pintarLinux();
}
