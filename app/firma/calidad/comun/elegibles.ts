// Quién del despacho puede revisar la calidad de una auditoría: quien no la firma, no la firmó hace poco y no está en su
// equipo (NIGC 2, párrafos 18 y 19). Aquí sólo se ofrece: el plugin lo comprueba otra vez al anotarlo.
import { NOMBRE_TITULAR } from '../../../cimientos/nube/comun/palabras.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { plano } from '../../../cimientos/texto/comun/orden.ts';
import type { Socio } from '../../../despacho/gente/comun/registros.ts';

/** Como viene en la revisión de calidad; sin nada, puede cualquiera. */
export interface Excluye {
  firma?: string | number | null;
  /** Quien la firmó en los dos años de antes, y en cuál. */
  antes?: Readonly<Record<string, unknown>> | null;
  /** De su equipo se saben los nombres. */
  equipo?: readonly unknown[] | null;
}

export interface SocioElegible extends Socio {
  puede: boolean;
  porQue: string | null;
}

const llano = (nombre: unknown) => plano(String(nombre ?? ''));

export function elegibles(socios: readonly unknown[], excluye?: Excluye | null): SocioElegible[] {
  const { firma, antes, equipo } = excluye ?? {};
  const suyos = new Set((Array.isArray(equipo) ? equipo : []).map(llano));
  suyos.delete('');
  const porQue = (id: string, nombre: string): string | null => {
    if (firma != null && String(firma) === id) return 'firma esta auditoría';
    if (esRegistro(antes) && Object.hasOwn(antes, id))
      return `la firmó en ${antes[id]}: dos años de enfriamiento`;
    return suyos.has(llano(nombre)) ? 'está en el equipo de esta auditoría' : null;
  };
  return socios
    .filter(esRegistro)
    .filter(({ id }) => id)
    .map(dicho => {
      const [id, nombre] = [String(dicho.id), String(dicho.nombre ?? '')];
      const razon = porQue(id, nombre || NOMBRE_TITULAR);
      return { id, nombre, puede: razon === null, porQue: razon };
    });
}

/** Los del despacho inventado: puede revisarla, la firma, la firmó el año pasado. */
export const SOCIOS_EJEMPLO: readonly Socio[] = [
  { id: 'titular', nombre: 'Laura Medina' },
  { id: 'p1', nombre: 'Julián Ortega' },
  { id: 'p2', nombre: 'Ramón Quiroga' },
];
