// Si las carpetas caben en el disco antes de copiarlas.
import { enUnaNube } from './avance.ts';
import { archivos, peso } from './medidas.ts';

interface Suma {
  archivos: number;
  bytes: number;
}

/** Lo que contesta el programa que copia cuando sólo pesa una carpeta. */
export interface PesoDeCarpeta extends Suma {
  pesar: true;
  /** Lo que todavía no está en la copia, y cuánto de eso vive sólo en la nube. */
  faltan: Suma;
  en_la_nube: Suma;
  libre?: { copia?: number; original?: number; mismo_disco?: boolean };
}

/** Primero lo que pesa menos. */
export const POR_PESAR = ['equipo', 'legajo', 'cliente'] as const;
export type RolPesado = (typeof POR_PESAR)[number];
export type Pesos = Partial<Record<RolPesado, PesoDeCarpeta | null>>;

export interface PesoDeRol extends Suma {
  faltan: Suma;
  nube: Suma;
}

export interface Espacio {
  roles: Partial<Record<RolPesado, PesoDeRol>>;
  /** En el disco más justo. */
  necesita: number;
  libre: number | null;
  /** Lo que ocupan las copias, y lo que la nube baja al mismo disco para que se puedan copiar. */
  copia: number;
  nube: number;
  cabe: boolean;
  /** El más justo no es el de las copias, sino el de una carpeta de la nube. */
  otroDisco: boolean;
  /** Lo que hay que liberar. */
  falta: number;
}

/** Lo que se deja libre de más. */
export const MARGEN = 500_000_000;

const menor = (numeros: readonly (number | undefined)[]): number | null => {
  const sabidos = numeros.filter(n => n !== undefined);
  return sabidos.length > 0 ? Math.min(...sabidos) : null;
};

export function espacio(pesos: Pesos): Espacio {
  const hay = POR_PESAR.flatMap(rol => {
    const suyo = pesos[rol];
    return suyo?.pesar ? [{ rol, ...suyo }] : [];
  });
  const suma = (de: typeof hay, cual: 'faltan' | 'en_la_nube') =>
    de.reduce((total, uno) => total + uno[cual].bytes, 0);
  // Lo que baja la nube ocupa en su propio disco; si no se sabe cuál es, cuenta en el de las copias.
  const enOtro = hay.filter(
    ({ libre, en_la_nube }) =>
      !libre?.mismo_disco && libre?.original !== undefined && en_la_nube.bytes > 0,
  );
  const copia = suma(hay, 'faltan');
  const nube = suma(
    hay.filter(uno => !enOtro.includes(uno)),
    'en_la_nube',
  );
  let necesita = copia + nube;
  let libre = menor(hay.map(uno => uno.libre?.copia));
  const delOtro = {
    necesita: suma(enOtro, 'en_la_nube'),
    libre: menor(enOtro.map(u => u.libre?.original)),
  };
  const otroDisco =
    delOtro.libre !== null &&
    (libre === null || delOtro.libre - delOtro.necesita < libre - necesita);
  if (otroDisco) ({ necesita, libre } = delOtro);
  const cabe = libre === null || libre - necesita >= MARGEN;
  return {
    roles: Object.fromEntries(
      hay.map(({ rol, archivos, bytes, faltan, en_la_nube }) => [
        rol,
        { archivos, bytes, faltan, nube: en_la_nube },
      ]),
    ),
    necesita,
    libre,
    copia,
    nube,
    cabe,
    otroDisco,
    falta: cabe ? 0 : Math.max(0, necesita + MARGEN - libre!),
  };
}

/** «1,279 archivos · 1.9 GB · todo en la nube». */
export function textoPeso(suyo: PesoDeRol | undefined): string | null {
  if (!suyo?.archivos) return null;
  const { faltan, nube } = suyo;
  const toda = nube.archivos >= faltan.archivos && faltan.archivos >= suyo.archivos;
  const enNube = nube.archivos > 0 && (toda ? 'todo en la nube' : `${peso(nube.bytes)} en la nube`);
  return [archivos(suyo.archivos), peso(suyo.bytes), enNube].filter(Boolean).join(' · ');
}

export interface TextoDeEspacio {
  tono: 'bien' | 'falta';
  etiqueta: string;
  texto: string;
  /** Cómo se libera, y qué pasa si se copia de todos modos. */
  como?: string;
  riesgo?: string;
}

const LIBERAR = {
  windows:
    'Vacía la Papelera de reciclaje; o en el Explorador, con clic derecho en una carpeta de OneDrive que no uses, “Liberar espacio”.',
  mac: 'Vacía la Papelera; o en el Finder, con clic derecho en una carpeta de OneDrive que no uses, “Liberar espacio”.',
};
const RIESGO =
  'Si copias de todos modos y el disco se llena, la copia se detiene a medias: lo ya copiado queda a salvo, y al volver a copiar sigue donde se quedó.';

export function textoEspacio(cual: Espacio | null, windows: boolean): TextoDeEspacio | null {
  if (!cual || cual.libre === null) return null;
  const [necesita, libre, falta] = [cual.necesita, cual.libre, cual.falta].map(peso);
  if (cual.cabe) {
    if (!cual.necesita || cual.otroDisco) return null;
    const texto = `estas carpetas ocupan ${necesita} en tu compu y te quedan ${libre} libres.`;
    return { tono: 'bien', etiqueta: 'Espacio:', texto };
  }
  const juntas = cual.nube
    ? ` (${peso(cual.copia)} de la copia y ${peso(cual.nube)} que la nube baja para copiarla)`
    : '';
  return {
    tono: 'falta',
    etiqueta: 'No alcanza el espacio:',
    texto: cual.otroDisco
      ? `para copiar estas carpetas, la nube baja ${necesita} al disco donde tiene su carpeta, y ahí sólo quedan ${libre} libres. Libera al menos ${falta} en ese disco y vuelve a revisar.`
      : `estas carpetas ocupan ${necesita} en tu compu${juntas} y sólo te quedan ${libre} libres. Libera al menos ${falta} y vuelve a revisar.`,
    como: windows ? LIBERAR.windows : LIBERAR.mac,
    riesgo: RIESGO,
  };
}

/** En Windows, lo que pregunta el sistema mientras la nube baja los archivos. */
export const avisoWindows = (
  windows: boolean,
  nube: Suma | null,
  rutas: readonly string[],
): { etiqueta: string; texto: string } | null =>
  windows && ((nube?.archivos ?? 0) > 0 || rutas.some(enUnaNube))
    ? {
        etiqueta: 'Si Windows avisa “Descargas automáticas de archivos”:',
        texto: 'no piques “Cancelar descarga”. Es Varemo, copiando tu carpeta.',
      }
    : null;
