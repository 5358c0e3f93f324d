// Lo que se lee de la aprobación de la planeación, que un despacho puede pedir antes de las pruebas.
import { pesos, plural } from '../../../../cimientos/nube/comun/palabras.ts';
import type { Pill } from '../../../../cimientos/piezas/comun/pastilla.ts';
import { enumerar } from '../../../../cimientos/texto/comun/enumerar.ts';
import type { Planeacion, QualityReviewView } from '../ver.ts';
import { elQueFirma } from './quien.ts';

export function pastillaDePlaneacion({ vigente, cambio }: Planeacion, fechado: boolean): Pill {
  if (vigente || fechado) return { texto: 'Aprobada', tono: 'listo' };
  return { texto: cambio ? 'Cambió' : 'Por aprobar', tono: 'espera' };
}

/** La materialidad, los riesgos y el programa de trabajo, como están hoy. */
function loQueSeAprueba({ materialidad, riesgos, programa }: Planeacion): string {
  const { global, ejecucion } = materialidad;
  const partes = [
    global
      ? `la materialidad global de ${pesos(global)}${ejecucion ? ` y la de ejecución de ${pesos(ejecucion)}` : ''}`
      : '',
    riesgos === 0
      ? 'ningún riesgo significativo marcado'
      : plural(riesgos, 'riesgo significativo', 'riesgos significativos'),
    programa > 0 ? `el programa de trabajo de ${plural(programa, 'papel', 'papeles')}` : '',
  ];
  return enumerar(partes.filter(Boolean));
}

function comoVa(suya: QualityReviewView, esSuya: boolean): string {
  const { vigente, cambio, aprobada } = suya.planeacion;
  if (vigente && aprobada)
    return `La aprobó ${aprobada.quien} el ${aprobada.fecha}: ya corren los papeles de pruebas.`;
  if (cambio && aprobada)
    return `Cambió desde que ${aprobada.quien} la aprobó: los papeles de pruebas esperan a que se vuelva a aprobar.`;
  const { nombre } = suya.socioFirma ?? {};
  const laAprueba = nombre
    ? `${nombre}, el socio que firma, apruebe`
    : 'el socio que firma apruebe';
  return `Tu despacho pide que ${esSuya ? 'apruebes' : laAprueba} la materialidad, los riesgos y el programa de trabajo antes de las pruebas. Mientras, sólo corren los generales de la planeación.`;
}

const SIN_COPIA =
  ' Pero la copia para el socio está apagada, y sin ella no la ve: la prende el titular, en “Tu cuenta”.';

export function lineasDePlaneacion(
  suya: QualityReviewView,
  esSuya: boolean,
  sinCopia = false,
): string[] {
  const { falta, vigente, cambio, aprobada } = suya.planeacion;
  if (suya.fechado && aprobada)
    return [`La aprobó ${aprobada.quien} el ${aprobada.fecha}.${cambio ? ' Después cambió.' : ''}`];
  return [
    comoVa(suya, esSuya),
    falta.length > 0
      ? `Todavía falta ${enumerar(falta)}: se decide al preparar la auditoría.`
      : `Se aprueba como está hoy ${loQueSeAprueba(suya.planeacion)}.`,
    ...(esSuya || vigente
      ? []
      : [`La aprueba ${elQueFirma(suya)}, desde su cuenta.${sinCopia ? SIN_COPIA : ''}`]),
  ];
}
