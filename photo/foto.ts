// La aplicación se fotografía: una foto de la página cuando ya no se mueve, y se cierra.
import { mkdir, writeFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import type { Ventana } from '../escritorio/tipos.ts';

/** Lo que la página escriba como error en su consola se ve en la terminal, una vez. */
export function decirConsola(ventana: Ventana): void {
  const dichos = new Set<string>();
  ventana.alErrorDeConsola((mensaje, donde) => {
    const renglon = `[consola] ${mensaje.replace(/\s+/g, ' ').slice(0, 300)} (${donde})`;
    if (!dichos.has(renglon)) console.log(renglon);
    dichos.add(renglon);
  });
}

const QUIETA = `Promise.all([document.fonts.ready, ...document.getAnimations()
  .filter(a => Number.isFinite(a.effect?.getComputedTiming().endTime)).map(a => a.finished)])
  .then(() => new Promise(listo => requestAnimationFrame(() => requestAnimationFrame(() => listo(null)))))`;

export async function tomarFoto(ventana: Ventana, archivo: string): Promise<void> {
  try {
    const antes = process.env.VAREMO_FOTO_ANTES;
    if (antes) await ventana.evaluar(antes);
    await ventana.evaluar(QUIETA);
    await mkdir(dirname(archivo), { recursive: true });
    await writeFile(archivo, await ventana.foto());
  } catch (error) {
    const razon = error instanceof Error ? error.message : error;
    console.log(`[foto] FALLA se cortó a media corrida, y lo que sigue no se revisó: ${razon}`);
    process.exitCode = 1;
  }
}
