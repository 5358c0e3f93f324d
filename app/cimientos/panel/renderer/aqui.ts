// El renglón de una parte del panel donde se dice cómo salió un clic. Es de la auditoría donde se picó: lo que dice se
// borra al pasar a otra y, si tarda tanto que ya se ve otra, lo que importe se dice en el chat con el nombre de la suya.
// Si mientras el panel lo pintó otra vez, se dice en el que quedó en su lugar o, si ya no hay, en el chat.
//
//   const decir = decirAqui(mensaje); // al picar
//   const hecho = await varemo.cartaEnWord(en);
//   if ('error' in hecho) decir(hecho.error, { falla: true });
import { traer, zonaQueDesplaza } from '../../piezas/renderer/desplazar.ts';
import { deHoy } from '../../piezas/renderer/filas_vivas.ts';
import { type ComoSeDice, decirEn } from '../../piezas/renderer/un_momento.ts';
import { vecinos } from '../../piezas/renderer/vecinos.ts';
import { laQueSeVe } from './en_esta.ts';
import { alDejarDeVer } from './visor.ts';

/** Lo que el renglón de un botón al pie de lo que se ve queda debajo de la orilla. Uno más lejos no mueve a nadie. */
const JUNTO = 120;

/** Si la persona sigue donde picó, lo que apenas quedó abajo de la orilla se trae a la vista. */
function alPie(renglon: HTMLElement): (hoy: HTMLElement) => void {
  const zona = zonaQueDesplaza(renglon);
  const iba = zona?.scrollTop;
  return hoy => {
    if (!zona || zona.scrollTop !== iba) return;
    const abajo = hoy.getBoundingClientRect().bottom - zona.getBoundingClientRect().bottom;
    if (abajo > 0 && abajo < JUNTO) traer(hoy);
  };
}

/** Los que dicen algo de la que se ve. */
const dicen = new Set<HTMLElement>();

export function decirAqui(renglon: HTMLElement): (frase: string, como?: ComoSeDice) => void {
  const de = laQueSeVe();
  const siYaSeFue = vecinos.paraDecirDespues?.();
  const queSeVea = alPie(renglon);
  return (frase, como = {}) => {
    const hoy = laQueSeVe() === de ? deHoy(renglon) : null;
    if (hoy) {
      dicen.add(hoy);
      decirEn(hoy, frase, como);
      if (frase) queSeVea(hoy);
    } else if (como.falla) siYaSeFue?.(frase);
  };
}

export const iniciarAqui = (): void =>
  alDejarDeVer(() => {
    for (const renglon of dicen) decirEn(renglon, '');
    dicen.clear();
  });
