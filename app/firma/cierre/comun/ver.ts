// Los documentos del cierre, como los prepara su programa: aquí sólo se toma lo que tiene su forma.
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { palabra } from '../../piezas/comun/firma.ts';

export interface DocumentoDelCierre {
  clave: string;
  titulo: string;
  /** Para quién es, y quién lo firma o lo manda. */
  para: string;
  falta: string[];
  /** En el del legajo alguien escribió, y ya no le quedan huecos. */
  completado: boolean;
  markdown: string;
  /** Para escucharlo; vacío si no se lee en voz alta. */
  oir: string;
}

export interface ClosingDraftsView {
  alLegajo: boolean;
  documentos: DocumentoDelCierre[];
}

export function cierreParaVer(cierre: unknown): ClosingDraftsView | null {
  if (!esRegistro(cierre) || !Array.isArray(cierre.documentos) || cierre.documentos.length === 0)
    return null;
  const documentos = cierre.documentos
    .filter(esRegistro)
    .filter(({ clave, titulo }) => palabra(clave) && palabra(titulo))
    .map(uno => ({
      clave: palabra(uno.clave),
      titulo: palabra(uno.titulo),
      para: palabra(uno.para),
      falta: Array.isArray(uno.falta) ? uno.falta.map(palabra).filter(Boolean) : [],
      completado: uno.completado === true,
      markdown: palabra(uno.markdown),
      oir: palabra(uno.oir),
    }));
  return { alLegajo: Boolean(cierre.al_legajo), documentos };
}
