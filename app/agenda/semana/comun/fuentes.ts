// De dónde sale la semana de cada auditoría: de esta compu, leída ahora, y de las copias que mandan las demás. La que
// llevan varias compus es una sola.
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { comoTrabajo, type Trabajo } from '../../../cimientos/puente/comun/trabajo.ts';
import { diasHasta } from '../../../cimientos/texto/comun/fecha.ts';
import { cualEs } from '../../agenda/comun/cual_es.ts';
import { masNueva } from '../../agenda/comun/mas_nueva.ts';
import { comoBloque } from './leer.ts';
import type { ParaQuien, PorDecidir, WeekAudit, WeekBlock } from './registros.ts';

/** Lo que numera cada compu: entre varias, se suma. */
const DE_CADA_COMPU = ['pendiente', 'autorizar'];
const esDeCadaCompu = ({ tipo }: PorDecidir) => DE_CADA_COMPU.includes(tipo);

const sinRepetir = (listas: readonly string[][]) => [...new Set(listas.flat())];

/** Cuántas son: las de cada compu, y una vez las de toda la auditoría. */
function cuantasDecide(bloques: readonly WeekBlock[], para: ParaQuien): number {
  const deTodas = ({ decidir }: WeekBlock) =>
    decidir.filter(una => una.para === para && !esDeCadaCompu(una)).length;
  return bloques.reduce(
    (suma, uno) => suma + Math.max(0, uno.n_decidir[para] - deTodas(uno)),
    deTodas(bloques[0]!),
  );
}

/** El primero es el más nuevo: de él sale lo que es de toda la auditoría. */
export function juntarSemana(dados: readonly (WeekBlock | null | undefined)[]): WeekBlock | null {
  const bloques = dados.filter(uno => esRegistro(uno)) as WeekBlock[];
  const [base, ...otros] = bloques;
  if (!base || otros.length === 0) return base ?? null;
  const suma = (cuantos: (uno: WeekBlock) => number) =>
    bloques.reduce((total, uno) => total + cuantos(uno), 0);
  return {
    ...base,
    firma: {
      ...base.firma,
      revisar: sinRepetir(bloques.map(({ firma }) => firma.revisar)),
      n_revisar: suma(({ firma }) => firma.n_revisar),
      socio: sinRepetir(bloques.map(({ firma }) => firma.socio)),
      n_socio: suma(({ firma }) => firma.n_socio),
    },
    diferencias: bloques.flatMap(({ diferencias }) => diferencias),
    n_diferencias: suma(({ n_diferencias }) => n_diferencias),
    decidir: [
      ...base.decidir,
      ...otros.flatMap(({ decidir }, i) =>
        decidir.filter(esDeCadaCompu).map(una => ({ ...una, otra: i + 1 })),
      ),
    ],
    n_decidir: {
      socio: cuantasDecide(bloques, 'socio'),
      encargado: cuantasDecide(bloques, 'encargado'),
    },
  };
}

const titulo = (empresa: unknown, ejercicio: unknown, siNo: string): string =>
  [typeof empresa === 'string' && empresa ? empresa : siNo, ejercicio].filter(Boolean).join(', ');

export interface DeEstaCompu {
  /** Su carpeta. */
  trabajo: string;
  empresa?: unknown;
  bloque?: unknown;
}

export function desdeLocales(
  dicho: { auditorias?: readonly DeEstaCompu[] } | null | undefined,
): WeekAudit[] {
  return (dicho?.auditorias ?? []).flatMap(({ bloque, empresa, trabajo }) => {
    const semana = comoBloque(bloque);
    if (!semana) return [];
    const suya = comoTrabajo(trabajo, semana.ejercicio || null);
    return [
      {
        clave: `local:${suya}`,
        porque: 'local',
        local: true,
        semana,
        titulo: titulo(empresa, semana.ejercicio, 'Una auditoría de esta compu'),
        abrir: { trabajo: suya },
        vieja: null,
      },
    ];
  });
}

/** De la copia que manda una compu, lo que hace falta aquí. */
export interface Copia {
  empresa: string;
  ejercicio: string;
  compu: string;
  hora?: string;
  porque?: string | null;
  error?: string;
  aparte?: string;
  /** A esa compu se le quitó el acceso: lo suyo lo lleva otra, o ella misma con otro nombre. */
  quitada?: string;
  resumen?: unknown;
}

export interface Mias {
  /** La carpeta de cada auditoría de esta compu, por «huella:ejercicio». */
  mias?: Readonly<Record<string, Trabajo>>;
  /** Esta compu. */
  compu?: string | null;
}

interface Leida extends Copia {
  resumen: Record<string, unknown>;
  semana: WeekBlock | null;
}

/** La más nueva con su semana, de donde todavía se decide; entre iguales, la primera. */
const laMejor = (copias: readonly Leida[]): Leida =>
  copias.reduce((mejor, una) => {
    if (Boolean(una.semana) !== Boolean(mejor.semana)) return una.semana ? una : mejor;
    return masNueva(una, mejor) < 0 ? una : mejor;
  });

function porClave(copias: readonly (Copia | null | undefined)[]): Map<string, Leida[]> {
  const grupos = new Map<string, Leida[]>();
  for (const copia of copias) {
    if (!copia || copia.error || !esRegistro(copia.resumen)) continue;
    const { resumen } = copia;
    const leida = { ...copia, resumen, semana: comoBloque(resumen.semana) };
    // De una archivada por una versión de antes ya no llega otra copia.
    if (!leida.semana && resumen.legajo === 'cerrado') continue;
    const clave = cualEs(copia);
    grupos.set(clave, [...(grupos.get(clave) ?? []), leida]);
  }
  return grupos;
}

/** El bloque más nuevo de cada una de las demás compus. */
function lasDemas(copias: readonly Leida[], compu: string | null | undefined): WeekBlock[] {
  const deCada = new Map<string, Leida[]>();
  for (const una of copias)
    if (una.compu !== compu && una.semana && !una.quitada)
      deCada.set(una.compu, [...(deCada.get(una.compu) ?? []), una]);
  return [...deCada.values()].map(suyas => {
    const { compu, ejercicio, empresa, semana } = laMejor(suyas);
    // Lo que ahí chocó con un aviso sólo se decide en su copia.
    const abrir = { empresa, ejercicio, compu };
    const decidir = semana!.decidir.map(una =>
      una.tipo === 'autorizar' ? { ...una, abrir } : una,
    );
    return { ...semana!, decidir };
  });
}

export function desdeCopias(
  copias: readonly (Copia | null | undefined)[],
  { mias = {} }: Mias = {},
  hoy = new Date(),
): WeekAudit[] {
  return [...porClave(copias)]
    .filter(([clave]) => !Object.hasOwn(mias, clave))
    .map(([clave, suyas]) => {
      const { compu, ejercicio, empresa, porque = null, resumen, semana } = laMejor(suyas);
      const hace = -(diasHasta(semana?.hoy, hoy) ?? 0);
      const demas = lasDemas(suyas, compu);
      return {
        clave,
        porque,
        local: false,
        titulo: titulo(
          resumen.empresa,
          resumen.ejercicio || ejercicio,
          'Otra auditoría del despacho',
        ),
        varias: demas.length > 0,
        semana: semana && juntarSemana([semana, ...demas]),
        abrir: { empresa, ejercicio, compu },
        vieja: hace >= 2 ? `De su copia de hace ${hace} días` : null,
      };
    });
}

/** Las de esta compu, con lo que de ellas llevan las demás. */
export function conLasDemas(
  locales: readonly WeekAudit[],
  copias: readonly (Copia | null | undefined)[],
  { compu, mias = {} }: Mias,
): WeekAudit[] {
  const grupos = porClave(copias);
  const deLaCarpeta = new Map(
    Object.entries(mias).map(([clave, trabajo]) => [`local:${trabajo}`, grupos.get(clave) ?? []]),
  );
  return locales.map(una => {
    const suyas = deLaCarpeta.get(una.clave) ?? [];
    // Si aquí no se pudo leer, lo que es de toda la auditoría sale de la más nueva.
    const demas = lasDemas(una.semana ? suyas : suyas.toSorted(masNueva), compu);
    return { ...una, varias: demas.length > 0, semana: juntarSemana([una.semana, ...demas]) };
  });
}
