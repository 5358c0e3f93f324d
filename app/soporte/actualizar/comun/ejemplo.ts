// Las versiones y lo que trabaja en una compu inventada.
import { varemo } from '../../../../package.json';
import { type QuienTrabaja, quienTrabaja } from '../../../cimientos/nucleo/comun/trabaja.ts';
import type { Revisada, VersionAnswer } from './registros.ts';
import { estadoDe } from './revisada.ts';

export type CasoDeVersion = 'nueva' | 'obligatoria' | 'pruebas' | 'pruebas_al_dia';

const PAGINA = varemo.descarga;

const CASOS: Readonly<Record<CasoDeVersion, [actual: string, dicho: VersionAnswer]>> = {
  nueva: ['0.5.0', { minima: '0.4.0', ultima: '0.6.0', descarga: PAGINA }],
  obligatoria: ['0.4.0', { minima: '0.5.0', ultima: '0.6.0', descarga: PAGINA }],
  pruebas: [
    '0.5.0',
    {
      minima: '0.4.0',
      ultima: '0.5.0',
      descarga: PAGINA,
      canal: 'pruebas',
      pruebas: { ultima: '0.6.0' },
    },
  ],
  pruebas_al_dia: [
    '0.6.0',
    { minima: '0.4.0', ultima: '0.5.0', canal: 'pruebas', pruebas: { ultima: '0.6.0' } },
  ],
};

export const ejemplo = (caso: string): Revisada =>
  estadoDe(...(Object.hasOwn(CASOS, caso) ? CASOS[caso as CasoDeVersion] : CASOS.nueva));

/** «papel», uno al que le faltan unos 12 minutos; «varios», además el asistente; otro, nadie. */
export function ejemploTrabajo(caso: string, ahora = Date.now()): QuienTrabaja {
  if (caso !== 'papel' && caso !== 'varios') return quienTrabaja({}, ahora);
  const inicio = new Date(ahora - 13 * 60_000).toISOString();
  const corridas = [{ papel: 'Revisión de bancos', inicio, minutos: 25 }];
  return quienTrabaja({ asistente: caso === 'varios', corridas }, ahora);
}
