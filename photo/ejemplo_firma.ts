// La firma en el panel de las fotos: lo que contestaría el calendario, con el ejemplo de cada tema.
import { ejemplo as antes } from '../app/firma/antes/comun/ejemplo.ts';
import { verFirma } from '../app/firma/antes/comun/partes.ts';
import { ejemplo as auditable } from '../app/firma/auditable/comun/ejemplo.ts';
import { ejemploCalidad, ejemploRevisor } from '../app/firma/calidad/comun/ejemplo.ts';
import { ejemploCierre } from '../app/firma/cierre/comun/ejemplo.ts';
import { ejemplo as cobertura } from '../app/firma/cobertura/comun/ejemplo.ts';
import { ejemplo as contexto } from '../app/firma/contexto/comun/ejemplo.ts';
import { ejemplo as cuadre } from '../app/firma/cuadre/comun/ejemplo.ts';
import { ejemplo as evidencia } from '../app/firma/evidencia/comun/ejemplo.ts';
import { ejemplo as excelencia } from '../app/firma/excelencia/comun/ejemplo.ts';
import { ejemplo as experto } from '../app/firma/experto/comun/ejemplo.ts';
import { ejemplo as litigios } from '../app/firma/litigios/comun/ejemplo.ts';
import { ejemplo as marcha } from '../app/firma/marcha/comun/ejemplo.ts';
import { ejemplo as observaciones } from '../app/firma/observaciones/comun/ejemplo.ts';
import { ejemplo as revelaciones } from '../app/firma/revelaciones/comun/ejemplo.ts';

/** Como lo contestaría el calendario. */
export const VISOR = {
  antes_de_firmar: antes(),
  marcha: marcha(),
  auditable: auditable(),
  calidad: { ...ejemploCalidad(), ...ejemploRevisor() },
  cierre: ejemploCierre(),
  cobertura: cobertura(),
  contexto: contexto(),
  cuadre_final: cuadre(),
  evidencia: evidencia(),
  excelencia: excelencia(),
  experto: experto(),
  litigios: litigios(),
  observaciones: observaciones(),
  revelaciones: revelaciones(),
};

/**
 * Derived from VISOR by `verFirma` once, when the module loads, so the raw answer and the view
 * exported here start from the same data. To change what the view receives, change VISOR or the
 * example of the topic, not this result. Inside `calidad` two examples are merged and the
 * reviewer's is spread second, so it wins on any field they share; swapping them could change what
 * arrives here.
 */
export const FIRMA = verFirma(VISOR);
