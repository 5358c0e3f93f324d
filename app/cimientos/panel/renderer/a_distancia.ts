// Decidir desde la copia de una auditoría: lo aplica la compu que la lleva.
//
//   const ya = aDistancia.yaDecidio?.('asi_materialidad') ?? null;   // cómo va, en lugar del botón
//   await aDistancia.decidir?.({ tipo: 'asi_materialidad', objeto: {}, titulo });
import { vecindad } from '../../piezas/renderer/vecindad.ts';
import type {
  DesdeUnaCopia,
  Objetos,
  RemoteDecisionType,
  YaDecidido,
} from '../comun/a_distancia.ts';

interface ADistancia {
  /** Sale de la copia que se ve. Contesta lo que se le dice a la persona; si no salió, falla con su frase. */
  decidir: (d: DesdeUnaCopia) => Promise<string>;
  /** Cambia cuando lo decidido ya va de otro modo: para los renglones que lo dicen. */
  vez: () => number;
  /** `desde`: de cuándo es lo que se ve; lo que se aplicó antes era de otra cosa. */
  yaDecidio: <T extends RemoteDecisionType>(
    tipo: T,
    es?: (objeto: Partial<Objetos[T]>) => boolean,
    desde?: string | null,
  ) => YaDecidido | null;
}

export const { vecinos: aDistancia, poner: ponerADistancia } = vecindad<ADistancia>();
