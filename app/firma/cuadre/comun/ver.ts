// El cuadre final de los estados en palabras: qué no cuadra, con qué se cuadró y qué se quedó sin revisar.
import { plural } from '../../../cimientos/nube/comun/palabras.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { enumerar } from '../../../cimientos/texto/comun/enumerar.ts';
import { conMayuscula, diaEnLetra } from '../../../cimientos/texto/comun/fecha.ts';
import { conPunto } from '../../../cimientos/texto/comun/frases.ts';
import type { Lectura } from '../../piezas/comun/lectura.ts';
import { filas, porClase, seCotejanAMano, type TieOutRow } from './filas.ts';
import type { CuadreFinal } from './registro.ts';

export interface TieOutView {
  situacion: string;
  nota: string;
  filas: TieOutRow[];
  /** Por su nombre, y qué es cada uno. */
  archivos: { nombre: string; que: string }[];
  /** Cambia con cada cuadre. */
  fecha: string | null;
  cuando: string | null;
  unidad: string | null;
  falto: string[];
  aMano: string[];
  impide: string | null;
  cuantas: number;
  sinPapel: number;
  nuevos: number;
  anteriorGuardado: boolean;
  boton: string;
}

const SIN_CUADRAR = 'sin_cuadrar';
const PARA_QUE =
  'Cada cifra del borrador final contra su papel, sus sumas, sus notas y lo dictaminado el año pasado, en una sola lista antes de que el socio firme.';
const QUE_ELEGIR =
  'Cuando llegue el borrador final, elige su Excel y, si los tienes, sus notas y los estados dictaminados del año pasado. Varemo los cuadra en tu compu, sin cambiarlos.';
const ES_EL_ULTIMO =
  'Es el último, y el que vale: lo demás que ves aquí es del que se cuadró antes.';
const CUADRE_EN_LA_COPIA =
  'Lo cuadra la compu que la lleva cuando llegue el borrador final: aquí ves lo que salga, cifra por cifra.';

function losArchivos({ archivos = {}, partes }: CuadreFinal, ano: string): TieOutView['archivos'] {
  const deAqui =
    !archivos.anterior && archivos.anterior_de === 'cuadre' ? partes?.anterior?.archivo : null;
  return [
    { nombre: archivos.estados, que: 'El borrador final' },
    { nombre: archivos.notas, que: 'Sus notas' },
    { nombre: archivos.anterior, que: `Lo dictaminado de ${ano}` },
    { nombre: deAqui, que: `El que se cuadró aquí en ${ano}` },
  ].filter((uno): uno is { nombre: string; que: string } => Boolean(uno.nombre));
}

function loQueFalto(dicho: CuadreFinal, ano: (siNo: string) => string, enCopia: boolean): string[] {
  const { despues = 0, archivos, fechado, partes, fuera = [], sin_leer = [] } = dicho;
  const anterior = partes?.anterior;
  const [cuadralo, comparalo] = enCopia ? ['se cuadra', 'se compara'] : ['cuádralo', 'compáralo'];
  const hojas = enumerar(fuera.map(una => `“${una}”`));
  const frases = [
    despues > 0 &&
      `después del cuadre ${despues === 1 ? 'se aprobó 1 papel' : `se aprobaron ${despues} papeles`}: sus cifras pudieron cambiar${fechado ? ' y no se ha cuadrado otra vez' : `, ${cuadralo} otra vez antes de firmar`}`,
    archivos?.notas
      ? partes?.notas &&
        !partes.notas.revisados &&
        'ningún renglón se pudo ligar con su nota: el borrador no trae llena la columna “Nota”, ni las notas sus títulos, como “Nota 5. Inventarios”'
      : !archivos?.notas_sin_leer && 'sin sus notas, no se cuadraron las notas contra los estados',
    anterior?.de === 'cuadre' &&
      anterior.con_diferencias &&
      `lo de ${ano('el año anterior')} se comparó con el borrador final que se cuadró aquí el año pasado, que tenía diferencias: ${comparalo} también con lo dictaminado`,
    fuera.length > 0 &&
      `${fuera.length === 1 ? `no se cuadró la hoja ${hojas}` : `no se cuadraron las hojas ${hojas}`} (flujos de efectivo o cambios en el capital): se ${fuera.length === 1 ? 'revisa' : 'revisan'} a mano`,
    anterior
      ? anterior.sin_comparativo && 'el borrador no trae la columna del año anterior'
      : `sin lo dictaminado de ${ano('el año pasado')}, no se revisó el año anterior`,
    partes?.sumas?.balance === null &&
      'no se encontró el total del activo o el del pasivo y el capital: el balance no se pudo cuadrar',
    ...sin_leer,
  ];
  return frases
    .filter(frase => typeof frase === 'string')
    .map(una => conPunto(conMayuscula(una), ')'));
}

/** El único renglón cuando no hay nada que resolver: en verde, sólo si de verdad cuadró. */
function enQueVa(dicho: CuadreFinal, enCopia: boolean): TieOutRow {
  const { situacion, cerca, despues, fechado, de_otra: alla, texto = '' } = dicho;
  const fila = { titulo: 'El borrador final', tema: '', nota: '' };
  if (alla?.texto)
    return {
      ...fila,
      nota: situacion === SIN_CUADRAR ? '' : ES_EL_ULTIMO,
      tipo: 'en_otra',
      tema: conMayuscula(alla.donde ?? ''),
      tono: '',
      chip: 'En otra compu',
      renglones: [['', conPunto(alla.texto, ')')]],
    };
  if (situacion === SIN_CUADRAR && fechado)
    return {
      ...fila,
      tipo: 'no_se_cuadro',
      tono: 'espera',
      chip: 'No se cuadró',
      renglones: [['', 'El informe ya se fechó, y en Varemo no se cuadró el borrador final.']],
    };
  if (situacion === SIN_CUADRAR)
    return {
      ...fila,
      tipo: SIN_CUADRAR,
      tono: cerca ? 'espera' : '',
      chip: 'Sin cuadrar',
      renglones: [['', enCopia ? CUADRE_EN_LA_COPIA : QUE_ELEGIR]],
    };
  const renglones: TieOutRow['renglones'] = [['', conPunto(texto, ')')]];
  if (situacion !== 'cuadra')
    return { ...fila, tipo: 'sin_revisar', tono: 'espera', chip: 'Sin revisar', renglones };
  return despues
    ? { ...fila, tipo: 'cuadra', tono: 'espera', chip: 'Cuadraba', renglones }
    : { ...fila, tipo: 'cuadra', tono: 'listo', chip: 'Cuadra', renglones };
}

const siHay = (n: number, uno: string, varios: string) => (n > 0 ? [plural(n, uno, varios)] : []);

function laNota(
  { impide, fechado }: CuadreFinal,
  [cuantas, sinPapel, nuevos]: readonly [number, number, number],
): string {
  const partes = [
    ...siHay(cuantas, 'cifra no cuadra', 'cifras no cuadran'),
    ...siHay(sinPapel, 'renglón no tiene papel', 'renglones no tienen papel'),
    ...siHay(
      nuevos,
      'renglón del año anterior no estaba en lo dictaminado',
      'renglones del año anterior no estaban en lo dictaminado',
    ),
  ];
  if (partes.length === 0) return PARA_QUE;
  const una = cuantas + sinPapel + nuevos === 1;
  if (fechado)
    return `${enumerar(partes)}. ${una ? 'Sigue' : 'Siguen'} sin resolverse, con el informe ya fechado.`;
  const freno = impide ? ': mientras el balance no cuadre, el informe no se fecha' : '';
  const resuelve = una ? 'Se resuelve' : 'Se resuelven';
  return `${enumerar(partes)}. ${resuelve} antes de que el socio firme${freno}.`;
}

/** En miles, una diferencia de “$114.00” no son 114 pesos. */
const enSuUnidad = (una: TieOutRow, unidad: string): TieOutRow => ({
  ...una,
  nota: `Cifras en ${unidad}. ${una.nota}`.trim(),
});

export function paraVer(dicho: unknown, enCopia = false): TieOutView | null {
  if (!esRegistro(dicho) || typeof dicho.situacion !== 'string') return null;
  const { situacion } = dicho;
  const suyo: CuadreFinal = dicho;
  const cuadrado = situacion !== SIN_CUADRAR;
  const ejercicio = Number(suyo.ejercicio);
  const ano = (siNo: string) => (ejercicio ? String(ejercicio - 1) : siNo);

  const clases = porClase(suyo);
  const [cuantas, sinPapel, nuevos] = [clases.cifras, clases.sinPapel, clases.nuevos].map(
    unas => unas.length,
  ) as [number, number, number];
  const aMano = seCotejanAMano(suyo);
  const unidad = suyo.unidad || null;
  const enOtra = Boolean(suyo.de_otra?.texto);
  const hechas = (cuadrado ? filas(clases, aMano, ano('el año anterior'), suyo.fechado) : []).map(
    una => (unidad ? enSuUnidad(una, unidad) : una),
  );
  return {
    situacion,
    nota: cuadrado && !enOtra ? laNota(suyo, [cuantas, sinPapel, nuevos]) : PARA_QUE,
    // Casi siempre hay algo que cotejar a mano: lo demás, si cuadró, también se dice.
    filas:
      cuadrado && !enOtra && cuantas + sinPapel + nuevos > 0
        ? hechas
        : [enQueVa(suyo, enCopia), ...hechas],
    archivos: cuadrado ? losArchivos(suyo, ano('el año pasado')) : [],
    fecha: suyo.fecha || null,
    cuando: diaEnLetra(suyo.fecha) || null,
    unidad,
    falto: cuadrado ? loQueFalto(suyo, ano, enCopia) : [],
    aMano,
    impide: suyo.impide || null,
    cuantas,
    sinPapel,
    nuevos,
    anteriorGuardado: suyo.anterior_guardado === true,
    boton: cuadrado ? 'Cuadrar otra vez' : 'Cuadrar el borrador final',
  };
}

export const verCuadre = (
  calendario: Readonly<Record<string, unknown>>,
  { enCopia }: Lectura,
): TieOutView | null => paraVer(calendario.cuadre_final, enCopia);
