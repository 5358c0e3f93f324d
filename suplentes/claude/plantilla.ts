// Llenar la plantilla del despacho, a la manera del suplente: dos renglones inventados y su conclusión.
import type { Paso } from './paso.ts';

const CONCLUSION =
  'Es un papel de ejemplo: lo llenó el asistente suplente, con cifras inventadas. No sirve como evidencia.';

/** Lo que el encargo dice que se llena: `- Arqueo!B9:B18, De cuánto`. */
const TRAMO = /^- (.+)!([A-Z]+)(\d+)(?::[A-Z]+\d+)?(?:, (.+))?$/gm;

/** Null si ese papel no tiene plantilla. */
export function llenarSuPlantilla(
  encargo: string,
  fuente: { documento?: string; lugar: string },
): Paso | null {
  if (!encargo.includes('`llenar_plantilla`')) return null;
  const dato = (cual: string) => new RegExp(`^${cual}: (.+)$`, 'm').exec(encargo)?.[1] ?? null;
  const celdas = [...encargo.matchAll(TRAMO)].flatMap(
    ([tramo, hoja, columna, fila, titulo = '']) => {
      const celda = `${hoja}!${columna}${fila}`;
      if (!tramo.includes(':')) {
        const valor = titulo === 'Conclusión' ? CONCLUSION : dato(titulo);
        return valor ? [{ celda, valor }] : [];
      }
      return [1, 2].map(n => ({
        celda: `${hoja}!${columna}${Number(fila) + n - 1}`,
        ...(titulo === 'Fuente'
          ? { valor: [fuente.documento, fuente.lugar].filter(Boolean).join(', '), fuente }
          : columna === 'A'
            ? { valor: `De ejemplo ${n}` }
            : { valor: 100 * n, fuente }),
      }));
    },
  );
  return {
    usa: 'mcp__plugin_varemo_papeles__llenar_plantilla',
    con: { celdas, revision: [{ titulo: 'Qué es', texto: CONCLUSION }] },
    nota: 'Uso la plantilla del despacho.',
  };
}
