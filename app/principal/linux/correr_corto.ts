// Programas cortos de Windows, sin ventana y con tiempo límite.
import { lanzar, terminar } from '../programas/lanzar.ts';
import type { Corto } from './tipos.ts';

const LIMITE = 60_000;

/**
 * Corre un programa y contesta lo que imprimió; nunca falla. Sin entrada, para que wsl.exe no se
 * quede esperando una tecla cuando falta WSL; `entrada` es para lo que sí la lee.
 */
export function correrCorto(
  programa: string,
  args: readonly string[],
  limite = LIMITE,
  entrada?: string,
): Promise<Corto> {
  return new Promise(contestar => {
    const partes: string[] = [];
    let reloj: NodeJS.Timeout | undefined;
    const acabar = (codigo: number) => {
      clearTimeout(reloj);
      contestar({ codigo, salida: partes.join('') });
    };
    try {
      const hijo = lanzar(programa, args, {
        stdio: [entrada === undefined ? 'ignore' : 'pipe', 'pipe', 'ignore'],
      });
      hijo.stdout?.setEncoding('utf8').on('data', (parte: string) => partes.push(parte));
      hijo.on('error', () => acabar(-1)).on('close', codigo => acabar(codigo ?? -1));
      hijo.stdin?.end(entrada);
      reloj = setTimeout(() => {
        terminar(hijo, 'SIGKILL');
        // Lo que él haya abierto puede retener su salida: ya no se espera.
        hijo.stdout?.destroy();
        acabar(-1);
      }, limite);
    } catch {
      acabar(-1);
    }
  });
}
