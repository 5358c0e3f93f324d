// El cursor y el teclado de una persona, en puntos de la página: del zoom se encarga la ventana.
import { apuntar } from '../escritorio/pagina/apuntar.ts';
import type { Ventana } from '../escritorio/tipos.ts';
import type { Cursor } from './cursor.ts';
import { crearDice, decir } from './decir.ts';
import { hasta, type Js } from './pagina.ts';

export type Punto = readonly [x: number, y: number];

interface Piezas {
  js: Js;
  ventana: Pick<Ventana, 'mover' | 'clic' | 'tecla'>;
  mac: boolean;
  /** El de la compu, si se pidió. */
  cursor?: Pick<Cursor, 'moverCursorReal' | 'dondeCursor'> | null;
}

/** Corre en la página: dónde picar lo que cumple ese selector, o por qué no se puede. */
function apuntarEn(cual: string, cuidarlo: typeof apuntar): Punto | string {
  const elemento = document.querySelector(cual);
  if (!elemento?.checkVisibility()) return 'no se ve';
  for (const block of ['nearest', 'center'] as const) {
    elemento.scrollIntoView({ block, behavior: 'instant' });
    const { left, top, width, height } = elemento.getBoundingClientRect();
    const lugar = [Math.round(left + width / 2), Math.round(top + height / 2)] as const;
    if (!elemento.contains(document.elementFromPoint(...lugar))) continue;
    // Hay lo que se quita de ahí en cuanto siente el ratón.
    cuidarlo(elemento, cual, 'pointerdown');
    return lugar;
  }
  return 'algo lo tapa';
}

export type Raton = ReturnType<typeof crearRaton>;

export function crearRaton({ js, ventana, mac, cursor }: Piezas) {
  const mover = ([x, y]: Punto): Promise<void> =>
    cursor ? cursor.moverCursorReal(x, y) : ventana.mover(x, y);

  /** Cuando la página no se enteró de que lo tenía encima, y es el de la compu. */
  const decirCursor = async () => {
    if (cursor) decir(`[cursor] ${await cursor.dondeCursor()}`);
  };

  /** El centro de un elemento, dado como una expresión de la página; si se parte en dos renglones, el del primero. */
  const centro = (elemento: string): Promise<Punto> =>
    js<Punto>(`(() => {
      const { left, top, width, height } = (${elemento}).getClientRects()[0];
      return [Math.round(left + width / 2), Math.round(top + height / 2)];
    })()`);

  /** Pica un elemento como una persona: primero llega el cursor. */
  async function picar(elemento: string): Promise<void> {
    const punto = await centro(elemento);
    await mover(punto);
    await ventana.clic(...punto);
  }

  /**
   * Pica lo que cumple un selector, donde lo picaría una persona: lo lleva a la vista y, si algo lo tapa o no
   * está, lo dice y no pica nada. Si la página se acomodó justo antes del clic, lo pica otra vez.
   */
  async function clicEn(selector: string, veces = 3): Promise<void> {
    await js('fotografo.esperarPintado()');
    const punto = await js<Punto | string>(
      `(${apuntarEn})(${JSON.stringify(selector)}, ${apuntar})`,
    );
    if (typeof punto === 'string')
      crearDice('picar')(false, `no se puede picar ${selector}: ${punto}`);
    else {
      await ventana.clic(...punto);
      if ((await js('globalThis.acerto?.() === false')) && veces > 1)
        return clicEn(selector, veces - 1);
      // Lo que el cursor enciende al pasar no sale en las fotos.
      await mover([0, 0]);
    }
  }

  /** Una tecla con la de los atajos: Cmd en la Mac, Ctrl en las demás. */
  async function tecla(key: string): Promise<void> {
    await ventana.tecla(key, mac ? { meta: true } : { ctrl: true });
  }

  /** Espera a que se abra una hoja, a lo más diez segundos; la revisión que sigue dice si se abrió. */
  async function esperaHoja(id: string): Promise<void> {
    await hasta(js, `!document.getElementById(${JSON.stringify(id)}).hidden`, 10_000);
  }

  return { centro, clicEn, decirCursor, mover, picar, tecla, esperaHoja };
}
