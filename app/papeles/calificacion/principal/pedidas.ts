// Las corridas que ya se pidió calificar, por auditoría. Valen desde que se anotan, aunque el disco esté
// lleno: si no, la misma se pediría cada minuto y se acabaría el límite de la persona.
import { join } from 'node:path';
import { esRegistro, textos } from '../../../cimientos/nucleo/comun/formas.ts';
import { crearCuaderno } from '../../../cimientos/nucleo/principal/cuaderno.ts';
import { SOLA_NO } from '../comun/cortada.ts';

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

  async function anotar(cambio: (antes: PorAuditoria) => PorAuditoria): Promise<void> {
    faltan = [...faltan, cambio];
    const estos = faltan;
    const quedaron = await cuaderno.cambiar(conLoQueFalta).catch(() => null);
    if (quedaron) faltan = faltan.filter(uno => !estos.includes(uno));
  }

  return {
    async de(trabajo: string): Promise<readonly string[]> {
      const todas = await cuaderno.leer().catch((): PorAuditoria => ({}));
      return conLoQueFalta(todas)[trabajo] ?? NINGUNA;
    },
    /** Agrega unas y quita otras de un solo paso. */
    cambiar: (
      trabajo: string,
      { pone = [], quita = [] }: { pone?: readonly string[]; quita?: readonly string[] },
    ): Promise<void> =>
      anotar(antes => {
        const quedan = (antes[trabajo] ?? NINGUNA).filter(id => !quita.includes(id));
        return { ...antes, [trabajo]: [...new Set([...quedan, ...pone])].slice(-CUANTAS) };
      }),
    /** A su carpeta de hoy se lleva las que ya no se piden solas; las demás las pide otra vez su asistente nuevo. */
    mudar: (deAntes: string, hoy: string): Promise<void> =>
      anotar(({ [deAntes]: suyas = NINGUNA, ...antes }) => {
        const siguen = suyas.filter(id => id.startsWith(SOLA_NO));
        return { ...antes, [hoy]: [...new Set([...(antes[hoy] ?? NINGUNA), ...siguen])] };
      }),
  };
}
