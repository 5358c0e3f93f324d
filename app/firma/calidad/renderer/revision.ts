// «Revisión de calidad»: lo que se propone, lo que decidió el socio que firma y cómo terminó quien la revisa.
import { QUEDA_POR_MANDAR } from '../../../cimientos/panel/comun/a_distancia.ts';
import { quienAplica } from '../../../cimientos/panel/renderer/copia.ts';
import { sinDespacho } from '../../../cimientos/panel/renderer/en_equipo.ts';
import { apagar } from '../../../cimientos/piezas/renderer/botones/apagar.ts';
import { botonDecide, nota } from '../../piezas/renderer/renglon.ts';
import {
  loQueEscribio,
  paraDecidir,
  quedaPorMandar,
  sinVerse,
  vaEnCamino,
} from '../../piezas/renderer/socio.ts';
import { lineasDeRevision, mandado, type QuienMira } from '../comun/palabras.ts';
import { LARGO } from '../comun/puente.ts';
import { yaSeReviso } from '../comun/tarjetas/puntos.ts';
import { type QualityReviewView, sigueLaRevision } from '../comun/ver.ts';
import { cajaCalidad } from './caja.ts';
import { decidir } from './decidir.ts';
import { mandarCalidad } from './mandar.ts';
import { type Tarjeta, tarjetaCalidad } from './tarjeta.ts';

/** No tiene vuelta atrás, y lo que quede sin marcar lo leen todos. */
function loQueQuedaSinMarcar({ puntos }: QualityReviewView): string {
  const quedan = (puntos ?? []).filter(
    punto => !yaSeReviso(punto) && !sinVerse('calidad_revisar', uno => uno.punto === punto.clave),
  ).length;
  if (quedan === 0) return '';
  return quedan === 1
    ? ' Queda un punto sin marcar, y se va a decir cuál.'
    : ` Quedan ${quedan} puntos sin marcar, y se va a decir cuáles.`;
}

/** `deFuera`: la terminó alguien que no tiene cuenta, y lo anota quien firma. */
function terminar(
  calidad: QualityReviewView,
  deFuera: string | undefined,
  fila: HTMLElement,
  botones: HTMLElement,
): void {
  const yaSePuede = calidad.fechado
    ? 'ya se puede cerrar el legajo'
    : `${deFuera ? 'ya se' : 'el socio ya'} puede fechar el informe`;
  const suya = deFuera
    ? {
        pregunta: `¿${deFuera} terminó la revisión de calidad?`,
        queda: 'Queda con su nombre y su conclusión, anotada por ti',
        campo:
          'Su conclusión: qué revisó (los juicios importantes y lo que se concluyó) y si algo le preocupa',
        falta: 'Escribe su conclusión: qué revisó y si algo le preocupa.',
      }
    : {
        pregunta: '¿Terminaste la revisión de calidad?',
        queda: 'Queda con tu nombre y tu conclusión',
        campo:
          'Tu conclusión: qué revisaste (los juicios importantes y lo que se concluyó) y si algo te preocupa',
        falta: 'Escribe tu conclusión: qué revisaste y si algo te preocupa.',
      };
  cajaCalidad(fila, botones, {
    ...suya,
    donde: 'revision',
    texto: `${suya.queda}, y no tiene vuelta atrás: ${yaSePuede}, si no falta otra cosa.${loQueQuedaSinMarcar(calidad)}`,
    boton: 'Terminar la revisión',
    minimo: 20,
    largo: LARGO.conclusion,
    alto: 3,
    escrito: loQueEscribio('calidad_terminar'),
    vio: suya => suya,
    alMandar: (conclusion, en) => mandarCalidad('calidad_terminar', { conclusion }, en),
  });
}

/** La que ya se mandó no se manda otra vez: dice en qué va. */
function botonDecidir(
  calidad: QualityReviewView,
  yaVa: boolean,
  fila: HTMLElement,
  botones: HTMLElement,
): HTMLElement {
  const [clase, texto] =
    calidad.situacion === 'por_decidir'
      ? (['boton-acento', 'Decidir'] as const)
      : (['boton-vidrio', 'Cambiar la decisión'] as const);
  const suyo = botonDecide(clase, texto, () => decidir(calidad, fila, botones));
  suyo.dataset.hace = 'decidir-revision';
  apagar(
    suyo,
    yaVa && {
      titulo: texto,
      estado: quedaPorMandar('calidad_decidir')
        ? `Ya lo decidiste. ${QUEDA_POR_MANDAR}`
        : `Ya mandaste tu decisión: ${quienAplica()?.enLineaTexto}.`,
      nota: 'Cuando se aplique, tu copia lo dice. Si cambias de opinión, retírala en “Lo que decidiste a distancia”.',
    },
  );
  return suyo;
}

function filaRevision(calidad: QualityReviewView, mira: QuienMira): HTMLElement {
  const { situacion, chip, tono, texto } = calidad;
  const yaVa = mira.socio && vaEnCamino('calidad_decidir');
  const partes = {
    clase: 'calidad-revision',
    titulo: 'Revisión de calidad',
    pastilla: { texto: chip, tono },
    lineas: lineasDeRevision(calidad, mira, sinDespacho()),
    contexto: texto,
    ...(!yaVa && { donde: 'revision' as const }),
  };
  return tarjetaCalidad(partes, (botones, fila) => {
    if (yaVa) {
      const renglon = nota(
        quedaPorMandar('calidad_decidir')
          ? QUEDA_POR_MANDAR
          : { etiqueta: 'Mandado', texto: mandado(quienAplica()!.enLineaTexto) },
      );
      renglon.classList.add('calidad-mandado');
      fila.append(renglon);
    }
    if (!sigueLaRevision(calidad)) return;
    if (mira.socio && situacion !== 'terminada') {
      const suyo = botonDecidir(calidad, yaVa, fila, botones);
      // También mientras va: recuerda lo que se veía, y ya aplicada no se ofrece otra vez hasta que la copia la trae.
      const toca = paraDecidir([suyo], 'calidad_decidir');
      botones.append(...(yaVa ? [suyo] : toca));
    }
    if ((mira.deFuera || (mira.revisor && !mira.socio)) && situacion === 'en_revision') {
      const dice = mira.deFuera ? 'Ya la terminó' : 'Terminé la revisión';
      const suyo = botonDecide('boton-acento', dice, () =>
        terminar(calidad, mira.deFuera, fila, botones),
      );
      botones.prepend(...paraDecidir([suyo], 'calidad_terminar'));
    }
  });
}

export const tarjetaRevision: Tarjeta = { clave: 'revision', hay: () => true, fila: filaRevision };
