// La revisión de calidad de una auditoría, en palabras. Quién puede cada cosa lo decide el plugin; aquí sólo se lee.
import { esRegistro, textos } from '../../../cimientos/nucleo/comun/formas.ts';
import { palabra, palabraONada } from '../../piezas/comun/firma.ts';
import {
  type ConHuella,
  type DelRevisor,
  type Dicho,
  type Hecho,
  hechoPor,
  id,
  revisorParaVer,
  siHay,
} from './revisor.ts';

export interface Persona {
  personaId: string;
  nombre: string;
}

export interface DecisionDeCalidad extends Hecho {
  lleva: boolean;
  razon: string;
  revisor: Persona | null;
  /** Va contra lo que la aplicación proponía. */
  contraVaremo: boolean;
  aDistancia: boolean;
}

export interface Planeacion extends ConHuella {
  /** El despacho pide que el socio que firma la apruebe. */
  politica: boolean;
  vigente: boolean;
  /** Cambió desde que se aprobó. */
  cambio: boolean;
  falta: string[];
  aprobada: Hecho | null;
  /** En pesos. */
  materialidad: { global?: number; ejecucion?: number };
  /** Cuántos significativos. */
  riesgos: number;
  /** Cuántos papeles tiene el programa de trabajo. */
  programa: number;
}

export interface QualityReviewView extends DelRevisor, ConHuella {
  /** «por_decidir», «en_revision», «terminada» o «no_lleva». */
  situacion: string;
  tono: '' | 'listo' | 'espera';
  chip: string;
  texto: string;
  impide: string | null;
  /** El informe ya se fechó: de aquí nada se puede cambiar. */
  fechado: boolean;
  /** Salvo la revisión: se fechó sin saber que ya se había decidido, y se termina antes de cerrar el legajo. */
  abierta: boolean;
  /** Por qué, en una frase; también con el legajo ya cerrado. */
  sinElla: string | null;
  /** Quien firma no aceptó el encargo: mientras siga así, nada de aquí le espera a nadie. */
  sinEncargo: boolean;
  propuesta: { lleva: boolean; texto: string; razones: string[] };
  socioFirma: Persona | null;
  /** Quien la firmaba, si ya no es socio; vacío si no es el caso. */
  firmaba: string;
  decision: DecisionDeCalidad | null;
  /** `sinMarcar`: los puntos que quedaron sin revisar; `anoto`: quién, de lo de alguien de fuera. */
  terminada: (Hecho & { conclusion: string; sinMarcar: string[] | null; anoto: string }) | null;
  /** Quién no la puede revisar: quien la firma, quien la firmó (y en qué año) y su equipo. */
  excluye: { firma: string | null; antes: Record<string, unknown>; equipo: string[] };
  planeacion: Planeacion;
}

type Suya = Pick<QualityReviewView, 'chip' | 'tono'>;

/** Lo de la revisión todavía se decide. */
export const sigueLaRevision = ({
  fechado,
  abierta,
}: Pick<QualityReviewView, 'fechado' | 'abierta'>): boolean => !fechado || abierta;

const POR_SITUACION = new Map<string, Suya>([
  ['por_decidir', { chip: 'Por decidir', tono: 'espera' }],
  ['en_revision', { chip: 'En revisión', tono: 'espera' }],
  ['terminada', { chip: 'Terminada', tono: 'listo' }],
  ['no_lleva', { chip: 'No lleva', tono: '' }],
]);

function pastilla(situacion: string, sePropone: boolean, fechado: boolean): Suya {
  // Si no se propone, decidirla no es un pendiente; con el informe fechado, ya nadie la decide.
  if (situacion === 'por_decidir' && !sePropone) return { chip: 'Varemo no la propone', tono: '' };
  if (situacion === 'por_decidir' && fechado) return { chip: 'Sin decidir', tono: '' };
  return POR_SITUACION.get(situacion) ?? { chip: situacion, tono: '' };
}

const registro = (valor: unknown): Dicho => (esRegistro(valor) ? valor : {});

const persona = (valor: unknown): Persona | null =>
  siHay(valor, ({ persona_id, nombre }) => {
    const personaId = id(persona_id);
    return personaId === null ? null : { personaId, nombre: palabra(nombre) };
  });

const cifras = ({ global, ejecucion }: Dicho) => ({
  ...(typeof global === 'number' && { global }),
  ...(typeof ejecucion === 'number' && { ejecucion }),
});

const cuantos = (valor: unknown): number => (typeof valor === 'number' ? valor : 0);

function verPlaneacion(suya: Dicho): Planeacion {
  const { riesgos, falta } = suya;
  return {
    politica: suya.politica === true,
    vigente: suya.vigente === true,
    cambio: suya.cambio === true,
    falta: textos(falta),
    aprobada: siHay(suya.aprobada, hechoPor),
    materialidad: cifras(registro(suya.materialidad)),
    riesgos: Array.isArray(riesgos) ? riesgos.length : 0,
    programa: cuantos(suya.programa),
    huella: palabraONada(suya.huella),
  };
}

const verDecision = (una: Dicho): DecisionDeCalidad => ({
  ...hechoPor(una),
  lleva: una.lleva === true,
  razon: palabra(una.razon),
  revisor: persona(una.revisor),
  contraVaremo: una.contra_varemo === true,
  aDistancia: una.a_distancia === true,
});

/** De lo que contesta el calendario; null si no trae revisión de calidad. */
export function calidadParaVer(calidad: unknown): QualityReviewView | null {
  const suya = registro(calidad);
  const situacion = palabra(suya.situacion);
  if (!situacion) return null;
  const propuesta = registro(suya.propuesta);
  const excluye = registro(suya.excluye);
  const razones = Array.isArray(propuesta.razones) ? propuesta.razones : [];
  const fechado = Boolean(suya.fechado);
  const abierta = suya.abierta === true;
  const delRevisor = revisorParaVer(suya);
  return {
    situacion,
    ...pastilla(situacion, propuesta.lleva === true, fechado && !abierta),
    texto: palabra(suya.texto),
    impide: palabraONada(suya.impide),
    fechado,
    abierta,
    sinElla: palabraONada(suya.sin_ella),
    sinEncargo: suya.sin_encargo === true,
    propuesta: {
      lleva: propuesta.lleva === true,
      texto: palabra(propuesta.texto),
      razones: razones
        .filter(esRegistro)
        .map(una => palabra(una.texto))
        .filter(Boolean),
    },
    socioFirma: persona(suya.socio_firma),
    firmaba: palabra(suya.firmaba),
    decision: siHay(suya.decision, verDecision),
    terminada: siHay(suya.terminada, una => ({
      ...hechoPor(una),
      conclusion: palabra(una.conclusion),
      sinMarcar: Array.isArray(una.sin_marcar) ? una.sin_marcar.map(String) : null,
      anoto: palabra(una.anoto),
    })),
    excluye: {
      firma: id(excluye.firma),
      antes: { ...registro(excluye.antes) },
      equipo: textos(excluye.equipo),
    },
    planeacion: verPlaneacion(registro(suya.planeacion)),
    huella: palabraONada(suya.huella),
    ...delRevisor,
    // Una que no se hizo ya no se hará «más adelante».
    juntas: delRevisor.juntas?.filter(({ hecha }) => hecha || !fechado) ?? null,
  };
}
