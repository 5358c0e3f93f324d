// Cuánto lleva la preparación de una auditoría, cuánto tardó, por qué está en pausa y cuánto han tardado
// otras parecidas. Se cuenta desde que empezó, aunque se haya cerrado la aplicación.
import type { Preparacion } from '../../../cimientos/panel/comun/avance.ts';
import { cuando } from '../../../cimientos/texto/comun/cuando.ts';
import { DIAS, diasEntre, MESES } from '../../../cimientos/texto/comun/fecha.ts';
import { horaDoce, laHora } from '../../../cimientos/texto/comun/hora.ts';
import type { MedidaDePreparacion } from './panel.ts';

const MINUTO = 60_000;
const HORA = 60;
const DIA = 24 * HORA;

export const TIEMPO =
  'La primera preparación tarda varias horas, porque revisa todo el legajo del año pasado. Sólo es así al darla de alta: después sólo revisa lo nuevo.';

export const SEGUIR = {
  pedido:
    'Sigue con la preparación donde quedó: lee tus notas (ESTADO_ACTUAL.md), quita la pausa (avance.py preparacion --estado en_curso, sin --pausa) y sigue sin rehacer lo terminado; antes de lanzar cada agente, pide limite_de_la_cuenta.',
  visible: 'Sigue con la preparación donde quedó.',
} as const;

/** «4 h 30 min», «1 día 3 h». */
export function duracion(ms: number): string {
  const minutos = Math.max(0, Math.round(ms / MINUTO));
  if (minutos < 1) return 'menos de un minuto';
  const [cabe, unidad, resto, menor] =
    minutos < DIA
      ? [Math.floor(minutos / HORA), 'h', minutos % HORA, 'min']
      : [
          Math.floor(minutos / DIA),
          minutos < 2 * DIA ? 'día' : 'días',
          Math.floor((minutos % DIA) / HORA),
          'h',
        ];
  return [cabe && `${cabe} ${unidad}`, resto && `${resto} ${menor}`].filter(Boolean).join(' ');
}

/** «desde ayer a las 9:00 a. m.» */
export function desdeCuando(momento: number, ahora: number): string {
  const fecha = new Date(momento);
  const hora = laHora(horaDoce(fecha));
  const dias = diasEntre(fecha, new Date(ahora));
  if (dias === 0) return `desde ${hora}`;
  if (dias === 1) return `desde ayer a ${hora}`;
  return `desde el ${DIAS[fecha.getDay()]} ${fecha.getDate()} de ${MESES[fecha.getMonth()]} a ${hora}`;
}

/** «Lleva 4 h · desde las 2:53 p. m.» o «Tardó 6 h»; null si no se sabe. */
export function linea(preparacion: Preparacion | undefined, ahora = Date.now()): string | null {
  const { estado, inicio, desde, tardo_min } = preparacion ?? {};
  if (estado === 'lista')
    return typeof tardo_min === 'number' ? `Tardó ${duracion(tardo_min * MINUTO)}` : null;
  const empezo = new Date(inicio ?? desde ?? '').getTime();
  if (estado !== 'en_curso' || Number.isNaN(empezo)) return null;
  return `Lleva ${duracion(ahora - empezo)} · ${desdeCuando(empezo, ahora)}`;
}

export interface Pausa {
  /** La puso la reserva del límite: sigue sola. */
  sola: boolean;
  titulo: string;
  texto: string;
}

export function pausa(preparacion: Preparacion | undefined, ahora = Date.now()): Pausa | null {
  const { estado, pausa: suya } = preparacion ?? {};
  if (estado !== 'en_curso' || !suya) return null;
  if (suya.por !== 'limite')
    return { sola: false, titulo: 'En pausa', texto: 'La pausaste tú: sigue cuando se lo pidas.' };
  const sigue = (suya.sigue ?? 0) * 1000;
  return {
    sola: true,
    titulo: 'En pausa por tu límite de Claude',
    texto:
      sigue > ahora
        ? `Sigue sola ${cuando(sigue, ahora)}, cuando se renueve.`
        : 'Sigue sola en cuanto se renueve, con Varemo abierto.',
  };
}

/** Lo que tardaron las de un legajo de la mitad al doble de éste; con menos de dos, nada. */
export function estimado(
  medidas: readonly MedidaDePreparacion[],
  legajoMb: number | null,
): string | null {
  const parecida = ({ legajo_mb: mb }: MedidaDePreparacion) =>
    !legajoMb || (mb !== null && mb >= legajoMb / 2 && mb <= legajoMb * 2);
  const tardaron = medidas
    .filter(medida => medida.tardo_min > 0 && parecida(medida))
    .map(medida => medida.tardo_min * MINUTO);
  if (tardaron.length < 2) return null;
  const [poco, mucho] = [Math.min(...tardaron), Math.max(...tardaron)];
  const donde = legajoMb ? 'Con legajos parecidos, en esta compu' : 'En esta compu';
  return poco === mucho
    ? `${donde} tardó ${duracion(poco)}.`
    : `${donde} tardó de ${duracion(poco)} a ${duracion(mucho)}.`;
}
