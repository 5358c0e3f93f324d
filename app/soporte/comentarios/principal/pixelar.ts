// Volver cuadros lo que no se debe leer en una imagen.
import type { Zona } from '../comun/registros.ts';

/** El promedio de sus píxeles, en todos. */
function promediar(
  mapa: Uint8Array,
  ancho: number,
  [x0, x1]: readonly [number, number],
  [y0, y1]: readonly [number, number],
): void {
  const cuantos = (x1 - x0) * (y1 - y0);
  let [a, b, c, d] = [0, 0, 0, 0];
  for (let y = y0; y < y1; y++)
    for (let i = (y * ancho + x0) * 4, fin = (y * ancho + x1) * 4; i < fin; i += 4) {
      a += mapa[i]!;
      b += mapa[i + 1]!;
      c += mapa[i + 2]!;
      d += mapa[i + 3]!;
    }
  const color = [a, b, c, d].map(suma => Math.round(suma / cuantos));
  for (let y = y0; y < y1; y++)
    for (let i = (y * ancho + x0) * 4, fin = (y * ancho + x1) * 4; i < fin; i++)
      mapa[i] = color[i % 4]!;
}

/**
 * Cambia el mismo mapa, de cuatro octetos por píxel, y lo regresa. Las zonas van en píxeles de CSS; `escala`
 * es cuántos de la imagen mide cada uno.
 */
export function pixelar(
  mapa: Uint8Array,
  ancho: number,
  alto: number,
  zonas: readonly Zona[],
  escala = 1,
  bloque = 10,
): Uint8Array {
  for (const zona of zonas) {
    const lado = zona.lisa ? ancho + alto : Math.max(4, Math.round(bloque * escala));
    const desdeX = Math.max(0, Math.floor(zona.x * escala));
    const hastaX = Math.min(ancho, Math.ceil((zona.x + zona.ancho) * escala));
    const desdeY = Math.max(0, Math.floor(zona.y * escala));
    const hastaY = Math.min(alto, Math.ceil((zona.y + zona.alto) * escala));
    for (let y = desdeY; y < hastaY; y += lado)
      for (let x = desdeX; x < hastaX; x += lado)
        promediar(mapa, ancho, [x, Math.min(x + lado, hastaX)], [y, Math.min(y + lado, hastaY)]);
  }
  return mapa;
}
