// Lo que un papel tiene abierto, a la vista de quien lo revisa. Cada pendiente abre su hoja encima.

import { visor } from '../../../cimientos/panel/renderer/visor.ts';
import { ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, adorno, boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { filaPlegable, ponerCuenta } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { plano } from '../../../cimientos/texto/comun/orden.ts';
import { pastillasDe } from '../../../dudas/pendientes/comun/palabras.ts';
import type { Pendiente } from '../../../dudas/pendientes/comun/panel.ts';
import { abrirPendiente } from '../../../dudas/pendientes/renderer/hoja.ts';
import type { PendienteDelPapel } from '../comun/puente.ts';

const abiertas = () => visor?.pendientes?.abiertas ?? [];

function renglon({ id, titulo }: PendienteDelPapel): HTMLElement {
  const suyo = abiertas().find(uno => uno.id === id);
  const chips = suyo ? pastillasDe(suyo) : [];
  const abrir = con(
    boton('pendiente-de-papel', '', () => abrirPendiente(id)),
    con(nodo('span', ''), `${id} · `, nodo('span', 'tal-cual', titulo)),
    adorno('flecha'),
    suyo?.cuanto && nodo('span', 'nota', suyo.cuanto),
    chips.length > 0 && pastillas(chips),
  );
  return con(nodo('li'), abrir);
}

/** Los de su rubro que no son de ningún papel: aquí no se pierden. */
const sueltos = (rubro: string): Pendiente[] =>
  abiertas().filter(
    p => p.sinPapel && !p.delPrograma && p.rubro && plano(p.rubro) === plano(rubro),
  );

export function pintarPendientes(suyos: readonly PendienteDelPapel[], rubro: string): void {
  ponerOculto($('#aprobar-pendientes-caja')!, suyos.length === 0);
  ponerCuenta($('#aprobar-pendientes-cuenta'), suyos.length, 'warn');
  $('#aprobar-pendientes')!.replaceChildren(...suyos.map(renglon));
  const demas = sueltos(rubro);
  ponerOculto($('#aprobar-demas')!, demas.length === 0);
  const explica =
    'No son de este papel, pero tampoco de ningún otro del avance: salen aquí para que no se pierdan. No cuentan para aprobarlo.';
  const lista = con(nodo('ul', 'aprobar-pendientes'), ...demas.map(renglon));
  $('#aprobar-demas')!.replaceChildren(
    filaPlegable(
      'aprobar-demas',
      'Lo demás de su rubro',
      pastillas([{ texto: String(demas.length), tono: '' }]),
      [nodo('p', 'nota', explica), lista],
    ),
  );
}
