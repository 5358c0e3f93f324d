// Si el equipo hizo el mismo papel y no dice lo mismo, se ve antes de aprobarlo. No lo impide.
import { llavePapel, type Papel } from '../../../cimientos/panel/comun/avance.ts';
import { visor } from '../../../cimientos/panel/renderer/visor.ts';
import { ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { ponerCuenta } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import type { ComparisonRow } from '../../../equipo/comparacion/comun/panel.ts';
import { abrirContra } from '../../../equipo/comparacion/renderer/hoja.ts';

const DONDE =
  'antes de aprobarlo: la comparación dice dónde está cada una, en los dos, y quién tiene razón según su fuente.';

function nota({ diferencias = 0, chip }: ComparisonRow): string {
  if (diferencias === 1)
    return `El mismo papel del equipo trae 1 diferencia con éste. Revísala ${DONDE}`;
  if (diferencias > 1)
    return `El mismo papel del equipo trae ${diferencias} diferencias con éste. Revísalas ${DONDE}`;
  const cual = chip && ` (${chip.charAt(0).toLowerCase()}${chip.slice(1)})`;
  return `El mismo papel del equipo no dice lo mismo que éste${cual}. Revisa la comparación antes de aprobarlo.`;
}

export function pintarContraAprobar({ rubro, nombre }: Pick<Papel, 'rubro' | 'nombre'>): void {
  const todas = visor?.contraEquipo;
  const suya = todas?.papeles.find(
    uno =>
      uno.cual === 'diferencias' && llavePapel(uno.rubro, uno.papel) === llavePapel(rubro, nombre),
  );
  ponerOculto($('#aprobar-contra')!, !suya);
  if (!suya) return;
  const { cuantas, deOtra, id } = suya;
  ponerCuenta($('#cuenta-aprobar-contra'), cuantas || '', 'warn');
  const donde = deOtra ? ` La comparó ${deOtra.compuDe}: completa, se ve ahí.` : '';
  const ver = boton('boton-vidrio', 'Ver la comparación', () => abrirContra(id, ver));
  $('#cuerpo-aprobar-contra')!.replaceChildren(
    nodo('p', 'nota', `${nota(suya)}${donde}`),
    ...(deOtra ? [] : [con(nodo('div', 'bloque-botones'), ver)]),
  );
}
