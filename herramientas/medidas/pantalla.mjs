// Una pantalla para medir ventanas de verdad donde no hay ninguna.
import { spawn } from 'node:child_process';

/** Contesta el entorno con pantalla y cómo apagarla; null si en esta compu no puede haber. */
export async function pantalla() {
  if (process.platform !== 'linux' || process.env.DISPLAY) return { entorno: {}, apagar() {} };
  const hijo = spawn(
    'Xvfb',
    ['-displayfd', '3', '-screen', '0', '1440x900x24', '-nolisten', 'tcp'],
    {
      stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
    },
  );
  const numero = await new Promise(listo => {
    hijo.once('error', () => listo(null));
    hijo.stdio[3].once('data', d => listo(String(d).trim()));
  });
  return numero && { entorno: { DISPLAY: `:${numero}` }, apagar: () => hijo.kill() };
}
