// Una versión arreglada a mano, ya comparada. En las fotos no se escoge ni se anota nada.

import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { cambiosEnPalabras } from '../comun/cambios.ts';
import type { mejoras } from '../comun/puente.ts';

const CELDAS = [
  ['Bancos!A3', 'nueva', '', 'Saldo al corte'],
  ['Bancos!F12', 'formula_nueva', '', '=D12-E12'],
  ['Bancos!D14', 'cifra', '18500', '15800'],
  ['Bancos!D20', 'sobre_formula', '=SUM(D12:D19)', '1250400'],
  ['Resumen!B4', 'texto', 'Sin diferencias', 'Sin diferencias por aclarar al 30 de septiembre'],
  ['Resumen!B9', 'texto', 'Revisó', 'Revisó el encargado'],
].map(([celda, clase, antes, ahora]) => ({ celda, clase, antes, ahora }));

export const ejemplo: Respuestas<typeof mejoras> = {
  mejorasDelPapel: async () => [
    {
      id: 'M2',
      fecha: '2026-10-02T16:00:00.000Z',
      texto: 'Pon la fecha del estado de cuenta junto a cada saldo.',
      quien: 'Ana Ruiz',
      resultado: { estado: 'papel', nota: null },
    },
  ],
  mejorar: async () => ({ ok: true, id: 'M4' }),
  mejoraArchivo: async () => ({
    ...{ ok: true, id: 'M3', mensaje: '[Mejora M3]' },
    cambios: cambiosEnPalabras({ total: CELDAS.length, celdas: CELDAS }),
    visible:
      'Ya mejoré yo este papel: mi versión cambia 6 celdas. Revísala y llévala a donde vaya.',
  }),
  deshacerMejora: async () => ({ ok: true, archivos: [] }),
};
