// Lo que se le dice a la persona cuando no hay internet o la nube no contesta.
import { cuandoEnLetra } from '../../texto/comun/cuando.ts';
import { acabaDeVolver } from './conexion.ts';
import type { ConnectivityState, NetworkNotice } from './registros.ts';

/** Lo que espera en esta compu para mandarse. */
export interface PorSalir {
  porMandar?: number;
  /** Decisiones del socio a distancia; null si se trabaja sin despacho. */
  decisiones?: number | null;
}

export function distanciaEspera(decisiones = 0): string {
  if (decisiones === 0)
    return 'Lo que decide el socio a distancia: lo suyo se queda en su compu y sale solo; lo que decidió para esta compu llega y se aplica cuando vuelva.';
  const [esperan, salen] =
    decisiones === 1
      ? ['una decisión espera', 'sale sola']
      : [`${decisiones} decisiones esperan`, 'salen solas'];
  return `Lo que decides a distancia como socio: ${esperan} en tu compu, con la hora de tu compu, y ${salen} cuando vuelva.`;
}

function cosasQueEsperan(porMandar: number): string {
  if (porMandar === 0)
    return 'Lo que se manda a la nube de Varemo (comentarios, el tablero del equipo): se manda solo al volver.';
  return porMandar === 1
    ? 'Una cosa espera en tu compu para mandarse; se manda sola.'
    : `${porMandar} cosas esperan en tu compu para mandarse; se mandan solas.`;
}

export function aviso(
  estado: ConnectivityState,
  { porMandar = 0, decisiones = 0 }: PorSalir = {},
  ahora = Date.now(),
): NetworkNotice | null {
  if (estado.sinInternet) {
    // De otro día, con su fecha: la compu se queda prendida de noche.
    const desde = cuandoEnLetra(new Date(estado.desde ?? ahora), ahora).replace('hoy a ', '');
    return {
      tipo: 'sin_internet',
      texto: 'Sin internet',
      // La hora ya termina en punto («p. m.»).
      detalle: `Desde ${desde} Lo que necesita internet espera y sigue solo al volver.`,
      titulo: 'Sin internet',
      resumen:
        'Varemo sigue con lo que no necesita internet. Lo demás espera y sigue solo en cuanto vuelva: no se pierde nada.',
      puedes: [
        'Ver el avance, abrir los papeles y sus notas, copiarlos y pasarlos a Word.',
        'Revisar y aprobar papeles: la aprobación se anota con la hora de tu compu, marcada así.',
        'Copiar el correo para el cliente y escribirle al asistente: contesta en cuanto vuelva.',
      ],
      espera: [
        'El asistente y los papeles que corren: esperan y siguen donde iban; un papel no se da por fallado.',
        'Lo que no arranca: los papeles en fila arrancan solos al volver.',
        cosasQueEsperan(porMandar),
        ...(decisiones === null ? [] : [distanciaEspera(decisiones)]),
      ],
      ayuda: [
        'Si se va el internet a media tarea, Claude lo intenta solo por unas tres horas. Si tarda más, el papel vuelve a la fila y arranca solo cuando regrese.',
        'Sin internet tampoco se bajan las leyes ni las plantillas, ni se actualiza Varemo: se ponen al día solas al volver.',
      ],
    };
  }
  if (estado.sinNube)
    return {
      tipo: 'sin_nube',
      texto: 'Sin conexión con Varemo',
      detalle:
        'Hay internet, pero la nube de Varemo no contesta. Lo del equipo se manda solo cuando conteste.',
      titulo: 'Sin conexión con la nube de Varemo',
      resumen:
        'El asistente y los papeles siguen. Lo del equipo de tu despacho espera hasta que la nube de Varemo vuelva a contestar.',
      puedes: [
        'Todo lo de tu compu: el asistente, los papeles, revisar y aprobar.',
        'Ver la última copia que bajaste de cada auditoría del despacho, con su hora (si eres socio).',
      ],
      espera: [
        'Apartar papeles, el tablero del equipo, los comentarios y lo nuevo de Varemo: se mandan solos cuando conteste.',
        distanciaEspera(decisiones ?? 0),
      ],
      ayuda: [
        'Un papel que corre sin la nube ya lo dice en su apartado en cuanto vuelve; otra compu no lo toma mientras tanto.',
      ],
    };
  if (acabaDeVolver(estado, ahora))
    return {
      tipo: 'volvio',
      texto: 'Volvió el internet',
      detalle: porMandar > 0 ? 'Mandando lo que se quedó pendiente…' : 'Todo sigue solo.',
    };
  return null;
}
