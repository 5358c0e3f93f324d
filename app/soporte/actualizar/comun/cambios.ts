// Qué trae cada versión, de lo que Varemo publica en la nube.
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Novedad, QueCambio } from './registros.ts';
import { comparar, version as versionDe } from './versiones.ts';

const SE_VEN = 3;

/** Las entradas con título, con lo que de ellas se enseña en un letrero. */
const conTitulo = (lista: unknown): (Novedad & { version: unknown })[] =>
  (Array.isArray(lista) ? lista : []).flatMap(una =>
    esRegistro(una) && typeof una.titulo === 'string' && una.titulo
      ? [
          {
            titulo: una.titulo,
            texto: typeof una.texto === 'string' ? una.texto : '',
            version: una.version,
          },
        ]
      : [],
  );

const sinVersion = ({ titulo, texto }: Novedad): Novedad => ({ titulo, texto });

export const novedadesDe = (lista: unknown, version: string): Novedad[] =>
  conTitulo(lista)
    .filter(una => una.version === version)
    .map(sinVersion);

/** `antes`: la última que se abrió en esta compu, o «antes» si fue una que no lo recordaba. */
export function queCambio(antes: string | null, actual: string, lista: unknown): QueCambio | null {
  if (!antes || !versionDe(actual)) return null;
  if (antes !== 'antes' && comparar(antes, actual) !== -1) return null;
  const trae = (version: unknown) =>
    antes === 'antes'
      ? comparar(version, actual) === 0
      : comparar(version, antes) === 1 && (comparar(version, actual) ?? 1) < 1;
  const entradas = conTitulo(lista)
    .filter(({ version }) => trae(version))
    .map(sinVersion);
  return {
    version: actual,
    titulo: `Ya tienes Varemo ${actual}`,
    texto:
      entradas.length > 0
        ? 'Esto es lo nuevo:'
        : 'Se instaló la versión más nueva. Lo que cambió, en Configuración › Lo nuevo de Varemo.',
    entradas: entradas.slice(0, SE_VEN),
    mas: Math.max(0, entradas.length - SE_VEN),
  };
}
