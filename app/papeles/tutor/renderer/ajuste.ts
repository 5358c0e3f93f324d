// Configuración › Modo tutor: cada quien lo prende o lo apaga para sí, en esta compu.
import { sinDespacho } from '../../../cimientos/panel/renderer/en_equipo.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { hojaDe } from '../../../cimientos/piezas/renderer/hojas/hoja.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { AjusteDelTutor } from '../comun/puente.ts';

const casilla = () => $<HTMLInputElement>('#tutor-casilla')!;

function decir(texto: string, falla = false) {
  const mensaje = $('#tutor-ajuste-mensaje')!;
  ponerTexto(mensaje, texto);
  mensaje.classList.toggle('es-error', falla);
  ponerOculto(mensaje, !texto);
}

const estado = (prendido: boolean) =>
  ponerTexto($('#tutor-estado')!, prendido ? 'Prendido' : 'Apagado');

/** Lo último que se leyó de él. */
export let ajusteDelTutor: AjusteDelTutor | null = null;

export async function pintarAjusteTutor(): Promise<void> {
  const ajuste = (await varemo.tutorAjuste?.().catch(() => null)) ?? null;
  ajusteDelTutor = ajuste;
  ponerOculto($('#tutor-boton')!, !ajuste?.candado);
  const prendido = Boolean(ajuste?.prendido);
  estado(prendido);
  casilla().checked = prendido;
  // Sin despacho, nadie más lo ve.
  ponerOculto($('#tutor-quien')!, sinDespacho());
  decir('');
}

async function cambiar(): Promise<void> {
  const prendido = casilla().checked;
  const noSePudo = { error: 'No se pudo guardar; intenta otra vez.' };
  const dicho = await varemo.tutorCambiar({ prendido }).catch(() => noSePudo);
  if ('error' in dicho) {
    casilla().checked = !prendido;
    return decir(dicho.error, true);
  }
  estado(prendido);
  decir(
    prendido
      ? 'Prendido: te saldrá al revisar el siguiente papel.'
      : 'Apagado: ya no te saldrá al revisar un papel.',
  );
}

export function iniciarTutor(): void {
  const hoja = hojaDe('tutor-ajuste');
  $('#tutor-boton')!.addEventListener('click', async () => {
    await pintarAjusteTutor();
    hoja.abrir(casilla());
  });
  casilla().addEventListener('change', () => void cambiar());
  void pintarAjusteTutor();
}
