// Lo que se baja del SAT de una empresa inventada, en cada momento.
import type { Proveedor } from '../app/fuentes/sat/comun/lista69b.ts';
import type { Fin, Pruebas, SatState } from '../app/fuentes/sat/comun/registros.ts';
import { PANEL } from './ejemplo_panel.ts';

const ELEGIDA = { cer: 'certificado_ejemplo.cer', key: 'llave_ejemplo.key' };
const VAN = { ejercicio: '2025', rangos: 26, hechos: 9, registros: 412_345 };

const PRUEBAS: Pruebas = {
  ...{ ok: true, cuando: '2026-11-07T21:00:00-06:00' },
  nota: 'Los datos del SAT no dicen la moneda: una factura en dólares se suma aquí como si fuera en pesos.',
  pruebas: [
    {
      ...{ id: 'sat_sin_factura', titulo: 'En el SAT, sin su factura en la carpeta del cliente' },
      ...{ cuantos: 37, monto: 845_210.4 },
      que_hacer: 'Baja estas facturas y busca cada una en la contabilidad.',
      fundamento:
        'NIA 500, párrafo 9: lo que prepara la empresa se prueba con una fuente de fuera.',
      ejemplos: [
        {
          ...{ uuid: '3F2A9C10-0000-4000-8000-00000000A001', fecha: '2025-11-28 12:10:00' },
          ...{ monto: 152_300, lado: 'emitidos' },
        },
        {
          ...{ uuid: '3F2A9C10-0000-4000-8000-00000000A002', fecha: '2025-06-03 09:41:00' },
          ...{ monto: 98_450.5, lado: 'recibidos' },
        },
      ],
    },
    {
      ...{ id: 'factura_sin_sat', titulo: 'En la carpeta del cliente, y el SAT no la tiene' },
      ...{ cuantos: 1, monto: 12_400 },
      que_hacer: 'Pregúntale al cliente de dónde salió.',
      fundamento: 'NIA 500, párrafo 11: si un documento no coincide con otra fuente, se averigua.',
      ejemplos: [],
    },
    {
      id: 'cancelada',
      titulo: 'Facturas de la carpeta del cliente que el SAT tiene canceladas',
      ...{ cuantos: 0, monto: 0, que_hacer: '', ejemplos: [] },
      fundamento: 'NIA 500, párrafo 7: se revisa que se pueda confiar en la información.',
    },
    {
      ...{ id: 'timbrada_despues', titulo: 'Fechadas en el ejercicio y timbradas después' },
      ...{ cuantos: 2, monto: 64_000 },
      que_hacer: 'Revisa que la operación sí sea de esa fecha.',
      fundamento: 'NIA 240, párrafo 27: el corte se revisa pensando en que pudo moverse.',
      ejemplos: [],
    },
  ],
};

const proveedor = (nombre: string, situacion: string, mas: Partial<Proveedor> = {}): Proveedor => ({
  ...{ rfc: `${nombre.slice(0, 3).toUpperCase()}150306AB1`, nombre, situacion },
  ...{ desde: '2025-03-14', fecha: '2025-07-15', indicio: true },
  anios: [
    { anio: '2024', comprobantes: 4, monto: 210_400 },
    { anio: '2025', comprobantes: 1, monto: 58_000 },
  ],
  despues_de_presuncion: { comprobantes: 1, monto: 58_000 },
  ...mas,
});

const sat = (mas: Partial<SatState>, fin: Fin | null = null): SatState => ({
  ...{ trabajo: PANEL.trabajo, estado: {}, pruebas: null, lista69b: null },
  ...{ corriendo: false, que: null, cer: null, key: null, fin, ...mas },
});

export const SAT = {
  sin: sat({}),
  elegida: sat(ELEGIDA),
  bajando: sat({
    ...ELEGIDA,
    ...{ estado: { ...VAN, falta_segundos: 2400 }, corriendo: true, que: 'bajar' },
  }),
  noContesta: sat(
    { ...ELEGIDA, estado: VAN },
    {
      ok: false,
      que_hacer:
        'El SAT no contesta. Revisa tu internet; si está bien, el servicio del SAT puede estar caído: vuelve a intentarlo en un rato. Lo que ya se bajó no se pierde.',
    },
  ),
  efirma: sat(ELEGIDA, {
    ...{ ok: false, efirma: true },
    error: 'Esa contraseña no abre la llave privada (.key): revísala con el cliente.',
  }),
  listo: sat({
    estado: { ...VAN, hechos: 26, registros: 1_250_430, terminado: true },
    pruebas: PRUEBAS,
    lista69b: {
      ...{ ok: true, anios: ['2024', '2025'], proveedores: 184, con_indicio: 2 },
      lista: { actualizada: '2026-09-30', bajada: '2026-11-08T19:40:00-06:00' },
      hallados: [
        proveedor('Servicios Fingidos del Norte, S.A. de C.V.', 'definitivo'),
        proveedor('Asesorías Aparentes, S.C.', 'presunto', { fecha: '2025-03-14' }),
        proveedor('Materiales Absueltos, S.A.', 'desvirtuado', { indicio: false }),
      ],
      ...{ empresa: null, pendientes: ['P12', 'P13'] },
    },
  }),
} satisfies Record<string, SatState>;
