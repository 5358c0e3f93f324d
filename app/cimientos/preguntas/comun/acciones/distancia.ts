// Lo que se le pide a la compu que lleva la auditoría, desde otra.

import { QUEDA_POR_MANDAR } from '../../../panel/comun/a_distancia.ts';
import { citado } from '../../../texto/comun/comillas.ts';
import { conMayuscula } from '../costo.ts';
import type { Acciones } from './frases.ts';

const LA_QUE_LA_LLEVA = 'la compu que la lleva';
const SIN_NUBE = `${QUEDA_POR_MANDAR} `;
const SE_RETIRA = 'Mientras no se aplique, lo puedes retirar en “Lo que decidiste a distancia”.';

interface PedirHacer {
  papel: string;
  quien?: string;
  enLinea?: boolean;
  /** La nube no contesta. */
  sinRed?: boolean;
}

export const aDistancia = {
  pedirAlAsistente: ({
    que,
    papel,
    quien = LA_QUE_LA_LLEVA,
    apagada = false,
    sinRed = false,
  }: {
    que: string;
    papel: string;
    quien?: string;
    apagada?: boolean;
    /** La nube no contesta: si su compu está apagada tampoco se sabe. */
    sinRed?: boolean;
  }) => ({
    pregunta: `¿Pedirle ${que}?`,
    boton: 'Pedirlo',
    texto: `${sinRed ? SIN_NUBE : ''}Le llega a ${quien}, que lo pone en su fila si ${citado(papel)} sigue como lo ves${apagada && !sinRed ? ': está apagada, así que le llega cuando se prenda' : ''}. Queda anotado con tu cuenta.`,
    gasta: `Del límite de Claude de ${quien}, no del tuyo.`,
    vuelta: SE_RETIRA,
  }),
  pedirHacer: ({ papel, quien = LA_QUE_LA_LLEVA, enLinea = true, sinRed = false }: PedirHacer) => {
    const Quien = conMayuscula(quien);
    const espera = sinRed
      ? SIN_NUBE
      : enLinea
        ? ''
        : `${Quien} está apagada: tu pedido le llega cuando se prenda. `;
    return {
      pregunta: `¿Pedir ${citado(papel)}?`,
      boton: 'Pedirlo',
      texto: `${espera}${espera ? 'Esa compu' : Quien} lo pone en su fila y lo hace con su revisión, como cualquier otro. Aquí ves cómo va.`,
      gasta: `De la cuenta de Claude de ${quien}, como cualquier papel; no de la tuya.`,
      vuelta: 'Mientras no llegue, lo retiras en “Lo que decidiste a distancia”.',
    };
  },
  asiDistancia: ({ que }: { que: string }) => ({
    pregunta: `¿“Así” en ${que}?`,
    boton: 'Mandarlo',
    texto:
      'Le llega a la compu que la lleva, que lo aplica si sigue como lo ves. Queda anotado con tu cuenta.',
    vuelta: SE_RETIRA,
  }),
  pedirPapel: () => ({
    pregunta: '¿Pedir una copia de este papel?',
    boton: 'Pedirla',
    texto:
      'Se le pide a la compu que lleva la auditoría: te llega una copia de sólo lectura en unos minutos, en cuanto esté prendida.',
    vuelta: 'No cambia nada en la compu que la lleva.',
  }),
} satisfies Acciones;
