// Las copias que varias compus mandan de una misma auditoría se cuentan como una sola.
import { cualEs } from '../../../agenda/agenda/comun/cual_es.ts';
import { masNueva } from '../../../agenda/agenda/comun/mas_nueva.ts';
import { alfabetico } from '../../../cimientos/texto/comun/orden.ts';
import { loQueCuenta } from './las_que_cuentan.ts';
import { nombreDe } from './nombres.ts';
import type {
  AvanceDeCopia,
  CopyEntry,
  CopyGroup,
  CopySummary,
  TeEsperaDeCopia,
} from './registros.ts';
import { CERRADO, comoCerrada, numero, resumenDe } from './resumen.ts';

/** Una copia que no se pudo leer va siempre sola: tampoco con la de otro año. */
const claveDe = (copia: CopyEntry): string =>
  copia.error ? `error:${copia.empresa}:${copia.compu}:${copia.ejercicio}` : cualEs(copia);

export function juntar(copias: readonly CopyEntry[]): CopyGroup[] {
  const grupos = new Map<string, CopyGroup>();
  for (const copia of copias) {
    const { empresa, ejercicio } = copia;
    const clave = claveDe(copia);
    const grupo = grupos.get(clave) ?? { clave, empresa, ejercicio, compus: [] };
    grupo.compus.push(copia);
    grupos.set(clave, grupo);
  }
  return [...grupos.values()]
    .map(grupo => ({ ...grupo, compus: grupo.compus.sort(masNueva) }))
    .sort((a, b) => alfabetico(nombreDe(a.compus[0]!), nombreDe(b.compus[0]!)));
}

type Cuentas = Readonly<Record<string, unknown>>;
const suma = (numeros: readonly number[]) => numeros.reduce((a, b) => a + b, 0);
const mayor = (numeros: readonly number[]) => Math.max(0, ...numeros);

/** Cada cuenta que alguna copia trae, junta; la que ninguna trae no se inventa. */
function juntas<C extends string>(
  copias: readonly Cuentas[],
  claves: readonly C[],
  como: (numeros: readonly number[]) => number,
): Partial<Record<C, number>> {
  const juntado: Partial<Record<C, number>> = {};
  for (const clave of claves)
    if (copias.some(copia => clave in copia))
      juntado[clave] = como(copias.map(copia => numero(copia[clave])));
  return juntado;
}

/** Cada papel lo lleva una sola compu; en las demás sigue «por hacer». */
const DE_CADA_PAPEL = [
  ...(['terminados', 'en_curso', 'por_calificar', 'en_fila', 'esperan'] as const),
  ...(['por_corregir', 'aprobados', 'por_aprobar'] as const),
];
const YA_EMPEZADOS = DE_CADA_PAPEL.slice(0, 6);

function avanceJunto(copias: readonly AvanceDeCopia[]): AvanceDeCopia {
  const junto = juntas(copias as Cuentas[], DE_CADA_PAPEL, suma);
  const papeles = mayor(copias.map(copia => numero(copia.papeles)));
  const empezados = suma(YA_EMPEZADOS.map(clave => numero(junto[clave])));
  return { ...copias[0], ...junto, papeles, por_hacer: Math.max(0, papeles - empezados) };
}

/** De la compu que lo anotó. */
const DE_CADA_COMPU = [
  ...(['autorizar', 'prueba', 'contestar', 'no_termino'] as const),
  ...([
    'se_pauso',
    'pendientes',
    'del_socio',
    'asi_del_socio',
    'por_platicar',
    'por_instruir',
    'les_falta',
  ] as const),
];

function teEsperaJunto(copias: readonly TeEsperaDeCopia[]): TeEsperaDeCopia {
  const cuentas = copias as Cuentas[];
  // El periodo y la materialidad son de toda la auditoría: van como en la primera. Una compu
  // apagada desde ayer no sabe que ya se decidieron.
  const deTodas = copias.map(copia => numero(copia.para_decidir_de_todas));
  const propias = copias.map((copia, i) => Math.max(0, numero(copia.para_decidir) - deTodas[i]!));
  return {
    ...copias[0],
    ...juntas(cuentas, DE_CADA_COMPU, suma),
    ...juntas(cuentas, ['avisos', 'riesgo_informe'], mayor),
    ...juntas(cuentas, ['para_decidir'], () => suma(propias) + deTodas[0]!),
  };
}

export function resumenJunto(copias: readonly CopyEntry[]): CopySummary {
  const { papeles, resumenes } = loQueCuenta(copias);
  if (resumenes.length + papeles.length < 2) return resumenes[0] ?? resumenDe(copias[0] ?? {});
  // El legajo es uno: la que estaba apagada cuando se cerró lo sabe después.
  const seCerro = resumenes.some(({ legajo }) => legajo === CERRADO);
  const todos = seCerro ? resumenes.map(comoCerrada) : resumenes;
  const equipos = todos.map(({ equipo }) => equipo ?? {});
  const claves = [...new Set(equipos.flatMap(equipo => Object.keys(equipo)))];
  return {
    ...todos[0],
    avance: avanceJunto([...todos.map(({ avance }) => avance ?? {}), ...papeles]),
    te_espera: teEsperaJunto(todos.map(({ te_espera }) => te_espera ?? {})),
    ...(claves.length > 0 && { equipo: juntas(equipos, claves, suma) as Record<string, number> }),
  };
}
