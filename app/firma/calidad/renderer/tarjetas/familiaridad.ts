// «Muchos años con el mismo socio»: rota quien firma, la revisa otro, o quien firma dice por qué no hace falta.
import { soloVer } from '../../../../cimientos/panel/renderer/copia.ts';
import {
  LO_PONEN,
  poneQuienFirma,
  sinDespacho,
} from '../../../../cimientos/panel/renderer/en_equipo.ts';
import { iconoEn } from '../../../../cimientos/piezas/renderer/comunes.ts';
import { boton, con, nodo } from '../../../../cimientos/piezas/renderer/nodo.ts';
import type { Linea } from '../../../piezas/comun/firma.ts';
import { botonDecide } from '../../../piezas/renderer/renglon.ts';
import { LARGO } from '../../comun/puente.ts';
import type { Familiaridad } from '../../comun/revisor.ts';
import {
  fundamentoDe,
  lineasDeFamiliaridad,
  loDecide,
  pastillaDeFamiliaridad,
} from '../../comun/tarjetas/familiaridad.ts';
import type { QualityReviewView } from '../../comun/ver.ts';
import { cajaCalidad } from '../caja.ts';
import { mandarCalidad } from '../mandar.ts';
import { type Tarjeta, tarjetaCalidad } from '../tarjeta.ts';
import { queLaReviseOtro } from './otro.ts';
import { cambiarQuienFirma } from './rotar.ts';

const REVISE_OTRO = 'Que la revise otro';
const SIN_OTRO =
  'Esta compu no está unida a un despacho: aquí no hay otro socio que la firme. La puede revisar alguien de fuera.';

const noHaceFalta = (fila: HTMLElement, botones: HTMLElement) =>
  cajaCalidad(fila, botones, {
    donde: 'familiaridad',
    pregunta: '¿Por qué no hace falta rotar ni que otro la revise?',
    texto: `Queda con tu nombre y tu razón, como algo que va contra lo que propone Varemo: lo normal es rotar.${sinDespacho() ? '' : ' El revisor de calidad y el despacho la ven.'}`,
    campo: 'Tu razón, en una línea: por qué la relación no pone en riesgo tu objetividad',
    boton: 'Guardar mi razón',
    falta: 'Escribe tu razón, en una línea.',
    largo: LARGO.razon,
    vio: ({ familiaridad }) => familiaridad,
    alMandar: (razon, en) => mandarCalidad('calidad_familiaridad', { razon }, en),
  });

/** A quién le toca cada salida, mientras no se escoja una. */
function aQuienLeToca(suya: Familiaridad, socio: boolean, fechado: boolean): Linea[] {
  if (suya.salida || fechado) return [];
  if (sinDespacho()) return [SIN_OTRO];
  if (!soloVer)
    return [
      !poneQuienFirma() && { etiqueta: 'Para rotar', texto: LO_PONEN },
      !socio && `Si no rota, ${loDecide(suya)}`,
    ].filter(linea => linea !== false);
  const siNo = socio
    ? 'decide aquí abajo, en “Revisión de calidad”, que la revise otro socio; que no hace falta, se anota en esa compu.'
    : loDecide(suya);
  return [
    {
      etiqueta: 'Para rotar',
      texto: `${soloVer.quien} cambia quién la firma, con “Cambiar quién firma”.`,
    },
    { etiqueta: 'Si no rota', texto: siNo },
  ];
}

function ponerSalidas(
  calidad: QualityReviewView,
  socio: boolean,
  fila: HTMLElement,
  botones: HTMLElement,
): void {
  const falta = !calidad.familiaridad!.salida;
  const otro = () => queLaReviseOtro(socio);
  if (soloVer) {
    con(botones, falta && socio && botonDecide('boton-vidrio', REVISE_OTRO, otro));
    return;
  }
  const no =
    falta &&
    socio &&
    boton('boton-vidrio', 'No hace falta, porque…', () => noHaceFalta(fila, botones));
  if (sinDespacho()) {
    con(botones, falta && socio && boton('boton-vidrio', REVISE_OTRO, otro), no);
    return;
  }
  con(
    botones,
    poneQuienFirma() &&
      boton(falta ? 'boton-acento' : 'boton-vidrio', 'Cambiar quién firma', () =>
        cambiarQuienFirma(
          calidad,
          fila,
          botones,
          falta && boton('boton-vidrio', REVISE_OTRO, otro),
        ),
      ),
    falta && boton('boton-vidrio', REVISE_OTRO, otro),
    no,
  );
}

export const tarjetaFamiliaridad: Tarjeta = {
  clave: 'familiaridad',
  hay: ({ familiaridad }) => familiaridad?.aviso === true,
  fila(calidad, { socio }) {
    const suya = calidad.familiaridad!;
    const partes = {
      clase: 'calidad-familiaridad-tarjeta',
      titulo: 'Muchos años con el mismo socio',
      pastilla: pastillaDeFamiliaridad(suya),
      lineas: [...lineasDeFamiliaridad(suya), ...aQuienLeToca(suya, socio, calidad.fechado)],
      donde: 'familiaridad' as const,
      contexto: suya.texto,
    };
    return tarjetaCalidad(partes, (botones, fila) => {
      iconoEn(fila.querySelector('.nombre-papel')!, 'aviso');
      const dicho = fila.querySelectorAll('.nota-papel')[lineasDeFamiliaridad(suya).length - 1];
      dicho?.after(nodo('p', 'nota chica', fundamentoDe(suya)));
      if (!calidad.fechado) ponerSalidas(calidad, socio, fila, botones);
    });
  },
};
