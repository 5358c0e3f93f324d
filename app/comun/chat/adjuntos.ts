// Los archivos que van con el siguiente mensaje.

export const MAXIMO_DE_ARCHIVOS = 10;

/** El nombre de un archivo, sin su carpeta. */
export const nombreDe = (ruta: string): string => ruta.split(/[/\\]/).pop()!;

/** Las rutas con las nuevas: sin vacías ni repetidas, y sólo las que caben. */
export const conNuevas = (
  rutas: readonly string[],
  nuevas: readonly (string | null | undefined)[],
): string[] =>
  [...new Set([...rutas, ...nuevas.filter(ruta => !!ruta)] as string[])].slice(
    0,
    MAXIMO_DE_ARCHIVOS,
  );
