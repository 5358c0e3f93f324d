// De cuál auditoría se habla y de cuál de sus años: van juntos en una sola seña. Una auditoría con dos años
// abiertos son dos para la página, y lo que la persona empezó en uno nunca acaba en el otro.

declare const deUnaAuditoria: unique symbol;

/**
 * La auditoría que la persona tuvo a la vista, en su año. Sólo la da el proceso principal, con lo que la página
 * pinta: un texto cualquiera no compila en su lugar.
 */
export type Trabajo = string & { readonly [deUnaAuditoria]: true };

/** Ninguna carpeta se escribe así: una ruta nunca lleva dos diagonales juntas a la mitad. */
const SENA = /^(.+)\/\/(\d{4})$/s;

/** La seña de la auditoría de esa carpeta en ese año; sin él, la de la que sólo lleva uno. */
export const comoTrabajo = (carpeta: string, ejercicio: string | null = null): Trabajo =>
  (ejercicio === null ? carpeta : `${carpeta}//${ejercicio}`) as Trabajo;

export function partesDe(trabajo: string): { carpeta: string; ejercicio: string | null } {
  const [, carpeta, ejercicio = null] = SENA.exec(trabajo) ?? [];
  return carpeta === undefined ? { carpeta: trabajo, ejercicio: null } : { carpeta, ejercicio };
}

export const carpetaDe = (trabajo: Trabajo): string => partesDe(trabajo).carpeta;

/** La misma, si su carpeta de antes ya es otra. */
export function mudada(trabajo: string, deAntes: string, hoy: string): string {
  const { carpeta, ejercicio } = partesDe(trabajo);
  return carpeta === deAntes ? comoTrabajo(hoy, ejercicio) : trabajo;
}

/** Lo que se recuerda de cada auditoría, con la que cambió de carpeta en la de hoy. */
export const conLaMudada = <T>(
  deCadaUna: Readonly<Record<string, T>>,
  deAntes: string,
  hoy: string,
): Record<string, T> =>
  Object.fromEntries(
    Object.entries(deCadaUna).map(([suya, dicho]) => [mudada(suya, deAntes, hoy), dicho]),
  );

/** Como se llama su carpeta: así se nombra la que todavía no dice de qué empresa es. */
export const nombreDeSuCarpeta = (trabajo: Trabajo): string =>
  carpetaDe(trabajo).split(/[\\/]/).at(-1)!;
