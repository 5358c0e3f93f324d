// El tablero de una empresa inventada: un papel de cada modo de trabajar, y uno que cubre un riesgo.
import type { PapelDelTablero, PaperBoard } from '../app/fila/tablero/comun/registros.ts';

/**
 * The pair is minutes in medium first, then in max. A null leaves its key out altogether: [null,
 * 25.2] gives only max, and [null, null] gives empty tiempos. The test is against null, so a 0
 * would be kept. mas goes last and can replace anything set before it.
 */
const papel = (
  rubro: string,
  nombre: string,
  estado: string,
  [normal, aFondo]: readonly [number | null, number | null],
  mas: Partial<PapelDelTablero>,
): PapelDelTablero => ({
  rubro,
  papel: nombre,
  estado,
  tiempos: {
    ...(normal !== null && { medium: { minutos: normal, corridas: 1 } }),
    ...(aFondo !== null && { max: { minutos: aFondo, corridas: 1 } }),
  },
  ...mas,
});
/**
 * Returns a list with a single finished run, ready to be used as corridas. An absent or empty nota
 * adds no key.
 */
const acabo = (
  esfuerzo: string,
  minutos: number,
  resultado: string,
  por: string,
  nota?: string,
) => [{ estado: 'terminada', esfuerzo, minutos, resultado, por, ...(nota && { nota }) }];
/**
 * Three papers spread this into hoy and add their own juez; those that run in max today write
 * their effort out.
 */
const PROBADO = { esfuerzo: 'medium', motivo_esfuerzo: 'probado' };
/**
 * arriba needs more than 25% over the earlier budget: 0.9 against 0.5 passes the limit of 0.625,
 * while 0.9 against 0.8 stays under 1.0. Exactly 25% does not count.
 */
const costo = (rubro: string, nombre: string, horas: number, antes: number, medidas = 0) => ({
  rubro,
  papel: nombre,
  real: { horas, pct: 2 * horas, medidas },
  presupuesto: { horas: antes, de: 'anterior', ejercicio: 2025 },
  arriba: horas > antes * 1.25,
});

/**
 * The totals in costo are literals and must follow its four rows: 0.3 + 0.9 + 1.1 + 0.9 gives 3.2
 * hours, the budgets add up to 2.7, and arriba is 1 for "Antigüedad de saldos". Several papers
 * share a rubro, so the name is needed to tell them apart, and it is spelled the same in both
 * lists. The "firme" paper has the 3 seguidas that umbrales gives.
 */
export const TABLERO: PaperBoard = {
  papeles: [
    papel('500', 'Revisión de bancos', 'firme', [8.4, 24.6], {
      razon: '3 corridas seguidas en medio sin falla: juez uno de cada 10',
      seguidas: 3,
      hoy: { ...PROBADO, juez: null, cada: 10 },
      corridas: acabo('medium', 8.4, 'limpio', 'programa'),
    }),
    papel('510', 'Antigüedad de saldos', 'medio', [9.6, 27.3], {
      razon: '1 corrida en medio sin falla',
      seguidas: 1,
      hoy: { ...PROBADO, juez: null, cada: 5 },
      corridas: acabo(
        ...(['medium', 9.6, 'salvedad', 'juez'] as const),
        'La nota no dice de dónde salió el corte de la cartera.',
      ),
    }),
    papel('600', 'Proveedores del extranjero', 'medio_a_prueba', [null, 25.2], {
      razon: 'nunca ha corrido en medio: la primera vez va con juez',
      hoy: { ...PROBADO, juez: true, motivo: 'primera_medio' },
      corridas: acabo('max', 25.2, 'limpio', 'juez'),
    }),
    papel('510', 'Confirmaciones de clientes', 'regresa_maximo', [7.1, null], {
      razon: 'su última corrida en medio falló: va en máximo, con juez, hasta que pase',
      hoy: { esfuerzo: 'max', motivo_esfuerzo: 'regresa', juez: true, motivo: 'regresa' },
      corridas: acabo(
        ...(['medium', 7.1, 'metodo', 'juez'] as const),
        'No buscó las confirmaciones que llegaron después del corte.',
      ),
    }),
    papel('500', 'Arqueo de caja', 'nuevo', [null, null], {
      razon: 'todavía no tiene corridas calificadas',
      corridas: [
        {
          estado: 'corriendo',
          esfuerzo: 'max',
          revision: 'juez',
          motivo_esfuerzo: 'primera',
          motivo_revision: 'primera',
        },
      ],
    }),
    papel('510', 'Cobranza posterior', 'medio_a_prueba', [null, 31.4], {
      razon: 'nunca ha corrido en medio',
      hoy: { esfuerzo: 'max', motivo_esfuerzo: 'riesgo', juez: null, cada: 5, riesgo: 'ingresos' },
      corridas: acabo('max', 33, 'limpio', 'juez'),
    }),
  ],
  medicion: { modelo: 'claude-opus-5-5', fecha: '2026-10-09' },
  umbrales: { firme: 3 },
  costo: {
    papeles: [
      costo('500', 'Revisión de bancos', 0.3, 0.4, 1),
      costo('510', 'Antigüedad de saldos', 0.9, 0.5),
      costo('510', 'Cobranza posterior', 1.1, 1),
      costo('600', 'Proveedores del extranjero', 0.9, 0.8),
    ],
    arriba: 1,
    total: { horas: 3.2, pct: 6.4, presupuesto: { horas: 2.7 } },
  },
};
