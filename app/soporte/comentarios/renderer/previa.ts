// Lo que la hoja enseña: lo que va a salir, tal cual, y lo que hay que quitarle.
import { ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, con, nodo, talCual } from '../../../cimientos/piezas/renderer/nodo.ts';
import { pintarDiagnostico } from '../../diagnostico/renderer/pintar.ts';
import type { Fila, NoSalio, PreviaDeComentario } from '../comun/registros.ts';
import { separar } from '../comun/reporte.ts';

type PorQuitarAlgo = Extract<NoSalio, { titulo: string }>;

/** Las filas en palabras y, doblado, lo que de ellas sale escrito de otro modo. */
export function pintarReporte(
  lista: HTMLElement,
  contenedor: HTMLElement,
  filas: readonly Fila[],
): void {
  const { resumen, tecnico } = separar(filas);
  lista.replaceChildren(
    ...resumen.flatMap(([rotulo, valor]) => [nodo('dt', '', rotulo), nodo('dd', '', valor)]),
  );
  contenedor.replaceChildren();
  if (!tecnico) return;
  const detalle = con(
    nodo('details', 'diagnostico-renglones'),
    nodo('summary', '', 'Ver el detalle técnico'),
    nodo('pre', 'tal-cual', tecnico),
  );
  contenedor.append(detalle);
}

export function pintarPrevia({
  texto,
  captura,
  filas,
  quitados,
  diagnostico,
}: PreviaDeComentario): void {
  $('#previa-texto')!.textContent = texto;
  ponerOculto($('#previa-captura-bloque')!, !captura);
  $<HTMLImageElement>('#previa-captura')!.src = captura ?? '';
  ponerOculto($('#previa-contexto-bloque')!, filas.length === 0);
  pintarReporte($('#previa-contexto')!, $('#previa-tecnico')!, filas);
  const nota = $('#previa-quitados')!;
  nota.textContent = quitados ?? '';
  ponerOculto(nota, !quitados);
  ponerOculto($('#previa-diagnostico-bloque')!, !diagnostico);
  if (diagnostico) pintarDiagnostico($('#previa-diagnostico')!, diagnostico);
}

/** Lo que trae de algún cliente, con dónde está y por qué no puede salir. */
export function loQueHayQueQuitar({ titulo, quitar, nota }: PorQuitarAlgo): HTMLElement[] {
  const lista = con(
    nodo('ul', 'con-puntos warn comentario-quitar'),
    ...quitar.map(({ que, donde, porque }) =>
      con(nodo('li'), con(nodo('b'), '“', talCual(que), '”'), ` ${donde}: ${porque}.`),
    ),
  );
  return [
    nodo('p', 'mensaje-campo es-error', titulo),
    lista,
    ...(nota ? [nodo('p', 'nota chica', nota)] : []),
  ];
}
