// Contestar una tarjeta: el plugin lo anota y lo que hay que decirle al asistente sale con las demás
// respuestas. Cada clic lleva su propia marca: si algo se cortó sin que el asistente se enterara, se pide
// otra vez con la misma, y el plugin repite sus palabras sin contestar dos veces.
import { leer, loDicho, porMandar } from '../../../asistente/chat/comun/juntas.ts';
import { juntarEn } from '../../../asistente/chat/renderer/pedidos/juntas.ts';
import type { Conversacion } from '../../../asistente/sesiones/comun/registros.ts';
import { porContestar, type Tarjeta } from '../../../asistente/sesiones/comun/tarjeta.ts';
import { almacen } from '../../../cimientos/piezas/renderer/almacen.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { carpetaDe } from '../../../cimientos/puente/comun/trabajo.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { Contestacion } from '../comun/puente.ts';
import { olvidarLoMandado } from './escrito.ts';

const UNA_SEMANA = 7 * 86_400_000;
const UN_MINUTO = 60_000;
const UNA_HORA = 60 * UN_MINUTO;

/** Lo que no se supo si quedó anotado, por su pregunta: es la misma en todos los años de la auditoría. */
const sinSaber = new Map<string, Contestacion>();
const claveDe = (trabajo: Trabajo, id: string) => `${carpetaDe(trabajo)}|${id}`;

export const nuevaVez = () => `${Date.now().toString(36)}-${Math.random().toString(36).slice(2)}`;

async function anotar(pedido: Contestacion) {
  const { trabajo, id } = pedido;
  const dicho = await varemo
    .contestarPregunta(pedido)
    .catch(() => ({ error: 'No se pudo anotar; intenta otra vez.' }));
  if ('error' in dicho) return dicho;
  const { mensaje, visible } = dicho;
  // Es de su auditoría, aunque ya se vea otra. Si se pasa a otro de sus años, sale desde ahí.
  const salio = new Date().toISOString();
  if (mensaje) juntarEn(trabajo, { id, mensaje, visible, salio });
  olvidarLoMandado(trabajo, id, pedido.texto);
  return dicho;
}

export async function contestar(
  pedido: Omit<Contestacion, 'vez'>,
): Promise<{ visible: string } | { error: string }> {
  const conVez = { ...pedido, vez: nuevaVez() };
  const dicho = await anotar(conVez);
  if ('error' in dicho) sinSaber.set(claveDe(pedido.trabajo, pedido.id), conVez);
  return dicho;
}

const insisten = new Set<string>();

/**
 * Ya está anotada y al asistente no se le ha dicho. Con el disco lleno todavía no se puede: se insiste hasta que sí, cada
 * vez con más calma.
 */
async function insistir(pedido: Contestacion): Promise<void> {
  if (insisten.has(pedido.vez)) return;
  insisten.add(pedido.vez);
  for (let espera = UN_MINUTO; 'error' in (await anotar(pedido)); ) {
    await new Promise(listo => setTimeout(listo, espera));
    espera = Math.min(espera * 2, UNA_HORA);
  }
  insisten.delete(pedido.vez);
}

/** Falló, pero la lista dice que ya se contestó: si fue ese clic, el asistente se entera. */
export function revisarLoQueFallo(trabajo: Trabajo, preguntas: readonly Tarjeta[]): void {
  for (const pregunta of preguntas) {
    const clave = claveDe(trabajo, pregunta.id);
    const pedido = sinSaber.get(clave);
    if (!pedido || porContestar(pregunta)) continue;
    sinSaber.delete(clave);
    if (pregunta.respuesta?.vez === pedido.vez) void insistir(pedido);
  }
}

/** Lo contestado que no está en la plática ni espera salir: la aplicación se cerró antes de mandarlo. */
export function mandarLoQueFalto(
  trabajo: Trabajo,
  conversacion: Pick<Conversacion, 'chat' | 'preguntas' | 'esperando'>,
): void {
  const dicho = loDicho(conversacion);
  const guardadas = new Set(leer(almacen, trabajo).map(({ id }) => id));
  for (const { id, respuesta } of conversacion.preguntas) {
    if (!respuesta?.vez || respuesta.eleccion === 'bien' || guardadas.has(id)) continue;
    const { vez, quien, eleccion, texto, visible, t } = respuesta;
    if (Date.now() - Date.parse(t) > UNA_SEMANA) continue;
    if (porMandar([{ id, mensaje: visible, visible, salio: t }], dicho).length > 0)
      void insistir({ trabajo, id, vez, quien, eleccion, texto: texto ?? '' });
  }
}
