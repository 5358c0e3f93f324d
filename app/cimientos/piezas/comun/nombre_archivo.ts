const MARCAS = /\s*\((?:AGENTE|copia para ver|copia para revisar)\)/gi;

/** El nombre de un archivo como se le enseña a la persona: sin carpeta, extensión ni marcas. */
export function nombreDeArchivo(ruta: string | null | undefined): string {
  const nombre = (ruta ?? '').split(/[/\\]/).at(-1)!;
  return nombre
    .replace(/\.[\p{L}\d]{1,5}$/u, '')
    .replace(MARCAS, '')
    .trim();
}
