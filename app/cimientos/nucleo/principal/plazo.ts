// Esperar algo que puede tardar de más, o no llegar nunca.

/** Lo que tarda quien sí contesta. */
const MOMENTO = 300;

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

/** Lo mismo, para lo que se pregunta en cada clic: a quien ya hizo esperar no se le espera en todos, hasta que conteste. */
export function paciencia(ms: number) {
  let callado = false;
  return async <T>(llega: Promise<T | null>): Promise<T | null> => {
    const dicho = await aLoMas(callado ? MOMENTO : ms, llega);
    callado = dicho === null;
    if (callado)
      llega.then(
        tarde => {
          if (tarde !== null) callado = false;
        },
        () => {},
      );
    return dicho;
  };
}
