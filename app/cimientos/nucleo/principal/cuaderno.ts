// Un registro chico que sólo escribe esta aplicación: se lee del disco una vez y se cambia de uno en
// uno, así que dos cambios no se pisan y nadie detiene al proceso principal para guardar.
import { apartarDanado, escribirEntero, leerTexto, type Opciones } from './archivos.ts';

export interface Cuaderno<T> {
  /** Lo que dice; falla si el archivo está pero no se deja leer. */
  leer(): Promise<T>;
  /** Lo cambia y espera a que quede en el disco; si no se pudo, falla y sigue diciendo lo de antes. */
  cambiar(cambio: (antes: T) => T): Promise<T>;
}

/** `formaDe` recibe lo leído: un registro vacío si no hay archivo, y null si está dañado. */
export function crearCuaderno<T>(
  archivo: string,
  formaDe: (leido: unknown) => T,
  opciones: Opciones = {},
): Cuaderno<T> {
  let leido: Promise<{ valor: T; danado: boolean }> | null = null;
  let turno: Promise<unknown> = Promise.resolve();

  async function abrir() {
    const texto = await leerTexto(archivo).catch((error: NodeJS.ErrnoException) => {
      if (error.code === 'ENOENT') return '{}';
      leido = null;
      throw error;
    });
    try {
      return { valor: formaDe(JSON.parse(texto)), danado: false };
    } catch {
      return { valor: formaDe(null), danado: true };
    }
  }
  const estado = () => {
    leido ??= abrir();
    return leido;
  };

  return {
    leer: async () => (await estado()).valor,
    cambiar(cambio) {
      const este = turno.then(async () => {
        const { valor: antes, danado } = await estado();
        const valor = cambio(antes);
        if (valor === antes) return antes;
        if (danado) apartarDanado(archivo);
        await escribirEntero(archivo, JSON.stringify(valor, null, 1), opciones);
        leido = Promise.resolve({ valor, danado: false });
        return valor;
      });
      turno = este.catch(() => {});
      return este;
    },
  };
}
