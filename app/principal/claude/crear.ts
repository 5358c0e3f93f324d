// La cuenta de Claude de la persona: conectarla, saber si ya puede recibir datos de clientes y cambiarla.

import type { claude } from '../../comun/claude/puente.ts';
import { lista } from '../../comun/entrada/cuenta.ts';
import type { Respuestas } from '../../comun/puente/tabla.ts';
import type { Base } from '../base.ts';
import type { Fila } from '../fila/crear.ts';
import type { CuentaConectada } from '../fila/cuenta.ts';
import { crearConexion } from './conexion.ts';
import type { Instalacion } from './instalar.ts';
import { crearPrivacidad } from './privacidad.ts';

interface Piezas
  extends Pick<Base, 'datos' | 'entorno' | 'escritorio' | 'estado' | 'linux' | 'sistema'> {
  fila: Pick<Fila, 'conectada' | 'leerEstadoClaude' | 'escribirCompu'>;
  prepararLinux?: () => Promise<Instalacion>;
}

export function crearClaude(piezas: Piezas) {
  const { datos, escritorio, fila } = piezas;
  const { leerPrivacidad, respuestas: deLaPrivacidad } = crearPrivacidad({
    datos,
    abrir: escritorio.abrirConSuPrograma,
    conectada: fila.conectada,
    alConfirmar: fila.escribirCompu,
  });

  const respuestas: Respuestas<typeof claude> = { ...crearConexion(piezas), ...deLaPrivacidad };

  return {
    leerPrivacidad,
    /** Esta cuenta puede recibir datos de clientes. */
    listaParaClientes: async (suya: CuentaConectada) => lista(suya, await leerPrivacidad()),
    /** Lo mismo, de la que esté conectada; null si no se sabe. */
    async cuentaLista({ fresco }: { fresco: boolean }): Promise<boolean | null> {
      const suya = await fila.leerEstadoClaude(fresco);
      return suya && lista(suya, await leerPrivacidad());
    },
    respuestas,
  };
}
