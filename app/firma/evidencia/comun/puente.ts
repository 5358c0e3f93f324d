// Lo que una persona concluye de un riesgo o decide de lo que proponen las pólizas, y las dos listas en Word.
import type {
  Anotado,
  DeAlguien,
  EnEsta,
  Guardado,
} from '../../../cimientos/panel/comun/pedidos.ts';
import { pide } from '../../../cimientos/puente/comun/tabla.ts';

export interface Conclusion extends DeAlguien {
  ejercicio: string;
  /** El del riesgo: «R3». */
  id: string;
  conclusion: string;
  /** La huella de los papeles que tuvo a la vista. */
  vio: string;
}

export interface DecisionDeIndicio extends DeAlguien {
  ejercicio: string;
  /** Su cuenta y su aseveración: «4101|corte». */
  clave: string;
  accion: 'matriz' | 'descartar';
  /** Las pólizas y el puntaje que leyó: si crecen después, se propone otra vez. */
  vio: string;
  /** Por qué se descarta; vacío si va a la matriz. */
  porque: string;
}

export interface ListaDeEvidencia extends EnEsta {
  ejercicio: string;
  cual: 'semaforo' | 'riesgos';
}

/** Lo más que guarda quien lo recibe: la caja se detiene ahí. */
export const LARGO_CONCLUSION = 1200;

export const LARGO_PORQUE = 600;

export const evidencia = {
  concluirRiesgo: pide<(d: Conclusion) => Anotado>('riesgos:concluir'),
  decidirIndicio: pide<(d: DecisionDeIndicio) => Anotado>('riesgos:indicio'),
  evidenciaEnWord: pide<(d: ListaDeEvidencia) => Guardado>('evidencia:word'),
};
