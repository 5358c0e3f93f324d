// El renglón de una parte del panel donde se dice cómo salió un clic. Es de la auditoría donde se picó: lo que dice se
// borra al pasar a otra y, si tarda tanto que ya se ve otra, lo que importe se dice en el chat con el nombre de la suya.
// Si mientras el panel lo pintó otra vez, se dice en el que quedó en su lugar o, si ya no hay, en el chat.
//
//   const decir = decirAqui(mensaje); // al picar
//   const hecho = await varemo.cartaEnWord(en);
//   if ('error' in hecho) decir(hecho.error, { falla: true });
import { deHoy } from '../../piezas/renderer/filas_vivas.ts';
import { type ComoSeDice, decirEn } from '../../piezas/renderer/un_momento.ts';
import { vecinos } from '../../piezas/renderer/vecinos.ts';
import { laQueSeVe } from './en_esta.ts';
import { alDejarDeVer } from './visor.ts';

/** Los que dicen algo de la que se ve. */
const dicen = new Set<HTMLElement>();

export function decirAqui(renglon: HTMLElement): (frase: string, como?: ComoSeDice) => void {
  const de = laQueSeVe();
  const siYaSeFue = vecinos.paraDecirDespues?.();
  return (frase, como = {}) => {
    const hoy = laQueSeVe() === de ? deHoy(renglon) : null;
    if (hoy) {
      dicen.add(hoy);
      decirEn(hoy, frase, como);
    } else if (como.falla) siYaSeFue?.(frase);
  };
}

export const iniciarAqui = (): void =>
  alDejarDeVer(() => {
    for (const renglon of dicen) decirEn(renglon, '');
    dicen.clear();
  });
