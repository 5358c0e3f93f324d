// «Del despacho»: la tabla de lo que se bajó, para quien la mira.

import { decideAqui } from '../../../../cimientos/nube/comun/en_su_copia.ts';
import type { CuentaLeida, WhoAmI } from '../../../../cimientos/nube/comun/registros.ts';
import { hacePapeles } from '../../../../cimientos/nube/comun/yo.ts';
import type { Respuestas } from '../../../../cimientos/puente/comun/tabla.ts';
import { vistaConectada } from '../../../../despacho/cuenta/comun/conectada.ts';
import type { copiasDelDespacho as tabla } from '../../comun/puente.ts';
import type { CopiesTable, CopyListing, QuienMiraLaTabla } from '../../comun/registros.ts';
import { conQuienFirma } from '../../comun/sin_firma.ts';
import { paraTabla } from '../../comun/tabla.ts';
import { cadaPapelUnaVez } from '../../comun/una_vez.ts';
import { conLoDecidido, type Decidida } from '../../comun/ya_decidido.ts';
import { type Lista, VIEJA } from './bajar.ts';

const SIN_NUBE: CopiesTable = {
  estado: 'sin_nube',
  nota: 'Sin la nube del despacho no hay copias que ver: cada auditoría vive en la compu que la lleva.',
  filas: [],
  sin: [],
};

interface Piezas {
  lista: Pick<Lista, 'bajarPronto' | 'bajarVistas' | 'ultima'>;
  esperarYo: () => Promise<WhoAmI | null>;
  cuenta: () => Promise<CuentaLeida | null>;
  /** Si la copia del despacho está prendida, como se supo por último; null si nadie lo ha dicho. */
  copiaPrendida: () => boolean | null;
  conocidas: () => Promise<Pick<QuienMiraLaTabla, 'cerradas' | 'mias' | 'compu' | 'nombres'>>;
  /** Le pregunta a la nube cómo se llaman las del despacho: después, `conocidas` lo sabe. */
  leerNombres: () => Promise<unknown>;
  juntas: () => boolean;
  /** Lo que ya se decidió y va en camino a su compu; `mias`, las de ésta. */
  decididas: (mias: QuienMiraLaTabla['mias']) => readonly Decidida[];
  lePasaron: QuienMiraLaTabla['lePasaron'];
  laLlevanVarios: QuienMiraLaTabla['laLlevanVarios'];
  sigueSiendoSocio: (id: string) => boolean;
  estaEnfrente: () => Promise<boolean>;
  ahora?: () => number;
}

export function crearTabla(piezas: Piezas) {
  const { lista, ahora = Date.now } = piezas;

  /** Sólo hace falta saberlo si no hay nada que enseñar: puede costar preguntarle a la nube. */
  async function laPrende(r: CopyListing): Promise<boolean> {
    if (r.copia !== false && r.vistas?.length) return false;
    const cuenta = await piezas.cuenta().catch(() => null);
    return Boolean(cuenta?.datos && vistaConectada(cuenta.datos, true).copia.puede);
  }

  /** La copia que no se pudo abrir no trae su nombre, y quien no lleva ninguna no ha leído los del despacho. */
  async function conSusNombres({ vistas = [] }: CopyListing) {
    const conocidas = await piezas.conocidas();
    const { nombres = {} } = conocidas;
    if (vistas.every(({ empresa, nombre }) => nombre || nombres[empresa])) return conocidas;
    await piezas.leerNombres().catch(() => {});
    return piezas.conocidas();
  }

  async function ver(r: CopyListing, traida?: number): Promise<CopiesTable> {
    const [yo, conocidas, prende] = await Promise.all([
      ...([piezas.esperarYo(), conSusNombres(r), laPrende(r)] as const),
    ]);
    const juntar = piezas.juntas();
    const decididas = piezas.decididas(conocidas.mias);
    const suyas =
      r.vistas &&
      conQuienFirma(
        conLoDecidido(r.vistas, decididas, conocidas.compu),
        decididas,
        piezas.sigueSiendoSocio,
      );
    const vistas = suyas && juntar ? cadaPapelUnaVez(suyas, conocidas.compu) : suyas;
    return paraTabla({ ...r, ...(vistas && { vistas }) }, ahora(), {
      ...conocidas,
      prende,
      decide: decideAqui(yo),
      yo: yo?.personaId ?? null,
      rol: yo?.rol ?? null,
      auxiliar: hacePapeles(yo),
      lePasaron: piezas.lePasaron,
      laLlevanVarios: piezas.laLlevanVarios,
      ...(yo && { titular: yo.titular }),
      juntar,
      copiaApagada: piezas.copiaPrendida() === false,
      ...(traida !== undefined && { traida }),
    });
  }

  const respuestas: Pick<Respuestas<typeof tabla>, 'vistas' | 'vistasAlDia'> = {
    async vistas(d) {
      const pronto = await lista.bajarPronto(d?.forzar === true);
      // Sin ninguna de antes, la página sigue diciendo que las trae: por qué no llegaron antes no contesta lo de ahora.
      const nada = !('sinNube' in pronto) && !pronto.vistas?.length;
      const r = nada ? await lista.bajarVistas() : pronto;
      return 'sinNube' in r ? SIN_NUBE : ver(r, lista.ultima()?.t);
    },
    async vistasAlDia() {
      const antes = lista.ultima();
      if (!antes) return null;
      // Una compu que se queda abierta no baja nada mientras nadie la mira.
      if (Math.abs(ahora() - antes.t) >= VIEJA && (await piezas.estaEnfrente()))
        await lista.bajarVistas(true);
      const { r, t } = lista.ultima() ?? antes;
      return { ...(await ver(r, t)), traida: t };
    },
  };
  return respuestas;
}
