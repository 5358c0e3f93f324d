// Cuánto lleva abierto en su programa cada papel por revisar, mientras la persona usa la compu. Sólo se
// mira la marca que Excel, Word o LibreOffice dejan junto a lo que abren: los papeles no se tocan.
import type { Puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { crearRepaso } from '../../../cimientos/carpetas/principal/repaso.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import {
  type ConSuAnoEnVista,
  enElAno,
  enElQueSeVe,
  enSuAno,
} from '../../../cimientos/nucleo/principal/ano.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { Papel } from '../../../cimientos/panel/comun/avance.ts';
import { preguntar } from '../../../cimientos/programas/principal/preguntar.ts';
import { partesDe, type Trabajo } from '../../../cimientos/puente/comun/trabajo.ts';
import { estaAbierto } from '../../../cimientos/rutas/principal/abierto.ts';
import { rutaDeEntrega } from '../../lista/principal/entregas.ts';
import { type CopiasDelLegajo, comoSeLlama } from './copias.ts';

/** Con esto sin tocar la compu, ya no está revisando. */
const SIN_USO_S = 300;
/** Lo más que cuenta una vuelta: la compu pudo estar dormida. */
const VUELTA_S = 30;
/** Lo que se junta antes de anotarlo, si el papel sigue abierto. */
const SE_ANOTA_S = 60;
const LIMITE_MS = 60_000;

/** Lo que tarda en preguntarse otra vez por uno que no estaba. */
const OTRA_VEZ_MS = 60_000;
const llave = (trabajo: string, corrida: string) => `${trabajo}|${corrida}`;

/** Uno que hizo otra compu del equipo y se revisa aquí. */
interface DeOtraCompu {
  /** La compu que lo hizo. */
  id: string;
  corrida: string;
  /** Las copias que cuentan como verlo. */
  copias: readonly string[];
}

/** Con la que se anota. Hecho otra vez es otro, y empieza de cero. */
const llaveDeEquipo = ({ id, corrida }: DeOtraCompu) => `${id}|${corrida}`;

type Piezas = Pick<Base, 'abierta' | 'foto' | 'programa'> & {
  puerta: Puerta;
  registro: ConSuAnoEnVista;
  papeles: (trabajo: string) => Promise<readonly Papel[]>;
  /** Los que se ven ahora. */
  aLaVista: () => readonly Papel[] | undefined;
  /** Sus copias en el legajo, por papel. */
  copias: (trabajo: string, puerta: Puerta) => Promise<CopiasDelLegajo>;
  deOtrasCompus: ((trabajo: string) => Promise<readonly DeOtraCompu[]>) | null;
  /** Segundos sin tocar el teclado ni el ratón. */
  sinUso: () => Promise<number>;
  hayAlguien: () => boolean;
  ahora?: () => number;
};

export function crearTiempo(piezas: Piezas) {
  const { abierta, copias, deOtrasCompus, foto, papeles, programa, puerta, sinUso } = piezas;
  const { ahora = Date.now } = piezas;
  /** De cada auditoría en su año, los segundos de cada papel que faltan de anotar. */
  const porAnotar = new Map<Trabajo, Map<string, number>>();
  const entregas = new Map<string, { ruta: string | null; cuando: number }>();
  const repaso = crearRepaso(puerta);
  /** De éstos se sabe cuál archivo es cada uno, y ninguno estaba abierto. */
  let cerrados: readonly Papel[] | null = null;
  let antes = 0;
  let ultima: Trabajo | null = null;

  /** Cuál archivo es cada uno lo dice el plugin: una vez por corrida, y el que no hallaba, al rato. */
  async function preguntarPor(trabajo: string, corridas: readonly string[]): Promise<void> {
    const faltan = corridas.filter(una => {
      const { ruta = null, cuando = 0 } = entregas.get(llave(trabajo, una)) ?? {};
      return ruta === null && Math.abs(ahora() - cuando) >= OTRA_VEZ_MS;
    });
    if (faltan.length === 0) return;
    const orden = ['legajo.py', 'entregas', `--corridas=${faltan.join(',')}`, '--json'] as const;
    const dicho = await preguntar(programa, orden, trabajo).catch(() => null);
    const dichas = esRegistro(dicho?.entregas) ? dicho.entregas : {};
    for (const una of faltan) {
      const ruta = await rutaDeEntrega(puerta, trabajo, dichas[una]);
      entregas.set(llave(trabajo, una), { ruta, cuando: ahora() });
    }
  }

  const deOtras = async (trabajo: string) => (await deOtrasCompus?.(trabajo).catch(() => [])) ?? [];

  /** Los que están abiertos, en su entrega o en cualquiera de sus copias: es el mismo papel. */
  async function losAbiertos(trabajo: string): Promise<string[]> {
    const todos = await papeles(trabajo);
    const listos = todos.filter(una => una.estado === 'listo' && una.corrida);
    const vez = await repaso.empezar(trabajo);
    const hoy = { ...puerta, ...vez };
    const algunaAbierta = async (suyas: readonly string[] = []): Promise<boolean> => {
      for (const copia of suyas) if (await estaAbierto(hoy, copia).catch(() => false)) return true;
      return false;
    };
    const enElLegajo = listos.length > 0 ? await copias(trabajo, hoy).catch(() => null) : null;
    await preguntarPor(
      trabajo,
      listos.map(({ corrida }) => String(corrida)),
    );
    const deAqui = listos.map(async papel => {
      const corrida = String(papel.corrida);
      if (await algunaAbierta(enElLegajo?.get(comoSeLlama(papel)))) return [corrida];
      const ruta = entregas.get(llave(trabajo, corrida))?.ruta;
      return ruta && (await estaAbierto(hoy, ruta)) ? [corrida] : [];
    });
    const deAlla = (await deOtras(trabajo)).map(async otro =>
      (await algunaAbierta(otro.copias)) ? [llaveDeEquipo(otro)] : [],
    );
    const abiertos = (await Promise.all([...deAqui, ...deAlla])).flat();
    vez.acabar();
    const seSaben = listos.every(una => entregas.get(llave(trabajo, String(una.corrida)))?.ruta);
    cerrados = seSaben && abiertos.length === 0 ? todos : null;
    return abiertos;
  }

  /** Nadie pudo abrir ninguno: junto a ellos todo sigue como estaba. */
  const siguenCerrados = async (trabajo: string): Promise<boolean> =>
    cerrados !== null &&
    porAnotar.size === 0 &&
    cerrados === piezas.aLaVista() &&
    (await deOtras(trabajo)).length === 0 &&
    (await repaso.sigueIgual());

  async function anotar(trabajo: string): Promise<void> {
    const suyos = porAnotar.get(enSuAno(trabajo));
    if (!suyos?.size) return;
    porAnotar.delete(enSuAno(trabajo));
    const { codigo } = await programa('tiempo.py', ['sumar', '--desde=-', '--json'], {
      cwd: trabajo,
      limite: LIMITE_MS,
      entrada: JSON.stringify(Object.fromEntries(suyos)),
    });
    // Se intenta otra vez con lo que siga.
    if (codigo !== 0) sumar(trabajo, suyos);
  }

  function sumar(trabajo: string, segundos: Iterable<readonly [string, number]>): number {
    const suyos = porAnotar.get(enSuAno(trabajo)) ?? new Map<string, number>();
    porAnotar.set(enSuAno(trabajo), suyos);
    for (const [corrida, mas] of segundos) suyos.set(corrida, (suyos.get(corrida) ?? 0) + mas);
    return [...suyos.values()].reduce((suma, uno) => suma + uno, 0);
  }

  /** Lo que faltaba de la anterior no espera a que se vuelva a ella. */
  async function anotarLaAnterior(esta: Trabajo): Promise<void> {
    if (ultima && ultima !== esta) {
      const { carpeta, ejercicio } = partesDe(ultima);
      await enElAno(carpeta, ejercicio, () => anotar(carpeta)).catch(() => {});
    }
    ultima = esta;
  }

  async function medir(trabajo: string): Promise<void> {
    const desde = antes;
    antes = ahora();
    await anotarLaAnterior(enSuAno(trabajo));
    const abiertas = await losAbiertos(trabajo);
    if (abiertas.length === 0) return anotar(trabajo);
    const paso = Math.min((antes - desde) / 1000, VUELTA_S);
    if (!desde || paso <= 0 || (await sinUso()) >= SIN_USO_S) return;
    const suyo = paso / abiertas.length;
    const juntos = sumar(
      trabajo,
      abiertas.map(una => [una, suyo]),
    );
    if (juntos >= SE_ANOTA_S) await anotar(trabajo);
  }

  return {
    anotar,
    async vuelta(): Promise<void> {
      const trabajo = abierta();
      if (foto || !trabajo) return;
      // Nadie pudo abrir ninguno.
      const solos = cerrados !== null && !piezas.hayAlguien();
      if (solos || (await siguenCerrados(trabajo))) {
        antes = ahora();
        return;
      }
      cerrados = null;
      await enElQueSeVe(trabajo, piezas.registro, () => medir(trabajo));
    },
  };
}
