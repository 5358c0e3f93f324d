// Dónde quedó lo que entregó una corrida, siempre en alguna carpeta de `entregas/`. Cuál archivo es su papel lo dice el plugin,
// que es quien lo compara, lo aprueba y lo sella.
import { join } from 'node:path';
import type { Puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { adentro } from '../../../cimientos/rutas/principal/dentro.ts';

const CORRIDA = /^(?!\.+$)[\w.-]{1,160}$/;
export const esCorrida = (dicha: unknown): dicha is string =>
  typeof dicha === 'string' && CORRIDA.test(dicha);

/** La nota de revisión que dejó junto a su papel, o null si no tiene. */
export async function notaDe(
  puerta: Puerta,
  trabajo: string,
  corrida: string,
): Promise<string | null> {
  const estado = await puerta.leerJson(
    join(trabajo, '_control', 'corridas', corrida, 'estado.json'),
  );
  const entrega = esRegistro(estado) && Array.isArray(estado.entrega) ? estado.entrega : [];
  const dicha = entrega.find(una => /(?:^|[\\/])REVISION_[^\\/]*\.md$/i.test(String(una)));
  return dicha ? adentro(puerta, join(trabajo, 'entregas'), join(trabajo, String(dicha))) : null;
}

/** Lo que el plugin dijo que es ese papel, o null si ya no está en `entregas/`. */
export const rutaDeEntrega = async (
  puerta: Puerta,
  trabajo: string,
  dicha: unknown,
): Promise<string | null> =>
  typeof dicha === 'string' && dicha
    ? adentro(puerta, join(trabajo, 'entregas'), join(trabajo, dicha))
    : null;
