// Las auditorías del despacho: cuáles lleva cada compu, y avisarle a la nube cuáles lleva ésta.

import type { CloudConfig } from '../../../cimientos/nube/comun/registros.ts';
import type { FirmAuditRow, LugarDeEquipo } from '../../../cimientos/nucleo/comun/alta.ts';
import { esRegistro, registros, textos } from '../../../cimientos/nucleo/comun/formas.ts';
import type {
  AuditListEntry,
  ListaDeAuditorias,
} from '../../../cimientos/nucleo/comun/registros.ts';
import { type Anotar, aparte } from '../../../cimientos/nucleo/principal/aparte.ts';
import type { SigueAuditorias } from '../../../cimientos/nucleo/principal/tema.ts';
import { ultimoJson } from '../../../cimientos/programas/principal/respuesta.ts';
import type { CorrerPrograma } from '../../../cimientos/programas/principal/tipos.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { filasDelDespacho } from '../comun/despacho.ts';
import type { despacho as tabla } from '../comun/puente.ts';
import { queSeSupo } from '../comun/respaldo.ts';
import { deLaCompu } from './conocidas.ts';

interface Piezas {
  configNube: () => Promise<CloudConfig | null>;
  programa: CorrerPrograma;
  auditorias: () => Promise<ListaDeAuditorias>;
  /** La lista de auditorías de esta compu se pudo leer: vacía quiere decir que no hay. */
  seLeyo: () => boolean;
  /** La nube recibió lo que lleva esta compu: sale lo que esperaba por eso. */
  alAnunciar: ((respuesta: Record<string, unknown>) => unknown) | null;
  /** La lista de esta compu dice algo más. */
  avisarAuditorias: () => void;
  anotar: Anotar;
}

/** Lo que se sabe de las demás compus vale un minuto: el alta lo pregunta con cada tecla. */
const VALE = 60_000;
/** La nube despierta en unos segundos; un programa detenido se termina. */
const LIMITE = 60_000;

const lugares = (valor: unknown): LugarDeEquipo[] =>
  registros(valor).map(({ rel, nombre, lugar }) => ({
    rel: String(rel ?? ''),
    nombre: String(nombre ?? ''),
    lugar: String(lugar ?? ''),
  }));

/** Sólo lo que tiene su forma: lo escribió otra compu, quizá con otra versión. */
function leerFila(una: unknown): FirmAuditRow[] {
  if (!esRegistro(una) || typeof una.nombre !== 'string' || !una.nombre) return [];
  const { nombre, identidad, ejercicio, huella } = una;
  if (!/^\d{4}$/.test(String(ejercicio))) return [];
  return [
    {
      nombre,
      identidad: typeof identidad === 'string' && identidad ? identidad : nombre,
      ejercicio: String(ejercicio),
      ...(typeof huella === 'string' && { huella }),
      personas: textos(una.personas),
      ...(typeof una.sin_compu === 'string' && {
        sinCompu: una.sin_compu,
        respaldo: queSeSupo(una.respaldo, Date.now()),
      }),
      carpetas: lugares(una.carpetas),
      mia: false,
      trabajo: null,
    },
  ];
}

/** De una auditoría, quiénes llevan aparte el mismo cliente cada año. */
type Aparte = NonNullable<AuditListEntry['aparte']>;

const leerAparte = (dicho: unknown): Record<string, Aparte> =>
  Object.fromEntries(
    Object.entries(esRegistro(dicho) ? dicho : {}).map(([trabajo, suyos]) => [
      trabajo,
      Object.fromEntries(
        Object.entries(esRegistro(suyos) ? suyos : {}).map(([ano, quienes]) => [
          ano,
          textos(quienes),
        ]),
      ),
    ]),
  );

export function crearDespacho(piezas: Piezas) {
  const { configNube, programa, auditorias, anotar } = piezas;
  let leida: {
    cuando: number;
    /** La licencia de ese despacho. */
    de: string;
    filas: readonly FirmAuditRow[];
    seSupo: boolean;
  } | null = null;
  /** Se olvidó mientras venía otra en camino: esa ya es vieja. */
  let vuelta = 0;

  const olvidarLista = () => {
    if (leida) leida.cuando = 0;
    vuelta++;
  };

  let leyendo: Promise<readonly FirmAuditRow[]> | null = null;

  /**
   * Las que anunciaron las compus del despacho; ninguna si no hay nube, y las últimas que se supieron si no contesta.
   * `vale`: qué tan viejo puede ser lo que se sabe. Quienes lo piden juntos esperan la misma respuesta.
   */
  async function delDespacho({ vale = VALE } = {}): Promise<readonly FirmAuditRow[]> {
    const config = await configNube();
    if (!config) return [];
    // Que no contestó no se cree más de lo que tarda en volver.
    const dura = leida?.seSupo ? vale : Math.min(vale, VALE);
    const deEse = leida?.de === config.licencia ? leida : null;
    if (deEse && Math.abs(Date.now() - deEse.cuando) < dura) return deEse.filas;
    if (vale === 0) return preguntar(config);
    leyendo ??= preguntar(config).finally(() => {
      leyendo = null;
    });
    return leyendo;
  }

  async function preguntar({ licencia }: CloudConfig): Promise<readonly FirmAuditRow[]> {
    const esta = vuelta;
    const { salida } = await programa('auditorias.py', ['lista', '--json'], { limite: LIMITE });
    const dicha = ultimoJson(salida);
    const lista = esRegistro(dicha) && Array.isArray(dicha.auditorias) ? dicha.auditorias : [];
    const seSupo = esRegistro(dicha) && dicha.ok === true;
    const sabidas = !seSupo && leida?.de === licencia ? leida?.filas : null;
    const filas = sabidas ?? lista.flatMap(leerFila);
    if (esta === vuelta) leida = { cuando: Date.now(), de: licencia, filas, seSupo };
    return filas;
  }

  const seAnuncia = ({ existe, falla, prueba }: AuditListEntry) => existe && !falla && !prueba;
  const firmaDe = (lista: readonly AuditListEntry[]) =>
    JSON.stringify(
      lista.map(una => [una.trabajo, una.empresa, una.identidad, una.ejercicios, una.firmas]),
    );

  /** La última vez la nube no lo supo: sin eso, el despacho no ve lo que lleva esta compu. */
  let falta = false;
  /** De las que se dijo lo último que se supo, porque su carpeta no se pudo leer. */
  let sinLeer: readonly string[] = [];

  let llevanAparte: Record<string, Aparte> = {};

  function ponerAparte(dicho: unknown): void {
    const antes = JSON.stringify(llevanAparte);
    llevanAparte = leerAparte(dicho);
    if (JSON.stringify(llevanAparte) !== antes) piezas.avisarAuditorias();
  }

  async function anunciarUnaVez(): Promise<{ firma: string; dicha: unknown } | null> {
    // Con la lista dañada no se dice nada: el despacho creería que esta compu no lleva ninguna.
    falta = Boolean(await configNube()) && piezas.seLeyo();
    if (!falta) return null;
    const todas = (await auditorias()).auditorias;
    const suyas = todas.filter(seAnuncia);
    sinLeer = todas.filter(una => !una.prueba && !seAnuncia(una)).map(({ trabajo }) => trabajo);
    const args = [
      ...suyas.flatMap(({ trabajo }) => ['--trabajo', trabajo]),
      // Junto a su opción no cuenta como carpeta que el programa lea: la que no contesta no lo detiene.
      ...sinLeer.map(trabajo => `--ausente=${trabajo}`),
    ];
    const { codigo, salida } = await programa('auditorias.py', ['anunciar', '--json', ...args], {
      limite: LIMITE,
    });
    olvidarLista();
    const dicha = codigo === 0 ? ultimoJson(salida) : null;
    falta = !(esRegistro(dicha) && dicha.ok === true);
    if (esRegistro(dicha) && !falta) {
      ponerAparte(dicha.aparte);
      await aparte(() => piezas.alAnunciar?.(dicha), anotar);
    }
    return { firma: firmaDe(suyas), dicha };
  }

  let anunciando: Promise<unknown> | null = null;
  let otraVez: 'si cambió' | 'siempre' | null = null;

  /**
   * Le dice a la nube qué auditorías lleva esta compu. Varios a la vez son uno solo. `siempre`: cambió algo que la lista no dice, como
   * quién la revisa o con qué otras compus la lleva, y el que ya iba en camino pudo salir sin eso.
   */
  function anunciarAuditorias({ siempre = false } = {}): Promise<unknown> {
    if (anunciando) otraVez = siempre || otraVez === 'siempre' ? 'siempre' : 'si cambió';
    anunciando ??= (async () => {
      try {
        let hecho = await anunciarUnaVez();
        // Lo que cambió mientras la nube contestaba, o la compu se unía a ella, no espera al siguiente aviso.
        while (otraVez) {
          const como = otraVez;
          otraVez = null;
          const ahora = (await auditorias()).auditorias.filter(seAnuncia);
          if (como === 'siempre' || firmaDe(ahora) !== hecho?.firma) hecho = await anunciarUnaVez();
        }
        return hecho?.dicha ?? null;
      } finally {
        anunciando = null;
      }
    })();
    return anunciando;
  }

  /** Lo que la nube no supo, y la que ya se puede leer: sin eso, nadie ve su copia hasta el siguiente aviso. */
  async function anunciarLoQueFalto(): Promise<unknown> {
    const yaSeLee = (una: AuditListEntry) => sinLeer.includes(una.trabajo) && seAnuncia(una);
    const toca = falta || (sinLeer.length > 0 && (await auditorias()).auditorias.some(yaSeLee));
    return toca ? anunciarAuditorias() : null;
  }

  const respuestas: Respuestas<typeof tabla> = {
    async auditoriasDelDespacho(forzar) {
      const [anunciadas, { auditorias: propias }] = await Promise.all([
        delDespacho(forzar === true ? { vale: 0 } : {}).catch(() => []),
        auditorias(),
      ]);
      return filasDelDespacho(anunciadas, deLaCompu(propias));
    },
  };

  return {
    delDespacho,
    /** Lo último que anunciaron, sin preguntarle a nadie. */
    delDespachoSabidas: (): readonly FirmAuditRow[] => leida?.filas ?? [],
    /** La última vez la nube contestó: que no haya ninguna no es que no se sepa. */
    seSupoDelDespacho: (): boolean => leida?.seSupo !== false,
    /** Lo que la nube dijo de esa auditoría al anunciarla. */
    laLlevanAparte: (trabajo: string): Aparte | undefined => llevanAparte[trabajo],
    anunciarAuditorias,
    anunciarLoQueFalto,
    olvidarLista,
    sigue: {
      cerrada: (_, quitada) => quitada && anunciarAuditorias(),
    } satisfies SigueAuditorias,
    respuestas,
  };
}
