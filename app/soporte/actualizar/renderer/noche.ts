// «La actualización de noche», en la hoja de la cuenta: a qué hora se pone al día cada compu del despacho.
import { mensajeDeForma } from '../../../cimientos/piezas/renderer/campos/formas.ts';
import { ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import {
  type Parte,
  parteHoja,
  ponerParte,
  resumenDeParte,
} from '../../../cimientos/piezas/renderer/hojas/partes.ts';
import { adorno, boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { comoFunciona } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { seEnfoca } from '../../../cimientos/piezas/renderer/teclado/lugar.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { conMayuscula } from '../../../cimientos/texto/comun/fecha.ts';
import type { NocheDelDespacho } from '../../../despacho/cuenta/comun/noche.ts';
import type { Cuenta } from '../../../despacho/cuenta/comun/vista.ts';

const SIN_RESPUESTA = { error: 'No se pudo guardar; intenta otra vez.' };

/** La hora con sus dos pasos; la que se ve es la del despacho hasta que se guarda otra. */
function escoger({ desde, opciones }: NocheDelDespacho, alGuardar: (texto: string) => void) {
  const { renglon, decir } = mensajeDeForma();
  const dice = nodo('b', 'noche-hora');
  let guardada = Math.max(
    0,
    opciones.findIndex(una => una.desde === desde),
  );
  let vista = guardada;

  const paso = (nombre: string, trazo: string, cuanto: number) => {
    const suyo = con(nodo('button', 'press'), adorno(`trazo ${trazo}`));
    suyo.ariaLabel = nombre;
    suyo.addEventListener('click', () => {
      vista += cuanto;
      decir('');
      pintar();
    });
    return suyo;
  };
  const antes = paso('Una hora antes', 'menos', -1);
  const despues = paso('Una hora después', 'mas', 1);
  const pasos = con(nodo('div', 'stepper'), antes, despues);
  pasos.role = 'group';
  pasos.ariaLabel = 'Cambiar la hora de la actualización de noche';

  const guardar = boton('boton-acento', 'Guardar', async () => {
    const cual = vista;
    // Hasta que contesta, la hora que se ve es la que se está guardando.
    for (const uno of [antes, despues, guardar]) uno.disabled = true;
    const dicho =
      (await varemo.guardarNoche(opciones[cual]!.desde).catch(() => null)) ?? SIN_RESPUESTA;
    if ('error' in dicho) decir(dicho.error, true);
    else {
      guardada = cual;
      alGuardar(opciones[cual]!.texto);
      decir('Guardada: vale para todas las compus del despacho.');
    }
    pintar();
    // Guardada, «Guardar» se queda apagado: quien sigue con el teclado está en su hora.
    if (!document.activeElement || !seEnfoca(document.activeElement))
      [guardar, despues, antes].find(uno => !uno.disabled)?.focus();
  });

  function pintar() {
    const conFoco = document.activeElement;
    ponerTexto(dice, conMayuscula(opciones[vista]!.texto));
    antes.disabled = vista === 0;
    despues.disabled = vista === opciones.length - 1;
    guardar.disabled = vista === guardada;
    // Un botón que se apaga suelta el foco: lo toma su vecino.
    if (conFoco === antes && antes.disabled) despues.focus();
    if (conFoco === despues && despues.disabled) antes.focus();
  }
  pintar();
  return [con(nodo('div', 'noche-fila'), dice, pasos, guardar), renglon];
}

export function bloqueNoche({ noche }: Cuenta): Parte | null {
  if (!noche) return null;
  const { puede, texto, nota } = noche;
  const parte = parteHoja('La actualización de noche', 'noche');
  const resumir = (hora: string) => resumenDeParte(parte, [{ texto: conMayuscula(hora) }]);
  resumir(texto);
  ponerParte(
    parte,
    ...(puede
      ? [
          nodo(
            ...(['p', 'nota chica'] as const),
            'Varemo se actualiza a esta hora en todas las compus del despacho:',
          ),
          ...escoger(noche, resumir),
        ]
      : [nodo('p', 'nota', `Varemo se actualiza ${texto}.`)]),
    comoFunciona([nota]),
  );
  return parte;
}
