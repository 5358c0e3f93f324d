/*
 * Joins the pending items to the rest of the application: it takes the panel's sources, the cloud
 * account and the base services, and hands back the panel keys, the answer handlers, their example
 * counterpart and the piece that conversations use. The sources go through clave.ts first, and the
 * resulting pendientes key is then wrapped so that it also depends on sat.indicios.
 */
import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import { desde, type Fuente } from '../../../cimientos/panel/principal/fuentes.ts';
import type { ElPanel } from '../../../cimientos/panel/principal/tema.ts';
import type { PendienteDeOtra } from '../../../equipo/entre_compus/comun/registros.ts';
import { cuanto, type Materialidad } from '../comun/cuanto.ts';
import { clavesDeLosPendientes } from './clave.ts';
import { crearPendientes } from './crear.ts';
import { ejemplo } from './ejemplo.ts';
import { pendientesParaPlaticar } from './platica.ts';

interface Necesita {
  /**
   * Its value is never read here; it serves only as a dependency of the pendientes key.
   */
  sat: { indicios: Fuente<unknown> };
  base: Base;
  nube: Nube;
  panel: ElPanel;
}

export function pendientes({ base, nube, panel, sat }: Necesita) {
  const { alta, avance, ejercicio, sellados } = panel.fuentes;
  const claves = clavesDeLosPendientes(avance, alta, ejercicio, sellados);
  return {
    /** Cuánto pesa uno de otra compu, con la materialidad de allá. */
    cuantoDeOtra: (
      p: Pick<PendienteDeOtra, 'monto' | 'monto_corregido' | 'materialidad' | 'condicional'>,
      materialidad: Materialidad | null | undefined,
    ): string =>
      cuanto(
        {
          monto: p.monto,
          corregido: p.monto_corregido,
          materialidad: p.materialidad ?? '',
          condicional: p.condicional ?? '',
          sinCifra: false,
        },
        materialidad ?? null,
      ),
    paraPlaticar: pendientesParaPlaticar(base),
    da: {
      respuestas: crearPendientes({
        ...base,
        ...panel,
        cuenta: nube.cuentaParaElReparto,
        // Reads the alta again on every call instead of keeping it, so the signer comes from what
        // is registered when someone answers. crear.ts asks for it only when the item is resolved
        // by the socio.
        quienFirma: async (trabajo, ejercicio) =>
          nube.socioQueFirma(await base.registro.leerAlta(trabajo), ejercicio),
      }),
      ejemplo,
      // Algunos los deja un programa que corre solo.
      claves: { ...claves, pendientes: desde([claves.pendientes, sat.indicios], suyos => suyos) },
    } satisfies Da,
  };
}
