// Lo que se baja del SAT de una empresa inventada, en cada momento.
import type { Lista69b, Proveedor } from '../app/fuentes/sat/comun/lista69b.ts';
import type { Fin, Prueba, Pruebas, SatState } from '../app/fuentes/sat/comun/registros.ts';
import { EMPRESA } from '../app/fuentes/sat/principal/ejemplo.ts';
import { PANEL } from './ejemplo_panel.ts';

const ELEGIDA = { cer: 'certificado_ejemplo.cer', key: 'llave_ejemplo.key', empresa: EMPRESA };
/**
 * A download halfway: 9 of 26 ranges done.
 */
const VAN = { ejercicio: '2025', rfc: EMPRESA.rfc, rangos: 26, hechos: 9, registros: 412_345 };
/**
 * Starts from VAN to keep the year and the RFC. The total itself grows from 26 ranges to 30, so a
 * finished download isn't the halfway one with its count filled in.
 */
const TODO = { ...VAN, rangos: 30, hechos: 30, registros: 1_250_430, terminado: true };

/**
 * Takes a single digit: with it the last group has the twelve characters of a UUID, and a 10 would
 * make thirteen.
 */
const folio = (n: number) => `3F2A9C10-0000-4000-8000-00000000A00${n}`;
/**
 * `cuantos` and `monto` speak of the whole finding, not of its `ejemplos`: the first test counts
 * 37 and shows two, and the last one adds up 64,000 and shows one of 32,000. The cancelled one
 * stays with zero and nothing to do, so a test without findings is seen beside those that have
 * them. One example has no `lado`.
 */
const PRUEBAS: Pruebas = {
  ok: true,
  cuando: '2026-11-07T21:00:00-06:00',
  nota: 'Los datos del SAT no dicen la moneda: mientras no esté su factura, una en dólares se suma aquí como si fuera en pesos. Antes de usar un monto, revisa la factura.',
  pruebas: [
    {
      id: 'sat_sin_factura',
      titulo: 'En el SAT, sin su factura en la carpeta del cliente',
      cuantos: 37,
      monto: 845_210.4,
      que_hacer:
        'Baja estas facturas y busca cada una en la contabilidad: puede haber ventas o compras sin registrar.',
      fundamento:
        'NIA 500, párrafo 9: lo que prepara la empresa se prueba con una fuente de fuera, para saber si está completo.',
      ejemplos: [
        { uuid: folio(1), fecha: '2025-11-28 12:10:00', monto: 152_300, lado: 'emitidos' },
        { uuid: folio(2), fecha: '2025-06-03 09:41:00', monto: 98_450.5, lado: 'recibidos' },
      ],
    },
    {
      id: 'factura_sin_sat',
      titulo: 'En la carpeta del cliente, y el SAT no la tiene',
      cuantos: 1,
      monto: 12_400,
      que_hacer:
        'Pregúntale al cliente de dónde salió. Una factura que el SAT no tiene no ampara nada.',
      fundamento:
        'NIA 500, párrafo 11: si un documento no coincide con otra fuente, se averigua por qué.',
      ejemplos: [{ uuid: folio(3), fecha: '2025-09-17 17:25:00', monto: 12_400 }],
    },
    {
      id: 'cancelada',
      titulo: 'Facturas de la carpeta del cliente que el SAT tiene canceladas',
      cuantos: 0,
      monto: 0,
      que_hacer: '',
      ejemplos: [],
      fundamento:
        'NIA 500, párrafo 7: se revisa que la información sirva y se pueda confiar en ella.',
    },
    {
      id: 'timbrada_despues',
      titulo: 'Fechadas en el ejercicio y timbradas después',
      cuantos: 2,
      monto: 64_000,
      que_hacer: 'Revisa que la operación sí sea de esa fecha, sobre todo cerca del cierre.',
      fundamento:
        'NIA 240, párrafo 27: los ingresos y el corte se revisan pensando en que pudieron moverse de fecha.',
      ejemplos: [{ uuid: folio(4), fecha: '2025-12-30 18:02:00', monto: 32_000, lado: 'emitidos' }],
    },
  ],
};
/**
 * The same tests with nothing found: id, title and support stay, and the rest is emptied. It maps
 * to new objects, so PRUEBAS isn't touched, and it carries no `nota`.
 */
const SIN_HALLAZGOS: Pruebas = {
  ok: true,
  cuando: '2026-11-08T19:00:00-06:00',
  pruebas: PRUEBAS.pruebas.map(
    (una): Prueba => ({ ...una, cuantos: 0, monto: 0, que_hacer: '', ejemplos: [] }),
  ),
};

/**
 * Fills a whole state from the few fields that matter to a scene. `mas` is spread last, so it wins
 * over the defaults, and over `fin` too if it brought one.
 */
const sat = (mas: Partial<SatState>, fin: Fin | null = null): SatState => ({
  trabajo: PANEL.trabajo,
  estado: {},
  pruebas: null,
  lista69b: null,
  corriendo: false,
  que: null,
  cer: null,
  key: null,
  fin,
  ...mas,
});

/** La bajada, de antes de empezar a lo que se halló. */
export const SAT = {
  sin: sat({}),
  elegida: sat(ELEGIDA),
  bajando: sat({
    ...ELEGIDA,
    estado: { ...VAN, falta_segundos: 2400 },
    corriendo: true,
    que: 'bajar',
  }),
  noContesta: sat(
    { ...ELEGIDA, estado: VAN },
    {
      ok: false,
      por: 'no_contesta',
      que_hacer:
        'El SAT no contesta. Revisa tu internet; si está bien, el servicio del SAT puede estar caído: vuelve a intentarlo en un rato. Lo que ya se bajó no se pierde.',
    },
  ),
  efirma: sat(ELEGIDA, {
    ok: false,
    efirma: true,
    error: 'Esa contraseña no abre la llave privada (.key): revísala con el cliente.',
  }),
  listo: sat({ estado: TODO, pruebas: PRUEBAS }),
} satisfies Record<string, SatState>;

type DeUnAnio = Proveedor['anios'][number];
/**
 * Its type is read off Proveedor, so a change to the yearly figures there is caught here.
 */
const en = (anio: string, comprobantes: number, monto: number): DeUnAnio => ({
  anio,
  comprobantes,
  monto,
});
/**
 * Comes wrapped in its key, ready to spread into a supplier. Without arguments it says zero
 * receipts for zero pesos, rather than leaving the field out.
 */
const despues = (comprobantes = 0, monto = 0) => ({
  despues_de_presuncion: { comprobantes, monto },
});

const ARRAYAN: Proveedor = {
  rfc: 'SIA150306AB1',
  nombre: 'Servicios Integrales Arrayán, S.A. de C.V.',
  situacion: 'definitivo',
  desde: '2025-03-03',
  fecha: '2025-07-15',
  indicio: true,
  anios: [en('2024', 1, 30_000), en('2025', 4, 165_000)],
  ...despues(2, 65_000),
};
const ESTERO: Proveedor = {
  rfc: 'LES180912CD2',
  nombre: 'Logística del Estero, S.A. de C.V.',
  situacion: 'presunto',
  desde: '2025-08-20',
  fecha: '2025-08-25',
  indicio: true,
  anios: [en('2025', 1, 40_000)],
  ...despues(),
};
/**
 * The one with `indicio` false, which is why LISTA has three suppliers in `hallados` and says two
 * in `con_indicio`.
 */
const YA_SALIO: Proveedor = {
  rfc: 'PGA110520EF3',
  nombre: 'Papelería La Goma Azul, S.A. de C.V.',
  situacion: 'desvirtuado',
  desde: '2024-02-05',
  fecha: '2024-06-05',
  indicio: false,
  anios: [en('2025', 2, 7000)],
  ...despues(),
};
/**
 * Works for n from 3 to 9: `desde` takes month n - 2, which would be 00 with a 2, and the dates
 * have room for one digit. Odd ones are 'definitivo' with receipts after the presumption, even
 * ones 'presunto' with none. With 3: from 2025-01-03, dated 2025-03-13, three receipts for 33,000
 * and one later for 9,000.
 */
const otro = (n: number): Proveedor => ({
  rfc: `CIN16010${n}GH${n}`,
  nombre: `Comercializadora Inventada ${n}, S.A. de C.V.`,
  situacion: n % 2 ? 'definitivo' : 'presunto',
  indicio: true,
  desde: `2025-0${n - 2}-0${n}`,
  fecha: `2025-0${n}-1${n}`,
  anios: [en('2025', n, n * 11_000)],
  ...(n % 2 ? despues(1 + (n % 3), n * 3000) : despues()),
});

/**
 * `con_indicio` is written by hand and has to match the suppliers in `hallados` marked with
 * `indicio`. SAT_69B.siete replaces both at once: two from here plus five made by `otro` give its
 * 7.
 */
const LISTA: Lista69b = {
  ok: true,
  anios: ['2024', '2025'],
  proveedores: 184,
  con_indicio: 2,
  lista: { actualizada: '2026-09-30', bajada: '2026-11-08T19:39:00-06:00' },
  hallados: [ARRAYAN, ESTERO, YA_SALIO],
  empresa: null,
  pendientes: ['P7'],
};
/**
 * Keeps the 184 suppliers, the years and the dates of the list, so 'ninguno' means they were
 * compared and none turned up. The error and the company's own case start from it as well.
 */
const NADIE: Lista69b = { ...LISTA, hallados: [], con_indicio: 0, pendientes: [] };
/**
 * The download is finished and its tests are empty in each of these scenes, so what changes from
 * one to another is the list. Null stands for a list that hasn't been brought yet.
 */
const conLista = (lista69b: Lista69b | null) =>
  sat({ estado: TODO, pruebas: SIN_HALLAZGOS, lista69b });

/** Ya bajado el año, sus proveedores contra la lista del 69-B. */
export const SAT_69B = {
  hallados: conLista(LISTA),
  siete: conLista({
    ...LISTA,
    con_indicio: 7,
    pendientes: ['P7', 'P9'],
    hallados: [ARRAYAN, ESTERO, ...[3, 4, 5, 6, 7].map(otro)],
  }),
  ninguno: conLista(NADIE),
  sin: conLista(null),
  error: conLista({
    ...NADIE,
    ok: false,
    error: 'No se pudo bajar la lista del 69-B: el SAT no contesta.',
    que_hacer: 'Vuelve a intentarlo más tarde. La lista también se puede ver en la página del SAT.',
  }),
  empresa: conLista({
    ...NADIE,
    pendientes: ['P4'],
    empresa: {
      rfc: 'DEA090214JK4',
      nombre: PANEL.empresa ?? '',
      situacion: 'presunto',
      desde: '2026-10-01',
      fecha: '2026-10-06',
      indicio: true,
    },
  }),
} satisfies Record<string, SatState>;
