// Lo que comparten la evidencia, los riesgos y las pólizas.
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { type Estados, numero } from '../../piezas/comun/fila.ts';

const ESTADO_RIESGO = {
  sin_respuesta: ['rojo', 'Sin respuesta'],
  sin_conclusion: ['espera', 'Sin conclusión'],
  en_curso: ['azul', 'En curso'],
  concluido: ['listo', 'Concluido'],
} as const satisfies Estados;

/** Con el legajo cerrado ya nada está en curso. */
const SIN_APROBAR = ['', 'Con papeles sin aprobar'] as const;

export function estadoDelRiesgo(valor: unknown, cerrado: boolean) {
  const suyo = ESTADO_RIESGO[valor as keyof typeof ESTADO_RIESGO] ?? ESTADO_RIESGO.en_curso;
  return cerrado && suyo === ESTADO_RIESGO.en_curso ? SIN_APROBAR : suyo;
}

/** Los que dice el programa, nunca los que se alcanzan a ver. */
export const cuantosDe = (valor: unknown): ((cual: string) => number) => {
  const dichos = esRegistro(valor) ? valor : {};
  return cual => numero(dichos[cual]);
};
