// El panel de verdad, con sólo lo que él mismo lee de la auditoría.
import { panel } from './tema.ts';
import type { Lectores } from './vuelta.ts';

const NINGUNO: readonly [] = [];

/** `estado.ejercicio`, el año que se ve; sin él, el último. `solos`: nadie usa la compu. */
export function panelDePrueba(
  abierta: () => string | null,
  estado: { ejercicio?: string | null; solos?: boolean } = {},
) {
  const base = {
    abierta,
    estado,
    escritorio: { hayAlguien: () => !estado.solos },
    anotar: () => {},
    avisarAuditorias: () => {},
    linux: { activo: () => false },
    registro: {
      arreglar: (alta: unknown) => alta,
      anoSabido: () => estado.ejercicio ?? null,
      ejercicioEnVista: async () => estado.ejercicio ?? null,
    },
  } as unknown as Parameters<typeof panel>[0]['base'];
  const claves = () => ({ ...suyo.da.claves, avance: suyo.fuentes.avance }) as unknown as Lectores;
  const suyo: ReturnType<typeof panel> = panel({
    base,
    todos: { claves, dan: () => [] },
    sellos: {
      persona: async () => '',
      quienFirma: async () => ({ error: '' }),
      sellados: async () => NINGUNO,
      conSellos: avance => avance,
    },
  });
  return suyo;
}
