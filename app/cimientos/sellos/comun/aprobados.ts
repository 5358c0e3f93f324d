// Un papel está aprobado si lo dice el sello de una persona, y como lo dice ese sello; si no, está listo y alguien
// lo aprueba. El plugin cuenta igual (`plugin/expediente/aprobaciones.py`).
import { esRegistro, textos } from '../../nucleo/comun/formas.ts';
import type { Avance, Papel } from '../../panel/comun/avance.ts';

export interface Sello {
  decide: string;
  quien: string;
  fecha: string;
  que: Record<string, unknown>;
}

interface Firma {
  fecha?: string;
  rubro?: string;
  papel?: string;
  corrida?: string;
  quien?: string;
}

interface Sellada {
  ejercicio: string;
  aprobacion: Firma;
  entregado?: Record<string, string>;
  nota?: string;
  primera?: boolean;
}

interface Cual {
  rubro: string;
  nombre: string;
  corrida: string;
  /** De la firma que tenía cuando se revisó: si ya tiene otra, de ésa todavía no se sabe nada. */
  fecha: string;
}

/** Las que se sellaban cuando al recibir una auditoría todavía no se decía cuáles. */
const DE_ANTES = ['aprobar', 'autorizar'];

/** Lo que la auditoría ya traía decidido de esa clase vale como está escrito mientras no se selle. */
export const seSella = (sellos: readonly Sello[], clase: string): boolean =>
  sellos.some(
    ({ decide, que }) => decide === 'recibir' && textos(que.clases ?? DE_ANTES).includes(clase),
  );

/** Lo que se sabe de los archivos de lo aprobado. */
export interface Comprobado {
  /** Los que alguien cambió después. El que `sigue` aprobado sólo lo dice: ya se cerró, o cambió lo que va con él. */
  cambiados: readonly (Cual & { nota: string; sigue?: true })[];
  /** Los que no se dejaron leer; `todos` si quien los revisa no contestó. */
  sinSaber: readonly Cual[] | 'todos';
}

export const SIN_SABER =
  'No se pudo leer su archivo para ver si sigue como se aprobó. Varemo lo revisa otra vez en un momento.';

/** Está escrito que se aprobó, y no lleva sello. */
export const NO_CONSTA =
  'Viene como aprobado, pero no consta quién lo aprobó: pasa si se aprobó en otra compu. Falta aprobarlo otra vez.';

/** La de un papel ya hecho al que no se le pudo cambiar, completar o hacer otra vez lo que se pidió. */
const SIGUE = 'Lo que se pidió no se hizo y el papel sigue como estaba.';

const llave = (...partes: unknown[]) => partes.map(una => String(una ?? '')).join('\n');
const cual = (
  { rubro, nombre, corrida }: Pick<Papel, 'rubro' | 'nombre' | 'corrida'>,
  fecha?: unknown,
) => llave(rubro, nombre, corrida, fecha);
const delPapel = (ejercicio: string, rubro: unknown, nombre: unknown) =>
  llave(ejercicio, rubro, nombre);
const entregado = (una: Sellada) => JSON.stringify(una.entregado ?? null);

/** De cada papel, lo último que se selló; la primera de dos firmas sigue junto a la segunda. */
function vigentes(sellos: readonly Sello[]): Map<string, Sellada[]> {
  const deCadaUno = new Map<string, Sellada[]>();
  for (const { decide, que } of sellos) {
    if (decide !== 'aprobar' && decide !== 'retirar') continue;
    const una = que as unknown as Sellada;
    const { rubro, papel } = una.aprobacion;
    const suyo = delPapel(una.ejercicio, rubro, papel);
    const primeras = (deCadaUno.get(suyo) ?? []).filter(
      otra => otra.primera && entregado(otra) === entregado(una),
    );
    deCadaUno.set(suyo, decide === 'aprobar' ? [...primeras, una] : []);
  }
  return deCadaUno;
}

/** Lo aprobado que se corrige lo sigue estando: si no se puede, regresa con su firma. */
const SIGUEN = ['revisado', 'en_fila', 'elaborando', 'pendiente'];

/** Los sellados que el avance ya no da por aprobados: falta que quede sellado. */
export function dejaronDeEstarlo(
  avance: Avance,
  ejercicio: string,
  sellos: readonly Sello[],
): string {
  const suyos = vigentes(sellos);
  return avance.papeles
    .filter(({ estado }) => !SIGUEN.includes(estado))
    .map(({ rubro, nombre }) => delPapel(ejercicio, rubro, nombre))
    .filter(uno => suyos.get(uno)?.some(({ primera }) => !primera))
    .join('\n\n');
}

/** La final, después de una preliminar, la abre una persona. */
function contarVisitas(
  visitas: Record<string, unknown>,
  ejercicio: string,
  sellos: readonly Sello[],
): Record<string, unknown> {
  const { abierta, decidida } = visitas;
  const laAbrio = ({ decide, que }: Sello) => decide === 'abrir' && que.ejercicio === ejercicio;
  const sola = abierta === 'final' && esRegistro(decidida) && 'preliminar' in decidida;
  return sola && seSella(sellos, 'abrir') && !sellos.some(laAbrio)
    ? { ...visitas, abierta: 'preliminar' }
    : visitas;
}

export function contarAprobados(
  avance: Avance,
  ejercicio: string,
  sellos: readonly Sello[],
  { cambiados, sinSaber }: Comprobado = { cambiados: [], sinSaber: [] },
): Avance {
  const selladas = new Map(
    [...vigentes(sellos).values()].flat().map(una => {
      const { rubro, papel, corrida, fecha } = una.aprobacion;
      return [llave(una.ejercicio, rubro, papel, corrida, fecha), una];
    }),
  );
  const cambios = new Map(cambiados.map(uno => [cual(uno, uno.fecha), uno]));
  const dudosos = new Set(sinSaber === 'todos' ? [] : sinSaber.map(uno => cual(uno, uno.fecha)));
  // Lo que la auditoría traía vale como está escrito mientras no se selle.
  const recibida = seSella(sellos, 'aprobar');
  const suyaDe = (papel: Papel, firma: Firma | undefined, primera: boolean) => {
    const suya = selladas.get(llave(ejercicio, cual(papel, firma?.fecha)));
    return suya && Boolean(suya.primera) === primera ? suya : null;
  };

  function comoCuenta(papel: Papel): Papel {
    if (papel.estado === 'listo' && papel.primera_firma) {
      const { primera_firma, ...queda } = papel;
      const suya = suyaDe(papel, primera_firma, true);
      if (!suya && !recibida) return papel;
      const cambio = suya && cambios.get(cual(papel, primera_firma.fecha));
      if (cambio && !cambio.sigue) return { ...queda, nota: cambio.nota, cambio_aprobado: true };
      if (cambio) queda.nota = cambio.nota;
      return suya ? { ...queda, primera_firma: { ...suya.aprobacion } } : queda;
    }
    if (papel.estado !== 'revisado') return papel;
    const { aprobacion, nota, ...queda } = papel;
    const suya = suyaDe(papel, aprobacion, false);
    if (!suya) return recibida ? { ...queda, estado: 'listo', nota: NO_CONSTA } : papel;
    const este = cual(papel, aprobacion?.fecha);
    const cambio = cambios.get(este);
    if (cambio?.sigue) return { ...queda, aprobacion: { ...suya.aprobacion }, nota: cambio.nota };
    if (cambio) return { ...queda, estado: 'listo', nota: cambio.nota, cambio_aprobado: true };
    const duda = sinSaber === 'todos' || dudosos.has(este);
    const dicha = [duda && SIN_SABER, suya.nota, queda.nota_por === 'sigue_igual' && SIGUE]
      .filter(Boolean)
      .join(' ');
    return {
      ...queda,
      aprobacion: { ...suya.aprobacion },
      ...(dicha && { nota: dicha }),
      ...(duda && { sin_comprobar: true }),
    };
  }
  return {
    ...avance,
    papeles: avance.papeles.map(comoCuenta),
    ...(avance.visitas && { visitas: contarVisitas(avance.visitas, ejercicio, sellos) }),
  };
}
