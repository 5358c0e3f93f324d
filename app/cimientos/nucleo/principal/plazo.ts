// Esperar algo que puede tardar de más, o no llegar nunca.

/** Lo que llegue en ese tiempo, o null. */
export async function aLoMas<T>(ms: number, llega: Promise<T>): Promise<T | null> {
  let reloj: NodeJS.Timeout | undefined;
  const tope = new Promise<null>(listo => {
    reloj = setTimeout(listo, ms, null);
  });
  try {
    return await Promise.race([llega, tope]);
  } finally {
    clearTimeout(reloj);
  }
}
