// Quién abrió las auditorías de un despacho inventado, para las fotos: nada se anota ni se manda.
import { fallo } from '../../../cimientos/nube/principal/pedir.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { iso } from '../../../cimientos/texto/comun/fecha.ts';
import { AUDITORIAS, foto as deEncargados } from '../../encargados/principal/ejemplo.ts';
import type { accesos as tabla } from '../comun/puente.ts';
import type { Acceso, Envio, LecturaDeUna } from '../comun/registros.ts';
import { vista, vistaAccesos } from '../comun/vista.ts';

const HORA = 3_600_000;
const ESTA = '1'.repeat(32);
const LA_QUE_LA_LLEVA = '2'.repeat(32);
const OTRA = '3'.repeat(32);
/**
 * The cast hides from the types that `AUDITORIAS` needs at least two entries. With fewer,
 * `SEGUNDA` would be undefined.
 */
const [DE_AQUI, SEGUNDA] = AUDITORIAS.map(({ huella }) => huella) as [string, string];

export type CasoDeAccesos = 'no-puede' | 'nadie' | 'primera-vez' | 'sin-red' | 'completo';

/**
 * A function, so that each reset gets a new `despacho` list and not one a scene has already
 * filled.
 */
const deSiempre = () => ({
  caso: 'no-puede' as CasoDeAccesos,
  /** Aperturas de más, una por día. */
  otras: 0,
  /** Hace cuántos días perdió el acceso quien todavía tiene una copia; null si nadie. */
  copiaDesde: 1 as number | null,
  /** Lo que falta de mandarse de esta compu, y cómo le fue al último envío. */
  porMandar: false,
  envio: null as Envio,
  despacho: [] as Acceso[],
});

/** Lo que una escena de fotos puede cambiar. */
export const foto = deSiempre();
/**
 * Changes `foto` in place, because whoever imported it holds that same object. Every field is
 * listed in `deSiempre`, so none keeps a scene's value.
 */
export const comoSiempre = (): void => void Object.assign(foto, deSiempre());

/**
 * Counted back from the moment of the call, and fractions work: 0.05 is three minutes ago.
 */
const hace = (horas: number) => new Date(Date.now() - horas * HORA).toISOString();

/**
 * Newest first. The extra ones start at 70 hours to follow the 46 of the last fixed row: with
 * `otras` at 3 they fall at 70, 94 and 118. `suya` is spread first so that a row can replace its
 * `desde`.
 */
const deLaAbierta = (): Acceso[] => {
  const suya = { empresa: DE_AQUI, compu: LA_QUE_LA_LLEVA, desde: 'compu' };
  return [
    {
      ...suya,
      fecha: hace(2),
      nombre: 'María Fernanda Castañeda de la Garza',
      que: 'abrio',
      en: OTRA,
      nombre_compu: 'MacBook de María Fernanda',
    },
    {
      ...suya,
      fecha: hace(5),
      nombre: 'Luis Mora',
      que: 'abrio',
      en: LA_QUE_LA_LLEVA,
      nombre_compu: 'Compu de Luis',
    },
    { ...suya, fecha: hace(20), nombre: 'Julián Ortega', que: 'copia', desde: 'celular' },
    { ...suya, fecha: hace(27), nombre: 'Ramón Quiroga', que: 'borro', en: OTRA },
    { ...suya, fecha: hace(46), nombre: 'Julián Ortega', que: 'decision', en: OTRA },
    ...Array.from({ length: foto.otras }, (_, i) => ({
      ...suya,
      fecha: hace(70 + 24 * i),
      nombre: 'Luis Mora',
      que: 'abrio',
      en: LA_QUE_LA_LLEVA,
      nombre_compu: 'Compu de Luis',
    })),
  ];
};

/**
 * Gives the same shapes as the real reading in `nube.ts`, so `vista` treats them alike. 'completo'
 * has no branch of its own: it is what remains at the end.
 */
function leido(): LecturaDeUna {
  if (foto.caso === 'no-puede') return { noPuede: true };
  if (foto.caso === 'primera-vez') return { noPuede: true, noEsTuya: true };
  if (foto.caso === 'sin-red')
    return {
      error: fallo(
        { codigo: 0, error: 'no hay conexión con la nube' },
        'No se pudo leer quién la abrió',
      ),
      sinRed: true,
    };
  if (foto.caso === 'nadie') return { datos: { accesos: [] } };
  const { copiaDesde } = foto;
  // Compared with null because 0 is a valid number of days: access lost today. With null, `copia`
  // is false and the list goes out empty.
  const copia = copiaDesde !== null && {
    nombre: 'Ramón Quiroga',
    nombre_compu: 'Compu de Ramón',
    desde: iso(new Date(Date.now() - copiaDesde * 24 * HORA)),
  };
  return { datos: { accesos: deLaAbierta(), por_borrar: copia ? [copia] : [] } };
}

/** Cinco cosas en dos auditorías. */
const deTodas = (): Acceso[] => [
  { fecha: hace(1), quien: 'p1', nombre: 'Ana Solís', empresa: DE_AQUI, que: 'abrio' },
  { fecha: hace(3), quien: 'p2', nombre: 'Julián Ortega', empresa: SEGUNDA, que: 'copia' },
  {
    fecha: hace(8),
    quien: 'p2',
    nombre: 'Julián Ortega',
    empresa: DE_AQUI,
    que: 'papel',
    desde: 'celular',
  },
  { fecha: hace(26), quien: 'p1', nombre: 'Ana Solís', empresa: DE_AQUI, que: 'copia' },
  { fecha: hace(50), quien: 'p2', nombre: 'Julián Ortega', empresa: SEGUNDA, que: 'decision' },
];

/**
 * The queued opening is three minutes old and from `ESTA`, a compu that no cloud row uses, so it
 * is newer than all of them.
 */
function deUna() {
  const apertura = { que: 'abrio', empresa: DE_AQUI, compu: ESTA, cuando: hace(0.05) };
  return vista(leido(), DE_AQUI, {
    eventos: foto.porMandar ? [apertura] : [],
    envio: foto.envio,
    compu: ESTA,
    nombre: 'Rosa Peña',
  });
}

export const ejemplo: Respuestas<typeof tabla> = {
  accesosDe: deUna,
  accesosDeCopia: deUna,
  accesos() {
    // One row in `foto.despacho` is enough to replace the whole usual list; they are not mixed.
    const accesos = foto.despacho.length > 0 ? foto.despacho : deTodas();
    const nombres = new Map(deEncargados.auditorias.map(({ huella, nombre }) => [huella, nombre]));
    // Nothing is decrypted here: names can only come from the map, which is rebuilt on each call.
    return vistaAccesos({ datos: { accesos, dias: 30 } }, nombres, () => null);
  },
};
