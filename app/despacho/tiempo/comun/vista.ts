// El tiempo que ahorra Varemo, en palabras.
import { conComas } from '../../../cimientos/texto/comun/cifras.ts';
import { deIso, MESES } from '../../../cimientos/texto/comun/fecha.ts';
import type { InformeDeTiempo } from './informe.ts';

export interface VistaDeTiempo {
  /** Sin nada más que enseñar. */
  error?: string;
  /** Las que cobra el despacho por una auditoría. */
  horas?: number | null;
  cifras?: (readonly [rotulo: string, valor: string])[];
  /** En por ciento; negativo si revisar lleva más de lo que se cobra. */
  ahorro?: number;
  ahorroTexto?: string;
  nota?: string;
  pie?: string;
}

export const NO_SE_LEYO = 'No se pudo leer el tiempo.';
const DE_UNA_SOLA =
  'Todavía no: se enseña cuando lo han usado al menos dos personas de tu despacho, para que nunca se vea el tiempo de una sola.';
const SE_MIDE_SOLO =
  'Se mide solo: de que se abre un papel a que se aprueba, sin preguntarle nada a nadie.';
const FALTA_UNA = 'El ahorro sale en cuanto haya una auditoría con todos sus papeles aprobados.';

const LO_DE_LA_SEMANA = 'Lo de esta semana se suma el lunes.';

function diaDe(hasta: string | undefined): string {
  const dia = hasta && deIso(hasta);
  return dia ? `${dia.getDate()} de ${MESES[dia.getMonth()]}` : '';
}

const pieDe = (hasta: string): string =>
  hasta
    ? `Total de tu despacho, hasta el ${hasta}: nunca por persona. ${LO_DE_LA_SEMANA}`
    : 'Lo de las auditorías de esta compu: nunca por persona.';

export function paraVer(r: (Partial<InformeDeTiempo> & { error?: unknown }) | null): VistaDeTiempo {
  if (!r || r.error) return { error: r?.error ? String(r.error) : NO_SE_LEYO };
  const { minutos_por_papel: minutos, revision_por_auditoria: revision, ahorro } = r;
  const horas = r.horas_por_auditoria ?? null;
  const hasta = diaDe(r.hasta);
  if (!r.suficiente) return { horas, nota: DE_UNA_SOLA };
  if (!r.revisados || !r.medidos) {
    const cuales = r.revisados ? 'con su revisión medida' : 'aprobados con la app';
    // A quien acaba de aprobar el primero no se le dice que no hay ninguno.
    const nota = hasta
      ? `Hasta el ${hasta} no hubo papeles ${cuales}. ${LO_DE_LA_SEMANA} ${SE_MIDE_SOLO}`
      : `Todavía no hay papeles ${cuales}. ${SE_MIDE_SOLO}`;
    return { horas, nota };
  }
  const cadaUno = minutos == null ? '' : ` · ${minutos} min por papel`;
  // Ya hay papeles medidos: no es que no haya tomado nada.
  const enHoras = (horas = 0) => (horas ? `${conComas(horas)} h` : 'menos de 1 h');
  const cifras: [string, string][] = [
    ['Papeles revisados', `${conComas(r.revisados)} de ${conComas(r.papeles ?? 0)}`],
    ['Revisión de tu equipo', `${enHoras(r.horas_revision)}${cadaUno}`],
    ['Trabajo del asistente', enHoras(r.horas_agente)],
  ];
  const vista = { horas, cifras, pie: pieDe(hasta) };
  if (ahorro != null)
    return {
      ...vista,
      ahorro: Math.round(ahorro * 100),
      ahorroTexto: `Una auditoría completa se revisa en ${revision === 1 ? 'una hora' : `unas ${revision} horas`}, contra las ${conComas(horas ?? 0)} que cobras.`,
    };
  if (revision != null) cifras.push(['Una auditoría completa, en revisión', `${revision} h`]);
  return horas ? { ...vista, nota: FALTA_UNA } : vista;
}
