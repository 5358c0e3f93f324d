// Un riel de opciones que pregunta antes de cambiar: se marca al momento y, si no se pudo, regresa a lo de antes.

import { type Opcion, pintarOpciones } from '../../../cimientos/piezas/renderer/campos/opciones.ts';
import { con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { preguntaEn } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import type { ActionQuestion } from '../../../cimientos/preguntas/comun/registros.ts';

interface Riel {
  /** Lo que oye quien no lo ve. */
  nombre: string;
  opciones: readonly Opcion[];
  /** Ninguna, si no se sabe. */
  actual?: string | undefined;
  pregunta: (opcion: Opcion) => ActionQuestion | null;
  /** Contesta si se pudo. */
  cambiar: (valor: string) => Promise<boolean>;
}

export function rielQuePregunta(clase: string, riel: Riel): HTMLElement {
  const { nombre, opciones, actual = '', pregunta, cambiar } = riel;
  const suyo = nodo('div', 'segmento');
  suyo.role = 'radiogroup';
  suyo.dataset.recorre = '';
  suyo.ariaLabel = nombre;
  const caja = con(nodo('div', clase), suyo);
  let marcado = '';

  function marcar(valor: string) {
    marcado = valor;
    pintarOpciones(suyo, opciones, valor, escoger);
  }

  async function guardar(valor: string) {
    const antes = marcado;
    marcar(valor);
    suyo.ariaBusy = 'true';
    const salio = await cambiar(valor);
    suyo.ariaBusy = null;
    if (!salio) marcar(antes);
  }

  function escoger(valor: string) {
    if (suyo.ariaBusy === 'true') return;
    const opcion = opciones.find(una => una.valor === valor)!;
    preguntaEn(caja, pregunta(opcion), () => void guardar(valor));
  }

  marcar(actual);
  return caja;
}
