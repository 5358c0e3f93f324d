// Lo que se dice después de actuar: lo que le llega al asistente al contestarle, y el legajo cerrado.
import { conComas } from '../../texto/comun/cifras.ts';

/** Lo que se lee de una tarjeta del asistente para decir su respuesta. */
export interface Tarjeta {
  tipo?: string;
  titulo?: string | null;
  ficha?: {
    seccion?: string | number | null;
    papel?: string | null;
    que?: string | null;
  } | null;
  /** Lo que se anota al decir “Así”. */
  anota?: unknown;
  /** Con qué choca lo que pidió la persona. */
  aviso?: { tipo?: string | null } | null;
}

/** Las mismas palabras con que el programa de preguntas del plugin anota la respuesta. */
export function visibleDeRespuesta(tarjeta: Tarjeta, eleccion: string, palabras = ''): string {
  const mas = palabras ? ` ${palabras}` : '';
  if (tarjeta.tipo === 'agregada') {
    const donde = dondeDeLaFicha(tarjeta);
    return eleccion === 'bien'
      ? `Está bien lo que agregaste a la ficha (${donde}).`
      : `Corrige lo que agregaste a la ficha (${donde}): ${palabras}`;
  }
  if (tarjeta.tipo === 'ficha') {
    const donde = dondeDeLaFicha(tarjeta);
    return eleccion === 'si'
      ? `Sí, agrégalo a la ficha (${donde}).`
      : `No lo agregues a la ficha (${donde}).${mas}`;
  }
  if (tarjeta.tipo === 'aviso') {
    const que = tarjeta.aviso?.tipo === 'norma' ? 'norma' : 'evidencia';
    return `Me quedo con lo que dice la ${que}: la retiro.`;
  }
  const dicho: Record<string, string> = {
    asi: tarjeta.anota ? 'así, anótalo.' : 'así, como lo recomiendas.',
    si: `sí.${mas}`,
    no: `no.${mas}`,
  };
  return `${tarjeta.titulo ?? ''}: ${dicho[eleccion] ?? palabras}`;
}

function dondeDeLaFicha({ ficha }: Tarjeta): string {
  return [
    ficha?.seccion && `sección ${ficha.seccion}`,
    ficha?.papel && `“${ficha.papel}”`,
    ficha?.que && `renglón “${ficha.que}”`,
  ]
    .filter(Boolean)
    .join(', ');
}

export interface CierreDelLegajo {
  archivos?: number | null;
  /** Los papeles que siguen en “Por aprobar”. */
  sin_aprobar?: readonly unknown[] | null;
  /** Sólo viene cuando la auditoría lleva registro de quién la abre. */
  bitacora?: { copiada?: boolean } | null;
}

export function legajoCerrado({ archivos, sin_aprobar, bitacora }: CierreDelLegajo): string {
  const cuantos = archivos
    ? `: ${archivos === 1 ? '1 archivo' : `${conComas(archivos)} archivos`}`
    : '';
  const abiertos = sin_aprobar?.length ?? 0;
  const siguen = abiertos === 1 ? 'Un papel sigue' : `${abiertos} papeles siguen`;
  return [
    `Cerrado y sellado${cuantos}. Desde hoy nada se borra.`,
    abiertos > 0 &&
      `${siguen} en “Por aprobar”, sin sellar: su cierre lo dice, como lo que quedó abierto.`,
    bitacora &&
      (bitacora.copiada
        ? 'Con él quedó quién abrió la auditoría.'
        : 'Quién abrió la auditoría no se copió al legajo: su cierre dice por qué.'),
  ]
    .filter(Boolean)
    .join(' ');
}
