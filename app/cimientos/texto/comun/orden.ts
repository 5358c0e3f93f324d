// Comparar textos como lo hace una persona: sin fijarse en acentos ni en mayúsculas.

const ACENTOS = /[\u0300-\u036f]/g;

/** Con lo que se compara un nombre escrito de varias maneras. */
export const sinAcentos = (texto: string | null | undefined): string =>
  (texto ?? '').normalize('NFKD').replace(ACENTOS, '').toLowerCase();

/** Lo mismo, sin blancos de más: con lo que se busca. */
export const plano = (texto: string | null | undefined): string =>
  sinAcentos(texto).replace(/\s+/g, ' ').trim();

let orden: Intl.Collator | undefined;

/** Para `sort`: en orden alfabético, con P2 antes que P10. */
export function alfabetico(a: string, b: string): number {
  // Armarlo tarda: se hace hasta que hay algo que ordenar.
  orden ??= new Intl.Collator('es', { sensitivity: 'base', numeric: true });
  return orden.compare(a, b);
}
