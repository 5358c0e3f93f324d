// Tamaños y cuentas de archivos, en palabras.

const enMexico = new Intl.NumberFormat('es-MX', { maximumFractionDigits: 1 });
const [GB, MB] = [1e9, 1e6];

export const conComas = (n: number): string => enMexico.format(n);

export function peso(bytes: number): string {
  if (bytes >= GB) return `${conComas(bytes / GB)} GB`;
  return `${conComas(bytes > 0 ? Math.max(1, Math.round(bytes / MB)) : 0)} MB`;
}

export const archivos = (n: number): string => (n === 1 ? '1 archivo' : `${conComas(n)} archivos`);
