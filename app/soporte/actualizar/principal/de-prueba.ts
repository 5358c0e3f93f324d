// Un actualizador que no baja nada: las pruebas dicen lo que le pasa.
import { EventEmitter } from 'node:events';
import type { Sucesos, Updater } from './updater.ts';

export class UpdaterDePrueba extends EventEmitter<Sucesos> implements Updater {
  bajaSola = false;
  instalaAlSalir = false;
  permiteAnteriores = true;
  canal: string | null = null;
  registro = null;
  /** Lo que se le ha pedido. */
  pedido: unknown[] = [];

  async buscar(): Promise<void> {
    this.pedido.push(['buscar', this.canal]);
    throw new Error('Esto lo dice también su suceso.');
  }

  instalar(opciones: { callado: boolean; reabre: boolean }): void {
    this.pedido.push(['instalar', opciones]);
  }
}
