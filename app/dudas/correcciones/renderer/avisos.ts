// «Los avisos del asistente»: cuántas veces tuvo razón cada tipo, para ajustar el que suena de más.

import type { Pintor } from '../../../cimientos/panel/renderer/visor.ts';
import { ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { ponerFilas } from '../../../cimientos/piezas/renderer/filas_vivas.ts';
import { $, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import {
  comoFunciona,
  filaPlegable,
  ponerCuenta,
} from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { comoVaElAviso } from '../comun/palabras.ts';
import type { WarningTypeStats } from '../comun/panel.ts';

const COMO =
  'Cuando la evidencia dice después quién tenía razón, se anota. El tipo de aviso que falla mucho suena de más y su regla se ajusta: la gente deja de leer los avisos que suenan siempre.';

const fila = (uno: WarningTypeStats) =>
  filaPlegable(
    `aviso-${uno.tipo}`,
    uno.regla,
    uno.suena_de_mas && pastillas([{ tono: 'warn', texto: 'Suena de más: se ajusta su regla' }]),
    [nodo('p', '', comoVaElAviso(uno))],
  );

export const pintores: readonly Pintor[] = [
  {
    de: ['correcciones'],
    pintar({ correcciones }) {
      const avisos = (correcciones?.avisos ?? []).filter(uno => uno.avisos > 0);
      ponerOculto($('#trabaja-avisos')!, avisos.length === 0);
      if (avisos.length === 0) return;
      const suenan = avisos.some(uno => uno.suena_de_mas);
      ponerCuenta($('#cuenta-trabaja-avisos'), avisos.length, suenan ? 'warn' : '');
      ponerFilas($('#avisos-filas')!, avisos, { clave: uno => uno.tipo, fila });
    },
  },
];

export function iniciarAvisosDelAsistente(): void {
  const lista = nodo('div', 'filas');
  lista.id = 'avisos-filas';
  $('#cuerpo-trabaja-avisos')!.append(comoFunciona([COMO]), lista);
}
