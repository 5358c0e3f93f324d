// El actualizador de una copia instalada. Una de desarrollo, las fotos y una Mac sin firma no tienen: ahí la
// persona baja la versión de su página. Tampoco la que está en una carpeta de sólo lectura.
import type { Sistema } from '../../../cimientos/nucleo/principal/sistema.ts';
import { comparar } from '../comun/versiones.ts';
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
  /** Se hace al salir; también al acabar, por si no hubo tiempo. */
  alSalir: (f: () => void) => void;
  /** Se abrió mientras la de antes acababa de instalar: la nueva se abre la próxima vez. */
  alEsperar: () => void;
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
    const { abre, fallo } = copia.leer();
    if (comparar(abre, actual) === 1) piezas.alEsperar();
    if (fallo) {
      registro.warn(`La ${fallo.version} no abrió (${fallo.porque}): sigue la ${actual}`);
      piezas.alRegresar(fallo);
    }
    const origen = leerOrigen(sistema.recursos);
    const updater = new Instalador({
      copia,
      version: actual,
      origen,
      salir,
      reabrirAlAcabar,
      alAcabar(f) {
        piezas.alSalir(f);
        process.once('exit', f);
      },
    });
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
