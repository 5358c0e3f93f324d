// Una versión arreglada a mano, ya comparada. En las fotos no se escoge ni se anota nada.

import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { cambiosEnPalabras } from '../comun/cambios.ts';
import type { mejoras } from '../comun/puente.ts';

const CELDAS = [
  ['Conciliación!H6', 'nueva', '', 'Saldo al corte'],
  ['Bancos!F12', 'formula_nueva', '', '=D12-E12'],
  ['Bancos!D14', 'cifra', '18500', '15800'],
  ['Bancos!D20', 'sobre_formula', '=SUM(D12:D19)', '1250400'],
  ['Resumen!B4', 'texto', 'Sin diferencias', 'Sin diferencias por aclarar al 30 de septiembre'],
  ['Resumen!B9', 'texto', 'Revisó', 'Revisó el encargado'],
].map(([celda, clase, antes, ahora]) => ({ celda, clase, antes, ahora }));

const hace = (dias: number) => new Date(Date.now() - dias * 86_400_000).toISOString();

export const ejemplo: Respuestas<typeof mejoras> = {
  mejorasDelPapel: async () => [
    {
      id: 'M2',
      fecha: hace(0),
      quien: 'Ana',
      texto: 'Separa las partidas en tránsito de más de 90 días.',
      resultado: null,
    },
    {
      id: 'M1',
      fecha: hace(3),
      quien: 'Luis',
      texto: 'Agrega la fecha del estado de cuenta junto a cada saldo.',
      resultado: {
        estado: 'instructivo',
        nota: 'Sirve para todas las empresas: el redactor amplió el instructivo y queda por validar con su prueba desde cero.',
      },
    },
  ],
  mejorar: async ({ quien }) => ({ ok: true, id: 'M4', quien }),
  mejoraArchivo: async ({ quien }) => ({
    ok: true,
    id: 'M3',
    quien,
    mensaje: '[Mejora M3]',
    cambios: cambiosEnPalabras({ total: CELDAS.length, celdas: CELDAS }),
    visible:
      'Ya mejoré yo este papel: mi versión cambia 6 celdas. Revísala y llévala a donde vaya.',
  }),
  seVioLaRegla: () => ({ ok: true }),
  dejarLaRegla: () => ({ ok: true }),
  quitarLoDeOtra: () => ({ ok: true }),
  deshacerMejora: async () => ({ ok: true, archivos: [] }),
};
