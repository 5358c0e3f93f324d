// Cuándo una versión nueva no llegó, de lo que quedó anotado en `actualizacion.json`: un intento que no la
// instaló, una bajada hace días, o un error del actualizador.
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { comparar, version as versionDe } from '../../actualizar/comun/versiones.ts';
import type { Paso, PorQueSeInstala, UpdateFailure } from './registros.ts';

/** Un intento de hace menos puede seguir instalándose. */
export const ESPERA_INSTALAR = 2 * 60_000;
export const DIAS_SIN_INSTALAR = 3;
const DIA = 86_400_000;

type Anotado = Readonly<Record<string, unknown>>;
const registro = (valor: unknown): Anotado | null => (esRegistro(valor) ? valor : null);
const texto = (valor: unknown) => (typeof valor === 'string' && valor ? valor : null);
const hace = (cuando: unknown, ahora: number) => ahora - Date.parse(String(cuando));

const PASOS: readonly Paso[] = ['buscar', 'bajar', 'instalar'];
const POR: readonly PorQueSeInstala[] = ['ahora', 'al_terminar', 'noche', 'al_salir'];

/** Al abrir: lo que ya llegó se olvida. Contesta el cambio, o null si no hay. */
export function limpiarAlAbrir(anotado: Anotado, actual: string): Anotado | null {
  const llego = (que: string, campo: string) => {
    const dicho = registro(anotado[que]);
    const orden = dicho && comparar(actual, dicho[campo]);
    return orden === 0 || orden === 1 ? { [que]: null } : {};
  };
  const cambio = {
    ...llego('intento', 'a'),
    ...llego('bajada', 'version'),
    ...llego('error', 'a'),
  };
  return Object.keys(cambio).length > 0 ? cambio : null;
}

/** La visita que detiene a una detiene también a la de antes, si ya estaba bajada. */
const detenida = (una: unknown, fijada: string | null) => (comparar(una, fijada) ?? 1) <= 0;

/** Mientras una visita la detiene no le corren los días. Contesta el cambio, o null. */
export function enVisita(
  anotado: Anotado,
  fijada: string | null,
  ahora = Date.now(),
): Anotado | null {
  const bajada = registro(anotado.bajada);
  return bajada && detenida(bajada.version, fijada)
    ? { bajada: { ...bajada, desde: new Date(ahora).toISOString() } }
    : null;
}

export interface ComoVa {
  ahora?: number;
  /** Las que la nube retiró. */
  retiradas?: readonly string[];
  /** La que espera a que acabe una visita. */
  fijada?: string | null;
  /** Esa ya se contó. */
  seConto?: (clave: string) => boolean;
}

/** Se retiró, o la detiene una visita: que no llegue no es una falla, ni se instala al cerrar. */
export const nadieLaEspera = (
  una: unknown,
  { retiradas = [], fijada = null }: Pick<ComoVa, 'retiradas' | 'fijada'>,
): boolean => detenida(una, fijada) || retiradas.some(otra => comparar(una, otra) === 0);

/** La primera que no se ha contado, o null. */
export function fallaDe(
  anotado: Anotado,
  actual: string,
  { ahora = Date.now(), retiradas = [], fijada = null, seConto = () => false }: ComoVa = {},
): UpdateFailure | null {
  /** Esa versión es más nueva que la que corre, y sí debía llegar. */
  const falta = (una: string | null): una is string =>
    una !== null && comparar(una, actual) === 1 && !nadieLaEspera(una, { retiradas, fijada });

  const halladas: Omit<UpdateFailure, 'cuando'>[] = [];
  const vacia = { de: actual, por: null, codigo: null, mensaje: null };

  const intento = registro(anotado.intento);
  const intentada = versionDe(intento?.a);
  const error = registro(anotado.error);
  const buscada = versionDe(error?.a);
  /** El error es el de ese intento: la misma falla, y no otra. */
  const deEseIntento =
    error?.paso === 'instalar' && intento?.de === actual && comparar(buscada, intentada) === 0;
  const porQue = deEseIntento && !intento?.codigo ? error : intento;
  if (
    intento?.de === actual &&
    falta(intentada) &&
    (intento.no_se_pudo || hace(intento.cuando, ahora) >= ESPERA_INSTALAR)
  )
    halladas.push({
      tipo: 'no_se_instalo',
      clave: `no_se_instalo:${actual}>${intentada}`,
      de: actual,
      a: intentada,
      paso: 'instalar',
      por: POR.find(por => por === intento.por) ?? null,
      codigo: texto(porQue?.codigo),
      mensaje: texto(porQue?.mensaje),
    });

  const bajada = registro(anotado.bajada);
  const lista = versionDe(bajada?.version);
  const dias = Math.floor(hace(bajada?.desde, ahora) / DIA);
  if (falta(lista) && comparar(lista, intentada) !== 0 && dias >= DIAS_SIN_INSTALAR)
    halladas.push({
      tipo: 'sin_instalar',
      clave: `sin_instalar:${actual}>${lista}`,
      ...vacia,
      a: lista,
      paso: 'instalar',
      dias,
    });

  const codigo = texto(error?.codigo);
  if (codigo && !deEseIntento && (buscada === null || falta(buscada)))
    halladas.push({
      tipo: 'error',
      clave: `error:${codigo}:${buscada ?? ''}`,
      ...vacia,
      a: buscada,
      codigo,
      mensaje: texto(error?.mensaje),
      paso: PASOS.find(paso => paso === error?.paso) ?? 'buscar',
    });

  const nueva = halladas.find(({ clave }) => !seConto(clave));
  return nueva ? { ...nueva, cuando: new Date(ahora).toISOString() } : null;
}
