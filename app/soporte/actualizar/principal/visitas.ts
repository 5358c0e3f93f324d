// Qué auditorías de esta compu están en una visita.
import { basename, join } from 'node:path';
import type { Puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import type { Registro } from '../../../cimientos/nucleo/principal/registro.ts';
import { type VisitaEnCurso, visitasEnCurso } from '../comun/fijada.ts';

interface Piezas {
  registro: Pick<Registro, 'leerAlta' | 'leerRegistro'>;
  puerta: Pick<Puerta, 'leerJson'>;
}

export async function visitasEnCursoDeLaCompu(
  { registro, puerta }: Piezas,
  hoy: string,
): Promise<VisitaEnCurso[]> {
  const todas = await Promise.all(
    registro.leerRegistro().recientes.map(async trabajo => {
      const alta = await registro.leerAlta(trabajo);
      // La visita de una inventada nunca termina.
      if (alta?.prueba || alta?.ejemplo) return [];
      const avance = await puerta
        .leerJson(join(trabajo, '_control', 'avance.json'))
        .catch(() => null);
      return [{ empresa: alta?.empresa || basename(trabajo), avance }];
    }),
  );
  return visitasEnCurso(todas.flat(), hoy);
}
