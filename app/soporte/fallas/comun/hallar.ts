// Qué cuenta como una falla de la aplicación, y cómo se reconoce para contarla una sola vez.
import { esRegistro, textos } from '../../../cimientos/nucleo/comun/formas.ts';
import type { FallaDeCierre, FallaDelAsistente, FallaDePapel, FallaDeParte } from './registros.ts';

const MINUTO = 60_000;
const RENGLONES = 40;

/** Por qué se fue algo de la aplicación. Lo demás (que acabara bien, que el sistema lo matara) no es falla. */
export const MOTIVOS = {
  crashed: 'se cayó',
  oom: 'se quedó sin memoria',
  'launch-failed': 'no pudo arrancar',
  'integrity-failure': 'su código no pasó la revisión de integridad',
  'abnormal-exit': 'salió con un error',
} as const;
export type RazonDeFalla = keyof typeof MOTIVOS;

const esFalla = (razon: unknown): razon is RazonDeFalla =>
  typeof razon === 'string' && Object.hasOwn(MOTIVOS, razon);

const enTexto = (ms: number) => new Date(ms).toISOString();
const texto = (valor: unknown) =>
  typeof valor === 'string' || typeof valor === 'number' ? String(valor) : '';
const ultimos = (renglones: unknown) => textos(renglones).slice(-RENGLONES);

/** La marca que dejó una corrida que se cayó. */
export interface SeCayo {
  inicio?: string;
  latido?: string;
  version?: string;
  error?: string;
}

export function deCierre(antes: SeCayo, ahora = Date.now()): FallaDeCierre {
  const { inicio = '', latido = '', version, error } = antes;
  return {
    tipo: 'cierre',
    clave: `cierre:${inicio}`,
    cuando: enTexto(ahora),
    version: version || null,
    abierta: Math.max(0, Date.parse(latido) - Date.parse(inicio) || 0),
    ultima: latido,
    error: error || null,
  };
}

/** Por qué se fue la ventana, que la aplicación vuelve a abrir. */
export interface Caida {
  razon: string;
  salida: number | null;
}

export function deParte({ razon, salida }: Caida, ahora = Date.now()): FallaDeParte | null {
  if (!esFalla(razon)) return null;
  return {
    tipo: 'parte',
    // La misma que se cae varias veces en un minuto es una sola.
    clave: `parte:ventana:${razon}:${Math.floor(ahora / MINUTO)}`,
    cuando: enTexto(ahora),
    parte: 'la ventana',
    razon,
    motivo: MOTIVOS[razon],
    salida,
  };
}

/** `dicho` es uno de los que contesta `fallas.py papeles`. */
export function dePapel(dicho: unknown, ahora = Date.now()): FallaDePapel | null {
  if (!esRegistro(dicho) || !texto(dicho.id)) return null;
  const { id, papel, auditoria, instructivo, rubro, modelo, codigo, motivo, renglones, trabajo } =
    dicho;
  return {
    tipo: 'papel',
    clave: `papel:${id}`,
    cuando: enTexto(ahora),
    papel: texto(papel),
    auditoria: texto(auditoria) || null,
    instructivo: texto(instructivo) || null,
    rubro: texto(rubro),
    ia: texto(modelo) || null,
    salida: typeof codigo === 'number' ? codigo : null,
    motivo: texto(motivo) || 'no terminó',
    renglones: ultimos(renglones),
    trabajo: texto(trabajo) || null,
    sigue: dicho.sigue === true,
    otraVez: dicho.otra_vez === true,
  };
}

/** `dicho` es un renglón de `fallas_varemo.jsonl`, con la auditoría de la que es. */
export function deAsistente(dicho: unknown): FallaDelAsistente | null {
  if (!esRegistro(dicho) || !texto(dicho.id)) return null;
  return {
    tipo: 'asistente',
    clave: `asistente:${dicho.id}`,
    cuando: texto(dicho.fecha) || null,
    id: texto(dicho.id),
    que: texto(dicho.que).slice(0, 300),
    programa: texto(dicho.programa).slice(0, 120),
    renglones: ultimos(dicho.renglones),
    trabajo: texto(dicho.trabajo) || null,
  };
}
