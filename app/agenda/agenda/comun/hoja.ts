// La hoja de la agenda: las fechas de todas las auditorías, de la que ya venció a la que falta decidir.
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Pastilla, Tono } from '../../../cimientos/panel/comun/estados.ts';
import { enumerar } from '../../../cimientos/texto/comun/enumerar.ts';
import { conMinuscula, diasHasta, iso } from '../../../cimientos/texto/comun/fecha.ts';
import { alfabetico } from '../../../cimientos/texto/comun/orden.ts';
import { CLAVES, cuando, FALTA, grupoDe, QUE } from './fechas.ts';
import { personasDe, quienesLaLlevan, seLeyo } from './personas.ts';
import type {
  AgendaAudit,
  AgendaDate,
  AgendaGroup,
  AgendaItem,
  AgendaSheet,
  AuditoriaLegible,
  FechaHecha,
  SinFecha,
} from './registros.ts';
import { noSeLeyo } from './sin_leer.ts';

const ESTIMADO = 'estimado';
const NOTA_ESTIMADA =
  'Estimada: 60 días después de la fecha comprometida del informe, mientras no se fecha.';
const NOTA_CARTA = 'Antes de la primera visita: sin ella firmada, el informe no se fecha.';

type DeGrupo = readonly [titulo: string, tono: Tono, icono: string, una: string, varias: string];
/**
 * The last two words are the singular and plural that pastilla puts after the count, as in "1
 * vencida". The satisfies check makes a missing group a compile error while keeping the literal
 * types.
 */
const GRUPOS = {
  vencidas: ['Ya vencidas', 'rojo', 'aviso', 'vencida', 'vencidas'],
  semana: ['Esta semana', 'warn', 'calendario', 'esta semana', 'esta semana'],
  mes: ['Este mes', 'azul', 'calendario', 'este mes', 'este mes'],
  despues: ['Después', '', 'calendario', 'después', 'después'],
  sin: ['Sin fecha todavía', 'warn', 'espera', 'sin fecha', 'sin fecha'],
} as const satisfies Record<AgendaGroup['clave'], DeGrupo>;
/**
 * This order is the order of the groups on the sheet. "sin" stays out because its rows have
 * another shape; enGrupos adds it at the end.
 */
const CON_FECHA = ['vencidas', 'semana', 'mes', 'despues'] as const;

/** Lo escribió otra compu, quizá de otra versión: lo que no tiene su forma no cuenta. */
function lasPrimeras(fechas: unknown): AgendaDate[] {
  // The first entry for each c wins, and the Map keeps the order of arrival. Only c is checked
  // here, so the other fields may still hold anything, which is why they later go through texto or
  // the date functions.
  const vistas = new Map<string, AgendaDate>();
  for (const una of Array.isArray(fechas) ? fechas : [])
    if (esRegistro(una) && una.c && typeof una.c === 'string' && !vistas.has(una.c))
      vistas.set(una.c, una as unknown as AgendaDate);
  return [...vistas.values()];
}

const texto = (valor: unknown): string => (typeof valor === 'string' ? valor : '');

/**
 * Gives null when the date is missing or unreadable, and when it has passed but can't be called
 * overdue.
 */
function cosaDe(suya: AuditoriaLegible, una: AgendaDate, hoy: Date): AgendaItem | null {
  const [dias, grupo] = [diasHasta(una.f, hoy), grupoDe(una.f, hoy)];
  if (dias === null || !grupo) return null;
  const estimada = una.e === ESTIMADO;
  // Una visita que ya empezó no está vencida, ni lo que sólo se calcula.
  if (grupo === 'vencidas' && (estimada || una.c.startsWith('visita_'))) return null;
  const { texto: chip, tono, largo = '' } = cuando(una.f, hoy);
  // The key is unique within an audit because lasPrimeras left one entry per c. ics hashes it when
  // there is no uid, so changing its format would make calendars take known dates as new ones.
  return {
    clave: `${suya.clave}|${una.c}`,
    c: una.c,
    auditoria: suya.titulo,
    empresa: suya.empresa || null,
    ejercicio: suya.ejercicio || null,
    que: texto(una.t) || (Object.hasOwn(QUE, una.c) ? QUE[una.c]! : 'Una fecha de la auditoría'),
    fecha: una.f!,
    dias,
    grupo,
    chip,
    tono,
    cuando: largo,
    nota: estimada ? NOTA_ESTIMADA : una.c === 'carta' ? NOTA_CARTA : '',
    uid: texto(una.u) || null,
    ...deSuAuditoria(suya),
  };
}

/** Las que ya pasaron no avisan de nada. */
const hechasDe = ({ hechas, titulo }: AuditoriaLegible, hoy: Date): FechaHecha[] =>
  lasPrimeras(hechas).flatMap(({ c, f, u, d }) => {
    // An unreadable date becomes -1 and drops out with the past ones. The uid is required because
    // the calendar entry is found by it, and hasOwn keeps inherited names such as "constructor"
    // from passing as a known c.
    if ((diasHasta(f, hoy) ?? -1) < 0 || !texto(u) || !Object.hasOwn(QUE, c)) return [];
    const suya = { auditoria: titulo, que: QUE[c]!, uid: texto(u) };
    // A readable d replaces the planned day and marks the item as under way: with f on 30 December
    // and d on 20 December, the result carries the 20th.
    return diasHasta(d, hoy) === null
      ? [{ ...suya, fecha: f! }]
      : [{ ...suya, fecha: d!, enCurso: true }];
  });

const deSuAuditoria = ({ abrir, avance, espera, vieja }: AuditoriaLegible) => ({
  avance,
  espera: espera ?? [],
  abrir,
  vieja,
});

/** Las fechas de una auditoría, y lo que le falta decidir. */
export function cosasDe(
  suya: AuditoriaLegible,
  hoy = new Date(),
): { cosas: AgendaItem[]; falta: string[] } {
  // Both lists come from the same deduplicated entries, so a repeated c can't be dated in one and
  // missing in the other.
  const fechas = lasPrimeras(suya.fechas);
  // The lookup in FALTA relies on the hasOwn check made below before calling this.
  const leFalta = ({ c, t }: AgendaDate) =>
    texto(t) ? `la fecha de ${conMinuscula(texto(t))}` : FALTA[c]!;
  // An f with unreadable text, such as "pronto", lands in neither list: it is not empty, so
  // nothing is missing, and it has no day to show.
  return {
    cosas: fechas.flatMap(una => cosaDe(suya, una, hoy) ?? []),
    falta: fechas.flatMap(una => (!una.f && Object.hasOwn(FALTA, una.c) ? leFalta(una) : [])),
  };
}

/**
 * Day first, then position in CLAVES, then audit title. A c absent from CLAVES has index -1 and
 * goes ahead of the known ones of its day.
 */
const porFecha = (a: AgendaItem, b: AgendaItem): number =>
  a.dias - b.dias ||
  CLAVES.indexOf(a.c) - CLAVES.indexOf(b.c) ||
  alfabetico(a.auditoria, b.auditoria);

const pastilla = (n: number, tono: Tono, una: string, varias: string): Pastilla => ({
  tono,
  texto: `${n} ${n === 1 ? una : varias}`,
});

/**
 * Expects both lists already sorted; filtering keeps their order inside each group.
 */
function enGrupos(cosas: readonly AgendaItem[], sin: readonly SinFecha[]): AgendaGroup[] {
  const grupo = <C extends AgendaGroup['clave'], Cosa>(clave: C, suyas: readonly Cosa[]) => {
    const [titulo, tono, icono, una, varias] = GRUPOS[clave];
    const cuenta = String(suyas.length);
    const suya = pastilla(suyas.length, tono, una, varias);
    return { clave, titulo, tono, icono, cuenta, cosas: suyas, pastilla: suya };
  };
  const conFecha = CON_FECHA.map(clave =>
    grupo(
      clave,
      cosas.filter(una => una.grupo === clave),
    ),
  );
  return [...conFecha, grupo('sin', sin)].filter(({ cosas }) => cosas.length > 0);
}

function lasNotas(deAntes: number, sinAgenda: number, ilegibles: readonly AgendaAudit[]): string[] {
  // Unreadable audits that carry an empresa are named in their own note; the rest are just
  // counted, so the two notes don't overlap.
  const sinCarpeta = ilegibles.flatMap(({ empresa }) => empresa ?? []);
  const errores = ilegibles.length - sinCarpeta.length;
  const solo = (n: number, porque: string) =>
    `De ${n} ${n === 1 ? 'auditoría' : 'auditorías'} sólo se ven sus próximas fechas: ${porque}.`;
  // With zero errors this still builds a sentence, but the list below discards it.
  const noSeLeyeron =
    errores === 1
      ? '1 auditoría de esta compu no se pudo leer: sus fechas están en su calendario, al abrirla.'
      : `${errores} auditorías de esta compu no se pudieron leer: sus fechas están en su calendario, al abrirlas.`;
  return [
    deAntes > 0 ? solo(deAntes, 'su compu tiene una versión de Varemo de antes') : '',
    sinAgenda > 0 ? solo(sinAgenda, 'su copia no trae su agenda') : '',
    errores > 0 ? noSeLeyeron : '',
    // Si dejó su copia en la nube, de ahí salen las que tenía entonces.
    sinCarpeta.length > 0 ? `${noSeLeyo(sinCarpeta)}: sus fechas pueden faltar aquí.` : '',
  ].filter(Boolean);
}

/**
 * Null means there is nothing to explain. Here vacia ignores errors, unlike the field of that name
 * on the sheet, and the count covers just open, readable audits.
 */
function laNota(auditorias: number, errores: number, vacia: boolean, deQuien: string | null) {
  if (auditorias === 0)
    return errores > 0 ? null : 'Aquí salen las fechas de tus auditorías en cuanto haya alguna.';
  if (!vacia) return null;
  if (deQuien) return `Ninguna fecha por venir en ${conMinuscula(deQuien)}.`;
  return auditorias === 1
    ? 'Ninguna fecha por venir en tu auditoría.'
    : `Ninguna fecha por venir en tus ${auditorias} auditorías.`;
}

export interface ComoSeArma {
  /** La opción escogida del filtro; una que ya no está vale como ninguna. */
  quien?: string | null;
  /**
   * When false, the list of people is empty and quien has no effect.
   */
  conFiltro?: boolean;
  prendida?: boolean;
  /** No llegaron las de otras compus: sin decirlo, parecería que no tienen fechas. */
  faltanCopias?: boolean;
}

/**
 * Narrows the audits to the chosen person, splits them into open and unreadable, gathers dated
 * items and missing decisions, then sorts, groups and words the result. Everything uses the same
 * hoy, so days, groups and texts agree.
 */
export function armar(
  todas: readonly (AgendaAudit | null | undefined)[],
  hoy = new Date(),
  { quien = null, conFiltro = true, prendida = true, faltanCopias = false }: ComoSeArma = {},
): AgendaSheet {
  const hay = todas.filter(una => una !== null && una !== undefined);
  // Taken from the whole list rather than the filtered one; otherwise choosing a person would
  // remove the other options.
  const personas = conFiltro ? personasDe(hay) : [];
  const escogida = personas.find(({ clave }) => clave === quien) ?? null;
  const suyas = escogida ? hay.filter(una => quienesLaLlevan(una).includes(escogida.clave)) : hay;
  const vivas = suyas.filter(seLeyo).filter(({ cerrado }) => !cerrado);
  const ilegibles = suyas.filter(una => !seLeyo(una));
  const errores = ilegibles.length;

  const cosas: AgendaItem[] = [];
  const sin: SinFecha[] = [];
  for (const una of vivas) {
    const { cosas: conFecha, falta } = cosasDe(una, hoy);
    cosas.push(...conFecha);
    // An audit marked deAntes adds its dates but no missing decisions: its note says that just its
    // upcoming dates can be seen, so a gap proves nothing.
    if (falta.length > 0 && !una.deAntes)
      sin.push({
        clave: `${una.clave}|sin`,
        auditoria: una.titulo,
        falta,
        texto: `Le falta ${enumerar(falta)}.`,
        ...deSuAuditoria(una),
      });
  }
  const grupos = enGrupos(
    cosas.sort(porFecha),
    sin.sort((a, b) => alfabetico(a.auditoria, b.auditoria)),
  );

  // The map makes a new array, so the error pill is added without touching the groups. It goes
  // last and therefore closes the summary, as in "1 sin fecha y 1 no se pudo leer".
  const pastillas = grupos.map(grupo => grupo.pastilla);
  if (errores > 0)
    pastillas.push(pastilla(errores, 'warn', 'no se pudo leer', 'no se pudieron leer'));
  const sinNada = cosas.length + sin.length === 0;
  const deAntes = vivas.filter(una => una.deAntes);
  // Only an explicit false means that the copy lacks its agenda; undefined counts as an older
  // version.
  const deCompuDeAntes = deAntes.filter(una => una.compuDeAntes !== false).length;
  const deQuien = escogida?.etiqueta ?? null;
  // hechas starts from suyas and not from vivas, so a closed audit can still withdraw its finished
  // dates from a calendar. resumen turns an empty text into null.
  return {
    prendida,
    hoy: iso(hoy),
    auditorias: vivas.length,
    total: cosas.length,
    grupos,
    hechas: suyas.filter(seLeyo).flatMap(una => hechasDe(una, hoy)),
    pastillas,
    errores,
    personas,
    quien: escogida?.clave ?? null,
    deQuien,
    resumen: enumerar(pastillas.map(una => una.texto)) || null,
    vacia: sinNada && errores === 0,
    nota: laNota(vivas.length, errores, sinNada, deQuien),
    notas: [
      ...lasNotas(deCompuDeAntes, deAntes.length - deCompuDeAntes, ilegibles),
      ...(faltanCopias && suyas.length > 0
        ? ['Todavía no llegan las fechas de las auditorías de otras compus.']
        : []),
    ],
  };
}
