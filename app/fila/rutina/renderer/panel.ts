// El botón que dice cuándo corre la rutina del día, y la caja donde se escoge.

import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { type Pintor, repintarVisor, visor } from '../../../cimientos/panel/renderer/visor.ts';
import { apagar } from '../../../cimientos/piezas/renderer/botones/apagar.ts';
import { pintarOpciones } from '../../../cimientos/piezas/renderer/campos/opciones.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import {
  type PanelDePregunta,
  preguntaDe,
  preguntaEn,
} from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { decirEn } from '../../../cimientos/piezas/renderer/un_momento.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { DIAS } from '../../../cimientos/texto/comun/fecha.ts';
import { horaDeTexto, laHora } from '../../../cimientos/texto/comun/hora.ts';
import { quitarLetrero } from '../../turnos/renderer/letrero.ts';
import { enFrase, moverHora, SEMANA } from '../comun/escoger.ts';
import type { Horario, RutinaVista } from '../comun/horario.ts';

const MODOS = [
  { valor: 'mano', texto: 'A mano' },
  { valor: 'sola', texto: 'Sola, a su hora' },
] as const;
const MEDIA_HORA = 30;
/** Si sigue o se pausa, con el límite casi lleno. */
export const PREGUNTA = 'rutina';

let guardada: RutinaVista = {
  modo: 'mano',
  hora: '08:00',
  dias: [1, 2, 3, 4, 5],
  resumen: 'A mano',
  pausada: false,
};
/** Lo que se está escogiendo; si se cancela, no pasa nada. */
let escogido: Horario = guardada;

/** Mientras se prepara la auditoría, aunque ya tenga papeles, su rutina no corre. */
const sePrepara = (): boolean => visor?.avance?.preparacion?.estado === 'en_curso';

/** Quién confirma lo que llegó, y cuándo. */
export const loConfirma = (): string =>
  (!sePrepara() && visor?.confirmaEspera) || 'Lo confirma el asistente cuando lo revise.';

/** Cuándo corre sola en esta compu; si ahora no corre, lo que la espera sólo se revisa a mano. */
export const horarioDeRutina = (): Horario =>
  guardada.pausada || sePrepara() ? { ...guardada, modo: 'mano' } : guardada;

export function pintarRutina(nueva: RutinaVista | null): void {
  if (nueva) {
    guardada = nueva;
    // Lo que se corrige solo dice a qué hora.
    repintarVisor('avance');
  }
  const { resumen, pausada } = guardada;
  ponerTexto($('#rutina-resumen')!, resumen + (pausada ? ' · en pausa' : ''));
}

/** Se renovó el límite: la rutina volvió sola. */
export function acaboLaPausa(): void {
  if (guardada.pausada) pintarRutina({ ...guardada, pausada: false });
}

let pregunta: PanelDePregunta | null = null;

function escoger(cambio: Partial<Horario>): void {
  // Con otra hora u otro día ya no es lo que se preguntó.
  pregunta?.cerrarPregunta?.();
  escogido = { ...escogido, ...cambio };
  pintarPanel();
}

function pintarPanel(): void {
  const { modo, hora, dias } = escogido;
  decirEn($('#rutina-mensaje')!, '');
  const sola = modo === 'sola';
  pintarOpciones($('#rutina-modo')!, MODOS, modo, valor =>
    escoger({ modo: valor === 'sola' ? 'sola' : 'mano' }),
  );
  $<HTMLFieldSetElement>('#rutina-cuando')!.disabled = !sola;
  const [las] = laHora(horaDeTexto(hora)).split(' ');
  ponerTexto($('#rutina-a-las')!, `A ${las}`);
  ponerTexto($('#rutina-hora')!, horaDeTexto(hora));
  for (const boton of $('#rutina-dias')!.children)
    boton.ariaPressed = String(dias.includes(Number((boton as HTMLElement).dataset.dia)));
  apagar(
    $('#rutina-listo')!,
    sola && dias.length === 0 && { titulo: 'Listo', estado: 'Elige al menos un día.' },
  );
}

export function abrirPanelRutina(abrir: boolean): void {
  // Al volver a abrirlo se escoge desde lo guardado: lo que se preguntaba ya no es eso.
  pregunta?.cerrarPregunta?.();
  ponerOculto($('#rutina-panel')!, !abrir);
  $('#rutina-boton')!.ariaExpanded = String(abrir);
  if (!abrir) return;
  const { modo, hora, dias } = guardada;
  escogido = { modo, hora, dias };
  pintarPanel();
}

async function guardar(): Promise<void> {
  pintarRutina(await varemo.guardarRutina(escogido));
  // A mano no hay cuál seguir ni cuál pausar.
  if (guardada.modo === 'mano') quitarLetrero(PREGUNTA);
  abrirPanelRutina(false);
}

function listo(): void {
  const pie = $('#rutina-pie')!;
  const noSePudo = () =>
    decirEn($('#rutina-mensaje')!, 'No se pudo guardar: intenta otra vez.', { falla: true });
  if (escogido.modo === 'mano') void guardar().catch(noSePudo);
  else
    pregunta = preguntaEn(
      $('#rutina-panel')!,
      preguntaDe('rutinaSola', { resumen: enFrase(escogido) }),
      guardar,
      { reemplaza: pie },
    );
}

function botonDelDia(dia: number): HTMLButtonElement {
  const nombre = DIAS[dia]!;
  const boton = nodo('button', 'press', nombre[0]!.toUpperCase());
  boton.dataset.dia = String(dia);
  boton.ariaLabel = nombre;
  boton.title = nombre;
  boton.addEventListener('click', () => {
    const { dias } = escogido;
    escoger({ dias: dias.includes(dia) ? dias.filter(otro => otro !== dia) : [...dias, dia] });
  });
  return boton;
}

let confirmaba = false;

export const pintores: readonly Pintor[] = [
  {
    de: ['confirmaEspera'],
    pintar({ confirmaEspera }) {
      // Otra vez va a confirmar lo que llegue: se renovó el límite.
      if (confirmaEspera && !confirmaba) acaboLaPausa();
      confirmaba = Boolean(confirmaEspera);
    },
  },
  {
    // Sin nada preparado no hay qué revisar, y a la de ejemplo y a la que ya se cerró no les llega nada.
    de: ['ejercicio', 'avance', 'ejemplo', 'fechas'],
    pintar({ ejercicio, avance, ejemplo }) {
      const lista = avance?.preparacion?.estado === 'lista';
      const se = Boolean(ejercicio && !ejemplo && lista && !yaCerrada());
      ponerOculto($('#revisar-nuevo')!, !se);
      ponerOculto($('#rutina-boton')!, !se);
      if (!se) abrirPanelRutina(false);
    },
  },
];

export function iniciarPanelRutina(): void {
  $('#rutina-dias')!.append(...SEMANA.map(botonDelDia));
  const alPicar = (id: string, hacer: () => void) => $(id)!.addEventListener('click', hacer);
  alPicar('#rutina-boton', () => abrirPanelRutina($('#rutina-boton')!.ariaExpanded !== 'true'));
  alPicar('#rutina-antes', () => escoger({ hora: moverHora(escogido.hora, -MEDIA_HORA) }));
  alPicar('#rutina-despues', () => escoger({ hora: moverHora(escogido.hora, MEDIA_HORA) }));
  alPicar('#rutina-cancelar', () => abrirPanelRutina(false));
  alPicar('#rutina-listo', listo);
  void varemo.rutina().then(pintarRutina, () => {});
}
