// La hoja de una lista o de un arqueo, en palabras.
import { plural } from '../../../cimientos/nube/comun/palabras.ts';
import type { Pastilla } from '../../../cimientos/panel/comun/estados.ts';
import { enumerar } from '../../../cimientos/texto/comun/enumerar.ts';
import { arqueoEnPalabras } from './arqueo.ts';
import { cantidad, conSigno, dinero } from './cifras.ts';
import { clase, ESTADOS, fechaLarga, pastillasDe, queEs } from './palabras.ts';
import type { AgregadoContado, CountSheet, FilaDeDiferencia, RenglonPorContar } from './pintado.ts';
import type {
  AddedItem,
  CountDifferences,
  CountLine,
  CountList,
  CountView,
  DifferenceLine,
  EstadoDeConteo,
} from './registros.ts';

const SIN_DATO = '—';

const tituloRenglon = (de: { codigo?: string; descripcion?: string }, n?: number): string =>
  [de.codigo, de.descripcion].filter(Boolean).join(' · ') || `Renglón ${n ?? ''}`.trim();

const nombreDeFoto = (ruta: string | undefined): string => ruta?.split(/[\\/]/).at(-1) ?? '';

const loContado = (contado: unknown, unidad: string): string =>
  ['Contado:', cantidad(contado), unidad].filter(Boolean).join(' ');

/** Por qué salieron los escogidos: lo que dicen ellos o, si son de antes, lo que se pidió. */
function escogidos({ renglones, seleccion }: CountList): string {
  const conMotivo = renglones.some(({ motivo }) => motivo);
  const cuantos = (cual: CountLine['motivo']) =>
    renglones.filter(({ motivo }) => motivo === cual).length;
  const partes: [number, string][] = conMotivo
    ? [
        [cuantos('valor'), 'de más valor'],
        [cuantos('negativo'), 'con existencia negativa'],
        [cuantos('azar'), 'al azar'],
      ]
    : [
        [seleccion?.valor ?? 0, 'de más valor'],
        [seleccion?.azar ?? 0, 'al azar'],
      ];
  const hay = partes.filter(([k]) => k > 0 || !conMotivo).map(([k, que]) => `${k} ${que}`);
  return enumerar(hay) || 'ninguno';
}

function loEscogido(toma: CountList): string {
  const { archivo, renglones, valor_total } = toma.fuente ?? {};
  const { cobertura, piso = 0 } = toma.seleccion ?? {};
  const inventario =
    renglones !== undefined &&
    `Del inventario${archivo ? ` “${archivo}”` : ''}, de ${plural(renglones, 'renglón', 'renglones')}${valor_total ? ` (${dinero(valor_total)})` : ''}`;
  const partes = [
    inventario,
    escogidos(toma) + (cobertura ? `, que cubren el ${cobertura} % del valor` : ''),
    piso > 0 &&
      `y ${piso} que escojas en el almacén, para probar que lo que existe esté en la lista`,
  ];
  return `${partes.filter(Boolean).join(': ').replace(': y ', ', y ')}.`;
}

function renglon(linea: CountLine, estado: EstadoDeConteo | undefined): RenglonPorContar {
  const { n, conteo, unidad = '' } = linea;
  const { tono, chip } = ESTADOS[estado ?? (conteo ? 'igual' : 'por_contar')] ?? ESTADOS.igual;
  return {
    n,
    titulo: tituloRenglon(linea, n),
    donde: linea.ubicacion ?? '',
    unidad,
    porque: linea.porque ?? '',
    tono,
    chip: conteo ? loContado(conteo.contado, unidad) : chip,
    contado: conteo?.contado ?? null,
    nota: conteo?.nota ?? '',
    foto: nombreDeFoto(conteo?.foto),
    conto: conteo ?? null,
  };
}

const agregado = (cosa: AddedItem): AgregadoContado => ({
  clave: cosa.clave,
  titulo: tituloRenglon(cosa),
  donde: cosa.ubicacion ?? '',
  unidad: cosa.unidad ?? '',
  contado: cosa.contado,
  chip: loContado(cosa.contado, cosa.unidad),
  tono: 'ok',
  nota: cosa.nota ?? '',
  foto: nombreDeFoto(cosa.foto),
  conto: cosa,
  enLista: cosa.en_lista === undefined ? null : cosa.en_lista === true,
});

function diferencia(fila: DifferenceLine): FilaDeDiferencia {
  const { tono, chip } = ESTADOS[fila.estado] ?? ESTADOS.igual;
  return {
    n: fila.n,
    titulo: tituloRenglon(fila, fila.n),
    unidad: fila.unidad ?? '',
    libros: cantidad(fila.libros),
    cliente: cantidad(fila.cliente) || SIN_DATO,
    contado: cantidad(fila.contado),
    contraCliente: conSigno(fila.dif_cliente) || SIN_DATO,
    contraLibros: conSigno(fila.dif_libros),
    valor: conSigno(fila.valor_dif, true) || SIN_DATO,
    tono,
    chip,
    peso: Math.abs(Number(fila.valor_dif ?? 0)) || 0,
  };
}

/** Primero lo que no cuadra y, de eso, lo que más pesa. */
const porPeso = (una: FilaDeDiferencia, otra: FilaDeDiferencia): number =>
  Number(otra.tono === 'rojo') - Number(una.tono === 'rojo') || otra.peso - una.peso;

function diferencias({ renglones = [], resumen = {} }: Partial<CountDifferences>) {
  const filas = renglones.filter(({ estado }) => estado !== 'por_contar').map(diferencia);
  const { contados = 0, con_diferencia = 0, por_contar = 0 } = resumen;
  const suyas: [number, Pastilla][] = [
    [contados, { tono: 'ok', texto: plural(contados, 'contado', 'contados') }],
    [con_diferencia, { tono: 'rojo', texto: `${con_diferencia} con diferencia` }],
    [por_contar, { tono: 'warn', texto: `${por_contar} por contar` }],
  ];
  const valor = conSigno(resumen.valor_dif_total, true);
  return {
    filas: filas.sort(porPeso),
    pastillas: resumen.pastillas?.length
      ? pastillasDe(resumen.pastillas)
      : suyas.flatMap(([cuantos, pastilla]) => (cuantos > 0 ? [pastilla] : [])),
    valorTotal: /[1-9]/.test(valor) ? valor : null,
    hay: filas.length > 0,
  };
}

export function paraLaHoja(vista: CountView | null | undefined): CountSheet | null {
  const { toma, diferencias: suyas = { renglones: [] } } = vista ?? {};
  if (!toma) return null;
  const tipo = toma.tipo === 'arqueo' ? 'arqueo' : 'inventario';
  const renglones = toma.renglones ?? [];
  const agregados = toma.agregados ?? [];
  const estados = new Map((suyas.renglones ?? []).map(fila => [String(fila.n), fila.estado]));
  const contados = renglones.filter(({ conteo }) => conteo).length;
  return {
    id: toma.id,
    tipo,
    titulo: toma.titulo || clase(tipo),
    fecha: fechaLarga(toma.fecha),
    sub: queEs({ tipo, fecha: toma.fecha }),
    ensenarCliente: toma.ensenar_cliente === true,
    seleccion: tipo === 'arqueo' ? null : loEscogido({ ...toma, renglones }),
    renglones: renglones.map(linea => renglon(linea, estados.get(String(linea.n)))),
    agregados: agregados.map(agregado),
    piso: toma.seleccion?.piso ?? 0,
    cuentas: { lista: `${contados} de ${renglones.length}`, agregados: String(agregados.length) },
    diferencias: diferencias(suyas),
    arqueo: toma.arqueo ? arqueoEnPalabras(toma.arqueo, suyas.arqueo) : null,
    falta: (suyas.falta ?? []).filter(Boolean),
  };
}
