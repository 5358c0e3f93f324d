// Las copias que varias compus mandan de una misma auditoría se cuentan como una sola.
import { masNueva } from '../../../agenda/agenda/comun/mas_nueva.ts';
import { esRegistro, textos } from '../../../cimientos/nucleo/comun/formas.ts';
import { alfabetico } from '../../../cimientos/texto/comun/orden.ts';
import { nombreDe } from './nombres.ts';
import type {
  AvanceDeCopia,
  CopyEntry,
  CopyGroup,
  CopySummary,
  TeEsperaDeCopia,
} from './registros.ts';

/** Una copia que no se pudo leer va siempre sola: tampoco con la de otro año. */
const claveDe = ({ empresa, ejercicio, compu, error }: CopyEntry): string =>
  error ? `error:${empresa}:${compu}:${ejercicio}` : `${empresa}:${ejercicio}`;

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

/** Lo escribió otra compu, quizá de otra versión: lo que no tiene su forma cuenta como que no viene. */
export function resumenDe({ resumen }: Pick<CopyEntry, 'resumen'>): CopySummary {
  const suyo = esRegistro(resumen) ? resumen : {};
  const { avance, equipo, fechas, te_espera, ...demas } = suyo;
  return {
    ...demas,
    ...(esRegistro(avance) && { avance }),
    ...(esRegistro(te_espera) && { te_espera }),
    ...(esRegistro(equipo) && { equipo: equipo as CopySummary['equipo'] }),
    ...(Array.isArray(fechas) && {
      fechas: fechas.filter(esRegistro as (una: unknown) => boolean),
    }),
  };
}

/** Lo que no es un número no cuenta. */
export const numero = (valor: unknown): number =>
  typeof valor === 'number' && Number.isFinite(valor) ? valor : 0;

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
  ...(['se_pauso', 'pendientes', 'por_instruir', 'les_falta'] as const),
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

/**
 * De una compu sin acceso queda lo que llevaba aprobado; lo demás lo sigue otra. Si su persona entró otra vez, eso ya
 * viene en su copia de ahora.
 */
function loQueQueda(una: CopyEntry, vivas: readonly CopyEntry[]): AvanceDeCopia {
  const { aprobados, papeles } = resumenDe(una).avance ?? {};
  const suyas = vivas.filter(({ persona }) => persona === una.persona);
  const yaVienen = suma(suyas.map(viva => numero(resumenDe(viva).avance?.terminados)));
  const quedan = Math.max(0, numero(aprobados) - yaVienen);
  return { papeles: numero(papeles), terminados: quedan, aprobados: quedan };
}

/** De cuáles compus ya se sabe: las que mandaron su copia, y las que ya no la llevan y van en la de otra. */
export const deCualesSeSabe = (copias: readonly CopyEntry[]): string[] =>
  copias.flatMap(una => [una.compu, ...textos(resumenDe(una).avance?.ya_cuenta)]);

/** Lo que llevan las compus cuya copia no está, como lo supo la más nueva de las que sí: sin eso saldría por hacer. */
function sinSuCopia(sanas: readonly CopyEntry[]): AvanceDeCopia[] {
  const [masAlDia] = sanas.toSorted(masNueva);
  const { en_otras } = (masAlDia && resumenDe(masAlDia).avance) ?? {};
  const estan = deCualesSeSabe(sanas);
  return Object.entries(esRegistro(en_otras) ? en_otras : {}).flatMap(([compu, avance]) =>
    esRegistro(avance) && !estan.some(una => una.startsWith(compu)) ? [avance] : [],
  );
}

/**
 * Lo que queda de esa compu ya viene en la copia de otra: se le quitó el acceso, o su auditoría pasó a otra. Si después mandó
 * la suya, es que sigue trabajando.
 */
export const yaVaEnOtra = (una: CopyEntry, todas: readonly CopyEntry[]): boolean =>
  todas.some(
    otra =>
      otra.empresa === una.empresa &&
      otra.ejercicio === una.ejercicio &&
      (Boolean(una.quitada) || (una.hora ?? '') < (otra.hora ?? '')) &&
      textos(resumenDe(otra).avance?.ya_cuenta).some(compu => una.compu.startsWith(compu)),
  );

/** La compu que se cambió por otra ya no aplica nada: lo que ahí esperaba se decide en la nueva. */
export const lasQueSeSiguen = <Una extends CopyEntry>(todas: readonly Una[]): Una[] =>
  todas.filter(una => una.quitada || !yaVaEnOtra(una, todas));

export const CERRADO = 'cerrado';

/** Como la va a contar esa compu en cuanto lo sepa: ya sólo se contesta lo que pregunta su asistente. */
export function comoCerrada(una: CopySummary): CopySummary {
  // Si ya lo sabe, lo que cuenta es de un cambio que alguien abrió después.
  if (una.legajo === CERRADO) return una;
  const { avance, te_espera, ...resumen } = una;
  const { contestar } = te_espera ?? {};
  return {
    ...resumen,
    avance: { ...avance, por_aprobar: 0 },
    te_espera: { ...(contestar && { contestar }) },
    legajo: CERRADO,
  };
}

export function resumenJunto(copias: readonly CopyEntry[]): CopySummary {
  const estan = copias.filter(({ error }) => !error);
  const faltan = sinSuCopia(estan);
  const sanas = estan.filter(una => !yaVaEnOtra(una, estan));
  const [primera = copias[0]] = sanas;
  if (sanas.length + faltan.length < 2) return primera ? resumenDe(primera) : {};
  const vivas = sanas.filter(({ quitada }) => !quitada);
  // Si ya no entra ninguna, es lo último que se supo.
  const cuentan = vivas.length > 0 ? vivas : sanas;
  const dichos = cuentan.toSorted(masNueva).map(resumenDe);
  // El legajo es uno: la que estaba apagada cuando se cerró lo sabe después.
  const seCerro = dichos.some(({ legajo }) => legajo === CERRADO);
  const resumenes = seCerro ? dichos.map(comoCerrada) : dichos;
  const quedan = sanas.filter(una => !cuentan.includes(una)).map(una => loQueQueda(una, vivas));
  const equipos = resumenes.map(({ equipo }) => equipo ?? {});
  const claves = [...new Set(equipos.flatMap(equipo => Object.keys(equipo)))];
  return {
    ...resumenes[0],
    avance: avanceJunto([...resumenes.map(({ avance }) => avance ?? {}), ...quedan, ...faltan]),
    te_espera: teEsperaJunto(resumenes.map(({ te_espera }) => te_espera ?? {})),
    ...(claves.length > 0 && { equipo: juntas(equipos, claves, suma) as Record<string, number> }),
  };
}
