// De dónde salen las auditorías de la agenda: de esta compu, y de las copias que mandan las demás.
import { esRegistro, registros } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Pastilla } from '../../../cimientos/panel/comun/estados.ts';
import { comoTrabajo } from '../../../cimientos/puente/comun/trabajo.ts';
import { diasEntre } from '../../../cimientos/texto/comun/fecha.ts';
import { cualEs } from './cual_es.ts';
import { masNueva } from './mas_nueva.ts';
import type { AgendaAudit, AgendaDate } from './registros.ts';

/** El resumen de una auditoría: el de su copia, o el que esta compu hace de las suyas. */
export interface ResumenDeAgenda {
  empresa?: string;
  ejercicio?: string;
  avance?: { papeles?: number; terminados?: number; por_aprobar?: number };
  legajo?: string;
  [otra: string]: unknown;
}

/** La copia que manda otra compu, con lo que aquí se lee. */
export interface CopiaDeAgenda<R extends ResumenDeAgenda = ResumenDeAgenda> {
  empresa: string;
  ejercicio: string;
  compu: string;
  compu_nombre?: string;
  persona?: string;
  hora?: string;
  version_app?: string;
  porque?: string;
  /** Todavía no dice quién la firma. */
  sin_socio?: boolean;
  /** El día en que a su compu se le quitó el acceso. */
  quitada?: string;
  error?: string;
  aparte?: string;
  resumen?: R;
}

interface QuienMira<C, R> {
  /** Lo que espera de quien la mira. */
  espera?: (resumen: R, copia: C | null) => readonly Pastilla[];
  /** Si quien la mira decide en ella como socio; una de esta compu no tiene copia. */
  comoSocio?: (copia: C | null, resumen: R) => boolean;
}

const numero = (valor: unknown): number => (Number.isFinite(valor) ? Number(valor) : 0);
const texto = (valor: unknown): string =>
  typeof valor === 'string' || typeof valor === 'number' ? String(valor) : '';
const conAnio = (nombre: string, ejercicio: string) =>
  ejercicio ? `${nombre}, ${ejercicio}` : nombre;

export function avanceDe(cuentas: unknown): Pastilla {
  const { papeles, terminados } = esRegistro(cuentas) ? cuentas : {};
  const total = numero(papeles);
  if (total <= 0) return { tono: '', texto: 'Sin papeles todavía' };
  const hechos = Math.min(numero(terminados), total);
  return {
    tono: hechos === total ? 'ok' : '',
    // Multiplicar primero: 29 de 100 es 29 %, no 28.
    texto: `${Math.floor((hechos * 100) / total)} % terminado`,
  };
}

/** «10 para decidir», dicho a quien las decide y a quien no. */
export const deQuienDecide = (pastillas: readonly Pastilla[], firma: boolean): Pastilla[] =>
  pastillas.map(una => {
    const n = /^(\d+) para decidir$/.exec(una.texto)?.[1];
    if (!n) return una;
    const deOtro = n === '1' ? '1 lo decide el socio' : `${n} los decide el socio`;
    return { ...una, texto: firma ? `${n} para decidir con “Así”` : deOtro };
  });

const loQueEspera = <C, R>({ espera, comoSocio }: QuienMira<C, R>, copia: C | null, suyo: R) =>
  espera ? deQuienDecide(espera(suyo, copia), comoSocio?.(copia, suyo) ?? false) : [];

export interface DeEstaCompu extends QuienMira<never, ResumenDeAgenda> {
  /** Ese resumen, contado con el de las demás compus que llevan la misma auditoría. */
  conLasDemas?: (trabajo: string, ejercicio: string, suyo: ResumenDeAgenda) => ResumenDeAgenda;
  /** Quién más la lleva, desde su compu. */
  tambien?: (trabajo: string, ejercicio: string) => string[];
}

/** Lo que contesta el plugin de las auditorías de esta compu. */
export function desdeLocales(
  dicho: unknown,
  { conLasDemas = (_, __, suyo) => suyo, tambien = () => [], ...quien }: DeEstaCompu = {},
): AgendaAudit[] {
  const auditorias = esRegistro(dicho) ? registros(dicho.auditorias) : [];
  return auditorias.flatMap((una): AgendaAudit[] => {
    const bloque = esRegistro(una.bloque) ? una.bloque : null;
    const [trabajo, error] = [texto(una.trabajo), texto(una.error)];
    const ejercicio = texto(bloque?.ejercicio) || texto(una.ejercicio);
    const clave = `local:${trabajo}:${ejercicio}`;
    const empresa = texto(una.empresa);
    if (error) return [{ clave, error, local: true, ...(empresa && { empresa }) }];
    if (!bloque) return [];
    const resumen = conLasDemas(trabajo, ejercicio, esRegistro(una.resumen) ? una.resumen : {});
    return [
      {
        clave,
        empresa: empresa || null,
        ejercicio,
        local: true,
        vieja: null,
        titulo: conAnio(empresa || 'Una auditoría de esta compu', ejercicio),
        fechas: registros(bloque.fechas) as unknown as AgendaDate[],
        hechas: registros(bloque.hechas) as unknown as AgendaDate[],
        cerrado: bloque.cerrado === true,
        avance: avanceDe(resumen.avance),
        espera: loQueEspera(quien, null, resumen),
        abrir: { trabajo: comoTrabajo(trabajo, ejercicio || null) },
        tambien: tambien(trabajo, ejercicio),
      },
    ];
  });
}

/** La primera versión de Varemo que manda la agenda en sus copias. */
const DESDE = [0, 0, 13] as const;

export function versionAntesDe(version: unknown, desde: readonly number[] = DESDE): boolean {
  const partes = texto(version).split('.');
  if (partes.length !== 3 || !partes.every(una => /^\d+$/.test(una))) return true;
  const distinta = partes.findIndex((una, i) => Number(una) !== desde[i]);
  return distinta >= 0 && Number(partes[distinta]) < desde[distinta]!;
}

/** Como las nombran las versiones que no mandan la agenda. */
const TITULOS = [
  [/^(?:La|Empieza la) visita preliminar/, 'visita_preliminar'],
  [/^(?:La visita final|Empieza la visita)/, 'visita_final'],
  [/^La carta de encargo/, 'carta'],
  [/^(?:El|Se entrega el) informe/, 'informe'],
  [/^Los estados financieros,? para la asamblea/, 'asamblea'],
  [/^El dictamen/, 'dictamen'],
  [/^(?:Cerrar|Se cierra) el legajo/, 'legajo'],
] as const;

/** Las próximas fechas, que es lo que da una copia sin agenda. */
export function deUnaCopiaDeAntes({ fechas, semana }: ResumenDeAgenda): AgendaDate[] {
  const dadas = registros(fechas).flatMap(({ estado, fecha, titulo }): AgendaDate[] => {
    const suyo = TITULOS.find(([comoSeLlama]) => comoSeLlama.test(texto(titulo)));
    return suyo && texto(fecha)
      ? [{ c: suyo[1], f: texto(fecha).slice(0, 10), e: texto(estado) }]
      : [];
  });
  const firma = esRegistro(semana) && esRegistro(semana.firma) ? semana.firma : {};
  const deLaFirma = ['informe', 'dictamen'].flatMap((c): AgendaDate[] => {
    const fecha = texto(firma[c]);
    return fecha && !dadas.some(una => una.c === c) ? [{ c, f: fecha.slice(0, 10), e: '' }] : [];
  });
  return [...dadas, ...deLaFirma];
}

const agendaDe = ({ agenda }: ResumenDeAgenda) => (esRegistro(agenda) ? agenda : null);

/** La que trae su agenda; de ésas, donde todavía se decide; y de ésas, la más nueva. */
function esMejor(una: CopiaDeAgenda, otra: CopiaDeAgenda): boolean {
  const [suya, deOtra] = [una, otra].map(({ resumen }) => agendaDe(resumen!) !== null);
  return suya === deOtra ? masNueva(una, otra) < 0 : suya!;
}

function notaDeVieja(hora: string | undefined, hoy: Date): string | null {
  const cuando = new Date(hora ?? '');
  const dias = Number.isNaN(cuando.getTime()) ? 0 : diasEntre(cuando, hoy);
  return dias >= 2 ? `De su copia de hace ${dias} días` : null;
}

const quienLleva = ({ compu_nombre, persona }: CopiaDeAgenda) => persona || compu_nombre || null;

/** A quien se le quitó el acceso ya no la lleva. */
export const quienesLlevan = (copias: readonly CopiaDeAgenda[]): string[] =>
  copias.flatMap(una => (!una.quitada && quienLleva(una)) || []);

export interface DeLasCopias<C, R> extends QuienMira<C, R> {
  /** Las que viven en esta compu, por su empresa y su ejercicio: ya vienen de ella. */
  mias?: Readonly<Record<string, unknown>>;
  hoy?: Date;
  /** Las copias de una misma auditoría, contadas como una sola. */
  juntar?: ((copias: readonly C[]) => R) | null;
}

export function desdeCopias<R extends ResumenDeAgenda, C extends CopiaDeAgenda<R>>(
  copias: readonly (C | null | undefined)[],
  { mias = {}, hoy = new Date(), juntar, ...quien }: DeLasCopias<C, R> = {},
): AgendaAudit[] {
  const deCada = new Map<string, C[]>();
  for (const una of copias) {
    if (!una || una.error || !esRegistro(una.resumen)) continue;
    const clave = cualEs(una);
    if (Object.hasOwn(mias, clave)) continue;
    deCada.set(clave, [...(deCada.get(clave) ?? []), una]);
  }
  return [...deCada].map(([clave, suyas]) => {
    const copia = suyas.reduce((mejor, una) => (esMejor(una, mejor) ? una : mejor));
    const resumen = copia.resumen!;
    const demas = suyas.filter(una => una !== copia);
    const junto =
      juntar && demas.length > 0 ? { ...resumen, ...juntar([copia, ...demas]) } : resumen;
    const agenda = agendaDe(resumen);
    const trae = Array.isArray(agenda?.fechas);
    const [empresa, ejercicio] = [
      texto(resumen.empresa),
      texto(resumen.ejercicio || copia.ejercicio),
    ];
    return {
      clave,
      empresa: empresa || null,
      ejercicio,
      local: false,
      titulo: conAnio(empresa || 'Otra auditoría del despacho', ejercicio),
      fechas: trae
        ? (registros(agenda!.fechas) as unknown as AgendaDate[])
        : deUnaCopiaDeAntes(resumen),
      hechas: registros(agenda?.hechas) as unknown as AgendaDate[],
      deAntes: !trae,
      compuDeAntes: !trae && versionAntesDe(copia.version_app),
      cerrado: resumen.legajo === 'cerrado' || agenda?.cerrado === true,
      avance: avanceDe(junto.avance),
      espera: loQueEspera(quien, copia, junto),
      abrir: { empresa: copia.empresa, ejercicio: copia.ejercicio, compu: copia.compu },
      vieja: notaDeVieja(copia.hora, hoy),
      lleva: quienLleva(copia),
      tambien: quienesLlevan(demas),
    };
  });
}
