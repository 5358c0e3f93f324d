// Quién responde por la calidad del despacho: lo asigna el titular (o, mientras él no tenga acceso, quien administra la
// cuenta), y cuenta desde que esa persona lo acepta.
import {
  PAPELES_CALIDAD,
  type PapelDeCalidad,
} from '../../../app/cimientos/nube/comun/derechos.ts';
import type { Persona } from '../datos.ts';
import { fechaDe, type Pedido, rechazar } from '../pedido.ts';
import { esTitular } from './papel.ts';
import { exigir } from './quien.ts';

declare module '../datos.ts' {
  interface Despacho {
    responsables: Responsables;
  }
}

interface Responsable {
  id: string;
  nombre: string;
  desde: string;
  acepto: string | null;
}

export interface Responsables {
  actuales: Record<PapelDeCalidad, Responsable | null>;
  /** Lo más nuevo primero. */
  registro: {
    fecha: string;
    papel: PapelDeCalidad;
    que: 'asignado' | 'quitado' | 'aceptado';
    quien: string;
    a: string | null;
    /** El titular ya no tenía acceso: al volver, lo lee. */
    sin_titular?: true;
  }[];
}

export const sinResponsables = (): Responsables => ({
  actuales: { final: null, operativo: null, independencia: null, seguimiento: null },
  registro: [],
});

/** Quien se queda sin acceso deja sus papeles: si no, nadie podría decidir lo que les toca. */
export function dejarSusPapeles({ despacho, persona: yo, ahora }: Pedido, { id }: Persona): void {
  const { actuales, registro } = despacho.responsables;
  for (const papel of PAPELES_CALIDAD) {
    const suyo = actuales[papel];
    if (suyo?.id !== id) continue;
    actuales[papel] = null;
    const fecha = fechaDe(ahora);
    registro.unshift({ fecha, papel, que: 'quitado', quien: yo.nombre, a: suyo.nombre });
  }
}

export function cambiarResponsables(pedido: Pedido): Responsables {
  const { despacho, persona: yo, cuerpo, ahora } = pedido;
  const { actuales, registro } = despacho.responsables;
  const papel = PAPELES_CALIDAD.find(uno => uno === (cuerpo.aceptar ?? cuerpo.papel));
  if (!papel) return rechazar(400, 'No encontré ese papel.');
  const fecha = fechaDe(ahora);
  const anotar = (que: Responsables['registro'][0]['que'], a: string | null) =>
    registro.unshift({
      fecha,
      papel,
      que,
      quien: yo.nombre,
      a,
      ...(que !== 'aceptado' && !esTitular(despacho, yo) && { sin_titular: true }),
    });
  const antes = actuales[papel];
  if (cuerpo.aceptar) {
    if (antes?.id !== yo.id) return rechazar(403, 'Ese papel ya no está a tu nombre.');
    if (!antes.acepto) anotar('aceptado', yo.nombre);
    antes.acepto ??= fecha;
    return despacho.responsables;
  }
  exigir(pedido, 'asignar_la_calidad');
  const persona = despacho.personas.find(({ id, baja }) => id === cuerpo.id && !baja);
  if (cuerpo.id && !persona) return rechazar(404, 'Esa persona no está en tu despacho.');
  // La respuesta de la primera vez pudo perderse: lo mismo otra vez no le quita lo que ya aceptó.
  if (persona && antes?.id === persona.id) return despacho.responsables;
  const acepto = persona === yo ? fecha : null;
  actuales[papel] = persona
    ? { id: persona.id, nombre: persona.nombre, desde: fecha, acepto }
    : null;
  if (persona) anotar('asignado', persona.nombre);
  else if (antes) anotar('quitado', antes.nombre);
  return despacho.responsables;
}
