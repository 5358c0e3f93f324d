// Leer renglón por renglón lo que imprime un programa.
import type { Readable } from 'node:stream';

/**
 * Llama a `alRenglon` con cada renglón completo, sin su salto. El último puede venir sin salto, y
 * entonces llega al cerrarse el flujo con `completo` en false.
 */
export function porRenglones(
  flujo: Readable,
  alRenglon: (renglon: string, completo: boolean) => void,
): void {
  // Un renglón muy largo llega en muchos pedazos: se guardan sueltos y se juntan una sola vez.
  let pedazos: string[] = [];
  flujo.setEncoding('utf8');
  flujo.on('data', (texto: string) => {
    const renglones = texto.split('\n');
    const ultimo = renglones.pop()!;
    for (const renglon of renglones) {
      pedazos.push(renglon);
      const entero = pedazos.join('');
      pedazos = [];
      alRenglon(entero.endsWith('\r') ? entero.slice(0, -1) : entero, true);
    }
    if (ultimo) pedazos.push(ultimo);
  });
  flujo.on('end', () => {
    if (pedazos.length > 0) alRenglon(pedazos.join(''), false);
    pedazos = [];
  });
}
