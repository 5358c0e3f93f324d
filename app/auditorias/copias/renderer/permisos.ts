// Una carpeta que la Mac no deja leer: cómo darle permiso, o escogerla otra vez, que también se lo da.

import type { Rol } from '../../../cimientos/nucleo/comun/alta.ts';
import { laQueSeVe } from '../../../cimientos/panel/renderer/en_esta.ts';
import type { Pintor } from '../../../cimientos/panel/renderer/visor.ts';
import { iconoEn, ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { ponerFilas } from '../../../cimientos/piezas/renderer/filas_vivas.ts';
import { $, boton, con, nodo, talCual } from '../../../cimientos/piezas/renderer/nodo.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { amigable } from '../../lista/comun/lugares.ts';
import type { SinPermiso } from '../comun/registros.ts';
import { ajusteDeLaMac } from './ajuste_mac.ts';

/**
 * Read only when the card gets a role; with `rol` null the sentence starts with a plain «La
 * carpeta». Being a full Record, it won't compile if a role is added without its name here.
 */
const QUE_CARPETA: Record<Rol, string> = {
  cliente: 'La carpeta del cliente',
  equipo: 'La de tu equipo',
  legajo: 'El legajo del año pasado',
};

/**
 * The card hands over its own `decir`, so whoever handles the new choice answers inside that same
 * card. The result is `unknown` so that async handlers fit too.
 */
export type AlReelegir = (decir: (frase: string) => void) => unknown;

/** `suelta`: es una tarjeta del panel, no parte de otra caja. */
export function tarjetaPermiso(
  rol: Rol | null,
  ruta: string,
  alReelegir: AlReelegir,
  { suelta = false } = {},
): HTMLElement {
  // `lugar` may be empty: then the «, en …» part drops out and the name closes the sentence. The
  // full stop depends on whichever comes last: «Grupo S.A. de C.V.» with no place gets only a
  // space, «Clientes» gets «. ».
  const { nombre, lugar } = amigable(ruta);
  const ajuste = ajusteDeLaMac(ruta);
  const mensaje = nodo('p', 'nota');
  // One line shared by both buttons, empty until one of them has something to say; as a `status`
  // region, screen readers announce the new text without moving the focus.
  mensaje.role = 'status';
  const decir = (frase: string) => ponerTexto(mensaje, frase);
  const titulo = nodo('h3', '', 'Tu Mac no deja que Varemo lea esta carpeta');
  async function abrirAjustes() {
    const hecho = await varemo.abrirAjustesPermiso();
    decir(
      'error' in hecho ? hecho.error : 'Ahí, prende Varemo. Al regresar, Varemo lo revisa solo.',
    );
  }
  return con(
    nodo('section', suelta ? 'permiso aviso glass' : 'permiso'),
    suelta ? iconoEn(titulo, 'sellado') : titulo,
    con(
      nodo('p', 'nota'),
      `${rol ? QUE_CARPETA[rol] : 'La carpeta'}: `,
      con(nodo('strong'), talCual(nombre)),
      lugar && con(nodo('span'), ', en ', talCual(lugar)),
      // «S.A. de C.V.» ya trae su punto.
      (lugar || nombre).endsWith('.') ? ' ' : '. ',
      'Mientras no la pueda leer, Varemo no la copia ni trabaja con ella.',
    ),
    con(
      nodo('ol', 'nota'),
      nodo(
        'li',
        '',
        'Abre Configuración del Sistema › Privacidad y seguridad › Archivos y carpetas.',
      ),
      nodo(
        'li',
        '',
        ajuste
          ? `Busca Varemo y prende “${ajuste}”.`
          : 'Busca Varemo y prende el lugar donde está la carpeta.',
      ),
      nodo(
        'li',
        '',
        'Regresa a Varemo: lo revisa solo y sigue. Si la Mac te pide cerrar Varemo y volver a abrirlo, dile que sí.',
      ),
    ),
    nodo(
      'p',
      'nota chica',
      'O vuelve a elegirla en la ventana de la Mac: así también le das permiso, y le queda a Varemo para las siguientes veces.',
    ),
    mensaje,
    con(
      nodo('div', 'bloque-botones'),
      boton('boton-acento', 'Abrir Configuración', abrirAjustes),
      boton('boton-vidrio', 'Volver a elegir la carpeta', () => alReelegir(decir)),
    ),
  );
}

/**
 * The audit is looked up at the click, not when the card was painted. Cancelling leaves the
 * previous message as it was. With `cambio` and `puede` both true it reads «Listo: quedó la
 * carpeta nueva y Varemo ya la puede leer.»; if it still can't be read, the change goes
 * unmentioned.
 */
async function reelegir(rol: Rol, decir: (frase: string) => void): Promise<void> {
  const hecho = await varemo.reelegirCarpeta(rol, laQueSeVe());
  if ('cancelado' in hecho) return;
  if ('error' in hecho) return decir(hecho.error);
  const nueva = hecho.cambio ? 'quedó la carpeta nueva y ' : '';
  decir(
    hecho.puede
      ? `Listo: ${nueva}Varemo ya la puede leer.`
      : 'Todavía no: prende Varemo en Archivos y carpetas, o elígela otra vez.',
  );
}

function pintar(lista: readonly SinPermiso[]): void {
  const caja = $('#avisos-permisos')!;
  ponerOculto(caja, lista.length === 0);
  // Rows are keyed by role, so the list must not bring the same role twice.
  ponerFilas(caja, lista, {
    clave: ({ rol }) => rol,
    fila: ({ rol, ruta }) =>
      tarjetaPermiso(rol, ruta, decir => reelegir(rol, decir), { suelta: true }),
  });
}

/**
 * Without `permisos` the list counts as empty, which hides the box.
 */
export const pintores: readonly Pintor[] = [
  { de: ['permisos'], pintar: ({ permisos }) => pintar(permisos ?? []) },
];
