// Reunir lo que enseña «Tu compu». Cada programa que se le pregunta tiene su límite.
import { version } from '../../../../package.json';
import type { ClaudeCodeStatus } from '../../../asistente/sesiones/comun/cuenta_lista.ts';
import { aLoMas } from '../../../cimientos/nucleo/principal/plazo.ts';
import type { Sistema } from '../../../cimientos/nucleo/principal/sistema.ts';
import { esArchivo, PYTHON_MAC } from '../../../cimientos/programas/principal/python.ts';
import {
  type ClaudeProbado,
  type LoQueHay,
  type TuCompu,
  tuCompu,
  versionDe,
} from '../comun/piezas.ts';
import type { LaRevision } from './medir.ts';
import { type Correr, sondaAntivirus } from './sondas.ts';
import { versionDePrograma, versionLibreOffice } from './versiones.ts';

interface Piezas {
  sistema: Sistema;
  correr: Correr;
  medir: () => Promise<LaRevision>;
  estadoDeClaude: () => Promise<ClaudeCodeStatus | null>;
  /** Cómo queda esa versión de Claude Code frente a las probadas. */
  probarClaude: ((version: string) => ClaudeProbado) | null;
}

const CLAUDE = 20_000;

export function crearPiezas(piezas: Piezas) {
  const { sistema, correr, medir, estadoDeClaude, probarClaude } = piezas;
  const esWindows = sistema.plataforma === 'win32';

  async function claude(): Promise<ClaudeProbado | null> {
    const estado = await aLoMas(CLAUDE, estadoDeClaude());
    if (estado?.instalado === false) return null;
    const suya = versionDe(estado?.version ?? '');
    return suya === null
      ? { version: null, estado: 'callado' }
      : (probarClaude?.(suya) ?? { version: suya });
  }

  return async (): Promise<TuCompu> => {
    const [revision, deClaude, libreoffice, poppler, tesseract] = await Promise.all([
      medir().catch(() => null),
      claude().catch(() => null),
      esWindows ? null : versionLibreOffice(sistema, correr),
      esWindows ? null : versionDePrograma(sistema, 'pdftotext', '-v'),
      esWindows ? null : versionDePrograma(sistema, 'tesseract', '--version'),
    ]);
    const { datos, python = null, linux, antivirus = null, faltas = [] } = revision ?? {};
    const hay: LoQueHay = {
      plataforma: sistema.plataforma,
      varemo: version,
      sistema: datos?.sistema ?? '',
      memoriaGB: datos?.memoriaGB ?? Math.round(sistema.memoria / 2 ** 30),
      libreGB: datos?.libreGB ?? null,
      necesitaGB: datos?.necesitaGB ?? null,
      python,
      otroPython: sistema.plataforma === 'darwin' && esArchivo(PYTHON_MAC),
      claude: deClaude,
      libreoffice,
      poppler,
      tesseract,
      linuxListo: linux?.listo ?? false,
      antivirus: antivirus ?? (esWindows ? await sondaAntivirus(sistema) : null),
      faltas,
    };
    return tuCompu(hay);
  };
}
