/*
 * Wires the quality handlers to the services of the house and offers them next to the example
 * answers. Partners and account are looked up when a handler needs them, not when this is built.
 */
import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import { aparte } from '../../../cimientos/nucleo/principal/aparte.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import type { EnEsta } from '../../../cimientos/panel/principal/en_esta.ts';
import type { ConError, Socio } from '../../../despacho/gente/comun/registros.ts';
import { crearCalidadDelEncargo } from './crear.ts';
import { ejemplo } from './ejemplo.ts';

interface Necesita {
  base: Pick<Base, 'anotar'>;
  nube: Pick<Nube, 'ultimaCuenta'>;
  fechas: { enEsta: EnEsta };
  gente: { socios: () => Promise<ConError<{ lista: Socio[] }>> };
  auditorias: { anunciarAuditorias(como: { siempre: true }): Promise<unknown> };
  copiasDelDespacho: {
    publicarVista(trabajos: readonly string[], forzar: boolean): Promise<unknown>;
  };
}

export const calidadDelEncargo = (casa: Necesita) => ({
  da: {
    respuestas: crearCalidadDelEncargo({
      enEsta: casa.fechas.enEsta,
      socios: () => casa.gente.socios(),
      // Only an explicit false counts as off. With no account known yet, or without that field,
      // the person gets no warning.
      copiaApagada: () => casa.nube.ultimaCuenta()?.datos?.copia_socio === false,
      avisarAlRevisor(trabajo) {
        const { anotar } = casa.base;
        // Neither task is awaited, so the answer to the person who decided doesn't wait for the
        // announcement or for the copy to be published.
        void aparte(() => casa.auditorias.anunciarAuditorias({ siempre: true }), anotar);
        void aparte(() => casa.copiasDelDespacho.publicarVista([trabajo], true), anotar);
      },
    }),
    ejemplo,
  } satisfies Da,
});
