// El tiempo de un despacho inventado, para las fotos.
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { type InformeDeTiempo, informe, type ResumenDeTiempo } from '../comun/informe.ts';
import type { tiempo } from '../comun/puente.ts';
import { paraVer } from '../comun/vista.ts';
import { horasDe, noSonHoras } from './crear.ts';

type Cual = 'completo' | 'poco' | 'sin-horas';

/**
 * Review and agent time come in hours and are stored in seconds. Every reviewed paper counts as
 * measured.
 */
const una = (
  papeles: number,
  revisados: number,
  revision: number,
  agente: number,
): ResumenDeTiempo => ({
  papeles,
  revisados,
  medidos: revisados,
  segundos_revision: revision * 3600,
  segundos_agente: agente * 3600,
});
/**
 * Only the first is complete, so it alone sets the saving: 48 h against 120 gives 60 %.
 */
const TRES = [una(40, 40, 48, 31), una(38, 21, 22, 27), una(42, 9, 11, 16)];

export function deEjemplo(cual: Cual): Partial<InformeDeTiempo> {
  // With `suficiente` false, `paraVer` stops at the hours and a note, so no figures are needed.
  if (cual === 'poco') return { suficiente: false, horas_por_auditoria: 120 };
  return { ...informe(TRES, cual === 'sin-horas' ? null : 120), hasta: '2026-10-11' };
}

/** Lo que una escena de fotos puede cambiar. */
export const foto = { cual: 'completo' as Cual };

export const ejemplo: Respuestas<typeof tiempo> = {
  tiempo: () => paraVer(deEjemplo(foto.cual)),
  // Goes through the same hour check as the real answer, but stores nothing: the next `tiempo`
  // reads `foto.cual` again.
  horasPorAuditoria(dichas) {
    const horas = horasDe(dichas);
    return horas === null
      ? noSonHoras
      : paraVer({ ...deEjemplo('completo'), horas_por_auditoria: horas });
  },
};
