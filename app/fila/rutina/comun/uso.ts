// Lo que la rutina gasta del límite de Claude, y cuándo pregunta antes de gastarlo.

import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import type { UsageWindow } from '../../turnos/comun/registros.ts';
import { mismaRenovacion } from '../../turnos/comun/renovacion.ts';
import { enPausa, type Rutina } from './horario.ts';

/** Desde este porcentaje de la semana se pregunta. */
export const UMBRAL = 93;
const LAS_ULTIMAS = 10;

export interface Decision {
  correr: boolean;
  aviso?: 'pregunta' | 'agotado';
  /** El límite ya se renovó: lo que se contestó ya no vale. */
  renovado?: boolean;
}

/** Sin saber cuánto va la semana, corre, salvo que la persona la haya pausado y siga sin renovarse. */
export function decidirUso(
  semana: Pick<UsageWindow, 'pct' | 'renueva'> | null,
  rutina: Pick<Rutina, 'respuesta'>,
  ahora: number,
): Decision {
  const { respuesta } = rutina;
  if (!semana) return { correr: !enPausa(rutina, ahora) };
  if (semana.pct >= 100) return { correr: false, aviso: 'agotado' };
  if (semana.pct < UMBRAL) return { correr: true, renovado: true };
  return respuesta && mismaRenovacion(respuesta.renueva, semana.renueva ?? '', ahora)
    ? { correr: respuesta.decision === 'seguir' }
    : { correr: false, aviso: 'pregunta' };
}

export interface GastoMediano {
  pct: number;
  veces: number;
}

/** Lo que suele gastar, de las últimas medidas de un archivo de renglones. */
export function gastoDeRenglones(texto: string): GastoMediano | null {
  const semanas = texto.split('\n').flatMap(renglon => {
    try {
      const dicho: unknown = JSON.parse(renglon);
      const semana = esRegistro(dicho) ? dicho.semana : null;
      return typeof semana === 'number' && semana >= 0 ? [semana] : [];
    } catch {
      return [];
    }
  });
  const ultimas = semanas.slice(-LAS_ULTIMAS).sort((a, b) => a - b);
  const pct = ultimas[Math.floor(ultimas.length / 2)];
  return pct === undefined ? null : { pct, veces: ultimas.length };
}
