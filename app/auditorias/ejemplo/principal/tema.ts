/*
 * Builds the replies of the example audit from the shared base and the few collaborators they
 * need, and publishes one panel key beside them. Both leave together under `da`, checked against
 * `Da` with `satisfies` so their exact types are kept.
 */
import type { SesionesDeLaApp } from '../../../asistente/sesiones/principal/crear.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import { desde } from '../../../cimientos/panel/principal/fuentes.ts';
import type { ElPanel } from '../../../cimientos/panel/principal/tema.ts';
import type { Sellos } from '../../../cimientos/sellos/principal/tema.ts';
import type { Auditorias } from '../../lista/principal/auditorias.ts';
import { LETRERO } from '../comun/panel.ts';
import { crearEjemplo } from './crear.ts';

interface Necesita {
  base: Base;
  auditorias: Pick<Auditorias, 'abrirAuditoria' | 'quitarAuditoria'>;
  panel: ElPanel;
  sellos: Sellos;
  sesiones: Pick<SesionesDeLaApp, 'asistentes'>;
}

export function ejemplo({ base, auditorias, panel, sellos, sesiones }: Necesita) {
  const { respuestas } = crearEjemplo({
    ...base,
    auditorias,
    asistentes: sesiones.asistentes,
    persona: sellos.persona,
  });
  // LETRERO goes out just while the value of `alta` is marked `ejemplo`; a null value or an
  // unmarked one gives null.
  const claves = {
    ejemplo: desde([panel.fuentes.alta], suya => (suya?.ejemplo ? LETRERO : null)),
  };
  return { da: { respuestas, claves } satisfies Da };
}
