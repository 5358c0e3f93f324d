// Preparar Linux en una compu con Windows, una vez. Se puede cortar en cualquier momento: una marca en la
// carpeta de datos dice que quedó a medias, y al volver a abrir se sigue.
import { access, readFile, rm } from 'node:fs/promises';
import { uptime } from 'node:os';
import { join } from 'node:path';
import type { Escritorio } from '../../../../escritorio/tipos.ts';
import type { Linux } from '../../../cimientos/linux/principal/tipos.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { escribirEntero } from '../../../cimientos/nucleo/principal/archivos.ts';
import { avisar, type Estado } from '../../../cimientos/nucleo/principal/estado.ts';
import { paciencia } from '../../../cimientos/nucleo/principal/plazo.ts';
import type { Sistema } from '../../../cimientos/nucleo/principal/sistema.ts';
import { alFrente } from '../../../cimientos/nucleo/principal/ventana.ts';
import { lanzar } from '../../../cimientos/programas/principal/lanzar.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import {
  type AvanceLinux,
  type EstadoDeLinux,
  type PreparacionDeLinux,
  type linux as puente,
  linux as tabla,
} from '../comun/puente.ts';
import { correrPreparacion } from './correr.ts';
import { alAbrir, type Marca } from './renglones.ts';

interface Piezas {
  sistema: Sistema;
  linux: Pick<
    Linux,
    'activo' | 'DISTRO' | 'revisar' | 'comprobar' | 'olvidar' | 'mantenerDespierto'
  >;
  escritorio: Pick<Escritorio, 'abrirConSuPrograma'>;
  estado: Estado;
  notificar: (aviso: { titulo: string; texto: string }) => unknown;
  /** Cuándo prendió la compu, en milisegundos. */
  arranque?: () => number;
}

const SIN_LINUX: EstadoDeLinux = {
  activo: false,
  listo: true,
  pendiente: null,
  corriendo: false,
  avance: null,
};

/** Lo más que la página espera a saber si está listo: mientras, pregunta otra vez. */
const LINUX = 5000;

const FALTA_REINICIAR =
  'Windows necesita reiniciarse una vez: al volver a entrar, Varemo se abre solo y termina.';

function avisoDelFin(fin: PreparacionDeLinux): { titulo: string; texto: string } {
  if ('ok' in fin)
    return {
      titulo: 'Tu compu está lista',
      texto:
        'Linux y sus programas quedaron listos: abre Varemo para conectar tu cuenta de Claude.',
    };
  if ('reiniciar' in fin)
    return {
      titulo: 'Falta reiniciar una vez',
      texto: 'Al volver a entrar, Varemo se abre solo y termina de preparar tu compu.',
    };
  return {
    titulo: 'No se pudo preparar tu compu',
    texto: fin.error || 'Abre Varemo para ver qué pasó.',
  };
}

export function crearPreparacion(piezas: Piezas) {
  const { sistema, linux, escritorio, estado, notificar } = piezas;
  const arranque = piezas.arranque ?? (() => Date.now() - uptime() * 1000);
  const archivo = join(sistema.datos, 'preparar_linux.json');
  const bitacora = join(sistema.datos, 'preparar_linux.txt');

  const aTiempo = paciencia(LINUX);
  let preparando: Promise<PreparacionDeLinux> | null = null;
  let ultimo: AvanceLinux | null = null;

  // Sin marca, lo único que se pierde es que siga solo al volver a abrir.
  const marcar = (que: Marca['estado']) =>
    escribirEntero(archivo, JSON.stringify({ estado: que, desde: new Date().toISOString() })).catch(
      () => {},
    );
  const desmarcar = () => rm(archivo, { force: true }).catch(() => {});

  async function marca(): Promise<Marca | null> {
    try {
      const leida: unknown = JSON.parse(await readFile(archivo, 'utf8'));
      if (!esRegistro(leida) || !/^(?:preparando|reiniciar)$/.test(String(leida.estado)))
        return null;
      return { estado: leida.estado as Marca['estado'], desde: String(leida.desde) };
    } catch {
      return null;
    }
  }

  /** A quien mira la aplicación se lo dice su pantalla. */
  async function avisarFin(fin: PreparacionDeLinux): Promise<void> {
    const { ventana } = estado;
    if (!ventana || ventana.destruida || (await alFrente(estado))) return;
    ventana.llamar();
    await notificar(avisoDelFin(fin));
  }

  async function hacer(): Promise<PreparacionDeLinux> {
    await marcar('preparando');
    const fin = await correrPreparacion({
      sistema,
      bitacora,
      distro: linux.DISTRO,
      alAvanzar(avance) {
        ultimo = avance;
        avisar(estado, tabla.alAvanceLinux, avance);
      },
    });
    await ('reiniciar' in fin ? marcar('reiniciar') : desmarcar());
    return fin;
  }

  async function preparar(): Promise<PreparacionDeLinux> {
    const fin = await hacer().finally(() => {
      preparando = null;
      ultimo = null;
      // Mientras se preparaba contestó con otra cuenta, y al final se apagó.
      linux.olvidar();
      void linux.revisar();
    });
    if ('ok' in fin) linux.mantenerDespierto();
    void avisarFin(fin).catch(() => {});
    return fin;
  }

  async function prepararLinux(): Promise<PreparacionDeLinux> {
    if (!linux.activo()) return { ok: true };
    // Prepararlo lo apaga: al que sólo está lento le cortaría los papeles.
    if (!preparando && (await linux.comprobar())) return { ok: true };
    preparando ??= preparar();
    return preparando;
  }

  const respuestas: Respuestas<typeof puente> = {
    prepararLinux,
    async linuxEstado() {
      if (!linux.activo()) return SIN_LINUX;
      const listo = !preparando && (await aTiempo(linux.revisar())) === true;
      const deAntes = await marca();
      const pendiente = alAbrir(deAntes, { listo, arranque: arranque() });
      // Pudo empezar mientras Linux contestaba; entonces la marca es suya.
      if (preparando)
        return { activo: true, listo: false, pendiente: null, corriendo: true, avance: ultimo };
      if (listo && deAntes) await desmarcar();
      return { activo: true, listo, pendiente, corriendo: false, avance: null };
    },
    reiniciarCompu() {
      if (sistema.plataforma !== 'win32') return false;
      const windows = sistema.entorno.SystemRoot || 'C:\\Windows';
      return new Promise(contestar => {
        const apagar = join(windows, 'System32', 'shutdown.exe');
        lanzar(apagar, ['/r', '/t', '0'], { stdio: 'ignore', suelto: true })
          .on('spawn', () => contestar(true))
          .on('error', () => contestar(false));
      });
    },
    async bitacoraLinux() {
      try {
        await access(bitacora);
      } catch {
        return { error: 'Todavía no hay nada escrito.' };
      }
      return (await escritorio.abrirConSuPrograma(bitacora))
        ? { ok: true }
        : { error: 'No se pudo abrir lo que pasó: intenta otra vez.' };
    },
  };

  return {
    preparandoLinux: () => preparando !== null,
    /** Quien pide instalar Claude Code antes de que haya Linux: la preparación pone los dos. */
    async enVezDeInstalar(): Promise<{ ok: true } | { error: string }> {
      const fin = await prepararLinux();
      return 'reiniciar' in fin ? { error: FALTA_REINICIAR } : fin;
    },
    respuestas,
  };
}
