import { cualEs, deCualEs } from '../../../agenda/agenda/comun/cual_es.ts';
import { SIN_DESPACHO } from '../../../cimientos/nube/comun/derechos.ts';
import type { SinSocio } from '../../../cimientos/nucleo/comun/alta.ts';
import { EN_CAMINO } from '../../decisiones/comun/clases.ts';
import { conEjercicio, nombreDe, nombresDeHoy, quienLleva } from './nombres.ts';
import type { CopyEntry } from './registros.ts';
import { CERRADO, resumenDe } from './resumen.ts';
import { entiendeSocio } from './version.ts';
import type { Decidida } from './ya_decidido.ts';

type Otras = SinSocio['otras'];

/** Alguna de sus copias puede decir a quién se puso antes de que la nube lo sepa; la de una compu sin acceso ya no cuenta. */
function yaDicenQuien(
  copias: readonly CopyEntry[],
  sigueSiendoSocio: (id: string) => boolean,
): Set<string> {
  const loDice = (una: CopyEntry) => {
    const { socio_id: puesto } = resumenDe(una);
    return !una.quitada && typeof puesto === 'string' && sigueSiendoSocio(puesto);
  };
  return new Set(copias.filter(loDice).map(cualEs));
}

/** Las que llevan otras compus y no dicen qué socio las firma; `mias` son las de ésta. */
export function sinFirma(
  copias: readonly CopyEntry[],
  mias: Readonly<Record<string, unknown>> = {},
  { sinRed = false, sigueSiendoSocio = (_: string): boolean => false } = {},
): Otras {
  const suyas = new Map<string, Otras[number]>();
  const nombres = nombresDeHoy(copias);
  const puestas = yaDicenQuien(copias, sigueSiendoSocio);
  for (const una of copias) {
    const clave = cualEs(una);
    // A una compu sin acceso ya no se le manda nada, y un legajo cerrado ya nadie lo firma, si no tiene un cambio abierto.
    const { cambio_abierto, legajo } = resumenDe(una);
    const cerrada = (una.cerrado || legajo === CERRADO) && !cambio_abierto;
    const sePuede = una.sin_socio && !una.error && !una.quitada && !cerrada;
    if (!sePuede || clave in mias || puestas.has(clave) || suyas.has(clave)) continue;
    const { empresa, compu, resumen } = una;
    suyas.set(clave, {
      clave,
      titulo: conEjercicio(nombres.get(empresa) ?? nombreDe(una), una.ejercicio),
      ...(typeof resumen?.socio === 'string' &&
        resumen.socio_id !== SIN_DESPACHO && { firmaba: resumen.socio }),
      lleva: quienLleva(una),
      enLinea: sinRed ? null : una.en_linea === true,
      entiende: entiendeSocio(una.version_app),
      copia: { empresa, compu, ejercicio: String(una.ejercicio) },
    });
  }
  return [...suyas.values()];
}

/** Las que esta persona ya mandó: su copia todavía no lo dice. A quien escogió y ya no es socio, se escoge otro. */
const mandadas = (
  copias: readonly CopyEntry[],
  decisiones: readonly Decidida[],
  sigueSiendoSocio: (id: string) => boolean,
): Set<string> =>
  new Set(
    decisiones
      .filter(
        ({ tipo, estado, objeto }) =>
          tipo === 'socio_firma' &&
          [...EN_CAMINO, 'aplicada'].includes(estado) &&
          sigueSiendoSocio(String(objeto.persona)),
      )
      .map(una => deCualEs(copias, una)),
  );

export function porMandar(
  otras: Otras,
  copias: readonly CopyEntry[],
  decisiones: readonly Decidida[],
  sigueSiendoSocio: (id: string) => boolean = () => true,
): Otras {
  const ya = mandadas(copias, decisiones, sigueSiendoSocio);
  return otras.filter(({ clave }) => !ya.has(clave));
}

/** A la que ya tiene quién la firme no le falta, aunque la nube no lo sepa: al abrirla ya no se pregunta. */
export function conQuienFirma(
  copias: readonly CopyEntry[],
  decisiones: readonly Decidida[],
  sigueSiendoSocio: (id: string) => boolean,
): CopyEntry[] {
  const ya = new Set([
    ...mandadas(copias, decisiones, sigueSiendoSocio),
    ...yaDicenQuien(copias, sigueSiendoSocio),
  ]);
  return copias.map(una =>
    una.sin_socio && ya.has(cualEs(una)) ? { ...una, sin_socio: false } : una,
  );
}
