// Lo que el despacho lleva de su propia calidad, como lo guarda su nube: sin datos de sus clientes. Las fechas son
// textos ISO; los nombres de personas, los que la nube conoce, y sus `id`, los de `gente`.

export type ValorDeRiesgo = 'alto' | 'medio' | 'bajo' | 'no_aplica';

export interface Riesgo {
  id: string;
  texto: string;
  cita: string;
  /** Si viene de usar inteligencia artificial. */
  ia: boolean;
  /** Lo que la aplicación ya hace; vacío si no lo cubre. */
  varemo: readonly string[];
  /** Lo agregó el despacho. */
  propio: boolean;
  valor: ValorDeRiesgo | null;
  /** Lo que hace el despacho. */
  respuesta: string | null;
  quien?: string;
  fecha?: string;
}

export interface Objetivo {
  id: string;
  titulo: string;
  objetivo: string;
  cita: string;
  riesgos: readonly Riesgo[];
}

export interface Matriz {
  componentes: readonly Objetivo[];
  /** La de lo que se aprueba: si la matriz cambió mientras, no se aprueba. */
  huella: string;
  total: number;
  sin_valorar: readonly string[];
  sin_respuesta: readonly string[];
  ia: readonly string[];
  estado: 'sin_aprobar' | 'aprobada' | 'por_revisar';
  porque: readonly ('cambio' | 'socios' | 'anio')[];
  aprobaciones: readonly { fecha: string; quien: string; version: string; conclusion: string }[];
  valores?: unknown;
}

export type RespuestaDeInspeccion = 'cumple' | 'hallazgo' | 'no_aplica';

export interface Inspeccion {
  id: string;
  /** La huella de la empresa; nunca se enseña. */
  empresa: string;
  ejercicio: string;
  /** El nombre de la auditoría, cifrado con la llave del despacho. */
  auditoria: string | null;
  cerrado: string;
  sorteo: string;
  candidatas: number;
  socio: string | null;
  asignada: string | null;
  inspector: string | null;
  mia: boolean;
  concluida: string | null;
  respuestas: Readonly<Record<string, RespuestaDeInspeccion>> | null;
  hallazgos: readonly { texto: string; deficiencia: boolean }[] | null;
  conclusion: string | null;
  /** Mientras no se concluya, para quien la asigna. Sin razones en contra, puede. */
  elegibles?: readonly { id: string; nombre: string; por_que: readonly string[] }[];
  /** Lo pone la aplicación: el nombre y el año. */
  titulo?: string;
}

export type OrigenDeDeficiencia =
  'inspeccion' | 'inspeccion_externa' | 'queja' | 'seguimiento' | 'proveedor' | 'red';

export interface Deficiencia {
  id: string;
  origen: OrigenDeDeficiencia;
  inspeccion: string | null;
  texto: string;
  fecha: string;
  quien: string;
  estado: 'sin_causa' | 'sin_accion' | 'en_curso' | 'no_funciono' | 'corregida';
  causa: {
    texto: string;
    por_que_aqui: string;
    grave: boolean;
    generalizada: boolean;
    fecha: string;
    quien: string;
  } | null;
  acciones: readonly { texto: string; responsable: string; para: string; fecha: string }[];
  pruebas: readonly { texto: string; funciono: boolean; fecha: string }[];
}

export interface Consulta {
  id: string;
  fecha: string;
  quien: string;
  tema: string;
  a_quien: string;
  conclusion: string;
  implementacion: string;
}

export interface Independencia {
  /** El año de las confirmaciones. */
  anio: string;
  /** Lo que cada persona confirma. */
  texto: string;
  /** Cuándo confirmó la suya quien pregunta. */
  mia: string | null;
  personas: readonly { id: string; nombre: string; fecha: string | null; yo: boolean }[];
  /** La de los años que ya pasaron. */
  anteriores?: readonly {
    anio: string;
    personas: readonly { id: string; nombre: string; fecha: string }[];
  }[];
}

export type CategoriaDeAmenaza =
  'interes_propio' | 'autorrevision' | 'interceder' | 'familiaridad' | 'intimidacion';
export type DecisionDeAmenaza = 'aceptable' | 'salvaguarda' | 'no_seguir' | 'atendido';

export interface Amenaza {
  id: string;
  clase: 'amenaza' | 'incumplimiento';
  categoria: CategoriaDeAmenaza | null;
  texto: string;
  fecha: string;
  quien: string;
  /** De cuál auditoría es: mientras no se decida, su informe no se fecha. */
  empresa?: string;
  decision: { decision: DecisionDeAmenaza; texto: string; fecha: string } | null;
  decidio: string | null;
  /** Lo pone la aplicación. */
  auditoria?: string;
}

export type Conclusion = 'a' | 'b' | 'c';

export interface Evaluacion {
  anio: string;
  fecha: string;
  conclusion: Conclusion;
  fundamento: string;
  acciones: string | null;
  propuesta: Conclusion | null;
  quien: string;
}

export interface BorradorDelAnio {
  parrafos: readonly string[];
  propuesta: Conclusion | null;
}

export type ResultadoDelTutor = 'acerto' | 'fallo' | 'salto';

/** Lo que la gente contestó en el modo tutor. */
export interface CapacitacionDelTutor {
  total: number;
  personas: readonly {
    id: string;
    nombre: string;
    acerto: number;
    fallo: number;
    salto: number;
    ultima: string | null;
  }[];
  recientes: readonly {
    fecha: string;
    nombre: string;
    instructivo: string;
    tipo: 'norma' | 'probo';
    resultado: ResultadoDelTutor;
  }[];
}

export interface FirmQuality {
  /** El año de las confirmaciones y de la evaluación. */
  anio: string;
  yo: string;
  matriz: Matriz;
  /** De cuántos años es el ciclo de inspecciones. */
  ciclo: number;
  inspecciones: readonly Inspeccion[];
  por_sortear: readonly { socio: string | null; terminadas: number }[];
  preguntas: readonly { id: string; texto: string }[];
  deficiencias: readonly Deficiencia[];
  consultas: readonly Consulta[];
  independencia: Independencia;
  amenazas: readonly Amenaza[];
  /** Las que esta persona no puede ver. */
  amenazas_de_otros?: number;
  evaluaciones: readonly Evaluacion[];
  borrador: BorradorDelAnio;
  /** El año pasado, mientras todavía se pueda concluir. */
  anterior?: { anio: string; borrador: BorradorDelAnio };
  conclusiones: Readonly<Record<Conclusion, string>>;
  gente: readonly { id: string; nombre: string }[];
  capacitacion?: CapacitacionDelTutor;
  puede: {
    matriz: boolean;
    seguimiento: boolean;
    independencia: boolean;
    evaluacion: boolean;
    anotar: boolean;
    capacitacion?: boolean;
  };
  /** Las pone la aplicación: con cuáles puede ser una amenaza. */
  auditorias?: readonly { empresa: string; nombre: string }[];
}

/** Lo que se anota. Queda a nombre de quien lo manda, con la fecha de la nube. */
export type FirmQualityChange =
  | {
      tipo: 'matriz_valorar';
      riesgo: string;
      valor: ValorDeRiesgo;
      respuesta: string | null;
      /** De cuándo es la valoración que se cambia: si ya hay otra, no se le escribe encima. */
      visto?: string | null;
    }
  | {
      tipo: 'matriz_riesgo';
      componente: string;
      texto: string;
      valor: ValorDeRiesgo;
      respuesta: string;
    }
  | { tipo: 'matriz_aprobar'; huella: string; conclusion: string; version?: string }
  | { tipo: 'sortear' }
  | { tipo: 'ciclo'; anios: number }
  | {
      tipo: 'inspeccion_asignar';
      id: string;
      inspector: string;
      /** De cuándo es la asignación que se cambia. */
      visto?: string | null;
    }
  | {
      tipo: 'inspeccion_concluir';
      id: string;
      respuestas: Readonly<Record<string, RespuestaDeInspeccion>>;
      hallazgos: readonly { texto: string; deficiencia: boolean }[];
      conclusion: string;
    }
  | { tipo: 'deficiencia'; texto: string; origen: OrigenDeDeficiencia }
  | {
      tipo: 'deficiencia_causa';
      id: string;
      causa: string;
      por_que_aqui: string;
      grave: boolean;
      generalizada: boolean;
    }
  | { tipo: 'deficiencia_accion'; id: string; texto: string; responsable: string; para: string }
  | { tipo: 'deficiencia_prueba'; id: string; texto: string; funciono: boolean }
  | {
      tipo: 'consulta';
      tema: string;
      a_quien: string;
      conclusion: string;
      implementacion: string;
    }
  | { tipo: 'independencia'; anio: string }
  | {
      tipo: 'amenaza';
      clase: Amenaza['clase'];
      categoria: CategoriaDeAmenaza | null;
      texto: string;
      empresa?: string;
    }
  | { tipo: 'amenaza_decidir'; id: string; decision: DecisionDeAmenaza; texto: string }
  | {
      tipo: 'evaluacion';
      anio: string;
      conclusion: Conclusion;
      fundamento: string;
      acciones: string | null;
    }
  | { tipo: 'tutor'; respuestas: readonly Readonly<Record<string, unknown>>[] };

/** Lo que el legajo de una auditoría ya dice de cada punto de su inspección. */
export type InspectionPrefill =
  | {
      objetividad: { puede: boolean; por_que: readonly string[] };
      puntos: Readonly<Record<string, { dato: string; sugerencia?: RespuestaDeInspeccion | null }>>;
    }
  | { cancelado: true }
  | { sinCarpeta: true }
  | { error: string };
