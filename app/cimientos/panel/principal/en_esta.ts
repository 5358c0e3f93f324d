// Lo que la persona hace sobre la auditoría que está viendo. Cada petición dice cuál es, y ahí se hace aunque
// mientras tanto haya abierto otra.
//
//   const { dicho, error } = await enEsta(d, 'solicitudes.py', ['mandado', ...deQuien(d)]);

import { esRegistro } from '../../nucleo/comun/formas.ts';
import type { Base } from '../../nucleo/principal/base.ts';
import { aLoMas } from '../../nucleo/principal/plazo.ts';
import { LIMITE_MS } from '../../programas/principal/preguntar.ts';
import { leerNegativa, porQueNo, ultimoJson } from '../../programas/principal/respuesta.ts';
import type { CorrerPrograma } from '../../programas/principal/tipos.ts';
import type { Firmante } from '../../sellos/principal/persona.ts';
import { SIN_NOMBRE } from '../comun/pedidos.ts';
import type { DelPrograma } from './fuentes.ts';
import type { Panel } from './vuelta.ts';

const SIN_AUDITORIA = 'Primero elige una auditoría.';
/** Lo que sólo se sabe de la que está abierta. */
export const ES_OTRA = 'Cambiaste de auditoría: vuelve a hacerlo en ésta.';
const YA_NO_ESTA = 'Esa auditoría ya no está en esta compu.';
const NO_SE_PUDO = 'No se pudo; intenta otra vez.';
const LARGO_DEL_NOMBRE = 120;

type Piezas = Pick<Base, 'conocida' | 'programa'> & {
  /** Quien lo hace: todo lo que pasa por aquí lo picó una persona. */
  persona: () => Promise<string>;
  quienFirma: Firmante['quienFirma'];
  /** El panel da otra vuelta pronto. */
  alCambiar: () => void;
};

interface Como {
  entrada?: string;
  /** Lo que se dice si el programa no dio su frase. */
  noSePudo?: string;
  /** Con qué se corre, si le puede faltar una carpeta en la del equipo. */
  correr?: CorrerPrograma;
  limite?: number;
  /** Sólo le toca a algunos, y queda con su sello: en ese momento se le pregunta a la nube quién es. */
  firma?: boolean;
}

type Hecho =
  | { dicho: Record<string, unknown>; error?: never }
  /** `por`: cómo se llama esa negativa, para quien hace algo distinto con ella. */
  | { error: string; por?: string; dicho?: never };

export type EnEsta = (
  pedido: unknown,
  nombre: string,
  args: readonly string[],
  como?: Como,
) => Promise<Hecho>;

export const crearEnEsta =
  ({ conocida, programa, persona, quienFirma, alCambiar }: Piezas): EnEsta =>
  async (pedido, nombre, args, como = {}) => {
    const { entrada, noSePudo = NO_SE_PUDO, correr = programa, limite = LIMITE_MS } = como;
    const trabajo = esRegistro(pedido) ? pedido.trabajo : null;
    if (!trabajo) return { error: SIN_AUDITORIA };
    if (!conocida(trabajo)) return { error: YA_NO_ESTA };
    const suya = como.firma ? await quienFirma() : { presentacion: await persona() };
    if ('error' in suya) return { error: suya.error };
    const { codigo, salida } = await correr(nombre, [...args, '--json'], {
      cwd: trabajo,
      entrada,
      persona: suya.presentacion,
      limite,
    });
    alCambiar();
    const dicho = ultimoJson(salida);
    if (codigo === 0 && esRegistro(dicho)) return { dicho };
    return { por: leerNegativa(salida).por, error: porQueNo(salida, noSePudo) };
  };

/** Lo más que se espera a que el panel lea lo que se acaba de hacer. */
const LEERLO = 5000;
/**
 * El programa que ya corría leyó lo de antes; el siguiente, lo de ahora. Sin este tope, lo de una auditoría que se quitó de la
 * lista, que ya nadie lee, se pediría sin parar.
 */
const VUELTAS = 3;

/** Contesta cuando el panel ya dice lo que se acaba de hacer, que lee con ese programa. */
export const yaSeLee =
  ({ releer }: Pick<Panel, 'releer'>, { acabe }: Pick<DelPrograma<unknown>, 'acabe'>) =>
  async (): Promise<void> => {
    async function leerlo() {
      let van = 0;
      do await releer();
      while (++van < VUELTAS && (await acabe()));
    }
    await aLoMas(LEERLO, leerlo());
  };

/** El mismo, que contesta hasta entonces: a quien decidió algo no se le enseña junto lo de antes. */
export const hastaVerse =
  (enEsta: EnEsta, seLee: () => Promise<void>): EnEsta =>
  async (...pedido) => {
    const hecho = await enEsta(...pedido);
    if (hecho.dicho) await seLee();
    return hecho;
  };

/** Un texto de la página: en un renglón y de ese largo a lo más. */
export const enUnRenglon = (valor: unknown, largo: number): string =>
  String(valor ?? '')
    .replace(/\s+/g, ' ')
    .trim()
    .slice(0, largo);

export const deQuien = (pedido: unknown): ['--quien', string] => [
  '--quien',
  enUnRenglon(esRegistro(pedido) ? pedido.quien : '', LARGO_DEL_NOMBRE) || SIN_NOMBRE,
];
