// «Lo que ya mandaste»: lo último de esta compu, con su folio, y si ya se resolvió.
import { ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { fechaCorta } from '../../../cimientos/texto/comun/fecha.ts';
import type { ComentarioMandado } from '../comun/registros.ts';

const SE_VEN = 5;

/** Los folios que ya salen en «Lo nuevo», según lo último que se pudo leer. */
let resueltos: ReadonlySet<string> = new Set();

function renglon({ folio, tipo, fecha, texto }: ComentarioMandado): HTMLElement {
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

async function leerResueltos(): Promise<void> {
  const dicho = await varemo.loNuevo().catch(() => null);
  if (dicho && 'entradas' in dicho)
    resueltos = new Set(dicho.entradas.flatMap(({ folios }) => folios));
}

let vez = 0;

/** Contesta los que se ven. */
export async function pintarMandados(): Promise<readonly ComentarioMandado[]> {
  const esta = ++vez;
  const mandados = (await varemo.comentariosMandados().catch(() => [])).slice(0, SE_VEN);
  // Mientras se preguntaba salió otro: su lista ya lo trae.
  if (esta !== vez) return mandados;
  const pintar = () => $('#comentario-mandados-lista')!.replaceChildren(...mandados.map(renglon));
  ponerOculto($('#comentario-mandados')!, mandados.length === 0);
  pintar();
  if (mandados.some(({ folio }) => folio))
    void leerResueltos().then(() => {
      if (esta === vez && resueltos.size > 0) pintar();
    });
  return mandados;
}
