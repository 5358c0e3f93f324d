// Programas cortos: se les oye hasta que acaban o se les acaba el tiempo. Nunca fallan.
import type { ChildProcess } from 'node:child_process';
import type { Corto } from '../../linux/principal/tipos.ts';
import { lanzar, terminar } from './lanzar.ts';

const LIMITE = 60_000;

/** Sin código: no arrancó, lo terminó una señal o se le acabó el tiempo (`tarde`). */
export function oir(
  abrir: () => ChildProcess,
  limite: number,
): Promise<{ codigo: number | null; salida: string; tarde: boolean }> {
  return new Promise(contestar => {
    const partes: string[] = [];
    let reloj: NodeJS.Timeout | undefined;
    const acabar = (codigo: number | null, tarde = false) => {
      clearTimeout(reloj);
      contestar({ codigo, salida: partes.join(''), tarde });
    };
    try {
      const hijo = abrir();
      hijo.stdout?.setEncoding('utf8').on('data', (parte: string) => partes.push(parte));
      hijo.on('error', () => acabar(null)).on('close', codigo => acabar(codigo));
      reloj = setTimeout(() => {
        terminar(hijo, 'SIGKILL');
        // Lo que él haya abierto puede retener su salida: ya no se espera.
        hijo.stdout?.destroy();
        acabar(null, true);
      }, limite);
    } catch {
      acabar(null);
    }
  });
}

/** Sin entrada, para que wsl.exe no espere una tecla cuando falta WSL; `entrada` es para lo que sí lee. */
export async function correrCorto(
  programa: string,
  args: readonly string[],
  limite = LIMITE,
  entrada?: string,
): Promise<Corto> {
  const { codigo, salida, tarde } = await oir(() => {
    const hijo = lanzar(programa, args, {
      stdio: [entrada === undefined ? 'ignore' : 'pipe', 'pipe', 'ignore'],
    });
    hijo.stdin?.end(entrada);
    return hijo;
  }, limite);
  return { codigo: codigo ?? -1, salida, ...(tarde && { tarde }) };
}
