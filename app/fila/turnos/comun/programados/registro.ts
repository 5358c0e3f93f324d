// Lo que se le va a pedir al asistente después: a una hora o cuando termine un papel. Vive en la carpeta
// de la fila, así que cerrar la aplicación no lo pierde.
import { esRegistro } from '../../../../cimientos/nucleo/comun/formas.ts';

/** Cómo va el papel del que depende: sigue, terminó, o se detuvo y ya no va a terminar. */
export type EstadoTras = 'corre' | 'termino' | 'detuvo';

/** Como lo escribe el programa de la fila. */
export interface Programado {
  id: string;
  trabajo: string;
  /** De qué año de esa auditoría es; null, si no se dijo. */
  ejercicio: string | null;
  /** En segundos. */
  cuando: number | null;
  /** La corrida que espera, y cómo se llama su papel. */
  tras: string | null;
  trasPapel: string | null;
  que: string;
  pedido: string;
  motivo: string | null;
  /** Lo pidió una persona desde otro lado: quién, y desde dónde. */
  de: string | null;
  quien: string | null;
  desde: string | null;
}

/** Como se ve en el panel. */
export interface ScheduledRequestView extends Omit<Programado, 'trabajo' | 'ejercicio'> {
  trasEstado: EstadoTras | null;
  /** Ya le toca. */
  vencido: boolean;
}

/** Null si no dice de quién es o qué espera. */
export function programadoDe(leido: unknown): Programado | null {
  if (!esRegistro(leido)) return null;
  const texto = (valor: unknown) => (typeof valor === 'string' && valor !== '' ? valor : null);
  const [id, trabajo, tras] = [leido.id, leido.trabajo, leido.tras].map(texto);
  const cuando = typeof leido.cuando === 'number' ? leido.cuando : null;
  if (!id || !trabajo || (cuando === null && !tras)) return null;
  return {
    id,
    trabajo,
    ejercicio: texto(leido.ejercicio),
    cuando,
    tras: tras ?? null,
    trasPapel: texto(leido.tras_papel) ?? texto(leido.trasPapel),
    que: texto(leido.que) ?? '',
    pedido: texto(leido.pedido) ?? '',
    motivo: texto(leido.motivo),
    de: texto(leido.de),
    quien: texto(leido.quien),
    desde: texto(leido.desde),
  };
}

export function estadoDeCorrida(estado: unknown): EstadoTras {
  if (estado === 'terminada') return 'termino';
  return ['en_fila', 'preparando', 'corriendo'].includes(String(estado)) ? 'corre' : 'detuvo';
}

export function paraElPanel(
  { trabajo: _, ejercicio: __, ...programado }: Programado,
  trasEstado: EstadoTras | null,
  ahora: number,
): ScheduledRequestView {
  const { cuando, tras } = programado;
  const esHora = cuando === null || cuando * 1000 <= ahora;
  return { ...programado, trasEstado, vencido: esHora && (!tras || trasEstado === 'termino') };
}
