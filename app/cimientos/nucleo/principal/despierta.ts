// Qué cuenta como trabajo: mientras haya, la compu no se duerme sola y salir se pregunta.

export interface TrabajoEnCurso {
  /** El asistente de la auditoría abierta está a media tarea. */
  asistente: boolean;
  /** Papeles que se están haciendo. */
  corridas: number;
  /** Asistentes que siguen aparte en la auditoría abierta. */
  aparte: number;
  copia: boolean;
  /** Otras auditorías cuyo asistente sigue trabajando. */
  detras: number;
  sat: boolean;
  /** Se cierra un legajo, o se arma en PDF. */
  legajo: boolean;
  /** Se están bajando las leyes. Salir no las pierde: no se pregunta por ellas. */
  leyes: boolean;
  /** Se prepara Linux en Windows. Al volver a abrir sigue sola: tampoco se pregunta. */
  preparando: boolean;
  /** Lo que la persona escribió o le contestaron no ha cabido en el disco. */
  sinGuardar: boolean;
  /** Cuándo dio su último paso un asistente aparte; 0 si ninguno. */
  ultimoPasoAgente: number;
}

export const SIN_TRABAJO: TrabajoEnCurso = {
  asistente: false,
  corridas: 0,
  aparte: 0,
  copia: false,
  detras: 0,
  sat: false,
  legajo: false,
  leyes: false,
  preparando: false,
  sinGuardar: false,
  ultimoPasoAgente: 0,
};

/** Lo que se espera a un asistente callado: el aviso de que acabó pudo no llegar. */
export const AGENTE_VIVO = 5 * 60_000;

const sePierdeAlgo = (t: TrabajoEnCurso): boolean =>
  t.asistente || t.corridas > 0 || t.aparte > 0 || t.copia || t.detras > 0 || t.sat || t.legajo;

export const trabajando = (t: TrabajoEnCurso, ahora = Date.now()): boolean =>
  sePierdeAlgo(t) ||
  t.leyes ||
  t.preparando ||
  (t.ultimoPasoAgente > 0 && ahora - t.ultimoPasoAgente < AGENTE_VIVO);

const SIN_GUARDAR =
  'Lo último que platicaste no se ha podido guardar: si sales, se pierde. Revisa que el disco tenga espacio y que la carpeta de la auditoría conteste; en cuanto se pueda, se guarda solo.';

/** El detalle de la pregunta al salir, o null si no hay nada que perder. */
export function textoSalida(t: TrabajoEnCurso, mac: boolean): string | null {
  if (!sePierdeAlgo(t)) return t.sinGuardar ? SIN_GUARDAR : null;
  const parrafos = [
    t.sinGuardar && SIN_GUARDAR,
    t.asistente &&
      'El asistente está a media tarea: si sales, se detiene. Lo que ya guardó se queda, y al volver le pides que siga.',
    t.detras > 0 &&
      `El asistente sigue trabajando por detrás en ${t.detras === 1 ? 'otra auditoría' : `${t.detras} auditorías`}: si sales, se detiene. Lo que ya escribió se queda, y al volver le pides que siga.`,
    !t.asistente &&
      t.aparte > 0 &&
      (t.aparte === 1
        ? 'Un asistente sigue trabajando aparte: si sales, se detiene sin terminar.'
        : `${t.aparte} asistentes siguen trabajando aparte: si sales, se detienen sin terminar.`),
    t.corridas > 0 &&
      (t.corridas === 1
        ? 'Un papel se sigue haciendo: termina solo, pero se califica hasta que vuelvas a abrir la app.'
        : `${t.corridas} papeles se siguen haciendo: terminan solos, pero se califican hasta que vuelvas a abrir la app.`),
    t.copia &&
      'Varemo está copiando tus carpetas: si sales, la copia se detiene a medias. Lo ya copiado se queda, y al volver a abrir Varemo sigue donde se quedó.',
    t.sat &&
      'Varemo está bajando del SAT: si sales, se detiene. Lo que ya se bajó se queda, y al volver la sigues donde se quedó.',
    t.legajo && 'Varemo está armando un legajo: si sales, se detiene, y hay que pedirlo otra vez.',
    mac
      ? 'Para dejarlo trabajando, cierra sólo la ventana: la app sigue en el Dock.'
      : 'Para dejarlo trabajando, minimiza la ventana.',
  ];
  return parrafos.filter(Boolean).join('\n\n');
}
