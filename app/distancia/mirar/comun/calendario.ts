// De «Antes de firmar», lo que sólo tiene la compu que lo hizo. En la vista de varias se junta: si no, el socio vería una cosa u
// otra según cuál mandó su copia al último.
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { llavePapel } from '../../../cimientos/panel/comun/avance.ts';
import { sinAcentos } from '../../../cimientos/texto/comun/orden.ts';
import { registros } from '../../../firma/piezas/comun/fila.ts';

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

function lasCartas(todos: readonly Dicho[]): Dicho | undefined {
  // Cada compu las numera por su cuenta; la misma en dos va como en la que se mandó.
  const cartas = unaDeCada(
    todos.flatMap(({ cartas }, n) =>
      registros(cartas).map((una): Dicho => (n > 0 ? { ...una, id: `${una.id}-${n}` } : una)),
    ),
    ({ abogado }) => sinAcentos(String(abogado)).toLowerCase(),
    (una, ya) => Boolean(una.confirmacion) && !ya.confirmacion,
  );
  const falta = todos.find(({ situacion }) => situacion !== 'completa');
  return todos[0] && { ...(falta ?? todos[0]), cartas };
}

const APARTADO = '\n\n## ';

function laEvidencia(todas: readonly Dicho[], estanTodas: boolean): Dicho | undefined {
  const [primera] = todas;
  if (!primera) return undefined;
  const partes = ({ markdown }: Dicho) =>
    String(markdown ?? '')
      .trimEnd()
      .split(APARTADO);
  const suyos = unaDeCada(
    todas.flatMap(una => {
      const [, ...escritos] = partes(una);
      return registros(una.papeles).map((papel, n) => ({ papel, escrito: escritos[n] ?? '' }));
    }),
    ({ papel }) => llavePapel(papel.rubro, String(papel.papel)),
  );
  const papeles = suyos.map(({ papel }) => papel);
  const cuantos: Record<string, number> = {};
  for (const { nivel } of papeles) cuantos[String(nivel)] = (cuantos[String(nivel)] ?? 0) + 1;
  const yaNoFaltan = estanTodas && primera.de_otras;
  const [arriba = ''] = partes(primera);
  const entrada = yaNoFaltan ? arriba.replace(`\n\n${primera.de_otras}`, '') : arriba;
  return {
    ...primera,
    papeles,
    cuantos,
    pide_mas: papeles.filter(({ pide_mas }) => pide_mas).length,
    ...(yaNoFaltan ? { de_otras: '' } : {}),
    markdown: `${[entrada, ...suyos.map(({ escrito }) => escrito)].join(APARTADO)}\n`,
  };
}

/** `estanTodas`: de cada papel llegó la copia de la compu que lo lleva. */
export function calendarioJunto(
  abierto: Dicho | null,
  otros: readonly (Dicho | null)[],
  estanTodas: boolean,
): Dicho | null {
  if (!abierto || otros.length === 0) return abierto;
  const de = (...lugar: string[]): Dicho[] =>
    registros(
      [abierto, ...otros].map(uno =>
        lugar.reduce<unknown>((en, clave) => registro(en)[clave], uno),
      ),
    );
  const comparaciones = unaDeCada(
    de('contexto', 'borradores').flatMap(uno => registros(uno.comparaciones)),
    ({ tipo }) => tipo,
    despues,
  );
  return {
    ...abierto,
    cuadre_final: elCuadre(de('cuadre_final')),
    litigios: lasCartas(de('litigios')),
    observaciones: de('observaciones')[0],
    contexto: abierto.contexto && { ...registro(abierto.contexto), borradores: { comparaciones } },
    evidencia: {
      ...registro(abierto.evidencia),
      semaforo: laEvidencia(de('evidencia', 'semaforo'), estanTodas),
    },
  };
}
