// La lista de celulares, en palabras.
import { diasEntre, fechaCorta } from '../../../cimientos/texto/comun/fecha.ts';
import { horaDoce, laHora } from '../../../cimientos/texto/comun/hora.ts';

/** Un celular, como lo contesta el programa. */
export interface Celular {
  id: string;
  /** De quién es. */
  nombre?: string;
  /** «iPhone». */
  aparato?: string;
  alta: string;
  ultimo?: string;
  mio?: boolean;
  quitado?: { fecha: string; razon: string };
}

export interface PhonePairing {
  /** Ve los de todo el despacho. */
  todos?: boolean;
  /** De cuál llave son las copias. */
  epoca?: number;
  celulares?: Celular[];
  error?: string;
}

export interface PhoneRow {
  id: string;
  titulo: string;
  detalle: string;
  tono: 'ok' | 'espera';
  chip: string;
  /** Todavía entra: se le puede quitar. */
  quitar: boolean;
  mio: boolean;
}

export interface PhoneListView {
  mios: PhoneRow[];
  otros: PhoneRow[];
  todos: boolean;
  epoca: number;
  error?: string;
}

const TREINTA_DIAS = 30 * 86_400_000;
const SIETE_DIAS = 7 * 86_400_000;

function cuando(momento: string | undefined, ahora: number): string {
  const dia = new Date(momento ?? Number.NaN);
  if (Number.isNaN(dia.getTime())) return '';
  const hace = diasEntre(dia, new Date(ahora));
  if (hace === 0) return 'hoy';
  return hace === 1 ? 'ayer' : `el ${fechaCorta(momento, ahora)}`;
}

/** Uno recién emparejado lleva su hora: así se distingue del que emparejó quien vio el código antes. */
function cuandoEntro(alta: string, ahora: number): string {
  const reciente = ahora - Date.parse(alta) < SIETE_DIAS;
  return `${fechaCorta(alta, ahora)}${reciente ? ` a ${laHora(horaDoce(new Date(alta)))}` : ''}`;
}

function detalleDe({ alta, mio, quitado, ultimo }: Celular, ahora: number): string {
  if (quitado) {
    const porque = quitado.razon === 'cambio_llave' ? ': se cambió la llave de las copias' : '';
    return `Sin acceso desde el ${fechaCorta(quitado.fecha, ahora)}${porque}`;
  }
  const usado = cuando(ultimo, ahora);
  const uso = usado ? `${mio ? 'lo usaste' : 'se usó'} ${usado}` : 'todavía no se usa';
  return `Emparejado el ${cuandoEntro(alta, ahora)} · ${uso}`;
}

function fila(uno: Celular, ahora: number): PhoneRow {
  const { aparato, id, mio = false, nombre, quitado } = uno;
  const cual = aparato || 'Un celular';
  return {
    id,
    mio,
    quitar: !quitado,
    titulo: mio ? cual : `${cual} de ${nombre || 'alguien del despacho'}`,
    detalle: detalleDe(uno, ahora),
    ...(quitado
      ? { tono: 'espera' as const, chip: 'Sin acceso' }
      : { tono: 'ok' as const, chip: 'Con acceso' }),
  };
}

/** Los que entran, y los que dejaron de entrar hace menos de un mes. */
export function paraLaLista(
  dicho: PhonePairing | null | undefined,
  ahora = Date.now(),
): PhoneListView {
  if (!dicho || dicho.error)
    return {
      mios: [],
      otros: [],
      todos: false,
      epoca: 1,
      error: dicho?.error || 'No se pudo leer.',
    };
  const filas = (dicho.celulares ?? [])
    .filter(({ quitado }) => !quitado || ahora - Date.parse(quitado.fecha) < TREINTA_DIAS)
    .map(uno => fila(uno, ahora))
    .sort((uno, otro) => Number(otro.quitar) - Number(uno.quitar));
  return {
    mios: filas.filter(({ mio }) => mio),
    otros: filas.filter(({ mio }) => !mio),
    todos: dicho.todos === true,
    epoca: dicho.epoca ?? 1,
  };
}
