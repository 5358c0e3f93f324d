// El calendario y «Antes de firmar» de una auditoría que llevan varias compus. Lo que es de toda la auditoría va como en la copia
// más nueva; lo que sólo tiene la compu que lo hizo se junta: si no, el socio vería una cosa u otra según cuál abriera.
import { esRegistro, registros } from '../../../cimientos/nucleo/comun/formas.ts';
import { forma } from '../../../cimientos/nucleo/comun/nombres.ts';
import { llavePapel, valeMas } from '../../../cimientos/panel/comun/avance.ts';
import { alfabetico } from '../../../cimientos/texto/comun/orden.ts';

type Dicho = Readonly<Record<string, unknown>>;

const registro = (valor: unknown): Dicho => (esRegistro(valor) ? valor : {});

/** De las que son lo mismo queda la primera, si otra no le gana. */
function unaDeCada<T>(
  todas: readonly T[],
  cual: (una: T) => unknown,
  gana = (_: T, __: T) => false,
): T[] {
  const quedan = new Map<unknown, T>();
  for (const una of todas) {
    const ya = quedan.get(cual(una));
    if (!ya || gana(una, ya)) quedan.set(cual(una), una);
  }
  return [...quedan.values()];
}

const despues = (uno: Dicho, otro: Dicho) => String(uno.fecha ?? '') > String(otro.fecha ?? '');

/** El último que se hizo. */
const elCuadre = (todos: readonly Dicho[]): Dicho | undefined =>
  unaDeCada(todos, () => true, despues)[0];

/** Los mismos que quita `plugin/expediente/litigios.py`. */
const TITULO = /^(?:lic|licenciad[oa]|mtr[oa]|maestr[oa]|dra?|doctora?|abogad[oa]) /;

function lasCartas(todos: readonly Dicho[]): Dicho | undefined {
  // Cada compu las numera por su cuenta; la misma en dos va como en la que se mandó.
  const todas = todos.flatMap(({ cartas }, n) =>
    registros(cartas).map((una): Dicho => (n > 0 ? { ...una, id: `${una.id}-${n}` } : una)),
  );
  const nombres = new Set(todas.map(({ abogado }) => forma(String(abogado))));
  const cartas = unaDeCada(
    todas,
    ({ abogado }) => {
      const nombre = forma(String(abogado));
      const sinTitulo = nombre.replace(TITULO, '');
      // “Lic. López” no es “Dra. López”, pero sí “López”.
      return nombres.has(sinTitulo) ? sinTitulo : nombre;
    },
    (una, ya) => Boolean(una.confirmacion) && !ya.confirmacion,
  );
  const falta = todos.find(({ situacion }) => situacion !== 'completa');
  return todos[0] && { ...(falta ?? todos[0]), cartas };
}

const NIVELES = ['debil', 'media', 'fuerte'];

/** Primero lo que pide más y lo más débil, como en una sola. */
const porLoQueFalta = (una: Dicho, otra: Dicho): number =>
  Number(Boolean(otra.pide_mas)) - Number(Boolean(una.pide_mas)) ||
  NIVELES.indexOf(String(una.nivel)) - NIVELES.indexOf(String(otra.nivel)) ||
  alfabetico(llavePapel(una.rubro, String(una.papel)), llavePapel(otra.rubro, String(otra.papel)));

function laEvidencia(todas: readonly Dicho[], estanTodas: boolean): Dicho | undefined {
  // La que no ha hecho ninguno sólo dice dónde están los de las demás, que aquí sí se ven.
  const primera = todas.find(una => registros(una.papeles).length > 0) ?? todas[0];
  if (!primera) return undefined;
  const papeles = unaDeCada(
    todas.flatMap(una => registros(una.papeles)),
    ({ papel, rubro }) => llavePapel(rubro, String(papel)),
    (una, ya) => valeMas({ estado: String(una.estado) }, { estado: String(ya.estado) }),
  ).sort(porLoQueFalta);
  const cuantos: Record<string, number> = {};
  for (const { nivel } of papeles) cuantos[String(nivel)] = (cuantos[String(nivel)] ?? 0) + 1;
  const faltan = estanTodas ? '' : primera.de_otras;
  const partes = [primera.arriba, ...papeles.map(({ escrito }) => escrito)];
  return {
    ...primera,
    papeles,
    cuantos,
    pide_mas: papeles.filter(({ pide_mas }) => pide_mas).length,
    de_otras: faltan,
    // Una versión de antes no manda aparte lo escrito de cada papel: queda lo de esa compu, que dice lo que le falta.
    ...(partes.every(Boolean) && {
      markdown: `${partes.toSpliced(1, 0, faltan).filter(Boolean).join('\n\n')}\n`,
    }),
  };
}

/** `copias`, la más nueva primero. `estanTodas`: de cada papel llegó la copia de la compu que lo lleva. */
export function calendarioJunto(
  copias: readonly (Dicho | null)[],
  estanTodas: boolean,
): Dicho | null {
  const todos = registros(copias);
  const [nuevo] = todos;
  if (!nuevo || todos.length === 1) return nuevo ?? null;
  const de = (...lugar: string[]): Dicho[] =>
    registros(todos.map(uno => lugar.reduce<unknown>((en, clave) => registro(en)[clave], uno)));
  const comparaciones = unaDeCada(
    de('contexto', 'borradores').flatMap(uno => registros(uno.comparaciones)),
    ({ tipo }) => tipo,
    despues,
  );
  return {
    ...nuevo,
    cuadre_final: elCuadre(de('cuadre_final')),
    litigios: lasCartas(de('litigios')),
    observaciones: de('observaciones')[0],
    contexto: nuevo.contexto && { ...registro(nuevo.contexto), borradores: { comparaciones } },
    evidencia: {
      ...registro(nuevo.evidencia),
      semaforo: laEvidencia(de('evidencia', 'semaforo'), estanTodas),
    },
  };
}
