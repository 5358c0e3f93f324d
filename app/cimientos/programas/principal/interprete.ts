// El Python de los programas del plugin, elegido una vez al abrir, y lo que se le dice siempre.
import { join } from 'node:path';
import type { Sistema } from '../../nucleo/principal/sistema.ts';
import { buscarPython } from './paquetes.mjs';
import { elegirPython, PYTHON_MAYOR } from './python.ts';

export interface Interprete {
  /** Su ruta, o null si esta compu no tiene. */
  PYTHON: string | null;
  /** Es el que trae la aplicación. */
  adentro: boolean;
  /** Lo que se le dice a la persona cuando falta. */
  SIN_PYTHON: string;
  PYTHON_ENTORNO: NodeJS.ProcessEnv;
}

/** En una copia de desarrollo en Linux, el `python3` de la compu sirve mientras no haya uno de la serie. */
function deDesarrollo({ plataforma, instalada, entorno }: Sistema): string | null {
  if (instalada || plataforma !== 'linux' || entorno.VAREMO_PYTHON) return null;
  const { primero, completo } = buscarPython(entorno.PATH ?? '');
  return completo ?? primero;
}

export function elegirInterprete(sistema: Sistema): Interprete {
  const { plataforma, entorno, recursos } = sistema;
  const enMac = plataforma === 'darwin';
  const elegido = elegirPython({
    plataforma,
    adentro: enMac ? join(recursos, 'python', 'bin', `python${PYTHON_MAYOR}`) : null,
    ruta: entorno.PATH ?? '',
    forzado: entorno.VAREMO_PYTHON ?? '',
  });
  const falta = `Falta Python ${PYTHON_MAYOR} en esta compu`;
  return {
    PYTHON: elegido?.ruta ?? deDesarrollo(sistema),
    adentro: elegido?.adentro ?? false,
    SIN_PYTHON: enMac
      ? `${falta}: Varemo lo trae adentro y aquí no responde. Vuelve a instalar Varemo.`
      : `${falta}.`,
    PYTHON_ENTORNO: {
      // Un archivo de más dentro de la aplicación firmada, y la Mac la da por dañada.
      PYTHONDONTWRITEBYTECODE: '1',
      // Los paquetes que la persona instaló para ella le ganarían a los que trae la aplicación.
      ...(elegido?.adentro && { PYTHONNOUSERSITE: '1' }),
    },
  };
}
