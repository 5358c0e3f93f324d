// Cómo va una decisión tomada a distancia, en palabras.
import { conMayuscula, fechaCorta } from '../../../cimientos/texto/comun/fecha.ts';
import { conPunto } from '../../../cimientos/texto/comun/frases.ts';
import { horaDoce, laHora } from '../../../cimientos/texto/comun/hora.ts';
import type { Decision, DecisionStateText, Tono } from './registros.ts';

const LA_QUE_LA_LLEVA = 'la compu que la lleva';
const SIETE_DIAS = 'en 7 días';

/** Cuánto hace, o el día y la hora si ya pasó un día; vacío si no se puede leer. */
export function cuandoFue(momento: string | null | undefined, ahora: number): string {
  const fecha = new Date(momento ?? Number.NaN);
  const minutos = Math.max(0, Math.round((ahora - fecha.getTime()) / 60_000));
  if (Number.isNaN(minutos)) return '';
  if (minutos < 1) return 'hace un momento';
  if (minutos < 60) return `hace ${minutos} min`;
  if (minutos < 1440) return `hace ${Math.round(minutos / 60)} h`;
  return `el ${fechaCorta(momento, ahora)} a ${laHora(horaDoce(fecha))}`;
}

/** Las versiones de antes acababan su frase con otro punto después de «p. m.». */
export const sinPuntoDoble = (texto: string): string => texto.replaceAll('. m..', '. m.');

const CAMBIO = /^No se aplicó: cambió\.\s*/;
const YA_RESUELTO =
  /^(?:Ya lo aprobó|Ya lo había contestado|Ya no espera|Esa pregunta ya no espera|Ese pendiente ya se resolvió)/;
const NO_SE_APLICO = /^No se aplicó:\s*/;

/** Por qué no se aplicó, sin repetir lo que ya dice su pastilla. */
export const porQueCambio = (dicho: string): string =>
  conMayuscula(sinPuntoDoble(dicho.replace(CAMBIO, '')));
export const porQueNoSeAplico = (dicho: string): string =>
  conMayuscula(sinPuntoDoble(dicho.replace(NO_SE_APLICO, '')));

/** Alguien más lo resolvió antes: no es una falla, ni hay nada que volver a decidir. */
export function yaResuelto({ clase, por_que }: { clase?: unknown; por_que?: unknown }): boolean {
  const porque = typeof por_que === 'string' ? por_que.replace(CAMBIO, '') : '';
  return clase === 'cambio' && YA_RESUELTO.test(porque);
}

/** A una pregunta, o de una corrección. En su copia ya no espera, así que ahí no hay qué volver a ver. */
const OTRO_DIJO = /^(?:[^“]* ya contestó|Ya se decidió) otra cosa: /;
const SE_CAMBIA_ALLA =
  'Eso es lo que vale: para cambiarlo, díselo a quien lleva la auditoría, que se lo escribe a su asistente.';

const VALE_LO_QUE_VISTE = 'Lo que apruebas vale para la versión que viste.';
const PUSO_A_OTRO = /^[^“]* ya puso a /;
const SE_CAMBIA_QUIEN_FIRMA =
  'Eso es lo que vale: para cambiarlo, díselo a quien lleva la auditoría, que pica “Cambiar quién firma”.';

const SIN_ACCESO = 'a la compu que la lleva se le quitó el acceso';
const SE_QUEDO_ALLA =
  'Después, a esa compu se le quitó el acceso: si todavía hace falta, díselo a quien lleva la auditoría.';
/** En la copia de esa compu ya no se ve cómo va. */
const sinSuCopia = (texto: string): string =>
  texto.replace(/(?:\.|:)[^.:]*en tu copia[^.]*\.$/, '.');

/** Las que llegan a alguien, en lugar de aplicarse. */
export const LE_LLEGAN: Partial<Record<Decision['tipo'], string>> = {
  platica_pendiente:
    'Le llegó al asistente de la compu que la lleva: su respuesta sale en tu copia del pendiente.',
  pedir_papel:
    'Le llegó a la compu que la lleva: su asistente lo pone en la fila y lo hace con su revisión. Cómo va, en tu copia.',
  cambio_papel: 'Le llegó al encargado como pendiente de ese papel. Cómo va, en tu copia.',
};

function porAplicar(
  { tipo, en_linea, quien, vence }: Decision,
  ahora: number,
): [chip: string, detalle: string] {
  const lleva = quien || LA_QUE_LA_LLEVA;
  const apagada = en_linea === false;
  if (tipo === 'platica_pendiente')
    return [
      'Por llegar',
      apagada
        ? `Le llega al asistente cuando se prenda ${lleva}: te contesta en tu copia del pendiente.`
        : `Le llega al asistente de ${lleva} en cuanto la reciba: te contesta en tu copia del pendiente.`,
    ];
  const dia = fechaCorta(vence, ahora);
  if (tipo === 'pedir_papel') {
    const llega = apagada
      ? `Le llega cuando se prenda ${lleva}: ahí se pone en su fila`
      : `${conMayuscula(lleva)} lo pone en su fila en cuanto lo reciba`;
    return [
      apagada ? 'Esa compu está apagada' : 'Por llegar',
      `${llega} y su asistente lo hace con su revisión. Si no llega${dia ? `, vence el ${dia}` : ` ${SIETE_DIAS}, vence`}.`,
    ];
  }
  const llega = apagada
    ? `Llega cuando se prenda ${lleva}`
    : `${conMayuscula(lleva)} la aplica en cuanto la reciba`;
  return [
    'Por aplicar',
    `${llega}. Si no se aplica${dia ? `, vence el ${dia}` : ` ${SIETE_DIAS}, vence`}.`,
  ];
}

function noAplicada({ resultado, tipo }: Decision): DecisionStateText {
  const { clase, por_que, texto } = resultado ?? {};
  if (yaResuelto(resultado ?? {}))
    return { tono: '', chip: 'Ya estaba resuelto', detalle: porQueCambio(por_que ?? '') };
  const cambio = porQueCambio(por_que || 'Cambió desde que lo viste.');
  if (clase === 'cambio' && OTRO_DIJO.test(cambio))
    return { tono: 'rojo', chip: 'No se aplicó', detalle: `${cambio} ${SE_CAMBIA_ALLA}` };
  const yaHayOtro = tipo === 'socio_firma' && PUSO_A_OTRO.test(cambio);
  if (clase === 'cambio')
    return {
      tono: 'rojo',
      chip: 'No se aplicó: cambió',
      detalle: `${cambio} ${yaHayOtro ? SE_CAMBIA_QUIEN_FIRMA : VALE_LO_QUE_VISTE}`,
      verOtraVez: true,
    };
  const porque = por_que || texto || 'La compu que la lleva no la pudo aplicar.';
  return { tono: 'rojo', chip: 'No se aplicó', detalle: porQueNoSeAplico(porque) };
}

/** La retiró sin internet, y cuando la nube lo supo ya era tarde. */
export const YA_SE_APLICO = 'Se aplicó aunque la retiraste.';

export function estadoDe(una: Decision, ahora: number): DecisionStateText {
  const { decidida, error, estado, quien, razon_estado, resultado, retirada, sin_acceso, tipo } =
    una;
  const dice = (tono: Tono, chip: string, detalle: string): DecisionStateText => ({
    tono,
    chip,
    detalle,
  });
  switch (estado) {
    case 'por_mandar':
      return {
        ...dice(
          'warn',
          'Por mandar',
          `La nube no contesta: sale sola, con la misma identidad, cuando vuelva. La decidiste ${cuandoFue(decidida, ahora)}, con la hora de tu compu.`,
        ),
        retirar: true,
      };
    case 'por_confirmar':
      return {
        ...dice(
          'warn',
          'Por confirmar',
          'La platicaste en tu compu y la dejaste para confirmarla desde tu celular. También la puedes confirmar aquí.',
        ),
        retirar: true,
        confirmar: true,
      };
    case 'por_aplicar':
      return { ...dice('warn', ...porAplicar(una, ahora)), retirar: true };
    case 'por_retirar':
      return dice(
        'warn',
        'Por retirar',
        'La nube no contesta: se retira sola cuando vuelva. Si ya había llegado, puede aplicarse.',
      );
    case 'aplicada': {
      const leLlego = LE_LLEGAN[tipo];
      const suyo = sinPuntoDoble(resultado?.texto ?? '');
      const tarde = una.no_se_retiro ? `${YA_SE_APLICO} ` : '';
      // Lo que se le pidió pudo quedarse en ella a medias.
      if (leLlego && sin_acceso)
        return dice('warn', 'Le llegó', `${tarde}${sinSuCopia(suyo || leLlego)} ${SE_QUEDO_ALLA}`);
      if (leLlego) return dice('ok', 'Le llegó', `${tarde}${suyo || leLlego}`);
      return dice('ok', 'Aplicada', `${tarde}${suyo || 'Se aplicó en la compu que la lleva.'}`);
    }
    case 'no_aplicada':
      return noAplicada(una);
    case 'vencida': {
      const que = una.sin_salir
        ? 'no pudo salir de tu compu'
        : `${quien || LA_QUE_LA_LLEVA} no la aplicó`;
      const detalle = `Pasaron 7 días y ${que}. Para no aplicar algo viejo, ábrelo y vuelve a decidirlo.`;
      return { ...dice('rojo', 'Venció sin aplicarse', detalle), verOtraVez: true };
    }
    case 'retirada': {
      const cuando = cuandoFue(retirada?.fecha, ahora);
      const dicho = `La retiraste${cuando && ` ${cuando}`}`;
      const detalle = retirada?.razon ? `${dicho}: ${retirada.razon}` : conPunto(dicho);
      return dice('', 'Retirada', detalle);
    }
    case 'cancelada': {
      const razon = razon_estado || (sin_acceso && SIN_ACCESO);
      const porque = razon ? `${conMayuscula(razon)}.` : 'Ya no se puede aplicar.';
      const otraVez = sin_acceso
        ? 'vuelve a decidirlo donde se siga la auditoría'
        : 'ábrelo y vuelve a decidirlo';
      const detalle = `${porque} No se aplicó: ${otraVez}.`;
      return { ...dice('rojo', 'Cancelada', detalle), verOtraVez: true };
    }
    case 'no_salio':
      return dice('rojo', 'No salió', error || 'La nube no la aceptó.');
    default:
      return dice('', 'Sin noticias', '');
  }
}
