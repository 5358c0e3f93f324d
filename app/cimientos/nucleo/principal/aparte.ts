// Lo que se corre por otro tema: si falla, queda en la bitácora y nada más se detiene.

export const mensajeDe = (error: unknown): string =>
  error instanceof Error ? error.message : String(error);

export type Anotar = (texto: string) => void;

export async function aparte(paso: () => unknown, anotar: Anotar): Promise<void> {
  try {
    await paso();
  } catch (error) {
    anotar(`falló por su cuenta: ${mensajeDe(error)}`);
  }
}
