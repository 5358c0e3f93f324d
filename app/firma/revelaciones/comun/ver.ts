// Lo que las NIF piden revelar y le falta al borrador de las notas, en palabras.
import { plural } from '../../../cimientos/nube/comun/palabras.ts';
import { esRegistro, registros } from '../../../cimientos/nucleo/comun/formas.ts';
import { conPunto } from '../../../cimientos/texto/comun/frases.ts';
import type { Lectura } from '../../piezas/comun/lectura.ts';

export interface FilaDeRevelacion {
  /** `falta`, `no_alcanza` o `completas`; sin anotar, la situación de su papel. */
  tipo: string;
  titulo: string;
  tema: string;
  tono: 'rojo' | 'espera' | 'curso' | 'listo' | '';
  chip: string;
  /** Cada etiqueta con su texto; sin etiqueta, es una frase. */
  renglones: [string, string][];
  /** Lo que pide la norma, cuando se ve plegado. */
  pide: string | null;
  nota: string;
}

export interface Revelaciones {
  situacion: string;
  filas: FilaDeRevelacion[];
  nota: string;
}

const COMO_VA: Readonly<Record<string, readonly [string, FilaDeRevelacion['tono']]>> = {
  sin_papel: ['No está en el alcance', 'espera'],
  en_curso: ['Sin aprobar', 'curso'],
  por_anotar: ['Por anotar', 'espera'],
  en_otra: ['En otra compu', ''],
};
const POR_CONFIRMAR = /\s*\((?:el párrafo|los incisos|el inciso)[^()]*por confirmar\)/;

const texto = (valor: unknown) => (typeof valor === 'string' ? valor.trim() : '');
const frase = (valor: unknown) => conPunto(texto(valor), ')');

function laNota(una: Readonly<Record<string, unknown>>, seCorto: boolean): string {
  const pendiente = texto(una.pendiente);
  const parrafo = seCorto ? ' (el párrafo, por confirmar)' : '';
  return [
    una.carta === true && 'Va a la carta de observaciones.',
    // El correo con que se le pide pudo no salir todavía, o ella ya contestó.
    pendiente && `Su pendiente con la empresa: ${pendiente}.`,
    una.verificada !== true &&
      `La cita, por verificar en el libro de las NIF del despacho${parrafo}.`,
  ]
    .filter(Boolean)
    .join(' ');
}

function laQueFalta(una: Readonly<Record<string, unknown>>): FilaDeRevelacion {
  const cita = texto(una.cita) || texto(una.nif);
  const titulo = cita.replace(POR_CONFIRMAR, '');
  const [pide, falta] = [frase(una.pide), frase(una.falta)];
  const noEsta = una.estado === 'falta';
  // De lo que no está, las dos frases dicen casi lo mismo.
  const plegado = noEsta && falta !== '';
  const renglones: [string, string][] = [
    ['Lo que pide', plegado ? '' : pide],
    ['Lo que falta', falta],
  ];
  return {
    ...(noEsta
      ? { tipo: 'falta', tono: 'rojo', chip: 'Falta' }
      : { tipo: 'no_alcanza', tono: 'espera', chip: 'No alcanza' }),
    titulo,
    tema: texto(una.tema),
    pide: (plegado && pide) || null,
    renglones: renglones.filter(([, dice]) => dice),
    nota: laNota(una, titulo !== cita),
  };
}

function notaDe(
  situacion: string,
  filas: readonly FilaDeRevelacion[],
  { cerrado, fechado }: Lectura,
): string {
  if (situacion !== 'anotada') {
    const cuando =
      situacion === 'por_anotar' ? 'se anota lo que dejó su papel' : 'una persona aprueba su papel';
    const llega = cerrado ? '' : `: llega aquí cuando ${cuando}`;
    return `Lo que piden las NIF revelar para esta empresa, contra el borrador de las notas${llega}.`;
  }
  if (filas.length === 0)
    return 'El borrador de las notas trae lo que piden las NIF para esta empresa.';
  const faltan = filas.filter(({ tipo }) => tipo === 'falta').length;
  const noAlcanzan = filas.length - faltan;
  const cuantas = [
    faltan > 0 && plural(faltan, 'revelación falta', 'revelaciones faltan'),
    noAlcanzan > 0 && plural(noAlcanzan, 'no alcanza', 'no alcanzan'),
  ].filter(Boolean);
  const luego = fechado
    ? 'Lo que no se corrigió antes de fechar el informe es una incorrección de revelación.'
    : 'Si la empresa no las corrige, son incorrecciones de revelación: el socio que firma decide si son materiales y si cambian la opinión.';
  return `En el borrador de las notas, ${cuantas.join(' y ')}. ${luego}`;
}

export function paraVer(dicho: unknown, como: Lectura = {}): Revelaciones | null {
  if (!esRegistro(dicho) || !texto(dicho.situacion)) return null;
  const situacion = texto(dicho.situacion);
  const anotada = situacion === 'anotada';
  const dichas = anotada ? registros(dicho.faltan) : [];
  const faltan = dichas.filter(una => texto(una.nif) || texto(una.cita)).map(laQueFalta);
  const [chip, tono] = COMO_VA[situacion] ?? (['Por revisar', ''] as const);
  const unica: FilaDeRevelacion = {
    ...(anotada
      ? { tipo: 'completas', titulo: 'El borrador de las notas', chip: 'Completas', tono: 'listo' }
      : { tipo: situacion, titulo: 'La lista de revelaciones contra las NIF', chip, tono }),
    tema: '',
    pide: null,
    nota: '',
    renglones: [['', frase(dicho.texto)]],
  };
  return {
    situacion,
    filas: faltan.length > 0 ? faltan : [unica],
    nota: notaDe(situacion, faltan, como),
  };
}

export const verRevelaciones = (
  { revelaciones }: Readonly<Record<string, unknown>>,
  como: Lectura,
): Revelaciones | null => paraVer(revelaciones, como);
