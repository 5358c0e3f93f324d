// Lo que la rutina del día avisa o pregunta, y cómo sale: la página le manda la revisión al asistente,
// como si la persona la pidiera.

import { razonOcupado } from '../../../asistente/chat/comun/enfila.ts';
import { enviar } from '../../../asistente/chat/renderer/envio/enviar.ts';
import { chat } from '../../../asistente/chat/renderer/estado.ts';
import { alPedirDelPanel, loQuePide } from '../../../asistente/chat/renderer/pedidos/fila.ts';
import { vecinosDelChat } from '../../../asistente/chat/renderer/vecinos.ts';
import { notaDe, POR_LA_RUTINA } from '../../../asistente/sesiones/comun/nota.ts';
import { vistaActual } from '../../../cimientos/marco/renderer/vistas.ts';
import { abierta } from '../../../cimientos/panel/renderer/visor.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { horaCorta, laHora } from '../../../cimientos/texto/comun/hora.ts';
import { type Letrero, ponerLetrero, quitarLetrero } from '../../turnos/renderer/letrero.ts';
import type { AvisoDeRutina, TocaRutina } from '../comun/puente.ts';
import { acaboLaPausa, PREGUNTA, pintarRutina } from './panel.ts';

let mandando = false;

/** Sólo cuenta como hecha la que le llegó al asistente. */
const corrio = (trabajo: Trabajo, boton = false) =>
  varemo.rutinaCorrio({ trabajo, boton }).catch(() => {});

/** Aunque se vea el despacho o la copia de otra: nadie más la manda. */
function sePuede(trabajo: Trabajo): boolean {
  const esEsa = abierta?.trabajo === trabajo && chat.auditoria === trabajo;
  const preparada = abierta?.avance?.preparacion?.estado === 'lista';
  const razon = razonOcupado({ conectado: chat.sesionLista, ocupado: chat.ocupado });
  const libre = razon === null && !abierta?.copiaInicial;
  return esEsa && preparada && libre && vistaActual === 'asistente';
}

/** Si ahora no se puede, el proceso principal vuelve a decirlo en un minuto. */
export async function correrRutina({ trabajo, atrasada, hora, dia }: TocaRutina): Promise<void> {
  acaboLaPausa();
  // Ya le toca correr: lo que se preguntó antes de que se renovara el límite no espera respuesta.
  quitarLetrero(PREGUNTA);
  if (mandando || !sePuede(trabajo)) return;
  mandando = true;
  const leToca = await varemo.apartarRutina(trabajo).catch(() => false);
  const { texto, visible, loNuevo } = loQuePide('revisar');
  const nota = notaDe(POR_LA_RUTINA, vecinosDelChat.enCualAno?.(trabajo));
  const salio =
    leToca &&
    sePuede(trabajo) &&
    (await enviar(texto, visible, [], { quieto: true, loNuevo, nota }).envio);
  mandando = false;
  if (!salio) return;
  if (atrasada)
    ponerLetrero({
      en: trabajo,
      texto: `La rutina de hoy corre ahora, a ${laHora(horaCorta(new Date()))}, y no ${dia ? `${dia} ` : ''}a ${laHora(hora)}: a esa hora la app o la compu estaban cerradas.`,
    });
  // Lo que se avisó de la de otro día ya no es cierto.
  else quitarLetrero(undefined, trabajo);
  await corrio(trabajo);
}

const responder = (decision: 'seguir' | 'pausar') => () =>
  varemo.responderRutina(decision).then(pintarRutina, () => {});

function letreroDe(aviso: AvisoDeRutina): Letrero {
  if (aviso.tipo === 'otra') return { texto: aviso.texto ?? '', en: aviso.trabajo };
  const { pct, renueva } = aviso;
  if (aviso.tipo === 'agotado')
    return {
      texto: `Se acabó tu límite semanal de Claude: la rutina de hoy no corrió. Se renueva ${renueva ?? 'en unos días'} y ese día vuelve sola.`,
    };
  return {
    clave: PREGUNTA,
    texto: `Llevas ${pct} % de tu límite semanal de Claude. ¿Sigo con la rutina del día o la pauso hasta que se renueve${renueva ? `, ${renueva}` : ''}? Si la pausas, ese día vuelve sola, con su horario.`,
    botones: [
      ['Seguir', responder('seguir')],
      ['Pausarla', responder('pausar')],
    ],
  };
}

export function avisarRutina(aviso: AvisoDeRutina): void {
  // Lo que se avisa ahora ya contesta lo que se preguntó antes.
  quitarLetrero(PREGUNTA);
  ponerLetrero(letreroDe(aviso));
}

export function iniciarRutina(): void {
  alPedirDelPanel('revisar', en => {
    // La de hoy ya la pidió la persona.
    quitarLetrero(PREGUNTA);
    quitarLetrero(undefined, en);
    void corrio(en, true);
  });
  varemo.alTocaRutina(dicho => void correrRutina(dicho));
  varemo.alAvisoRutina(avisarRutina);
}
