import type { SinSocio } from '../../../cimientos/nucleo/comun/alta.ts';
import { conEjercicio, nombreDe, quienLleva } from './nombres.ts';
import type { CopyEntry } from './registros.ts';
import { entiendeSocio } from './version.ts';

/** Las que llevan otras compus y no dicen qué socio las firma; `mias` son las de ésta. */
export function sinFirma(
  copias: readonly CopyEntry[],
  mias: Readonly<Record<string, unknown>> = {},
): SinSocio['otras'] {
  const suyas = new Map<string, SinSocio['otras'][number]>();
  for (const una of copias) {
    const clave = `${una.empresa}:${una.ejercicio}`;
    if (!una.sin_socio || una.error || clave in mias || suyas.has(clave)) continue;
    suyas.set(clave, {
      ...{ clave, titulo: conEjercicio(nombreDe(una), una.ejercicio), lleva: quienLleva(una) },
      ...{ enLinea: una.en_linea === true, entiende: entiendeSocio(una.version_app) },
    });
  }
  return [...suyas.values()];
}
