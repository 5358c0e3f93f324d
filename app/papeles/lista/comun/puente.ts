// Lo que la página pide abrir de un papel. Nunca manda una ruta de esta compu.

import { pide, pideDe } from '../../../cimientos/puente/comun/tabla.ts';
import type { Apertura } from '../../../cimientos/rutas/comun/registros.ts';

export const papeles = {
  /** Lo que entregó esa corrida. */
  abrirPapel: pideDe<(corrida: string) => Apertura>('papel:abrir'),
  /** La copia de un archivo que parece ser lo que un papel espera. */
  abrirLoQueLlego: pideDe<(d: { de: string; ruta: string }) => Apertura>('parece:abrir'),
  /** Un documento de la carpeta de trabajo, por su ruta dentro de ella. */
  abrirArchivo: pideDe<(relativa: string) => Apertura>('archivo:abrir'),
  /** La copia de un papel aprobado en el legajo: en el navegador, o su carpeta. */
  verEnLegajo: pideDe<(corrida: string) => Apertura & { como?: 'web' | 'carpeta' }>('papel:legajo'),
  /** Una fuente, en el OneDrive del despacho. */
  abrirLigaDeFuente: pide<(url: string) => Apertura>('papel:liga'),
  /** El programa de trabajo, en Excel. */
  abrirPrograma: pideDe<() => Apertura>('programa:abrir'),
};
