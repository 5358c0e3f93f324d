// Las copias cortas en esta compu: dónde quedan, cuándo se borran y que la página sepa cuántas se preparan.

import { avisar, type Estado } from '../../nucleo/principal/estado.ts';
import type { Sistema } from '../../nucleo/principal/sistema.ts';
import { rutas } from '../comun/puente.ts';
import { alPreparar, borrarCopias } from './copias.ts';
import { carpetaDeCopias } from './largas.ts';

interface Piezas {
  datos: string;
  sistema: Sistema;
  estado: Estado;
}

export function crearRutas({ datos, sistema, estado }: Piezas) {
  const carpeta = carpetaDeCopias(datos, sistema);
  alPreparar((cuantas: number) => avisar(estado, rutas.alPrepararCopia, cuantas));
  return {
    limpiarCopias: () => borrarCopias(carpeta, false),
    /** Todas, menos las que sigan abiertas en su programa. */
    borrarCopias: () => borrarCopias(carpeta, true),
  };
}
