// Lo que se junta de esta compu para un diagnóstico. Nada de esto falla: lo que no contesta a tiempo lo
// dice, o no está.
import { readFile } from 'node:fs/promises';
import { freemem, hostname, userInfo } from 'node:os';
import { basename, join } from 'node:path';
import { version } from '../../../../package.json';
import type { ClaudeCodeStatus } from '../../../asistente/sesiones/comun/cuenta_lista.ts';
import { leerAlDia } from '../../../asistente/sesiones/principal/vedado/al_dia.ts';
import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import type { FirmAuditRow } from '../../../cimientos/nucleo/comun/alta.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { leerJsonYa } from '../../../cimientos/nucleo/principal/archivos.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { resumen } from '../../../cimientos/nucleo/principal/cierres.ts';
import { leerCierresDe } from '../../../cimientos/nucleo/principal/marca.ts';
import { aLoMas } from '../../../cimientos/nucleo/principal/plazo.ts';
import { correrCorto } from '../../../cimientos/programas/principal/corto.ts';
import { conComas } from '../../../cimientos/texto/comun/cifras.ts';
import type { ComputerCheck, PythonProbe } from '../../../compu/faltas/comun/revision.ts';
import type { WindowsProbe } from '../../../compu/faltas/comun/windows.ts';
import { versionDelSistema } from '../../../compu/faltas/principal/medir.ts';
import { type Correr, sondaPython, sondaWindows } from '../../../compu/faltas/principal/sondas.ts';
import {
  versionDePrograma,
  versionLibreOffice,
} from '../../../compu/faltas/principal/versiones.ts';
import { nombresDe } from '../comun/nombres.ts';
import type { DeUnaAuditoria, DiagnosticInput } from '../comun/registros.ts';

export interface PiezasDeDatos
  extends Pick<Base, 'bitacora' | 'estado' | 'interprete' | 'linux' | 'registro' | 'sistema'> {
  /**
   * The check may bring its own Windows probe in `sonda`; when that is null on Windows,
   * datosDiagnostico runs the probe itself.
   */
  revisarEstaCompu: () => Promise<ComputerCheck & { sonda: WindowsProbe | null }>;
  preparandoLinux: () => boolean;
  estadoDeClaude: () => Promise<ClaudeCodeStatus | null>;
  /** Las auditorías que llevan las demás compus del despacho. */
  delDespacho: () => Promise<readonly Pick<FirmAuditRow, 'nombre' | 'identidad'>[]>;
  /**
   * Runs a short command, and falls back to correrCorto when it is left out. A substitute given
   * here does not reach versionDePrograma or sondaWindows, which are called without it.
   */
  correr?: Correr;
}

type DeLaCompu = Pick<DiagnosticInput, 'datos' | 'preparar' | 'app' | 'cuenta' | 'nombres'>;

const SEGUNDO = 1000;
const GB = 2 ** 30;
/**
 * An already settled promise, so siLlega still receives one when there is no window to ask.
 */
const NO_HAY = Promise.resolve(null);
/**
 * Rounds to whole units of 2 ** 30 bytes: 17,000,000,000 bytes is 15.83 and reads "16 GB".
 */
const enGb = (bytes: number) => `${Math.round(bytes / GB)} GB`;

/** Lo que llegue a tiempo; null también si falló. */
const siLlega = <T>(segundos: number, llega: Promise<T>) =>
  aLoMas(segundos * SEGUNDO, llega).catch(() => null);

/**
 * Node's userInfo throws when the system has no name for the current user; an empty name lets the
 * rest of the report go on.
 */
function nombreDeLaCuenta(): string {
  try {
    return userInfo().username;
  } catch {
    return '';
  }
}

/**
 * Keeps three cases apart: no probe result, a probe that answered with an error (cut to 120
 * characters), and a working interpreter with its version and certificates.
 */
function python(sonda: PythonProbe | null): string {
  if (!sonda) return 'no se encontró';
  if ('error' in sonda) return `no responde (${sonda.error.slice(0, 120)})`;
  const cual = sonda.adentro ? 'el de Varemo' : 'el de la compu';
  return `${sonda.version}, ${cual}; certificados: ${sonda.certificados ?? 'no los reconoce'}`;
}

const deClaude = (suyo: ClaudeCodeStatus): string =>
  suyo.instalado ? suyo.version.replace(/ \(Claude Code\)$/, '') : 'no instalado';

/**
 * Names at most five missing files per fault, each by what follows its last slash: "a/b/c.ttf"
 * shows as "c.ttf". With no faults the join gives an empty string, and the fallback text takes its
 * place.
 */
const faltas = ({ faltas }: ComputerCheck): string =>
  faltas
    .map(({ titulo, faltan = [] }) => {
      const cuales = faltan.slice(0, 5).map(ruta => ruta.split('/').at(-1));
      return cuales.length > 0 ? `${titulo} (${cuales.join(', ')})` : titulo;
    })
    .join('; ') || 'sin faltas';

export function crearDatos(piezas: PiezasDeDatos) {
  const { bitacora, estado, interprete, linux, registro, sistema, correr = correrCorto } = piezas;
  const { plataforma, datos } = sistema;
  const esWindows = plataforma === 'win32';
  const esMac = plataforma === 'darwin';

  /** El navegador que hace de ventana. */
  async function navegador(): Promise<string | null> {
    // No window, a late answer and a failed one all end as null here. String(null) matches neither
    // pattern below, so the browser is simply left out.
    const dicho = await siLlega(2, estado.ventana?.evaluar('navigator.userAgent') ?? NO_HAY);
    const de = (marca: string) => new RegExp(`${marca}/(\\d+)`).exec(String(dicho))?.[1];
    // Edge has to be tried first, because its user agent also carries a Chrome mark: one with both
    // "Chrome/120" and "Edg/120" must read "Edge 120".
    const [edge, chrome] = [de('Edg'), de('Chrome')];
    return edge ? `Edge ${edge}` : chrome ? `Chrome ${chrome}` : null;
  }

  async function sistemaDeLaCompu(): Promise<string> {
    const nombre = esMac ? 'macOS' : esWindows ? 'Windows' : plataforma;
    const [suya, ventana] = await Promise.all([
      siLlega(5, versionDelSistema(plataforma, correr)),
      navegador(),
    ]);
    // Pieces that did not arrive are dropped instead of leaving gaps. Without a system version or
    // a browser, a 16 GB Windows computer reads "Windows (x64) · 16 GB".
    const suyo = [nombre, suya, `(${process.arch})`].filter(Boolean).join(' ');
    return [suyo, ventana, enGb(sistema.memoria)].filter(Boolean).join(' · ');
  }

  // A folder that cannot be listed gives no fichas, while a ficha that cannot be read keeps its
  // name with an empty text, so one bad file does not lose the others.
  async function fichasDe(trabajo: string): Promise<DeUnaAuditoria['fichas']> {
    const lista = await puerta.listar(trabajo).catch(() => []);
    const fichas = lista.filter(({ nombre }) => /^EMPRESA_.*\.md$/i.test(nombre));
    return Promise.all(
      fichas.map(async ({ nombre }) => ({
        nombre,
        texto: (await puerta.leer(join(trabajo, nombre)).catch(() => null)) ?? '',
      })),
    );
  }

  /** Los que se han sabido: que la nube no conteste no los hace menos clientes. */
  const sabidos = new Set<string>();

  /** Aquí también se ven y se habla de ellas. */
  async function clientesDeOtrasCompus(): Promise<string[]> {
    // A late or failed answer adds nothing and the names from earlier calls are still returned.
    // The set lives as long as this crearDatos call and only grows, so repeated names cost
    // nothing.
    for (const { nombre, identidad } of (await siLlega(5, piezas.delDespacho())) ?? [])
      sabidos.add(nombre).add(identidad);
    return [...sabidos];
  }

  /** Las carpetas de todas las que ha tenido esta compu: quitarla de la lista no la hace menos de un cliente. */
  function auditorias(): string[] {
    // While Linux is active, these paths go through linux.deLinux before being joined with the
    // recent ones. The Set then removes only paths that are written identically.
    const sabidas = leerAlDia(datos).auditorias.map(({ trabajo }) => trabajo);
    const suyas = linux.activo() ? linux.deLinux(sabidas) : sabidas;
    return [...new Set([...registro.leerRegistro().recientes, ...suyas])];
  }

  async function nombresDeLaCompu(): Promise<string[]> {
    // Started before the folders are read and awaited after them, so its wait of up to five
    // seconds overlaps with that work.
    const deOtras = clientesDeOtrasCompus();
    const todas = await Promise.all(
      auditorias().map(async trabajo => {
        const [alta, fichas] = await Promise.all([registro.leerAlta(trabajo), fichasDe(trabajo)]);
        // De una que no contesta se sabe al menos cómo se llama su carpeta, que es como su empresa.
        return { alta: alta ?? { empresa: basename(trabajo) }, fichas };
      }),
    );
    // Of these only the name is known, so they take the same shape as the local ones with no
    // fichas, and nombresDe gets a single list.
    const lejos = (await deOtras).map(empresa => ({ alta: { empresa }, fichas: [] }));
    return nombresDe([...todas, ...lejos]);
  }

  // The text opens with "; " because datosDiagnostico appends it directly to the list of faults. A
  // program without a version reads "no está".
  async function programasDeLaMac(): Promise<string> {
    const [libreoffice, pdf, imagenes] = await Promise.all([
      versionLibreOffice(sistema, correr),
      versionDePrograma(sistema, 'pdftotext', '-v'),
      versionDePrograma(sistema, 'tesseract', '--version'),
    ]);
    const dicha = (suya: string | null) => suya ?? 'no está';
    return `; LibreOffice ${dicha(libreoffice)}, lector de PDF ${dicha(pdf)}, lector de imágenes ${dicha(imagenes)}`;
  }

  async function wsl(): Promise<string> {
    // The same 15 seconds are given to the command and to the wait for it, so this returns even if
    // the command does not stop on time.
    const dicho = await siLlega(15, correr(linux.exe(), ['--version'], 15 * SEGUNDO));
    // UTF-16 output read byte by byte leaves a NUL after each plain letter; removing them turns
    // "W\0S\0L\0" back into "WSL". It must come before the trim and the empty-line filter, which
    // would not drop a line made of NULs.
    const renglones = (dicho?.salida ?? '')
      .replaceAll('\0', '')
      .split('\n')
      .map(uno => uno.trim())
      .filter(Boolean);
    return dicho?.codigo === 0 && renglones.length > 0
      ? renglones.slice(0, 3).join(' · ')
      : 'sin instalar (o no contesta)';
  }

  // Conditions that do not hold leave false in the list and are filtered out. `marca` comes from a
  // file on disk, so esRegistro checks its shape before `estado` is read.
  function deLinux(listo: boolean): string {
    const marca = leerJsonYa(join(datos, 'preparar_linux.json'));
    return [
      `${linux.DISTRO}: ${listo ? 'lista' : 'no lista'}`,
      piezas.preparandoLinux() && 'preparándose',
      esRegistro(marca) && `quedó en ${marca.estado}`,
    ]
      .filter(Boolean)
      .join('; ');
  }

  // Asking for the account can throw even with Linux active; an empty name then stands for "not
  // known".
  function cuentaDeLinux(): string {
    try {
      return linux.activo() ? linux.cuenta().usuario : '';
    } catch {
      return '';
    }
  }

  async function datosDiagnostico(): Promise<DeLaCompu> {
    const conLinux = linux.activo();
    // All of these run at once, so the wait is about that of the slowest, not the sum. The null
    // and '' entries keep each result in its position on platforms where the question does not
    // apply.
    const [revision, claude, suSistema, programas, suWsl, preparar, nombres] = await Promise.all([
      siLlega(30, piezas.revisarEstaCompu()),
      siLlega(20, piezas.estadoDeClaude()),
      sistemaDeLaCompu(),
      esMac ? siLlega(10, programasDeLaMac()) : null,
      conLinux ? wsl() : null,
      esWindows ? readFile(join(datos, 'preparar_linux.txt'), 'utf8').catch(() => '') : '',
      nombresDeLaCompu(),
    ]);
    // This waits for the check because it is needed only when the check brought no probe, which
    // includes a check that failed or passed its 30 seconds.
    const sonda = revision?.sonda ?? (esWindows ? await siLlega(20, sondaWindows(sistema)) : null);
    const { libreGB = null, necesitaGB } = revision?.datos ?? {};
    const { virtualizacion } = revision ?? {};
    // Multiplying and dividing by ten keeps one decimal: 3.27 GB free becomes 3.3. An installed
    // memory of 0 means unknown, and its parenthesis is then omitted.
    const [instalada, libres] = [sonda?.memoria ?? 0, Math.round((freemem() / GB) * 10) / 10];
    // Undefined means the check did not say, so Python is probed here. Null is already an answer,
    // reported as not found, and must not trigger a second probe. With Linux active no probe runs,
    // since the report carries `linux` and `wsl` in place of `python`.
    const suPython =
      conLinux || revision?.python !== undefined
        ? revision?.python
        : await siLlega(20, sondaPython(interprete, correr));

    return {
      datos: {
        varemo: version,
        sistema: suSistema,
        cierres: resumen(leerCierresDe(datos)),
        memoria: `${enGb(sistema.memoria)}; libres ${conComas(libres)} GB${instalada > 0 ? ` (instalada: ${enGb(instalada)})` : ''}`,
        espacio: libreGB === null ? null : `${conComas(libreGB)} GB (pide ${necesitaGB})`,
        compu: revision ? faltas(revision) + (programas ?? '') : 'no se pudo revisar',
        virtualizacion:
          virtualizacion &&
          `${{ si: 'sí', no: 'no', 'no-se': 'no se sabe' }[virtualizacion.estado]}: ${virtualizacion.razon}`,
        procesador: sonda?.procesador,
        modelo: [sonda?.marca, sonda?.modelo].filter(Boolean).join(' '),
        ...(conLinux
          ? { linux: deLinux(revision?.linux.listo ?? linux.listo()), wsl: suWsl }
          : { python: python(suPython ?? null) }),
        claude: claude ? deClaude(claude) : 'no contestó',
      },
      preparar,
      app: bitacora.lista(),
      cuenta: { usuario: nombreDeLaCuenta(), linux: cuentaDeLinux(), compu: hostname() },
      nombres,
    };
  }

  return {
    auditorias,
    clientesDeOtrasCompus,
    datosDiagnostico,
    nombresDeLaCompu,
    sistemaDeLaCompu,
  };
}
