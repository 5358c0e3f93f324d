// De quién son las auditorías de la agenda, para ver sólo las suyas.
import { alfabetico } from '../../../cimientos/texto/comun/orden.ts';
import type { AgendaAudit, AuditoriaLegible, PersonaDeLaAgenda } from './registros.ts';

export const ESTA_COMPU = 'esta-compu';
const OTRA = 'otra';

export const seLeyo = (una: AgendaAudit): una is AuditoriaLegible => !('error' in una);

/** La que llevan varias personas es de cada una, sea de quien sea su copia más nueva. */
export function quienesLaLlevan(una: AgendaAudit): string[] {
  if (!seLeyo(una)) return [ESTA_COMPU];
  const { lleva, local, tambien = [] } = una;
  const primera = local ? ESTA_COMPU : lleva ? `p:${lleva}` : OTRA;
  return [...new Set([primera, ...tambien.map(nombre => `p:${nombre}`)])];
}

function nombreDe(clave: string): Pick<PersonaDeLaAgenda, 'nombre' | 'etiqueta'> {
  if (clave === ESTA_COMPU) return { nombre: 'Esta compu', etiqueta: 'Las de esta compu' };
  if (clave === OTRA) return { nombre: 'Otra compu', etiqueta: 'Las de otra compu' };
  const nombre = clave.slice('p:'.length);
  return { nombre, etiqueta: `Las de ${nombre}` };
}

/** Las opciones del filtro, que sólo sirve si hay de dos. */
export function personasDe(auditorias: readonly AgendaAudit[]): PersonaDeLaAgenda[] {
  const cuentas = new Map<string, number>();
  for (const una of auditorias) {
    if (!seLeyo(una) || una.cerrado) continue;
    for (const clave of quienesLaLlevan(una)) cuentas.set(clave, (cuentas.get(clave) ?? 0) + 1);
  }
  if (cuentas.size < 2) return [];
  const alFinal = ({ clave }: PersonaDeLaAgenda) => Number(clave === ESTA_COMPU);
  return [...cuentas]
    .map(([clave, n]) => ({ clave, ...nombreDe(clave), n }))
    .sort((a, b) => alFinal(a) - alFinal(b) || alfabetico(a.nombre, b.nombre));
}
