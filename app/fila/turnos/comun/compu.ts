// Lo que la fila de papeles sabe de esta compu (`compu.json`): con eso decide qué arranca y cuándo.
import { agentesAlaVez, memoriaEnGb } from '../../../cimientos/programas/comun/agentes.ts';
import type { Freno } from './energia.ts';
import type { ClaudePlan } from './plan/planes.ts';

/** Con menos segundos que éstos sin tocarla, la persona la está usando. */
export const EN_USO = 300;
const MAS_AUDITORIAS = 60;

/** Cuándo corre la rutina del día. */
export interface HorarioDeRutina {
  modo: string;
  dias: readonly number[];
  hora: string;
}

/** Lo que suele llevar preparar una auditoría en esta compu. */
export interface MedidaDePreparacion {
  pct: number;
  veces: number | null;
  corridas: number;
  tardo_min: number | null;
}

export interface ComputerRecord {
  en_uso: boolean;
  noche: boolean;
  /** Cuántos papeles a la vez. */
  tope: number;
  memoria_gb: number;
  t: number;
  trabajos?: string[];
  energia?: Freno;
  rutina?: HorarioDeRutina;
  preparacion?: MedidaDePreparacion;
  libre_windows_gb?: number;
  plan_detectado: string | null;
  metodo: string | null;
  plan_elegido: string | null;
  // Mientras alguno esté, no arranca ningún otro papel.
  actualizar?: true;
  cambiar_cuenta?: true;
  sin_internet?: true;
  sin_acceso?: true;
  // De qué cuenta de Claude es lo que se mida, y de cuál lo que se midió antes de apuntarla.
  cuenta?: string;
  cuenta_legado?: string;
}

/** Lo que no deja arrancar papeles, o los deja de a uno. */
export const loQueDetiene = (compu: ComputerRecord) => [
  compu.energia,
  compu.actualizar,
  compu.cambiar_cuenta,
  compu.sin_internet,
  compu.sin_acceso,
];

export interface EstaCompu {
  /** Segundos sin teclado ni ratón. */
  sinUso: number;
  noche: boolean;
  /** La memoria total, en bytes. */
  memoria: number;
  /** La que Windows tiene libre, en bytes: Linux no ve lo que ocupan sus programas. */
  libreWindows?: number | undefined;
  trabajos: readonly string[];
  energia: Freno | null;
  rutina?: HorarioDeRutina | null | undefined;
  preparacion?: MedidaDePreparacion | null | undefined;
  plan: ClaudePlan;
  cuenta: string | null;
  cuentaLegado: string | null;
  seActualiza: boolean;
  cambiaDeCuenta: boolean;
  sinInternet: boolean;
  /** A la persona le quitaron el acceso a su despacho: nada se le trabaja hasta que vuelva. */
  sinAcceso: boolean;
}

export function compuParaLaFila(compu: EstaCompu, ahora: number): ComputerRecord {
  const { energia, rutina, preparacion, plan, cuenta, cuentaLegado } = compu;
  const trabajos = compu.trabajos.filter(Boolean).slice(0, MAS_AUDITORIAS);
  const libre = Math.round(((compu.libreWindows ?? 0) / 2 ** 30) * 100) / 100;
  return {
    en_uso: compu.sinUso < EN_USO,
    noche: compu.noche,
    tope: agentesAlaVez(compu.memoria),
    memoria_gb: memoriaEnGb(compu.memoria),
    t: ahora / 1000,
    ...(trabajos.length > 0 && { trabajos }),
    ...(energia && { energia }),
    ...(rutina && { rutina: { modo: rutina.modo, dias: rutina.dias, hora: rutina.hora } }),
    ...(preparacion && { preparacion }),
    ...(libre > 0 && { libre_windows_gb: libre }),
    plan_detectado: plan.detectado ?? null,
    metodo: plan.metodo ?? null,
    plan_elegido: plan.elegido,
    ...(compu.seActualiza && { actualizar: true }),
    ...(cuenta && { cuenta }),
    ...(cuentaLegado && { cuenta_legado: cuentaLegado }),
    ...(compu.cambiaDeCuenta && { cambiar_cuenta: true }),
    ...(compu.sinInternet && { sin_internet: true }),
    ...(compu.sinAcceso && { sin_acceso: true }),
  };
}
