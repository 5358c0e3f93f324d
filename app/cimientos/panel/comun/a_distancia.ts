// Lo que se decide desde la copia de una auditoría que lleva otra compu. Lo manda `distancia/decisiones`; aquí está lo
// que necesita quien pinta el botón.
import type { Pastilla } from './estados.ts';

/** Lo que se dice de lo que se decidió sin que la nube contestara. */
export const QUEDA_POR_MANDAR = 'La nube no contesta: queda por mandar y sale sola cuando vuelva.';

interface UnPapel {
  rubro: string;
  papel: string;
}
interface UnaCorreccion {
  /** Su número, C{n}. */
  correccion: string;
}
type Nada = Readonly<Record<string, never>>;

/** Qué se decide, y de qué. Cada clase lleva sólo lo suyo. */
export interface Objetos {
  aprobar: UnPapel;
  cambio_papel: UnPapel;
  /** Se pide desde el celular; aquí sólo se lee. */
  volver_a_pedir: UnPapel;
  pedir_papel: UnPapel;
  pedir_al_asistente: UnPapel & {
    que: 'instruir' | 'llego' | 'corregir' | 'hacer' | 'calificar' | 'aclarar';
  };
  /** Su número, P{n}. */
  asi_pendiente: { pendiente: string };
  platica_pendiente: { pendiente: string };
  /** Su número, Q{n}. */
  contestar: { pregunta: string };
  asi_periodo: Nada;
  asi_materialidad: Nada;
  autorizar: UnaCorreccion;
  no_autorizar: UnaCorreccion;
  pedir: UnaCorreccion;
  calidad_decidir: { lleva: 'si' | 'no'; revisor?: string };
  calidad_terminar: Nada;
  aprobar_planeacion: Nada;
  calidad_revisar: { punto: string };
  calidad_equipo: { desde?: string };
  socio_firma: { persona: string; nombre: string };
  marcha_concluir: { como: 'asi' | 'aparta' };
  incorrecciones_concluir: Nada;
  auditable: { salida: 'sustantivo' | 'salvedad' | 'no_aceptar' };
}
export type RemoteDecisionType = keyof Objetos;

/** Qué se decide, con las palabras de la persona. */
export type DesdeUnaCopia<T extends RemoteDecisionType = RemoteDecisionType> = {
  [K in T]: {
    tipo: K;
    objeto: Objetos[K];
    titulo: string;
    razon?: string;
    texto?: string;
    /** Lo que se escogió al contestar una pregunta. */
    eleccion?: string;
    /** La compu que lo tiene, si la copia junta las de varias. */
    compu?: string;
    /**
     * Lo recomendado que la persona tuvo a la vista, con la huella de todo lo que se lee; de lo que decide quien firma,
     * sólo la huella, y del periodo o la materialidad, de cuándo es.
     */
    vio?:
      | { recomendacion: string | null; leido?: string }
      | { huella: string | null }
      | { fecha: string | null };
  };
}[T];

/** Lo que la persona ya decidió de algo, y cómo va. */
export interface YaDecidido {
  id: string;
  /** Qué decidió, o de qué. */
  objeto: object;
  pastilla: Pastilla;
  detalle: string;
  /** No quedó: se puede volver a decidir. */
  otraVez: boolean;
  /** Todavía no llega a la compu que la lleva, o no se aplica. */
  enCamino: boolean;
  /** No ha salido de esta compu: la nube no contesta. */
  porMandar?: boolean;
  /** La compu que la lleva ya la aplicó; la copia que se ve puede no traerla todavía. */
  aplicada?: boolean;
  /** Lo que escribió con ella, si no quedó. */
  escribio?: string;
}
