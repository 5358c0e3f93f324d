// Lo que otros le pusieron a Claude Code en esta compu. Lo de la persona no entra a ninguna sesión de Varemo, salvo con qué
// se conecta (`entorno.ts`); lo de quien administra las compus del despacho entra siempre, y aquí se ve qué cambia.
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { esRegistro, textos } from '../../../../cimientos/nucleo/comun/formas.ts';
import { leerJsonYa } from '../../../../cimientos/nucleo/principal/archivos.ts';
import { carpetaConfig } from '../proceso/rastro.ts';
import type { Equipo } from '../programa/equipo.ts';

const registro = (valor: unknown) => (esRegistro(valor) ? valor : {});

/** Se dice una vez en el chat donde pasa. */
export const SIN_LEER =
  'En esta compu no puedo abrir los archivos de tus auditorías: quien administra Claude Code en tu despacho sólo me deja leer en la carpeta donde empiezo. Pídele que quite el ajuste “blockReadsOutsideWorkingDirectories”.';

function carpetaAdministrada({ sistema, linux }: Equipo): string {
  const puesta = sistema.entorno.VAREMO_CLAUDE_ADMINISTRADO;
  if (puesta) return puesta;
  if (linux.activo()) return linux.aWindows('/etc/claude-code');
  if (sistema.plataforma === 'darwin') return '/Library/Application Support/ClaudeCode';
  return sistema.plataforma === 'win32' ? 'C:\\Program Files\\ClaudeCode' : '/etc/claude-code';
}

function administrados(equipo: Equipo): Record<string, unknown>[] {
  const carpeta = carpetaAdministrada(equipo);
  const sueltos = join(carpeta, 'managed-settings.d');
  let nombres: string[] = [];
  try {
    nombres = readdirSync(sueltos).filter(nombre => nombre.endsWith('.json'));
  } catch {
    // Casi nadie los tiene.
  }
  return [join(carpeta, 'managed-settings.json'), ...nombres.map(una => join(sueltos, una))].map(
    ruta => registro(leerJsonYa(ruta)),
  );
}

/** Dejó que unos comandos corran fuera de la caja, o que escriban en más lugares. */
export const abrieronLaCaja = (equipo: Equipo): boolean =>
  administrados(equipo).some(({ sandbox, permissions }) => {
    const deLaCaja = registro(sandbox);
    const permisos = registro(permissions);
    return [
      ...textos(deLaCaja.excludedCommands),
      ...textos(registro(deLaCaja.filesystem).allowWrite),
      ...textos(permisos.additionalDirectories),
      ...textos(permisos.allow).filter(una => /^(?:Edit|Write)\(/.test(una)),
    ].length;
  });

/** Una sesión sólo lee donde empieza: de la auditoría, nada. */
export const soloLeeDondeEmpieza = (equipo: Equipo): boolean =>
  administrados(equipo).some(
    ({ permissions }) => registro(permissions).blockReadsOutsideWorkingDirectories === true,
  );

/** Los servidores de herramientas de la persona, que Claude Code abre en cualquier sesión: en las de Varemo, no. */
export function sinSusServidores(equipo: Equipo, entorno: NodeJS.ProcessEnv) {
  const carpeta = carpetaConfig(entorno, equipo);
  const ruta = entorno.CLAUDE_CONFIG_DIR ? join(carpeta, '.claude.json') : `${carpeta}.json`;
  const { mcpServers, projects } = registro(leerJsonYa(ruta));
  const juntos = [
    mcpServers,
    ...Object.values(registro(projects)).map(p => registro(p).mcpServers),
  ];
  const nombres = new Set(juntos.flatMap(unos => Object.keys(registro(unos))));
  return {
    // Con un nombre que no entienda, Claude Code tiraría todos los ajustes.
    deniedMcpServers: [...nombres]
      .filter(nombre => /^[\w-]+$/.test(nombre))
      .map(serverName => ({ serverName })),
  };
}
