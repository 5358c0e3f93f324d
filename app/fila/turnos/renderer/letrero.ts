// El letrero de arriba del panel, que nunca se pliega: lo que la fila de papeles y la rutina del día
// avisan o preguntan.
//
//   ponerLetrero({ clave: 'energia', titulo: '¿Sigo con pila?', texto: '…', botones: [['Seguir', seguir]] });
//
// Lo que no se ha leído o contestado no se pierde: si otra cosa toma su lugar, vuelve cuando ésa se cierra.
import { alPintarVisor, visor } from '../../../cimientos/panel/renderer/visor.ts';
import { ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { svg } from '../../../cimientos/piezas/renderer/iconos/iconos.ts';
import { $, adorno, boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';

export interface Letrero {
  /** De qué es la pregunta; sin clave es sólo un aviso. */
  clave?: string;
  /** Sólo es de esa auditoría: en otra no se lee. */
  en?: Trabajo | undefined;
  titulo?: string;
  /** Cada renglón es un párrafo. */
  texto: string;
  icono?: string;
  /** El principal va primero. Sin ninguno, «Entendido». */
  botones?: readonly (readonly [texto: string, alPicar: () => unknown])[];
}

/** El último de los que tocan es el que se ve. */
let letreros: readonly Letrero[] = [];
let seVe: Letrero | undefined;

function pintar(): void {
  const caja = $('#aviso-rutina')!;
  const actual = letreros.filter(({ en }) => !en || en === visor?.trabajo).at(-1);
  if (actual === seVe) return;
  seVe = actual;
  ponerOculto(caja, !actual);
  if (!actual) return;
  const { titulo, texto, icono = 'reloj', botones = [['Entendido', () => {}]] } = actual;
  const simbolo = adorno('aviso-simbolo');
  simbolo.innerHTML = svg(icono);
  const deBotones = botones.map(([dice, alPicar], i) =>
    boton(i === 0 && actual.clave ? 'boton-acento' : 'boton-vidrio', dice, () => {
      letreros = letreros.filter(uno => uno !== actual);
      pintar();
      alPicar();
    }),
  );
  caja.classList.add('aviso-suelto');
  caja.replaceChildren(
    simbolo,
    titulo ? con(nodo('p'), nodo('strong', '', titulo)) : '',
    ...texto.split('\n').map(parrafo => nodo('p', '', parrafo)),
    con(nodo('div', 'aviso-botones'), ...deBotones),
  );
}

/** Los que quedan sin los de esas claves; el de otra auditoría espera a que se vea. */
const sinLosDe = (claves: readonly (string | undefined)[], en?: Trabajo) =>
  letreros.filter(uno => !claves.includes(uno.clave) || (uno.en && en && uno.en !== en));

export function ponerLetrero(nuevo: Letrero): void {
  letreros = [...sinLosDe([nuevo.clave], nuevo.en), nuevo];
  pintar();
}

/** La pregunta, si sigue sin contestar, dice otra cosa en su mismo lugar. */
export function cambiarLetrero(clave: string, texto: string): void {
  letreros = letreros.map(uno =>
    uno.clave === clave && uno.texto !== texto ? { ...uno, texto } : uno,
  );
  pintar();
}

/** La pregunta ya no viene al caso o, sin clave, el aviso; con `en`, el de esa auditoría. */
export function quitarLetrero(clave?: string, en?: Trabajo): void {
  letreros = sinLosDe([clave], en);
  pintar();
}

alPintarVisor(pintar);
