// Lo que un tema de la página les pide a otros sin conocerlos. Se lo da todo junto quien sí los conoce
// (`casa/renderer/vecinos.ts`): si algo se olvida no compila, y lo que todavía no existe se escribe en null.

type Todos<T> = { readonly [K in keyof T]: T[K] | null };

export function vecindad<T extends object>() {
  const vecinos: Partial<Todos<T>> = {};
  return {
    /** Una pieza suelta, sin la página entera, no tiene ninguno. */
    vecinos: vecinos as Readonly<Partial<Todos<T>>>,
    poner: (todos: Todos<T>): void => void Object.assign(vecinos, todos),
  };
}
