// El cursor y el teclado de una persona, en puntos de la página: el zoom de la ventana va por dentro.
import { setTimeout as espera } from 'node:timers/promises';
import type { Ventana } from '../escritorio/tipos.ts';
import type { Js } from './pagina.ts';

export type Punto = readonly [x: number, y: number];

interface Piezas {
  js: Js;
  ventana: Pick<Ventana, 'mover' | 'clic' | 'tecla'>;
  mac: boolean;
}

export type Raton = ReturnType<typeof crearRaton>;

export function crearRaton({ js, ventana, mac }: Piezas) {
  const enVentana = async ([x, y]: Punto): Promise<[number, number]> => {
    const zoom = await js<number>('devicePixelRatio');
    return [Math.round(x * zoom), Math.round(y * zoom)];
  };

  async function mover(punto: Punto): Promise<void> {
    await ventana.mover(...(await enVentana(punto)));
  }

  /** El centro de un elemento, dado como una expresión de la página. */
  const centro = (elemento: string): Promise<Punto> =>
    js<Punto>(`(() => {
      const { left, top, width, height } = (${elemento}).getBoundingClientRect();
      return [Math.round(left + width / 2), Math.round(top + height / 2)];
    })()`);

  /** Pica un elemento como una persona: primero llega el cursor. */
  async function picar(elemento: string): Promise<void> {
    const punto = await centro(elemento);
    await mover(punto);
    await espera(250);
    await ventana.clic(...(await enVentana(punto)));
    await espera(500);
  }

  /** Una tecla con la de los atajos: Cmd en la Mac, Ctrl en las demás. */
  async function tecla(key: string): Promise<void> {
    await ventana.tecla(key, mac ? { meta: true } : { ctrl: true });
    await espera(700);
  }

  /** Espera a que se abra una hoja, a lo más diez segundos; la revisión que sigue dice si se abrió. */
  async function esperaHoja(id: string): Promise<void> {
    for (let vez = 0; vez < 40; vez++) {
      if (!(await js<boolean>(`document.getElementById(${JSON.stringify(id)}).hidden`))) return;
      await espera(250);
    }
  }

  return { centro, mover, picar, tecla, esperaHoja };
}
