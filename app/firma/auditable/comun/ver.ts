// Si la auditoría se puede hacer, de lo que contesta el calendario.
import { esRegistro, registros } from '../../../cimientos/nucleo/comun/formas.ts';
import {
  palabra,
  palabraONada,
  type QuienFirma,
  quienFirma,
  yaSeFecho,
} from '../../piezas/comun/firma.ts';
import type { Salida } from '../../piezas/comun/puente.ts';

export interface Auditable {
  situacion: string;
  texto: string;
  impide: string | null;
  fechado: boolean;
  propuesta: {
    senales: { texto: string; fuente: string }[];
    aFavor: string | null;
    recomienda: string;
    porQue: string;
  } | null;
  decision: {
    salida: string;
    razon: string;
    nombre: string | null;
    personaId: string | null;
    fecha: string | null;
    recomendaba: string;
    /** No es la que se recomendaba. */
    contra: boolean;
  } | null;
  salidas: { clave: Salida; titulo: string; cita: string }[];
  firma: QuienFirma | null;
  /** Mientras no se acepte, los papeles de pruebas no corren. */
  frenaPruebas: boolean;
  /** Las áreas cuyos papeles siguen mientras tanto. */
  generales: string[];
  /** De lo que se lee antes de decidir. */
  huella: string | null;
}

export function verAuditable(calendario: Readonly<Record<string, unknown>>): Auditable | null {
  const { auditable } = calendario;
  if (!esRegistro(auditable)) return null;
  const { situacion, propuesta, decision } = auditable;
  if (!palabra(situacion) || situacion === 'sin_propuesta') return null;
  return {
    situacion: palabra(situacion),
    texto: palabra(auditable.texto),
    impide: palabraONada(auditable.impide),
    fechado: yaSeFecho(calendario),
    propuesta: esRegistro(propuesta)
      ? {
          senales: registros(propuesta.senales).map(({ texto, fuente }) => ({
            texto: palabra(texto),
            fuente: palabra(fuente),
          })),
          aFavor: palabraONada(propuesta.a_favor),
          porQue: palabra(propuesta.por_que),
          recomienda: palabra(propuesta.recomienda),
        }
      : null,
    decision: esRegistro(decision)
      ? {
          salida: palabra(decision.salida),
          razon: palabra(decision.razon),
          nombre: palabraONada(decision.nombre),
          personaId: palabraONada(decision.persona_id),
          fecha: palabraONada(decision.fecha),
          recomendaba: palabra(decision.recomendaba),
          contra: decision.contra === true,
        }
      : null,
    salidas: registros(auditable.salidas).map(({ clave, titulo, cita }) => ({
      clave: palabra(clave) as Salida,
      titulo: palabra(titulo),
      cita: palabra(cita),
    })),
    firma: quienFirma(auditable.firma),
    frenaPruebas: auditable.frena_pruebas === true,
    generales: Array.isArray(auditable.generales) ? auditable.generales.map(String) : [],
    huella: palabraONada(auditable.huella),
  };
}
