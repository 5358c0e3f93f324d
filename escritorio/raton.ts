// Manda clics y teclas de verdad a la ventana, como si los hiciera una persona.
import type { Datos } from './navegador/protocolo.ts';
import type { Ventana } from './tipos.ts';

type Pedir = (metodo: string, datos: Datos) => Promise<unknown>;

/** Las teclas con nombre que no escriben letra: su número y, si lo tiene, lo que escriben. */
const CON_NOMBRE: Record<string, [number, string?]> = {
  Enter: [13, '\r'],
  Tab: [9],
  Escape: [27],
  Backspace: [8],
  Delete: [46],
  Home: [36],
  End: [35],
  ArrowLeft: [37],
  ArrowUp: [38],
  ArrowRight: [39],
  ArrowDown: [40],
  PageUp: [33],
  PageDown: [34],
  ' ': [32, ' '],
};

export function entrada(
  pedir: Pedir,
): Pick<Ventana, 'clic' | 'mover' | 'rueda' | 'tecla' | 'escribir'> {
  const raton = (type: string, x: number, y: number, mas: Datos = {}) =>
    pedir('Input.dispatchMouseEvent', { type, x, y, ...mas });
  return {
    async mover(x, y) {
      await raton('mouseMoved', x, y);
    },
    async rueda(x, y, dy) {
      await raton('mouseWheel', x, y, { deltaX: 0, deltaY: dy });
    },
    async clic(x, y, { boton = 'left', veces = 1, sostiene = 0 } = {}) {
      await raton('mouseMoved', x, y);
      for (let clickCount = 1; clickCount <= veces; clickCount++) {
        await raton('mousePressed', x, y, { button: boton, clickCount });
        if (sostiene > 0) await new Promise(listo => setTimeout(listo, sostiene));
        await raton('mouseReleased', x, y, { button: boton, clickCount });
      }
    },
    async tecla(key, { ctrl, meta, alt, shift } = {}) {
      const modifiers = (alt ? 1 : 0) | (ctrl ? 2 : 0) | (meta ? 4 : 0) | (shift ? 8 : 0);
      const [numero, escrito] = CON_NOMBRE[key] ?? [key.toUpperCase().charCodeAt(0), key];
      const text = ctrl || meta || alt ? undefined : escrito;
      const code = /^[a-z]$/i.test(key)
        ? `Key${key.toUpperCase()}`
        : /^\d$/.test(key)
          ? `Digit${key}`
          : key === ' '
            ? 'Space'
            : key;
      const comun = { key, code, modifiers, windowsVirtualKeyCode: numero };
      await pedir('Input.dispatchKeyEvent', {
        ...comun,
        type: text ? 'keyDown' : 'rawKeyDown',
        ...(text && { text }),
      });
      await pedir('Input.dispatchKeyEvent', { ...comun, type: 'keyUp' });
    },
    async escribir(text) {
      await pedir('Input.insertText', { text });
    },
  };
}
