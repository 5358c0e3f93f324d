// Qué auditorías de esta compu están en una visita.
import { basename, join } from 'node:path';
import type { Puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import type { Registro } from '../../../cimientos/nucleo/principal/registro.ts';
import { type VisitaEnCurso, visitasEnCurso } from '../comun/fijada.ts';

interface Piezas {
  registro: Pick<Registro, 'leerAlta' | 'leerRegistro'>;
  puerta: Pick<Puerta, 'leerJson'>;
}

export function crearVisitasEnCurso({ registro, puerta }: Piezas) {
  /** De la que no contesta vale lo último que se supo: su visita no acaba porque se desconecte su disco. */
  const sabidas = new Map<string, { empresa: string; avance: unknown }[]>();

  async function leer(trabajo: string) {
    const alta = await registro.leerAlta(trabajo);
    // La visita de una inventada nunca termina.
    if (alta?.prueba || alta?.ejemplo) return [];
    const avance = await puerta.leerJson(join(trabajo, '_control', 'avance.json'));
    return [{ empresa: alta?.empresa || basename(trabajo), avance }];
  }

  return async (hoy: string): Promise<VisitaEnCurso[]> => {
    const todas = await Promise.all(
      registro.leerRegistro().recientes.map(async trabajo => {
        const suya = await leer(trabajo).catch(() => sabidas.get(trabajo) ?? []);
        sabidas.set(trabajo, suya);
        return suya;
      }),
    );
    return visitasEnCurso(todas.flat(), hoy);
  };
}
