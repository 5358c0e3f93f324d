// Los papeles que llevan las otras compus de la auditoría, como van allá, junto a los de ésta.
import type { EstadoDePapel, LoQueParece, Papel } from '../../../cimientos/panel/comun/avance.ts';
import { llavePapel, valeMas } from '../../../cimientos/panel/comun/avance.ts';
import { type EnQueVa, estadoDePapel } from './estado.ts';
import { deOtraDe, faltaComprobarlo, lista } from './quien.ts';
import type { CompuDelEquipo, DeOtra, Espera, PapelDeOtra, PorHacer } from './registros.ts';

/** Los que salen en las listas: lo que falta hacer y lo aprobado no. */
const DE_LISTA: readonly string[] = [
  'listo',
  'por_corregir',
  'espera',
  'por_instruir',
  'por_calificar',
  'calificando',
  'en_fila',
  'elaborando',
];
const VUELVE_A_PEDIRSE = 2 * 60 * 60_000;

/** Lo que esta persona le puede pedir a la compu que lo tiene. */
export type Pedible =
  | ('aprobar' | 'corregir' | 'instruir' | 'calificar')
  | ('llego' | 'aclarar' | 'mejorar' | 'revisar');

export interface PapelEnOtra extends PapelDeOtra {
  clase: 'papel';
  deOtra: DeOtra;
  /** En qué va lo último que se le pidió. */
  estadoEquipo: EnQueVa | null;
  /** Los pendientes de esa compu que su corrección espera. */
  faltan: string[];
  puedo: Record<Pedible, boolean>;
  /** Es auxiliar: lo ve, y lo atiende quien dirige la auditoría. */
  soloVer: boolean;
  llave: string;
}

/** Uno de las listas; si lo lleva otra compu, con lo suyo. */
export type PapelConEquipo = Papel & { suyo?: PapelEnOtra };

interface Como {
  auxiliar?: boolean;
  /** Firma esta auditoría: también le toca el que ya lleva la primera firma. */
  firma?: boolean;
  /** Con el legajo cerrado se leen: ya no se les pide nada. */
  cerrada?: boolean;
  /** Quien firma no aceptó el encargo: lo de ese rubro no se hace, y nadie lo pide. */
  noCorre?: (uno: { rubro?: string }) => boolean;
  ahora?: number;
}

type ConRespuesta = Partial<
  Pick<PapelDeOtra, 'respondida' | 'desde' | 'mirado' | 'estado' | 'primera_firma'>
>;

/**
 * Lo que se pidió ya se hizo allá, y el papel siguió su camino: también el que alguien cambió después de aprobarse, y el que se
 * revisó y se quedó como estaba.
 */
function yaPaso(x: ConRespuesta): boolean {
  const { respondida, desde = '', mirado = desde, estado, primera_firma } = x;
  if (respondida?.estado !== 'aplicada') return false;
  const sinFirma = respondida.eleccion === 'aprobar' && estado === 'listo' && !primera_firma;
  return sinFirma || Date.parse(mirado) > Date.parse(respondida.aplicada || respondida.fecha);
}

function enCamino(x: ConRespuesta, ahora: number): boolean {
  const { respondida } = x;
  if (respondida?.estado === 'por_aplicar') return true;
  // Lo aprobado no se está haciendo: si sigue en la lista, le toca a alguien más.
  if (respondida?.estado !== 'aplicada' || respondida.eleccion === 'aprobar' || yaPaso(x))
    return false;
  return ahora - Date.parse(respondida.aplicada || respondida.fecha) < VUELVE_A_PEDIRSE;
}

/** Los que nadie ha contestado; escribirle a su asistente no es contestar, ni insistir en lo que todavía espera a quien lo decide. */
const sinContestar = ({ pendientes }: CompuDelEquipo): Set<string> =>
  new Set(
    lista(pendientes)
      .filter(({ contestada, espera_prueba, espera_socio, respondida: r }) => {
        if (espera_socio || espera_prueba) return true;
        const va = r && r.eleccion !== 'platica' && r.estado !== 'no_aplicada';
        return !contestada && !va;
      })
      .map(({ id }) => id.toUpperCase()),
  );

function enOtra(
  p: PapelDeOtra,
  deOtra: DeOtra,
  esperan: ReadonlySet<string>,
  { auxiliar = false, firma = false, cerrada = false, noCorre, ahora = Date.now() }: Como,
): PapelEnOtra {
  const va = enCamino(p, ahora);
  const ids = lista(p.corregir).flatMap(una => lista(una.pendientes));
  const faltan = [...new Set(ids.map(id => id.toUpperCase()))].filter(id => esperan.has(id));
  const en = (estado: EstadoDePapel) => !auxiliar && !cerrada && !va && p.estado === estado;
  const sePide = (estado: EstadoDePapel) => en(estado) && !noCorre?.(p);
  const meToca = firma || !p.primera_firma;
  return {
    ...p,
    clase: 'papel',
    deOtra,
    estadoEquipo: yaPaso(p) ? null : estadoDePapel(p, deOtra),
    faltan,
    puedo: {
      aprobar: en('listo') && meToca,
      corregir: sePide('por_corregir') && faltan.length === 0,
      instruir: sePide('por_instruir'),
      calificar: sePide('por_calificar'),
      llego: sePide('espera'),
      aclarar: sePide('espera'),
      mejorar: sePide('listo'),
      revisar: p.estado === 'listo' && !va && (auxiliar || meToca),
    },
    soloVer: auxiliar,
    llave: `${deOtra.compu}:papel:${p.id}`,
  };
}

const llaveDe = ({ rubro, nombre }: { rubro: string; nombre: string }) => llavePapel(rubro, nombre);

/** Si dos compus llevan el mismo, el que vale: si ya se aprobó, ninguno espera nada. */
export function papelesDeOtras(espera: Espera | null | undefined, como: Como = {}): PapelEnOtra[] {
  const porLlave = new Map<string, PapelEnOtra>();
  for (const c of espera?.activo ? lista(espera.compus) : []) {
    const [deOtra, esperan] = [deOtraDe(c), sinContestar(c)];
    for (const p of lista(c.papeles)) {
      if (!p.nombre || (p.estado !== 'revisado' && !DE_LISTA.includes(p.estado))) continue;
      const ya = porLlave.get(llaveDe(p));
      if (!ya || valeMas(p, ya)) porLlave.set(llaveDe(p), enOtra(p, deOtra, esperan, como));
    }
  }
  return [...porLlave.values()].filter(({ estado }) => estado !== 'revisado');
}

const HECHOS: readonly string[] = [
  'por_calificar',
  'calificando',
  'por_corregir',
  'listo',
  'revisado',
];
/** También el que espera algo para corregirse. */
const seHizo = ({ estado, corregir }: { estado: string; corregir?: readonly unknown[] }): boolean =>
  HECHOS.includes(estado) ||
  (['espera', 'por_instruir'].includes(estado) && lista(corregir).length > 0);

/** Quién más hizo ese papel, en las compus que no son `en`: el que la lista enseña no es el único. */
export function tambienLoHicieron(
  espera: Espera | null | undefined,
  papel: Pick<Papel, 'rubro' | 'nombre' | 'estado' | 'corregir'>,
  en: string | null = null,
  como: Como = {},
): PapelEnOtra[] {
  if (!espera?.activo || !seHizo(papel)) return [];
  return lista(espera.compus).flatMap(c => {
    const suyo = lista(c.papeles).find(p => p.nombre && seHizo(p) && llaveDe(p) === llaveDe(papel));
    return suyo && c.compu !== en ? [enOtra(suyo, deOtraDe(c), sinContestar(c), como)] : [];
  });
}

/** Las compus que también lo hicieron, y el equipo se quedó con otro: mientras no se apruebe, se puede regresar al suyo. */
export const losQueCedieron = (
  espera: Espera | null | undefined,
  papel: Pick<Papel, 'rubro' | 'nombre' | 'estado' | 'corregir'>,
): DeOtra[] =>
  espera?.activo && seHizo(papel) && papel.estado !== 'revisado'
    ? lista(espera.compus)
        .filter(({ cedidos }) => lista(cedidos).some(uno => llaveDe(uno) === llaveDe(papel)))
        .map(deOtraDe)
    : [];

export type PorHacerEnOtra = PorHacer & {
  clase: 'papel';
  deOtra: DeOtra;
  estadoEquipo: EnQueVa | null;
  puedo: { hacer: boolean };
  llave: string;
};

/** El que le tocó a esa persona, mientras su compu no lo empiece. Si tiene varias, en la que ya se pidió o la que usó al último. */
export function porHacerEn(
  espera: Espera | null | undefined,
  persona: string | undefined,
  { rubro, nombre }: Pick<Papel, 'rubro' | 'nombre'>,
  { auxiliar = false, cerrada = false, noCorre, ahora = Date.now() }: Como = {},
): PorHacerEnOtra | null {
  if (!espera?.activo || !persona) return null;
  const suyas = lista(espera.compus).flatMap(c => {
    const suyo = lista(c.por_hacer).find(p => llaveDe(p) === llavePapel(rubro, nombre));
    return suyo && c.persona === persona ? [{ c, suyo, cuando: c.publicado ?? '' }] : [];
  });
  const [ultima] = suyas.toSorted((una, otra) => otra.cuando.localeCompare(una.cuando));
  const cual = suyas.find(una => una.suyo.respondida) ?? ultima;
  if (!cual) return null;
  const { c, suyo } = cual;
  const deOtra = deOtraDe(c);
  return {
    ...suyo,
    clase: 'papel',
    deOtra,
    estadoEquipo: estadoDePapel(suyo, deOtra),
    puedo: { hacer: !auxiliar && !cerrada && !noCorre?.(suyo) && !enCamino(suyo, ahora) },
    llave: `${c.compu}:papel:${suyo.id}`,
  };
}

/** Como va allá. Su archivo está en la otra compu: aquí no hay corrida que abrir. */
function junto(
  aqui: Pick<Papel, 'rubro' | 'nombre' | 'hecho_aqui'>,
  suyo: PapelEnOtra,
): PapelConEquipo {
  const { cierra, copia, corregido, corregir, desde, llego, primera_firma } = suyo;
  const yaSeAprobo = suyo.estado === 'listo' && faltaComprobarlo(copia?.lugar ?? '');
  const nota = yaSeAprobo
    ? `Ya se aprobó en ${suyo.deOtra.compuDe}: falta comprobar quién lo aprobó.`
    : suyo.nota;
  const { rubro, nombre } = aqui;
  return {
    rubro,
    nombre,
    estado: suyo.estado as EstadoDePapel,
    corregir: [...lista(corregir)],
    ...(nota && { nota }),
    ...(corregido && { corregido }),
    ...(primera_firma && { primera_firma: { quien: primera_firma } }),
    ...(cierra && { cierra }),
    ...(llego && { llego }),
    ...(desde && { desde }),
    ...(aqui.hecho_aqui && { hecho_aqui: true }),
    suyo,
  };
}

/** Los de esta compu, en su orden; los que lleva otra, como van allá, aunque su alcance todavía no llegue aquí. */
export function conLosDeOtras(
  papeles: readonly Papel[],
  deOtras: readonly PapelEnOtra[],
): PapelConEquipo[] {
  const quedan = new Map(deOtras.map(suyo => [llaveDe(suyo), suyo]));
  const juntos = papeles.map((papel): PapelConEquipo => {
    const suyo = quedan.get(llaveDe(papel));
    quedan.delete(llaveDe(papel));
    // El que apenas se anotó como de otra compu aquí no espera nada.
    const aqui: Papel = papel.de_otra ? { ...papel, estado: 'pendiente' } : papel;
    return suyo && aqui.estado === 'pendiente' ? junto(aqui, suyo) : aqui;
  });
  return [...juntos, ...[...quedan.values()].map(suyo => junto(suyo, suyo))];
}

/** Lo que esta compu halló y parece ser lo que le falta a un papel de otra, por su rubro y su nombre. */
export const conLoQueParece = (
  papeles: readonly PapelConEquipo[],
  parecen: Readonly<Record<string, LoQueParece>> | null | undefined,
): readonly PapelConEquipo[] =>
  parecen
    ? papeles.map(p => {
        const parece = parecen[`${p.rubro}|${p.nombre}`];
        const espera = p.suyo && p.estado === 'espera' && p.cierra && !p.llego;
        return espera && parece?.archivo ? { ...p, parece } : p;
      })
    : papeles;
