// De qué se platica: lo que la lista guarda de cada asunto y lo que el asistente recibe de él.
import { anoPedido } from '../../../cimientos/nucleo/principal/ano.ts';
import type { ClarificationEntry, DeQue, Lado } from '../comun/aclaraciones.ts';
import type { CorrectionForTalk } from './correccion.ts';

/** Un pendiente del encargado, con lo que aquí se lee de él. */
export interface PendienteAbierto {
  id: string;
  titulo?: string;
  rubro?: unknown;
  papel?: string | null;
  tema?: string | null;
}

/** Lo que ponen los temas de los pendientes y de las correcciones; sin ellos, de eso no se platica. */
export interface Asuntos {
  pendientes: {
    /** El pendiente, si sigue abierto en el ejercicio que se ve. */
    abierto(trabajo: string, id: string): Promise<PendienteAbierto | null>;
    paraLaPlatica(pendiente: PendienteAbierto, mas: { conversacion: string }): string;
  } | null;
  /** La corrección, si todavía espera a ese lado y esta persona puede platicarla. */
  correccion:
    | ((trabajo: string, id: string, lado: Lado) => Promise<CorrectionForTalk | null>)
    | null;
}

export interface Asunto {
  /** El año en que se platica. */
  ejercicio: string | null;
  entrada: Pick<
    ClarificationEntry,
    'correccion' | 'para' | 'pendiente' | 'ejercicio' | 'rubro' | 'papel' | 'nota'
  >;
  /** Con qué papel llega el asistente y qué sabe del asunto. */
  entorno(conversacion: string): NodeJS.ProcessEnv;
}

/** Null si de eso ya no hay nada que platicar. */
export async function asuntoDe(
  { pendientes, correccion }: Asuntos,
  trabajo: string,
  sobre: DeQue & Partial<Pick<ClarificationEntry, 'ejercicio' | 'nota'>>,
): Promise<Asunto | null> {
  const ejercicio = sobre.ejercicio ?? anoPedido(trabajo);
  if (sobre.correccion) {
    const para = sobre.para === 'socio' ? 'socio' : 'persona';
    const c = await correccion?.(trabajo, sobre.correccion, para);
    if (!c) return null;
    return {
      ejercicio,
      entrada: { correccion: c.id, para, rubro: c.rubro, papel: c.papel, nota: c.que },
      entorno: conversacion => ({
        VAREMO_ROL: 'platica',
        VAREMO_CORRECCION: JSON.stringify({ ...c, conversacion }),
      }),
    };
  }
  if (sobre.pendiente) {
    const p = await pendientes?.abierto(trabajo, sobre.pendiente);
    if (!p) return null;
    return {
      ejercicio,
      entrada: {
        pendiente: p.id,
        rubro: p.rubro ?? null,
        papel: p.papel || p.tema || null,
        nota: p.titulo ?? null,
      },
      entorno: conversacion => ({
        VAREMO_ROL: 'platica',
        VAREMO_PENDIENTE: pendientes!.paraLaPlatica(p, { conversacion }),
      }),
    };
  }
  if (!sobre.papel) return null;
  const entrada = {
    ...(ejercicio && { ejercicio }),
    rubro: sobre.rubro ?? null,
    papel: sobre.papel,
    nota: sobre.nota ?? null,
  };
  return {
    ejercicio,
    entrada,
    entorno: conversacion => ({
      VAREMO_ROL: 'aclaracion',
      VAREMO_PAPEL: JSON.stringify({ ...entrada, conversacion }),
    }),
  };
}
