// Lo que la empresa no ha corregido, de lo que contesta el calendario.
import { esRegistro, registros } from '../../../cimientos/nucleo/comun/formas.ts';
import {
  palabra,
  palabraONada,
  type QuienFirma,
  quienFirma,
  yaSeFecho,
} from '../../piezas/comun/firma.ts';

export interface ConclusionDelSocio {
  conclusion: string;
  nombre: string | null;
  personaId: string | null;
  fecha: string | null;
  aDistancia: boolean;
}

export interface Incorrecciones {
  /** Solas o juntas, pasan la materialidad. */
  pasan: boolean;
  /** Todavía no se decide contra qué se miden. */
  sinMaterialidad: boolean;
  texto: string;
  lista: { nombre: string; texto: string }[];
  impide: string | null;
  socio: string | null;
  fechado: boolean;
  firma: QuienFirma | null;
  socioConclusion: ConclusionDelSocio | null;
  /** De lo que se lee antes de concluir. */
  huella: string | null;
}

const delSocio = (dicha: unknown): ConclusionDelSocio | null =>
  esRegistro(dicha) && palabra(dicha.conclusion)
    ? {
        conclusion: palabra(dicha.conclusion),
        nombre: palabraONada(dicha.nombre),
        personaId: palabraONada(dicha.persona_id),
        fecha: palabraONada(dicha.fecha),
        aDistancia: dicha.a_distancia === true,
      }
    : null;

export function verIncorrecciones(
  calendario: Readonly<Record<string, unknown>>,
): Incorrecciones | null {
  const { incorrecciones: suyas } = calendario;
  if (!esRegistro(suyas) || !palabra(suyas.texto)) return null;
  return {
    pasan: suyas.situacion === 'pasan',
    sinMaterialidad: suyas.situacion === 'sin_materialidad',
    texto: palabra(suyas.texto),
    lista: registros(suyas.lista).map(una => ({
      nombre: palabra(una.nombre),
      texto: palabra(una.texto),
    })),
    impide: palabraONada(suyas.impide),
    socio: palabraONada(suyas.socio),
    fechado: yaSeFecho(calendario),
    firma: quienFirma(suyas.firma),
    socioConclusion: delSocio(suyas.socio_conclusion),
    huella: palabraONada(suyas.huella),
  };
}
