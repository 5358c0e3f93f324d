// Revisar un papel terminado y aprobarlo. De sus fuentes, la página dice cuál de la lista: nunca una ruta.

import { pide, type Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import type { Apertura } from '../../../cimientos/rutas/comun/registros.ts';
import type { ParaElAsistente, Respuesta } from './aprobacion.ts';

/** De cuál auditoría es lo que se pide. */
interface EnUna {
  trabajo: Trabajo;
}

export interface Fuente {
  archivo: string;
  /** De dónde viene, en palabras. */
  de: string;
  /** Lo que se tomó de ella. */
  lugar: string;
  /** Su copia está en esta compu. */
  esta: boolean;
}

export interface LoEntregado {
  /** El nombre del papel, si se sabe. */
  entrega: string | null;
  /** Lo que se entregó además de él y también se aprueba: rutas dentro de la carpeta de trabajo. */
  demas: string[];
  /** Los papeles en que se apoya y que todavía no aprueba nadie. */
  sinAprobar: string[];
  fuentes: Fuente[];
  /** No se pudieron leer: que no haya ninguna no es que no tenga. */
  sinLeer?: boolean;
}

export interface PendienteDelPapel {
  id: string;
  titulo: string;
  /** Ya se contestó, pero su respuesta todavía no entra al papel. */
  contestado?: boolean;
}

/** Alguien cambió el papel después de que se entregó, y falta revisarlo. */
export interface CambioFuera extends ParaElAsistente {
  id: string;
  texto: string;
}

export interface LoAbierto {
  pendientes: PendienteDelPapel[];
  cambio: CambioFuera | null;
  /** Lo que alguien le cambió a mano y el asistente dio por bueno, con su razón. */
  revisado?: readonly string[];
  /** Por qué quien está en esta compu no lo aprueba. */
  noPuede: string | null;
  /** Con qué nombre queda, si lo dice su cuenta; si no, el que escriba. */
  quien: string | null;
  /** La huella de cada archivo entregado, como estaba al abrir la hoja. */
  vio: Record<string, string>;
}

export interface PedidoDeAprobar extends EnUna {
  rubro: string;
  papel: string;
  /** La que la persona tuvo a la vista, y la huella de sus archivos. */
  corrida: string;
  vio: Record<string, string>;
  /** Los pendientes que tuvo a la vista: con otro abierto no se aprueba. */
  pendientes: string[];
  quien: string;
  nota: string;
  /** Ya contestó que sí revisó sus fuentes. */
  confirmado: boolean;
  /** Lo que no abrió en esta compu: se le pregunta antes. */
  sinAbrir: boolean;
  sinFuentes: boolean;
  /** Lo corrigió quien lo aprueba, y su nota dice por qué lo aprueba. */
  deTodosModos: boolean;
}

export type { ParaElAsistente };
export type Aprobado = Respuesta;

export const revision = {
  fuentesDelPapel: pide<(d: EnUna & { corrida: string }) => LoEntregado>('papel:fuentes'),
  abrirFuenteDelPapel:
    pide<(d: EnUna & { corrida: string; i: number }) => Apertura>('papel:fuente'),
  pendientesDelPapel: pide<
    (d: EnUna & { rubro: string; papel: string }) => LoAbierto | { error: string }
  >('papel:pendientes', { callada: true }),
  /** Lo que se le dice al asistente de la nota con que se aprobó; nada si no la lleva. */
  notaDeAprobacion:
    pide<(d: EnUna & { rubro: string; papel: string }) => ParaElAsistente>('papel:nota_aprobacion'),
  aprobarPapel: pide<(d: PedidoDeAprobar) => Aprobado>('papel:aprobar'),
};
