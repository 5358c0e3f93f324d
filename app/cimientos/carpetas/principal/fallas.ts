// Por qué no se pudo con la carpeta de una auditoría. Cada una es ya una frase para la persona.

export class FallaDeCarpeta extends Error {
  /** Lo que se quiso usar. */
  ruta?: string;

  constructor(
    frase = 'No se pudo usar la carpeta de esta auditoría.',
    /** Lo que dijo el sistema, para la bitácora. */
    readonly code?: string,
  ) {
    super(frase);
  }
}

/** No está, o no está conectado el disco donde vive. */
export class Falta extends FallaDeCarpeta {
  constructor() {
    super(
      'No encuentro la carpeta de esta auditoría: si la moviste, búscala; si vive en otro disco, conéctalo.',
    );
  }
}

/** No falta un archivo suyo: falta la carpeta entera, y de lo que tenía no se sabe nada. */
export class SinCarpeta extends Falta {}

/** Está, pero lo de adentro no se entiende. */
export class Roto extends FallaDeCarpeta {
  /** Queda cómo estaba antes de dañarse, y eso es lo que se ve. */
  hayAnterior = false;

  constructor() {
    super('Un archivo de esta auditoría está dañado.');
  }
}

/** Se dañó, y quien lo cambió después lo apartó y siguió de como estaba antes. */
export class Apartado extends FallaDeCarpeta {}

/** Le faltaba algo que ya se repuso: se dice, y lo que se ve está al día. */
export class Repuesto extends FallaDeCarpeta {
  constructor() {
    super(
      'A la carpeta de esta auditoría le faltaba parte de lo que dice quién aprobó qué. Varemo lo repuso de su copia: no se perdió nada.',
    );
  }
}

export class NoContesta extends FallaDeCarpeta {
  constructor() {
    super('La carpeta de esta auditoría no contesta. Varemo la sigue buscando.');
  }
}

export class SinPermiso extends FallaDeCarpeta {
  constructor() {
    super('Esta compu no tiene permiso para usar la carpeta de esta auditoría.');
  }
}

export class SinEspacio extends FallaDeCarpeta {
  constructor() {
    super('Ya no hay espacio en el disco de esta auditoría: libera un poco.');
  }
}

/** Lo que contesta el lector cuando lo que falta es toda la carpeta de la auditoría. */
export const SIN_CARPETA = 'SIN_CARPETA';

const CLASES: Record<string, new () => FallaDeCarpeta> = {
  [SIN_CARPETA]: SinCarpeta,
  ENOENT: Falta,
  ENOTDIR: Falta,
  EACCES: SinPermiso,
  EPERM: SinPermiso,
  EROFS: SinPermiso,
  ENOSPC: SinEspacio,
  EDQUOT: SinEspacio,
  // Un disco de red que el sistema ya dio por perdido.
  ETIMEDOUT: NoContesta,
  ESTALE: NoContesta,
  EHOSTDOWN: NoContesta,
  EHOSTUNREACH: NoContesta,
  ENETUNREACH: NoContesta,
  ENOTCONN: NoContesta,
};

export function fallaDe(codigo: string): FallaDeCarpeta {
  const Clase = CLASES[codigo];
  // Lo que falta se dice decenas de veces por vuelta, y juntar por dónde se llegó es casi todo lo que cuesta.
  const { stackTraceLimit } = Error;
  Error.stackTraceLimit = 0;
  const falla = Clase ? new Clase() : new FallaDeCarpeta(undefined, codigo);
  Error.stackTraceLimit = stackTraceLimit;
  return Object.assign(falla, { code: codigo });
}

export const callada = (codigo: string): boolean => CLASES[codigo] === NoContesta;
