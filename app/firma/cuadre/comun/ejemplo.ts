// Lo que diría el calendario del cuadre final de una empresa inventada.
import type { CuadreFinal } from './registro.ts';

const IMPIDE =
  'el balance del borrador final no cuadra: el activo suma $8,215,000.00 y el pasivo y el capital, $8,155,000.00; se corrige el borrador y se cuadra otra vez en “El cuadre final de los estados” (NIA 330, párrafo 20, inciso a)';

/** Lo que quien firma sabe antes de fechar. */
export const SOCIO_EJEMPLO =
  'en el cuadre final de los estados, además del balance, 5 cifras no cuadran, 1 renglón no tiene papel y 1 renglón del año anterior no estaba en lo dictaminado (están en “El cuadre final de los estados”): se resuelven antes de firmar (NIA 330, párrafo 20, inciso a; lo del año anterior, NIA 710, párrafo 7, inciso a)';

const ACTIVO = 'Inmuebles, mobiliario y equipo';

const DIFERENCIAS: CuadreFinal['diferencias'] = [
  {
    tipo: 'balance',
    hoja: 'Balance',
    linea: 'El balance',
    columna: 'importe',
    importe: 8_215_000,
    cifra: 8_155_000,
    diferencia: 60_000,
  },
  {
    tipo: 'suma',
    hoja: 'Resultados',
    linea: 'Utilidad antes de impuestos a la utilidad',
    columna: 'importe',
    importe: 960_000,
    cifra: 950_000,
    diferencia: 10_000,
    desde: 'Utilidad de operación',
    hasta: 'Resultado integral de financiamiento',
  },
  {
    tipo: 'papel',
    hoja: 'Balance',
    linea: 'Clientes',
    columna: 'importe',
    importe: 3_350_000,
    cifra: 3_400_000,
    diferencia: -50_000,
    ref: '1500 · Antigüedad de clientes',
  },
  {
    tipo: 'nota',
    hoja: 'Balance',
    linea: 'Inventarios',
    columna: 'importe',
    importe: 2_100_000,
    cifra: 2_080_000,
    diferencia: 20_000,
    ref: 'Nota 6. Inventarios',
  },
  {
    tipo: 'nota',
    hoja: 'Balance',
    linea: `${ACTIVO}, neto`,
    columna: 'anterior',
    importe: 1_600_000,
    cifra: null,
    diferencia: null,
    ref: `Nota 7. ${ACTIVO}`,
  },
  {
    tipo: 'anterior',
    hoja: 'Balance',
    linea: 'Proveedores',
    columna: 'anterior',
    importe: 1_500_000,
    cifra: 1_520_000,
    diferencia: -20_000,
  },
  {
    tipo: 'anterior',
    hoja: 'Resultados',
    linea: 'Otros gastos',
    columna: 'anterior',
    importe: 45_000,
    cifra: null,
    diferencia: null,
    nuevo: true,
  },
  {
    tipo: 'sin_papel',
    hoja: 'Balance',
    linea: 'Inventarios',
    columna: 'importe',
    importe: 2_100_000,
    cifra: null,
    diferencia: null,
    por_que: 'ningún papel del rubro 2000 la soporta',
  },
];

const PARTES = { notas: { revisados: 5 }, anterior: { de: 'archivo' } };

export function ejemplo(situacion = 'con_diferencias'): CuadreFinal {
  const texto = 'El borrador final de los estados todavía no se cuadra.';
  if (situacion === 'sin_cuadrar')
    return { situacion, ejercicio: '2026', cerca: true, anterior_guardado: false, texto };
  const cuadrado: CuadreFinal = {
    ejercicio: '2026',
    fecha: '2026-11-08T21:10:00-06:00',
    archivos: {
      estados: 'Estados financieros 2026 final.xlsx',
      notas: 'Notas 2026.docx',
      anterior: 'Estados financieros dictaminados 2025.pdf',
      anterior_de: 'archivo',
    },
    anterior_guardado: false,
  };
  if (situacion === 'cuadra')
    return {
      ...cuadrado,
      situacion,
      impide: null,
      diferencias: [],
      partes: { ...PARTES, papeles: { a_mano: [] }, sumas: { balance: true } },
      texto:
        'Cuadra lo que se revisó: el balance, 12 totales con sus renglones, 18 renglones con su papel, 5 con su nota y 21 cifras del año anterior.',
    };
  return {
    ...cuadrado,
    situacion: 'con_diferencias',
    impide: IMPIDE,
    diferencias: DIFERENCIAS,
    partes: {
      ...PARTES,
      sumas: { balance: false },
      papeles: {
        a_mano: [
          { linea: 'Ventas netas', importe: 12_000_000, ref: '8000 · Analítico de ingresos' },
        ],
      },
    },
    texto: 'Se cuadró el borrador final: hay 8 cosas por resolver.',
  };
}
