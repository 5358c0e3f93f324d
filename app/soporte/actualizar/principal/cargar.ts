// El actualizador de una copia instalada. Una de desarrollo, las fotos y una Mac sin firma no tienen: ahí la
// persona baja la versión de su página. Tampoco la que está en una carpeta de sólo lectura.
import type { Sistema } from '../../../cimientos/nucleo/principal/sistema.ts';
import type { Actualizador } from './actualizador.ts';
import { type Cual, copiaDe } from './instalador/copia.ts';
import { Instalador, leerOrigen } from './instalador/instalador.ts';
import { firmadaEnMac } from './mac.ts';
import type { Registro } from './registro.ts';
import type { Updater } from './updater.ts';

interface Piezas {
  /** La versión que corre. */
  actual: string;
  foto: boolean;
  sistema: Pick<Sistema, 'instalada' | 'plataforma' | 'recursos'>;
  actualizador: Pick<Actualizador, 'enSquirrel'>;
  registro: Registro;
  salir: () => void;
  reabrirAlAcabar: () => void;
  /** Se instaló una que no llegó a abrir, y se regresó a ésta. */
  alRegresar: (fallo: NonNullable<Cual['fallo']>) => void;
}

export async function cargarActualizador(piezas: Piezas): Promise<Updater | null> {
  const { actual, foto, sistema, actualizador, registro, salir, reabrirAlAcabar } = piezas;
  if (foto || !sistema.instalada) return null;
  if (sistema.plataforma === 'darwin' && !(await firmadaEnMac())) return null;
  try {
    const copia = copiaDe(sistema.recursos);
    if (!copia || !(await copia.sePuedeCambiar())) return null;
    const { fallo } = copia.leer();
    if (fallo) {
      registro.warn(`La ${fallo.version} no abrió (${fallo.porque}): sigue la ${actual}`);
      piezas.alRegresar(fallo);
    }
    const origen = leerOrigen(sistema.recursos);
    const updater = new Instalador({ copia, version: actual, origen, salir, reabrirAlAcabar });
    updater.registro = registro;
    updater.on('entregada', () => {
      actualizador.enSquirrel = true;
    });
    return updater;
  } catch (error) {
    registro.error(error);
    return null;
  }
}
