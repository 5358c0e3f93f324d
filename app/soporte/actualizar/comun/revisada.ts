// Lo que la nube dice de las versiones, contra la que corre en esta compu.
import type { Canal, EstadoDeVersion, Revisada, VersionAnswer } from './registros.ts';
import { comparar, esta, version, versiones } from './versiones.ts';

/** De un texto que abre el navegador sólo sirve una dirección segura y completa. */
const pagina = (dicha: unknown): string | null =>
  typeof dicha === 'string' && /^https:\/\/\S+$/.test(dicha) ? dicha : null;

function compara(actual: string, minima: string | null, ultima: string | null): EstadoDeVersion {
  if (!version(actual) || !(minima || ultima)) return 'sin_dato';
  if (comparar(actual, minima) === -1) return 'obligatoria';
  return comparar(actual, ultima) === -1 ? 'nueva' : 'al_dia';
}

export function estadoDe(actual: string, dicho: VersionAnswer | null | undefined): Revisada {
  const retiradas = versiones(dicho?.retiradas);
  const [minima, deTodos] = [version(dicho?.minima), version(dicho?.ultima)];
  const deEnsayo = version(dicho?.pruebas?.ultima);
  // La de prueba sólo vale mientras les gane a las que ya tienen todos.
  const ensaya =
    dicho?.canal === 'pruebas' &&
    deEnsayo !== null &&
    !esta(deEnsayo, retiradas) &&
    comparar(deEnsayo, deTodos) !== 0 &&
    comparar(deEnsayo, deTodos) !== -1;
  const ultima = ensaya ? deEnsayo : deTodos;
  const canal: Canal = ensaya ? 'pruebas' : 'estable';
  return {
    actual,
    minima,
    ultima,
    canal,
    retiradas,
    descarga: pagina(dicho?.descarga),
    notas: typeof dicho?.notas === 'string' && dicho.notas ? dicho.notas : null,
    // Una retirada nunca llega: no se anuncia.
    estado: compara(actual, minima, esta(ultima, retiradas) ? null : ultima),
  };
}

/** La más nueva que le puede llegar a una compu: una retirada, a ninguna. */
export const laMasNueva = ({ actual, ultima, retiradas }: Revisada): string | null =>
  esta(ultima, retiradas) ? actual : ultima;

/** La versión de la que se le habla a la persona. */
export const deLaQueSeHabla = ({ ultima, minima }: Revisada): string => ultima ?? minima ?? '';
