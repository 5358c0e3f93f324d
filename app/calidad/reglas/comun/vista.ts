// Las reglas del despacho, en palabras.
import type { Datos } from '../../../cimientos/nube/comun/registros.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { conMinuscula, diaEnLetra } from '../../../cimientos/texto/comun/fecha.ts';
import {
  BASES_GLOBAL,
  type FraseDeVaremo,
  NIVELES_EJECUCION,
  type Parametros,
  type Pesos,
  type PesosDeVaremo,
  SOBRE_TRIVIAL,
} from './registros.ts';

interface DeQuien {
  quien: string | null;
  /** Qué día, en letra. */
  desde: string | null;
}

const textoONada = (valor: unknown) => (typeof valor === 'string' && valor ? valor : null);
const deQuien = (quien: unknown, desde: unknown): DeQuien => ({
  quien: textoONada(quien),
  desde: diaEnLetra(desde) || null,
});

export const porCiento = (n: number): string =>
  `${n.toLocaleString('es-MX', { maximumFractionDigits: 2 })} %`;

export function textoRango(rango: unknown): string {
  if (!Array.isArray(rango) || rango.length !== 2) return '';
  const [desde, hasta] = rango.map(uno => (typeof uno === 'number' ? porCiento(uno) : null));
  if (desde && hasta) return `de ${desde} a ${hasta}`;
  if (desde) return `desde ${desde}`;
  return hasta ? `hasta ${hasta}` : '';
}

export interface VistaDeParametros extends DeQuien {
  valores: Parametros;
  renglones: readonly { que: string; cuanto: string }[];
  bases: typeof BASES_GLOBAL;
  niveles: typeof NIVELES_EJECUCION;
  sobre: typeof SOBRE_TRIVIAL;
}

function renglonesDe(valores: Parametros): VistaDeParametros['renglones'] {
  const { global = {}, ejecucion = {}, trivial, trivial_sobre: sobre, umbral_baja } = valores;
  const delTrivial = textoRango(trivial);
  return [
    ...BASES_GLOBAL.map(base => ({
      que: `Global, sobre ${conMinuscula(base)}`,
      cuanto: textoRango(global[base]),
    })),
    ...NIVELES_EJECUCION.map(nivel => {
      const cuanto = textoRango(ejecucion[nivel]);
      return {
        que: `Ejecución, con riesgo ${nivel.toLowerCase()}`,
        cuanto: cuanto && `${cuanto} de la global`,
      };
    }),
    delTrivial
      ? { que: 'El trivial', cuanto: `${delTrivial}${sobre ? ` de ${sobre}` : ''}` }
      : { que: 'El trivial se calcula sobre', cuanto: sobre ?? '' },
    {
      que: 'Una baja de la global que pide revisar la ejecución',
      cuanto: typeof umbral_baja === 'number' ? `${porCiento(umbral_baja)} o más` : '',
    },
  ].filter(({ cuanto }) => cuanto);
}

/** Null con una nube que todavía no sabe de ellos. */
export function vistaParametros(politicas: Datos): VistaDeParametros | null {
  if (!('parametros' in politicas)) return null;
  const { parametros, parametros_quien, parametros_desde } = politicas;
  const valores: Parametros = esRegistro(parametros) ? parametros : {};
  return {
    valores,
    renglones: renglonesDe(valores),
    bases: BASES_GLOBAL,
    niveles: NIVELES_EJECUCION,
    sobre: SOBRE_TRIVIAL,
    ...deQuien(parametros_quien, parametros_desde),
  };
}

export interface VistaDePesos extends DeQuien {
  senales: readonly { senal: string; peso: number; varemo: number; porQue: string }[];
  alto: number;
  altoVaremo: number;
  porQueAlto: string;
  /** El despacho puso alguno. */
  delDespacho: boolean;
}

const entero = (valor: unknown): number | null =>
  Number.isInteger(valor) ? (valor as number) : null;

export function vistaPuntaje(
  politicas: Datos,
  deVaremo: PesosDeVaremo | null,
): VistaDePesos | null {
  if (!('puntaje' in politicas) || !deVaremo || deVaremo.senales.length === 0) return null;
  const suyo: Pesos = esRegistro(politicas.puntaje) ? politicas.puntaje : {};
  const pesos: Readonly<Record<string, unknown>> = esRegistro(suyo.pesos) ? suyo.pesos : {};
  const delDespacho = Object.keys(pesos).length > 0 || entero(suyo.alto) !== null;
  return {
    senales: deVaremo.senales.map(({ senal, peso, por_que }) => ({
      senal,
      varemo: peso,
      porQue: por_que,
      peso: (Object.hasOwn(pesos, senal) ? entero(pesos[senal]) : null) ?? peso,
    })),
    alto: entero(suyo.alto) ?? deVaremo.alto,
    altoVaremo: deVaremo.alto,
    porQueAlto: deVaremo.por_que_alto ?? '',
    delDespacho,
    ...(delDespacho
      ? deQuien(politicas.puntaje_quien, politicas.puntaje_desde)
      : { quien: null, desde: null }),
  };
}

export interface VistaDeFrases {
  puede: boolean;
  lista: readonly {
    clave: string;
    titulo: string;
    deVaremo: string;
    /** El despacho puso la suya. */
    propia: boolean;
    texto: string;
  }[];
}

export interface VistaDeReglas extends DeQuien {
  aprobarPlaneacion: boolean;
  fijarVersion: boolean;
  filtrosPolizas: boolean;
  pasa: string | null;
  puede: boolean;
  parametros: VistaDeParametros | null;
  puntaje: VistaDePesos | null;
}

export interface DeVaremo {
  /** Null con su candado cerrado. */
  pesos: PesosDeVaremo | null;
  frases: readonly FraseDeVaremo[];
}

/** Lo que la hoja «Tu cuenta» dice de las reglas; null con una nube que todavía no sabe de ellas. */
export function vistaReglas(
  datos: Datos,
  { pesos, frases }: DeVaremo,
): { reglas: VistaDeReglas | null; frases: VistaDeFrases | null } {
  const { politicas } = datos;
  if (!esRegistro(politicas) || typeof politicas.aprobar_planeacion !== 'boolean')
    return { reglas: null, frases: null };
  const puede = datos.politicas_puede === true;
  const propias = esRegistro(politicas.frases) ? politicas.frases : {};
  return {
    reglas: {
      aprobarPlaneacion: politicas.aprobar_planeacion,
      fijarVersion: politicas.fijar_version === true,
      filtrosPolizas: politicas.filtros_polizas !== false,
      pasa: textoONada(politicas.pasa),
      puede,
      parametros: vistaParametros(politicas),
      puntaje: vistaPuntaje(politicas, pesos),
      ...deQuien(politicas.quien, politicas.desde),
    },
    frases:
      frases.length === 0
        ? null
        : {
            puede,
            lista: frases.map(({ clave, titulo, texto }) => {
              const suya = Object.hasOwn(propias, clave) ? textoONada(propias[clave])?.trim() : '';
              return {
                clave,
                titulo,
                deVaremo: texto,
                propia: Boolean(suya),
                texto: suya || texto,
              };
            }),
          },
  };
}
