/** El guardado de la página, o cualquier otro con estas tres operaciones. */
export interface Almacen {
  getItem(nombre: string): string | null;
  setItem(nombre: string, valor: string): void;
  removeItem(nombre: string): void;
}
