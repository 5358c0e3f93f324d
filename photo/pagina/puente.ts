// La página no sabe que se fotografía. Lo que cruza por su puente lo anota éste, donde lo leen las escenas, y lo que pediría
// una caja del sistema lo contesta él. Corre antes que ella, con el hilo del escritorio.
import { PUENTE } from '../../app/casa/comun/puente.ts';
import type { Hilo } from '../../app/cimientos/puente/renderer/armar_puente.ts';
import type { Varemo } from '../../app/cimientos/puente/renderer/puente.ts';
import { abrirLoQueSale, llegarDeUnaVez } from './abierto.ts';
import { detenerLosDeFondo } from './relojes.ts';

declare const escritorio: Hilo;

type Pide<K extends keyof Varemo> = Parameters<Varemo[K]>;
type Lleva<K extends keyof Varemo> = Pide<K>[0];

/** Lo que la página habría mandado, copiado o guardado, en orden. */
const anotado = {
  abogadosFoto: [] as string[],
  borradoresFoto: [] as true[],
  cartasMandadasFoto: [] as Pick<Lleva<'litigiosMandada'>, 'id' | 'fecha' | 'medio'>[],
  cierreFoto: [] as string[],
  copiasCarta: [] as { texto: string }[],
  copiasFirmar: [] as { texto: string }[],
  copiasSupuestos: [] as { texto: string }[],
  cuadreFoto: [] as true[],
  /** Las partes de las hojas, como le salen a la persona. */
  fotoPartesCerradas: false,
  /** Y los avisos de la compu. */
  fotoPlegados: false,
  honorariosAnotados: [] as (Lleva<'anotarHonorarios'> | Lleva<'anotarCostoDespacho'>)[],
  leccionesFoto: [] as Lleva<'anotarLecciones'>[],
  /** “¿No funcionó?” sólo se pregunta si la escena lo pide. */
  noFuncionoEnFoto: false,
  mandadosEnFoto: [] as Exclude<Lleva<'enviar'>, string>[],
  opinionCopiada: [] as string[],
  parametrosGuardados: null as Lleva<'guardarReglas'>['parametros'] | null,
  pesosGuardados: null as Lleva<'guardarReglas'>['puntaje'] | null,
  tamanoFoto: [] as string[],
  /** Lo siguiente que se elija no se guarda. */
  tamanoFotoFalla: false,
  vozFoto: [] as string[],
};
export type Anotado = typeof anotado;
Object.assign(globalThis, anotado);
// Una escena puede poner otra lista en su lugar.
const suyo = globalThis as unknown as Anotado;

const EN_WORD = { error: 'En Word: eliges dónde guardarlo y se abre la carpeta.' };

type Atiende = {
  // biome-ignore lint/suspicious/noConfusingVoidType: quien sólo anota no contesta nada
  [K in keyof Varemo]?: (...lleva: Pide<K>) => Awaited<ReturnType<Varemo[K]>> | void;
};

const atiende: Atiende = {
  anotarCostoDespacho: dicho => void suyo.honorariosAnotados.push(dicho),
  anotarHonorarios: dicho => void suyo.honorariosAnotados.push(dicho),
  anotarLecciones: dicho => void suyo.leccionesFoto.push(dicho),
  botonFijo() {
    if (!suyo.noFuncionoEnFoto) throw new Error('Aquí no se pregunta.');
  },
  cartaEnWord: () => EN_WORD,
  cierreEnWord({ clave }) {
    suyo.cierreFoto.push(clave);
    return EN_WORD;
  },
  coberturaEnWord: () => EN_WORD,
  compararBorradores() {
    suyo.borradoresFoto.push(true);
    return { error: 'Eliges el borrador de antes y luego el nuevo; se comparan en tu compu.' };
  },
  copiaEnWord: () => EN_WORD,
  cuadrarEstados() {
    suyo.cuadreFoto.push(true);
    return {
      error:
        'Eliges el borrador final y, si los tienes, sus notas y lo dictaminado el año pasado; se cuadran en tu compu.',
    };
  },
  enviar: mensaje =>
    void suyo.mandadosEnFoto.push(typeof mensaje === 'string' ? { texto: mensaje } : mensaje),
  /** Cada «Copiar» tiene su lista, y su escena la vacía antes de picarlo. */
  escribirPortapapeles({ texto }) {
    for (const una of [suyo.copiasCarta, suyo.copiasFirmar, suyo.copiasSupuestos])
      una.push({ texto });
    suyo.opinionCopiada.push(texto);
  },
  guardarReglas({ parametros, puntaje }) {
    if (parametros) suyo.parametrosGuardados = parametros;
    if (puntaje) suyo.pesosGuardados = puntaje;
  },
  litigiosEnWord({ id }) {
    suyo.abogadosFoto.push(id);
    return EN_WORD;
  },
  litigiosMandada: ({ id, fecha, medio }) =>
    void suyo.cartasMandadasFoto.push({ id, fecha, medio }),
  ponerTamano({ estrato }) {
    suyo.tamanoFoto.push(estrato);
    if (!suyo.tamanoFotoFalla) return;
    suyo.tamanoFotoFalla = false;
    return { error: 'No se pudo guardar: vuelve a elegirlo.' };
  },
  supuestosEnWord: () => EN_WORD,
};

type Contesta = (...argumentos: unknown[]) => unknown;
const porCanal = new Map(
  Object.entries(atiende).map(([miembro, f]) => [
    PUENTE[miembro as keyof typeof PUENTE].canal,
    f as Contesta,
  ]),
);
const { pedir } = escritorio;
escritorio.pedir = async (canal, argumentos) => {
  const dicho = porCanal.get(canal)?.(...argumentos);
  return dicho === undefined ? pedir(canal, argumentos) : dicho;
};

// Oír un documento no cruza el puente.
addEventListener(
  'click',
  ({ target }) => {
    const clave = (target as Element).closest<HTMLElement>('[data-escucha]')?.dataset.escucha;
    if (clave !== undefined) suyo.vozFoto.push(clave);
  },
  true,
);

detenerLosDeFondo();
llegarDeUnaVez();
abrirLoQueSale({
  partes: () => suyo.fotoPartesCerradas,
  avisos: () => suyo.fotoPlegados,
});
