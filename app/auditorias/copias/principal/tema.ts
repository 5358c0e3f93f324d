import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { MINUTO, SEGUNDO } from '../../../cimientos/nucleo/principal/reloj.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import { crearCopias } from './crear.ts';
import { ejemplo } from './ejemplo.ts';
import type { PiezasDeSolas } from './solas.ts';

interface Necesita {
  base: Base;
  auditorias: { abrirAuditoria(trabajo: string): void };
  sesiones: { trabaja(trabajo: string): boolean; ponerAlDia(): Promise<void> };
  panel: { otraVueltaPronto(): void };
  nube: { configNube(): Promise<object | null> };
  rutina: { paraCopias: Required<Pick<PiezasDeSolas, 'rutina' | 'porOtra'>> };
}

export function copias(casa: Necesita) {
  const { respuestas, claves, sigue, trabajo, retomar, vigilarCopiasSolas, ...mas } = crearCopias({
    ...casa.base,
    ...casa.rutina.paraCopias,
    abrirAuditoria: trabajo => casa.auditorias.abrirAuditoria(trabajo),
    trabaja: trabajo => casa.sesiones.trabaja(trabajo),
    ponerAlDia: () => casa.sesiones.ponerAlDia(),
    otraVuelta: () => casa.panel.otraVueltaPronto(),
    hayNube: async () => (await casa.nube.configNube()) !== null,
  });
  const { revisarPermisos, ...paraVecinos } = mas;
  return {
    ...paraVecinos,
    da: {
      respuestas,
      ejemplo,
      claves,
      ritmo: {
        cada: [
          [15 * SEGUNDO, retomar],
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
