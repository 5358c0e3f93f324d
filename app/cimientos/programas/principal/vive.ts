// Si un proceso que abrieron los programas del plugin sigue vivo.
import type { Linux } from '../../linux/principal/tipos.ts';

export type Vive = (pid: number) => boolean;

/** En Linux dentro de Windows se pregunta allá; sin respuesta todavía, cuenta como vivo. */
export const crearVive =
  (linux: Pick<Linux, 'activo' | 'pidsVivos'>): Vive =>
  pid => {
    if (linux.activo()) return linux.pidsVivos()?.has(pid) ?? true;
    try {
      process.kill(pid, 0);
      return true;
    } catch (error) {
      return (error as NodeJS.ErrnoException).code === 'EPERM';
    }
  };
