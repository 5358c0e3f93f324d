// «Conectar con mi despacho», en la hoja de la cuenta: la persona pega la invitación que le mandaron.

import { ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { traer } from '../../../cimientos/piezas/renderer/desplazar.ts';
import { avisoCorto } from '../../../cimientos/piezas/renderer/hojas/ayuda.ts';
import {
  type Parte,
  parteHoja,
  resumenDeParte,
} from '../../../cimientos/piezas/renderer/hojas/partes.ts';
import { nodo, talCual } from '../../../cimientos/piezas/renderer/nodo.ts';
import { comoFunciona } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { sinPunto } from '../../../cimientos/texto/comun/frases.ts';
import type { Cuenta } from '../../cuenta/comun/vista.ts';
import { CONECTAR, entroAlDespacho } from '../../cuenta/renderer/hoja.ts';
import { formaDeInvitacion } from './forma.ts';

export function bloqueConectar({ sinAcceso }: Cuenta): Parte {
  const { forma, mensaje } = formaDeInvitacion(quien => {
    const { nombre, despacho } = quien;
    mensaje.replaceChildren(
      'Listo, ',
      talCual(nombre),
      `: tu compu ya es del ${/^despacho\b/i.test(despacho) ? '' : 'despacho '}`,
      talCual(sinPunto(despacho)),
      '. Las sesiones nuevas de Varemo usan sus reglas.',
    );
    // Ya entró: lo que pedía su invitación no tiene nada más que pedirle.
    for (const una of [invitado, forma]) ponerOculto(una, true);
    resumenDeParte(parte, []);
    const alDia = entroAlDespacho(quien);
    // Lo que se acaba de quitar arriba lo subió fuera de la vista.
    traer(mensaje);
    return alDia;
  });
  const invitado = nodo(
    'p',
    'nota',
    '¿Te invitaron a un despacho? Pega aquí la invitación que te dieron.',
  );
  const parte = parteHoja(
    CONECTAR,
    'sobre',
    invitado,
    mensaje,
    forma,
    comoFunciona([
      'Tu acceso es sólo tuyo: con él entras desde esta compu. Si un día dejas el despacho, quien lleva su cuenta te lo quita, y la cuenta se queda con el despacho.',
    ]),
    avisoCorto(),
  );
  resumenDeParte(parte, sinAcceso ? [{ texto: 'Falta tu invitación', tono: 'espera' }] : []);
  return parte;
}
