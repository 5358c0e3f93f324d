// Las reglas para moverse entre las auditorías: de qué año es cada una, cuáles están archivadas y
// cómo se busca en todas.
import type { Termino } from '../../glosario/comun/glosario.ts';
import { ejercicioPropuesto } from '../../nucleo/comun/altas.ts';
import { alfabetico, plano } from '../../texto/comun/orden.ts';

/** Lo que se lee de una auditoría para acomodarla. */
export interface DeUnAnio {
  ejercicio?: string | null;
  /** Su legajo ya se selló: qué día, o sólo que sí. */
  cerrado?: string | boolean | null;
}

export const TODOS = 'todos';

export interface OpcionAnio {
  /** El año, o «todos». */
  valor: string;
  texto: string;
  /** Cuántas auditorías son de ese año. */
  n: number;
}

export const anioDe = ({ ejercicio }: DeUnAnio): string => String(ejercicio ?? '');
export const archivada = ({ cerrado }: DeUnAnio): boolean => Boolean(cerrado);

/**
 * Los dos años que caben en el selector y el que se ve al entrar: nada de lo vivo queda escondido. Mientras en esta compu
 * haya algo vivo, se entra por lo suyo: lo que abran las demás no esconde lo que aquí se trabaja. Con dos años vivos se entra
 * por el de más auditorías, y si son las mismas, hasta junio por el que se está cerrando: la primera del año que empieza no
 * lo esconde.
 */
export function anios(
  deAqui: readonly DeUnAnio[],
  deOtras: readonly DeUnAnio[] = [],
  hoy = new Date(),
): { opciones: OpcionAnio[]; deEntrada: string; sale: boolean } {
  const auditorias = [...deAqui, ...deOtras];
  const conAnio = auditorias.filter(anioDe);
  const distintos = (lista: readonly DeUnAnio[]) =>
    [...new Set(lista.map(anioDe))].sort().reverse();
  const todos = distintos(conAnio);
  const vivas = (lista: readonly DeUnAnio[]) => lista.filter(una => anioDe(una) && !archivada(una));
  const enTrabajo = vivas(deAqui).length > 0 ? vivas(deAqui) : vivas(deOtras);
  const deSuAnio = (anio: string) => enTrabajo.filter(una => anioDe(una) === anio).length;
  const esteAnio = String(hoy.getFullYear());
  const deTemporada = ejercicioPropuesto(hoy);
  const [conMas] = distintos(enTrabajo).sort(
    (a, b) => deSuAnio(b) - deSuAnio(a) || Number(b === deTemporada) - Number(a === deTemporada),
  );
  const deEntrada = conMas ?? todos[0] ?? esteAnio;
  const dos = todos.slice(0, 2);
  if (todos.length > 0 && !dos.includes(deEntrada)) dos[1] = deEntrada;
  return {
    opciones: [
      ...dos.map(valor => ({
        valor,
        texto: valor,
        n: conAnio.filter(una => anioDe(una) === valor).length,
      })),
      { valor: TODOS, texto: 'Todos', n: auditorias.length },
    ],
    deEntrada,
    sale: todos.length > 1,
  };
}

/** Las de un año (o todas), con las archivadas aparte: la más reciente primero. */
export function delAnio<A extends DeUnAnio & { empresa: string }>(
  auditorias: readonly A[],
  anio: string | null,
): { vivas: A[]; archivadas: A[] } {
  const suyas = auditorias.filter(una => !anio || anio === TODOS || anioDe(una) === anio);
  return {
    vivas: suyas.filter(una => !archivada(una)),
    archivadas: suyas
      .filter(archivada)
      .sort((a, b) => anioDe(b).localeCompare(anioDe(a)) || alfabetico(a.empresa, b.empresa)),
  };
}

export interface ItemDeBusqueda {
  titulo: string;
  detalle?: string;
  /** También cuenta al buscar, sin verse. */
  extra?: string;
}

export const GRUPOS = {
  auditorias: 'Auditorías',
  papeles: 'Papeles',
  pendientes: 'Pendientes',
  glosario: 'Glosario',
} as const;
export type ClaveDeGrupo = keyof typeof GRUPOS;

export type Fuentes<I> = Partial<Record<ClaveDeGrupo, readonly I[]>>;

export interface GrupoHallado<I> {
  clave: ClaveDeGrupo;
  titulo: string;
  /** Cuántos se encontraron; `items` sólo trae los primeros. */
  total: number;
  items: (I & { tipo: ClaveDeGrupo })[];
}

/** Una razón social se escribe con sus puntos y comas o sin ellos, y «S.A.» también como «S. A.». */
const paraBuscar = (texto = ''): string =>
  plano(texto.replace(/(?<=\b[a-z]\.)\s+(?=[a-z](?:\.|$))/gi, '').replace(/[.,]/g, ''));

/** Las cortas empiezan una palabra: «iva» no es «definitiva». */
const CORTA = /^[a-z]{1,3}$/;

const tieneTodas = (texto: string, palabras: readonly string[]) =>
  palabras.every(palabra =>
    CORTA.test(palabra) ? new RegExp(`\\b${palabra}`).test(texto) : texto.includes(palabra),
  );

/** Primero los títulos que empiezan con lo escrito, luego los que traen todas sus palabras. */
function lugar(item: ItemDeBusqueda, buscado: string, palabras: readonly string[]): number {
  const titulo = paraBuscar(item.titulo);
  if (titulo.startsWith(buscado)) return 0;
  return tieneTodas(titulo, palabras) ? 1 : 2;
}

export function buscar<I extends ItemDeBusqueda>(
  texto: string,
  fuentes: Fuentes<I>,
  tope = 6,
): GrupoHallado<I>[] {
  const buscado = paraBuscar(texto);
  if (!buscado) return [];
  const palabras = buscado.split(' ');
  return (Object.keys(GRUPOS) as ClaveDeGrupo[]).flatMap(clave => {
    const hallados = (fuentes[clave] ?? [])
      // Cada palabra puede estar en una parte distinta, nunca a caballo entre dos.
      .filter(({ titulo, detalle, extra }) =>
        tieneTodas([titulo, detalle, extra].map(paraBuscar).join('\n'), palabras),
      )
      .map(item => ({ item, lugar: lugar(item, buscado, palabras) }))
      .sort((a, b) => a.lugar - b.lugar || alfabetico(a.item.titulo, b.item.titulo));
    if (hallados.length === 0) return [];
    const items = hallados.slice(0, tope).map(({ item }) => ({ ...item, tipo: clave }));
    return [{ clave, titulo: GRUPOS[clave], total: hallados.length, items }];
  });
}

export function filtrarGlosario(
  terminos: readonly Termino[] | null | undefined,
  texto: string,
): readonly Termino[] {
  const palabras = plano(texto).split(' ');
  return (terminos ?? []).filter(({ termino, formas, que_es }) =>
    tieneTodas(plano([termino, ...(formas ?? []), que_es].join(' ')), palabras),
  );
}
