import type { QualityReviewView } from '../ver.ts';

export const elQueFirma = ({ socioFirma }: QualityReviewView): string =>
  socioFirma?.nombre || 'el socio que firma';

/** A quien trabaja sin despacho, mientras nadie dice quién firma: ahí no hay a qué socio esperar. */
export const SI_ERES_TU = 'quien firma. Si eres tú, dilo en “Antes de firmar”: “La firmo yo”.';

/** Lo que se pierde si se pone a firmar a quien la revisa; empieza con un espacio. */
export function siEsSuRevisor({ decision }: QualityReviewView): string {
  const revisor = decision?.revisor?.nombre;
  return revisor
    ? ` Si es ${revisor}, ya no puede revisar su calidad, y eso se decide otra vez.`
    : '';
}
