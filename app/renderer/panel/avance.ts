// La tarjeta «Avance»: cuántos papeles hay y cómo van, en un anillo y sus pastillas.
import { contar, leyenda, razonDeLaFila } from '../../comun/panel/estados.ts';
import { ponerOculto, ponerTexto } from '../piezas/comunes.ts';
import { $ } from '../piezas/nodo.ts';
import { pastillas } from '../piezas/senales/pastillas.ts';
import type { Pintor } from './visor.ts';

/** Un arco del anillo, que mide 100: de `desde`, tanto como `cuanto`. */
function arco(id: string, desde: number, cuanto: number): void {
  const { style } = $(`#${id}`)!;
  style.strokeDasharray = `${cuanto} ${100 - cuanto}`;
  style.strokeDashoffset = String(-desde);
  // Uno de largo cero dejaría un punto.
  style.opacity = cuanto > 0 ? '1' : '0';
}

export const pintores: readonly Pintor[] = [
  {
    de: ['avance', 'corridas'],
    pintar({ avance, corridas }) {
      const papeles = avance?.papeles ?? [];
      ponerOculto($('#visor-tarjetas')!, papeles.length === 0);
      if (papeles.length === 0) return;

      const cuenta = contar(papeles);
      const parte = (n: number) => (100 * n) / papeles.length;
      const listos = parte(cuenta.listos);
      const curso = parte(cuenta.curso + cuenta.porCalificar);
      arco('arco-listos', 0, listos);
      arco('arco-curso', listos, curso);
      arco('arco-espera', listos + curso, parte(cuenta.enFila + cuenta.esperan));
      ponerTexto($('#avance-listos')!, cuenta.listos);
      ponerTexto($('#avance-etiqueta')!, cuenta.listos === 1 ? 'terminado' : 'terminados');
      ponerTexto(
        $('#avance-total')!,
        papeles.length === 1 ? '1 papel' : `${papeles.length} papeles`,
      );
      const razon = razonDeLaFila(papeles, corridas ?? []);
      $('#avance-leyenda')!.replaceChildren(pastillas(leyenda(cuenta, razon)));
    },
  },
];
