// La empresa contra su giro: cada indicador con lo típico, lo suyo y qué esperar en su analítico.
import { esRegistro, registros } from '../../../cimientos/nucleo/comun/formas.ts';
import {
  deDondeSale,
  enDosFrases,
  esNumero,
  forma,
  formaFina,
  loQueFalta,
  rangoFino,
} from './formas.ts';

type Registro = Readonly<Record<string, unknown>>;
export type Renglon = readonly [etiqueta: string, texto: string];
export type Tono = 'listo' | 'espera' | '';

export interface Indicador {
  clave: string;
  nombre: string;
  tono: Tono;
  chip: string;
  renglones: Renglon[];
  nota: string;
}

export interface Opcion {
  estrato: string;
  texto: string;
}

export type Tamano =
  | { sabido: false; texto: string; opciones: Opcion[] }
  | {
      sabido: true;
      estrato: string;
      /** “de 11 a 50 personas”. */
      palabras: string;
      de: string;
      fuente: string;
      aviso: string;
      opciones: Opcion[];
      cambiar: boolean;
    };

export interface Sector {
  estado: string;
  texto: string;
  giro: { codigo: string; nombre: string; fuente: string } | null;
  /** El crédito al INEGI, que piden los términos de sus datos. */
  fuente: string;
  /** El archivo de donde salieron las cifras de la empresa. */
  cifrasDe: string | null;
  filas: Indicador[];
  tamano: Tamano | null;
  sector?: { codigo: string; nivel: string; nombre: string; mismo: boolean } | null;
  fuera?: number;
}

export const palabra = (valor: unknown): string => (valor == null ? '' : String(valor).trim());

const SIN_INDICADORES = ['sin_giro', 'sin_tabla', 'sin_sector'];
const iguales = {
  dentro: ['listo', 'En lo típico'],
  sin_cifra: ['', 'Falta su cifra'],
  sin_rango: ['', 'Sólo el del país'],
} as const;
type Pastillas = Readonly<Record<string, readonly [Tono, string]>>;
const DEL_GIRO: Pastillas = {
  ...iguales,
  arriba: ['espera', 'Arriba del giro'],
  abajo: ['espera', 'Abajo del giro'],
};
/** Puede estar dentro de lo típico de todo el giro y fuera de lo de su tamaño: no nombra contra qué. */
const DE_SU_TAMANO: Pastillas = {
  ...iguales,
  arriba: ['espera', 'Arriba de lo típico'],
  abajo: ['espera', 'Abajo de lo típico'],
};

function conElPais(texto: string, pais: unknown, como: unknown): string {
  const valor = forma(pais, como);
  return esNumero(pais) && texto !== valor ? `${texto} (en el país, ${valor})` : texto;
}

/** Si la empresa y la orilla que pasó se leen iguales, las dos llevan más decimales. */
function hacenFaltaDecimales(uno: Registro, contra: Registro): boolean {
  const orilla =
    uno.estado === 'arriba' ? contra.p75 : uno.estado === 'abajo' ? contra.p25 : undefined;
  const todas = [orilla, uno.empresa, contra.p25, contra.p75];
  return todas.every(esNumero) && forma(uno.empresa, uno.forma) === forma(orilla, uno.forma);
}

function verIndicador(uno: Registro, sinCifras: boolean): Indicador {
  const { empresa, anterior, forma: como } = uno;
  const deSuTamano = uno.contra === 'tamano';
  const suyo = esRegistro(uno.tamano) && typeof uno.tamano.texto === 'string' ? uno.tamano : null;
  const contra = deSuTamano && suyo ? suyo : uno;
  const fina = !sinCifras && hacenFaltaDecimales(uno, contra);
  const escribir = fina ? formaFina : forma;
  const rango = (de: Registro, texto: unknown) =>
    conElPais(
      fina && de === contra ? rangoFino(de.p25, de.p75, como) : palabra(texto),
      de.pais,
      como,
    );

  const renglones: Renglon[] = [];
  if (suyo) {
    const donde = palabra(suyo.donde);
    renglones.push(['Las de su tamaño', `${rango(suyo, suyo.texto)}${donde && `, ${donde}`}`]);
  }
  renglones.push([suyo ? 'Todo el giro' : 'El giro', rango(uno, uno.giro_texto)]);
  if (!sinCifras) {
    if (esNumero(empresa)) {
      const antes = esNumero(anterior) ? ` (el año anterior, ${escribir(anterior, como)})` : '';
      renglones.push(['La empresa', `${escribir(empresa, como)}${antes}`]);
    }
    const lectura = palabra(uno.lectura);
    renglones.push(
      uno.estado === 'sin_cifra'
        ? ['Qué falta', loQueFalta(palabra(uno.falta), lectura)]
        : ['Qué esperar', enDosFrases(lectura)],
    );
  }
  const pastillas = deSuTamano ? DE_SU_TAMANO : DEL_GIRO;
  const [tono, chip] = (!sinCifras && pastillas[palabra(uno.estado)]) || (['', ''] as const);
  const [clave, nombre, nota] = [uno.clave, uno.nombre, uno.nota].map(palabra) as [
    string,
    string,
    string,
  ];
  return { clave, nombre, tono, chip, renglones, nota };
}

export function tamanoParaVer(dicho: unknown): Tamano | null {
  if (!esRegistro(dicho)) return null;
  const opciones = registros(dicho.pregunta)
    .map(({ estrato, texto }) => ({ estrato: palabra(estrato), texto: palabra(texto) }))
    .filter(({ estrato }) => estrato);
  const estrato = palabra(dicho.estrato);
  if (!estrato) return { sabido: false, texto: palabra(dicho.texto), opciones };
  return {
    sabido: true,
    estrato,
    palabras: palabra(dicho.palabras),
    de: deDondeSale(palabra(dicho.de)),
    fuente: palabra(dicho.fuente),
    aviso: palabra(dicho.aviso),
    opciones,
    cambiar: opciones.length > 0,
  };
}

export function sectorParaVer(dicho: unknown): Sector | null {
  if (!esRegistro(dicho) || !dicho.estado) return null;
  const { giro, sector } = dicho;
  const estado = palabra(dicho.estado);
  const base: Sector = {
    estado,
    texto: palabra(dicho.texto),
    giro: esRegistro(giro)
      ? { codigo: palabra(giro.scian), nombre: palabra(giro.nombre), fuente: palabra(giro.fuente) }
      : null,
    fuente: palabra(dicho.fuente),
    cifrasDe: palabra(dicho.cifras_de) || null,
    filas: [],
    tamano: null,
  };
  if (SIN_INDICADORES.includes(estado)) return base;
  return {
    ...base,
    sector: esRegistro(sector)
      ? {
          codigo: palabra(sector.codigo),
          nivel: palabra(sector.nivel),
          nombre: palabra(sector.nombre),
          mismo: Boolean(sector.mismo),
        }
      : null,
    fuera: esNumero(dicho.fuera) ? dicho.fuera : 0,
    tamano: tamanoParaVer(dicho.tamano),
    filas: registros(dicho.indicadores)
      .filter(({ clave }) => clave)
      .map(uno => verIndicador(uno, estado === 'sin_cifras')),
  };
}
