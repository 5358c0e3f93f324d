// Lo que la cuenta espera de la persona, para «Lo que espera de ti».

import type { Espera } from '../../../agenda/teespera/comun/teespera.ts';
import type { PlanView } from '../../../fila/turnos/comun/plan/vista.ts';

/** Lo que la persona dejó ir y no regresa. */
export const NO_SE = 'lugar:no-se';
const DE_EQUIPO = 'team_';

/** Con un plan de equipo, Claude Code no dice qué lugar tiene esta persona. */
export function lugarPorDecir(
  { opciones }: Pick<PlanView, 'opciones'>,
  dejadas: readonly string[],
): Espera | null {
  const deEquipo = opciones.length > 0 && opciones.every(({ id }) => id.startsWith(DE_EQUIPO));
  if (!deEquipo || opciones.some(({ elegido }) => elegido) || dejadas.includes(NO_SE)) return null;
  return {
    clave: 'lugar',
    tono: 'azul',
    titulo: 'Tu lugar en el plan de Claude',
    n: 1,
    detalle:
      'Conectaste una cuenta del plan de equipo de Claude: ¿qué lugar tienes? Así Varemo reparte bien los papeles. Mientras, cuenta como estándar.',
    boton: '',
    opciones: [
      ['team_estandar', 'Estándar'],
      ['team_premium', 'Premium'],
      [NO_SE, 'No sé'],
    ],
  };
}
