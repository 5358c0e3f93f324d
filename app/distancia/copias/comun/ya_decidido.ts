// Lo que una copia todavía cuenta por decidir, y la persona ya decidió: va en camino a su compu, que puede estar apagada.
import { cualEs, deCualEs } from '../../../agenda/agenda/comun/cual_es.ts';
import { comoBloque } from '../../../agenda/semana/comun/leer.ts';
import type { PorDecidir, WeekBlock } from '../../../agenda/semana/comun/registros.ts';
import { textos } from '../../../cimientos/nucleo/comun/formas.ts';
import { llavePapel } from '../../../cimientos/panel/comun/avance.ts';
import type { Espera, Respondida } from '../../../equipo/entre_compus/comun/registros.ts';
import { DE_LA_FIRMA, EN_CAMINO } from '../../decisiones/comun/clases.ts';
import type { Decision, RemoteDecisionType } from '../../decisiones/comun/registros.ts';
import { esDeAntes } from '../../mirar/comun/control.ts';
import type { CopyEntry, CopySummary, PapelEmpezado, TeEsperaDeCopia } from './registros.ts';
import { numero } from './resumen.ts';

export type Decidida = Pick<
  Decision,
  'tipo' | 'objeto' | 'empresa' | 'ejercicio' | 'compu' | 'estado' | 'decidida'
> &
  Partial<Pick<Decision, 'id'>>;
type Va = Pick<Decidida, 'tipo' | 'objeto'>;
type Tipos = readonly RemoteDecisionType[];

/** De toda la auditoría: si la llevan varias compus, sale en la copia de cada una. */
const DE_TODAS: Tipos = ['asi_periodo', 'asi_materialidad'];
/** Su compu se las pasa a las demás; mientras, la copia de otra las sigue pidiendo. */
export const SALE_EN_TODAS: Tipos = [...DE_TODAS, ...DE_LA_FIRMA];
const AUTORIZAR: Tipos = ['autorizar', 'no_autorizar'];
const LA_BAJAN: Partial<Record<Exclude<keyof TeEsperaDeCopia, 'calidad'>, Tipos>> = {
  para_decidir: ['asi_pendiente', ...DE_TODAS],
  para_decidir_de_todas: DE_TODAS,
  pendientes: ['asi_pendiente'],
  autorizar: AUTORIZAR,
  contestar: ['contestar'],
  no_termino: ['volver_a_pedir'],
};
const DE_LA_CALIDAD: Tipos = ['calidad_decidir', 'calidad_terminar'];

/** Con qué se decide cada cosa de la semana. */
const DE_LA_SEMANA: Readonly<Record<string, Tipos>> = {
  pendiente: ['asi_pendiente'],
  autorizar: AUTORIZAR,
  periodo: ['asi_periodo'],
  materialidad: ['asi_materialidad'],
  planeacion: ['aprobar_planeacion'],
  marcha: ['marcha_concluir'],
  auditable: ['auditable'],
  incorrecciones: ['incorrecciones_concluir'],
  calidad: ['calidad_decidir'],
};

const esEsa = (una: PorDecidir, { tipo, objeto }: Va): boolean =>
  DE_LA_SEMANA[una.tipo]?.includes(tipo) === true &&
  (una.id === undefined || [objeto.pendiente, objeto.correccion].includes(una.id));

/** Sin ese papel: el que sólo espera la firma del socio, o uno por revisar. */
export function sinElPapel(firma: WeekBlock['firma'], papel: unknown): WeekBlock['firma'] {
  const { n_revisar, n_socio, revisar, socio } = firma;
  const sin = (nombres: string[]) => nombres.filter((_, i) => i !== nombres.indexOf(String(papel)));
  if (socio.includes(String(papel))) return { ...firma, socio: sin(socio), n_socio: n_socio - 1 };
  // Se nombran los primeros; los demás sólo se cuentan.
  return revisar.includes(String(papel)) || n_revisar > revisar.length
    ? { ...firma, revisar: sin(revisar), n_revisar: n_revisar - 1 }
    : firma;
}

/** Los que aprobó, y los que regresó con un cambio: ésos esperan al encargado. Uno pudo ser las dos cosas. */
function papelesQueDecidio(van: readonly Va[]): Map<string, string> {
  const suyos = van.filter(({ tipo }) => tipo === 'aprobar' || tipo === 'cambio_papel');
  return new Map(
    suyos.map(({ objeto: { papel, rubro } }) => [llavePapel(rubro, String(papel)), String(papel)]),
  );
}

function semanaSin(semana: WeekBlock, van: readonly Va[], decididos: string[]): WeekBlock {
  const decidir = semana.decidir.filter(una => !van.some(va => esEsa(una, va)));
  const quedan = (para: PorDecidir['para']) =>
    semana.n_decidir[para] -
    semana.decidir.filter(una => una.para === para && !decidir.includes(una)).length;
  return {
    ...semana,
    ...(van.some(({ tipo }) => tipo === 'calidad_terminar') && { revisor: null }),
    firma: decididos.reduce(sinElPapel, semana.firma),
    decidir,
    n_decidir: { socio: quedan('socio'), encargado: quedan('encargado') },
  };
}

/** Lo que la copia no cuenta sigue sin saberse. */
function sinLoDecidido(resumen: CopySummary, van: readonly Va[]): CopySummary {
  const { avance, empezados, te_espera } = resumen;
  const semana = comoBloque(resumen.semana);
  const faltan = (cuantas: unknown, de: Tipos) =>
    Math.max(0, numero(cuantas) - van.filter(({ tipo }) => de.includes(tipo)).length);
  const cuentas: Readonly<Record<string, unknown>> = { ...te_espera };
  const bajan = Object.entries(LA_BAJAN)
    .filter(([cuenta]) => cuenta in cuentas)
    .map(([cuenta, de]) => [cuenta, faltan(cuentas[cuenta], de)]);
  // Con el mismo “Así” se contestan los del socio, que van aparte.
  const { del_socio, pendientes } = te_espera ?? {};
  const quedan = faltan(numero(pendientes) + numero(del_socio), ['asi_pendiente']);
  const delSocio = del_socio && { del_socio: Math.min(del_socio, quedan) };
  const { situacion: _, ...quienLaRevisa } = te_espera?.calidad ?? {};
  const calidad = van.some(({ tipo }) => DE_LA_CALIDAD.includes(tipo))
    ? quienLaRevisa
    : te_espera?.calidad;
  // El que ya esperaba al encargado no está en la cuenta: se quitaría otro.
  const decididos = papelesQueDecidio(van);
  const loDecidio = (uno?: PapelEmpezado) => decididos.has(llavePapel(uno?.rubro, uno?.nombre));
  const cuentan = Array.isArray(empezados)
    ? empezados.flatMap(uno =>
        loDecidio(uno) && textos(uno.en).includes('por_aprobar') ? [uno.nombre] : [],
      )
    : [...decididos.values()];
  const porAprobar = Math.max(0, numero(avance?.por_aprobar) - cuentan.length);
  return {
    ...resumen,
    ...(avance && { avance: { ...avance, por_aprobar: porAprobar } }),
    // Ya se quitó de la cuenta: si otra compu también lo hizo, no se quita otra vez.
    ...(Array.isArray(empezados) && {
      empezados: empezados.map(uno =>
        loDecidio(uno)
          ? { ...uno, en: textos(uno.en).filter(cual => cual !== 'por_aprobar') }
          : uno,
      ),
    }),
    ...(te_espera && {
      te_espera: { ...te_espera, ...Object.fromEntries(bajan), ...delSocio, calidad },
    }),
    ...(semana && { semana: semanaSin(semana, van, cuentan) }),
  };
}

/**
 * Lo de toda la auditoría que esa copia todavía pide, y ya se decidió en otra: su compu estaba apagada, o no le llega la
 * carpeta del equipo. Decidido otra vez ahí, valdría sobre lo que ya se decidió.
 */
export function decididoEnOtra(una: CopyEntry, copias: readonly CopyEntry[]): Tipos {
  // Lo que decidió una compu sin acceso pudo no llegarle a nadie.
  const suyas = copias.filter(otra => !otra.quitada && cualEs(otra) === cualEs(una));
  return DE_TODAS.filter(tipo => {
    const cual = tipo === 'asi_periodo' ? 'periodo' : 'materialidad';
    const falta = una.resumen?.de_todas?.[cual]?.falta;
    return (
      !!falta && suyas.some(({ resumen }) => (resumen?.de_todas?.[cual]?.decidida ?? '') >= falta)
    );
  });
}

/** A la compu que ya no entra no le llega nada: de lo que llevaba se lee cómo iba y sus fechas. */
function sinQueDecidir(resumen: CopySummary): CopySummary {
  const { avance, te_espera } = resumen;
  const semana = comoBloque(resumen.semana);
  const { avisos, riesgo_informe } = te_espera ?? {};
  return {
    ...resumen,
    ...(avance && { avance: { ...avance, por_aprobar: 0 } }),
    te_espera: { ...(avisos && { avisos }), ...(riesgo_informe && { riesgo_informe }) },
    ...(semana && {
      semana: {
        ...semana,
        revisor: null,
        firma: { ...semana.firma, revisar: [], n_revisar: 0, socio: [], n_socio: 0 },
        decidir: [],
        n_decidir: { socio: 0, encargado: 0 },
      },
    }),
  };
}

/** Lo que se le hace a uno por revisar: mejorarlo es pedirle un cambio. */
const DE_UN_LISTO: Readonly<Record<string, RemoteDecisionType>> = {
  aprobar: 'aprobar',
  mejorar: 'cambio_papel',
};

/**
 * Lo contestado en «De tu equipo», como si se hubiera decidido en la copia de la compu que lo tiene. `clave`: su empresa y
 * su ejercicio, como los nombra la nube.
 */
export function contestadoEnEquipo(clave: string, espera: Espera | null): Decidida[] {
  const [empresa = '', ejercicio = ''] = clave.split(':');
  return (espera?.compus ?? []).flatMap(({ compu, papeles, pendientes, preguntas }) => {
    const como = (
      tipo: RemoteDecisionType,
      objeto: Decidida['objeto'],
      { estado, fecha }: Respondida,
    ): Decidida => ({ tipo, objeto, empresa, ejercicio, compu, estado, decidida: fecha });
    return [
      ...(pendientes ?? []).flatMap(({ id, respondida }) =>
        respondida?.eleccion === 'asi'
          ? [como('asi_pendiente', { pendiente: id }, respondida)]
          : [],
      ),
      ...(preguntas ?? []).flatMap(({ id, respondida }) =>
        respondida ? [como('contestar', { pregunta: id }, respondida)] : [],
      ),
      ...(papeles ?? []).flatMap(({ nombre, respondida, rubro }) => {
        const tipo = DE_UN_LISTO[respondida?.eleccion ?? ''];
        return respondida && tipo ? [como(tipo, { rubro, papel: nombre }, respondida)] : [];
      }),
      // Lo que ya se aplicó lo sabe su copia: con el reloj de aquí adelantado se le quitaría dos veces.
    ].filter(({ estado }) => estado === 'por_aplicar');
  });
}

/**
 * Cada copia con lo que ahí le espera a esta persona: sin lo que decidió después de que su compu la mandó. `esta`: la compu de
 * quien mira.
 */
export function conLoDecidido<C extends CopyEntry>(
  copias: readonly C[],
  decisiones: readonly Decidida[],
  esta?: string | null,
): C[] {
  // La que apenas se aplicó tampoco está en una copia de antes.
  const esperan = decisiones.filter(
    ({ estado }) => estado === 'aplicada' || EN_CAMINO.includes(estado),
  );
  return copias.map(una => {
    if (una.quitada && una.resumen) return { ...una, resumen: sinQueDecidir(una.resumen) };
    const { empezados } = una.resumen ?? {};
    const conCambio = (id: string) =>
      Array.isArray(empezados) && empezados.find(uno => textos(uno?.cambios).includes(id));
    const suyas = esperan.filter(decision => {
      const { compu, decidida, estado, id, tipo } = decision;
      if (deCualEs(copias, decision) !== cualEs(una)) return false;
      // Ya le llegó al encargado, que todavía no lo atiende. El que se volvió a hacer le toca otra vez, como en la lista.
      // En la compu donde se atiende sigue para revisar, como en su panel.
      const papel = id && una.compu !== esta && conCambio(id);
      if (papel && !esDeAntes({ estado, decidida }, papel)) return true;
      const esDeOtra = !una.compu.startsWith(compu);
      if (esDeOtra && !SALE_EN_TODAS.includes(tipo)) return false;
      // Por nueva que sea la copia de otra, no sabe de lo que esa compu todavía no aplica.
      const noSabe = esDeOtra && EN_CAMINO.includes(estado);
      return noSabe || Date.parse(decidida) > Date.parse(una.hora ?? '');
    });
    const enOtra = decididoEnOtra(una, copias).filter(tipo => suyas.every(va => va.tipo !== tipo));
    const van = [...suyas, ...enOtra.map(tipo => ({ tipo, objeto: {} }))];
    return una.resumen && van.length > 0
      ? { ...una, resumen: sinLoDecidido(una.resumen, van) }
      : una;
  });
}
