// Cuántos papeles y agentes aguanta una compu a la vez.

const GB = 2 ** 30;

/** De la memoria total en bytes. Cada papel abre hojas grandes: con más, la compu se traba. */
export function agentesAlaVez(memoria: number): number {
  const gb = memoria / GB;
  if (gb < 12) return 2;
  if (gb < 24) return 4;
  if (gb < 30) return 6;
  return gb < 60 ? 8 : 10;
}

/** La memoria total en GB enteros, como la conoce la persona. */
export const memoriaEnGb = (memoria: number) => Math.round(memoria / GB);
