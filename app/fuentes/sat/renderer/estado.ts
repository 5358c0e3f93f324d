// Lo último que se supo del SAT de la auditoría abierta, también mientras se ve una copia. Lo de otra, aunque llegue tarde, no
// se toma.

import { abierta } from '../../../cimientos/panel/renderer/visor.ts';
import type { Fin, Paso, SatState } from '../comun/registros.ts';

export interface Mensaje {
  texto: string;
  error?: boolean;
}

export let sat: SatState | null = null;
export let mensaje: Mensaje | null = null;
/** Ya se supo cómo va: antes, que no haya nada no es que no se haya bajado. */
export let seSabe = false;

let pintar = () => {};
export const alCambiarSat = (f: () => void): void => {
  pintar = f;
};

export function decir(texto: string, error = false): void {
  mensaje = texto ? { texto, error } : null;
  pintar();
}

export function tomar(nuevo: SatState | null | undefined): void {
  if (nuevo && nuevo.trabajo === abierta?.trabajo) sat = nuevo;
  pintar();
}

export function cambiar(campos: Partial<SatState>): void {
  if (sat) sat = { ...sat, ...campos };
  pintar();
}

export const contesto = (): void => {
  seSabe = true;
};

export function olvidar(): void {
  sat = null;
  seSabe = false;
  mensaje = null;
}

export function avanzar({ trabajo, evento, ...campos }: Paso): void {
  if (trabajo !== abierta?.trabajo || sat?.trabajo !== trabajo) return;
  const { total = 0, bajados = 0, faltan = 0 } = campos;
  if (evento === 'avance') {
    cambiar({ estado: { ...sat.estado, ...campos }, corriendo: true, que: 'bajar' });
  } else if (evento === 'avance_xml') {
    const folios = { total, bajados, faltan };
    cambiar({ estado: { ...sat.estado, folios }, corriendo: true, que: 'xml' });
  }
}

export function acabar(nuevo: SatState & { fin: Fin }): void {
  if (nuevo.trabajo !== abierta?.trabajo) return;
  const { ok, terminado, sin_comparar: razon } = nuevo.fin;
  // De un año que sigue corriendo sólo está lo que el SAT ya entrega.
  const que = nuevo.estado.hasta ? 'ya está lo que va del año' : 'ya está todo el año del SAT';
  const comparado = razon ? `. ${razon}` : ' y se comparó con las facturas del cliente.';
  mensaje = ok && terminado ? { texto: `Listo: ${que}${comparado}` } : null;
  tomar(nuevo);
}
