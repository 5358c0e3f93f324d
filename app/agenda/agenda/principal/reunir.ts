// De dónde salen las auditorías de la agenda: las de esta compu, de su programa, y las demás, de sus copias.

import { comoQueDecide } from '../../../cimientos/nube/comun/en_su_copia.ts';
import type { WhoAmI } from '../../../cimientos/nube/comun/registros.ts';
import { hacePapeles, noFirma } from '../../../cimientos/nube/comun/yo.ts';
import type { Pastilla } from '../../../cimientos/panel/comun/estados.ts';
import { comoTrabajo, type Trabajo } from '../../../cimientos/puente/comun/trabajo.ts';
import { plano } from '../../../cimientos/texto/comun/orden.ts';
import { laFirma } from '../../semana/comun/cosas.ts';
import { comoBloque } from '../../semana/comun/leer.ts';
import { cualEs } from '../comun/cual_es.ts';
import {
  type CopiaDeAgenda,
  desdeCopias,
  desdeLocales,
  quienesLlevan,
  type ResumenDeAgenda,
} from '../comun/fuentes.ts';
import type { AgendaAudit } from '../comun/registros.ts';
import type { DeEstaCompu } from './de_esta_compu.ts';

/** Las copias del despacho, y como las cuenta su tabla. */
export interface CopiasDelDespacho {
  bajarPronto(
    forzar?: boolean,
  ): Promise<{ vistas?: CopiaDeAgenda[]; todas?: boolean; error?: string } | { sinNube: true }>;
  /** Las que viven en esta compu, por su empresa y su ejercicio, y cómo se llama ella. */
  conocidas(): Promise<{ mias?: Readonly<Record<string, Trabajo>>; compu?: string | null }>;
  /** Null mientras la nube no lo diga. */
  copiaPrendida(): boolean | null;
  /** Las de varias compus se cuentan como una. */
  juntas(): boolean;
  resumenJunto(copias: readonly CopiaDeAgenda[]): ResumenDeAgenda;
  /** Los papeles que le toca aprobar a quien la mira. */
  porAprobar(
    resumen: ResumenDeAgenda,
    copias: readonly ResumenDeAgenda[],
    yo?: string | null,
  ): number;
  /** Sin lo que en ella decide otro. */
  loQueLeToca(
    resumen: ResumenDeAgenda,
    copias: readonly CopiaDeAgenda[],
    quien: Partial<Pick<WhoAmI, 'rol' | 'titular'>>,
  ): ResumenDeAgenda;
  loQueEspera(
    resumen: ResumenDeAgenda,
    yo?: string | null,
    encargado?: boolean,
    yaNoFirma?: boolean,
  ): Pastilla[];
  /** Una que también lleva esta compu cuenta más preguntas: todas las suyas, y de las demás, las que aquí se contestan. */
  comoSeContestaAqui(resumen: ResumenDeAgenda, esDeAqui: boolean): ResumenDeAgenda;
  /** De una que llevan varios, sin lo que en ella no decide quien hace papeles. */
  deQuienHacePapeles(
    junto: ResumenDeAgenda,
    deAqui: ResumenDeAgenda,
    lePasaron: number,
  ): ResumenDeAgenda;
  /** Cuántas preguntas de las otras compus de ésa le pasaron. */
  lePasaron(trabajo: Trabajo | null): number;
  /** Se sabe también sin las copias. */
  laLlevanVarios(trabajo: Trabajo): boolean;
}

export interface Piezas {
  copias: CopiasDelDespacho;
  deEstaCompu: (forzar: boolean) => Promise<DeEstaCompu>;
  esperarYo: () => Promise<WhoAmI | null>;
}

export interface Fuentes {
  todas: AgendaAudit[];
  /** La persona ve todas las del despacho: puede escoger las de quién. */
  veTodas: boolean;
  /** No llegaron las de otras compus. */
  faltanCopias: boolean;
}

/** Las copias: no es que no haya, ni que la persona ya no las pueda ver. Sin red, la lista viene vacía. */
export const noSeTrajeron = (
  bajadas:
    | {
        vistas?: readonly unknown[];
        copia?: boolean;
        error?: string;
        sin_acceso?: boolean;
        viene?: boolean;
      }
    | { sinNube: true },
  copiaPrendida: boolean | null,
): boolean =>
  !('sinNube' in bajadas) &&
  Boolean(bajadas.error || bajadas.viene) &&
  !bajadas.vistas?.length &&
  !bajadas.sin_acceso &&
  // Sin que la nube conteste, vale cómo estaba la última vez.
  (copiaPrendida ?? bajadas.copia) !== false;

async function lasCopias(copias: CopiasDelDespacho, forzar: boolean) {
  const bajadas = await copias.bajarPronto(forzar).catch(() => null);
  const vistas = bajadas && 'vistas' in bajadas ? bajadas.vistas : null;
  const faltanCopias = !bajadas || noSeTrajeron(bajadas, copias.copiaPrendida());
  if (!bajadas || !vistas)
    return { vistas: [], mias: {}, compu: null, veTodas: false, faltanCopias };
  const { compu, mias = {} } = await copias.conocidas();
  const veTodas = !('todas' in bajadas && bajadas.todas === false);
  return { vistas, mias, compu, veTodas, faltanCopias };
}

/** Sin respuesta, de cada una se dice que no se pudo leer: callarlas se entendería como que no tienen fechas. */
const loDeAqui = ({ dicho, trabajos }: DeEstaCompu): Record<string, unknown> =>
  dicho ?? { auditorias: trabajos.map(trabajo => ({ trabajo, error: 'No se pudo leer.' })) };

/** Null si el plugin la tiene apagada. */
export async function reunir(
  { copias, deEstaCompu, esperarYo }: Piezas,
  forzar: boolean,
): Promise<Fuentes | null> {
  const [yo, { vistas: bajadas, mias, compu, veTodas, faltanCopias }, deAqui] = await Promise.all([
    esperarYo().catch(() => null),
    lasCopias(copias, forzar),
    deEstaCompu(forzar),
  ]);
  const locales = loDeAqui(deAqui);
  if (locales.prendida === false) return null;

  const conLoSuyo = (resumen: ResumenDeAgenda): ResumenDeAgenda => ({
    ...resumen,
    avance: {
      ...resumen.avance,
      por_aprobar: copias.porAprobar(resumen, [resumen], yo?.personaId),
    },
  });
  const vistas = bajadas.map(una =>
    una.resumen
      ? { ...una, resumen: copias.loQueLeToca(conLoSuyo(una.resumen), [una], yo ?? {}) }
      : una,
  );
  const miNombre = plano(yo?.nombre);
  // Como en el panel de su copia: ahí el titular también las decide.
  const comoSocio = (copia: CopiaDeAgenda | null, { semana, socio }: ResumenDeAgenda): boolean =>
    (copia !== null && comoQueDecide(yo, copia) === 'socio') ||
    // Mientras nadie la firme, la decide cualquier socio.
    (copia?.sin_socio === true && yo?.rol === 'socio') ||
    ((yo && laFirma(comoBloque(semana), { ...yo, noFirma: noFirma(yo) })) ??
      (miNombre !== '' && typeof socio === 'string' && plano(socio) === miNombre));
  const quien = {
    // Con las mismas palabras que su renglón de la tabla: lo que contesta el encargado no lo decide el socio.
    espera: (resumen: ResumenDeAgenda, copia: CopiaDeAgenda | null) =>
      copia?.porque === 'papel'
        ? []
        : copias.loQueEspera(
            resumen,
            yo?.personaId,
            yo?.rol === 'encargado' ||
              // La de su compu la lleva, aunque en el despacho tenga otro papel o ninguno.
              copia === null ||
              (yo?.rol !== 'socio' && (copia.porque === 'encargado' || copia.porque === 'lleva')),
            noFirma(yo),
          ),
    comoSocio,
  };
  function juntarlas(suyas: readonly CopiaDeAgenda[]): ResumenDeAgenda {
    const junto = copias.resumenJunto(suyas);
    // A quien se le quitó el acceso ya no la lleva.
    const varios = suyas.filter(una => !una.quitada).length > 1;
    if (!varios || !hacePapeles(yo)) return junto;
    const deAqui = suyas.find(una => una.compu === compu)?.resumen ?? {};
    const trabajo = mias[cualEs(suyas[0]!)] ?? null;
    return copias.deQuienHacePapeles(junto, deAqui, copias.lePasaron(trabajo));
  }
  const juntar = copias.juntas() ? juntarlas : null;
  /** Las copias que mandan de una de aquí las demás compus que la llevan. */
  const deLasDemas = (trabajo: string, ejercicio: string) =>
    vistas.filter(
      una =>
        una.compu !== compu &&
        !una.error &&
        String(una.ejercicio) === ejercicio &&
        mias[cualEs(una)] === comoTrabajo(trabajo, ejercicio),
    );
  /** Sin quien la mira, que puede llevarla también en otra compu. */
  const tambien = (trabajo: string, ejercicio: string) =>
    quienesLlevan(deLasDemas(trabajo, ejercicio)).filter(nombre => plano(nombre) !== miNombre);
  /** Como en su renglón de la tabla: lo que llevan las demás compus también cuenta. */
  function conLasDemas(trabajo: string, ejercicio: string, suyo: ResumenDeAgenda) {
    const resumen = copias.comoSeContestaAqui(conLoSuyo(suyo), true);
    const demas = deLasDemas(trabajo, ejercicio).map(una => ({
      ...una,
      resumen: copias.comoSeContestaAqui(una.resumen ?? {}, false),
    }));
    const [otra] = demas;
    if (!juntar || !otra) {
      const suya = comoTrabajo(trabajo, ejercicio);
      return hacePapeles(yo) && copias.laLlevanVarios(suya)
        ? copias.deQuienHacePapeles(resumen, resumen, copias.lePasaron(suya))
        : resumen;
    }
    const { empresa } = otra;
    const deAqui = { empresa, ejercicio, compu: compu ?? '', persona: yo?.nombre ?? '', resumen };
    return { ...resumen, ...juntar([deAqui, ...demas]) };
  }
  return {
    todas: [
      ...desdeLocales(locales, { ...quien, conLasDemas, tambien }),
      ...desdeCopias(vistas, { ...quien, mias, juntar }),
    ],
    veTodas,
    faltanCopias,
  };
}
