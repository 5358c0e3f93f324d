// Los archivos que van con el siguiente mensaje.

export const MAXIMO_DE_ARCHIVOS = 10;

/** El nombre de un archivo, sin su carpeta. */
export const nombreDe = (ruta: string): string => ruta.split(/[/\\]/).pop()!;

export interface ConNuevas {
  /** Sin repetidas, y sólo las que caben. */
  rutas: string[];
  /** Las que no cupieron. */
  fuera: string[];
  /** Lo que la persona tiene que saber de las que no entraron. */
  aviso: string | null;
}

const deUno = (cuantos: number, uno: string, varios: string) => (cuantos === 1 ? uno : varios);

/** Las rutas con las nuevas; una sin ruta es de un archivo que no está en la compu. */
export function conNuevas(
  rutas: readonly string[],
  nuevas: readonly (string | null | undefined)[],
): ConNuevas {
  const todas = [...new Set([...rutas, ...nuevas.filter(ruta => !!ruta)] as string[])];
  const sobran = todas.length - MAXIMO_DE_ARCHIVOS;
  const sinRuta = nuevas.filter(ruta => !ruta).length;
  const avisos = [
    sobran > 0 &&
      `Van ${MAXIMO_DE_ARCHIVOS} archivos por mensaje: ${deUno(sobran, 'quedó', 'quedaron')} fuera ${sobran}. ${deUno(sobran, 'Mándalo', 'Mándalos')} en otro.`,
    sinRuta > 0 &&
      `${sinRuta} no se ${deUno(sinRuta, 'pudo', 'pudieron')} agregar: ${deUno(sinRuta, 'guárdalo', 'guárdalos')} en tu compu y ${deUno(sinRuta, 'súbelo', 'súbelos')} desde ahí.`,
  ];
  return {
    rutas: todas.slice(0, MAXIMO_DE_ARCHIVOS),
    fuera: todas.slice(MAXIMO_DE_ARCHIVOS),
    aviso: avisos.filter(Boolean).join(' ') || null,
  };
}

/**
 * Lo pegado es un texto y no unos archivos. Unas celdas de una hoja de cálculo traen también su
 * retrato; unos archivos copiados traen también sus nombres.
 */
export const pegaTexto = (texto: string, archivos: readonly string[]): boolean =>
  texto.trim() !== '' && !archivos.some(nombre => texto.includes(nombre));
