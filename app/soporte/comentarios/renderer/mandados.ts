// «Lo que ya mandaste»: lo último de esta compu, con su folio, y si ya se resolvió.
import { ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { fechaCorta } from '../../../cimientos/texto/comun/fecha.ts';
import type { ComentarioMandado } from '../comun/registros.ts';

const SE_VEN = 5;

function renglon(
  { folio, tipo, fecha, texto }: ComentarioMandado,
  resueltos: ReadonlySet<string>,
): HTMLElement {
  const detalle = [
    folio,
    tipo === 'error' ? 'Error' : 'Sugerencia',
    fechaCorta(fecha),
    folio && resueltos.has(folio) && 'Resuelto: sale en Lo nuevo',
  ];
  return con(
    nodo('li'),
    nodo('p', 'tal-cual', texto),
    nodo('p', 'detalle', detalle.filter(Boolean).join(' · ')),
  );
}

async function foliosResueltos(): Promise<ReadonlySet<string>> {
  const dicho = await varemo.loNuevo().catch(() => null);
  const entradas = dicho && 'entradas' in dicho ? dicho.entradas : [];
  return new Set(entradas.flatMap(({ folios }) => folios));
}

let vez = 0;

/** Contesta los que se ven. */
export async function pintarMandados(): Promise<readonly ComentarioMandado[]> {
  const esta = ++vez;
  const mandados = (await varemo.comentariosMandados().catch(() => [])).slice(0, SE_VEN);
  // Mientras se preguntaba salió otro: su lista ya lo trae.
  if (esta !== vez) return mandados;
  const pintar = (resueltos: ReadonlySet<string>) =>
    $('#comentario-mandados-lista')!.replaceChildren(
      ...mandados.map(uno => renglon(uno, resueltos)),
    );
  ponerOculto($('#comentario-mandados')!, mandados.length === 0);
  pintar(new Set());
  if (mandados.some(({ folio }) => folio))
    void foliosResueltos().then(resueltos => {
      if (esta === vez && resueltos.size > 0) pintar(resueltos);
    });
  return mandados;
}
