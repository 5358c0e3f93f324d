// Lo que la hoja dice de lo que se platica, y las conversaciones que ya hubo de eso.

import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { sinDespacho } from '../../../cimientos/panel/renderer/en_equipo.ts';
import { nombreDeRubro } from '../../../cimientos/panel/renderer/rubro.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, boton, talCual, textoConEtiqueta } from '../../../cimientos/piezas/renderer/nodo.ts';
import { loQueSeAcepta } from '../../../cimientos/texto/comun/aceptar.ts';
import { citado } from '../../../cimientos/texto/comun/comillas.ts';
import { hace } from '../../../cimientos/texto/comun/hora.ts';
import { aQuien } from '../../../cimientos/texto/comun/palabras.ts';
import { dondeVa } from '../../pendientes/comun/palabras.ts';
import type { ClarificationEntry } from '../comun/aclaraciones.ts';
import { type Asunto, claseDe, explica } from '../comun/asunto.ts';

/**
 * An empty `nota` means there is no note: `pintarCabeza` hides its element. The pieces of `titulo`
 * are handed to `replaceChildren`, which turns each string into a text node, so nothing in them is
 * parsed as HTML.
 */
interface Cabeza {
  arriba: string;
  titulo: (string | Node)[];
  nota: string;
}

/**
 * The variant is told by which key `asunto` carries. The correction is what remains after the
 * other two, so a new kind of `Asunto` needs its own branch before that point.
 */
function cabezaDe(asunto: Asunto): Cabeza {
  if ('papel' in asunto) {
    const { nombre, nota, rubro } = asunto.papel;
    const titulo = ['Aclarar ', talCual(citado(nombre))];
    return { arriba: nombreDeRubro(rubro), titulo, nota: nota ?? '' };
  }
  if ('pendiente' in asunto) {
    const { pendiente: p } = asunto;
    const aAlguien = aQuien(p.a_quien);
    // Empty parts are filtered out before joining, so a missing place leaves no dangling
    // separator. A recommendation takes the place of the question in the note.
    return {
      arriba: [p.id, dondeVa(p, nombreDeRubro)].filter(Boolean).join(' · '),
      titulo: [`Platicar “${p.titulo}”`],
      nota: p.recomendacion
        ? `Recomiendo: ${loQueSeAcepta(p.recomendacion)}`
        : `${loQueSeAcepta(p.pregunta)}${aAlguien && ` (${aAlguien})`}`,
    };
  }
  const { id, para, como, que, cabeza, aviso, deHechos, aDistancia } = asunto.correccion;
  // With "Subir el saldo." and an addition "X", `luego` gives "Subir el saldo · X"; with no
  // addition the request keeps its period.
  const pedido = que ?? '';
  /** Con algo después, sin su punto final. */
  const luego = (mas: string) => (mas ? `${pedido.replace(/[.\s]+$/, '')} · ${mas}` : pedido);
  // An empty `cabeza` also falls back to the id, which `??` would not do.
  const arriba = cabeza || id;
  if (para !== 'socio' && !aDistancia)
    return {
      arriba,
      titulo: ['Platicar la corrección'],
      nota: `Lo que se pidió: ${luego(aviso?.texto ? `El aviso: ${aviso.texto}` : '')}`,
    };
  const quien = como === 'encargado' ? 'encargado' : `socio${aDistancia ? ', a distancia' : ''}`;
  const hechos =
    'Es de hechos: sin prueba, ni tú lo autorizas; se le pide al cliente o no se autoriza.';
  return {
    arriba,
    titulo: [`Decidir como ${quien}`],
    nota: `Lo que se pidió: ${luego(deHechos ? hechos : '')}`,
  };
}

export function pintarCabeza(asunto: Asunto): void {
  const { arriba, titulo, nota } = cabezaDe(asunto);
  const clase = claseDe(asunto);
  ponerTexto($('#aclaracion-sub')!, arriba);
  $('#aclaracion-titulo')!.replaceChildren(...titulo);
  textoConEtiqueta($('#aclaracion-nota')!, nota);
  ponerOculto($('#aclaracion-nota')!, !nota);
  ponerTexto($('#aclaracion-pie')!, explica(asunto, yaCerrada(), sinDespacho()).pie);
  ponerOculto($('#aclaracion-ya')!, clase !== 'papel');
  // This matches `cerrarConversacion`, which deletes a remote conversation on closing and merely
  // closes the others.
  const queda = clase === 'distancia' ? 'se borra' : 'se queda para otro día';
  $('#aclaracion-cerrar')!.ariaLabel = `Cerrar; la conversación ${queda}`;
  // A distancia sólo viaja el texto.
  ponerOculto($('#aclaracion-clip')!, clase === 'distancia');
}

/**
 * The whole row is rebuilt on each call, so the pressed chip depends only on `abierta`; null, a
 * conversation without an id yet, marks "Nueva".
 */
export function pintarOtras(
  lista: readonly ClarificationEntry[],
  abierta: string | null,
  abrir: (id: string | null) => void,
): void {
  const fila = $('#aclaracion-otras')!;
  ponerOculto(fila, lista.length === 0);
  const una = (texto: string, id: string | null) => {
    const suyo = boton('chip-conversacion', texto, () => abrir(id));
    suyo.ariaPressed = String(id === abierta);
    return suyo;
  };
  // The list arrives newest first, so numbers count down: of three, index 0 is "Conversación 3"
  // and the oldest is 1. Adding a newer one at the front leaves the older numbers unchanged.
  fila.replaceChildren(
    ...lista.map(({ id, usada, creada }, i) =>
      una(`Conversación ${lista.length - i} · ${hace(usada || creada)}`, id),
    ),
    ...(lista.length > 0 ? [una('Nueva', null)] : []),
  );
}
