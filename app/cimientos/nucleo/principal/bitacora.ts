// Lo último que hizo la aplicación, sin nada que pueda llevar datos de un cliente: viaja con los
// reportes de error. Vive en memoria; nunca se escribe en el disco.
import { limpiar } from '../comun/limpiar.ts';

const CUANTOS = 30;

const dos = (n: number) => String(n).padStart(2, '0');

export class Bitacora {
  readonly cuantos: number;
  private readonly renglones: string[] = [];

  constructor(cuantos = CUANTOS) {
    this.cuantos = cuantos;
  }

  anotar(texto: unknown, cuando = new Date()): void {
    const limpio = limpiar(texto);
    if (!limpio) return;
    const hora = [cuando.getHours(), cuando.getMinutes(), cuando.getSeconds()].map(dos).join(':');
    this.renglones.push(`${hora} ${limpio}`);
    if (this.renglones.length > this.cuantos) this.renglones.shift();
  }

  /** Del más viejo al más nuevo. */
  lista(): string[] {
    return [...this.renglones];
  }
}
