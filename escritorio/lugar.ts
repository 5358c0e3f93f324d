// El lugar de la ventana en la pantalla.
import type { Datos } from './navegador/protocolo.ts';
import type { Marco } from './navegador/vivo.ts';
import type { Ventana } from './tipos.ts';

type EnPantalla = Pick<Ventana, 'minimizada' | 'lugar' | 'ponerTamano' | 'restaurar'> & {
  minimizar(): Promise<void>;
};

/** `marco` dice cuál es ahora la ventana del navegador. */
export function enPantalla(marco: () => Marco): EnPantalla {
  const leer = () => {
    const { protocolo, objetivo } = marco();
    return protocolo.pedir('Browser.getWindowForTarget', { targetId: objetivo });
  };
  const poner = async (bounds: Datos) => {
    const { windowId } = await leer();
    await marco().protocolo.pedir('Browser.setWindowBounds', { windowId, bounds });
  };
  const minimizada = async () => (await leer()).bounds.windowState === 'minimized';

  return {
    minimizada,
    minimizar: () => poner({ windowState: 'minimized' }),
    async restaurar() {
      if (await minimizada()) await poner({ windowState: 'normal' });
    },
    ponerTamano: ({ ancho, alto, x, y }) => poner({ width: ancho, height: alto, left: x, top: y }),
    async lugar() {
      const { left: x = 0, top: y = 0, width, height, windowState } = (await leer()).bounds;
      return { x, y, ancho: width, alto: height, maximizada: windowState === 'maximized' };
    },
  };
}
