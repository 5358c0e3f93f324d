// Detener al asistente. Si tiene agentes trabajando aparte se le pide con un mensaje, porque
// interrumpirlo los detendría también a ellos sin que nadie lo sepa.
import { FOTO } from '../../pagina.ts';
import { varemo } from '../../puente.ts';
import { ponerEstado } from '../columna/cabeza.ts';
import { alReiniciar, cambiar, chat } from '../estado.ts';
import { quienSigue } from '../turno/nombres.ts';
import { mandadosEnFoto } from './mandar.ts';

const TOPE_DETENER = 60_000;
const TEXTO_DETENER =
  '[Aviso de Varemo, de parte de la persona] La persona picó “Detener”: deja lo que estabas haciendo, no lo sigas y no empieces nada nuevo. Contesta sólo, en una línea, que te detuviste, y espera su siguiente mensaje. No detengas a los agentes que corren en segundo plano: siguen trabajando.';

let relojDetener: ReturnType<typeof setTimeout> | undefined;
/** Quiénes siguieron trabajando aparte al detenerlo con un mensaje. */
let detenidoSuave: string | null = null;

/** Con `corta`, se interrumpe para que lea un mensaje en seguida. */
export function detener({ corta = false } = {}): void {
  clearTimeout(relojDetener);
  relojDetener = setTimeout(() => {
    if (!chat.deteniendo) return;
    cambiar({ deteniendo: false });
    ponerEstado('No se ha detenido: vuelve a picarle');
  }, TOPE_DETENER);
  cambiar({ deteniendo: true });
  const siguen = corta ? null : quienSigue();
  if (!siguen) {
    ponerEstado('Deteniendo…');
    varemo.detener().catch(() => {});
    return;
  }
  detenidoSuave = siguen;
  ponerEstado('Deteniendo… en cuanto acabe el paso en que va');
  const mensaje = { texto: TEXTO_DETENER, adjuntos: [], ahora: true };
  if (FOTO) mandadosEnFoto.push(mensaje);
  else varemo.enviar(mensaje).catch(() => {});
}

/** El turno o la sesión acabó. Contesta quiénes siguieron trabajando aparte. */
export function yaSeDetuvo(): string | null {
  clearTimeout(relojDetener);
  const siguen = detenidoSuave;
  detenidoSuave = null;
  cambiar({ deteniendo: false });
  return siguen;
}

alReiniciar(yaSeDetuvo);
