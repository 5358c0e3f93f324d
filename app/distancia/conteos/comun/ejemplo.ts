// Lo que se enseña en las fotos: el almacén de una comercializadora a medio contar, y su caja chica.
import type { CountLine, CountList, CountState, CountView, DifferenceLine } from './registros.ts';

export const LISTA_DE_EJEMPLO = 't-3f09a6c1';
export const ARQUEO_DE_EJEMPLO = 't-b72e50d8';

const MINUTO = 60_000;
const CELULAR = { quien: 'Laura Medina', desde: 'celular' };
const AQUI = { quien: 'Ana Solís', desde: 'compu' };
const VALOR = { motivo: 'valor', porque: 'Está entre los de más valor del inventario.' } as const;
const AZAR = { motivo: 'azar', porque: 'Salió al azar, de los demás renglones.' } as const;

export interface EjemploDeConteos {
  estado: CountState;
  ver: Record<string, CountView>;
}

export function ejemplo(ahora = Date.now()): EjemploDeConteos {
  const hace = (minutos: number) => new Date(ahora - minutos * MINUTO).toISOString();
  const cierre = `${new Date(ahora).getFullYear() - 1}-12-31`;

  const renglones: CountLine[] = [
    {
      n: 1,
      codigo: 'FR-1042',
      descripcion: 'Filtro de aire industrial 24 × 24',
      ubicacion: 'Pasillo 3, anaquel B',
      unidad: 'pza',
      ...VALOR,
      conteo: { contado: '1190', ...CELULAR, cuando: hace(24) },
    },
    {
      n: 2,
      codigo: 'BT-0310',
      descripcion: 'Bomba de transferencia de 3 HP',
      ubicacion: 'Patio 2',
      unidad: 'pza',
      ...VALOR,
      conteo: {
        contado: '35',
        nota: 'Falta una; su etiqueta sigue en el anaquel, sin la bomba.',
        foto: '_control/fotos_toma/anaquel_bombas.jpg',
        ...AQUI,
        cuando: hace(9),
      },
    },
    {
      n: 3,
      codigo: 'TB-2208',
      descripcion: 'Tubería de acero de 2 pulgadas',
      ubicacion: 'Nave 1, fondo',
      unidad: 'm',
      ...VALOR,
      conteo: { contado: '482.5', ...CELULAR, cuando: hace(41) },
    },
    {
      n: 4,
      codigo: 'MT-0117',
      descripcion: 'Motor eléctrico trifásico de 15 HP',
      ubicacion: 'Nave 1, jaula',
      unidad: 'pza',
      ...VALOR,
      conteo: null,
    },
    {
      n: 5,
      codigo: 'GN-0021',
      descripcion: 'Guantes de nitrilo, caja con 100',
      ubicacion: 'Pasillo 7, anaquel A',
      unidad: 'caja',
      ...AZAR,
      conteo: null,
    },
    {
      n: 6,
      codigo: 'CA-3390',
      descripcion: 'Cinta de aislar negra de 19 mm',
      ubicacion: 'Pasillo 7, anaquel D',
      unidad: 'pza',
      ...AZAR,
      conteo: null,
    },
  ];

  const comparado = (n: number, datos: Omit<DifferenceLine, keyof CountLine>): DifferenceLine => {
    const { codigo, descripcion, unidad, conteo } = renglones[n - 1]!;
    return { n, codigo, descripcion, unidad, contado: conteo?.contado ?? null, ...datos };
  };
  const porContar = { libros: '0', estado: 'por_contar' } as const;

  const almacen: CountList = {
    id: LISTA_DE_EJEMPLO,
    tipo: 'inventario',
    titulo: 'Almacén general',
    fecha: cierre,
    fuente: {
      archivo: 'Inventario al 31 de diciembre.xlsx',
      renglones: 318,
      valor_total: '12480350.75',
    },
    seleccion: { valor: 4, azar: 2, piso: 5, cobertura: '41.2' },
    renglones,
    agregados: [
      {
        clave: 'a1',
        codigo: '',
        descripcion: 'Tarima con válvulas sin etiqueta',
        ubicacion: 'Junto al andén 4',
        unidad: 'pza',
        contado: '16',
        en_lista: false,
        nota: 'El almacenista dice que llegaron el lunes y falta darles entrada.',
        foto: '_control/fotos_toma/tarima_anden.jpg',
        ...CELULAR,
        cuando: hace(31),
      },
    ],
    arqueo: null,
  };

  const caja: CountList = {
    id: ARQUEO_DE_EJEMPLO,
    tipo: 'arqueo',
    titulo: 'Caja chica de oficina',
    fecha: cierre,
    renglones: [],
    agregados: [],
    arqueo: {
      saldo: '5000.00',
      contado: {
        denominaciones: { '500': '3', '200': '4', '100': '7', '10': '12' },
        vales: [{ concepto: 'Jorge Peña, viáticos a Toluca', importe: '1200.00' }],
        comprobantes: [{ concepto: 'Ticket de papelería', importe: '586.50' }],
        nota: 'Estuvo presente la cajera, Rosa Ibarra.',
        ...CELULAR,
        cuando: hace(52),
      },
    },
  };

  return {
    estado: {
      prendida: true,
      tomas: [
        {
          id: almacen.id,
          tipo: almacen.tipo,
          titulo: almacen.titulo,
          fecha: cierre,
          total: 6,
          contados: 3,
          por_contar: 3,
          con_diferencia: 2,
          agregados: 1,
          ultimo: { ...CELULAR, cuando: hace(24) },
        },
        {
          id: caja.id,
          tipo: caja.tipo,
          titulo: caja.titulo,
          fecha: cierre,
          contados: 1,
          por_contar: 0,
          con_diferencia: 1,
          ultimo: { ...CELULAR, cuando: hace(52) },
        },
      ],
    },
    ver: {
      [almacen.id]: {
        toma: almacen,
        diferencias: {
          renglones: [
            comparado(1, {
              libros: '1200',
              cliente: '1190',
              dif_cliente: '0',
              dif_libros: '-10',
              valor_dif: '-4200.00',
              estado: 'diferencia',
            }),
            comparado(2, {
              libros: '36',
              cliente: '36',
              dif_cliente: '-1',
              dif_libros: '-1',
              valor_dif: '-18400.00',
              estado: 'diferencia',
            }),
            comparado(3, {
              libros: '482.5',
              cliente: '482.5',
              dif_cliente: '0',
              dif_libros: '0',
              valor_dif: '0.00',
              estado: 'igual',
            }),
            ...[4, 5, 6].map(n => comparado(n, porContar)),
          ],
          resumen: {
            contados: 3,
            con_diferencia: 2,
            por_contar: 3,
            valor_dif_total: '-22600.00',
          },
          falta: [
            'Cuenta los 3 renglones que faltan.',
            'Pregunta por la bomba que falta en el Patio 2 y pide su salida de almacén.',
            'Escoge en el almacén otras 4 cosas y búscalas en la lista del cliente.',
          ],
        },
      },
      [caja.id]: {
        toma: caja,
        diferencias: {
          renglones: [],
          arqueo: {
            saldo: '5000.00',
            efectivo: '3120.00',
            vales: '1200.00',
            comprobantes: '586.50',
            total: '4906.50',
            diferencia: '-93.50',
            estado: 'diferencia',
          },
          falta: [
            'Pide la explicación de los $93.50 que faltan y la firma de quien cuida la caja.',
          ],
        },
      },
    },
  };
}
