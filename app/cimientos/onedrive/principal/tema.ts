/*
 * Hands over the OneDrive answers held by the base and schedules its read every ten minutes.
 */
import type { Base } from '../../nucleo/principal/base.ts';
import { MINUTO } from '../../nucleo/principal/reloj.ts';
import type { Da } from '../../nucleo/principal/tema.ts';

export const onedrive = ({ base }: { base: Base }) => ({
  da: {
    respuestas: base.onedrive.respuestas,
    ritmo: { cada: [[10 * MINUTO, base.onedrive.leer]] },
  } satisfies Da,
});
