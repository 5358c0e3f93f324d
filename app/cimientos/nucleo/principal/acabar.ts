// Acabar el proceso de verdad. Una lectura que nunca regresa (un archivo que OneDrive no baja) tiene
// ocupado un hilo que `process.exit` esperaría para siempre: la aplicación seguiría viva sin verse, y
// no dejaría abrir otra. Desde adentro ya no corre nada, y Node no dice de todas las lecturas: la termina otro.
import { lanzar } from '../../programas/principal/lanzar.ts';

const GRACIA = 1000;

export function acabar(): never {
  // El último en despedirse: lo que los demás hacen al acabar ya quedó.
  process.once('exit', () => {
    const { pid, execPath } = process;
    const terminar = `setTimeout(() => process.ppid === ${pid} && process.kill(${pid}, 'SIGKILL'), ${GRACIA})`;
    lanzar(execPath, ['-e', terminar], { suelto: true, stdio: 'ignore' });
  });
  process.exit();
}
