// El cifrado del despacho: los bytes se combinan con una corriente de HMAC-SHA256. Hacerlo otra vez
// los devuelve.
import { createHmac, pbkdf2Sync } from 'node:crypto';
import { BLOQUE, combinar } from '../comun/piezas.ts';

/**
 * El bloque i de la corriente es el HMAC del número al azar seguido de i en cuatro bytes. PBKDF2 de
 * una sola vuelta es justo eso desde el bloque 1, y lo hace la compu de corrido en vez de un HMAC
 * por cada 32 bytes.
 */
export function cifrar(llave: Uint8Array, numero: Uint8Array, datos: Uint8Array): Buffer {
  // Copia alineada, para combinar de cuatro en cuatro.
  const salida = Buffer.from(new Uint8Array(datos).buffer);
  const primero = createHmac('sha256', llave).update(numero).update(Buffer.alloc(4)).digest();
  const cabe = Math.min(BLOQUE, datos.length);
  combinar(salida, new Uint8Array(primero).subarray(0, cabe), 0);
  if (datos.length > BLOQUE)
    combinar(salida, pbkdf2Sync(llave, numero, 1, datos.length - BLOQUE, 'sha256'), BLOQUE);
  return salida;
}
