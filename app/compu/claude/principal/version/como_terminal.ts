// El último intento de poner al día Claude Code se corre como lo correría la persona en su terminal: una
// aplicación abierta desde el Dock no hereda los proxies ni los certificados que su intérprete le pone.
import { posix } from 'node:path';
import type { ReglasDeCuenta } from '../../../../asistente/sesiones/principal/programa/terminal.ts';
import { partes } from '../../../../cimientos/texto/comun/numeros.ts';
import { orden } from '../../comun/version/tarjeta.ts';

const SHELLS = new Set(['zsh', 'bash', 'sh', 'ksh', 'fish']);

/** Lo que la aplicación se pone, o le pone a Claude Code: en una terminal nueva no estaría. */
const DE_LA_APLICACION =
  /^(?:VAREMO_.*|CLAUDECODE|CLAUDE_CONFIG_DIR|CLAUDE_CODE_(?:ENTRYPOINT|TMPDIR|AUTOCOMPACT_PCT_OVERRIDE|RETRY_WATCHDOG.*)|ENABLE_CLAUDEAI_MCP_SERVERS|DISABLE_AUTOUPDATER|PYTHONUTF8)$/;

export const comoEnSuTerminal: ReglasDeCuenta = {
  argumentosDeLaCuenta(que, { version, windows, distro }) {
    if (que === 'volver' && !partes(version)) return null;
    const paso = orden(que, { windows: false, distro, instalacion: 'nativa', version: version! });
    if (!paso) return null;
    return windows ? ['-d', distro, '--exec', '/bin/bash', '-lc', paso] : ['-l', '-i', '-c', paso];
  },

  shellDeLaCuenta: candidatos =>
    candidatos.find(ruta => posix.isAbsolute(ruta) && SHELLS.has(posix.basename(ruta))) ??
    '/bin/zsh',

  entornoDeLaCuenta: entorno => ({
    ...Object.fromEntries(
      Object.entries(entorno).filter(([nombre, valor]) => valor && !DE_LA_APLICACION.test(nombre)),
    ),
    TERM: 'dumb',
  }),
};
