// Llevar a Claude Code a una versión con que Varemo sí trabaja: lo que se intenta solo, en qué orden, y qué
// tarjeta se enseña si no alcanzó. Después de cada paso se vuelve a mirar qué versión quedó.
import {
  frenarActualizacion,
  probadaQueSirve,
  type Rango,
  type Revisada,
  revisar,
} from '../../comun/version/rango.ts';
import {
  type ClaudeCodeCard,
  type ComoEsta,
  type QueHacer,
  tarjeta,
} from '../../comun/version/tarjeta.ts';

export interface Pasos {
  /** Lo que contesta `claude --version`, o null. */
  leer(): Promise<string | null>;
  /** `claude update`. */
  ponerAlDia(): Promise<unknown>;
  /** `claude install` con esa versión. */
  instalar(version: string): Promise<unknown>;
  /** Lo mismo, como en la terminal de la persona. */
  porLaCuenta(que: QueHacer, version?: string): Promise<unknown>;
  anotar(texto: string): void;
}

export interface Resultado {
  r: Revisada;
  aviso: ClaudeCodeCard | null;
  /** Lo que se abra no debe actualizarse solo. */
  frenar: boolean;
}

/** Un paso que falla no hizo nada: lo dice la versión que se lea después. */
const intentar = (paso: Promise<unknown>) => paso.catch(() => {});

const mirarCon = (pasos: Pasos, rango: Rango | null) => async () =>
  revisar(await pasos.leer().catch(() => null), rango);

export async function revisarYPonerAlDia(
  pasos: Pasos,
  rango: Rango | null,
  como: ComoEsta,
): Promise<Resultado> {
  const { anotar } = pasos;
  const mirar = mirarCon(pasos, rango);
  let r = await mirar();

  /** Da el paso y contesta si todavía le falta. */
  async function dar(paso: () => Promise<unknown>): Promise<boolean> {
    await intentar(paso());
    r = await mirar();
    return r.estado === 'abajo';
  }

  async function subir(suRango: Rango): Promise<void> {
    const probada = probadaQueSirve(suRango);
    // Al ponerse al día puede llegar a la que falla: entonces sólo se le instala la probada.
    const sube = !probada || !frenarActualizacion(r.version, suRango);
    let falta = true;
    anotar('claude code: abajo de la mínima, se pone al día');
    if (sube) {
      falta = await dar(pasos.ponerAlDia);
      anotar(falta ? 'claude code: no subió' : 'claude code: ya al día');
    }
    if (falta && probada) {
      anotar(`claude code: se instala la probada (${probada})`);
      falta = await dar(() => pasos.instalar(probada));
      anotar(`claude code: ${falta ? 'tampoco quedó' : 'quedó'} la probada`);
    }
    if (!falta) return;
    anotar('claude code: tercer intento, por detrás, como en la Terminal');
    if (sube) falta = await dar(() => pasos.porLaCuenta('actualizar'));
    if (falta && probada) falta = await dar(() => pasos.porLaCuenta('volver', probada));
    anotar(
      falta
        ? 'claude code: tampoco con el tercer intento: la tarjeta, con su botón'
        : 'claude code: quedó con el tercer intento',
    );
  }

  // Lo que instaló Homebrew sólo lo cambia Homebrew.
  if (rango && r.estado === 'abajo' && como.instalacion === 'nativa') await subir(rango);
  const caso = r.estado === 'abajo' ? 'no_subio' : r.estado === 'mala' ? 'mala' : null;
  return {
    r,
    aviso: caso && tarjeta(caso, r, como),
    frenar: frenarActualizacion(r.version, rango),
  };
}

/** De una versión que falla a la probada; null si no hay a cuál volver. */
export async function volverALaProbada(
  pasos: Pasos,
  version: string | null,
  rango: Rango | null,
  como: ComoEsta,
): Promise<Resultado | null> {
  const antes = revisar(version, rango);
  const { probada } = antes;
  if (antes.estado !== 'mala' || !probada || como.instalacion !== 'nativa') return null;
  const mirar = mirarCon(pasos, rango);
  await intentar(pasos.instalar(probada));
  let r = await mirar();
  if (r.version !== probada) {
    pasos.anotar('claude code: no quedó la probada; otra vez, por detrás, como en la Terminal');
    await intentar(pasos.porLaCuenta('volver', probada));
    r = await mirar();
    pasos.anotar(
      r.version === probada
        ? 'claude code: quedó la probada con el segundo intento'
        : 'claude code: tampoco: la tarjeta, con su botón',
    );
  }
  const volvio = r.version === probada;
  return {
    r,
    aviso: volvio ? tarjeta('volvio', r, como) : tarjeta('no_volvio', antes, como),
    frenar: frenarActualizacion(r.version ?? version, rango),
  };
}

/** Ya pasó lo que se pidió en la ventana de la terminal. */
export const yaQuedo = (que: QueHacer, { version, probada, estado }: Revisada): boolean =>
  que === 'volver'
    ? version !== null && version === probada
    : estado !== 'abajo' && estado !== 'sin_claude';
