// Preparar Linux desde la página: empezar, seguir lo que se quedó a medias y regresar a donde se iba.

import {
  alCambiarVista,
  mostrar,
  type Vista,
  vistaActual,
} from '../../../cimientos/marco/renderer/vistas.ts';
import { ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { revisarConexion, yaNoSePide } from '../../claude/renderer/conexion.ts';
import { entrada } from '../../entrada/renderer/estado.ts';
import { regresarALaGuia } from '../../entrada/renderer/seguir.ts';
import type { ComputerCheck, ComputerFault } from '../../faltas/comun/revision.ts';
import { pintarAvisoCompu } from '../../faltas/renderer/aviso.ts';
import { compu } from '../../faltas/renderer/estado.ts';
import { refrescarCompu } from '../../faltas/renderer/iniciar.ts';
import { detienenALinux, mostrarCompu } from '../../faltas/renderer/vista.ts';
import type { EstadoDeLinux, PreparacionDeLinux } from '../comun/puente.ts';
import { vecinosDeLinux } from './vecinos.ts';
import { armarVistaLinux, linux, type Momento, NO_CONTESTA, pintarLinux } from './vista.ts';

const NO_SE_PUDO = 'No se pudo preparar tu compu. Vuelve a intentarlo.';
const NO_REINICIO =
  'No se pudo reiniciar desde Varemo: reinicia tu compu desde el menú Inicio. Al volver a entrar, Varemo sigue solo.';
const SIN_ARRANCAR: ComputerFault = {
  clave: 'virtualizacion',
  titulo: 'Linux no pudo arrancar',
  texto:
    'Windows dice que falta la virtualización del procesador (o la “Plataforma de máquina virtual”). Sin ella, Linux no arranca.',
  haz: [],
  revisar: true,
  bloquea: false,
  aviso: false,
};

/** Preguntar no cuesta: a Linux se le habla mucho menos. */
const CADA_RATO = 5000;

let actual: EstadoDeLinux | null = null;
let leyendo: Promise<EstadoDeLinux> | null = null;

/** Quienes lo piden juntos, al abrir, esperan la misma respuesta. */
export function leerLinux(): Promise<EstadoDeLinux> {
  leyendo ??= varemo
    .linuxEstado()
    .then(leido => {
      actual = leido;
      return leido;
    })
    .finally(() => {
      leyendo = null;
    });
  return leyendo;
}

function pasarA(momento: Momento): void {
  pintarLinux(momento);
  pintarAvisoCompu();
}

async function revisarCompu(): Promise<ComputerCheck | null> {
  const revision = await varemo.revisarCompu().catch(() => null);
  if (revision) compu.ultima = revision;
  return revision;
}

/** Enseña lo que no deja preparar Linux; contesta si había algo. */
function ensenarLoQueDetiene(revision: ComputerCheck | null, antes: ComputerFault[] = []): boolean {
  const otras = detienenALinux(revision?.faltas ?? []).filter(
    ({ clave }) => !antes.some(falta => falta.clave === clave),
  );
  const faltas = [...antes, ...otras];
  // Si esta vez no se pudo revisar, cómo es la compu ya se sabía.
  const sabida = revision ?? compu.ultima;
  if (faltas.length === 0 || !sabida) return false;
  mostrarCompu({ ...sabida, faltas }, 'antes-de-linux');
  return true;
}

/** Linux ya contesta: lo que lo esperaba se pone al día donde esté la persona. */
function alHaberLinux(): Promise<void> {
  if (vistaActual === 'conexion') void revisarConexion();
  else if (vistaActual !== 'linux') yaNoSePide();
  void vecinosDeLinux.traerCopias?.();
  return refrescarCompu();
}

async function acabar(fin: PreparacionDeLinux): Promise<void> {
  if ('ok' in fin) {
    if (actual) actual = { ...actual, listo: true };
    pasarA({ en: 'lista' });
    return alHaberLinux();
  }
  if ('reiniciar' in fin) return pasarA({ en: 'reiniciar' });
  pasarA({ en: 'error', ...fin });
  // A quien ya está en otra cosa no se le cambia la pantalla.
  if (!fin.virtualizacion || vistaActual !== 'linux') return;
  const revision = await revisarCompu();
  if (vistaActual === 'linux') ensenarLoQueDetiene(revision, [SIN_ARRANCAR]);
}

let empezando = false;

/** Empieza, o se une a la preparación que ya corre. Sin `revisar`, no mira antes si la compu puede. */
async function empezarLinux({ revisar = true, avance = null as EstadoDeLinux['avance'] } = {}) {
  if (empezando) return;
  empezando = true;
  try {
    if (revisar) {
      const principal = $('#linux-principal')!;
      principal.ariaBusy = 'true';
      ponerTexto(principal, 'Revisando tu compu…');
      const revision = await revisarCompu();
      principal.ariaBusy = null;
      pintarLinux();
      if (vistaActual !== 'linux' || ensenarLoQueDetiene(revision)) return;
    }
    pasarA({ en: 'corriendo', avance });
    await acabar(await varemo.prepararLinux().catch(() => ({ error: NO_SE_PUDO })));
  } finally {
    empezando = false;
  }
}

/**
 * Recién prendida la compu, Linux puede no contestar a la primera aunque ya esté preparado. También se puede
 * trabar o apagar mientras se trabaja.
 */
export async function volverAVerLinux(): Promise<void> {
  const enLoSuyo = () =>
    linux.momento.en === 'antes' || (linux.momento.en === 'lista' && vistaActual !== 'linux');
  const sigue = () => enLoSuyo() && !empezando;
  if (!actual?.activo || !sigue()) return;
  const antes = actual.listo;
  const { listo } = await leerLinux();
  if (listo === antes || !sigue()) return;
  if (!listo) {
    linux.hayTrabajo = true;
    return pasarA({ en: 'antes' });
  }
  void alHaberLinux();
  if (vistaActual !== 'linux') return;
  // Quien ya trabajaba aquí no tiene nada que preparar: sigue a donde iba.
  if (entrada.volverAGuia || (linux.volverA && linux.volverA !== 'asistente')) volver();
  else vecinosDeLinux.entrar?.();
}

/** Al abrir: la que se quedó a medias sigue sola, sin preguntar. */
async function retomarLinux(): Promise<boolean> {
  const { activo, corriendo, pendiente, avance } = await leerLinux();
  if (!activo || !(corriendo || pendiente)) return false;
  mostrar('linux');
  if (pendiente === 'reiniciar') pasarA({ en: 'reiniciar' });
  else void empezarLinux({ revisar: false, avance });
  return true;
}

function avisoDeLinux(): string | null {
  if (!actual?.activo || actual.listo) return null;
  if (linux.momento.en === 'corriendo') return 'Preparando tu compu…';
  return linux.hayTrabajo ? NO_CONTESTA.titulo : 'Falta preparar tu compu';
}

/** Lo que ya pasó se sigue viendo; si no, lo que se va a hacer. */
function ofrecer(): void {
  if (linux.momento.en === 'lista' && !actual?.listo) pintarLinux({ en: 'antes' });
}

/** La última pantalla que no es parte de preparar la compu. */
let previa: Vista | null = null;
const DE_LA_ENTRADA: readonly (Vista | null)[] = [null, 'abriendo', 'bienvenida'];

function recordarDeDondeViene(): void {
  if (vistaActual === 'linux') {
    linux.volverA = DE_LA_ENTRADA.includes(previa) ? null : previa;
    pintarLinux();
  } else if (vistaActual !== 'compu') previa = vistaActual;
}

function volver(): void {
  if (entrada.volverAGuia) regresarALaGuia();
  else mostrar(linux.volverA ?? 'bienvenida');
}

async function reiniciar(boton: HTMLButtonElement): Promise<void> {
  boton.disabled = true;
  const va = await varemo.reiniciarCompu().catch(() => false);
  boton.disabled = false;
  if (!va) ponerTexto($('#linux-nota')!, NO_REINICIO);
}

/** Lo que la preparación de Linux hace por la revisión de la compu. */
export const paraLaCompu = {
  retomarLinux,
  avisoDeLinux,
  prepararLinux: () => empezarLinux({ revisar: false }),
  irALinux() {
    ofrecer();
    mostrar('linux');
  },
};

/** Y por la entrada. */
export const paraLaEntrada = {
  linux: leerLinux,
  pintarLinux(hayTrabajo = false) {
    linux.hayTrabajo = hayTrabajo;
    if (hayTrabajo) previa = 'asistente';
    ofrecer();
  },
};

export function iniciarLinux(): void {
  armarVistaLinux();
  alCambiarVista(recordarDeDondeViene);
  setInterval(() => void volverAVerLinux().catch(() => {}), CADA_RATO);
  varemo.alAvanceLinux(avance => {
    if (linux.momento.en === 'corriendo') pintarLinux({ en: 'corriendo', avance });
  });

  const principal = $<HTMLButtonElement>('#linux-principal')!;
  principal.addEventListener('click', () => {
    const { en } = linux.momento;
    if (en === 'reiniciar') return reiniciar(principal);
    if (en !== 'lista') return empezarLinux();
    if (entrada.volverAGuia) return regresarALaGuia();
    mostrar('conexion');
  });
  $('#linux-ya')!.addEventListener('click', () => empezarLinux({ revisar: false }));
  $('#linux-volver')!.addEventListener('click', volver);
  $('#linux-diagnostico')!.addEventListener('click', () => {
    if (linux.momento.en === 'error') vecinosDeLinux.mandarDiagnostico?.(linux.momento.error);
  });
  $('#linux-verlo')!.addEventListener('click', async () => {
    const abrio = await varemo
      .bitacoraLinux()
      .catch(() => ({ error: 'No se pudo abrir lo que pasó: intenta otra vez.' }));
    ponerTexto($('#linux-aviso')!, 'error' in abrio ? abrio.error : '');
  });
}
