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
  error?: string;
}

export const ejemplo = {
  ejemplo: pide<() => EstadoDelEjemplo>('ejemplo:estado'),
  /** La arma si no está, y la abre. */
  abrirEjemplo: pide<() => EjemploAbierto>('ejemplo:abrir'),
  ejemploOtraVez: pide<() => EjemploAbierto>('ejemplo:otra-vez'),
  quitarEjemplo: pide<() => { ok?: true; error?: string }>('ejemplo:quitar'),
};
