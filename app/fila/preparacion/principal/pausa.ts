// Cuándo se pausa sola la preparación de una auditoría y cuándo sigue, y con qué palabras se le dice
// al asistente.

import { cuando } from '../../../cimientos/texto/comun/cuando.ts';
import { RESERVA } from '../../turnos/comun/registros.ts';
import type { PreparationRecord } from './preparacion.ts';

const MINUTO = 60_000;
/** Un dato más viejo que esto ya no frena a nadie. */
const VIEJO = 6 * 60 * MINUTO;

export interface VentanaDeUso {
  pct: number;
  /** Cuándo se renueva, en segundos. */
  renueva: number | null;
}

/** Lo último que se supo del límite de la cuenta de Claude. */
export interface UsoDeClaude {
  /** Cuándo se leyó, en milisegundos. */
  cuando: number;
  semana: VentanaDeUso;
  cinco?: VentanaDeUso;
}

/** La ventana que llegó a la reserva. */
export interface ReserveState {
  ventana: 'semana' | 'cinco';
  pct: number;
  /** Cuándo se renueva, en milisegundos. */
  hasta: number | null;
}

/** La ventana que frena, o null. Si frenan las dos, la que se renueva después. */
export function enReserva(uso: UsoDeClaude | null, ahora = Date.now()): ReserveState | null {
  if (!uso || ahora - uso.cuando > VIEJO) return null;
  const [una, otra] = (['semana', 'cinco'] as const).flatMap((ventana): ReserveState[] => {
    const dato = uso[ventana];
    if (!dato || dato.pct < 100 - RESERVA) return [];
    const hasta = dato.renueva === null ? null : dato.renueva * 1000;
    return hasta !== null && hasta <= ahora ? [] : [{ ventana, pct: dato.pct, hasta }];
  });
  if (!una) return null;
  return otra?.hasta && (!una.hasta || una.hasta < otra.hasta) ? otra : una;
}

export interface QueSeSabe {
  prep: PreparationRecord | null;
  /** Su asistente está trabajando. */
  trabaja?: boolean;
  uso?: UsoDeClaude | null;
  ahora?: number;
  /** Cuándo se cambió de cuenta de Claude, si se cambió. */
  cuentaDesde?: number | null;
  /** Sin nadie trabajando, es que se cortó: la aplicación acaba de abrir, o Claude no contestó. */
  seCorto?: boolean;
}

/** Se pausó por el límite de una cuenta que ya no es la de esta compu. */
export const esperaOtraCuenta = ({ prep, cuentaDesde = null }: QueSeSabe): boolean =>
  cuentaDesde !== null && Date.parse(prep?.pausa?.desde ?? '') < cuentaDesde;

export function decidir({
  prep,
  trabaja = false,
  uso = null,
  ahora = Date.now(),
  cuentaDesde = null,
  seCorto = false,
}: QueSeSabe): 'pausar' | 'seguir' | 'retomar' | null {
  if (prep?.estado !== 'en_curso') return null;
  const frena = enReserva(uso, ahora) !== null;
  const { pausa } = prep;
  if (!pausa) {
    if (trabaja) return frena ? 'pausar' : null;
    return seCorto && !frena ? 'retomar' : null;
  }
  if (pausa.por !== 'limite' || frena) return null;
  const yaToca = !pausa.sigue || ahora >= pausa.sigue * 1000 - MINUTO;
  return yaToca || esperaOtraCuenta({ prep, cuentaDesde }) ? 'seguir' : null;
}

export function mensajePausa({ ventana, pct, hasta }: ReserveState, ahora = Date.now()): string {
  const de = ventana === 'cinco' ? 'de sus 5 horas' : 'de la semana';
  const sigue = hasta ? ` --sigue ${Math.round(hasta / 1000)}` : '';
  return `[Aviso de Varemo] La cuenta de Claude de esta compu llegó a la reserva de su límite (${Math.round(pct)} % ${de}; se guarda el 10 % para la persona). Pausa la preparación en orden, como dice SISTEMA, J («Pausar al llegar a la reserva»): no lances nada nuevo, detén a tus agentes que siguen corriendo (TaskStop), anota en ESTADO_ACTUAL.md dónde quedó cada uno y márcala con \`avance.py preparacion --estado en_curso --pausa limite${sigue} --nota "En pausa por el límite: …"\`. Luego díselo a la persona en una línea: que la pausaste por su límite y que sigue sola ${hasta ? cuando(hasta, ahora) : 'cuando se renueve.'}`;
}

export function mensajeSeguir({ otraCuenta }: { otraCuenta: boolean }): string {
  const [pasa, dice] = otraCuenta
    ? ['Esta compu ya usa otra cuenta de Claude, con límite', 'Con tu otra cuenta de Claude']
    : ['Ya se renovó el límite de la cuenta de Claude de esta compu', 'Ya se renovó tu límite'];
  return `[Aviso de Varemo] ${pasa}. Sigue con la preparación donde quedó: lee tus notas (ESTADO_ACTUAL.md), quita la pausa con \`avance.py preparacion --estado en_curso --nota "…"\` (sin --pausa) y di en una línea «${dice}: sigo con la preparación donde quedó». No rehagas lo terminado, y antes de lanzar cada agente pide limite_de_la_cuenta.`;
}

const SE_CORTO = {
  alAbrir:
    'Se volvió a abrir Varemo y la preparación de esta auditoría quedó en curso sin pausa anotada: se cortó (se cerró la app, se fue la luz o se apagó la compu).',
  sinClaude: 'Claude dejó de contestar y la preparación de esta auditoría se cortó.',
};

export const mensajeRetomar = ({ recienAbierta }: { recienAbierta: boolean }): string =>
  `[Aviso de Varemo] ${recienAbierta ? SE_CORTO.alAbrir : SE_CORTO.sinClaude} Sigue donde quedó, como dice SISTEMA, D («Cada paso terminado, anotado»): lee tus notas (ESTADO_ACTUAL.md: la última línea de cada paso dice qué terminó y con qué sigue), no rehagas lo terminado y, antes de lanzar cada agente, pide limite_de_la_cuenta. Si lo que sigue espera una respuesta de la persona, no sigas: recuérdale en una línea qué falta. Dile en una línea: «Se había cortado la preparación: sigo donde quedó».`;
