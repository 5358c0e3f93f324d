import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';

/** La misma aunque se escriba distinto: hay discos que no distinguen mayúsculas ni formas de acento. */
export async function misma(una: string | undefined, otra: string): Promise<boolean> {
  const lugar = async (ruta: string) =>
    ((await puerta.lugar(ruta).catch(() => null)) ?? ruta)
      .normalize('NFC')
      .toLowerCase()
      .replace(/[\\/]+$/, '');
  return !!una && !!otra && (await lugar(una)) === (await lugar(otra));
}
