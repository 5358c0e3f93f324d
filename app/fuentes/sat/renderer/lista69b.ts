// «Contra la lista del 69-B»: los proveedores de la empresa que salen en la lista pública del SAT.

import { apagar } from '../../../cimientos/piezas/renderer/botones/apagar.ts';
import { renglonTitulo } from '../../../cimientos/piezas/renderer/comunes.ts';
import { boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { comoFunciona, verMas } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { conPregunta } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import {
  type Lista69b,
  lista69b,
  POR_QUE_69B,
  preguntaLista69b,
  type Renglon,
} from '../comun/lista69b.ts';
import { cambiar, sat, tomar } from './estado.ts';
import { dice, pie } from './partes.ts';

/** Las auditorías que esta página está revisando. */
const revisando = new Set<string>();
/** Por qué no se pudo, la última vez, en cada una. */
const fallas = new Map<string, string>();
/**
 * Read on every paint by `bloques`. An empty `falla` means the last attempt left no error to tell.
 */
export const comoVaLaLista = (trabajo: string) => ({
  ocupada: revisando.has(trabajo),
  falla: fallas.get(trabajo) ?? '',
});

/**
 * The audit is fixed at the start, so the busy mark and any failure stay with it if the user moves
 * to another one meanwhile. `cambiar({})` changes no field: it is called for its repaint, since
 * these marks live outside the stored state.
 */
async function revisar(): Promise<void> {
  const trabajo = sat?.trabajo;
  if (!trabajo) return;
  revisando.add(trabajo);
  fallas.delete(trabajo);
  cambiar({});
  const dicho = await varemo
    .satLista69b(trabajo)
    .catch(() => ({ error: 'No se pudo revisar: vuelve a intentarlo.' }));
  // Cleared before either outcome repaints, or the button would stay on "Revisando…". A result
  // goes to `tomar`, which drops it if its audit is no longer the open one. A failure is kept
  // under its own audit and lasts until the next attempt there.
  revisando.delete(trabajo);
  if (!dicho || !('error' in dicho)) return tomar(dicho);
  fallas.set(trabajo, dicho.error);
  cambiar({});
}

const fila = ({ titulo, chip, linea, monto, despues }: Renglon) =>
  con(
    nodo('div', 'fila-lista sat-prueba sat-69b'),
    renglonTitulo(nodo('p', 'nombre-papel tal-cual', titulo), pastillas([chip])),
    nodo('p', 'nota chica', linea),
    monto && nodo('p', 'nota', monto),
    despues && nodo('p', 'nota', despues),
  );

export interface ConLista {
  trabajo: string;
  lista: Lista69b | null;
  /** Se puede revisar otra vez. */
  seTrabaja: boolean;
  ocupada: boolean;
  falla: string;
}

/**
 * With `seTrabaja` false the row holding the button is built but not added, so the block is left
 * for reading.
 */
export function bloqueLista69b({
  trabajo,
  lista,
  seTrabaja,
  ocupada,
  falla,
}: ConLista): HTMLElement {
  const suya = lista69b(lista, seTrabaja);
  const { chip, texto, nota, boton: rotulo, empresa, filas, salieron } = suya;
  const [suyo, acciones, lugar] = pie();
  // While busy the visible label changes, but `apagar` still receives the usual one as the title,
  // along with the reason it can't be pressed.
  const accion = boton('boton-vidrio', ocupada ? 'Revisando…' : rotulo);
  conPregunta(accion, 'sat-69b', () => ({
    cont: lugar,
    reemplaza: acciones,
    q: preguntaLista69b(),
    // La lista puede tardar un minuto: la pregunta no se queda a esperarla.
    alSi: () => void revisar(),
  }));
  if (ocupada) apagar(accion, { titulo: rotulo, estado: 'Ya está revisando contra la lista.' });
  acciones.append(accion);

  // Built even with no rows, because `verMas` below receives it in any case; it joins the block
  // only when there is something in it.
  const hallados = con(nodo('div', 'filas sat-69b-lista'), ...filas.map(fila));
  const bloque = con(
    nodo('section', 'leyes-bloque sat-bloque sat-69b-bloque'),
    renglonTitulo(nodo('h3', '', 'Contra la lista del 69-B'), pastillas([chip])),
    nodo('p', 'nota', texto),
    empresa &&
      con(
        nodo('div', `fila-lista sat-69b-empresa ${empresa.chip.tono}`),
        renglonTitulo(nodo('p', 'nombre-papel', empresa.texto), pastillas([empresa.chip])),
      ),
    filas.length > 0 && hallados,
    salieron.length > 0 &&
      comoFunciona(salieron.map(fila), `Ya salieron de la lista · ${salieron.length}`),
    nota && nodo('p', 'nota chica', nota),
    comoFunciona(POR_QUE_69B, '¿Por qué?'),
    seTrabaja && suyo,
    dice(falla ? { texto: falla, error: true } : null),
  );
  // The key includes the audit, so two audits don't share one entry.
  verMas(hallados, `lista69b-${trabajo}`);
  return bloque;
}
