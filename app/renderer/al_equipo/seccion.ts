// «Lo que se le pide al equipo»: un mensaje para quienes llevan la auditoría, que copia y manda la persona.
import { fecha } from '../../comun/respuestas/palabras.ts';
import { copiarCarta, ponerCarta } from '../cliente/carta.ts';
import { alDecirQueSi, enEsta } from '../panel/en_esta.ts';
import { pintarSeccion } from '../panel/seccion.ts';
import { type Pintor, visor } from '../panel/visor.ts';
import { botonPlaticar } from '../papeles/renglon.ts';
import { ponerOculto, ponerTexto } from '../piezas/comunes.ts';
import { $ } from '../piezas/nodo.ts';
import { ponerCuenta } from '../piezas/pliegues/pliegues.ts';
import { conPregunta, preguntaDe } from '../piezas/pregunta/pregunta.ts';
import { pastillas } from '../piezas/senales/pastillas.ts';
import { decirEn } from '../piezas/un_momento.ts';
import { varemo } from '../puente.ts';
import { pintarRespuesta } from '../respuestas/caja.ts';

export const pintores: readonly Pintor[] = [
  {
    de: ['pedirEquipo', 'respuestas'],
    pintar({ pedirEquipo: mensaje, respuestas }) {
      const n = mensaje?.cosas.length ?? 0;
      ponerCuenta($('#cuenta-pedir-equipo'), n, n === 0 ? '' : mensaje?.mandado ? 'ok' : 'azul');
      const hay = n > 0 || Boolean(respuestas?.equipo.abierta);
      pintarSeccion('#lista-pedir-equipo', hay, () => {
        pintarRespuesta('equipo');
        ponerOculto($('#pedir-equipo-mensaje-caja')!, n === 0);
        if (!mensaje || n === 0) return;
        const { mandado, texto } = mensaje;
        ponerCarta($('#pedir-equipo-carta')!, texto, 'carta-equipo');
        const cuando = mandado && `Mandado el ${fecha(mandado.fecha)}`;
        $('#pedir-equipo-como-va')!.replaceChildren(
          ...(cuando ? [pastillas([{ tono: 'ok', texto: cuando }])] : []),
        );
        ponerOculto($('#pedir-equipo-mandado')!, mandado !== null);
        ponerTexto($('#pedir-equipo-copiar')!, mandado ? 'Copiarlo otra vez' : 'Copiar el mensaje');
      });
    },
  },
];

export function iniciarAlEquipo(): void {
  $('#pedir-equipo-botones')!.prepend(
    botonPlaticar(
      'Lo que se le pide al equipo',
      'El mensaje para el equipo',
      'lo que se le pide al equipo (pedir_al_equipo.py mensaje)',
    ),
  );
  $('#pedir-equipo-copiar')!.addEventListener('click', async () => {
    const si = await copiarCarta(visor?.pedirEquipo?.texto ?? '');
    const dice = si ? 'Copiado: pégalo en el chat o el correo de tu equipo.' : 'No se pudo copiar.';
    decirEn($('#pedir-equipo-mensaje')!, dice, { falla: !si });
  });
  conPregunta($('#pedir-equipo-mandado')!, 'pedir-equipo-mandado', () => ({
    cont: $('#pedir-equipo-acciones'),
    reemplaza: $('#pedir-equipo-botones'),
    q: preguntaDe('pedirEquipoMandado'),
    alSi: () => alDecirQueSi(varemo.pedirEquipoMandado(enEsta())),
  }));
}
