// La aprobación de la herramienta por el despacho, en palabras.
import { NOMBRE_TITULAR } from '../../../cimientos/nube/comun/palabras.ts';
import type { Datos } from '../../../cimientos/nube/comun/registros.ts';
import { esRegistro, textos } from '../../../cimientos/nucleo/comun/formas.ts';
import { cualquieraDe } from '../../../cimientos/texto/comun/enumerar.ts';
import { diaEnLetra } from '../../../cimientos/texto/comun/fecha.ts';

export type DecisionDelDespacho = 'aprobada' | 'no_aprobada';

export interface VistaDelExpediente {
  /** Decide quien pregunta. */
  puede: boolean;
  quienAprueba: string;
  /** Las más viejas primero. */
  aprobaciones: readonly {
    fecha: string;
    version: string;
    quien: string;
    decision: DecisionDelDespacho;
    conclusion: string;
  }[];
}

const palabra = (valor: unknown) => (typeof valor === 'string' ? valor : '');

/** Null con una nube que todavía no sabe de esto. */
export function vistaExpediente({ expediente }: Datos): VistaDelExpediente | null {
  if (!esRegistro(expediente) || !Array.isArray(expediente.aprobaciones)) return null;
  const quienes = cualquieraDe(textos(expediente.quien_aprueba)) || 'el titular de la licencia';
  return {
    puede: expediente.puede === true,
    quienAprueba:
      expediente.por_omision === true
        ? `Mientras nadie acepte ser responsable final u operativo del sistema de calidad, lo aprueba ${quienes}, desde su cuenta.`
        : `Lo aprueba ${quienes}, que responde por el sistema de calidad, desde su cuenta.`,
    aprobaciones: expediente.aprobaciones.filter(esRegistro).map(una => ({
      fecha: diaEnLetra(una.fecha),
      version: palabra(una.version),
      quien: palabra(una.quien) || NOMBRE_TITULAR,
      decision: una.decision === 'aprobada' ? una.decision : 'no_aprobada',
      conclusion: palabra(una.conclusion),
    })),
  };
}

/** Lo que contesta el programa que lo arma. */
export interface Expediente {
  estado: string;
  /** La que se aprueba. */
  version: string;
  texto: string;
  cuenta: { papeles?: number; proveedor?: number; despacho?: number };
}
