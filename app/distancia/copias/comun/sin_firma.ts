import type { SinSocio } from '../../../cimientos/nucleo/comun/alta.ts';
import { EN_CAMINO } from '../../decisiones/comun/clases.ts';
import type { Decision } from '../../decisiones/comun/registros.ts';
import { conEjercicio, nombreDe, nombresDeHoy, quienLleva } from './nombres.ts';
import type { CopyEntry } from './registros.ts';
import { CERRADO, resumenDe } from './resumen.ts';
import { entiendeSocio } from './version.ts';

type Otras = SinSocio['otras'];

const claveDe = ({ empresa, ejercicio }: { empresa: string; ejercicio?: string | null }) =>
  `${empresa}:${ejercicio}`;

/** Las que llevan otras compus y no dicen qué socio las firma; `mias` son las de ésta. */
export function sinFirma(
  copias: readonly CopyEntry[],
  mias: Readonly<Record<string, unknown>> = {},
  { sinRed = false, sigueSiendoSocio = (_: string): boolean => false } = {},
): Otras {
  const suyas = new Map<string, Otras[number]>();
  const nombres = nombresDeHoy(copias);
  for (const una of copias) {
    const clave = claveDe(una);
    // A una compu sin acceso ya no se le manda nada, y un legajo cerrado ya nadie lo firma.
    const cerrada = una.cerrado || resumenDe(una).legajo === CERRADO;
    // Su copia puede decir a quién se puso antes de que la nube lo sepa.
    const { socio_id: puesto } = resumenDe(una);
    const yaTiene = typeof puesto === 'string' && sigueSiendoSocio(puesto);
    const sePuede = una.sin_socio && !yaTiene && !una.error && !una.quitada && !cerrada;
    if (!sePuede || clave in mias || suyas.has(clave)) continue;
    const { empresa, compu, resumen } = una;
    suyas.set(clave, {
      clave,
      titulo: conEjercicio(nombres.get(empresa) ?? nombreDe(una), una.ejercicio),
      ...(typeof resumen?.socio === 'string' && { firmaba: resumen.socio }),
      lleva: quienLleva(una),
      enLinea: sinRed ? null : una.en_linea === true,
      entiende: entiendeSocio(una.version_app),
      copia: { empresa, compu, ejercicio: String(una.ejercicio) },
    });
  }
  return [...suyas.values()];
}

/** Sin las que esta persona ya mandó: su copia todavía no lo dice. A quien escogió y ya no es socio, se escoge otro. */
export function porMandar(
  otras: Otras,
  decisiones: readonly Decision[],
  sigueSiendoSocio: (id: string) => boolean = () => true,
): Otras {
  const mandadas = new Set(
    decisiones
      .filter(
        ({ tipo, estado, objeto }) =>
          tipo === 'socio_firma' &&
          [...EN_CAMINO, 'aplicada'].includes(estado) &&
          sigueSiendoSocio(String(objeto.persona)),
      )
      .map(claveDe),
  );
  return otras.filter(({ clave }) => !mandadas.has(clave));
}
