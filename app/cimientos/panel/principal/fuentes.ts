// De dónde sale cada clave del panel. Una fuente contesta el mismo objeto mientras nada haya cambiado;
// lo que se hace con ella sólo se vuelve a hacer cuando contesta otro. Así una vuelta sin novedades
// cuesta mirar unas fechas.
//
//   const pendientes = archivo('_control/pendientes.json', leerPendientes);
//   const delAnio = desde([pendientes, avance], (todos, avance) => …);
import { join } from 'node:path';
import {
  anteriorDe,
  type Datos,
  FallaDeCarpeta,
  Falta,
  type Puerta,
  Roto,
} from '../../carpetas/principal/puerta.ts';
import type { Anotar } from '../../nucleo/principal/aparte.ts';
import { comoTrabajo, type Trabajo } from '../../puente/comun/trabajo.ts';

/** Una vuelta del panel sobre una auditoría. */
export interface Vuelta {
  readonly trabajo: string;
  /** El año que se ve de ella. */
  readonly ejercicio: string | null;
  readonly puerta: Puerta;
  /** En Windows, si ya contesta Linux, donde corren los programas. */
  readonly linuxListo: boolean;
  /** Lo que no se pudo leer en esta vuelta, aunque de eso quede algo que enseñar. */
  readonly fallas: FallaDeCarpeta[];
  /** Cuántas cosas lleva decididas la persona: de una a otra, lo que alguien empezó a leer ya es de antes. */
  readonly decididas: () => number;
  /** Lo que contestó algo que no está en sus carpetas; cada uno dice si contestaría lo mismo. */
  readonly deFuera: (() => Promise<boolean>)[];
}

export const nuevaVuelta = (
  trabajo: string,
  puerta: Puerta,
  ejercicio: string | null = null,
  linuxListo = true,
  decididas = () => 0,
): Vuelta => ({
  trabajo,
  ejercicio,
  puerta,
  linuxListo,
  decididas,
  fallas: [],
  deFuera: [],
});

export type Fuente<T> = (vuelta: Vuelta) => Promise<T>;

/** Varias claves salen de la misma fuente: en cada vuelta se pregunta una vez. */
export function compartida<T>(fuente: Fuente<T>): Fuente<T> {
  const dichas = new WeakMap<Vuelta, Promise<T>>();
  return vuelta => {
    const dicha = dichas.get(vuelta) ?? fuente(vuelta);
    dichas.set(vuelta, dicha);
    return dicha;
  };
}

/** Lo que se sacó de un año no vale para otro. */
const mismoAno = (a: Pick<Vuelta, 'trabajo' | 'ejercicio'> | null, b: Vuelta) =>
  a?.trabajo === b.trabajo && a.ejercicio === b.ejercicio;

const igual = (a: Datos | null, b: Datos | null) =>
  a?.cambio === b?.cambio && a?.bytes === b?.bytes;

interface Leido<T> {
  trabajo: string;
  datos: Datos | null;
  valor: T;
  /** Está dañado: `valor` es lo último que se supo. */
  roto?: Roto;
}

/**
 * Un archivo de JSON de la auditoría. `leer` recibe lo que dice, o null si falta. De uno dañado, o que no
 * se deja leer, queda lo último que se supo y se anota por qué; sin nada que enseñar, falla: a medio
 * escribir no es lo mismo que faltar. `siempre`: toda auditoría lo tiene, y sin él no es que esté vacío.
 */
export function archivo<T>(
  nombre: string,
  leer: (dicho: unknown) => T,
  { siempre = false } = {},
): Fuente<T> {
  let ultimo: Leido<T> | null = null;
  return compartida(async ({ trabajo, puerta, fallas }) => {
    const ruta = join(trabajo, nombre);
    const antes = ultimo?.trabajo === trabajo ? ultimo : null;
    try {
      const datos = await puerta.datos(ruta);
      if (antes && igual(antes.datos, datos)) {
        if (antes.roto) fallas.push(antes.roto);
        return antes.valor;
      }
      try {
        // El que ya decía algo y no está se dañó: no es que no tenga nada.
        if (!datos && (await puerta.datos(anteriorDe(ruta))))
          throw Object.assign(new Roto(), { ruta });
        if (!datos && siempre) throw new Falta();
        const dicho = datos && (await puerta.exigirJson(ruta));
        ultimo = { trabajo, datos, valor: leer(dicho) };
      } catch (error) {
        if (!(error instanceof Roto)) throw error;
        // Si alguien lo está escribiendo, en la siguiente vuelta ya será otro: hasta entonces no se dice.
        if (antes) ultimo = { trabajo, datos, valor: antes.valor, roto: error };
        else {
          const anterior = await puerta.leerJson(anteriorDe(ruta));
          if (anterior === null) throw error;
          ultimo = { trabajo, datos, valor: leer(anterior), roto: error };
        }
        error.hayAnterior = true;
      }
      return ultimo.valor;
    } catch (error) {
      if (!antes || !(error instanceof FallaDeCarpeta)) throw error;
      fallas.push(error);
      return antes.valor;
    }
  });
}

/** Cuándo cambió un registro de la auditoría; 0 si no lo tiene. */
export const cambioDe =
  (nombre: string): Fuente<number> =>
  async ({ puerta, trabajo }) =>
    (await puerta.datos(join(trabajo, '_control', nombre)))?.cambio ?? 0;

/** Lo que se hace con otras fuentes: otra vez sólo si alguna contestó algo nuevo. */
export function desde<V extends readonly unknown[], T>(
  fuentes: readonly [...{ [K in keyof V]: Fuente<V[K]> }],
  hacer: (...valores: [...V, Vuelta]) => T | Promise<T>,
): Fuente<T> {
  let ultimo: { de: Vuelta; con: unknown[]; valor: T } | null = null;
  return compartida(async vuelta => {
    const con = await Promise.all(fuentes.map(fuente => fuente(vuelta)));
    if (
      ultimo &&
      mismoAno(ultimo.de, vuelta) &&
      con.every((uno, i) => Object.is(uno, ultimo!.con[i]))
    )
      return ultimo.valor;
    const valor = await hacer(...([...con, vuelta] as unknown as [...V, Vuelta]));
    ultimo = { de: vuelta, con, valor };
    return valor;
  });
}

const diceLoMismo = (antes: unknown, ahora: unknown): boolean =>
  Object.is(antes, ahora) ||
  (typeof ahora === 'object' && JSON.stringify(antes) === JSON.stringify(ahora));

/**
 * Algo que un tema lleva en memoria, o la hora partida en ratos. Va aquí todo lo que una fuente no le pregunta a la puerta
 * de su vuelta: mientras ni eso ni las carpetas cambien, el panel no vuelve a leer lo demás.
 */
export const deMemoria =
  <T>(leer: (trabajo: string, ejercicio: string | null) => T | Promise<T>): Fuente<T> =>
  async ({ trabajo, ejercicio, deFuera }) => {
    const valor = await leer(trabajo, ejercicio);
    deFuera.push(async () => diceLoMismo(valor, await leer(trabajo, ejercicio)));
    return valor;
  };

interface DePrograma<T> {
  /** Lo que el programa mira: corre al abrir la auditoría y cuando algo de esto cambia. */
  cuando: readonly Fuente<unknown>[];
  /** Corre el programa; null deja lo que había. Si falla, se vuelve a intentar en un minuto. */
  correr(trabajo: string, vuelta: Vuelta): Promise<T | null>;
  /** Ya hay otra respuesta: el panel da una vuelta pronto. */
  alAcabar(): void;
  anotar?: Anotar;
}

const OTRO_INTENTO = 60_000;
/** Las respuestas seguidas que se dejan pasar: a quien decide una cosa tras otra también se le pone al día lo demás. */
const ATRASADAS = 2;
/** De un programa que tarda más, como el que arma el legajo, vale la que haya: la siguiente llegaría muy tarde. */
const PRONTO = 30_000;
/** De cuántas auditorías se recuerda su panel, con lo que contestó cada programa. */
export const RECORDADAS = 12;

export interface DelPrograma<T> extends Fuente<T | null> {
  /** Espera a que acabe; contesta si dijo algo que el panel todavía no lee. */
  acabe(): Promise<boolean>;
}

/**
 * Lo último que contestó un programa sobre esta auditoría y este año. Corre aparte, uno a la vez: nadie lo
 * espera. Al volver a una, lo que ya se sabía de ella sigue a la vista mientras contesta otra vez.
 */
export function respuestaDe<T>({
  cuando,
  correr,
  alAcabar,
  anotar,
}: DePrograma<T>): DelPrograma<T> {
  let firma: unknown[] = [];
  let corriendo: Promise<void> | null = null;
  let fallo = 0;
  const ultimas = new Map<Trabajo, T>();
  /** Lo que acaba de contestar; `atrasada`, si mientras corría la persona decidió algo y otra no tarda. */
  let nueva: { de: Trabajo; valor: T; atrasada: boolean } | null = null;
  let seguidas = 0;

  /** Lo recién decidido ya se ve: con una respuesta de antes se vería otra vez como estaba. */
  function recibir(suya: Trabajo, cambio: boolean): void {
    if (!nueva) return;
    const { de, valor, atrasada } = nueva;
    nueva = null;
    if (atrasada && cambio && de === suya && ultimas.has(de) && seguidas++ < ATRASADAS) return;
    seguidas = 0;
    ultimas.delete(de);
    ultimas.set(de, valor);
    if (ultimas.size > RECORDADAS) ultimas.delete(ultimas.keys().next().value!);
  }

  const fuente = compartida(async (vuelta: Vuelta) => {
    const { trabajo, ejercicio, linuxListo, decididas } = vuelta;
    const suya = comoTrabajo(trabajo, ejercicio);
    const ahora = [
      trabajo,
      ejercicio,
      // Lo que sin él no se supo se sabe en cuanto contesta.
      linuxListo,
      ...(await Promise.all(cuando.map(fuente => fuente(vuelta)))),
    ];
    const cambio =
      ahora.length !== firma.length ||
      ahora.some((uno, i) => !Object.is(uno, firma[i])) ||
      (fallo > 0 && Date.now() - fallo > OTRO_INTENTO);
    recibir(suya, cambio);
    if (cambio && !corriendo) {
      const [antes, empezo] = [decididas(), Date.now()];
      firma = ahora;
      fallo = 0;
      corriendo = correr(trabajo, vuelta)
        .catch(error => {
          fallo = Date.now();
          anotar?.(`panel: ${error instanceof Error ? error.message : error}`);
          return null;
        })
        .then(valor => {
          corriendo = null;
          const atrasada = decididas() !== antes && Date.now() - empezo < PRONTO;
          if (valor !== null) nueva = { de: suya, valor, atrasada };
          alAcabar();
        });
    }
    return ultimas.get(suya) ?? null;
  });
  return Object.assign(fuente, {
    async acabe() {
      const corria = corriendo;
      await corria;
      return corria !== null || nueva !== null;
    },
  });
}
