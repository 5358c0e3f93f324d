/** Una pastilla de color: lo que dice y la palabra de su tono (vacía, gris). */
export interface Pill {
  texto: string | number;
  tono?: string;
}
