// Si cada cuenta importante se revisó todo el año: lo decide el programa, aquí sólo se toma lo que tiene su forma.
import { esRegistro, registros } from '../../../cimientos/nucleo/comun/formas.ts';

export interface CuentaDelAno {
  /** Su número y su nombre: «1102 Bancos». */
  cuenta: string;
  /** La clave del área que la revisa. */
  rubro: string | null;
  /** Por qué es importante. */
  razon: string | null;
  cubierta: boolean;
  texto: string;
  /** Qué meses revisó cada papel, o qué le falta. */
  papeles: { papel: string; texto: string }[];
}

export interface Cobertura {
  sinVisitas: boolean;
  texto: string;
  total: number;
  conHueco: number;
  cuentas: CuentaDelAno[];
  markdown: string;
}

const texto = (dicho: unknown): string => (typeof dicho === 'string' ? dicho : '');
const numero = (dicho: unknown): number => (typeof dicho === 'number' ? dicho : 0);

const laCuenta = (dicha: Readonly<Record<string, unknown>>): CuentaDelAno => ({
  cuenta: texto(dicha.cuenta),
  rubro: dicha.rubro == null ? null : String(dicha.rubro),
  razon: texto(dicha.razon) || null,
  cubierta: dicha.cubierta === true,
  texto: texto(dicha.texto),
  papeles: registros(dicha.papeles).map(uno => ({
    papel: texto(uno.papel),
    texto: texto(uno.texto) || 'sin periodo',
  })),
});

export function verCobertura({ cobertura }: Readonly<Record<string, unknown>>): Cobertura | null {
  if (!esRegistro(cobertura)) return null;
  return {
    sinVisitas: cobertura.estado === 'sin_visitas',
    texto: texto(cobertura.texto),
    markdown: texto(cobertura.markdown),
    total: numero(cobertura.total),
    conHueco: numero(cobertura.con_hueco),
    cuentas: registros(cobertura.cuentas).map(laCuenta),
  };
}
