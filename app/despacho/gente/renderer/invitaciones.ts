// Las invitaciones hechas en esta sesión, con el mensaje listo para mandarse. La nube sólo guarda la huella de cada
// código: al cerrar la aplicación no se pueden volver a enseñar.

import type { Papel } from '../../../cimientos/nube/comun/registros.ts';
import { botonCopiar } from '../../../cimientos/piezas/renderer/botones/copiar.ts';
import {
  botonesJuntos,
  iconoEn,
  ponerTexto,
  renglonTitulo,
} from '../../../cimientos/piezas/renderer/comunes.ts';
import { ponerFilas } from '../../../cimientos/piezas/renderer/filas_vivas.ts';
import { con, nodo, talCual } from '../../../cimientos/piezas/renderer/nodo.ts';
import { comoFunciona } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { fechaCorta } from '../../../cimientos/texto/comun/fecha.ts';
import { mensaje, notaDeLaGuia } from '../../invitacion/comun/mensaje.ts';
import { type PersonRow, TITULAR } from '../comun/registros.ts';
import type { Invitada } from './bloque.ts';

const PARA_MANDAR =
  'Mándale el mensaje por un medio privado: trae de dónde bajar Varemo, qué picar, su código y su guía.';
/** Quien entre con ella decide como el titular. */
const PARA_TI =
  'Es para tu otra compu: no se la mandes a nadie más. El mensaje trae de dónde bajar Varemo, qué picar, tu código y tu guía.';

/** Por persona; la más nueva, al final. */
const abiertas = new Map<string, Invitada>();

export const hayInvitaciones = (): boolean => abiertas.size > 0;

/** Cada persona tiene una: la nueva toma el lugar de la de antes, que ya no sirve. */
export function anotarInvitacion(una: Invitada): void {
  abiertas.delete(una.id);
  abiertas.set(una.id, una);
}

/** Se van las de quien ya entró, ya no está o perdió el acceso; las demás siguen el nombre que se le corrija. */
export function soltarInvitaciones(personas: readonly PersonRow[]): void {
  for (const una of [...abiertas.values()]) {
    if (una.id === TITULAR) continue;
    const persona = personas.find(({ id }) => id === una.id);
    // La nube la contaba como pendiente, y ya no: entró con ella.
    const yaSeUso = una.pendiente && !persona?.vence;
    // Sin la única compu que tenía, la nube la puede contar como invitada.
    const sirve =
      persona?.estado === 'invitada' || (una.otraCompu && persona?.estado === 'activa' && !yaSeUso);
    if (persona && sirve)
      abiertas.set(una.id, { ...una, quien: persona.nombre, pendiente: persona.vence !== null });
    else abiertas.delete(una.id);
  }
}

export type PapelDe = (id: string) => Papel | null;

function tarjeta(una: Invitada, papelDe: PapelDe): HTMLElement {
  const { id, quien, codigo, vence } = una;
  const titulo = con(
    nodo('strong'),
    con(nodo('span'), 'La invitación de ', talCual(quien || 'tu otra compu')),
  );
  const escrito = () => mensaje({ ...una, rol: papelDe(id) });
  return con(
    nodo('div', 'invitacion-caja'),
    renglonTitulo(
      iconoEn(titulo, 'sobre'),
      pastillas([{ texto: `Vence el ${fechaCorta(vence)}` }]),
    ),
    nodo('p', 'nota', id === TITULAR ? PARA_TI : PARA_MANDAR),
    nodo('p', 'nota invitacion-guia'),
    nodo('code', 'invitacion-texto tal-cual', codigo),
    comoFunciona([nodo('p', 'invitacion-mensaje tal-cual')], 'Ver el mensaje'),
    botonesJuntos(
      'botones-tarjeta',
      botonCopiar(codigo, 'Copiar sólo el código'),
      // Con el papel que tenga al copiarlo: de él depende la guía que lleva.
      botonCopiar(escrito, 'Copiar el mensaje', 'boton-acento press copiar-mensaje'),
    ),
  );
}

export function pintarInvitaciones(caja: HTMLElement, papelDe: PapelDe): void {
  const lista = [...abiertas.values()].reverse();
  ponerFilas(caja, lista, { clave: una => una.id, fila: una => tarjeta(una, papelDe) });
  for (const [i, una] of lista.entries()) {
    const rol = papelDe(una.id);
    ponerTexto(caja.children[i]!.querySelector('.invitacion-guia')!, notaDeLaGuia(rol));
    ponerTexto(caja.children[i]!.querySelector('.invitacion-mensaje')!, mensaje({ ...una, rol }));
  }
}
