// Los proveedores de la empresa en la lista pública del 69-B: lo que dice su tarjeta.
import type { Pill } from '../../../cimientos/piezas/comun/pastilla.ts';
import type { ActionQuestion } from '../../../cimientos/preguntas/comun/registros.ts';
import { conComas } from '../../../cimientos/texto/comun/cifras.ts';
import { enumerar } from '../../../cimientos/texto/comun/enumerar.ts';
import { facturas, fechaCorta, fechaLarga, pesos } from './cifras.ts';

interface Suma {
  comprobantes: number;
  monto: number;
}

/**
 * Shared by suppliers and by the company under audit. indicio decides the side: true goes to filas
 * and counts, false goes to salieron. An empty fecha leaves out the date wording, so a row can be
 * built without it.
 */
export interface EnLista {
  rfc: string;
  nombre: string;
  situacion: string;
  /** La de su situación de hoy. */
  fecha: string;
  /** Cuándo entró a la lista. */
  desde: string;
  /** Sigue en ella: cuenta contra la empresa. */
  indicio: boolean;
}

export interface Proveedor extends EnLista {
  anios: (Suma & { anio: string })[];
  /**
   * Shown on the row when its comprobantes is above zero; otherwise despues stays empty.
   */
  despues_de_presuncion: Suma;
}

/**
 * With ok false the card uses error and que_hacer and ignores the counts. With ok true, lista69b()
 * counts the entries of hallados that have indicio, while enLista() and lista69bEnCorto() read
 * con_indicio, so both must carry the same number for the card and the panel to agree.
 */
export interface Lista69b {
  ok: boolean;
  error?: string;
  que_hacer?: string;
  anios: string[];
  /** Cuántos comprobantes del ejercicio se habían bajado entonces. */
  registros?: number;
  proveedores: number;
  con_indicio: number;
  lista: { actualizada: string; bajada: string };
  hallados: Proveedor[];
  empresa: EnLista | null;
  pendientes: string[];
  sin_anotar?: boolean;
  aviso?: string;
  nota?: string;
}

/**
 * frase has to read well in two places: before "desde el" or "el" plus a date in renglon(), and
 * after "como" in the sentence about the company.
 */
const SITUACIONES: Record<string, { chip: Pill; frase: string }> = {
  definitivo: { chip: { texto: 'Definitivo', tono: 'rojo' }, frase: 'definitivo' },
  presunto: { chip: { texto: 'Presunto', tono: 'warn' }, frase: 'presunto' },
  desvirtuado: { chip: { texto: 'Desvirtuó', tono: 'ok' }, frase: 'desvirtuó' },
  sentencia_favorable: {
    chip: { texto: 'Ganó su juicio', tono: 'ok' },
    frase: 'con sentencia favorable',
  },
};
/**
 * tono reaches the chip just when the situation is missing from SITUACIONES, where the raw text is
 * shown. A known one keeps its own tone: a company that is presunto gets 'warn' even though the
 * caller passes 'rojo'.
 */
const situacionDe = (uno: EnLista, tono = '') =>
  SITUACIONES[uno.situacion] ?? { chip: { texto: uno.situacion, tono }, frase: uno.situacion };

export interface Renglon {
  rfc: string;
  titulo: string;
  chip: Pill;
  linea: string;
  monto: string;
  despues: string;
}

/**
 * Turns one supplier into finished sentences. A definitivo with desde 2025-03-14 and fecha
 * 2025-07-15 gives "RFC A · en la lista desde el 14 de marzo de 2025; definitivo desde el 15 de
 * julio de 2025".
 */
function renglon(uno: Proveedor): Renglon {
  const { chip, frase } = situacionDe(uno);
  const { fecha, desde, despues_de_presuncion: despues } = uno;
  // Quien ya salió no sigue en ella: estuvo.
  const [esta, cuando] = uno.indicio ? ['en la lista', 'desde el'] : ['estuvo en la lista', 'el'];
  // An empty fecha makes this empty too, and the row is then left with the RFC alone.
  const suya = fecha && `${frase} ${cuando} ${fechaLarga(fecha)}`;
  // Said when both dates exist and differ. With equal dates the entry and the current situation
  // fall on the same day, and the sentence would repeat it.
  const entro = fecha && desde && fecha !== desde ? `${esta} desde el ${fechaLarga(desde)}; ` : '';
  const montos = uno.anios.map(a => `${pesos(a.monto)} en ${a.anio} (${facturas(a.comprobantes)})`);
  return {
    rfc: uno.rfc,
    titulo: uno.nombre || `RFC ${uno.rfc}`,
    chip,
    linea: [`RFC ${uno.rfc}`, suya && `${entro}${suya}`].filter(Boolean).join(' · '),
    monto: montos.length > 0 ? `Le facturó ${enumerar(montos)}.` : '',
    despues:
      despues.comprobantes > 0
        ? `Después de que el SAT lo publicó le facturó ${pesos(despues.monto)} (${facturas(despues.comprobantes)}).`
        : '',
  };
}

export interface Tarjeta69b {
  chip: Pill;
  texto: string;
  nota: string;
  boton: string;
  empresa: { texto: string; chip: Pill } | null;
  filas: Renglon[];
  salieron: Renglon[];
}

export const POR_QUE_69B = [
  'El SAT publica a quien factura sin los activos, el personal, la infraestructura o la capacidad para hacer lo que factura, o que no se localiza (Código Fiscal de la Federación, artículo 69-B). Primero como presunto; si no lo desvirtúa, como definitivo, y entonces sus facturas no tienen ningún efecto fiscal.',
  'Quien usó esas facturas tiene treinta días desde que se publica el definitivo para probarle al SAT que la operación existió o para corregir sus declaraciones. Para la auditoría es un posible incumplimiento de una ley con efecto directo en los estados financieros (NIA 250): lo que sigue lo decide el socio que firma.',
];

/**
 * Spread first in the two early returns, so later keys can override it. The arrays are the same
 * instances in both cards: pushing into one card's filas would show up in the other.
 */
const VACIA = { empresa: null, filas: [], salieron: [] };

/** `seTrabaja`: todavía se puede revisar otra vez y decidir lo que sigue. */
export function lista69b(dicha: Lista69b | null | undefined, seTrabaja = true): Tarjeta69b {
  if (!dicha)
    return {
      ...VACIA,
      chip: { texto: 'Sin revisar' },
      texto:
        'Revisa si alguno de los proveedores que le facturaron a esta empresa está en la lista del SAT de quienes facturan operaciones que presume inexistentes.',
      nota: 'La lista es pública: se baja de la página del SAT, sin mandarle nada de la empresa a nadie.',
      boton: 'Revisar contra la lista',
    };
  // Uses || so that an empty error also falls back to the general sentence. que_hacer is dropped
  // once seTrabaja is false, since nobody can act on it then.
  if (!dicha.ok)
    return {
      ...VACIA,
      chip: { texto: 'Sin revisar', tono: 'rojo' },
      texto: dicha.error || 'No se pudo revisar contra la lista del 69-B.',
      nota: (seTrabaja && dicha.que_hacer) || '',
      boton: 'Intentar otra vez',
    };
  const siguen = dicha.hallados.filter(uno => uno.indicio);
  const salieron = dicha.hallados.filter(uno => !uno.indicio);
  // A company that has left the list becomes null here, which removes it from the count and from
  // the card's empresa block.
  const suya = dicha.empresa?.indicio ? dicha.empresa : null;
  // The chip counts the company, but the sentence from cuantos() speaks of suppliers alone. With
  // no supplier listed and the company listed, the chip says "1 en la lista" while the text says
  // "ninguno está en la lista".
  const total = siguen.length + (suya ? 1 : 0);
  return {
    chip:
      total > 0
        ? { texto: `${conComas(total)} en la lista`, tono: 'rojo' }
        : { texto: 'Ninguno en la lista', tono: 'ok' },
    texto: `${cuantos(dicha, siguen.length)}${yaSalieron(salieron.length)}`,
    nota: nota(dicha, seTrabaja),
    boton: 'Revisar otra vez',
    empresa: suya && {
      texto: `La empresa misma está en la lista, como ${situacionDe(suya).frase}${suya.fecha && ` desde el ${fechaLarga(suya.fecha)}`}.`,
      chip: situacionDe(suya, 'rojo').chip,
    },
    filas: siguen.map(renglon),
    salieron: salieron.map(renglon),
  };
}

/**
 * Builds the sentence by number agreement. 184 suppliers, n = 2 and years 2024 and 2025 give "De
 * 184 proveedores que le facturaron en 2024 y 2025, 2 están en la lista como presuntos o
 * definitivos."
 */
function cuantos({ anios, proveedores }: Lista69b, n: number): string {
  const en = anios.length > 0 ? ` en ${enumerar(anios)}` : '';
  // Must come first: with zero suppliers the sentences below would speak of a search that had
  // nobody to look for.
  if (proveedores === 0)
    return `En lo que se bajó del SAT${en}, nadie le facturó a esta empresa: no hay a quién buscar en la lista.`;
  const como =
    n === 0
      ? 'como presunto ni como definitivo'
      : n === 1
        ? 'como presunto o definitivo'
        : 'como presuntos o definitivos';
  // One supplier needs its own wording, because "De 1 proveedores" would not agree. Here n can
  // sensibly be 0 or 1.
  if (proveedores === 1)
    return `El único proveedor que le facturó${en} ${n === 0 ? 'no está' : 'está'} en la lista ${como}.`;
  const quien = n === 0 ? 'ninguno está' : n === 1 ? 'uno está' : `${conComas(n)} están`;
  return `De ${conComas(proveedores)} proveedores que le facturaron${en}, ${quien} en la lista ${como}.`;
}

/**
 * Starts with a space because it is glued right after the sentence from cuantos().
 */
function yaSalieron(n: number): string {
  if (n === 0) return '';
  return n === 1
    ? ' Otro estuvo en ella y ya salió: desvirtuó o ganó su juicio.'
    : ` Otros ${conComas(n)} estuvieron en ella y ya salieron: desvirtuaron o ganaron su juicio.`;
}

function nota(dicha: Lista69b, seTrabaja: boolean): string {
  const { lista, aviso, nota: suya, pendientes, sin_anotar } = dicha;
  // Starts in lower case and ends in a full stop so that it completes either of the two openings
  // below.
  const bajada = `se bajó ${fechaCorta(lista.bajada)}.`;
  const n = pendientes.length;
  // Missing parts arrive as undefined, false or an empty string; filter(Boolean) removes them so
  // the join leaves no double spaces.
  return [
    lista.actualizada
      ? `La lista del SAT, actualizada al ${fechaLarga(lista.actualizada)}; ${bajada}`
      : `La lista del SAT ${bajada}`,
    aviso,
    suya,
    n > 0 &&
      `Ya ${n === 1 ? 'se anotó un pendiente' : `se anotaron ${conComas(n)} pendientes`} con lo que sigue${seTrabaja ? '; lo decide el socio que firma' : ''}.`,
    sin_anotar && 'El legajo ya se cerró: no se anotó ningún pendiente.',
  ]
    .filter(Boolean)
    .join(' ');
}

/** Cuántos cuentan contra la empresa, con ella misma. */
export const enLista = (dicha: Lista69b | null): number =>
  dicha?.ok ? dicha.con_indicio + (dicha.empresa?.indicio ? 1 : 0) : 0;

/** Para el panel; vacío si nadie está en la lista. */
export function lista69bEnCorto(dicha: Lista69b | null): string {
  // A missing or failed check gives an empty string, the same answer as nobody listed. A caller
  // that must tell them apart has to look at ok, as loHallado() does.
  if (!dicha?.ok) return '';
  const n = dicha.con_indicio;
  return [
    n === 1 && 'Un proveedor está en la lista del 69-B del SAT.',
    n > 1 && `${conComas(n)} proveedores están en la lista del 69-B del SAT.`,
    dicha.empresa?.indicio && 'La empresa misma está en la lista del 69-B del SAT.',
  ]
    .filter(Boolean)
    .join(' ');
}

export const preguntaLista69b = (): ActionQuestion => ({
  pregunta: '¿Revisar sus proveedores contra la lista del 69-B?',
  boton: 'Revisar',
  texto:
    'Baja de la página del SAT la lista completa del artículo 69-B, que es pública, y busca en ella a cada proveedor que le facturó a esta empresa. Si la de esta auditoría ya es de hoy, usa ésa.',
  renglones: [
    {
      etiqueta: 'Gasta',
      texto:
        'No gasta de tu límite de Claude; sólo internet. No le manda nada de la empresa a nadie.',
    },
    {
      etiqueta: 'Vuelta atrás',
      texto:
        'Sólo revisa. Si un proveedor sale en la lista, anota un pendiente para el socio que firma.',
    },
  ],
});
