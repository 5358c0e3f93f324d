// Lo que el SAT suplente tiene y cómo lo entrega: sus datos separados con `~`, sus facturas en XML y la
// lista del 69-B, todo como lo publica el de verdad.
import { crc32, deflateRawSync } from 'node:zlib';

export interface Comprobante {
  uuid: string;
  emisor: string;
  de: string;
  receptor: string;
  para: string;
  fecha: string;
  timbrado: string;
  monto: number;
  /** A cuántos pesos el dólar, si está en dólares: lo dice su factura, y los datos no. */
  cambio?: number;
  /** «E» es una nota de crédito; «N», la nómina; «P», el recibo de un pago; «T», un traslado; sin él, una factura. */
  efecto?: 'E' | 'N' | 'P' | 'T';
  vigente: boolean;
}

/** Las fechas en que se publicó cada situación, como `16/03/2026`. */
export interface EnLista {
  rfc: string;
  nombre: string;
  presunto?: string;
  desvirtuado?: string;
  definitivo?: string;
  sentencia?: string;
}

export interface DatosDelSat {
  comprobantes: Comprobante[];
  lista: EnLista[];
}

const TITULOS =
  'Uuid~RfcEmisor~NombreEmisor~RfcReceptor~NombreReceptor~RfcPac~FechaEmision~FechaCertificacionSat~Monto~EfectoComprobante~Estatus~FechaCancelacion';

export const enTexto = (comprobantes: readonly Comprobante[]): string =>
  [
    TITULOS,
    ...comprobantes.map(c =>
      [
        c.uuid,
        c.emisor,
        c.de,
        c.receptor,
        c.para,
        'SAT970701NN3',
        c.fecha,
        c.timbrado,
        c.monto,
        c.efecto ?? 'I',
        c.vigente ? 1 : 0,
        c.vigente ? '' : c.timbrado,
      ].join('~'),
    ),
  ].join('\r\n');

const seguro = (texto: string) =>
  texto.replace(/[&<"]/g, letra => ({ '&': '&amp;', '<': '&lt;', '"': '&quot;' })[letra]!);

const moneda = ({ cambio }: Comprobante) =>
  cambio ? ` Moneda="USD" TipoCambio="${cambio}"` : ' Moneda="MXN"';

export const enXml = (c: Comprobante): string =>
  `<?xml version="1.0" encoding="UTF-8"?><cfdi:Comprobante xmlns:cfdi="http://www.sat.gob.mx/cfd/4" Version="4.0" Fecha="${c.fecha.replace(' ', 'T')}" Total="${c.monto}" TipoDeComprobante="${c.efecto ?? 'I'}"${moneda(c)}><cfdi:Emisor Rfc="${c.emisor}" Nombre="${seguro(c.de)}"/><cfdi:Receptor Rfc="${c.receptor}" Nombre="${seguro(c.para)}"/><cfdi:Complemento><tfd:TimbreFiscalDigital xmlns:tfd="http://www.sat.gob.mx/TimbreFiscalDigital" UUID="${c.uuid}" FechaTimbrado="${c.timbrado.replace(' ', 'T')}"/></cfdi:Complemento></cfdi:Comprobante>`;

/** Un archivo comprimido de verdad. `dice`: lo que declara medir cada uno, si no es cierto. */
export function comprimir(
  archivos: Readonly<Record<string, string | Buffer>>,
  dice?: number,
): Buffer {
  const cuerpo: Buffer[] = [];
  const indice: Buffer[] = [];
  let lugar = 0;
  for (const [nombre, contenido] of Object.entries(archivos)) {
    const entero = Buffer.from(contenido as string);
    const chico = deflateRawSync(entero);
    const suNombre = Buffer.from(nombre);
    const datos = Buffer.alloc(26);
    datos.writeUInt16LE(20, 0);
    datos.writeUInt16LE(0x800, 2);
    datos.writeUInt16LE(8, 4);
    datos.writeUInt32LE(crc32(entero), 10);
    datos.writeUInt32LE(chico.length, 14);
    datos.writeUInt32LE(dice ?? entero.length, 18);
    datos.writeUInt16LE(suNombre.length, 22);
    const local = Buffer.concat([Buffer.from('PK\x03\x04'), datos, suNombre, chico]);
    const fin = Buffer.alloc(14);
    fin.writeUInt32LE(lugar, 10);
    indice.push(Buffer.concat([Buffer.from('PK\x01\x02\x14\x00'), datos, fin, suNombre]));
    cuerpo.push(local);
    lugar += local.length;
  }
  const suma = Buffer.concat(indice);
  const cierre = Buffer.alloc(18);
  cierre.writeUInt16LE(indice.length, 4);
  cierre.writeUInt16LE(indice.length, 6);
  cierre.writeUInt32LE(suma.length, 8);
  cierre.writeUInt32LE(lugar, 12);
  return Buffer.concat([...cuerpo, suma, Buffer.from('PK\x05\x06'), cierre]);
}

const COLUMNAS = [
  'No',
  'RFC',
  'Nombre del Contribuyente',
  'Situación del contribuyente',
  ...['presuntos', 'desvirtuados', 'definitivos', 'sentencia favorable'].flatMap(que => [
    `Número y fecha de oficio global de ${que} SAT`,
    `Publicación página SAT ${que}`,
    `Número y fecha de oficio global de ${que} DOF`,
    `Publicación DOF ${que}`,
  ]),
];

const situacion = (uno: EnLista) =>
  (uno.sentencia && 'Sentencia Favorable') ||
  (uno.desvirtuado && 'Desvirtuado') ||
  (uno.definitivo && 'Definitivo') ||
  'Presunto';

const LETRAS = [...'ABCDEFGHIJKLMNOPQRSTUVWXYZ'];
/** Los miles que la lista trae además, de la A a la Z. */
const RELLENO: readonly EnLista[] = LETRAS.flatMap(a =>
  LETRAS.flatMap(b =>
    Array.from({ length: 8 }, (_, n) => ({
      rfc: `${a}${b}Q01010${n + 1}ZZ9`,
      nombre: `Inventada ${a}${b}${n}`,
      definitivo: '10/08/2020',
    })),
  ),
);

/** En la letra de siempre del SAT, que no es UTF-8, y en orden alfabético. */
export function enCsv(lista: readonly EnLista[], actualizada: string): Buffer {
  const todos = [...RELLENO, ...lista].sort((a, b) => (a.rfc < b.rfc ? -1 : 1));
  const filas = todos.map((uno, n) => [
    n + 1,
    uno.rfc,
    uno.nombre,
    situacion(uno),
    ...[uno.presunto, uno.desvirtuado, uno.definitivo, uno.sentencia].flatMap(fecha =>
      fecha ? [`500-05-1 de fecha ${fecha}`, fecha, '', fecha] : ['', '', '', ''],
    ),
  ]);
  const renglones = [
    [`Información actualizada al ${actualizada}; los listados se actualizan cada mes.`],
    ['Listado completo de contribuyentes (Artículo 69-B del CFF)'],
    COLUMNAS,
    ...filas,
  ];
  const texto = renglones.map(fila => fila.map(celda => `"${celda}"`).join(',')).join('\r\n');
  return Buffer.from(texto, 'latin1');
}
