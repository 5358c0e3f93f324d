// Por dónde va la copia de una carpeta: lo que dice el programa que copia, y en qué palabras se cuenta.
import { conComas } from '../../../cimientos/texto/comun/cifras.ts';
import { archivos, peso } from './medidas.ts';

export interface AvanceDeCopia {
  hechos: number;
  /** 0 mientras no se sabe. */
  total: number;
  bytes: number;
  totalBytes: number;
  /** El que se copia ahora. */
  archivo: string | null;
  tamano: number;
  /** Vivía sólo en la nube y lo está bajando. */
  deLaNube: boolean;
  /** Lo que lleva leído de él. */
  leido: number;
  /** Cuándo empezó; 0 si ninguno. */
  desde: number;
  /** Cuántos de los que faltan viven sólo en la nube. */
  nube: { archivos: number; bytes: number } | null;
  /** El último renglón con totales, como vino. */
  texto: string | null;
}

/** Después de esto, el archivo que se está copiando se nombra. */
export const TARDA_MS = 3000;

const NINGUNO = { archivo: null, tamano: 0, deLaNube: false, leido: 0 };

export const avanceVacio = (): AvanceDeCopia => ({
  ...NINGUNO,
  hechos: 0,
  total: 0,
  bytes: 0,
  totalBytes: 0,
  desde: 0,
  nube: null,
  texto: null,
});

type Clase = 'avance' | 'nube' | 'archivo' | 'leyendo';
type Lee = (partes: string[], ahora: number) => Partial<AvanceDeCopia>;

const RENGLONES: readonly (readonly [Clase, RegExp, Lee])[] = [
  [
    'avance',
    /^avance: (\d+) de (\d+) archivos, (\d+) de (\d+) bytes$/,
    ([texto, ...numeros]) => {
      const [hechos, total, bytes, totalBytes] = numeros.map(Number) as [
        number,
        number,
        number,
        number,
      ];
      return { ...NINGUNO, hechos, total, bytes, totalBytes, texto: texto! };
    },
  ],
  [
    'nube',
    /^en la nube: (\d+) archivos, (\d+) bytes$/,
    ([, n, bytes]) => ({ nube: { archivos: Number(n), bytes: Number(bytes) } }),
  ],
  [
    'archivo',
    /^copiando \d+: (.+)$/,
    ([, archivo], ahora) => ({ ...NINGUNO, archivo: archivo!, desde: ahora }),
  ],
  [
    'archivo',
    /^de la nube: (\d+) bytes: (.+)$/,
    ([, tamano, archivo], ahora) => ({
      archivo: archivo!,
      tamano: Number(tamano),
      deLaNube: true,
      leido: 0,
      desde: ahora,
    }),
  ],
  [
    'leyendo',
    /^leyendo: (\d+) de (\d+) bytes$/,
    ([, leido, tamano]) => ({ leido: Number(leido), tamano: Number(tamano) }),
  ],
];

/** Pone al día el avance; contesta qué renglón era, o null si no era de avance. */
export function leerRenglon(renglon: string, va: AvanceDeCopia, ahora = Date.now()): Clase | null {
  for (const [clase, forma, leer] of RENGLONES) {
    const partes = forma.exec(renglon);
    if (!partes) continue;
    Object.assign(va, leer(partes, ahora));
    return clase;
  }
  return null;
}

/** Lo que dijo el programa sin sus renglones de avance, que nombran los archivos del cliente. */
export const sinAvance = (salida: string): string =>
  salida
    .split('\n')
    .filter(renglon => renglon.trim() && !leerRenglon(renglon.trimEnd(), avanceVacio()))
    .join('\n')
    .trim();

export const bytesHechos = ({ bytes, leido, totalBytes }: AvanceDeCopia): number =>
  Math.min(totalBytes, bytes + leido);

export function textoAvance(va: AvanceDeCopia): string | null {
  if (!va.total) return null;
  const cuantos = `Copiando: ${conComas(va.hechos)} de ${archivos(va.total)}`;
  const [lleva, todo] = [peso(bytesHechos(va)), peso(va.totalBytes)];
  return lleva === todo && va.hechos < va.total ? cuantos : `${cuantos} (${lleva} de ${todo})`;
}

const NUBES: readonly (readonly [RegExp, string])[] = [
  [/onedrive|sharepoint/i, 'OneDrive'],
  [/google ?drive|mi unidad|my drive/i, 'Google Drive'],
  [/dropbox/i, 'Dropbox'],
  [/icloud|mobile documents/i, 'iCloud'],
];
const OTRA_NUBE = 'la nube';

/** La nube en la que vive esa carpeta; «la nube» si no es de las conocidas. */
export const nubeDe = (ruta: string): string =>
  NUBES.find(([forma]) => forma.test(ruta))?.[1] ?? OTRA_NUBE;

export const enUnaNube = (ruta: string): boolean => nubeDe(ruta) !== OTRA_NUBE;

export interface ArchivoQueEspera {
  etiqueta: string;
  nombre: string;
  detalle: string;
}

/** El archivo que está deteniendo a los demás, si vale la pena nombrarlo. */
export function archivoQueEspera(
  va: AvanceDeCopia,
  carpeta = '',
  ahora = Date.now(),
): ArchivoQueEspera | null {
  if (!va.archivo || !(va.deLaNube || ahora - va.desde >= TARDA_MS)) return null;
  const conocida = enUnaNube(carpeta);
  const baja = va.deLaNube || conocida;
  const detalle = [
    va.tamano && peso(va.tamano),
    va.tamano && va.leido && `va en ${peso(va.leido)}`,
  ];
  return {
    etiqueta: baja ? `${conocida ? nubeDe(carpeta) : 'La nube'} está bajando` : 'Copiando',
    nombre: va.archivo.split('/').at(-1)!,
    detalle: detalle.filter(Boolean).join(' · '),
  };
}

export interface Ritmo {
  anotar(bytes: number, ahora?: number): void;
  /** Null mientras no hay con qué saberlo. */
  porSegundo(): number | null;
}

const LO_MENOS = 8000;

/** A qué paso va, según el último minuto. */
export function crearRitmo(ventana = 60_000): Ritmo {
  const muestras: [cuando: number, bytes: number][] = [];
  return {
    anotar(bytes, ahora = Date.now()) {
      muestras.push([ahora, bytes]);
      while (muestras.length > 2 && ahora - muestras[1]![0] > ventana) muestras.shift();
    },
    porSegundo() {
      const [primera, ultima] = [muestras[0], muestras.at(-1)];
      if (!primera || !ultima) return null;
      const [ms, bytes] = [ultima[0] - primera[0], ultima[1] - primera[1]];
      return ms < LO_MENOS || bytes <= 0 ? null : bytes / (ms / 1000);
    },
  };
}

function cuantoTarda(segundos: number): string {
  if (segundos < 90) return 'como un minuto';
  if (segundos < 5400) return `unos ${Math.round(segundos / 60)} min`;
  return `unas ${Math.round(segundos / 3600)} h`;
}

export function textoFalta(va: AvanceDeCopia, porSegundo: number | null): string | null {
  const faltan = va.total - va.hechos;
  if (!va.total || faltan <= 0) return null;
  const bytes = Math.max(0, va.totalBytes - va.bytes - va.leido);
  const tiempo = porSegundo && bytes ? ` · ${cuantoTarda(bytes / porSegundo)} a este paso` : '';
  return `${faltan === 1 ? 'Falta' : 'Faltan'} ${archivos(faltan)} (${peso(bytes)})${tiempo}`;
}
