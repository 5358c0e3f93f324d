// El aviso chico de arriba y el renglón de Configuración: que hay una versión nueva, o que hace falta.
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import { ponerPastilla } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { VersionState } from '../comun/registros.ts';
import { alPintarVersion, pintarVersion, revisarVersion, versionActual } from './estado.ts';
import { abrirLetrero, iniciarLetrero } from './letrero.ts';
import { abrirLoNuevo, iniciarLoNuevo } from './lo_nuevo.ts';
import { iniciarQueCambio } from './que_cambio.ts';

/** Con una versión que ya no sirve se está al pendiente. */
const CADA = 15_000;

/**
 * Splits corto at “ · ”: “Versión nueva · se instala al reabrir” gives “Versión nueva” plus “ · se
 * instala al reabrir”. With no state or an empty corto the notice is hidden and the settings row
 * falls back to its fixed text.
 */
function pintarAviso(estado: VersionState | null): void {
  const corto = estado?.corto ?? '';
  const pastilla = $('#aviso-version')!;
  const [dice = '', ...resto] = corto.split(' · ');
  pastilla.title = estado?.aviso ?? '';
  ponerPastilla($('#aviso-version-texto')!, dice, resto.map(otra => ` · ${otra}`).join(''));
  ponerOculto(pastilla, corto === '');
  ponerTexto($('#lonuevo-estado')!, corto || 'Lo que cambió en la app');
}

/**
 * The painters are registered before the first revisarVersion, so its answer finds them listening.
 */
export function iniciarVersion(): void {
  alPintarVersion(pintarAviso);
  iniciarLetrero();
  iniciarLoNuevo();
  iniciarQueCambio();
  $('#aviso-version')!.addEventListener('click', () => {
    if (versionActual?.letrero) abrirLetrero();
    else void abrirLoNuevo();
  });
  varemo.alVersion(pintarVersion);
  void revisarVersion();
  // The state is read at each tick, so polling starts and stops with “obligatoria” without having
  // to clear a timer.
  setInterval(() => versionActual?.estado === 'obligatoria' && void revisarVersion(), CADA);
}
