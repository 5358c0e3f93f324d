// Las corridas que ya se pidió calificar, por auditoría. Valen desde que se anotan, aunque el disco esté
// lleno: si no, la misma se pediría cada minuto y se acabaría el límite de la persona.
import { join } from 'node:path';
import { esRegistro, textos } from '../../../cimientos/nucleo/comun/formas.ts';
import { crearCuaderno } from '../../../cimientos/nucleo/principal/cuaderno.ts';

const CUANTAS = 300;
const NINGUNA: readonly string[] = [];

type PorAuditoria = Readonly<Record<string, readonly string[]>>;

const formaDe = (leido: unknown): PorAuditoria =>
  Object.fromEntries(
    Object.entries(esRegistro(leido) ? leido : {}).map(([trabajo, ids]) => [trabajo, textos(ids)]),
  );

export function crearPedidas(datos: string) {
  const cuaderno = crearCuaderno(join(datos, 'calificar.json'), formaDe);
  let todas: PorAuditoria | null = null;

  async function leer(): Promise<PorAuditoria> {
    const leidas = await cuaderno.leer().catch((): PorAuditoria => ({}));
    todas ??= leidas;
    return todas;
  }

  return {
    de: async (trabajo: string): Promise<readonly string[]> => (await leer())[trabajo] ?? NINGUNA,
    /** Agrega unas y quita otras de un solo paso. */
    async cambiar(
      trabajo: string,
      { pone = [], quita = [] }: { pone?: readonly string[]; quita?: readonly string[] },
    ): Promise<void> {
      const antes = await leer();
      const quedan = (antes[trabajo] ?? NINGUNA).filter(id => !quita.includes(id));
      const nuevas = [...new Set([...quedan, ...pone])].slice(-CUANTAS);
      todas = { ...antes, [trabajo]: nuevas };
      // Si no se pudo, se escribe con el siguiente cambio.
      await cuaderno.cambiar(() => todas!).catch(() => {});
    },
  };
}

export type Pedidas = ReturnType<typeof crearPedidas>;
