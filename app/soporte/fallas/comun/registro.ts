// Qué fallas todavía se cuentan, y lo que se recuerda de cada una. Todo cambio da un registro nuevo.
import type { Parte } from '../../../agenda/mientras/comun/panel.ts';
import type { Envio } from '../../../cimientos/nube/comun/envio.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { comparar } from '../../actualizar/comun/versiones.ts';
import type { DiagnosticPreview, Origen } from '../../diagnostico/comun/registros.ts';
import { enQueQuedo, loQuePaso } from './palabras.ts';
import type {
  AppFailure,
  FailureCard,
  FailureNotice,
  FallaMandada,
  PorContar,
  RegistroDeFallas,
  TipoDeFalla,
} from './registros.ts';

const DIA = 86_400_000;
/** Lo que se recuerda que ya se contó una. */
const MEMORIA = 7 * DIA;
/** Hasta dónde se busca hacia atrás: menos de lo que se recuerda, para no contar una dos veces. */
export const VENTANA_DIAS = 6;
/** Cuántas de cada tipo se cuentan en un día. Lo que se cae una y otra vez se corta ahí. */
export const TOPE: Readonly<Partial<Record<TipoDeFalla, number>>> = {
  cierre: 5,
  parte: 5,
  papel: 30,
  asistente: 5,
};
const AVISOS = 20;
/** Una versión que no llega se vuelve a contar si sigue así después de esto. */
const DE_UNA_VERSION = 90 * DIA;
/** Una que cierra a la aplicación cada vez que se junta su diagnóstico no se intenta sin fin. */
export const VECES = 3;

export const deUnaVersion = (tipo: TipoDeFalla): boolean => !(tipo in TOPE);

const dia = (ms: number) => new Date(ms).toISOString().slice(0, 10);
const registro = <T>(valor: unknown) => (esRegistro(valor) ? valor : {}) as Record<string, T>;

/** Lo leído de su archivo; lo que no tenga forma cuenta como vacío. */
export function formaDe(leido: unknown): RegistroDeFallas {
  const { base, vistos, dias, quitadas, porContar, avisos } = registro(leido);
  const conForma = ([, aviso]: [string, FailureNotice]) =>
    esRegistro(aviso) && esRegistro(aviso.envio) && esRegistro(aviso.tarjeta);
  return {
    ...(typeof base === 'string' && !Number.isNaN(Date.parse(base)) && { base }),
    vistos: registro(vistos),
    dias: registro(dias),
    quitadas: registro(quitadas),
    porContar: Array.isArray(porContar)
      ? (porContar as PorContar[]).filter(una => esRegistro(una?.falla))
      : [],
    avisos: Object.fromEntries(Object.entries(registro<FailureNotice>(avisos)).filter(conForma)),
  };
}

export const yaSeSabe = (r: RegistroDeFallas, clave: string): boolean =>
  [r.vistos, r.quitadas, r.avisos].some(de => Object.hasOwn(de, clave)) ||
  r.porContar.some(({ falla }) => falla.clave === clave);

/** Todavía se puede contar hoy. */
export function cabe(
  r: RegistroDeFallas,
  falla: AppFailure | null,
  ahora = Date.now(),
): falla is AppFailure {
  if (!falla || yaSeSabe(r, falla.clave)) return false;
  return (r.dias[dia(ahora)]?.[falla.tipo] ?? 0) < (TOPE[falla.tipo] ?? Infinity);
}

/** Queda contada, y en la lista de las que esperan su diagnóstico. */
export function anotar(
  r: RegistroDeFallas,
  falla: AppFailure,
  envio: string,
  ahora = Date.now(),
): RegistroDeFallas {
  const hoy = dia(ahora);
  const recientes = (cuando: string) => ahora - Date.parse(cuando) <= MEMORIA;
  const vistos = { ...r.vistos, [falla.clave]: new Date(ahora).toISOString() };
  const dias = {
    ...r.dias,
    [hoy]: { ...r.dias[hoy], [falla.tipo]: (r.dias[hoy]?.[falla.tipo] ?? 0) + 1 },
  };
  return {
    ...r,
    vistos: Object.fromEntries(Object.entries(vistos).filter(([, cuando]) => recientes(cuando))),
    dias: Object.fromEntries(Object.entries(dias).filter(([uno]) => uno >= dia(ahora - MEMORIA))),
    porContar: [...r.porContar, { falla, envio, veces: 0 }],
  };
}

/** Se va a juntar su diagnóstico; la que ya se intentó demasiado deja de esperar. */
export function empezar(r: RegistroDeFallas, clave: string): RegistroDeFallas {
  const porContar = r.porContar.flatMap(una => {
    if (una.falla.clave !== clave) return [una];
    return una.veces < VECES ? [{ ...una, veces: una.veces + 1 }] : [];
  });
  return { ...r, porContar };
}

export interface Contada {
  origen: Origen;
  previa: DiagnosticPreview;
  envio: Envio;
}

/** Ya tiene su diagnóstico: deja de esperar y queda su aviso, una sola vez. */
export function conAviso(
  r: RegistroDeFallas,
  clave: string,
  contada: Contada,
  ahora = Date.now(),
): RegistroDeFallas {
  const falla = r.porContar.find(una => una.falla.clave === clave)?.falla;
  if (!falla) return r;
  const { tipo } = falla;
  const aviso: FailureNotice = {
    cuando: new Date(ahora).toISOString(),
    tipo,
    ...contada,
    tarjeta: loQuePaso(falla),
    visto: false,
    ...(falla.tipo === 'asistente' && { trabajo: falla.trabajo, que: falla.que }),
    ...('a' in falla && { a: falla.a }),
  };
  return {
    ...r,
    porContar: r.porContar.filter(una => una.falla.clave !== clave),
    avisos: losQueQuedan({ ...r.avisos, [clave]: aviso }, ahora),
  };
}

/** Los más nuevos; los de una versión que no llegó se quedan mientras sirvan para no repetirla. */
function losQueQuedan(
  avisos: RegistroDeFallas['avisos'],
  ahora = Date.now(),
): RegistroDeFallas['avisos'] {
  const porFecha = Object.entries(avisos).sort(([, a], [, b]) => b.cuando.localeCompare(a.cuando));
  const deVersiones = porFecha.filter(
    ([, { tipo, cuando }]) => deUnaVersion(tipo) && ahora - Date.parse(cuando) < DE_UNA_VERSION,
  );
  const demas = porFecha.filter(([, { tipo }]) => !deUnaVersion(tipo)).slice(0, AVISOS);
  return Object.fromEntries([...demas, ...deVersiones]);
}

export const avisoDe = (r: RegistroDeFallas, clave: string): FailureNotice | null =>
  (Object.hasOwn(r.avisos, clave) && r.avisos[clave]) || null;

/** Al abrir: la primera vez se empieza a contar; de una versión que ya llegó no se dice que falta. */
export function alAbrir(r: RegistroDeFallas, actual: string, ahora = Date.now()): RegistroDeFallas {
  const llego = ({ a }: FailureNotice) => Boolean(a) && (comparar(actual, a) ?? -1) >= 0;
  const avisos = Object.entries(losQueQuedan(r.avisos, ahora)).map(([clave, aviso]) => [
    clave,
    llego(aviso) ? { ...aviso, visto: true } : aviso,
  ]);
  const hoy = new Date(ahora).toISOString();
  // Con el reloj adelantado quedó por venir: hasta ese día no se contaría ninguna.
  const base = r.base && r.base < hoy ? r.base : hoy;
  return { ...r, base, avisos: Object.fromEntries(avisos) };
}

/** Cambia un aviso, si todavía está. */
export function cambiarAviso(
  r: RegistroDeFallas,
  clave: string,
  cambio: Partial<FailureNotice>,
): RegistroDeFallas {
  const aviso = avisoDe(r, clave);
  return aviso ? { ...r, avisos: { ...r.avisos, [clave]: { ...aviso, ...cambio } } } : r;
}

/** Lo que le pasó ya se dice de otro modo, como de un papel que se volvió a pedir. */
export function conLoDeHoy(r: RegistroDeFallas, falla: AppFailure): RegistroDeFallas {
  const aviso = avisoDe(r, falla.clave);
  const tarjeta = loQuePaso(falla);
  if (!aviso || aviso.visto || aviso.tarjeta.texto === tarjeta.texto) return r;
  return cambiarAviso(r, falla.clave, { tarjeta });
}

const estado = ({ envio }: FailureNotice) => ({
  folio: envio.estado === 'recibido' ? envio.folio : null,
  pendiente: envio.estado === 'esperando',
  porTope: envio.estado === 'esperando' && envio.porque === 'nube',
  noSalio: envio.estado === 'rechazado' || envio.estado === 'sin_saber',
});

export function paraLaTarjeta(clave: string, aviso: FailureNotice): FailureCard {
  const { tipo, tarjeta, envio, origen } = aviso;
  const { folio, pendiente } = estado(aviso);
  const texto = `${tarjeta.texto} ${enQueQuedo(tipo, envio)}`;
  return { clave, ...tarjeta, texto, folio, pendiente, origen };
}

/** La más nueva que la persona no ha visto. Las del asistente se cuentan en «Mientras no estabas». */
export function porVer(r: RegistroDeFallas): FailureCard | null {
  const [nueva] = Object.entries(r.avisos)
    .filter(([, { visto, tipo }]) => !visto && tipo !== 'asistente')
    .sort(([, a], [, b]) => b.cuando.localeCompare(a.cuando));
  return nueva ? paraLaTarjeta(...nueva) : null;
}

export function loMandado(r: RegistroDeFallas, clave: string): FallaMandada | null {
  const aviso = avisoDe(r, clave);
  return aviso && { previa: aviso.previa ?? null, ...estado(aviso) };
}

const SUYA = 'Una falla de Varemo que encontró el asistente';

function parteDe(clave: string, aviso: FailureNotice): Parte {
  const { pendiente, porTope, noSalio } = estado(aviso);
  const falla = { clave, pendiente, noSalio };
  const suya = { papeles: [], falla, ...(aviso.que && { que: aviso.que }) };
  if (pendiente) {
    const cuando = porTope ? 'en cuanto se pueda' : 'al volver el internet';
    return { ...suya, tono: 'warn', texto: `${SUYA}: lo técnico se manda solo ${cuando}` };
  }
  if (noSalio)
    return { ...suya, tono: 'rojo', texto: `${SUYA} no se pudo mandar: queda anotada aquí` };
  const texto = 'Se mandó a Varemo una falla que encontró el asistente: sólo lo técnico';
  return { ...suya, tono: 'ok', texto };
}

/** Las que halló el asistente de esa auditoría y la persona no ha visto, de la más vieja a la más nueva. */
export const mandadasDe = (
  { avisos }: Pick<RegistroDeFallas, 'avisos'>,
  trabajo: string | null,
): Parte[] =>
  Object.entries(avisos)
    .filter(
      ([, aviso]) =>
        aviso.tipo === 'asistente' &&
        !aviso.visto &&
        (!trabajo || !aviso.trabajo || aviso.trabajo === trabajo),
    )
    .sort(([, a], [, b]) => a.cuando.localeCompare(b.cuando))
    .map(una => parteDe(...una));
