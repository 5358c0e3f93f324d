// Qué está trabajando en esta compu, dicho en palabras: lo que espera quien quiere apagar algo sin
// cortar a nadie.
import { enumerar } from '../../texto/comun/enumerar.ts';

/** Un papel que se está haciendo. */
export interface PapelQueCorre {
  papel?: string | null | undefined;
  /** Desde cuándo. */
  inicio?: string | null | undefined;
  /** Lo que ese papel suele tardar. */
  minutos?: number | null | undefined;
}

export interface LoQueTrabaja {
  /** Un asistente está a media tarea o contestando una plática aparte. */
  asistente?: boolean;
  /** Los que trabajan aparte. */
  aparte?: number;
  corridas?: readonly PapelQueCorre[];
  /** Se están bajando las leyes. */
  leyes?: boolean;
  /** Se baja del SAT: nadie más que la persona puede volver a empezarla. */
  sat?: boolean;
  /** Se cierra un legajo, o se arma en PDF. */
  legajo?: boolean;
  /** Se prepara Linux en Windows. */
  preparando?: boolean;
  /** Lo que la persona escribió todavía no cabe en el disco. */
  sinGuardar?: boolean;
}

export interface QuienTrabaja {
  ocupado: boolean;
  /** «el asistente y “Revisión de bancos”»; vacío si nada trabaja. */
  lista: string;
  plural: boolean;
  /** Los minutos que le faltan, cuando sólo corren papeles y de todos se sabe. */
  faltan: number | null;
}

function loQueFalta({ inicio, minutos }: PapelQueCorre, ahora: number): number {
  const lleva = (ahora - Date.parse(inicio ?? '')) / 60_000;
  return minutos && minutos > 0 ? minutos - lleva : Number.NaN;
}

export function quienTrabaja(
  {
    asistente = false,
    aparte = 0,
    corridas = [],
    leyes = false,
    sat = false,
    legajo = false,
    preparando = false,
    sinGuardar = false,
  }: LoQueTrabaja,
  ahora: number = Date.now(),
): QuienTrabaja {
  const papeles =
    corridas.length > 3
      ? [`${corridas.length} papeles`]
      : corridas.map(({ papel }) => (papel ? `“${papel}”` : 'un papel'));
  const cosas = [
    ...(asistente ? ['el asistente'] : []),
    ...(aparte > 0 ? [aparte === 1 ? 'un asistente aparte' : `${aparte} asistentes aparte`] : []),
    ...papeles,
    ...(leyes ? ['la bajada de las leyes'] : []),
    ...(sat ? ['la bajada del SAT'] : []),
    ...(legajo ? ['el armado del legajo'] : []),
    ...(preparando ? ['la preparación de tu compu'] : []),
    ...(sinGuardar ? ['el guardado de lo que platicaste'] : []),
  ];
  const faltan = corridas.map(una => loQueFalta(una, ahora));
  const soloPapeles = cosas.length === papeles.length && faltan.length > 0;
  return {
    ocupado: cosas.length > 0,
    lista: enumerar(cosas),
    plural: cosas.length > 1 || aparte > 1 || corridas.length > 3,
    faltan: soloPapeles && faltan.every(f => f > 0) ? Math.ceil(Math.max(...faltan)) : null,
  };
}
