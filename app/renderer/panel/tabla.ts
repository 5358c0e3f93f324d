// Quién pinta cada parte del panel, en el orden en que se ve. Un tema nuevo suma aquí sus pintores.
import type { Pintor } from './visor.ts';

export const PINTORES: readonly Pintor[] = [];
