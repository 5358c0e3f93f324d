// Cuánto se lleva algo que hace el asistente del límite de Claude: lo que iba al empezar contra lo que va
// cuando acaba. Lo que la persona haga mientras también cuenta: nunca se dice de menos.
import { join } from 'node:path';
import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { cambioDe, desde } from '../../../cimientos/panel/principal/fuentes.ts';
import { subio } from '../../preparacion/comun/medidas.ts';
import type { LimitsRecord } from '../../turnos/comun/registros.ts';
import { gastoDeRenglones } from '../comun/uso.ts';

const MINUTO = 60_000;
const RECIENTE = 30 * MINUTO;

interface Piezas {
  leerLimites: () => LimitsRecord | null;
  limitesAhora: (edad: number) => Promise<LimitsRecord | null>;
  /** El asistente de esa auditoría está trabajando. */
  trabaja: (trabajo: string) => boolean;
  ahora?: () => number;
  /** Donde cada auditoría guarda sus medidas, un renglón por cada una. */
  archivo: string;
  /** Antes de esto todavía no se da por acabado. */
  loMenos?: number;
}

export function crearMedida({
  archivo,
  leerLimites,
  limitesAhora,
  trabaja,
  ahora = Date.now,
  loMenos = 2 * MINUTO,
}: Piezas) {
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
      if (!medida || ahora() - medida.inicio < loMenos || trabaja(medida.trabajo)) return;
      enCurso = null;
      const { trabajo, inicio, antes } = medida;
      // Lo que se supo antes de empezar no dice cuánto se llevó, aunque sea de hace un minuto.
      const edad = Math.min(5 * MINUTO, ahora() - inicio);
      const luego = antes && (await limitesAhora(edad).catch(() => null));
      // Si Claude no contestó regresa lo de antes, y parecería que no gastó nada.
      if (!luego || luego.cuando <= inicio) return;
      const semana = subio(antes.semana, luego.semana);
      if (semana === null) return;
      const renglon = {
        inicio: new Date(inicio).toISOString(),
        fin: new Date(ahora()).toISOString(),
        semana,
        cinco: subio(antes.cinco, luego.cinco),
        minutos: Math.round((ahora() - inicio) / MINUTO),
      };
      await puerta.agregar(join(trabajo, '_control', archivo), [renglon]);
    },
  };
}

/** Lo que suele llevarse, de las medidas que esa auditoría guarda en ese archivo. */
export const loQueGasta = (archivo: string) =>
  desde([cambioDe(archivo)], async (hay, { trabajo, puerta: suya }) =>
    hay ? gastoDeRenglones((await suya.leer(join(trabajo, '_control', archivo))) ?? '') : null,
  );
