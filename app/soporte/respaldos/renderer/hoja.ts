// «Respaldo»: cómo va el de esta compu y lo que se puede hacer con él.

import { ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { type Hoja, hojaDe } from '../../../cimientos/piezas/renderer/hojas/hoja.ts';
import { bloqueCuenta } from '../../../cimientos/piezas/renderer/hojas/partes.ts';
import { $, boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { verMas } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { preguntaDe, preguntaEn } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { BackupView } from '../comun/registros.ts';
import { pintarBotonRespaldo } from './boton.ts';
import {
  bloque,
  comoFuncionaElRespaldo,
  dondeEsta,
  filaDe,
  laPrueba,
  pastillaDe,
} from './partes.ts';
import { vecinosDelRespaldo } from './vecinos.ts';

const ACCIONES = {
  ahora: { pide: () => varemo.respaldarAhora(), dice: 'Respaldando…' },
  probar: { pide: () => varemo.probarRespaldo(), dice: 'Probando…' },
  elegir: { pide: () => varemo.elegirRespaldo(), dice: 'Eligiendo…' },
} as const;
type Accion = keyof typeof ACCIONES;
type Vista = Pick<BackupView, 'titulo' | 'texto' | 'tono' | 'auditorias'> & Partial<BackupView>;

interface Mensaje {
  texto: string;
  error?: boolean;
}

const LISTO = 'Listo: ya quedó el respaldo de hoy.';
const NO_SE_PUDO = 'No se pudo; intenta otra vez.';
const REVISANDO = 'Revisando el respaldo de esta compu…';
const NO_SE_SUPO = 'No se pudo revisar; ábrelo otra vez en un momento.';
const LAS_PRIMERAS = 5;
const AL_EMPEZAR = 11_000;

let hoja: Hoja;
let ultima: BackupView | null = null;
let enMarcha: Accion | null = null;
/** En qué acabó lo último que se pidió: sigue dicho hasta que se pida otra cosa o se abra otra vez. */
let acabo: Mensaje | null = null;

/** Los que están en la hoja: el que diga lo mismo sigue como la persona lo dejó, aunque se pinte otra vez. */
const pliegues = new Map<string, HTMLElement>();
function pliegue(dice: unknown, armar: () => HTMLElement): HTMLElement {
  const clave = JSON.stringify(dice);
  const suyo = pliegues.get(clave) ?? armar();
  pliegues.set(clave, suyo);
  return suyo;
}

const cuerpo = () => $('#respaldo-cuerpo')!;
const preguntando = () => cuerpo().querySelector('.pregunta-quita') !== null;

/** Los botones, con el principal hasta la derecha, y dónde se abre su pregunta. */
function acciones(vista: Vista): HTMLElement[] {
  const { pideDestino, puedeProbar, diagnostico, elegido, respaldando = false } = vista;
  const fila = nodo('div', 'bloque-botones respaldo-acciones');
  const lugar = nodo('div', 'respaldo-pregunta');
  // Con la carpeta ya elegida, lo que falta es el respaldo.
  const va = enMarcha === 'elegir' && respaldando ? 'ahora' : enMarcha;
  const hacer = (cual: Accion, clase: string, texto: string) => {
    const suyo = boton(clase, cual === va ? ACCIONES[cual].dice : texto);
    suyo.disabled = respaldando || enMarcha !== null;
    return suyo;
  };
  const alPicar = (
    suyo: HTMLButtonElement,
    cual: Accion,
    pregunta?: () => ReturnType<typeof preguntaDe>,
  ) =>
    suyo.addEventListener('click', () => {
      if (!pregunta) return void accionRespaldo(cual, suyo);
      // La pregunta se cierra sin esperar: en qué va lo dice el botón.
      const alSi = () => void accionRespaldo(cual, suyo);
      preguntaEn(lugar, pregunta(), alSi, { reemplaza: fila });
    });

  const { mandarDiagnostico } = vecinosDelRespaldo;
  if (diagnostico && mandarDiagnostico) {
    const mandar = () => mandarDiagnostico(diagnostico.falla);
    fila.append(boton('boton-texto respaldo-diagnostico', 'Mandar diagnóstico', mandar));
  }
  if (puedeProbar) {
    const suyo = hacer('probar', 'boton-texto', 'Probar el respaldo');
    alPicar(suyo, 'probar', () => preguntaDe('probarRespaldo'));
    fila.append(suyo);
  }
  if (elegido) {
    const suyo = hacer('elegir', 'boton-texto', 'Elegir otro lugar');
    alPicar(suyo, 'elegir');
    fila.append(suyo);
  }
  if (vista.sinDespacho) return [fila, lugar];
  const principal = pideDestino
    ? hacer('elegir', 'boton-acento', 'Elegir dónde…')
    : hacer('ahora', 'boton-acento', respaldando ? 'Respaldando…' : 'Respaldar ahora');
  if (vista.auditorias.length === 0) principal.disabled = true;
  if (pideDestino) alPicar(principal, 'elegir');
  else alPicar(principal, 'ahora', () => preguntaDe('respaldar', { elegido: elegido === true }));
  fila.append(principal);
  return [fila, lugar];
}

function decir({ texto, error = false }: Mensaje): HTMLElement {
  const suyo = nodo('p', `mensaje-campo${error ? ' es-error' : ''}`, texto);
  suyo.role = error ? 'alert' : 'status';
  return suyo;
}

export function pintarRespaldo(vista?: Vista | null, mensaje = acabo): void {
  // No saber cómo va no es que no haya auditorías: el renglón se queda como está.
  if (!vista) {
    cuerpo().replaceChildren(bloqueCuenta('Respaldo', nodo('p', 'nota', REVISANDO)));
    return;
  }
  pintarBotonRespaldo(vista);
  const { donde, elegido = false } = vista;
  const filas = con(nodo('div', 'respaldo-filas'), ...vista.auditorias.map(filaDe));
  const estado = bloque(
    'respaldo-estado',
    vista.titulo,
    pastillaDe(vista.chip || 'Sin auditorías', vista.tono),
    nodo('p', 'nota', vista.texto),
    ...acciones(vista),
    mensaje && decir(mensaje),
    vista.auditorias.length > 0 && filas,
    donde && pliegue(donde, () => dondeEsta(donde)),
  );
  cuerpo().replaceChildren(
    estado,
    ...(vista.simulacro ? [laPrueba(vista.simulacro)] : []),
    ...(vista.sinDespacho ? [] : [pliegue(elegido, () => comoFuncionaElRespaldo({ elegido }))]),
  );
  verMas(filas, 'respaldo', LAS_PRIMERAS);
}

export async function accionRespaldo(accion: Accion, picado: HTMLButtonElement): Promise<void> {
  if (enMarcha) return;
  enMarcha = accion;
  acabo = null;
  // Un respaldo tarda: mientras, lo de antes parecería de éste.
  cuerpo().querySelector('.respaldo-estado > .mensaje-campo')?.remove();
  for (const uno of cuerpo().querySelectorAll<HTMLButtonElement>('.respaldo-acciones button'))
    uno.disabled = true;
  picado.textContent = ACCIONES[accion].dice;
  const dicha = await ACCIONES[accion].pide().catch(() => null);
  enMarcha = null;
  const { error, ...vista } = dicha ?? { error: NO_SE_PUDO };
  if ('titulo' in vista) ultima = vista;
  if (error) acabo = { texto: error, error: true };
  else if (accion === 'ahora' && ultima?.tono === 'verde') acabo = { texto: LISTO };
  pintarRespaldo(ultima);
}

/** Lo que llega sin pedirlo no cierra una pregunta ni cambia lo que se está haciendo: cómo acabó lo dice su respuesta. */
export function llegoElRespaldo(vista: BackupView): void {
  // El de cada hora sí se pudo: que no, ya no es cierto.
  if (vista.tono === 'verde' && ultima?.tono !== 'verde') acabo = null;
  ultima = vista;
  const acaba = enMarcha !== null && !vista.respaldando;
  if (hoja.fondo.hidden || preguntando() || acaba) pintarBotonRespaldo(vista);
  else pintarRespaldo(vista);
}

export async function abrirRespaldo(): Promise<void> {
  acabo = null;
  pliegues.clear();
  pintarRespaldo(ultima);
  hoja.abrir();
  // Lo primero es cómo va, aunque la última vez se haya leído hasta abajo.
  cuerpo().scrollTop = 0;
  const vista = await varemo.respaldo().catch(() => null);
  if (vista) llegoElRespaldo(vista);
  else if (!ultima)
    cuerpo().replaceChildren(bloqueCuenta('Respaldo', nodo('p', 'nota', NO_SE_SUPO)));
}

export function iniciarRespaldo(): void {
  hoja = hojaDe('respaldo');
  const suyo = $('#respaldo-boton')!;
  suyo.addEventListener('click', abrirRespaldo);
  ponerOculto(suyo, false);
  varemo.alRespaldo(llegoElRespaldo);
  setTimeout(async () => {
    const vista = await varemo.respaldo().catch(() => null);
    if (vista) llegoElRespaldo(vista);
  }, AL_EMPEZAR);
}
