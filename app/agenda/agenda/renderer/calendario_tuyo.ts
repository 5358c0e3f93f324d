// «Agregar a tu calendario»: un archivo con las fechas que se ven.
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import { esMac } from '../../../cimientos/piezas/renderer/pagina.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';

const NO_SE_ARMO = 'No se pudo armar el archivo.';

/** Ya dijo en qué acabó: se queda hasta que la persona pida otras fechas. */
let dijo = false;
export const olvidarLoQueDijo = (): void => {
  dijo = false;
};

export function pintarParaTuCalendario(total: number): void {
  ponerOculto($('#agenda-botones')!, total === 0);
  if (dijo) return;
  const cuales = total === 1 ? 'esta fecha' : `estas ${total} fechas`;
  const donde = esMac()
    ? 'Outlook, el calendario de la Mac o el de tu celular'
    : 'Outlook o el calendario de tu celular';
  ponerTexto($('#agenda-ics-mensaje')!, `Un archivo con ${cuales}, para ${donde}.`);
}

function quedaron(eventos: number): string {
  const cuantas = eventos === 1 ? 'una fecha' : `${eventos} fechas`;
  const donde = esMac() ? 'de la Mac, de Outlook o de tu celular' : 'de Outlook o de tu celular';
  const agregar = eventos === 1 ? 'agregarla' : 'agregarlas';
  return `Listo: ${cuantas}. Ábrelo para ${agregar} a tu calendario ${donde}; en el de Google, en Configuración › Importar.`;
}

export function iniciarParaTuCalendario(): void {
  const boton = $<HTMLButtonElement>('#agenda-ics')!;
  boton.addEventListener('click', async () => {
    boton.disabled = true;
    const hecho = await varemo.agendaIcs().catch(() => ({ error: NO_SE_ARMO }));
    boton.disabled = false;
    if ('cancelado' in hecho) return;
    dijo = true;
    const dice = 'ok' in hecho ? quedaron(hecho.eventos) : hecho.error || NO_SE_ARMO;
    ponerTexto($('#agenda-ics-mensaje')!, dice);
  });
}
