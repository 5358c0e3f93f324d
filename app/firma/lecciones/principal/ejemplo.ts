import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { lecciones, Pregunta } from '../comun/puente.ts';

const PREGUNTAS: Record<Pregunta, string> = {
  trato: '¿Cómo los trató el equipo de auditoría?',
  tiempos: '¿Cumplimos con los tiempos que acordamos?',
  utilidad: '¿Qué tan útil les fue nuestra carta de observaciones?',
};

/** En las fotos nada se anota. */
export const ejemplo: Respuestas<typeof lecciones> = {
  lecciones: () => ({
    ejercicio: '2026',
    lecciones: null,
    opinion: null,
    copiada: null,
    preguntas: PREGUNTAS,
    anterior: {
      ejercicio: '2025',
      lecciones: {
        bien: 'La toma física se planeó con el almacén y se acabó en un día.',
        mal: 'Las confirmaciones de clientes se pidieron tarde y llegaron muy pocas.',
        cambiar: 'Pedir las confirmaciones la semana del corte.',
      },
      opinion: { trato: 5, tiempos: 4, utilidad: 5, comentario: 'Avísennos antes de cada visita.' },
    },
    mensaje: [
      '**Asunto:** ¿Cómo les fue con la auditoría de 2026?',
      'Buen día:',
      'Ya terminamos la auditoría de 2026 y queremos mejorar la que sigue. ¿Nos contestan estas tres preguntas, del 1 (mal) al 5 (muy bien)?',
      Object.values(PREGUNTAS)
        .map((una, i) => `${i + 1}. ${una}`)
        .join('\n'),
      'Muchas gracias.',
    ].join('\n\n'),
  }),
  anotarLecciones: () => ({ ok: true }),
};
