// Con qué se distingue lo medido de cada cuenta de Claude, sin guardar cuál es.
import { createHash } from 'node:crypto';

/** No cambia nunca: con otro, lo medido antes sería de otra cuenta. */
const ROTULO = 'varemo: cuenta de Claude';

export const huellaCuenta = (cuenta: string | null): string | null =>
  cuenta && createHash('sha256').update(`${ROTULO}\n${cuenta}`).digest('hex').slice(0, 16);
