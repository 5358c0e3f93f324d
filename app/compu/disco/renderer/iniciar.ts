// Si se pierde esta compu: su parte en «Tu cuenta» y, en una Mac con datos de clientes y el disco sin
// proteger, un aviso en el panel que se puede dejar para después.

import { alEntrarEn } from '../../../cimientos/marco/renderer/vistas.ts';
import { armarAviso } from '../../../cimientos/panel/renderer/avisos.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import {
  type Parte,
  parteHoja,
  ponerParte,
  resumenDeParte,
} from '../../../cimientos/piezas/renderer/hojas/partes.ts';
import { $, boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { comoFunciona } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { VistaDelDisco } from '../comun/vista.ts';

const AVISO = 'aviso-disco';
const NO_SE_GUARDO = 'No se pudo guardar; intenta otra vez.';

let parte: Parte | null = null;
let pintada = '';

function pintarParte(vista: VistaDelDisco | null): void {
  const firma = JSON.stringify(vista);
  if (!parte || pintada === firma) return;
  pintada = firma;
  ponerOculto(parte, !vista);
  if (!vista) return;
  const { pastilla = '', tono, texto, como, estado } = vista;
  resumenDeParte(parte, [{ texto: pastilla, tono }]);
  const clase = estado === 'apagado' ? 'boton-acento' : 'boton-vidrio';
  ponerParte(
    parte,
    nodo('p', 'nota', texto),
    comoFunciona(como),
    con(
      nodo('div', 'bloque-botones'),
      boton(clase, vista.boton, () => varemo.abrirDisco()),
    ),
  );
}

export function bloqueDisco(): Parte {
  parte = parteHoja('Si se pierde esta compu', 'compu');
  parte.hidden = true;
  pintada = '';
  void revisarAvisoDisco();
  return parte;
}

function armar() {
  const parrafos = [nodo('p'), nodo('p')] as const;
  const mensaje = nodo('p', 'mensaje-campo es-error');
  mensaje.role = 'alert';
  mensaje.hidden = true;
  const decir = (frase: string) => {
    ponerTexto(mensaje, frase);
    ponerOculto(mensaje, frase === '');
  };
  const despues = boton('boton-vidrio', 'Recordármelo en un mes', async () => {
    despues.disabled = true;
    decir('');
    const hecho = await varemo.posponerDisco().catch(() => ({ error: NO_SE_GUARDO }));
    if ('error' in hecho) decir(hecho.error);
    await revisarAvisoDisco();
    despues.disabled = false;
  });
  const abrir = boton('boton-acento', '', () => varemo.abrirDisco());
  const botones = con(nodo('div', 'aviso-botones'), despues, abrir);
  armarAviso(
    AVISO,
    'candado',
    'Si se pierde esta compu, se podría leer',
    ...parrafos,
    mensaje,
    botones,
  );
  return { parrafos, abrir };
}
let partes: ReturnType<typeof armar> | null = null;

/** Lo que se preguntó antes y llega después ya no dice cómo está. */
let vez = 0;

export async function revisarAvisoDisco(): Promise<void> {
  const esta = ++vez;
  const vista = await varemo.disco().catch(() => null);
  if (esta !== vez) return;
  pintarParte(vista);
  ponerOculto($(`#${AVISO}`)!, !vista?.avisar);
  if (!vista?.avisar || !vista.aviso) return;
  partes ??= armar();
  for (const [i, texto] of vista.aviso.entries()) ponerTexto(partes.parrafos[i]!, texto);
  ponerTexto(partes.abrir, vista.boton);
}

export function iniciarDisco(): void {
  alEntrarEn('asistente', revisarAvisoDisco);
  // Al volver de la configuración ya pudo cambiar.
  addEventListener('focus', revisarAvisoDisco);
}
