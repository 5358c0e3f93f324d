// Lo que la página pide de la auditoría de ejemplo.
import { pide } from '../../../cimientos/puente/comun/tabla.ts';
import type { BotonDelEjemplo, Textos } from './textos.ts';

export interface EstadoDelEjemplo {
  /** Se puede ofrecer. */
  prendida: boolean;
  existe: boolean;
  boton: BotonDelEjemplo | null;
  textos: Textos;
}

export interface EjemploAbierto {
  ok?: true;
  trabajo?: string;
  /** La persona ya se había ido a otra auditoría, y ahí sigue. */
  enOtra?: boolean;
  error?: string;
}

export const ejemplo = {
  ejemplo: pide<() => EstadoDelEjemplo>('ejemplo:estado'),
  /** La arma si no está, y la abre. */
  abrirEjemplo: pide<() => EjemploAbierto>('ejemplo:abrir'),
  ejemploOtraVez: pide<() => EjemploAbierto>('ejemplo:otra-vez'),
  quitarEjemplo: pide<() => Omit<EjemploAbierto, 'trabajo'>>('ejemplo:quitar'),
};
