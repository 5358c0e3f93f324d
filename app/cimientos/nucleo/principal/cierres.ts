// Por qué se cerró la aplicación las últimas veces, para cuando alguien diga que se le cerró sola.

export const MOTIVOS = {
  persona: 'Lo cerró la persona (⌘Q o “Salir”)',
  ventana: 'Lo cerró la persona con la X de la ventana',
  apagado: 'Se apagó o se reinició la compu',
  sesion: 'Se cerró la sesión de Windows',
  actualizacion: 'Se cerró para actualizarse',
  falla: 'Se cayó: no salió bien',
  compu: 'La compu se apagó o se reinició con Varemo abierto, sin avisar',
} as const;
export type Motivo = keyof typeof MOTIVOS;

/** En la Mac, cerrar la ventana no cierra la aplicación: se dice una vez. */
export const AVISO_X = {
  titulo: 'Varemo sigue abierto',
  texto:
    'Cerrar la ventana no lo detiene: sigue en el Dock, y lo que está trabajando sigue. Para cerrarlo, ⌘Q (o Varemo › Salir de Varemo).',
  botones: ['Entendido', 'Salir de Varemo'],
} as const;

export const TOPE = 30;

export interface Cierre {
  cuando: string;
  motivo: string;
  version: string;
  /** Cuántos segundos estuvo abierta. */
  abierta?: number;
  /** En ese cierre se instaló una versión nueva. */
  actualiza?: true;
}

export interface Cierres {
  /** El más nuevo primero. */
  cierres?: Cierre[];
  x?: { visto: boolean; fecha: string };
  [otra: string]: unknown;
}

/** Lo que deja una corrida mientras vive; `limpia` dice si acabó bien. */
export interface MarcaDeCorrida {
  inicio: string;
  latido: string;
  version: string;
  limpia: boolean;
  apagado?: true;
  error?: string;
}

const esMotivo = (motivo: string): motivo is Motivo => Object.hasOwn(MOTIVOS, motivo);
const lista = (registro: Cierres | null) =>
  Array.isArray(registro?.cierres) ? registro.cierres.filter(Boolean) : [];

export const avisaLaX = (registro: Cierres | null): boolean => !registro?.x?.visto;

export const conLaXVista = (registro: Cierres | null, ahora = new Date()): Cierres => ({
  ...registro,
  x: { visto: true, fecha: ahora.toISOString() },
});

interface OpcionesAnotar {
  ahora?: Date;
  version?: string;
  /** En milisegundos. */
  abierta?: number | undefined;
  actualiza?: boolean;
}

export function anotar(
  registro: Cierres | null,
  motivo: string,
  { ahora = new Date(), version = '', abierta, actualiza = false }: OpcionesAnotar = {},
): Cierres {
  if (!esMotivo(motivo)) return registro ?? {};
  const cierre: Cierre = {
    cuando: ahora.toISOString(),
    motivo,
    version,
    ...(abierta !== undefined && abierta >= 0 && { abierta: Math.round(abierta / 1000) }),
    ...(actualiza && { actualiza }),
  };
  return { ...registro, cierres: [cierre, ...lista(registro)].slice(0, TOPE) };
}

/** Cómo acabó la corrida anterior, si nadie lo alcanzó a anotar. */
export function alAbrir(
  antes: Partial<MarcaDeCorrida> | null,
  { arranque = 0 } = {},
):
  | (Required<Pick<OpcionesAnotar, 'ahora' | 'version'>> & { motivo: Motivo; abierta: number })
  | null {
  if (!antes?.inicio || !antes.latido || antes.limpia) return null;
  const latido = Date.parse(antes.latido);
  if (Number.isNaN(latido)) return null;
  return {
    motivo: arranque > latido ? 'compu' : 'falla',
    ahora: new Date(latido),
    version: String(antes.version ?? ''),
    abierta: Math.max(0, latido - Date.parse(antes.inicio) || 0),
  };
}

const frase = (motivo: string) => (esMotivo(motivo) ? MOTIVOS[motivo] : motivo);

/** Los últimos cierres, uno por renglón. */
export const paraVer = (registro: Cierres | null, cuantos = 10): string[] =>
  lista(registro)
    .slice(0, cuantos)
    .map(({ cuando, version, motivo, actualiza, abierta }) => {
      const instalo = actualiza ? ' (se instaló la versión nueva)' : '';
      const tiempo = abierta === undefined ? '' : ` · abierta ${Math.round(abierta / 60)} min`;
      const dia = String(cuando).slice(0, 16).replace('T', ' ');
      return `${dia} · ${version || 'sin versión'} · ${frase(motivo)}${instalo}${tiempo}`;
    });

/** Para el diagnóstico que sale de la compu: sin fechas ni cifras. */
export function resumen(registro: Cierres | null, cuantos = 5): string {
  const frases = lista(registro)
    .filter(c => esMotivo(c.motivo))
    .slice(0, cuantos)
    .map(c => `${frase(c.motivo)}${c.actualiza ? ', y se instaló la versión nueva' : ''}`);
  return frases.length > 0 ? `De la más reciente a la más vieja: ${frases.join('; ')}.` : '';
}
