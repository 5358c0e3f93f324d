import { aparte } from '../../../cimientos/nucleo/principal/aparte.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { MINUTO, SEGUNDO } from '../../../cimientos/nucleo/principal/reloj.ts';
import { descargasDe } from '../../../cimientos/nucleo/principal/sistema.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import { desde } from '../../../cimientos/panel/principal/fuentes.ts';
import type { ElPanel } from '../../../cimientos/panel/principal/tema.ts';
import { esCopiaBajada } from '../comun/bajada.ts';
import { crearCopias } from './crear.ts';
import { ejemplo } from './ejemplo.ts';
import type { PiezasDeSolas } from './solas.ts';

interface Necesita {
  base: Base;
  auditorias: { abrirAuditoria(trabajo: string, ejercicio: string | null): void };
  sesiones: { trabaja(trabajo: string): boolean; ponerAlDia(): Promise<void> };
  panel: ElPanel;
  nube: { configNube(): Promise<object | null> };
  rutina: { paraCopias: Pick<PiezasDeSolas, 'rutina' | 'porOtra'> };
}

export function copias(casa: Necesita) {
  const {
    respuestas,
    claves,
    sigue,
    trabajo,
    retomar,
    traerDelLegajo,
    vigilarCopiasSolas,
    ...mas
  } = crearCopias({
    ...casa.base,
    ...casa.rutina.paraCopias,
    abrirAuditoria: (...cual) => casa.auditorias.abrirAuditoria(...cual),
    trabaja: trabajo => casa.sesiones.trabaja(trabajo),
    // La carpeta ya es otra aunque eso falle: al abrir un asistente se pone al día.
    ponerAlDia: () => aparte(() => casa.sesiones.ponerAlDia(), casa.base.anotar),
    otraVuelta: () => casa.panel.otraVueltaPronto(),
    hayNube: async () => (await casa.nube.configNube()) !== null,
  });
  const { revisarPermisos, ...paraVecinos } = mas;
  const { alta, ejercicio } = casa.panel.fuentes;
  const descargas = descargasDe(casa.base.sistema);
  return {
    ...paraVecinos,
    da: {
      respuestas,
      ejemplo,
      claves: {
        ...claves,
        copiaCliente: desde([alta, ejercicio], (suya, anio) =>
          esCopiaBajada(suya?.ejercicios?.[anio ?? '']?.carpetas?.cliente, descargas),
        ),
      },
      ritmo: {
        cada: [
          [15 * SEGUNDO, retomar],
          [3 * SEGUNDO, traerDelLegajo],
          [MINUTO, vigilarCopiasSolas],
        ],
      },
      trabajo,
      sigueAuditorias: sigue,
      // Al volver de Configuración, la Mac ya pudo dar permiso.
      alEnfocar: revisarPermisos,
    } satisfies Da,
  };
}
