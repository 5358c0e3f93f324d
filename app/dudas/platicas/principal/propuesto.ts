// Lo que el asistente propuso en una plática lo apunta su herramienta. Si la persona cerró la hoja sin confirmarlo, al
// volver se le pregunta otra vez.
import { join } from 'node:path';
import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';

/** Lo último de esa conversación; null si no ha propuesto nada. */
export async function loPropuesto(
  trabajo: string,
  conversacion: string,
): Promise<Record<string, unknown> | null> {
  const ruta = join(trabajo, '_control', 'platicas.jsonl');
  const escrito = await puerta.leer(ruta).catch(() => null);
  const suyos = (escrito ?? '').split('\n').filter(renglon => renglon.includes(conversacion));
  for (const renglon of suyos.reverse())
    try {
      const dicho: unknown = JSON.parse(renglon);
      if (esRegistro(dicho) && dicho.conversacion === conversacion) return dicho;
    } catch {
      // Quedó a medias: vale el de antes.
    }
  return null;
}
