// La empresa en funcionamiento, de lo que contesta el calendario.
import { esRegistro, registros } from '../../../cimientos/nucleo/comun/formas.ts';
import {
  palabra,
  palabraONada,
  type QuienFirma,
  quienFirma,
  yaSeFecho,
} from '../../piezas/comun/firma.ts';
import type { ComoConcluye } from '../../piezas/comun/puente.ts';

export interface Conclusion {
  cita: string | null;
  /** La dirección no quiso hacer su evaluación, ni ampliarla a doce meses. */
  noQuiso: boolean;
  evaluacionDe: string | null;
  evaluacionHasta: string | null;
  cubre: boolean;
  /** El día que piden los doce meses. */
  minimo: string | null;
  planes: string | null;
  /** Null: no se dijo. */
  proyeccion: boolean | null;
  aprobadoPor: string | null;
}

export interface ConclusionDelSocio {
  como: ComoConcluye;
  razon: string;
  nombre: string | null;
  personaId: string | null;
  fecha: string | null;
  aDistancia: boolean;
}

export interface Marcha {
  situacion: string;
  texto: string;
  renglon: string;
  renglonDetalle: string | null;
  /** Por qué no se pudieron ver las señales de sus cifras. */
  noSePudo: string | null;
  balanza: { nombre: string; texto: string }[];
  /** Esa balanza es la del cierre, y no la de un corte anterior. */
  alCierre: boolean;
  papel: {
    nombre: string;
    rubro: string;
    estado: string;
    corrida: string | null;
    /** Se hizo en otra compu de la auditoría. */
    enOtra: boolean;
  } | null;
  /** Lo que concluyó su papel y lo que eso le hace al informe, separado con «; ». */
  efecto: string | null;
  impide: string | null;
  fechado: boolean;
  socio: string | null;
  conclusion: Conclusion | null;
  socioConclusion: ConclusionDelSocio | null;
  firma: QuienFirma | null;
  /** De lo que se lee antes de concluir. */
  huella: string | null;
}

function conclusionDe(dicha: unknown): Conclusion | null {
  if (!esRegistro(dicha)) return null;
  return {
    cita: palabraONada(dicha.cita),
    noQuiso: dicha.no_quiso === true,
    evaluacionDe: palabraONada(dicha.evaluacion_de),
    evaluacionHasta: palabraONada(dicha.evaluacion_hasta),
    cubre: dicha.cubre !== false,
    minimo: palabraONada(dicha.minimo),
    planes: palabraONada(dicha.planes),
    proyeccion: typeof dicha.proyeccion === 'boolean' ? dicha.proyeccion : null,
    aprobadoPor: palabraONada(dicha.aprobado_por),
  };
}

function delSocio(dicha: unknown): ConclusionDelSocio | null {
  if (!esRegistro(dicha) || (dicha.como !== 'asi' && dicha.como !== 'aparta')) return null;
  return {
    como: dicha.como,
    razon: palabra(dicha.razon),
    nombre: palabraONada(dicha.nombre),
    personaId: palabraONada(dicha.persona_id),
    fecha: palabraONada(dicha.fecha),
    aDistancia: dicha.a_distancia === true,
  };
}

export function verMarcha(calendario: Readonly<Record<string, unknown>>): Marcha | null {
  const { marcha } = calendario;
  if (!esRegistro(marcha) || !palabra(marcha.situacion)) return null;
  const { papel, balanza } = marcha;
  const texto = palabra(marcha.texto);
  return {
    situacion: palabra(marcha.situacion),
    texto,
    renglon: palabra(marcha.renglon) || texto,
    renglonDetalle: palabraONada(marcha.renglon_detalle),
    noSePudo: palabraONada(marcha.no_se_pudo),
    balanza: registros(balanza).map(una => ({
      nombre: palabra(una.nombre),
      texto: palabra(una.texto),
    })),
    alCierre: marcha.al_cierre !== false,
    papel: esRegistro(papel)
      ? {
          nombre: palabra(papel.nombre),
          rubro: palabra(papel.rubro),
          estado: palabra(papel.estado),
          corrida: palabraONada(papel.corrida),
          enOtra: papel.va_en_otra === true,
        }
      : null,
    efecto: palabraONada(marcha.efecto),
    impide: palabraONada(marcha.impide),
    fechado: yaSeFecho(calendario),
    socio: palabraONada(marcha.socio),
    conclusion: conclusionDe(marcha.conclusion),
    socioConclusion: delSocio(marcha.socio_conclusion),
    firma: quienFirma(marcha.firma),
    huella: palabraONada(marcha.huella),
  };
}
