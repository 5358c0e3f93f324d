// Toda petición de la página pasa por aquí: espera a Linux si está despertando, la atiende quien le
// toca y deja su renglón en la bitácora.

import type { Linux } from '../../linux/principal/tipos.ts';
import { type Respuestas, type Tabla, YA_NO_ESTA } from '../../puente/comun/tabla.ts';
import { partesDe } from '../../puente/comun/trabajo.ts';
import { esRegistro } from '../comun/formas.ts';
import { enElAno } from './ano.ts';
import { mensajeDe } from './aparte.ts';
import type { Bitacora } from './bitacora.ts';
import { aLoMas } from './plazo.ts';

const PACIENCIA = 30_000;

/**
 * Recién prendida la compu, Linux tarda en contestar; mientras, lo que se le pregunte fallaría. Espera
 * la revisión que ya corre, a lo más 30 segundos; nunca empieza una. A un Linux trabado no se le espera en
 * cada clic: la página sigue sin él hasta que conteste.
 */
export function crearEsperarLinux(linux: Pick<Linux, 'activo' | 'enCurso'>): () => Promise<void> {
  let trabado = false;
  let esperada: { revision: Promise<boolean>; acaba: Promise<void> } | null = null;
  return async () => {
    const revision = linux.activo() ? linux.enCurso() : null;
    if (!revision) return;
    if (esperada?.revision !== revision) {
      const acaba = aLoMas(PACIENCIA, revision).then(dicho => {
        trabado = dicho === null;
      });
      esperada = { revision, acaba };
    }
    if (!trabado) await esperada.acaba;
  };
}

interface Piezas<T extends Tabla> {
  tabla: T;
  respuestas: Respuestas<T>;
  /** Lo que se contesta en su lugar mientras la aplicación se fotografía. */
  ejemplos?: Partial<Respuestas<T>>;
  bitacora: Pick<Bitacora, 'anotar'>;
  /** Esa carpeta es la de una auditoría de esta compu. */
  conocida: (trabajo: unknown) => boolean;
  esperarLinux: () => Promise<void>;
  /** No se pudo algo que pidió la persona. */
  alFallar?: () => void;
}

type Contesta = (...argumentos: unknown[]) => unknown;

const errorDe = (respuesta: unknown): string | null => {
  const error = (respuesta as { error?: unknown } | null | undefined)?.error;
  return typeof error === 'string' ? error : null;
};

/** Quien contesta recibe la carpeta de la auditoría; su año acompaña a todo lo que haga. */
function separar(argumentos: readonly unknown[], conocida: (trabajo: unknown) => boolean) {
  let cual = partesDe('');
  const sinAno = (valor: unknown): unknown => {
    const suya = typeof valor === 'string' ? partesDe(valor) : cual;
    if (typeof valor !== 'string' || !conocida(suya.carpeta)) return valor;
    cual = suya;
    return suya.carpeta;
  };
  const llegan = argumentos.map(uno =>
    esRegistro(uno) && 'trabajo' in uno ? { ...uno, trabajo: sinAno(uno.trabajo) } : sinAno(uno),
  );
  return { cual, llegan };
}

export function atenderPeticiones<T extends Tabla>(piezas: Piezas<T>) {
  const { tabla, bitacora, conocida, esperarLinux, alFallar = () => {} } = piezas;
  const contestan = { ...piezas.respuestas, ...piezas.ejemplos } as Record<string, Contesta>;
  const canales = new Map<string, { contesta: Contesta; callada: boolean; deUna: boolean }>();
  for (const [miembro, peticion] of Object.entries(tabla)) {
    if (peticion.clase !== 'peticion') continue;
    const { canal, callada, deUna = false } = peticion;
    if (canales.has(canal)) throw new Error(`Dos miembros del puente usan el canal ${canal}.`);
    canales.set(canal, { contesta: contestan[miembro]!, callada, deUna });
  }

  return async (canal: string, argumentos: readonly unknown[]): Promise<unknown> => {
    const peticion = canales.get(canal);
    if (!peticion) throw new Error('La página pidió algo que la aplicación no conoce.');
    await esperarLinux();
    try {
      const { cual, llegan } = separar(argumentos, conocida);
      // Nunca «la que esté abierta»: sin decir de cuál habla, no se hace en ninguna.
      if (peticion.deUna && !conocida(llegan.at(-1))) throw new Error(YA_NO_ESTA);
      const respuesta = await enElAno(cual.carpeta, cual.ejercicio, () =>
        peticion.contesta(...llegan),
      );
      // Nunca los argumentos: llevan datos de clientes.
      const error = errorDe(respuesta);
      if (error !== null) {
        bitacora.anotar(`${canal}: ${error}`);
        if (!peticion.callada) alFallar();
      } else if (!peticion.callada) bitacora.anotar(canal);
      return respuesta;
    } catch (error) {
      bitacora.anotar(`${canal}: falló (${mensajeDe(error)})`);
      if (!peticion.callada) alFallar();
      throw error;
    }
  };
}
