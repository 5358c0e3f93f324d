// Qué auditoría mira cada quien en este momento: la compu que la lleva manda sus cambios en cuanto los hay.
import type { Despacho } from '../datos.ts';
import type { Pedido } from '../pedido.ts';

declare module '../datos.ts' {
  interface Despacho {
    /** Qué copia tiene abierta cada compu. */
    miran?: Record<string, Mirada>;
  }
}

export interface Mirada {
  empresa: string;
  /** La última vez que se supo. */
  hasta: number;
}

/** Con una copia abierta, la lista se pide cada minuto; sin ella, cada tres. */
const SIGUE = 100_000;

/** Quien la abre deja de mirar la que tenía. */
export function empezarAMirar(despacho: Despacho, compu: string, empresa: string, hasta: number) {
  despacho.miran = { ...despacho.miran, [compu]: { empresa, hasta } };
}

export function seguirMirando({ despacho, compu, celular, ahora }: Pedido): void {
  const quien = compu ?? celular;
  const suya = despacho.miran?.[quien ?? ''];
  if (!quien || !suya) return;
  if (suya.hasta > ahora - SIGUE) suya.hasta = ahora;
  else delete despacho.miran![quien];
}

/** De las que lleva la compu que avisa, las que alguien mira desde otra. */
export function lasQueMiran({ despacho, compu, ahora }: Pedido): string[] {
  const suyas = new Set(despacho.compus[compu ?? '']?.auditorias?.map(({ huella }) => huella));
  const miradas = Object.entries(despacho.miran ?? {}).filter(
    ([quien, { empresa, hasta }]) => quien !== compu && suyas.has(empresa) && hasta > ahora - SIGUE,
  );
  return [...new Set(miradas.map(([, { empresa }]) => empresa))];
}
