// Contestar una tarjeta: el plugin lo anota y lo que hay que decirle al asistente sale con las demás
// respuestas. Cada clic lleva su propia marca: si la aplicación se cierra sin saber si quedó anotado, al
// volver se pregunta con la misma y no se contesta dos veces.
import type { Contestacion } from '../../comun/tarjetas/puente.ts';
import { porContestar, type Tarjeta } from '../../comun/tarjetas/registros.ts';
import { juntarEn } from '../chat/pedidos/juntas.ts';
import { varemo } from '../puente.ts';
import { apuntar, apuntes } from './escrito.ts';

/** Los clics que ya se preguntaron desde esta página. */
const preguntados = new Set<string>();

const nuevaVez = () => `${Date.now().toString(36)}-${Math.random().toString(36).slice(2)}`;

async function anotar(pedido: Contestacion) {
  const { trabajo, id, vez } = pedido;
  preguntados.add(vez);
  const dicho = await varemo
    .contestarPregunta(pedido)
    .catch(() => ({ error: 'No se pudo anotar; intenta otra vez.' }));
  if ('error' in dicho) return dicho;
  const { mensaje, visible } = dicho;
  // Es de su auditoría, aunque ya se vea otra.
  if (mensaje) juntarEn(trabajo, { id, mensaje, visible });
  if (apuntes(trabajo)[id]?.vez === vez) apuntar(trabajo, id, null);
  return dicho;
}

export function contestar(
  trabajo: string,
  id: string,
  suya: { eleccion: string; texto: string; quien: string },
): ReturnType<typeof anotar> {
  const apunte = { ...suya, vez: nuevaVez() };
  apuntar(trabajo, id, apunte);
  return anotar({ trabajo, id, ...apunte });
}

/** Lo que se contestó y no se supo: si quedó anotado, el asistente se entera. */
export function ponerseAlCorriente(trabajo: string, preguntas: readonly Tarjeta[]): void {
  for (const [id, { vez, quien = '', eleccion, texto }] of Object.entries(apuntes(trabajo))) {
    const pregunta = preguntas.find(una => una.id === id);
    if (!pregunta) apuntar(trabajo, id, null);
    else if (vez && !preguntados.has(vez) && !porContestar(pregunta))
      void anotar({ trabajo, id, eleccion, texto, quien, vez });
  }
}
