// Lo que un papel tiene abierto, a la vista de quien lo revisa. Cada pendiente abre su hoja encima.
import { pastillasDe } from '../../comun/pendientes/palabras.ts';
import type { Pendiente } from '../../comun/pendientes/panel.ts';
import type { PendienteDelPapel } from '../../comun/revision/puente.ts';
import { plano } from '../../comun/texto/orden.ts';
import { visor } from '../panel/visor.ts';
import { abrirPendiente } from '../pendientes/hoja.ts';
import { ponerOculto } from '../piezas/comunes.ts';
import { $, adorno, boton, con, nodo } from '../piezas/nodo.ts';
import { filaPlegable, ponerCuenta } from '../piezas/pliegues/pliegues.ts';
import { pastillas } from '../piezas/senales/pastillas.ts';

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

/** Los que ya se contestaron y todavía no entran al papel, también lo que se acaba de contestar. */
export const contestados = (suyos: readonly PendienteDelPapel[]): string[] =>
  suyos
    .filter(
      ({ id, contestado }) =>
        contestado || abiertas().some(p => p.id === id && p.contestada !== null),
    )
    .map(({ id }) => id);
