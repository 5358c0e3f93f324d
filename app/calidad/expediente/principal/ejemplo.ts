// El expediente de la herramienta en un despacho inventado, para las fotos: nada le llega a la nube.
import type { AccountAnswer } from '../../../cimientos/nube/comun/registros.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { PorAprobar, expediente as tabla } from '../comun/puente.ts';

const LA_TITULAR = 'Laura Medina';
const VERSION = '0.1.0';

const deSiempre = () => [
  {
    fecha: '2026-06-12',
    version: '0.0.9',
    quien: LA_TITULAR,
    decision: 'aprobada',
    conclusion: 'Revisé lo que comparó con nuestro equipo en dos auditorías: llega a lo mismo.',
  },
];

/** Lo que una escena de fotos puede cambiar. */
export const foto = {
  aprobaciones: deSiempre(),
  falla: null as string | null,
  comoSiempre(): void {
    foto.aprobaciones = deSiempre();
    foto.falla = null;
  },
  /** Lo que la cuenta de cada quien dice de esto. */
  de: ({ titular }: AccountAnswer) => ({
    expediente: {
      aprobaciones: foto.aprobaciones,
      quien_aprueba: [LA_TITULAR, 'Julián Ortega'],
      puede: titular === true,
      por_omision: false,
    },
  }),
};

export const ejemplo: Respuestas<typeof tabla> = {
  expedienteVer() {
    if (foto.falla) return { error: foto.falla };
    const ultima = foto.aprobaciones.findLast(({ version }) => version === VERSION);
    return {
      estado: ultima?.decision ?? 'otra_version',
      version: VERSION,
      texto: ultima
        ? `${LA_TITULAR} decidió sobre la ${VERSION} el 9 de noviembre de 2026.`
        : `Tu despacho aprobó la 0.0.9, y hoy usas la ${VERSION}. Falta que la apruebe ${LA_TITULAR} o Julián Ortega.`,
      cuenta: { papeles: 38, proveedor: 0, despacho: 12 },
    };
  },
  expedienteWord: () => ({ cancelado: true }),
  aprobarExpediente({ version, decision, conclusion }: PorAprobar) {
    foto.aprobaciones.push({
      fecha: '2026-11-09',
      version,
      quien: LA_TITULAR,
      decision,
      conclusion,
    });
    return { ok: true };
  },
};
