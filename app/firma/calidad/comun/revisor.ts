// Lo que acompaña a la revisión de calidad: los puntos del revisor, el equipo y su tiempo, los años del socio que firma y
// las juntas cortas.

import { esRegistro, textos } from '../../../cimientos/nucleo/comun/formas.ts';
import { diaEnLetra } from '../../../cimientos/texto/comun/fecha.ts';
import { sinPunto } from '../../../cimientos/texto/comun/frases.ts';
import { palabra, palabraONada } from '../../piezas/comun/firma.ts';

export type Dicho = Readonly<Record<string, unknown>>;

export interface Hecho {
  quien: string;
  /** En palabras; vacía si no se sabe. */
  fecha: string;
}

/** Cambia si cambia lo que se lee: con ella se manda lo que la persona tuvo a la vista. */
export interface ConHuella {
  huella: string | null;
}

export interface PuntoDeCalidad extends ConHuella {
  clave: string;
  titulo: string;
  /** En qué parte de la aplicación se ve. */
  donde: string;
  /** Lo que ya hay de eso. */
  texto: string;
  /** «sin_revisar», «revisado» o «cambio», si después de revisarse ya es otra cosa. */
  estado: string;
  veces: number;
  ultima: (Hecho & { nota: string }) | null;
}

export interface EquipoDeCalidad extends ConHuella {
  vigente: boolean;
  cambio: boolean;
  texto: string;
  gente: string[];
  /** Para cuándo es el informe, en palabras. */
  informe: string;
  /** `desde`: el año desde el que el socio dice que firma esta empresa. */
  confirmado: (Hecho & { desde: number | null }) | null;
}

export interface Familiaridad extends ConHuella {
  socio: string;
  anos: number;
  desde: number | null;
  /** Son tantos que la relación tiene su propia tarjeta. */
  aviso: boolean;
  texto: string;
  fundamento: string;
  /** Por dónde se salió de la amenaza sin rotar. */
  salida: 'revision' | 'no_hace_falta' | null;
  revisor: string | null;
  personaId: string | null;
  decision: (Hecho & { razon: string }) | null;
  fundamentoSalidas: string;
}

export interface JuntaDelEquipo {
  momento: 'riesgos' | 'pruebas';
  titulo: string;
  toca: boolean;
  platicar: string[];
  hecha: (Hecho & { asistieron: string; minuta: string }) | null;
}

/** Cada uno es null si el calendario no lo trae. */
export interface DelRevisor {
  puntos: PuntoDeCalidad[] | null;
  equipo: EquipoDeCalidad | null;
  familiaridad: Familiaridad | null;
  juntas: JuntaDelEquipo[] | null;
}

export const hechoPor = ({ quien, fecha }: Dicho): Hecho => ({
  quien: palabra(quien),
  fecha: diaEnLetra(palabra(fecha)),
});

export const siHay = <T>(valor: unknown, ver: (dicho: Dicho) => T): T | null =>
  esRegistro(valor) ? ver(valor) : null;

const registros = (valor: unknown): Dicho[] | null =>
  Array.isArray(valor) ? valor.filter(esRegistro) : null;

export const id = (valor: unknown): string | null =>
  valor === null || valor === undefined || valor === '' ? null : String(valor);

/** Un año, o cuántos; null si no es un número o es cero. */
const cifra = (valor: unknown): number | null => Number(valor) || null;

const huella = ({ huella: suya }: Dicho): ConHuella => ({ huella: palabraONada(suya) });

function verPunto(punto: Dicho): PuntoDeCalidad {
  const revisiones = registros(punto.revisiones) ?? [];
  return {
    clave: String(punto.clave),
    titulo: palabra(punto.titulo),
    donde: palabra(punto.donde),
    texto: palabra(punto.texto),
    estado: palabra(punto.estado) || 'sin_revisar',
    veces: revisiones.length,
    ...huella(punto),
    ultima: siHay(revisiones.at(-1), una => ({ ...hechoPor(una), nota: palabra(una.nota) })),
  };
}

const verEquipo = (equipo: Dicho): EquipoDeCalidad => ({
  vigente: equipo.vigente === true,
  cambio: equipo.cambio === true,
  texto: palabra(equipo.texto),
  gente: textos(equipo.gente),
  informe: diaEnLetra(palabra(equipo.informe)),
  ...huella(equipo),
  confirmado: siHay(equipo.confirmado, suyo => ({ ...hechoPor(suyo), desde: cifra(suyo.desde) })),
});

function verFamiliaridad(suya: Dicho): Familiaridad {
  const { salida } = suya;
  const fundamento = palabra(suya.fundamento);
  return {
    socio: palabra(suya.socio) || 'El socio que firma',
    anos: cifra(suya.anos) ?? 0,
    desde: cifra(suya.desde),
    aviso: suya.aviso === true,
    texto: palabra(suya.texto),
    fundamento: fundamento && `${sinPunto(fundamento)}.`,
    // Rotar no se anota aquí: con otro socio, los años se cuentan otra vez.
    salida: salida === 'revision' || salida === 'no_hace_falta' ? salida : null,
    revisor: palabraONada(suya.revisor),
    personaId: id(suya.persona_id),
    ...huella(suya),
    decision: siHay(suya.decision, una => ({ ...hechoPor(una), razon: palabra(una.razon) })),
    fundamentoSalidas: palabra(suya.fundamento_salidas),
  };
}

const verJunta = (junta: Dicho): JuntaDelEquipo => ({
  momento: junta.momento === 'pruebas' ? 'pruebas' : 'riesgos',
  titulo: palabra(junta.titulo),
  toca: junta.toca === true,
  platicar: textos(junta.platicar),
  hecha: siHay(junta.hecha, una => ({
    ...hechoPor(una),
    asistieron: palabra(una.asistieron),
    minuta: palabra(una.minuta),
  })),
});

export function revisorParaVer({ puntos, equipo, familiaridad, juntas }: Dicho): DelRevisor {
  return {
    puntos:
      registros(puntos)
        ?.filter(punto => id(punto.clave))
        .map(verPunto) ?? null,
    equipo: siHay(equipo, verEquipo),
    familiaridad: siHay(familiaridad, verFamiliaridad),
    juntas: (esRegistro(juntas) && registros(juntas.juntas)?.map(verJunta)) || null,
  };
}
