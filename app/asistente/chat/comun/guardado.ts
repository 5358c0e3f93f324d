// Lo que se dice al volver a una auditoría y al dejarla.

import { enumerar } from '../../../cimientos/texto/comun/enumerar.ts';
import { conMayuscula, diasEntre, iso, texto } from '../../../cimientos/texto/comun/fecha.ts';
import { conPunto } from '../../../cimientos/texto/comun/frases.ts';
import { diceQuien } from '../../sesiones/comun/nota.ts';
import type { AntesDeCambiar, SavedChatLine } from '../../sesiones/comun/registros.ts';

type Dicho = Extract<SavedChatLine, { texto: string }>;

/** No lo escribió ella, o es calificar lo que terminó: si se quedó a medias, Varemo lo vuelve a pedir. */
const loPideVaremo = ({ texto, nota }: Dicho): boolean =>
  diceQuien(nota) || /^Califica “.+”, que ya termin(?:ó|aron)\.$/.test(texto);

/** Una preparación que ya había empezado también la retoma él, en cuanto ve que se cortó. */
const esDePreparar = (visible: string): boolean =>
  /^(?:Prepara la auditoría|Sigue con la preparación donde quedó)\.$/.test(visible);

/** Un papel puede haber entrado a la fila antes de que él contestara, y entonces se hace aunque nadie lo repita. */
const esDeUnPapel = (visible: string): boolean =>
  /^(?:Haz el papel|Corrige ya|Instruye|Mejora para) “/.test(visible);

/** «Hoy», «Ayer» o «Lunes 3 de noviembre»; vacío si el momento no se puede leer. */
export function diaDelChat(momento: string, ahora = new Date()): string {
  const fecha = new Date(momento);
  if (Number.isNaN(fecha.getTime())) return '';
  const dias = diasEntre(fecha, ahora);
  if (dias <= 0) return 'Hoy';
  if (dias === 1) return 'Ayer';
  return conMayuscula(texto(iso(fecha), { conDia: true }).replace(/ de \d+$/, ''));
}

interface AlRegresar {
  ejemplo?: boolean;
  detenido?: boolean;
  cortada?: boolean | undefined;
  aMedias?: boolean | undefined;
  /** Se dañó lo guardado: lo que se ve no es todo. */
  leFalta?: boolean | undefined;
  /** Lo que se contestó en las tarjetas, como se lee en el chat. */
  respuestas?: readonly string[];
  /** Su legajo ya se cerró. */
  cerrada?: boolean;
}

/** Con qué se empieza a platicar; ya cerrada, ahí no se hace ningún papel. */
export const quePedir = (cerrada: boolean): string =>
  cerrada
    ? 'pregúntame lo que necesites saber de ella'
    : 'pregúntame por el avance o pídeme un papel';

export function saludoDeRegreso(
  empresa: string,
  chat: readonly SavedChatLine[],
  {
    ejemplo,
    detenido = false,
    cortada = false,
    aMedias = false,
    leFalta = false,
    respuestas = [],
    cerrada = false,
  }: AlRegresar = {},
): string {
  const estas = `Hola de nuevo. Estás en ${conPunto(empresa)}`;
  if (leFalta)
    return `${estas} El archivo de lo que platicamos se dañó, y a lo de arriba le puede faltar lo último: lo que no veas y todavía necesites, vuélvemelo a pedir.`;
  const deLaPersona = (linea: SavedChatLine): linea is Dicho => linea.quien === 'persona';
  const pedido = chat.findLast(deLaPersona);
  // Una tarjeta con preguntas también es una respuesta. Los que esperaban a que acabara su paso tampoco los leyó.
  const sinLeer = chat
    .slice(chat.findLastIndex(linea => !deLaPersona(linea)) + 1)
    .filter(deLaPersona)
    .filter(linea => !loPideVaremo(linea))
    .map(({ texto }) => texto);
  // Lo que se alcanzó a decir antes de detenerlo no es una respuesta.
  const loDetuvo = detenido && pedido && !loPideVaremo(pedido) ? pedido.texto : undefined;
  const ultimo = sinLeer.at(-1) ?? loDetuvo;
  if (ultimo !== undefined) {
    // Sin que se cerrara, fue Claude quien no contestó: se acabó su límite, o no había internet.
    const porque = cortada ? 'sin respuesta porque Varemo se cerró' : 'sin respuesta';
    // Una tarjeta contestada ya no se puede contestar otra vez; al asistente se le dice al abrir. Sin texto, sólo mandó archivos.
    const soloResponde = (dicho: string) =>
      dicho.trim() !== '' &&
      !respuestas.reduce((queda, una) => queda.replace(una.trim(), ''), dicho).trim();
    // Detenerlo no deshace lo que ya se decidió, lo haya leído o no.
    if ((sinLeer.length > 0 ? sinLeer : [ultimo]).every(soloResponde))
      return `${estas} Lo que contestaste quedó anotado: lo tomo en cuenta en cuanto me escribas.`;
    if (sinLeer.length > 1 && !detenido) {
      const antes = sinLeer.some(esDeUnPapel) ? 'mira en “Rubros” cómo van sus papeles, y ' : '';
      return `${estas} Tus últimos ${sinLeer.length} mensajes se quedaron ${porque}: ${antes}los que todavía necesites, vuélvemelos a pedir.`;
    }
    const si = esDeUnPapel(ultimo)
      ? 'mira en “Rubros” cómo va el papel, y sólo si sigue igual vuélvemelo a pedir'
      : 'si todavía lo necesitas, vuélvemelo a pedir';
    return `${estas} Tu último mensaje ${detenido ? 'lo detuviste' : `se quedó ${porque}`}: ${si}.`;
  }
  const loRetoma = (dicho: Dicho) => loPideVaremo(dicho) || esDePreparar(dicho.texto);
  if ((cortada || aMedias) && !detenido && pedido && !loRetoma(pedido))
    return `${estas} Me quedé a media tarea la última vez: revisa arriba qué alcancé a hacer, y lo que falte vuélvemelo a pedir.`;
  if (ejemplo)
    return 'Hola de nuevo. Estás en la auditoría de ejemplo. Arriba está lo que ya platicamos; pregúntame qué es cada cosa o cómo lo haría Varemo con tu auditoría.';
  return `${estas} Arriba está lo que ya platicamos; ${quePedir(cerrada)}.`;
}

export interface AvisoDeCambio {
  titulo: string;
  texto: string;
  nota: string | null;
  quedarme: string;
  cambiar: string;
}

function detrasDe(nombres: readonly string[]): string {
  if (nombres.length === 0) return 'ya trabaja otra auditoría';
  return `${nombres.length === 1 ? 'ya trabaja el de' : 'ya trabajan los de'} ${enumerar(nombres)}`;
}

/** Lo que se pregunta al dejar una auditoría cuyo asistente trabaja. */
export function avisoDeCambio({
  lleno,
  aqui,
  detras,
  maximo,
}: Pick<AntesDeCambiar, 'lleno' | 'aqui' | 'detras' | 'maximo'>): AvisoDeCambio {
  const esta = aqui || 'esta auditoría';
  if (!lleno)
    return {
      titulo: '¿Cambiar de auditoría?',
      texto: `El asistente sigue trabajando en ${conPunto(esta)} Si cambias, sigue por detrás y al volver lo ves donde iba.`,
      nota: null,
      quedarme: 'Quedarme',
      cambiar: 'Cambiar',
    };
  const caben = maximo === 1 ? 'cabe una auditoría' : `caben ${maximo} auditorías`;
  return {
    titulo: '¿Detener el asistente y cambiar?',
    texto: `El asistente sigue trabajando en ${esta}, y por detrás ${conPunto(detrasDe(detras))} En esta compu ${caben} trabajando por detrás a la vez, para que no se trabe.`,
    nota: `Si cambias, el de ${esta} se detiene: lo que ya escribió se queda, y al volver le pides que siga.`,
    quedarme: 'Quedarme',
    cambiar: 'Detener y cambiar',
  };
}
