// Lo que el asistente propuso en una plática lo apunta su herramienta. Si la persona cerró la hoja sin confirmarlo, al
// volver se le pregunta otra vez.
import { join } from 'node:path';
import { leerSano, puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { enUnRenglon } from '../../../cimientos/panel/principal/en_esta.ts';

/** Lo aclarado de un papel queda anotado solo, menos lo que choca; y eso se confirma sin que la plática acabe. */
async function esperaConfirmarse(
  trabajo: string,
  { conversacion, texto, aviso }: Record<string, unknown>,
): Promise<boolean> {
  if (!esRegistro(aviso)) return false;
  const ruta = join(trabajo, '_control', 'correcciones.json');
  const dicho = await leerSano(ruta).catch(() => null);
  const hay = esRegistro(dicho) && Array.isArray(dicho.correcciones) ? dicho.correcciones : [];
  // De un texto muy largo sólo queda su principio.
  const esEsa = (que: string) => enUnRenglon(texto, que.length) === que;
  return !hay
    .filter(esRegistro)
    .some(una => una.conversacion === conversacion && esEsa(String(una.que)));
}

/** Lo último de esa conversación; null si no hay nada por confirmar. */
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
      if (!esRegistro(dicho) || dicho.conversacion !== conversacion) continue;
      if (dicho.tipo === 'aclaracion' && !(await esperaConfirmarse(trabajo, dicho))) return null;
      return dicho;
    } catch {
      // Quedó a medias: vale el de antes.
    }
  return null;
}
