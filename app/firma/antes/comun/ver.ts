// Lo que no deja fechar el informe, lo que quien firma sabe antes y las correcciones que le tocan.
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';

export interface AntesDeFirmar {
  /** El informe ya se fechó: nada de lo que falte lo detiene. */
  fechado: boolean;
  /** Frases del programa, en minúscula y sin punto. */
  impide: string[];
  mas: string[];
  /** Los números de las correcciones que esperan su decisión, y de las que entraron con su fundamento. */
  esperaSocio: string[];
  pesan: string[];
  porSaber: string[];
}

const textos = (dicho: unknown): string[] =>
  Array.isArray(dicho) ? dicho.filter((uno): uno is string => typeof uno === 'string') : [];

export function verAntes(calendario: Readonly<Record<string, unknown>>): AntesDeFirmar | null {
  const dicho = calendario.antes_de_firmar;
  if (!esRegistro(dicho)) return null;
  return {
    fechado: dicho.fechado === true,
    impide: textos(dicho.impide),
    mas: textos(dicho.mas),
    esperaSocio: textos(dicho.espera_socio),
    pesan: textos(dicho.pesan),
    porSaber: textos(dicho.por_saber),
  };
}
