// Lo que contesta la comparación mientras la aplicación se fotografía: nada se abre, se marca ni se arma.
import papeles from '../../../../plugin/equipo/comparacion/ejemplo.json' with { type: 'json' };
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { paraHoja } from '../comun/hoja.ts';
import { papelDe } from '../comun/leer.ts';
import type { comparacion, QueAbrir } from '../comun/puente.ts';
import type { ComparisonRecord } from '../comun/registros.ts';

const EJERCICIO = '2026';

/** Lo que una escena puede cambiar. */
export const foto = {
  ejercicio: EJERCICIO,
  registro: { ejercicios: { [EJERCICIO]: { papeles } } } as ComparisonRecord,
  /** Lo último que se pidió abrir. */
  abierto: null as QueAbrir | null,
};

const hojaDe = (id: string) => paraHoja(papelDe(foto.registro, foto.ejercicio, id));

const conHoja = (id: string) => {
  const hoja = hojaDe(id);
  return hoja ? { hoja } : { error: 'No encontré ese papel.' };
};

export const ejemplo: Respuestas<typeof comparacion> = {
  contraHoja: ({ id }) => hojaDe(id),
  contraAbrir(que) {
    foto.abierto = que;
    return { ok: true, abierto: que.lado };
  },
  contraTerminado: ({ id }) => conHoja(id),
  contraFoto: id => conHoja(id),
};
