// Lo que se contesta del disco mientras la aplicación se fotografía: no se sabe, hasta que una escena diga.

import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { disco } from '../comun/puente.ts';
import { deFdesetup, posponer, vista } from '../comun/vista.ts';

export const foto = {
  /** Lo que diría la Mac. */
  dice: '',
  guardaDatos: true,
  hasta: null as string | null,
  abiertos: 0,
};

export const ejemplo: Respuestas<typeof disco> = {
  disco: () => vista('darwin', deFdesetup(foto.dice), { ...foto, ahora: Date.now() }),
  abrirDisco() {
    foto.abiertos++;
    return true;
  },
  posponerDisco() {
    foto.hasta = posponer(Date.now());
    return { ok: true, hasta: foto.hasta };
  },
};
