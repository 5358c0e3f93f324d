// Acabar el proceso de verdad. Una lectura que nunca regresa (un archivo que OneDrive no baja) tiene
// ocupado un hilo que `process.exit` esperaría para siempre: la aplicación seguiría viva sin verse, y
// no dejaría abrir otra.
import { setTimeout as espera } from 'node:timers/promises';

const GRACIA = 400;
const VUELTA = 10;

const hayLecturas = () =>
  process.getActiveResourcesInfo().some(que => /^(FSReq|GetAddrInfo)/.test(que));

export async function acabar(): Promise<void> {
  for (let lleva = 0; hayLecturas() && lleva < GRACIA; lleva += VUELTA) await espera(VUELTA);
  if (!hayLecturas()) process.exit();
  process.emit('exit', Number(process.exitCode ?? 0));
  process.kill(process.pid, 'SIGKILL');
}
