// Lo que se lleva preparar una auditoría de la semana de Claude, de las que se han medido en esta compu.
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import type { MedidaDePreparacion } from '../../turnos/comun/compu.ts';
import { vecesGuardadas } from '../../turnos/comun/plan/planes.ts';
import type { UsageWindow } from '../../turnos/comun/registros.ts';
import { mismoMomento } from '../../turnos/comun/renovacion.ts';

const MINUTO = 60_000;
const LAS_ULTIMAS = 10;

export type Semana = Pick<UsageWindow, 'pct' | 'hasta'>;

/** Una que está en curso, con lo que iba de la semana cuando se vio. */
export interface Abierta {
  desde: string;
  visto: string;
  semana: Semana;
  /** Cuántas veces lo de Pro trae el plan con que se mide; null mientras nadie ha dicho cuál es. */
  veces: number | null;
  /** Otra se preparaba al mismo tiempo: lo que suba la semana es de las dos. */
  conOtra?: boolean;
}

export interface Medida {
  fecha: string;
  pct: number;
  veces: unknown;
  tardo_min: number | null;
  /** No es lo que se lleva una: se vio ya empezada, iba junto con otra o la acabó otra compu. */
  parcial: boolean;
}

export interface Preparaciones {
  /** Por su carpeta de trabajo. */
  abiertas: Readonly<Record<string, Abierta>>;
  medidas: readonly Medida[];
}

export function formaDe(leido: unknown): Preparaciones {
  const { abiertas, medidas } = esRegistro(leido) ? leido : {};
  return {
    abiertas: esRegistro(abiertas) ? (abiertas as Record<string, Abierta>) : {},
    medidas: Array.isArray(medidas) ? (medidas.filter(esRegistro) as unknown as Medida[]) : [],
  };
}

/** Los puntos que subió una ventana de uso; null si se renovó a la mitad o no se sabe. */
export function subio(antes: Semana | null, ahora: Semana | null): number | null {
  if (!antes || !ahora || ahora.pct < antes.pct) return null;
  const misma =
    antes.hasta === null || ahora.hasta === null || mismoMomento(antes.hasta, ahora.hasta);
  return misma ? Math.round((ahora.pct - antes.pct) * 10) / 10 : null;
}

/** La preparación de una auditoría, en lo que se mide de ella. */
export interface EnQueVa {
  estado?: string | undefined;
  inicio?: string | undefined;
  tardo_min?: number | undefined;
}

interface Ahora {
  ahora: number;
  semana: Semana | null;
  veces: number | null;
  /** Su asistente la prepara mientras otro prepara otra. */
  conOtra: boolean;
}

/** Empieza a medir la que se ve en curso y cierra la que ya acabó; lo demás se queda igual. */
export function medir(
  antes: Preparaciones,
  trabajo: string,
  { estado, inicio, tardo_min: tardo }: EnQueVa,
  { ahora, semana, veces, conOtra }: Ahora,
): Preparaciones {
  const suya = antes.abiertas[trabajo];
  const hoy = new Date(ahora).toISOString();
  // La que se medía acabó sin que se viera: ésta es otra, quizá la del año siguiente.
  const esOtra = suya !== undefined && Date.parse(inicio ?? '') > Date.parse(suya.visto);
  if (estado === 'en_curso' && (!suya || esOtra) && semana) {
    const { pct, hasta } = semana;
    const nueva = { desde: inicio ?? hoy, visto: hoy, semana: { pct, hasta }, veces, conOtra };
    return { ...antes, abiertas: { ...antes.abiertas, [trabajo]: nueva } };
  }
  if (suya && conOtra && !suya.conOtra)
    return { ...antes, abiertas: { ...antes.abiertas, [trabajo]: { ...suya, conOtra } } };
  if (estado !== 'lista' || !suya) return antes;
  const { [trabajo]: _, ...abiertas } = antes.abiertas;
  const pct = subio(suya.semana, semana);
  if (pct === null) return { ...antes, abiertas };
  const yaEmpezada = Date.parse(suya.visto) - Date.parse(suya.desde) > 10 * MINUTO;
  const medida: Medida = {
    fecha: hoy,
    pct,
    veces: suya.veces ?? veces,
    tardo_min: tardo ?? null,
    // De la que acabó otra compu no se sabe cuánto tardó.
    parcial: tardo === undefined || suya.conOtra === true || yaEmpezada,
  };
  return { ...antes, abiertas, medidas: [...antes.medidas, medida].slice(-LAS_ULTIMAS) };
}

/** La de en medio, de las completas; null si no hay. */
export function mediana({ medidas }: Preparaciones): MedidaDePreparacion | null {
  const completas = medidas
    .flatMap(({ pct, parcial, veces, tardo_min }) => {
      const suyas = vecesGuardadas(veces);
      const sirve = !parcial && pct > 0 && (suyas !== null || veces === null);
      return sirve ? [{ pct, veces: suyas, tardo_min }] : [];
    })
    .sort((a, b) => a.pct - b.pct);
  const deEnMedio = completas[Math.floor(completas.length / 2)];
  return deEnMedio ? { ...deEnMedio, corridas: completas.length } : null;
}

export interface PrepGasto {
  pct: number;
  corridas: number;
}

/** Lo que se lleva en el plan de ahora: de uno más chico, una parte más grande. Sin saber con cuál se midió, era éste. */
export function enEstePlan(
  medida: MedidaDePreparacion | null,
  veces: number | null,
): PrepGasto | null {
  if (!medida) return null;
  const pct = veces && medida.veces ? (medida.pct * medida.veces) / veces : medida.pct;
  return { pct: Math.round(pct * 10) / 10, corridas: medida.corridas };
}
