// Lo que no deja fechar el informe, lo que quien firma sabe antes y las correcciones que le tocan.
import { esRegistro, registros } from '../../../cimientos/nucleo/comun/formas.ts';
import type { RemoteDecisionType } from '../../../cimientos/panel/comun/a_distancia.ts';

const DONDE = [
  'socio',
  'materialidad',
  'alcance',
  'correcciones',
  'pendientes',
  'saldos',
  'anotar',
  'cuadre',
  'independencia',
  'carta',
  'calidad',
  'posteriores',
  'papeles',
] as const;
/** Dónde se resuelve; null, en su renglón o con el asistente. */
export type Donde = (typeof DONDE)[number] | null;

export interface Detiene {
  /** Del programa, en minúscula y sin punto. */
  texto: string;
  donde: Donde;
}

/** Lo que concluye quien firma en «Antes de firmar», y con qué; lo de la calidad está en su propia sección. */
export const SE_CONCLUYE = {
  marcha: 'marcha_concluir',
  auditable: 'auditable',
  incorrecciones: 'incorrecciones_concluir',
} as const satisfies Readonly<Record<string, RemoteDecisionType>>;

export interface PorConcluir {
  tipo: keyof typeof SE_CONCLUYE;
  texto: string;
}

/** Los que se hicieron en la visita preliminar y nadie siguió hasta el cierre. */
export interface PorCompletar {
  /** También va en `mas`. */
  texto: string;
  /** Los que se le piden al asistente de esta compu. */
  papeles: { rubro: string; nombre: string }[];
  /** No se han anotado las de la balanza: todavía no se sabe a cuáles les falta. */
  sinCuentas: boolean;
}

export interface AntesDeFirmar {
  /** El informe ya se fechó: nada de lo que falte lo detiene. */
  fechado: boolean;
  impide: Detiene[];
  /** Frases del programa, en minúscula y sin punto. */
  mas: string[];
  porCompletar: PorCompletar | null;
  porConcluir: PorConcluir[];
  /** Los números de las correcciones que esperan su decisión, y de las que entraron con su fundamento. */
  esperaSocio: string[];
  pesan: string[];
  porSaber: string[];
}

const textos = (dicho: unknown): string[] =>
  Array.isArray(dicho) ? dicho.filter((uno): uno is string => typeof uno === 'string') : [];

/** Si hoy algo no deja fechar el informe. */
export const algoLoDetiene = (antes: AntesDeFirmar | null | undefined): boolean =>
  Boolean(antes && !antes.fechado && antes.impide.length + antes.esperaSocio.length > 0);

const verPorCompletar = (dicho: unknown): PorCompletar | null =>
  esRegistro(dicho) && typeof dicho.texto === 'string'
    ? {
        texto: dicho.texto,
        papeles: registros(dicho.papeles).map(({ rubro, papel }) => ({
          rubro: String(rubro),
          nombre: String(papel),
        })),
        sinCuentas: dicho.sin_cuentas === true,
      }
    : null;

export function verAntes(calendario: Readonly<Record<string, unknown>>): AntesDeFirmar | null {
  const dicho = calendario.antes_de_firmar;
  if (!esRegistro(dicho)) return null;
  const donde = Array.isArray(dicho.donde) ? dicho.donde : [];
  return {
    fechado: dicho.fechado === true,
    impide: textos(dicho.impide).map((texto, n) => ({
      texto,
      donde: DONDE.find(uno => uno === donde[n]) ?? null,
    })),
    mas: textos(dicho.mas),
    porCompletar: verPorCompletar(calendario.completar),
    porConcluir: (Array.isArray(dicho.decide) ? dicho.decide : []).filter(
      (uno): uno is PorConcluir => esRegistro(uno) && String(uno.tipo) in SE_CONCLUYE,
    ),
    esperaSocio: textos(dicho.espera_socio),
    pesan: textos(dicho.pesan),
    porSaber: textos(dicho.por_saber),
  };
}
