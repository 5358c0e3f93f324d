// Lo que contestan las páginas oficiales suplentes, con la forma de las de verdad y textos de muestra.
import { documentoDeWord } from './word.ts';

export interface Contestada {
  tipo: string;
  cuerpo: string | Buffer;
  /** Cuándo se puso ahí. */
  cambio?: string;
}

export interface Como {
  /** La LISR acaba de reformarse. */
  reformada: boolean;
  hoy: Date;
  falla: string;
}

const LEYES: Readonly<Record<string, [titulo: string, reforma: string]>> = {
  CPEUM: ['CONSTITUCIÓN Política de los Estados Unidos Mexicanos', '10/11/2025'],
  CCF: ['CÓDIGO Civil Federal', '14/11/2025'],
  CFF: ['CÓDIGO Fiscal de la Federación', '09/04/2026'],
  LISR: ['LEY del Impuesto sobre la Renta', '01/04/2024'],
  LIVA: ['LEY del Impuesto al Valor Agregado', '12/11/2021'],
  LIEPS: ['LEY del Impuesto Especial sobre Producción y Servicios', '07/11/2025'],
  LIF_2026: ['LEY de Ingresos de la Federación para el Ejercicio Fiscal de 2026', 'Sin reforma'],
  LFD: ['LEY Federal de Derechos', '07/11/2025'],
  LSS: ['LEY del Seguro Social', '15/01/2026'],
  LINFONAVIT: [
    'LEY del Instituto del Fondo Nacional de la Vivienda para los Trabajadores',
    '21/02/2025',
  ],
  LFT: ['LEY Federal del Trabajo', '14/05/2026'],
  LGSM: ['LEY General de Sociedades Mercantiles', '20/10/2023'],
  LFPIORPI: [
    'LEY Federal para la Prevención e Identificación de Operaciones con Recursos de Procedencia Ilícita',
    '16/07/2025',
  ],
  LFPCA: ['LEY Federal de Procedimiento Contencioso Administrativo', '27/01/2017'],
};
const REGLAMENTOS: Readonly<Record<string, string>> = {
  Reg_LISR_060516: 'REGLAMENTO de la Ley del Impuesto sobre la Renta',
  Reg_LIVA_250914: 'REGLAMENTO de la Ley del Impuesto al Valor Agregado',
  Reg_CFF: 'REGLAMENTO del Código Fiscal de la Federación',
  Reg_LFPIORPI:
    'REGLAMENTO de la Ley Federal para la Prevención e Identificación de Operaciones con Recursos de Procedencia Ilícita',
};

const dia = (fecha: Date, entre: string) =>
  [fecha.getDate(), fecha.getMonth() + 1, fecha.getFullYear()]
    .map(parte => String(parte).padStart(2, '0'))
    .join(entre);

/** De una hoja. Sin texto, como una escaneada. */
function pdf(dice: string): Contestada {
  const renglon = dice && `BT /F1 9 Tf 40 700 Td (${dice.replace(/[()\\]/g, '\\$&')}) Tj ET`;
  const objetos = [
    '<</Type/Catalog/Pages 2 0 R>>',
    '<</Type/Pages/Kids[3 0 R]/Count 1>>',
    '<</Type/Page/Parent 2 0 R/MediaBox[0 0 612 792]/Contents 4 0 R/Resources<</Font<</F1 5 0 R>>>>>>',
    `<</Length ${renglon.length}>>stream\n${renglon}\nendstream`,
    '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>',
  ];
  let todo = '%PDF-1.4\n';
  const lugares = objetos.map((uno, n) => {
    const lugar = todo.length;
    todo += `${n + 1} 0 obj${uno}endobj\n`;
    return `${String(lugar).padStart(10, '0')} 00000 n \n`;
  });
  const indice = `xref\n0 6\n0000000000 65535 f \n${lugares.join('')}`;
  const fin = `trailer<</Size 6/Root 1 0 R>>\nstartxref\n${todo.length}\n%%EOF\n`;
  return { tipo: 'application/pdf', cuerpo: Buffer.from(todo + indice + fin, 'latin1') };
}
const html = (cuerpo: string): Contestada => ({
  tipo: 'text/html; charset=windows-1252',
  cuerpo: Buffer.from(`<html><body>${cuerpo}</body></html>`, 'latin1'),
});
const json = (dicho: unknown): Contestada => ({
  tipo: 'application/json',
  cuerpo: JSON.stringify(dicho),
});

/** Un texto de muestra: la página suplente no publica leyes. */
function ley(titulo: string, { reformada }: { reformada: boolean }): string {
  const articulos = Array.from({ length: 40 }, (_, i) => {
    const cambio = reformada && i === 26 ? ' Con un requisito más.' : '';
    return `Artículo ${i + 1}. Texto de muestra del artículo ${i + 1}.${cambio}`;
  });
  if (reformada) articulos.push('Artículo 27-A. Texto de muestra de un artículo nuevo.');
  return `${titulo}\nTexto de muestra de una página suplente.\n\n${articulos.join('\n\n')}\n`;
}

const MESES =
  'enero febrero marzo abril mayo junio julio agosto septiembre octubre noviembre diciembre';

/** `01/04/2024`, o «1 de abril de 2024». */
function fechada(fecha: string, falla: string): string {
  const [d, m, a] = fecha.split('/');
  return falla === 'en letras' && a
    ? `${Number(d)} de ${MESES.split(' ')[Number(m) - 1]} de ${a}`
    : fecha;
}

function diputados(ruta: string, { reformada, hoy, falla }: Como): Contestada | null {
  const cambio = (cual: string) => reformada && cual === 'LISR';
  if (ruta === 'index.htm')
    return html(
      `<table>${Object.entries(LEYES)
        .map(([cual, [titulo, reforma]], n) => {
          const ultima = cambio(cual) ? dia(hoy, '/') : reforma;
          return `<tr><td>${n + 1}</td><td><a href="ref/${cual.toLowerCase()}.htm"><font>${titulo}</font></a><p>DOF ${fechada('11/12/2013', falla)}</p></td><td>${ultima.includes('/') ? 'DOF ' : ''}${fechada(ultima, falla)}</td>${falla === 'con hoy' ? `<td>${dia(hoy, '/')}</td>` : ''}<td><a href="pdf/${cual}.pdf">PDF</a> <a href="doc/${cual}.doc">DOC</a></td></tr>`;
        })
        .join('\n')}</table>`,
    );
  if (ruta === 'regla.htm')
    return html(
      `<table>${Object.entries(REGLAMENTOS)
        .map(
          ([cual, titulo], n) =>
            `<tr><td>${n + 1}</td><td>${titulo} Original DOF 08/10/2015 Reformas DOF 06/05/2016</td><td><a href="regley/${cual}.pdf">PDF</a></td></tr>`,
        )
        .join('\n')}</table>`,
    );
  const [, carpeta, cual = ''] = /^(pdf|doc|regley)\/(\w+)\.(?:pdf|doc)$/.exec(ruta) ?? [];
  const [titulo] = LEYES[falla === 'otra' && LEYES[cual] ? 'LIVA' : cual] ?? [REGLAMENTOS[cual]];
  if (!titulo) return null;
  if (carpeta !== 'doc') return pdf(falla === 'escaneada' ? '' : titulo);
  const atrasada = falla === 'atrasada';
  const dice = ley(titulo, { reformada: cambio(cual) && !atrasada });
  return {
    tipo: 'application/msword',
    cuerpo: documentoDeWord(atrasada ? dice.replace('\n', '\nGuardada otra vez.\n') : dice),
  };
}

function dof(ruta: string, { hoy }: Como): Contestada | null {
  const [, fecha] = /^notas\/(\d\d-\d\d-\d{4})$/.exec(ruta) ?? [];
  if (fecha)
    return json({
      messageCode: 200,
      NotasMatutinas:
        fecha === dia(hoy, '-')
          ? [
              {
                codNota: 5900001,
                fecha,
                titulo: 'Resolución de Modificaciones a la Resolución Miscelánea Fiscal (muestra)',
              },
              { codNota: 5900002, fecha, titulo: 'Convocatoria de una licitación' },
            ]
          : [],
      NotasVespertinas: [],
      NotasExtraordinarias: [],
    });
  if (!ruta.startsWith('indicadores/158/')) return null;
  const lista = Array.from({ length: 5 }, (_, i) => {
    const suya = new Date(hoy);
    suya.setDate(hoy.getDate() - i);
    return { codTipoIndicador: 158, fecha: dia(suya, '-'), valor: `18.${4512 + i}` };
  });
  return json({
    messageCode: 200,
    response: 'OK',
    ListaIndicadores: lista,
    TotalIndicadores: lista.length,
  });
}

function sat(ruta: string, { hoy }: Como): Contestada | null {
  const carpeta = `documentos${hoy.getFullYear()}/rmf`;
  if (ruta === `normatividad_rmf_rgce${hoy.getFullYear()}.html`)
    return html(
      `<a href="${carpeta}/rmf/RMF_DOF-28122025.pdf">Resolución Miscelánea Fiscal</a> <a href="${carpeta}/anexos/Anexo-8.pdf">Anexo 8</a>`,
    );
  return ruta.startsWith(carpeta) && ruta.endsWith('.pdf')
    ? pdf('RESOLUCIÓN Miscelánea Fiscal')
    : null;
}

/** En el orden de su número. */
const ESTADOS = [
  'Aguascalientes',
  'Baja California',
  'Baja California Sur',
  'Campeche',
  'Coahuila',
  'Colima',
  'Chiapas',
  'Chihuahua',
  'Ciudad de México',
  'Durango',
  'Guanajuato',
  'Guerrero',
  'Hidalgo',
  'Jalisco',
  'Estado de México',
  'Michoacán',
  'Morelos',
  'Nayarit',
  'Nuevo León',
  'Oaxaca',
  'Puebla',
  'Querétaro',
  'Quintana Roo',
  'San Luis Potosí',
  'Sinaloa',
  'Sonora',
  'Tabasco',
  'Tamaulipas',
  'Tlaxcala',
  'Veracruz',
  'Yucatán',
  'Zacatecas',
];

function estados(ruta: string): Contestada | null {
  const [, numero] = /^despliegaedo2\.php\?ordenar=&edo=(\d+)&/.exec(ruta) ?? [];
  if (numero)
    return html(
      `<a href=javascript:void(window.open("fichaOrdenamiento.php?idArchivo=${numero}01&ambito=estatal"))>Código Fiscal del Estado</a> <a href=javascript:void(window.open("fichaOrdenamiento.php?idArchivo=${numero}02&ambito=estatal"))>Ley de Hacienda Municipal</a>`,
    );
  const [, ficha] = /^fichaOrdenamiento\.php\?idArchivo=(\d+)01&ambito=estatal$/.exec(ruta) ?? [];
  if (ficha)
    return html(
      `<a href="./Documentos/Estatal/${ESTADOS[Number(ficha) - 1]}/wo${ficha}01.doc">Documento</a>`,
    );
  if (!/^Documentos\/Estatal\/[^/]+\/wo\d+01\.doc$/.test(ruta)) return null;
  return {
    tipo: 'application/msword',
    cuerpo: documentoDeWord(ley('CÓDIGO Fiscal del Estado', { reformada: false })),
    cambio: 'Sat, 10 Jun 2023 12:00:00 GMT',
  };
}

function scjn(ruta: string): Contestada | null {
  if (ruta.startsWith('tesis/ids')) return json(ruta.endsWith('page=0') ? [2031001, 2031002] : []);
  const [, numero] = /^tesis\/(\d+)$/.exec(ruta) ?? [];
  return numero
    ? json({ idTesis: Number(numero), rubro: 'TESIS DE MUESTRA.', texto: 'Texto de muestra.' })
    : null;
}

export const SITIOS = { diputados, dof, sat, estados, scjn } as const;
export type Sitio = keyof typeof SITIOS;
