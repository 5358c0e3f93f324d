// Las carpetas que no contestan. De una callada nadie espera nada: se contesta que lo está, y aparte se
// le sigue preguntando hasta que vuelva.
import type { ChildProcess } from 'node:child_process';
import { dirname, join } from 'node:path';
import { createInterface } from 'node:readline';
import { ARMADO } from '../../nucleo/principal/lugares.ts';
import { aLoMas } from '../../nucleo/principal/plazo.ts';
import { lanzar, terminar } from '../../programas/principal/lanzar.ts';
import { callada as sigueCallada } from './fallas.ts';

const CADA = 4000;
/** En lo que se ve hasta dónde llega el silencio. */
const PRONTO = 1000;
const ARRANCAR = 5000;
const HILOS = 256;

/** Le pregunta a una carpeta o a un archivo; se cumple cuando contesta. */
function crearSonda() {
  let hijo: ChildProcess | null = null;
  let n = 0;
  /** Sin respuesta (undefined) es que la sonda se cerró antes de saberlo. */
  const esperan = new Map<number, (contesto: boolean | undefined) => void>();

  function cerrar(): void {
    if (hijo) terminar(hijo, 'SIGKILL');
    hijo = null;
    for (const contestar of esperan.values()) contestar(undefined);
    esperan.clear();
  }

  function abrir(): ChildProcess {
    const nuevo = lanzar(process.execPath, [join(ARMADO, 'programas', 'sonda.js')], {
      cwd: ARMADO,
      entorno: { ...process.env, NODE_OPTIONS: '', UV_THREADPOOL_SIZE: String(HILOS) },
      stdio: ['pipe', 'pipe', 'ignore'],
    });
    createInterface({ input: nuevo.stdout! }).on('line', renglon => {
      const { n: cual, codigo } = JSON.parse(renglon);
      esperan.get(cual)?.(codigo === null || !sigueCallada(codigo));
      esperan.delete(cual);
    });
    nuevo.once('exit', () => hijo === nuevo && cerrar());
    soltar(nuevo);
    return nuevo;
  }

  return {
    cerrar,
    contesta(ruta: string): Promise<boolean | undefined> {
      // Las preguntas detenidas no se pueden retirar: con muchas, se empieza con otra sonda.
      if (esperan.size > HILOS / 2) cerrar();
      hijo ??= abrir();
      const cual = ++n;
      hijo.stdin!.write(`${JSON.stringify({ n: cual, ruta })}\n`);
      return new Promise(listo => esperan.set(cual, listo));
    },
  };
}

/** Sin nada que esperar de él, ni el proceso ni sus canales detienen el cierre de la aplicación. */
export function soltar(hijo: ChildProcess, suelto = true): void {
  const que = suelto ? 'unref' : 'ref';
  for (const uno of [hijo, hijo.stdin, hijo.stdout])
    (uno as unknown as Partial<Record<typeof que, () => void>> | null)?.[que]?.();
}

const arribaDe = (ruta: string): string[] => {
  const arriba = dirname(ruta);
  return arriba === ruta ? [] : [...arribaDe(arriba), arriba];
};

export function crearCalladas(alCambiar: () => void) {
  const sonda = crearSonda();
  const calladas = new Set<string>();
  let reloj: NodeJS.Timeout | null = null;

  async function preguntar(ruta: string): Promise<void> {
    if (!(await sonda.contesta(ruta)) || !calladas.delete(ruta)) return;
    if (calladas.size === 0) {
      clearInterval(reloj!);
      reloj = null;
      sonda.cerrar();
    }
    alCambiar();
  }

  async function callarUna(ruta: string): Promise<void> {
    const partes = [...arribaDe(ruta), ruta];
    const contestan = await Promise.all(
      partes.map(carpeta => aLoMas(PRONTO, sonda.contesta(carpeta))),
    );
    const muda = partes.find((_, i) => contestan[i] === null || contestan[i] === false);
    // Ya contesta: sólo tardó.
    if (!muda) return;
    calladas.add(muda);
    reloj ??= setInterval(() => {
      for (const una of calladas) void preguntar(una);
    }, CADA).unref();
    alCambiar();
  }

  return {
    hay: (): boolean => calladas.size > 0,

    /** Ella, o una carpeta que la tenga adentro. */
    esta: (ruta: string): boolean =>
      calladas.size > 0 && [...arribaDe(ruta), ruta].some(una => calladas.has(una)),

    /** Algo de esa carpeta está callado. */
    adentro: (carpeta: string): boolean =>
      [...calladas].some(una => una === carpeta || arribaDe(una).includes(carpeta)),

    /**
     * Alguna de éstas no contestó. De cada una se calla lo más alto que tampoco conteste: lo demás sigue. Quien las
     * pidió espera a esto, y pueden ser cientos: en una compu ocupada se deja a medias.
     */
    async callar(rutas: readonly string[]): Promise<void> {
      // Que la sonda tarde en arrancar no es silencio de nadie.
      if (!(await aLoMas(ARRANCAR, sonda.contesta(ARMADO)))) return;
      const hasta = Date.now() + ARRANCAR;
      for (const ruta of rutas) {
        if (Date.now() > hasta) return;
        if (!this.esta(ruta)) await callarUna(ruta);
      }
    },
  };
}

export type Calladas = ReturnType<typeof crearCalladas>;
