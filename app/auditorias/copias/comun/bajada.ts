// Una carpeta que está en Descargas la bajó alguien una vez: no le llega lo que el cliente suba después.

const comoSeCompara = (ruta: string) =>
  ruta.replaceAll('\\', '/').replace(/\/+$/, '').toLowerCase();

export function esCopiaBajada(carpeta: string | null | undefined, descargas: string): boolean {
  if (!carpeta) return false;
  return `${comoSeCompara(carpeta)}/`.startsWith(`${comoSeCompara(descargas)}/`);
}
