// Los celulares que ya entraron: los de la persona y, para quien administra la cuenta, los de todos.
import { renglonTitulo } from '../../../cimientos/piezas/renderer/comunes.ts';
import { ponerFilas } from '../../../cimientos/piezas/renderer/filas_vivas.ts';
import { boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { noSePudo, preguntaEn } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { leerAlHaberRed } from '../../../despacho/cuenta/renderer/hoja.ts';
import type { PhoneListView, PhoneRow } from '../comun/lista.ts';
import { SEGURO_LLAVE, seguroQuitar } from '../comun/textos.ts';
import { seSupoDe } from './mio.ts';

interface Con {
  decir: (frase: string, esError?: boolean) => void;
  /** Ya se leyó cuántos entran. */
  alLeer: (cuantos: number) => void;
  /** El código que esté a la vista ya no sirve. */
  alCambiarLlave?: () => void;
}

type Renglon = { clave: string } & (
  | { que: 'titulo' | 'nada' | 'falla'; texto: string }
  | { que: 'celular'; suyo: PhoneRow }
  | { que: 'llave' }
);

function renglones({ mios, otros, todos, error }: PhoneListView): Renglon[] {
  if (error) return [{ clave: 'falla', que: 'falla', texto: error }];
  if (mios.length + otros.length === 0)
    return [{ clave: 'nada', que: 'nada', texto: 'Todavía no tienes un celular emparejado.' }];
  const grupo = (texto: string, filas: PhoneRow[]): Renglon[] =>
    filas.length === 0
      ? []
      : [
          { clave: texto, que: 'titulo', texto },
          ...filas.map(suyo => ({ clave: suyo.id, que: 'celular' as const, suyo })),
        ];
  return [
    ...grupo('Tus celulares', mios),
    ...grupo('Los celulares del despacho', otros),
    ...(todos ? [{ clave: 'llave', que: 'llave' as const }] : []),
  ];
}

const NO_SE_LEYO: PhoneListView = {
  mios: [],
  otros: [],
  todos: false,
  epoca: 1,
  error: 'No se pudieron leer tus celulares.',
};

/** `pintar` contesta lo que leyó. Lo que sigue igual no se mueve: una pregunta abierta se queda abierta. */
export function listaDeCelulares({ decir, alLeer, alCambiarLlave }: Con): {
  caja: HTMLElement;
  pintar: () => Promise<PhoneListView>;
} {
  const caja = nodo('div', 'filas celulares-lista');
  let ultima = 0;
  let administra = false;

  const quitar = (id: string) => async () => {
    const dicho = await varemo.quitarCelular(id).catch(() => null);
    if (!dicho || 'error' in dicho)
      throw noSePudo(dicho?.error || 'No se pudo quitar; intenta otra vez.');
    await pintar();
    decir('Listo: ese celular ya no tiene acceso.');
  };

  async function cambiarLlave() {
    const dicho = await varemo.cambiarLlave().catch(() => null);
    if (!dicho || 'error' in dicho)
      throw noSePudo(dicho?.error || 'No se pudo cambiar la llave; intenta otra vez.');
    alCambiarLlave?.();
    const quienes =
      dicho.quitados > 0
        ? 'Los celulares se emparejan otra vez'
        : 'Los celulares que se emparejen recibirán la nueva';
    decir(
      `Listo: la llave cambió. ${quienes}, y cada compu manda su copia con ella en unos minutos.`,
    );
    void pintar();
  }

  function filaDe({ chip, detalle, id, mio, quitar: puede, titulo, tono }: PhoneRow): HTMLElement {
    const fila = con(
      nodo('div', 'persona-fila'),
      renglonTitulo(nodo('strong', 'tal-cual', titulo), pastillas([{ texto: chip, tono }])),
      nodo('p', 'detalle', detalle),
    );
    if (!puede) return fila;
    const suyo = boton(
      'boton-texto peligro',
      mio ? 'Quitar este celular' : 'Quitarle el acceso',
      () =>
        preguntaEn(fila, seguroQuitar(administra, mio), quitar(id), {
          peligro: true,
          reemplaza: botones,
        }),
    );
    const botones = con(nodo('div', 'bloque-botones'), suyo);
    return con(fila, botones);
  }

  function fila(una: Renglon): HTMLElement {
    if (una.que === 'celular') return filaDe(una.suyo);
    if (una.que === 'titulo') return nodo('h4', '', una.texto);
    if (una.que !== 'llave')
      return nodo('p', una.que === 'falla' ? 'mensaje-campo es-error' : 'nota', una.texto);
    const caja = nodo('div', 'celular-pie');
    const llave = boton('boton-texto peligro celular-llave', 'Cambiar la llave de las copias', () =>
      preguntaEn(caja, SEGURO_LLAVE, cambiarLlave, { peligro: true, reemplaza: botones }),
    );
    const botones = con(nodo('div', 'bloque-botones'), llave);
    return con(caja, botones);
  }

  async function pintar(): Promise<PhoneListView> {
    ultima += 1;
    const esta = ultima;
    const vista = await varemo.celulares().catch(() => NO_SE_LEYO);
    // La que salió antes no pisa a la que salió después.
    if (esta !== ultima) return vista;
    administra = vista.todos;
    // Que no se haya podido leer no le quita a nadie la pregunta que está leyendo.
    const sePregunta = caja.querySelector('.pregunta-quita:not(:has(:disabled))');
    if (!(vista.error && sePregunta))
      ponerFilas(caja, renglones(vista), { clave: ({ clave }) => clave, fila });
    if (vista.error) leerAlHaberRed(caja, pintar);
    else {
      seSupoDe(vista);
      alLeer([...vista.mios, ...vista.otros].filter(({ quitar }) => quitar).length);
    }
    return vista;
  }
  return { caja, pintar };
}
