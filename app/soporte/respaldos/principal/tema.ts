import { tmpdir } from 'node:os';
import { aparte } from '../../../cimientos/nucleo/principal/aparte.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { HORA, MINUTO, SEGUNDO } from '../../../cimientos/nucleo/principal/reloj.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import { crearRespaldos } from './crear.ts';
import { ejemplo } from './ejemplo.ts';

interface Necesita {
  base: Base;
  leyes: { cambiaDeLugar(): Promise<void> };
  /** Contesta false si ya se estaba avisando. */
  reparto: { vueltaEquipo(): Promise<boolean> };
}

const VECES = 5;
/** Lo que se espera a que la compu acabe lo que hace al abrir, o al dar de alta una auditoría. */
const EL_PRIMERO = 5 * MINUTO;

export function respaldos(casa: Necesita) {
  const { base } = casa;

  /** Sin esperar al aviso de cada 3 minutos: mientras, las demás compus verían a ésta sin respaldo. */
  async function avisarEquipo(quedan = VECES): Promise<void> {
    if (await casa.reparto.vueltaEquipo().catch(() => true)) return;
    if (quedan > 0) setTimeout(avisarEquipo, 4 * SEGUNDO, quedan - 1);
  }

  const { avisarRespaldo, respuestas, respaldarCompu, vistaRespaldo } = crearRespaldos({
    ...base,
    temporal: tmpdir(),
    sigueAhi: base.registro.sigueAhi,
    avisarEquipo: () => avisarEquipo(),
    alElegir: () => aparte(() => casa.leyes.cambiaDeLugar(), base.anotar),
  });
  const avisar = () => base.foto || avisarRespaldo();
  /** Si no se pudo leer ninguna no corre nada, y eso también se dice. */
  const respaldar = async () => (await respaldarCompu()) ?? avisar();

  /** Las que había al cargar la página, y las que han llegado. */
  let conocidas: Set<string> | null = null;
  const conocer = async () => {
    conocidas = new Set(await base.trabajos());
  };
  /** El de una nueva no espera a la siguiente hora: se le prometió en unos minutos. */
  function alAbrirOtra(trabajo: string): void {
    if (base.foto || !conocidas || conocidas.has(trabajo)) return;
    conocidas.add(trabajo);
    void avisar();
    setTimeout(() => aparte(respaldar, base.anotar), EL_PRIMERO);
  }
  return {
    vistaRespaldo,
    da: {
      respuestas,
      ejemplo,
      // La que no se encontraba deja de faltar al quitarla, o al hallarla: ésa entra a la lista en seguida.
      sigueAuditorias: {
        abierta: alAbrirOtra,
        cerrada: (_, quitada) => quitada && setImmediate(avisar),
      },
      ritmo: {
        alAbrir: [
          [0, conocer],
          [EL_PRIMERO, respaldar],
        ],
        cada: [[HORA, respaldar]],
      },
    } satisfies Da,
  };
}
