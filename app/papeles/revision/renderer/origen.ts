// De dónde sale el papel que se revisa. La hoja es una sola: aquí dice lo que le cambia cada lugar, que puede ser esta
// compu, otra del equipo o la copia de una auditoría del despacho.
import type { Aprobado, LoAbierto, PedidoDeAprobar } from '../comun/puente.ts';
import type { EnRevision } from './fuentes.ts';
import type { LosPendientes } from './pendientes.ts';

/** Todo lo que hace falta para revisarlo. */
export type Leido = Omit<EnRevision, 'trabajo' | 'papel'> & LoAbierto;

/** Si alguien ya lo aprobó, quién; si cambió o se le pidió algo, lo que se ve ya no se aprueba. */
export interface ComoSigue {
  aprobado?: string | undefined;
  cambio?: 'se corrige' | 'es otro';
  /** Lo que se le pidió a la compu que lo tiene, que puede estar apagada. */
  pidio?: string;
}

/** Lo que se ofrece después de aprobarlo. */
export interface Siguiente {
  texto: string;
  /** Se aprobó a distancia, y allá no se aplicó. */
  noQuedo?: boolean;
  /** Sin botón, sólo queda cerrar. */
  boton: string | null;
  ir: (boton: HTMLButtonElement) => unknown;
}

/** Pedir un cambio ahí mismo, en lugar de aprobarlo. */
export interface PedirCambio {
  /** Lo que se le dice a quien lo va a escribir, y después de mandarlo. */
  explica: string;
  yaSalio: () => string;
  mandar: (nota: string) => Promise<Aprobado>;
}

export interface Origen {
  /** Arriba del título. */
  donde: string;
  /** Lo que diría ahí cada compu que hoy la lleva, si se ve su copia. */
  laLlevan?: readonly string[];
  titulo: string;
  leer: () => Leido | Promise<Leido | { error: string }>;
  pendientes: (leido: Leido) => LosPendientes;
  /** En qué compu del equipo queda aprobado; vacío si es ésta. */
  ayuda: string;
  comoFunciona: readonly string[];
  /** Lo que se ve en la caja vacía de su nota, y lo que dice el botón con tantos pendientes abiertos. */
  campo: string;
  rotulo: (pendientes: number) => string;
  /** Lo aprueba la cuenta de la persona: si se sabe quién es, no se le pregunta. */
  conCuenta: boolean;
  /** Lo que ya se contestó y todavía no entra, en palabras. */
  sinEntrar: { titulo: string; texto: (ids: string) => string };
  /** Sus pendientes, y los cambios que se le pidieron, están entre los del panel que se ve. */
  enEstePanel: boolean;
  /** Sólo donde está el papel se aprende de él y se platica con quien lo hizo. */
  aqui: boolean;
  /** Pedir una mejora, con el borrador de esa llave; null si ahí no se pide. */
  mejorar: ((donde: HTMLElement, borrador: string | null) => void) | null;
  aprobar: (pedido: PedidoDeAprobar) => Promise<Aprobado>;
  comoSigue: () => ComoSigue;
  /** Sin esto, el que siga en las listas. */
  siguiente?: () => Siguiente | null;
  pedirCambio?: PedirCambio;
}
