// Cuánto se llevó cada vuelta de la rutina del límite de Claude: lo que iba al empezar contra lo que va
// cuando el asistente acaba. Lo que la persona haga mientras también cuenta: nunca se dice de menos.
import { join } from 'node:path';
import { subio } from '../../comun/fila/preparacion/medidas.ts';
import type { LimitsRecord } from '../../comun/fila/registros.ts';
import { puerta } from '../carpetas/puerta.ts';

const MINUTO = 60_000;
const RECIENTE = 30 * MINUTO;
const LO_MENOS = 2 * MINUTO;

interface Piezas {
  leerLimites: () => LimitsRecord | null;
  limitesAhora: (edad: number) => Promise<LimitsRecord | null>;
  /** El asistente de esa auditoría está trabajando. */
  trabaja: (trabajo: string) => boolean;
  ahora: () => number;
}

export function crearMedida({ leerLimites, limitesAhora, trabaja, ahora }: Piezas) {
  let enCurso: { trabajo: string; inicio: number; antes: LimitsRecord | null } | null = null;

  return {
    empezar(trabajo: string): void {
      const limites = leerLimites();
      const fresco = limites && ahora() - limites.cuando <= RECIENTE;
      enCurso = { trabajo, inicio: ahora(), antes: fresco ? limites : null };
    },
    /** Si ya acabó, la anota en su auditoría. */
    async revisar(): Promise<void> {
      const medida = enCurso;
      if (!medida || ahora() - medida.inicio < LO_MENOS || trabaja(medida.trabajo)) return;
      enCurso = null;
      const { trabajo, inicio, antes } = medida;
      const luego = antes && (await limitesAhora(5 * MINUTO).catch(() => null));
      const semana = subio(antes?.semana ?? null, luego?.semana ?? null);
      if (semana === null) return;
      const renglon = {
        inicio: new Date(inicio).toISOString(),
        fin: new Date(ahora()).toISOString(),
        semana,
        cinco: subio(antes?.cinco ?? null, luego?.cinco ?? null),
        minutos: Math.round((ahora() - inicio) / MINUTO),
      };
      await puerta.agregar(join(trabajo, '_control', 'rutinas.jsonl'), [renglon]);
    },
  };
}
