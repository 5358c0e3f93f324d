// Cuándo le toca a una auditoría poner al día sus copias sin el asistente.

export interface Rutina {
  /** «sola» corre a su hora; «mano», cuando la persona la pide. */
  modo: 'sola' | 'mano';
  /** «08:00». */
  hora: string;
  /** Del domingo, 0, al sábado, 6. */
  dias: readonly number[];
  /** Hasta que se renueve el límite. */
  pausada?: boolean;
}

export const RUTINA: Rutina = { modo: 'mano', hora: '08:00', dias: [1, 2, 3, 4, 5] };

/** Lo último que se supo de las copias de una auditoría. */
export interface CopiaSola {
  cuando: string;
  nuevo?: number;
  cambio?: number;
  sinBajar?: number;
  error?: 'sin_permiso' | 'no_se_pudo' | null;
  /** No se trabaja en equipo: no había nada que copiar. */
  sinEquipo?: true;
  /** Se acaba de dar de alta. */
  alta?: true;
}

/** La hora que ya pasó y todavía no se atiende; null si ninguna. Las perdidas se atienden una vez. */
export function tocaCopia(
  { hora, dias }: Rutina,
  ahora: number,
  ultima: string | undefined,
): number | null {
  const [horas = 8, minutos = 0] = hora.split(':').map(Number);
  for (let antes = 0; antes <= 7; antes++) {
    const dia = new Date(ahora);
    dia.setDate(dia.getDate() - antes);
    dia.setHours(horas, minutos, 0, 0);
    if (!dias.includes(dia.getDay()) || dia.getTime() > ahora) continue;
    return Date.parse(ultima ?? '') >= dia.getTime() ? null : dia.getTime();
  }
  return null;
}

const LAS_QUE_YA_NO = 80;

/** Las de auditorías que siguen en la compu se quedan todas; de las demás, las más nuevas. */
export function limitar(
  hechas: Record<string, CopiaSola>,
  conocidas: readonly string[],
): Record<string, CopiaSola> {
  const deAqui = new Set(conocidas);
  const todas = Object.entries(hechas).sort(([, a], [, b]) => b.cuando.localeCompare(a.cuando));
  const otras = todas.filter(([trabajo]) => !deAqui.has(trabajo)).slice(0, LAS_QUE_YA_NO);
  return Object.fromEntries([...todas.filter(([trabajo]) => deAqui.has(trabajo)), ...otras]);
}
