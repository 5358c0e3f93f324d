// Si la carpeta que se escogió para el cliente es suya: lo dicen las facturas que tiene.
import { varemo } from '../../../../cimientos/puente/renderer/puente.ts';
import { alta } from './estado.ts';
import { revisarAlta } from './revisar.ts';

export async function preguntarDeQuienEs(ruta: string): Promise<void> {
  alta.parece = { ruta, r: null };
  const r = await varemo.pareceCarpeta(ruta).catch(() => null);
  // Mientras llegaba, la persona pudo escoger otra.
  if (!r || alta.parece?.ruta !== ruta) return;
  alta.parece.r = r;
  revisarAlta();
}
