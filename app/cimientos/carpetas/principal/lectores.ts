// Los lectores: los procesos que leen y escriben en las carpetas de las auditorías. Basta uno; si una
// carpeta lo detiene se abren más para las otras, y el detenido se termina.
import type { ChildProcess } from 'node:child_process';
import { availableParallelism, loadavg } from 'node:os';
import { dirname, join } from 'node:path';
import { ARMADO } from '../../nucleo/principal/lugares.ts';
import { lanzar, terminar } from '../../programas/principal/lanzar.ts';
import { type Calladas, soltar } from './calladas.ts';
import { FallaDeCarpeta, fallaDe, NoContesta } from './fallas.ts';
import type { Pedido } from './lector.ts';
import { crearDesempacar, empacar, type Trama } from './tramas.ts';

/** Lo más que se espera sin ninguna señal, si quien pide no dice otra cosa. */
const LIMITE = 4000;
/** Si en este rato ninguno contesta nada, hace falta otro. */
const OCUPADOS = 50;
/** También si contestan, y alguien lleva esto esperando su turno: un disco de red tarda en cada cosa. */
const LENTOS = 300;
/** Uno que apenas arranca tarda más que eso, y no está detenido: no hace falta otro. */
const ARRANCA = 1000;
const MUCHOS = 16;

/**
 * En una compu ocupada todos contestan más tarde, y abrir otros la ocupa más: se les espera tantas veces más como trabajos
 * espere cada núcleo. Windows no los cuenta.
 */
const conCalma = (ms: number) => ms * Math.max(1, loadavg()[0]! / availableParallelism());

const SOBRA = 10_000;
/** Los que sobran se cierran de a uno. */
const ENTRE_CIERRES = 1000;

interface Encargo {
  pedido: Pedido;
  desde: number;
  cuerpo: Uint8Array | undefined;
  bien(trama: Trama): void;
  mal(error: Error): void;
}

interface Lector {
  proceso: ChildProcess;
  /** Contesta el encargo que tiene, o falla. */
  atiende: { trama(trama: Trama): void; murio(): void } | null;
  vive: boolean;
  sobra?: NodeJS.Timeout | undefined;
}

/** Lo de una misma carpeta va en orden y ocupa a lo más un lector. */
export const filaDe = (ruta: string): string =>
  /^(.+?)[\\/]_control(?:[\\/]|$)/.exec(ruta)?.[1] ?? ruta.replace(/[\\/][^\\/]*$/, '');

/** Las que pueden no contestar. De los que se preguntan juntos, sus carpetas: preguntar por un archivo no lo abre. */
function rutasDe(pedido: Pedido): string[] {
  const suyas = (rutas: readonly string[]) => [...new Set(rutas.map(ruta => dirname(ruta)))];
  const listas = (una: Pedido & { que: 'listar' | 'repasar' }) =>
    una.listas.map(({ ruta }) => ruta);
  if (pedido.que === 'leerVarios') return [...pedido.rutas];
  if (pedido.que === 'datos') return suyas(pedido.rutas);
  if (pedido.que === 'listar') return listas(pedido);
  if (pedido.que === 'repasar') return [...suyas(pedido.rutas), ...listas(pedido)];
  return pedido.que === 'copiar' ? [pedido.ruta, pedido.origen] : [pedido.ruta];
}

const LECTOR = [process.execPath, join(ARMADO, 'programas', 'lector.js')] as const;

export function crearLectores(calladas: Calladas, [programa, ...args]: readonly string[] = LECTOR) {
  const filas = new Map<string, Encargo[]>();
  /** Las filas que esperan un lector. */
  const turnos: string[] = [];
  const libres: Lector[] = [];
  let abiertos = 0;
  let contestados = 0;
  /** Cuándo arrancó el último: lo que se pidió antes no esperaba a nadie. */
  let nacio = 0;
  /** Los que todavía no dicen nada. */
  const naciendo = new Set<Lector>();
  let faltan: NodeJS.Timeout | null = null;
  /** Desde cuándo alcanzan los que hay: cada vuelta del panel usa todos los libres, aunque con uno baste. */
  let alcanzan = Date.now();

  /** Casi nunca hay ninguna, y un encargo puede llevar cientos de rutas. */
  const esDeCallada = (pedido: Pedido) => calladas.hay() && rutasDe(pedido).some(calladas.esta);

  function abrir(): void {
    abiertos++;
    const proceso = lanzar(programa!, args, {
      cwd: ARMADO,
      entorno: { ...process.env, NODE_OPTIONS: '' },
      stdio: ['pipe', 'pipe', 'ignore'],
    });
    const lector: Lector = { proceso, atiende: null, vive: true };
    const desempacar = crearDesempacar();
    proceso.stdout!.on('data', trozo => {
      for (const trama of desempacar(trozo)) {
        if (naciendo.delete(lector)) esperarDeNuevo();
        lector.atiende?.trama(trama);
      }
    });
    const alMorir = () => {
      retirar(lector);
      lector.atiende?.murio();
    };
    proceso.once('exit', alMorir).once('error', alMorir);
    soltar(proceso);
    naciendo.add(lector);
    libres.push(lector);
  }

  /** Ya arrancó: desde ahora se cuenta si está ocupado. */
  function esperarDeNuevo(): void {
    nacio = Date.now();
    if (!faltan) return;
    clearTimeout(faltan);
    faltan = null;
    repartir();
  }

  function retirar(lector: Lector): void {
    if (!lector.vive) return;
    lector.vive = false;
    abiertos--;
    naciendo.delete(lector);
    clearTimeout(lector.sobra);
    if (libres.includes(lector)) libres.splice(libres.indexOf(lector), 1);
  }

  function repartir(): void {
    while (turnos.length > 0 && libres.length > 0) void correr(libres.pop()!, turnos.shift()!);
    if (turnos.length === 0 || faltan) return;
    if (abiertos === 0) {
      abrir();
      repartir();
      return;
    }
    const antes = contestados;
    // Si la aplicación estaba ocupada, primero llega lo que ya le contestaron.
    const rato = naciendo.size > 0 ? ARRANCA : conCalma(OCUPADOS);
    const reloj = setTimeout(() => setImmediate(revisar), rato);
    faltan = reloj;
    function revisar(): void {
      if (faltan !== reloj) return;
      faltan = null;
      const [fila] = turnos;
      const espera = fila ? Date.now() - Math.max(nacio, filas.get(fila)![0]!.desde) : 0;
      if (contestados === antes || espera > conCalma(LENTOS)) {
        // Los que hay están detenidos: se dobla, para que los demás no esperen uno por uno.
        const hacen = Math.min(turnos.length, abiertos, MUCHOS - abiertos);
        for (let i = 0; i < hacen; i++) abrir();
        alcanzan = Date.now();
      }
      repartir();
    }
  }

  async function correr(lector: Lector, fila: string): Promise<void> {
    clearTimeout(lector.sobra);
    const [encargo] = filas.get(fila)!;
    const { pedido, bien, mal } = encargo!;
    if (esDeCallada(pedido) || Date.now() - encargo!.desde > 2 * LIMITE) mal(new NoContesta());
    else
      try {
        bien(await encargar(lector, encargo!));
      } catch (error) {
        if (error instanceof Detenido) {
          retirar(lector);
          terminar(lector.proceso, 'SIGKILL');
          mal(new NoContesta());
          // Aunque no se pueda saber cuál fue, lo que sigue en su fila no se queda esperando.
          await calladas.callar(rutasDe(pedido)).catch(() => {});
        } else mal(error as Error);
      }
    contestados++;
    filas.get(fila)!.shift();
    if (filas.get(fila)!.length > 0) turnos.push(fila);
    else filas.delete(fila);
    if (lector.vive && abiertos > 1 && Date.now() - alcanzan > SOBRA) {
      alcanzan = Date.now() - SOBRA + ENTRE_CIERRES;
      cerrar(lector);
    } else if (lector.vive) {
      libres.push(lector);
      lector.sobra = setTimeout(() => abiertos > 1 && cerrar(lector), SOBRA).unref();
    }
    repartir();
  }

  function cerrar(lector: Lector): void {
    retirar(lector);
    lector.proceso.stdin!.end();
  }

  return (pedido: Pedido, cuerpo?: Uint8Array): Promise<Trama> => {
    if (esDeCallada(pedido)) return Promise.reject(new NoContesta());
    return new Promise((bien, mal) => {
      // Lo demás de su carpeta no espera a que una nube acabe de bajar un archivo.
      const baja = pedido.que === 'huella' && pedido.espera;
      const fila = baja ? pedido.ruta : filaDe(pedido.ruta);
      const encargo = { pedido, cuerpo, desde: Date.now(), bien, mal };
      const suya = filas.get(fila);
      if (suya) {
        suya.push(encargo);
        return;
      }
      filas.set(fila, [encargo]);
      turnos.push(fila);
      repartir();
    });
  };
}

class Detenido extends Error {}

function encargar(lector: Lector, { pedido, cuerpo }: Encargo): Promise<Trama> {
  const limite = (pedido.que === 'huella' && pedido.espera) || LIMITE;
  return new Promise<Trama>((bien, mal) => {
    let reloj: NodeJS.Timeout;
    // En dos partes: la compu pudo dormirse en medio, y al despertar el lector merece su tiempo.
    const esperar = (partes = 2) => {
      clearTimeout(reloj);
      reloj = setTimeout(() => {
        if (partes > 1) {
          esperar(partes - 1);
          return;
        }
        acabar();
        mal(new Detenido());
      }, limite / 2);
    };
    const acabar = () => {
      clearTimeout(reloj);
      lector.atiende = null;
      soltar(lector.proceso);
    };
    lector.atiende = {
      trama(trama) {
        const { sigue, error } = trama.encabezado;
        if (sigue) {
          esperar();
          return;
        }
        acabar();
        if (error) mal(fallaDe(String(error)));
        else bien(trama);
      },
      murio() {
        acabar();
        mal(new FallaDeCarpeta());
      },
    };
    esperar();
    soltar(lector.proceso, false);
    lector.proceso.stdin!.write(empacar(pedido, cuerpo));
  });
}
