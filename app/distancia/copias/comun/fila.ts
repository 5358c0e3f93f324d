// Un renglón de la tabla del despacho: una auditoría y un ejercicio, con lo que sirve a quien la mira.
import { cualEs } from '../../../agenda/agenda/comun/cual_es.ts';
import { comoBloque } from '../../../agenda/semana/comun/leer.ts';
import { soloLaMira } from '../../../cimientos/nube/comun/en_su_copia.ts';
import { enumerarCompus } from '../../../cimientos/texto/comun/enumerar.ts';
import { deIso, diasEntre, fechaCorta } from '../../../cimientos/texto/comun/fecha.ts';
import { comoSeLee, pastillas as contraEquipo } from '../../../equipo/comparacion/comun/estado.ts';
import { alDia, sigueEnLinea } from './al_dia.ts';
import { resumenJunto } from './juntar.ts';
import { conEjercicio, laMasFuerte, nombreDe, POR_QUE, quienLleva } from './nombres.ts';
import { enOrden, loQueEspera, pastillasAvance, porAutorizar } from './pastillas.ts';
import type {
  CopiesTableRow,
  CopyEntry,
  CopyGroup,
  CopyListing,
  CopySummary,
  FechaDeCopia,
  QuienMiraLaTabla,
} from './registros.ts';
import {
  CERRADO,
  comoCerrada,
  comoSeContestaAqui,
  deQuienHacePapeles,
  numero,
  resumenDe,
} from './resumen.ts';

export function seBorraTexto(
  fecha: string,
  { cerrado, quitada }: { cerrado: boolean; quitada: boolean },
  ahora: number,
): string {
  const cuando = `Su copia se borra de la nube el ${fechaCorta(fecha, ahora)}`;
  if (cerrado) return `${cuando}: su legajo ya se cerró, y lo que queda es el legajo.`;
  // En la que la llevaba ya no se puede abrir.
  return quitada
    ? `${cuando}: ninguna compu con acceso la lleva. Para conservarla, hay que seguirla en otra compu.`
    : `${cuando}: en casi 90 días ninguna compu ha abierto Varemo con esta auditoría. Para conservarla, ábrela en la compu que la lleva.`;
}

/** Los días que lleva vencida; 0 si es hoy, si falta o si no es una fecha. */
function diasVencida(fecha: string, ahora: number): number {
  const dia = deIso(fecha);
  return dia ? Math.max(0, diasEntre(dia, new Date(ahora))) : 0;
}

/** Como en la agenda: una visita que nadie ha abierto no está vencida, ni lo que sólo se calcula. */
const nuncaVence = ({ estado, titulo }: FechaDeCopia) =>
  estado === 'estimado' || /^(?:La|Empieza la) visita/.test(titulo);

function laProxima({ fechas }: CopySummary, ahora: number) {
  const sigue = fechas?.find(
    una => una.estado !== 'en_curso' && !(nuncaVence(una) && diasVencida(una.fecha, ahora) > 0),
  );
  if (!sigue) return { proxima: null, proximaVencida: false };
  const dias = diasVencida(sigue.fecha, ahora);
  const hace = dias === 0 ? '' : dias === 1 ? ', hace un día' : `, hace ${dias} días`;
  const cuando = [sigue.titulo, fechaCorta(sigue.fecha, ahora)].filter(Boolean).join(' · ');
  return { proxima: `${cuando}${hace}`, proximaVencida: dias > 0 };
}

/**
 * Sin los que ya aprobó el encargado, que sólo esperan al socio que la firma: a quien no es él no le tocan. A quien revisa
 * su calidad, ninguno.
 */
export function porAprobar(
  { avance }: CopySummary,
  copias: readonly CopySummary[],
  yo: string | null | undefined,
): number {
  if (yo && copias.some(({ te_espera }) => te_espera?.calidad?.revisor === yo)) return 0;
  const delSocio = copias.map(({ semana }) => {
    const { firma, socio } = comoBloque(semana) ?? {};
    return firma && yo && socio?.persona_id !== yo ? firma.n_socio : 0;
  });
  return Math.max(0, numero(avance?.por_aprobar) - delSocio.reduce((a, b) => a + b, 0));
}

/** Quien sólo la mira no decide en ella: lo que ahí le toca a otro no le espera a él. El titular puede no ser socio. */
export function loQueLeToca(
  resumen: CopySummary,
  copias: readonly { porque?: string }[],
  { rol = 'socio', titular }: Pick<QuienMiraLaTabla, 'rol' | 'titular'>,
): CopySummary {
  const esSocio = rol === 'socio';
  const decideEnTodas = titular === undefined || (titular && esSocio);
  // La que nadie firma la decide cualquier socio; la que lleva alguien de su equipo, quien la lleva.
  const laMira = ({ porque = '' }: { porque?: string }) =>
    soloLaMira(porque) || (!esSocio && ['sin_socio', 'equipo'].includes(porque));
  if (decideEnTodas || !copias.every(laMira)) return resumen;
  const { no_termino } = resumen.te_espera ?? {};
  const avance = { ...resumen.avance, por_aprobar: 0 };
  return { ...resumen, avance, te_espera: { no_termino } };
}

function loQueLeEspera(
  copias: readonly CopyEntry[],
  resumen: CopySummary,
  quien: QuienMiraLaTabla,
  enEstaCompu: boolean,
) {
  // Quien la lleva en su compu también contesta sus pendientes, tenga el papel que tenga en el despacho. En una copia, un
  // socio decide como socio, aunque la lleve.
  const encargado =
    enEstaCompu ||
    quien.rol === 'encargado' ||
    (quien.rol !== 'socio' &&
      copias.some(({ porque }) => porque === 'encargado' || porque === 'lleva'));
  // Quien la ve sólo porque le tocó un papel no atiende lo demás.
  const soloUnPapel = copias.every(({ porque }) => porque === 'papel');
  const espera = soloUnPapel
    ? []
    : loQueEspera(resumen, quien.yo, encargado, quien.rol === 'encargado' || quien.auxiliar);
  const decide = quien.decide === true;
  return { espera, chips: enOrden(resumen, espera, { encargado, decide }) };
}

export function filaDe(
  { clave, empresa, ejercicio, compus }: CopyGroup,
  listado: CopyListing,
  ahora: number,
  quien: QuienMiraLaTabla,
): CopiesTableRow {
  const copia = compus[0]!;
  const { sin_red: sinRed = false, todas = true, viene = false } = listado;
  const esEsta = ({ compu }: CopyEntry) => Boolean(quien.compu) && compu === quien.compu;
  const trabajo = quien.mias?.[cualEs(copia)] ?? null;
  const mia = compus.find(esEsta);
  const deAqui = mia ?? copia;
  const comoSeVe = (una: CopyEntry) =>
    trabajo ? { ...una, resumen: comoSeContestaAqui(resumenDe(una), una === deAqui) } : una;
  const junto =
    quien.juntar === false ? resumenDe(comoSeVe(copia)) : resumenJunto(compus.map(comoSeVe));
  const siguen = compus.filter(una => !una.quitada);
  // La copia de esta compu puede no haber llegado, o no leerse: también la lleva.
  const varios =
    siguen.length > (trabajo && !mia ? 0 : 1) ||
    (trabajo !== null && quien.laLlevanVarios?.(trabajo) === true);
  const dicho =
    quien.auxiliar && varios
      ? deQuienHacePapeles(junto, resumenDe(mia ? comoSeVe(mia) : {}), quien.lePasaron?.(trabajo))
      : junto;
  const suyo = loQueLeToca(dicho, compus, quien);
  const todo = quien.cerradas?.has(clave) ? comoCerrada(suyo) : suyo;
  const { iguales, diferencias, esperan_equipo } = todo.equipo ?? {};
  // La que ya no entra sólo la lleva si no hay otra.
  const laLlevan = siguen.length > 0 ? siguen : compus;
  const cuentan = quien.juntar === false ? [copia] : laLlevan;
  const por_aprobar = porAprobar(todo, cuentan.map(resumenDe), quien.yo);
  const resumen = { ...todo, avance: { ...todo.avance, por_aprobar } };
  const quienes = laLlevan.map(una => (esEsta(una) ? 'esta compu' : quienLleva(una)));
  const cerrado = resumen.legajo === CERRADO;
  const razon = laMasFuerte(compus);
  // El de una de esta compu pudo cambiar después de su copia.
  const nombre = (trabajo && quien.nombres?.[empresa]) || nombreDe(copia);
  return {
    clave,
    empresa,
    ejercicio,
    titulo: conEjercicio(nombre, ejercicio || resumen.ejercicio),
    trabajo,
    lleva: `${quienes.length > 1 ? 'La llevan' : 'La lleva'} ${enumerarCompus(quienes)}`,
    // Mientras lo de hoy viene en camino no se sabe que la nube no conteste.
    alDia: alDia(copia.hora, ahora, { sinRed: sinRed && !viene }),
    // De la que ya no entra no importa si está prendida.
    enLinea:
      sinRed || siguen.length === 0
        ? null
        : siguen.some(una => sigueEnLinea(una, listado, ahora, quien.traida)),
    avance: pastillasAvance(resumen),
    ...loQueLeEspera(compus, resumen, quien, trabajo !== null),
    ...laProxima(resumen, ahora),
    equipo: contraEquipo({
      iguales: numero(iguales),
      diferencias: numero(diferencias),
      esperanEquipo: numero(esperan_equipo),
    }).map(una => comoSeLee(una, cerrado && !resumen.cambio_abierto)),
    porAprobar: por_aprobar,
    porAutorizar: porAutorizar(resumen, quien.yo),
    seBorra: copia.se_borra
      ? seBorraTexto(
          copia.se_borra,
          { cerrado: cerrado || copia.cerrado === true, quitada: Boolean(copia.quitada) },
          ahora,
        )
      : null,
    quitada: copia.quitada
      ? `A su compu se le quitó el acceso el ${fechaCorta(copia.quitada, ahora)}`
      : null,
    error: copia.error ?? null,
    legajo: cerrado
      ? `Legajo cerrado${resumen.cambio_abierto ? ', con un cambio abierto' : ''}`
      : null,
    cerrado: cerrado && !resumen.cambio_abierto,
    porQue: !todas && razon ? POR_QUE[razon] : null,
    porqueClave: razon,
    // La de un legajo cerrado ya se firmó, aunque quien lo hizo ya no esté en el despacho; lo que se corrija en él, todavía no.
    faltaFirma:
      todas && (!cerrado || resumen.cambio_abierto) && compus.some(una => una.sin_socio)
        ? 'Falta quién la firma'
        : null,
    compus: compus.map(una => ({
      compu: una.compu,
      quien: quienLleva(una),
      estaCompu: esEsta(una),
      ...(una.quitada && { quitada: true }),
      porAutorizar: una.quitada ? 0 : porAutorizar(resumenDe(una), quien.yo),
    })),
  };
}
