// Si un proceso que abrieron los programas del plugin sigue vivo.
import type { Linux } from '../../linux/principal/tipos.ts';

export type Vive = (pid: number) => boolean;

/** En Linux dentro de Windows se pregunta allá; sin respuesta todavía, cuenta como vivo. */
export function crearVive(linux: Pick<Linux, 'activo' | 'pidsVivos'>): Vive {
  /** La lista que había al saber de cada uno: pudo nacer después, y que no esté en ésa no dice nada. */
  const deAntes = new Map<number, unknown>();
  return pid => {
    if (linux.activo()) {
      const vivos = linux.pidsVivos();
      if (!deAntes.has(pid)) deAntes.set(pid, vivos);
      return !vivos || vivos === deAntes.get(pid) || vivos.has(pid);
    }
    try {
      process.kill(pid, 0);
      return true;
    } catch (error) {
      return (error as NodeJS.ErrnoException).code === 'EPERM';
    }
  };
}
