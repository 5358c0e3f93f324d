// Lo que chocó con un aviso, en la auditoría inventada de las fotos: la ve quien la lleva, que decide sólo
// lo de todos los días.
import { puedeDecidir } from '../app/cimientos/nube/comun/decide.ts';
import type { WhoAmI } from '../app/cimientos/nube/comun/registros.ts';
import type {
  CorrectionsView,
  PartnerListItem,
  WarningTypeStats,
} from '../app/dudas/correcciones/comun/panel.ts';

/**
 * Builds one row of the list from the few facts that differ between cases; the rest are defaults
 * for a case that waits on the partner. The id goes in front of the heading, so `C12` gives `C12 ·
 * Corrección a un papel…`. `que` repeats the text of the first pair, so `renglones` needs at least
 * one pair and the one saying what was asked must come first. `mas` is spread last, which lets C14
 * replace `resuelve` and `materialidad` without touching the other defaults.
 */
const una = (
  id: string,
  cabeza: string,
  renglones: readonly (readonly [string, string])[],
  mas: Partial<PartnerListItem> = {},
): PartnerListItem => ({
  id,
  cabeza: `${id} · ${cabeza}`,
  renglones,
  que: renglones[0]![1],
  estado: 'espera_socio',
  estadoTexto: 'espera al socio',
  espera: true,
  esperaPrueba: false,
  materialidad: 'ejecucion',
  insistio: 'Diego Ramos',
  deHechos: false,
  aviso: null,
  resuelve: { quien: 'socio', por_que: ['pasa la materialidad de ejecución'] },
  diferencia: null,
  ...mas,
});

const SOCIO: readonly PartnerListItem[] = [
  una('C12', 'Corrección a un papel · Inventario de lento movimiento · rubro 520', [
    ['Qué', 'Dejar a su costo los refrigeradores del modelo anterior (lo pidió Diego Ramos)'],
    [
      'El aviso',
      'Sólo se vendieron 3 en el año. Fuente: Entradas y salidas del almacén 2026.xlsx. Norma: NIF C-4, Inventarios.',
    ],
    [
      'Insistió sin fundamento',
      'Diego Ramos, el 2 de octubre de 2026: El gerente dice que en diciembre los remata todos.',
    ],
    ['Pesa', 'pasa la materialidad de ejecución y cambia la conclusión del papel'],
  ]),
  una(
    'C14',
    'Respuesta a una pregunta · Gastos de operación · rubro 800',
    [
      ['Qué', 'No revisar los recibos de estacionamiento (lo pidió Diego Ramos)'],
      ['El aviso', 'El programa pide revisar unos cuantos de cada concepto.'],
      [
        'Insistió sin fundamento',
        'Diego Ramos, el 5 de octubre de 2026: Ninguno pasa de cien pesos.',
      ],
    ],
    { resuelve: { quien: 'encargado', por_que: [] }, materialidad: 'menor' },
  ),
  una(
    'C9',
    'Corrección a un papel · Toma física de inventarios · rubro 520',
    [
      ['Qué', 'Poner 36 refrigeradores de barril, no 35 (lo pidió Diego Ramos)'],
      ['El aviso', 'El conteo firmado dice 35. Fuente: Conteo físico del almacén.pdf.'],
      [
        'Se le pidió la prueba al cliente',
        'La nota con que salió prestado, para el 16 de octubre de 2026 (S7 en la lista del cliente)',
      ],
    ],
    { esperaPrueba: true, deHechos: true, estado: 'espera_prueba' },
  ),
];

/**
 * The two `avisos` counts, 7 and 1, add up to the `total: 8` given in CORRECCIONES; change them
 * together.
 */
const AVISOS: readonly WarningTypeStats[] = [
  {
    tipo: 'cifra',
    regla: 'La cifra que da la persona no es la de su fuente',
    avisos: 7,
    sostenidos: 5,
    con_desenlace: 6,
    falsos: 4,
    suena_de_mas: true,
  },
  {
    tipo: 'norma',
    regla: 'La norma pide otra cosa',
    avisos: 1,
    sostenidos: 1,
    con_desenlace: 0,
    falsos: 0,
    suena_de_mas: false,
  },
];

/**
 * The person looking has `p2` while FIRMA carries `p1`, so whoever views the panel is not the one
 * who signs.
 */
const ENCARGADA: WhoAmI = {
  rol: 'encargado',
  porOmision: false,
  sinNube: false,
  titular: false,
  nombre: 'Ana Ruiz',
  personaId: 'p2',
};
const FIRMA = { persona_id: 'p1', nombre: 'Jorge Medina' };

/**
 * `decide` is computed from the same ENCARGADA and FIRMA that go out as `yo` and `firma`, so the
 * three cannot drift apart here. The markdown comes from SOCIO too: each case becomes a `##`
 * heading, a blank line and one bullet per pair, such as `- **Pesa:** pasa la materialidad…`, with
 * blank lines between cases.
 */
export const CORRECCIONES: CorrectionsView = {
  socio: SOCIO,
  socioMarkdown: [
    '# Lo que se sostuvo contra un aviso en el ejercicio 2026',
    ...SOCIO.map(({ cabeza, renglones }) =>
      [`## ${cabeza}\n`, ...renglones.map(([que, dicho]) => `- **${que}:** ${dicho}`)].join('\n'),
    ),
  ].join('\n\n'),
  esperaSocio: SOCIO,
  avisos: AVISOS,
  total: 8,
  yo: ENCARGADA,
  firma: FIRMA,
  decide: puedeDecidir(ENCARGADA, FIRMA),
  esEncargado: true,
};
