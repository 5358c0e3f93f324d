// Cuánto de la semana de Claude se lleva preparar la auditoría: en su tarjeta y en la pregunta de antes.

import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { type Pintor, visor } from '../../../cimientos/panel/renderer/visor.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import { vecinos } from '../../../cimientos/piezas/renderer/vecinos.ts';
import { conMayuscula, llevaDeRevisar } from '../../../cimientos/preguntas/comun/costo.ts';
import { POR_USO } from '../../../cimientos/preguntas/comun/limite.ts';
import type { CostEstimate } from '../../../cimientos/preguntas/comun/registros.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { prepLleva } from '../comun/lleva.ts';

/** Con una clave de API no hay semana de la que gastar, aunque se haya medido con un plan de antes. */
const porUso = (): boolean => visor?.tablero?.porUso === true;

const lleva = () =>
  porUso()
    ? `Prepararla ${POR_USO}.`
    : prepLleva(visor?.prepGasto ?? null, vecinos.quedaDelLimite?.() ?? null);

export const pintores: readonly Pintor[] = [
  {
    de: ['prepGasto', 'avance', 'tablero'],
    pintar({ avance }) {
      const renglon = $('#preparar-lleva')!;
      const falta = !soloVer && (avance?.preparacion?.estado ?? 'pendiente') === 'pendiente';
      ponerOculto(renglon, !falta);
      if (falta) ponerTexto(renglon, lleva());
    },
  },
];

/** Detenida, no la retoma solo: espera a que la persona le pida seguir. La que se preparaba puede ser la de otro año. */
export const pausarSiSeDetuvo = (trabajo: Trabajo): void =>
  void varemo.pausarPreparacion(trabajo).catch(() => {});

/** Lo que gasta cada botón que pide trabajo, por su clave. */
export function loQueLleva(clave: string): CostEstimate | string | null {
  if (clave === 'preparar') return lleva();
  if (clave !== 'revisar') return null;
  return porUso() ? conMayuscula(POR_USO) : llevaDeRevisar(visor?.rutinaGasto);
}
