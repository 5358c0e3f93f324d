// Las reglas de un despacho inventado, para las fotos: nada le llega a la nube ni a una auditoría.
import type { AccountAnswer, Datos } from '../../../cimientos/nube/comun/registros.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { reglas as tabla } from '../comun/puente.ts';
import type { DeVaremo } from '../comun/vista.ts';
import { cambioDe, conSusVistas, NO_SE_ENTENDIO } from './crear.ts';

/**
 * A fixed day keeps the pictures the same whenever they are taken.
 */
const HOY = '2026-11-09';
const LA_TITULAR = 'Laura Medina';

/**
 * A function and not a constant, because scenes write straight onto the object; each call hands
 * out a fresh one.
 */
const deSiempre = (): Datos => ({
  aprobar_planeacion: false,
  fijar_version: false,
  filtros_polizas: true,
  pasa: null,
  desde: null,
  quien: null,
  frases: {},
  parametros: null,
  puntaje: {},
});

/** Lo que una escena de fotos puede cambiar. */
export const foto = {
  politicas: deSiempre(),
  // Puts a new object in place, so a reference to `politicas` kept from before no longer follows
  // the current rules.
  comoSiempre(): void {
    foto.politicas = deSiempre();
  },
  /** Lo que la cuenta de cada quien dice de esto. */
  de: ({ administra, rol }: AccountAnswer) => ({
    politicas: foto.politicas,
    politicas_puede: administra === true || rol === 'socio',
  }),
};

export const crearEjemplo = (deVaremo: () => DeVaremo): Respuestas<typeof tabla> => ({
  guardarReglas(dicho) {
    const cambio = cambioDe(dicho);
    if (!cambio) return NO_SE_ENTENDIO;
    // `demas` keeps the switches and `pasa`, which share one date and name; percentages and
    // weights carry their own.
    const { frases, parametros, puntaje, ...demas } = cambio;
    const propias = esRegistro(foto.politicas.frases) ? foto.politicas.frases : {};
    // An empty score means going back to the shipped one, so its date and name are cleared too.
    const sinPesos = puntaje && Object.keys(puntaje).length === 0;
    // The new phrases go over the earlier ones key by key, while percentages and score are
    // replaced whole.
    foto.politicas = {
      ...foto.politicas,
      ...demas,
      ...(Object.keys(demas).length > 0 && { desde: HOY, quien: LA_TITULAR }),
      ...(frases && { frases: { ...propias, ...frases } }),
      ...(parametros && { parametros, parametros_desde: HOY, parametros_quien: LA_TITULAR }),
      ...(puntaje && {
        puntaje,
        puntaje_desde: sinPesos ? null : HOY,
        puntaje_quien: sinPesos ? null : LA_TITULAR,
      }),
    };
    return conSusVistas(foto.politicas, deVaremo());
  },
});
