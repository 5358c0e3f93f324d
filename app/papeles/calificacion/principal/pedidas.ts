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
  /** Lo que todavía no queda en el disco: vale aquí, y se escribe con el siguiente cambio. */
  let faltan: readonly ((antes: PorAuditoria) => PorAuditoria)[] = [];
  const conLoQueFalta = (todas: PorAuditoria) => faltan.reduce((van, cambio) => cambio(van), todas);

  return {
    async de(trabajo: string): Promise<readonly string[]> {
      const todas = await cuaderno.leer().catch((): PorAuditoria => ({}));
      return conLoQueFalta(todas)[trabajo] ?? NINGUNA;
    },
    /** Agrega unas y quita otras de un solo paso. */
    async cambiar(
      trabajo: string,
      { pone = [], quita = [] }: { pone?: readonly string[]; quita?: readonly string[] },
    ): Promise<void> {
      const cambio = (antes: PorAuditoria) => {
        const quedan = (antes[trabajo] ?? NINGUNA).filter(id => !quita.includes(id));
        return { ...antes, [trabajo]: [...new Set([...quedan, ...pone])].slice(-CUANTAS) };
      };
      faltan = [...faltan, cambio];
      const estos = faltan;
      const quedaron = await cuaderno.cambiar(conLoQueFalta).catch(() => null);
      if (quedaron) faltan = faltan.filter(uno => !estos.includes(uno));
    },
  };
}
