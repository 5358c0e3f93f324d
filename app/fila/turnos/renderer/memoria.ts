// Los papeles que esperan memoria libre, en un aviso del panel: qué cerrar, cómo, y «Arrancar ya». Y lo
// que conviene saber, una sola vez, en una compu con poca memoria.

import { alCambiarVista, vistaActual } from '../../../cimientos/marco/renderer/vistas.ts';
import { armarAviso } from '../../../cimientos/panel/renderer/avisos.ts';
import type { Pintor } from '../../../cimientos/panel/renderer/visor.ts';
import { dejarAviso } from '../../../cimientos/piezas/renderer/botones/globo.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, boton, con, nodo, talCual } from '../../../cimientos/piezas/renderer/nodo.ts';
import { noSePudo } from '../../../cimientos/piezas/renderer/pregunta/abrir.ts';
import { preguntaDe, preguntaEn } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { conPunto } from '../../../cimientos/texto/comun/frases.ts';
import type { SmallComputerNotice } from '../comun/memoria/compu_chica.ts';
import type { MemoryWaitNotice } from '../comun/memoria/espera.ts';
import { abrirDespierta } from './despierta.ts';

const AVISO = 'aviso-memoria';
const CHICA = 'memoria-chica';
const ARRANCO =
  'Arrancó: la compu puede ir lenta mientras corre. Los demás siguen esperando memoria.';

/** De cada sistema se ve lo suyo. */
const PARA_CERRAR = {
  mac: [
    'Dentro de la app, ⌘Q. O en el menú con su nombre, arriba a la izquierda › Salir.',
    'La bolita roja sólo cierra la ventana: la app sigue abierta y ocupando memoria.',
    'Si no responde, “Forzar salida” (⌥⌘Esc). Sólo si no tiene nada sin guardar.',
  ],
  win: [
    'Clic derecho en su ícono de la barra de tareas › Cerrar ventana.',
    'Las que están junto al reloj, como WhatsApp, OneDrive o Teams: clic derecho en su ícono › Salir.',
    'Si no responde, en el Administrador de tareas (Ctrl+Shift+Esc): selecciónala › Finalizar tarea. Sólo si no tiene nada sin guardar.',
  ],
};

const lista = (renglones: readonly string[], clase = '') =>
  con(nodo('ul', clase), ...renglones.map(renglon => nodo('li', '', renglon)));

const losPasos = () =>
  Object.entries(PARA_CERRAR).map(([so, pasos]) => {
    const suya = lista(pasos, 'aviso-memoria-pasos');
    suya.dataset.so = so;
    return suya;
  });

/** El nombre del papel, y los de las aplicaciones, se quedan como son. */
function ponerConNombres(parrafo: HTMLElement, texto: string): void {
  if (parrafo.textContent === texto) return;
  const partes = texto.split(/(“[^”]*”|(?<=ahora: ).*)/);
  parrafo.replaceChildren(...partes.map((parte, i) => (i % 2 ? talCual(parte) : parte)));
}

/** El papel que la persona arrancó: lo que ya venía en camino todavía lo cuenta entre los que esperan. */
let arrancado: string | null = null;

function crearAvisoMemoria(): (aviso: MemoryWaitNotice) => void {
  const [texto, salida, apps, reinicia] = [nodo('p'), nodo('p'), nodo('p'), nodo('p', 'nota')];
  const dice = con(nodo('div'), texto, salida);
  dice.id = 'aviso-memoria-texto';
  apps.id = 'aviso-memoria-apps';
  let llave = '';

  async function arrancar(suya: string): Promise<void> {
    const { arranco, razon, error } = await varemo.arrancarYa({ llave: suya });
    if (!arranco)
      throw noSePudo(
        razon ? conPunto(`Sigue en la fila: ${razon}`) : (error ?? 'Ya no estaba en la fila.'),
      );
    arrancado = suya;
    ponerTexto(texto, ARRANCO);
    ponerTexto(salida, '');
  }
  const ya = boton('boton-acento', 'Arrancar ya', () => {
    // El que se leía al picar: mientras se contesta, el aviso puede pasar a otro.
    const suya = llave;
    preguntaEn($(`#cuerpo-${AVISO}`)!, preguntaDe('arrancar'), () => arrancar(suya), {
      reemplaza: botones,
      // El texto del aviso queda más arriba de lo que se ve, y enseguida ya es de los demás.
      alCerrar: () => arrancado === suya && dejarAviso(ya, { estado: ARRANCO }),
    });
  });
  const noche = boton('boton-vidrio', 'Cómo dejarla trabajando', abrirDespierta);
  ya.id = 'memoria-arrancar';
  noche.id = 'memoria-noche';
  const botones = con(nodo('div', 'aviso-botones'), noche, ya);
  const pasos = [nodo('p', '', 'Para cerrar una app de verdad:'), ...losPasos()];
  const titulo = 'Papeles esperando memoria libre';
  armarAviso(AVISO, 'memoria', titulo, dice, apps, ...pasos, reinicia, botones);

  return aviso => {
    llave = aviso.llave;
    const [quien = '', queHacer = ''] = aviso.texto.split(/ (?=Si cierras)/);
    ponerConNombres(texto, quien);
    ponerTexto(salida, queHacer);
    ponerConNombres(apps, aviso.apps ?? '');
    ponerOculto(apps, !aviso.apps);
    ponerTexto(reinicia, aviso.reinicia);
  };
}

let pintarAviso: ((aviso: MemoryWaitNotice) => void) | null = null;

export const pintores: readonly Pintor[] = [
  {
    de: ['memoria'],
    pintar({ memoria }) {
      ponerOculto($(`#${AVISO}`)!, !memoria);
      if (memoria?.llave !== arrancado) arrancado = null;
      if (!memoria || arrancado) return;
      pintarAviso ??= crearAvisoMemoria();
      pintarAviso(memoria);
    },
  },
];

export function mostrarCompuChica(chica: SmallComputerNotice | null): void {
  // A quien sólo revisa aquí no le tocan los papeles.
  if (!chica || document.body.classList.contains('solo-revisa')) return;
  const { titulo, texto, consejos } = chica;
  const tarjeta = $(`#${CHICA}`)!;
  const entendido = boton('boton-vidrio', 'Entendido', () => ponerOculto(tarjeta, true));
  const botones = con(nodo('div', 'aviso-botones'), entendido);
  const [dice, queHacer] = [nodo('p', '', texto), lista(consejos)];
  entendido.id = 'memoria-chica-listo';
  dice.id = 'memoria-chica-texto';
  queHacer.id = 'memoria-chica-consejos';
  armarAviso(CHICA, 'memoria', titulo, dice, queHacer, botones);
  ponerOculto(tarjeta, false);
}

/** Se pide, y se da por vista, hasta que la persona llega al panel. */
export function iniciarCompuChica(): void {
  let pedida = false;
  const pedir = () => {
    if (pedida || vistaActual !== 'asistente') return;
    pedida = true;
    void varemo.memoriaChica().then(mostrarCompuChica, () => {});
  };
  alCambiarVista(pedir);
  pedir();
}
