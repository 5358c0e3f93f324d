// Un mensaje listo para pegarse: en texto llano y con formato. Word y el correo toman el formato,
// Excel reparte las tablas en sus celdas y una caja cualquiera recibe el texto.
import { conEtiqueta } from '../../../cimientos/texto/comun/etiquetas.ts';
import {
  type BloqueLista,
  bloquesDe,
  type FilaDeTabla,
  type ListaAdentro,
  type TipoDeLista,
} from './bloques.ts';
import { type InlinePiece, type OpcionesDePiezas, piezas } from './piezas.ts';

export interface Copia {
  texto: string;
  /** Vacío cuando no hay nada que lleve formato. */
  html: string;
}

// El correo tira las hojas de estilo y Word pone su letra con patines a lo que no nombra la suya:
// cada elemento lleva su estilo.
const LETRA = 'font-family: Calibri, Arial, sans-serif; font-size: 11pt';
const CELDA = `${LETRA}; border: 1px solid #bfbfbf; padding: 4px 8px; text-align: left; vertical-align: top`;
const BLOQUE = 'margin: 0 0 8pt';

/** El estilo con que se pega cada elemento. Ninguno lleva color: toma el de donde se pega. */
export const ESTILOS = {
  div: LETRA,
  p: BLOQUE,
  ul: BLOQUE,
  ol: BLOQUE,
  table: 'border-collapse: collapse; margin: 0 0 8pt',
  td: CELDA,
  th: `${CELDA}; font-weight: bold`,
  // Sin esto, Excel parte en dos filas la celda que lo lleva.
  br: 'mso-data-placement: same-cell',
  hr: 'border: none; border-top: 1px solid #bfbfbf; margin: 0 0 8pt',
  blockquote: 'margin: 0 0 8pt; padding: 0 0 0 10pt; border-left: 3px solid #bfbfbf',
  pre: 'font-family: Consolas, Menlo, monospace; font-size: 10pt; margin: 0 0 8pt; white-space: pre-wrap',
} as const;

/** «2105-01-01» es una cuenta y «3/4» van tres de cuatro; una fecha se reconoce por su año completo, de estos siglos. */
const CON_PARTES = /^\d+(?:[-/]\d+|(?:-\d+){2,})$/;
const FECHA = /^(?:(?:19|20)\d\d-\d\d?-\d\d?|\d\d?-\d\d?-(?:19|20)\d\d)$/;
const IMPORTE = /^[-+]\s*(?:[$€]|MXN|USD)?\s*\d[\d.,]*\s*%?$/;

/**
 * Una hoja de cálculo cambiaría una CLABE, una póliza «000123» o un folio «12E5» por otro número y una cuenta «2105-01»
 * por una fecha, y correría como fórmula lo que empieza con «=»: esas celdas se pegan como texto.
 */
function vaComoTexto(dice: string): boolean {
  const esClave =
    /^(?:0\d+(?:\.\d+)?|\d{16,}|\d+E\d+)$/i.test(dice) ||
    (CON_PARTES.test(dice) && !FECHA.test(dice));
  const esFormula = /^[=+@-]./.test(dice) && !IMPORTE.test(dice);
  return esClave || esFormula;
}

/** Una cuenta «601.10» se leería «601.1»: conserva sus decimales y, por si es un importe, sigue siendo número. */
const conSusCeros = (dice: string): string | undefined =>
  /^\d+\.\d*0$/.test(dice) ? dice.replace(/^\d+/, '0').replace(/\d/g, '0') : undefined;

/** Con qué formato se pega una celda que la hoja cambiaría. Excel lo entiende por el estilo; LibreOffice, por el atributo. */
export function formatoDeCelda(celda: string): { estilo: string; sdnum: string } | null {
  const dice = celda.trim();
  const formato = vaComoTexto(dice) ? '@' : conSusCeros(dice);
  if (!formato) return null;
  const deExcel = formato.replace(/[@.]/, '\\$&');
  return { estilo: `; mso-number-format:'${deExcel}'`, sdnum: `1033;0;${formato}` };
}

export const esWeb = (destino: string): boolean => /^https?:\/\/\S+$/i.test(destino);

const escapar = (texto: string): string =>
  texto.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;');

const elemento = (
  etiqueta: keyof typeof ESTILOS,
  adentro: string,
  { atributos = '', estilo = ESTILOS[etiqueta] as string } = {},
): string => `<${etiqueta}${atributos} style="${estilo}">${adentro}</${etiqueta}>`;

const marcaDe = (tipo: TipoDeLista, numero: number) => (tipo === 'ol' ? `${numero}. ` : '• ');

/** Un renglón sin sus marcas. */
const llano = (halladas: readonly InlinePiece[]): string =>
  halladas
    .map(pieza => {
      if (pieza.tipo === 'salto') return '\n';
      if ('piezas' in pieza) return llano(pieza.piezas);
      // En un texto llano una liga no se puede picar: va su dirección.
      const conDireccion =
        pieza.tipo === 'liga' && esWeb(pieza.destino) && pieza.destino !== pieza.texto;
      return conDireccion ? `${pieza.texto} (${pieza.destino})` : pieza.texto;
    })
    .join('');

export function textoParaCopiar(markdown?: string | null, opciones: OpcionesDePiezas = {}): string {
  const sinMarcas = (renglon: string) => llano(piezas(renglon, opciones));
  const salida: string[] = [];
  const vacio = () => {
    if (salida.length > 0 && salida.at(-1) !== '') salida.push('');
  };
  for (const bloque of bloquesDe(markdown)) {
    switch (bloque.tipo) {
      case 'vacio':
      case 'regla':
        vacio();
        break;
      case 'renglon':
      case 'titulo':
        salida.push(sinMarcas(bloque.texto));
        break;
      case 'cita':
        salida.push(...bloque.renglones.map(sinMarcas));
        break;
      case 'codigo':
        for (const renglon of bloque.renglones) salida.push(renglon);
        break;
      case 'tabla':
        // Un salto o un tabulador dentro de una celda la partiría en dos.
        for (const { celdas } of bloque.filas)
          salida.push(celdas.map(celda => sinMarcas(celda).replace(/[\n\t]/g, ' ')).join('\t'));
        break;
      default:
        bloque.renglones.forEach(({ numero, texto, adentro }) => {
          const marca = marcaDe(bloque.tipo, numero);
          const sangria = ' '.repeat(marca.length);
          salida.push(marca + sinMarcas(texto));
          for (const { tipo, renglones } of adentro)
            for (const otro of renglones)
              salida.push(sangria + marcaDe(tipo, otro.numero) + sinMarcas(otro.texto));
        });
    }
  }
  while (salida.at(-1) === '') salida.pop();
  return salida.join('\n');
}

const MARCAS = { negrita: 'b', cursiva: 'i', tachado: 's' } as const;

const conMarcas = (halladas: readonly InlinePiece[]): string =>
  halladas
    .map(pieza => {
      if (pieza.tipo === 'salto') return `<br style="${ESTILOS.br}">`;
      if ('piezas' in pieza) {
        const marca = MARCAS[pieza.tipo];
        return `<${marca}>${conMarcas(pieza.piezas)}</${marca}>`;
      }
      if (pieza.tipo !== 'liga' || !esWeb(pieza.destino)) return escapar(pieza.texto);
      const destino = escapar(pieza.destino).replaceAll('"', '&quot;');
      return `<a href="${destino}">${escapar(pieza.texto)}</a>`;
    })
    .join('');

export function htmlParaCopiar(markdown?: string | null, opciones: OpcionesDePiezas = {}): string {
  const linea = (renglon: string) => conMarcas(piezas(renglon, opciones));
  const fila = ({ cabeza, celdas }: FilaDeTabla) => {
    const etiqueta = cabeza ? 'th' : 'td';
    const celda = (texto: string) => {
      const formato = formatoDeCelda(llano(piezas(texto, opciones)));
      return elemento(
        etiqueta,
        linea(texto),
        formato
          ? { atributos: ` sdnum="${formato.sdnum}"`, estilo: ESTILOS[etiqueta] + formato.estilo }
          : {},
      );
    };
    return `<tr>${celdas.map(celda).join('')}</tr>`;
  };
  const lista = (
    { tipo, renglones }: BloqueLista | ListaAdentro,
    estilo: string = ESTILOS[tipo],
  ): string => {
    const inicio = tipo === 'ol' ? renglones[0]!.numero : 1;
    const cosas = renglones.map((cosa, i) => {
      const salta = tipo === 'ol' && i > 0 && cosa.numero !== renglones[i - 1]!.numero + 1;
      const adentro = 'adentro' in cosa ? cosa.adentro.map(otra => lista(otra, 'margin: 0')) : [];
      const texto = linea(conEtiqueta(cosa.texto, true));
      return `<li${salta ? ` value="${cosa.numero}"` : ''}>${texto}${adentro.join('')}</li>`;
    });
    const atributos = inicio === 1 ? '' : ` start="${inicio}"`;
    return elemento(tipo, cosas.join(''), { atributos, estilo });
  };

  const partes: string[] = [];
  let parrafo: string[] = [];
  const cerrarParrafo = () => {
    if (parrafo.length > 0) partes.push(elemento('p', parrafo.join('<br>')));
    parrafo = [];
  };
  for (const bloque of bloquesDe(markdown)) {
    if (bloque.tipo === 'renglon') {
      parrafo.push(linea(conEtiqueta(bloque.texto)));
      continue;
    }
    cerrarParrafo();
    if (bloque.tipo === 'titulo') partes.push(elemento('p', `<b>${linea(bloque.texto)}</b>`));
    else if (bloque.tipo === 'tabla')
      partes.push(elemento('table', bloque.filas.map(fila).join('')));
    else if (bloque.tipo === 'regla') partes.push(`<hr style="${ESTILOS.hr}">`);
    else if (bloque.tipo === 'cita')
      partes.push(elemento('blockquote', bloque.renglones.map(linea).join('<br>')));
    else if (bloque.tipo === 'codigo')
      partes.push(elemento('pre', escapar(bloque.renglones.join('\n'))));
    else if (bloque.tipo !== 'vacio') partes.push(lista(bloque));
  }
  cerrarParrafo();
  return partes.length > 0 ? elemento('div', partes.join('')) : '';
}

export const paraCopiar = (markdown?: string | null, opciones?: OpcionesDePiezas): Copia => ({
  texto: textoParaCopiar(markdown, opciones),
  html: htmlParaCopiar(markdown, opciones),
});

export interface PiezaDeTarjeta {
  texto: string;
  negrita: boolean;
}

/** La copia de una tarjeta, leída de la pantalla renglón por renglón. */
export function renglonesParaCopiar(renglones: readonly (readonly PiezaDeTarjeta[])[]): Copia {
  const conFormato = renglones.map(renglon =>
    renglon
      .map(({ texto, negrita }) => (negrita ? `<b>${escapar(texto)}</b>` : escapar(texto)))
      .join(''),
  );
  return {
    texto: renglones.map(renglon => renglon.map(({ texto }) => texto).join('')).join('\n'),
    html: conFormato.length ? elemento('div', elemento('p', conFormato.join('<br>'))) : '',
  };
}
