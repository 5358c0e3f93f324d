// Lo que contestan las fechas mientras la aplicación se fotografía: nada se anota.
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { fechas } from '../comun/puente.ts';

/** Lo que se habría anotado: una escena lo lee. */
export const foto = {
  fechados: [] as string[][],
  cerraron: [] as string[],
  enPdf: 0,
  /** Lo que pregunta antes de anotar la fecha. */
  pregunta: '',
};

export const ejemplo: Partial<Respuestas<typeof fechas>> = {
  async informeFechado({ fecha, quien, vio }) {
    if (foto.pregunta && !vio) return { pregunta: foto.pregunta, vio: 'leido' };
    foto.fechados.push([fecha, quien]);
    const mensaje = 'El informe se fechó: el legajo se cierra a más tardar en 60 días.';
    return { ok: true, mensaje };
  },
  encargoEnWord: async () => ({ ok: true, ruta: 'Carta de encargo (borrador).docx' }),
  async legajoPdf() {
    foto.enPdf++;
    return { ok: true, ruta: 'Legajo 2026.pdf', paginas: 217 };
  },
  async cerrarLegajo({ quien }) {
    foto.cerraron.push(quien);
    return { ok: true, archivos: 128 };
  },
};
