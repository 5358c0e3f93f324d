// Cómo van las leyes, en una frase y en el renglón de la barra lateral.
import { enumerar } from '../../../cimientos/texto/comun/enumerar.ts';
import { diasEntre, texto } from '../../../cimientos/texto/comun/fecha.ts';
import { horaDoce, laHora } from '../../../cimientos/texto/comun/hora.ts';
import { activas } from './eleccion.ts';
import type { RegistroDeLeyes, TipoDeCambio } from './registros.ts';

const DIAS_AL_DIA = 3;
/** De lo que falta, cuántas se dicen por su nombre. */
const NOMBRADAS = 2;
export interface Momento {
  ahora: Date;
  revisando: boolean;
  sinInternet: boolean;
  /** A lo que ya se bajó le falta algo de lo que hoy se quiere. */
  porBajar?: boolean;
}

export const esperaInternet = (
  registro: RegistroDeLeyes,
  { revisando, sinInternet }: Omit<Momento, 'ahora'>,
): boolean => sinInternet && activas(registro) && (revisando || registro.ultima === null);

function cuando(ultima: string, ahora: Date) {
  const fecha = new Date(ultima);
  const dias = diasEntre(fecha, ahora);
  const hora = horaDoce(fecha);
  if (dias >= 2) return { dias, largo: `hace ${dias} días`, corto: `hace ${dias} días` };
  const dia = dias === 1 ? 'ayer' : 'hoy';
  return { dias, largo: `${dia} a ${laHora(hora)}`, corto: dias === 1 ? dia : `${dia} ${hora}` };
}

function textos(registro: RegistroDeLeyes, momento: Momento): [largo: string, corto: string] {
  const { ultima, resumen } = registro;
  const primera = ultima === null;
  if (!activas(registro)) return ['Por bajar', 'Por bajar'];
  if (esperaInternet(registro, momento))
    return [
      `Sin internet: se ${primera ? 'bajan' : 'revisan'} solas en cuanto vuelva.`,
      'Esperan al internet',
    ];
  if (momento.revisando) {
    if (primera) return ['Bajando las leyes por primera vez…', 'Bajando…'];
    return momento.porBajar
      ? ['Bajando lo que falta…', 'Bajando…']
      : ['Revisando si hay algo nuevo…', 'Revisando…'];
  }
  if (primera)
    return [
      resumen?.error
        ? `Por bajar: ${resumen.error}. Varemo vuelve a intentarlo solo.`
        : 'Por bajar',
      'Por bajar',
    ];
  const { dias, largo, corto } = cuando(ultima, momento.ahora);
  if (resumen?.error)
    return [`No se pudieron revisar desde ${largo}: ${resumen.error}`, `Sin revisar · ${corto}`];
  if (dias > DIAS_AL_DIA)
    return [
      `Sin revisar desde ${largo}: Varemo vuelve a intentarlo solo en cuanto tenga internet.`,
      `Sin revisar · ${corto}`,
    ];
  if (momento.porBajar)
    return [
      momento.sinInternet
        ? 'Sin internet: lo que falta se baja solo en cuanto vuelva.'
        : 'Por bajar lo que falta',
      'Por bajar',
    ];
  const revisadas = `revisadas ${largo}${
    resumen?.sigue && registro.eleccion === 'completo'
      ? ' · la jurisprudencia sigue bajando, por partes'
      : ''
  }`;
  const faltan = resumen?.faltan ?? [];
  if (faltan.length > 0) {
    const cuantas = `${faltan.length === 1 ? 'Falta' : 'Faltan'} ${faltan.length}`;
    const mas = faltan.length - NOMBRADAS;
    const cuales = enumerar([...faltan.slice(0, NOMBRADAS), ...(mas > 0 ? [`${mas} más`] : [])]);
    return [`${cuantas}: ${cuales} · ${revisadas}`, `${cuantas} · ${corto}`];
  }
  const van = resumen?.novedades ?? 0;
  const cuenta = van === 0 ? 'Al día' : `${van} ${van === 1 ? 'novedad' : 'novedades'}`;
  return [`${cuenta} · ${revisadas}`, `${cuenta} · ${corto}`];
}

export const estadoTexto = (registro: RegistroDeLeyes, momento: Momento): string =>
  textos(registro, momento)[0];

export const estadoCorto = (registro: RegistroDeLeyes, momento: Momento): string =>
  textos(registro, momento)[1];

export function ocupaTexto({ resumen }: RegistroDeLeyes): string | null {
  const bytes = resumen?.ocupa;
  if (typeof bytes !== 'number' || !Number.isFinite(bytes)) return null;
  const megas = Math.max(1, Math.round(bytes / 1e6));
  return `Ocupan ${megas < 1000 ? `${megas} MB` : `${(bytes / 1e9).toFixed(1)} GB`} en tu compu.`;
}

export function tipoCambioTexto({ resumen }: RegistroDeLeyes): TipoDeCambio | null {
  const suyo = resumen?.tipo_de_cambio;
  const publicado = texto(suyo?.publicado ?? '');
  if (!suyo || !publicado) return null;
  const desde = texto(suyo.desde ?? '');
  return {
    valor: `$${suyo.tc}`,
    fecha: `Un dólar, en el DOF del ${publicado}`,
    desde: desde ? `La tabla de esta compu llega desde el ${desde}.` : null,
  };
}
