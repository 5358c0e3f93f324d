// La tarjeta «Avance»: cuántos papeles hay y cómo van, en un anillo y sus pastillas.

import { ponerOculto, ponerTexto } from '../../piezas/renderer/comunes.ts';
import { ponerFilas } from '../../piezas/renderer/filas_vivas.ts';
import { $, adorno, con, nodo } from '../../piezas/renderer/nodo.ts';
import { contar, leyenda, type Pastilla, razonDeLaFila } from '../comun/estados.ts';
import { comoSeCuentan } from './en_equipo.ts';
import type { Pintor } from './visor.ts';

/** Un arco del anillo, que mide 100: de `desde`, tanto como `cuanto`. */
function arco(id: string, desde: number, cuanto: number): void {
  const { style } = $(`#${id}`)!;
  style.strokeDasharray = `${cuanto} ${100 - cuanto}`;
  style.strokeDashoffset = String(-desde);
  // Uno de largo cero dejaría un punto.
  style.opacity = cuanto > 0 ? '1' : '0';
}

/** Lo más largo que cabe en un renglón de su columna. */
const CABE = ' por calificar'.length;

/** El número en su columna, para leerlos de arriba abajo. */
function deLaLeyenda({ tono, texto }: Pastilla): HTMLElement {
  const [, cuantos = '', que = ''] = /^(\d+)(.*)$/.exec(texto) ?? [];
  return con(
    nodo('li', `leyenda-fila ${tono}${que.length > CABE ? ' completa' : ''}`),
    adorno('punto'),
    nodo('strong', '', cuantos),
    nodo('span', '', que),
  );
}

export const pintores: readonly Pintor[] = [
  {
    de: ['avance', 'corridas', 'equipo', 'fechas'],
    pintar({ avance, corridas }) {
      const papeles = avance?.papeles ?? [];
      ponerOculto($('#visor-tarjetas')!, papeles.length === 0);
      if (papeles.length === 0) return;

      const contados = comoSeCuentan(papeles);
      const cuenta = contar(contados);
      const parte = (n: number) => (100 * n) / papeles.length;
      const listos = parte(cuenta.listos);
      const curso = parte(cuenta.curso + cuenta.porCalificar);
      arco('arco-listos', 0, listos);
      arco('arco-curso', listos, curso);
      arco(
        'arco-espera',
        listos + curso,
        parte(cuenta.porCorregir + cuenta.enFila + cuenta.esperan),
      );
      ponerTexto($('#avance-listos')!, cuenta.listos);
      ponerTexto($('#avance-etiqueta')!, cuenta.listos === 1 ? 'terminado' : 'terminados');
      ponerTexto(
        $('#avance-total')!,
        papeles.length === 1 ? '1 papel' : `${papeles.length} papeles`,
      );
      // Por qué espera el que está en la fila de otra compu, aquí no se sabe.
      const razon = razonDeLaFila(contados, corridas ?? []);
      ponerFilas($('#avance-leyenda')!, leyenda(cuenta, razon), {
        clave: ({ tono, texto }) => tono + texto.replace(/^\d+/, ''),
        fila: deLaLeyenda,
      });
    },
  },
];
