// Lo que se lleva preparar una auditoría, sin preguntarle al asistente: lo que iba de la semana cuando se
// vio empezar contra lo que va cuando se ve terminada.
import { join } from 'node:path';
import { crearCuaderno } from '../../../cimientos/nucleo/principal/cuaderno.ts';
import type { Registro } from '../../../cimientos/nucleo/principal/registro.ts';
import type { LimitsRecord } from '../../turnos/comun/registros.ts';
import { type EnQueVa, enEstePlan, formaDe, mediana, medir } from '../comun/medidas.ts';

const MEDIA_HORA = 30 * 60_000;

interface Piezas {
  datos: string;
  registro: Pick<Registro, 'leerRegistro'>;
  prepDe: (trabajo: string) => Promise<EnQueVa | null>;
  /** Su asistente está trabajando. */
  trabaja: (trabajo: string) => boolean;
  leerLimites: () => LimitsRecord | null;
  /** Cuántas veces lo de Pro trae el plan de esta compu; null mientras sólo se supone cuál es. */
  veces: () => Promise<number | null>;
  ahora: () => number;
}

export function crearPreparaciones(piezas: Piezas) {
  const { leerLimites, prepDe, veces, ahora } = piezas;
  const cuaderno = crearCuaderno(join(piezas.datos, 'preparaciones.json'), formaDe);
  const leer = () => cuaderno.leer().catch(() => formaDe(null));

  return {
    async medirPreparaciones(): Promise<void> {
      const limites = leerLimites();
      const fresca = limites && ahora() - limites.cuando < MEDIA_HORA ? limites.semana : null;
      const preps: [string, EnQueVa][] = [];
      for (const trabajo of piezas.registro.leerRegistro().recientes) {
        const prep = await prepDe(trabajo).catch(() => null);
        if (prep) preps.push([trabajo, prep]);
      }
      const como = { ahora: ahora(), semana: fresca, veces: await veces() };
      const trabajan = preps.filter(
        ([trabajo, { estado }]) => estado === 'en_curso' && piezas.trabaja(trabajo),
      );
      for (const una of preps) {
        const [trabajo, prep] = una;
        const conOtra = trabajan.length > 1 && trabajan.includes(una);
        await cuaderno.cambiar(antes => medir(antes, trabajo, prep, { ...como, conOtra }));
      }
    },
    /** Para la fila: lo que se llevaría otra. */
    preparacionMedida: async () => mediana(await leer()),
    /** Para la persona, en su plan de ahora. */
    prepGasto: async () => enEstePlan(mediana(await leer()), await veces()),
  };
}
