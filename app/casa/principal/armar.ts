// Arma los temas: cada uno cuando otro lo usa por primera vez, así que nadie cuida el orden. Si a uno le
// falta un vecino, o da algo que la casa no conoce, no compila.
import type { Da } from '../../cimientos/nucleo/principal/tema.ts';

type Tema = (casa: never) => { da: Da };
type Lista = Readonly<Record<string, Tema>>;

export type Armados<T extends Lista> = { readonly [K in keyof T]: ReturnType<T[K]> };

type Dado<T extends Tema> = ReturnType<T>['da'];

/** Lo que ese tema necesita y la casa no tiene, o no así. */
type LeFalta<Necesita, Casa> = {
  [N in keyof Necesita]-?: Casa extends { readonly [_ in N]: Necesita[N] } ? never : N;
}[keyof Necesita];
/** La misma lista, si cada uno cabe; en lugar del que no, lo que tiene mal. */
type QueCaben<T extends Lista, Casa> = {
  readonly [K in keyof T]: [LeFalta<Parameters<T[K]>[0], Casa>] extends [never]
    ? [Exclude<keyof Dado<T[K]>, keyof Da>] extends [never]
      ? unknown
      : { 'da algo que la casa no conoce': Exclude<keyof Dado<T[K]>, keyof Da> }
    : { 'le falta un vecino': LeFalta<Parameters<T[K]>[0], Casa> };
};

type Todos<U> = (U extends unknown ? (uno: U) => void : never) extends (todos: infer I) => void
  ? I
  : never;
/** Lo que los temas dan de una clase, ya junto. */
export type Junto<T extends Lista, Clase extends keyof Da> = Todos<
  { [K in keyof T]: Dado<T[K]> extends Record<Clase, infer D> ? D : never }[keyof T]
>;

/** `raiz` es lo que todos tienen desde el principio. */
export function armar<T extends Lista, Raiz extends object>(
  temas: T & QueCaben<T, Raiz & Armados<T>>,
  raiz: Raiz,
): Raiz & Armados<T> {
  const casa = Object.create(null, Object.getOwnPropertyDescriptors(raiz));
  const armandose: string[] = [];
  for (const [nombre, tema] of Object.entries<Tema>(temas)) {
    let armado: unknown;
    const get = () => {
      if (armado) return armado;
      if (armandose.includes(nombre))
        throw new Error(
          `Estos temas se necesitan en círculo: ${[...armandose, nombre].join(' → ')}`,
        );
      armandose.push(nombre);
      try {
        armado = tema(casa as never);
      } finally {
        armandose.pop();
      }
      return armado;
    };
    Object.defineProperty(casa, nombre, { get, enumerable: true });
  }
  return casa;
}

/** Lo que cada tema da de esa clase, en el orden de la lista. */
export const deCadaTema = <Clase extends keyof Da>(
  casa: object,
  temas: Lista,
  clase: Clase,
): NonNullable<Da[Clase]>[] =>
  Object.keys(temas).flatMap(nombre => {
    const suyo = (casa as Record<string, { da: Da }>)[nombre]!.da[clase];
    return suyo === undefined ? [] : [suyo as NonNullable<Da[Clase]>];
  });

/** Lo mismo, en un solo objeto: respuestas, ejemplos o claves. Dos temas no contestan lo mismo. */
export function junto<T extends Lista, Clase extends 'respuestas' | 'ejemplo' | 'claves'>(
  casa: object,
  temas: T,
  clase: Clase,
): Junto<T, Clase> {
  const todo: Record<string, unknown> = {};
  for (const suyo of deCadaTema(casa, temas, clase))
    for (const [nombre, valor] of Object.entries(suyo)) {
      if (nombre in todo) throw new Error(`Dos temas dan «${nombre}» en sus ${clase}`);
      todo[nombre] = valor;
    }
  return todo as Junto<T, Clase>;
}
