// Qué está trabajando en esta compu, dicho en palabras: lo que espera quien quiere apagar algo sin
// cortar a nadie.
import { enumerar } from '../../texto/comun/enumerar.ts';

export interface LoQueTrabaja {
  /** Un asistente está a media tarea o contestando una plática aparte. */
  asistente?: boolean;
  /** Los que trabajan aparte. */
  aparte?: number;
  /** Los papeles que se están haciendo, por su nombre. */
  corridas?: readonly (string | null | undefined)[];
  /** Se están bajando las leyes. */
  leyes?: boolean;
  /** Se prepara Linux en Windows. */
  preparando?: boolean;
}

export interface QuienTrabaja {
  ocupado: boolean;
  /** «el asistente y “Revisión de bancos”»; vacío si nada trabaja. */
  lista: string;
  plural: boolean;
}

export function quienTrabaja({
  asistente = false,
  aparte = 0,
  corridas = [],
  leyes = false,
  preparando = false,
}: LoQueTrabaja): QuienTrabaja {
  const papeles =
    corridas.length > 3
      ? [`${corridas.length} papeles`]
      : corridas.map(papel => (papel ? `“${papel}”` : 'un papel'));
  const cosas = [
    ...(asistente ? ['el asistente'] : []),
    ...(aparte > 0 ? [aparte === 1 ? 'un asistente aparte' : `${aparte} asistentes aparte`] : []),
    ...papeles,
    ...(leyes ? ['la bajada de las leyes'] : []),
    ...(preparando ? ['la preparación de tu compu'] : []),
  ];
  return {
    ocupado: cosas.length > 0,
    lista: enumerar(cosas),
    plural: cosas.length > 1 || aparte > 1 || corridas.length > 3,
  };
}
