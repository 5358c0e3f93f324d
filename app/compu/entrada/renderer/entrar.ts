// Por dónde se entra cada vez que se abre la aplicación. Se pregunta todo junto y con un tope: si algo
// falla o tarda de más, se ve la bienvenida, que toma el camino de siempre.

import { retomarPreparacion } from '../../../auditorias/copias/renderer/preparar.ts';
import { mostrar, vistaActual } from '../../../cimientos/marco/renderer/vistas.ts';
import { ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import { dentroDeLinux } from '../../../cimientos/piezas/renderer/pagina.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { revisarConexion } from '../../claude/renderer/conexion.ts';
import { revisionAlAbrir } from '../../faltas/renderer/iniciar.ts';
import { guia, leerGuia, marcarGuia } from '../../guia/renderer/estado.ts';
import {
  type Destino,
  destino,
  guiaAbierta,
  siguioSinCuenta,
  TOPE,
  TOPE_WINDOWS,
} from '../comun/destino.ts';
import type { DatosDeEntrada } from '../comun/puente.ts';
import { entrada } from './estado.ts';
import {
  continuarEntrada,
  enTiempo,
  hayAuditorias,
  leQuitaronElAcceso,
  regresarALaGuia,
  seguir,
  veLasCopias,
} from './seguir.ts';
import { type EstadoDeLinux, vecinosDeLaEntrada as vecinos } from './vecinos.ts';

const ABRIENDO = 'Abriendo Varemo…';
const LINUX_ARRANCA = 'Abriendo Varemo… Linux tarda unos segundos en arrancar.';
const LINUX_TARDA = 5000;
const NUBE = 2500;

const LO_MAS = dentroDeLinux() ? TOPE_WINDOWS : TOPE;
/** Lo que abre otros programas puede no contestar: sin eso también se sabe por dónde entrar. */
const siAlcanza = <T>(llega: Promise<T>) => enTiempo<T | null>(LO_MAS - NUBE, llega, () => null);

/** Varemo se acaba de reiniciar para actualizarse: quien ya trabajaba aquí sigue donde iba. */
let reinicio: Promise<boolean> | null = null;
function seReinicio(): Promise<boolean> {
  reinicio ??= varemo.reanudar().then(
    donde => {
      entrada.iba = donde?.vista ?? null;
      return donde !== null;
    },
    () => false,
  );
  return reinicio;
}

/** La que decide ahora: una que llega tarde ya no mueve la pantalla. */
let turno = 0;

const faltaLinux = (linux: EstadoDeLinux | null | undefined) =>
  !!linux && linux.activo && !linux.listo;

const leerLinux = async () => (await vecinos.linux?.().catch(() => null)) ?? null;

function mostrarLinux(linux: EstadoDeLinux | null, hayTrabajo = false): void {
  if (!linux?.corriendo && !linux?.pendiente) vecinos.pintarLinux?.(hayTrabajo);
  mostrar('linux');
}

export function mostrarGuia(): void {
  guia.modo = 'inicio';
  mostrar('guia');
}

function mostrarConexion(volverAGuia = false): void {
  entrada.volverAGuia = volverAGuia;
  mostrar('conexion');
}

async function ir(a: Destino, linux: EstadoDeLinux | null, hayTrabajo: boolean): Promise<void> {
  switch (a.a) {
    case 'bienvenida':
      return mostrar('bienvenida');
    case 'guia':
      // La auditoría que se quedó a media copia sigue donde iba; los pasos esperan a que acabe.
      if (!(await retomarPreparacion())) mostrarGuia();
      return;
    case 'linux':
      return mostrarLinux(linux, hayTrabajo);
    case 'conexion':
      return mostrarConexion(a.volverAGuia);
    case 'sin-cuenta':
      // Los pasos esperan en el aviso de arriba.
      if (guiaAbierta(guia.actual) && !guia.actual?.aviso) void marcarGuia({ despues: true });
      return seguir();
    case 'dejada':
      if (!(await retomarPreparacion())) mostrar('asistente');
      return;
    case 'panel':
      return continuarEntrada();
  }
}

export async function entrar(): Promise<void> {
  const este = ++turno;
  mostrar('abriendo');
  const vigente = () => turno === este && vistaActual === 'abriendo';
  let sabe: DatosDeEntrada | null = null;
  /** Sin saber por dónde: cada quien sigue en lo suyo. En Windows, «Empezar» revisa Linux. */
  const sinDecidir = () => {
    if (!vigente()) return;
    turno++;
    if (!sabe?.yaVio || dentroDeLinux()) return mostrar('bienvenida');
    if (sabe.enPasos) mostrarGuia();
    else mostrar('asistente');
  };
  // Quién es sólo se lee de esta compu: si ni eso llega pronto es que está ocupada, no que sea nueva.
  let tope = setTimeout(sinDecidir, TOPE_WINDOWS);
  const tarda = setTimeout(() => {
    if (vigente() && dentroDeLinux()) ponerTexto($('#abriendo-texto')!, LINUX_ARRANCA);
  }, LINUX_TARDA);
  try {
    const [dicho, sigue] = await Promise.all([varemo.entrada(), seReinicio()]);
    sabe = { ...dicho, yaVio: dicho.yaVio || sigue };
    const { yaVio, sinCuenta, veCopias } = sabe;
    entrada.sinCuenta = sinCuenta;
    if (!vigente()) return;
    clearTimeout(tope);
    tope = setTimeout(sinDecidir, LO_MAS);
    // La bienvenida no espera nada: lo que falte se revisa mientras se lee.
    if (!yaVio) return mostrar('bienvenida');
    const conLinux = Promise.all([leerLinux(), hayAuditorias().catch(() => false)]);
    /** Quien ya trabajaba aquí y espera a Linux no espera además a lo que corre en él. */
    const siHayLinux = async <T>(llega: Promise<T>) => {
      const aTiempo = siAlcanza(llega);
      const [linux, hay] = await conLinux;
      return hay && faltaLinux(linux) ? null : aTiempo;
    };
    // Nada de lo demás depende de otro: juntos tardan lo que el más lento.
    const [[linux, hay], suGuia, e, privacidad, sinAcceso] = await Promise.all([
      conLinux,
      leerGuia(),
      siHayLinux(revisarConexion()),
      varemo.privacidad().catch(() => ({})),
      leQuitaronElAcceso(NUBE),
      siHayLinux(revisionAlAbrir()),
    ]);
    if (!vigente()) return;
    clearTimeout(tope);
    const a = destino({
      yaVio,
      guia: suGuia,
      linuxFalta: faltaLinux(linux),
      e,
      privacidad,
      sinCuenta,
      veCopias,
      sinAcceso,
      hayAuditorias: hay,
    });
    // Que Claude Code no alcance a contestar no es no tener cuenta: en el panel se sigue preguntando.
    await ir(!e && a.a === 'conexion' ? { a: 'dejada' } : a, linux, hay);
  } catch {
    sinDecidir();
  } finally {
    clearTimeout(tope);
    clearTimeout(tarda);
    ponerTexto($('#abriendo-texto')!, ABRIENDO);
  }
}

const REVISANDO = 300;

async function empezar(): Promise<void> {
  turno++;
  void varemo.marcarEntrada({ bienvenida: true }).catch(() => {});
  const boton = $<HTMLButtonElement>('#empezar')!;
  const rotulo = boton.textContent!;
  const ocupar = (si: boolean) => {
    boton.disabled = si;
    boton.ariaBusy = String(si);
    ponerTexto(boton, si ? 'Revisando tu compu…' : rotulo);
  };
  const tarda = setTimeout(ocupar, REVISANDO, true);
  const [suGuia, linux, hay] = await Promise.all([
    leerGuia(),
    leerLinux(),
    hayAuditorias().catch(() => false),
    siAlcanza(revisionAlAbrir()),
  ]);
  clearTimeout(tarda);
  ocupar(false);
  // La revisión halló algo y ya lo enseña.
  if (vistaActual !== 'bienvenida') return;
  if (guiaAbierta(suGuia)) mostrarGuia();
  else if (faltaLinux(linux)) mostrarLinux(linux, hay);
  else mostrarConexion();
}

function recordarSinCuenta(si: boolean): void {
  entrada.sinCuenta = si;
  void varemo.marcarEntrada({ sinCuenta: si }).catch(() => {});
}

/** Lo que la entrada hace por «Conecta tu cuenta». */
export const paraLaConexion = {
  continuar: continuarEntrada,
  seguirSinCuenta: seguir,
  recordarSinCuenta,
  recordoSinCuenta: () => entrada.sinCuenta,
  hayQueVer: async () => (await hayAuditorias()) || (await veLasCopias()),
  siguioSinCuenta: () => siguioSinCuenta({ sinCuenta: entrada.sinCuenta, guia: guia.actual }),
  desdeGuia: () => entrada.volverAGuia,
  regresarAGuia: regresarALaGuia,
  async prepararLinux() {
    mostrarLinux(await leerLinux());
  },
};

export function iniciarEntrada(): void {
  $('#empezar')!.addEventListener('click', empezar);
  void entrar();
}
