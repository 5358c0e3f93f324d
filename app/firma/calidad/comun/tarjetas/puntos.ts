// Lo que se lee de los puntos que revisa quien hace la revisión de calidad.
import { plural } from '../../../../cimientos/nube/comun/palabras.ts';
import type { Pill } from '../../../../cimientos/piezas/comun/pastilla.ts';
import { conMinuscula } from '../../../../cimientos/texto/comun/fecha.ts';
import { sinPunto } from '../../../../cimientos/texto/comun/frases.ts';
import type { Linea } from '../../../piezas/comun/firma.ts';
import type { PuntoDeCalidad as Punto } from '../revisor.ts';
import { type QualityReviewView, sigueLaRevision } from '../ver.ts';

const ESTADO_PUNTO: Readonly<Record<string, Pill>> = {
  revisado: { texto: 'Revisado', tono: 'listo' },
  cambio: { texto: 'Cambió', tono: 'espera' },
};
const SIN_REVISAR: Pill = { texto: 'Sin revisar' };

export const pastillaDelPunto = ({ estado }: Punto): Pill => ESTADO_PUNTO[estado] ?? SIN_REVISAR;

export const yaSeReviso = (punto: Punto): boolean => pastillaDelPunto(punto) !== SIN_REVISAR;

const enEstado = (puntos: readonly Punto[], cual: string) =>
  puntos.filter(({ estado }) => estado === cual).length;

export const cuantosVan = (puntos: readonly Punto[]): string =>
  `${enEstado(puntos, 'revisado')} de ${puntos.length}`;

export function pastillaDePuntos(puntos: readonly Punto[]): Pill {
  if (enEstado(puntos, 'revisado') === puntos.length)
    return { texto: 'Todo revisado', tono: 'listo' };
  return {
    texto: `${cuantosVan(puntos)} revisados`,
    tono: puntos.some(yaSeReviso) ? 'espera' : '',
  };
}

/** La revisión sigue: todavía se marcan. */
export const seRevisa = (suya: QualityReviewView): boolean =>
  suya.situacion === 'en_revision' && sigueLaRevision(suya);

export const enFrase = ({ titulo }: Punto): string => conMinuscula(sinPunto(titulo));

export function lineasDePuntos(suya: QualityReviewView, leToca: boolean): string[] {
  const puntos = suya.puntos ?? [];
  const cambiaron = enEstado(puntos, 'cambio');
  const sinMarcar = suya.terminada?.sinMarcar ?? [];
  const cuales = puntos.filter(({ clave }) => sinMarcar.includes(clave)).map(enFrase);
  return [
    leToca && seRevisa(suya)
      ? 'Revisa cada punto en cuanto esté listo, durante la auditoría: cada uno queda con su fecha, y si después cambia, se ve.'
      : `Lo revisa ${suya.decision?.revisor?.nombre || 'el revisor'}, punto por punto y durante la auditoría: cada uno queda con su fecha.`,
    cambiaron > 0 &&
      `${cambiaron === 1 ? 'Un punto cambió' : `${cambiaron} puntos cambiaron`} desde que se revisó${seRevisa(suya) ? ': conviene verlo otra vez' : ''}.`,
    sinMarcar.length > 0 &&
      `Terminó con ${sinMarcar.length === 1 ? 'un punto' : `${sinMarcar.length} puntos`} sin marcar: ${cuales.join('; ')}.`,
  ].filter(linea => linea !== false);
}

export function lineasDelPunto({ texto, donde, ultima, estado, veces }: Punto): Linea[] {
  const cambio = estado === 'cambio' ? '; después cambió' : '';
  const cuantas = veces > 1 ? ` (${plural(veces, 'vez', 'veces')})` : '';
  return [
    texto,
    donde && { etiqueta: 'Dónde verlo', texto: `${sinPunto(donde)}.` },
    ultima && `${ultima.quien} lo revisó el ${ultima.fecha}${cambio}${cuantas}.`,
    ultima?.nota && { etiqueta: 'Su nota', texto: `“${ultima.nota}”` },
  ].filter(linea => !!linea) as Linea[];
}
