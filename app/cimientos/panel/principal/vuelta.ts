// La vuelta del panel: cada 2 segundos, y en cuanto un tema tiene algo nuevo, se le pregunta a cada
// renglón de la tabla por su clave y a la página se le avisa sólo lo que cambió.

import { join } from 'node:path';
import { type Entrada, FallaDeCarpeta, type Puerta } from '../../carpetas/principal/puerta.ts';
import { crearRepaso } from '../../carpetas/principal/repaso.ts';
import { anoPedido, enElAno } from '../../nucleo/principal/ano.ts';
import { type Anotar, aparte } from '../../nucleo/principal/aparte.ts';
import type { Registro } from '../../nucleo/principal/registro.ts';
import { carpetaDe, comoTrabajo, partesDe, type Trabajo } from '../../puente/comun/trabajo.ts';
import type { CambiosDelPanel, ClaveDelPanel, VisorRecord } from '../comun/registro.ts';
import { sigue as sigueCorriendo } from './corridas.ts';
import { losApartados, porQueNoSeLee } from './falla.ts';
import { type Fuente, nuevaVuelta, RECORDADAS, type Vuelta } from './fuentes.ts';

/** La tabla: de qué fuente sale cada clave. */
export type Lectores = { readonly [K in ClaveDelPanel]: Fuente<VisorRecord[K]> };

/** Lo que un tema hace después de cada vuelta que trajo algo nuevo. */
export type Sigue = (registro: VisorRecord, cambios: ReadonlySet<ClaveDelPanel>) => unknown;

interface Piezas {
  abierta: () => string | null;
  /** El año que se ve de esa auditoría; `anoSabido`, según lo último que se supo de ella. */
  anos: Pick<Registro, 'anoSabido' | 'ejercicioEnVista'>;
  puerta: Puerta;
  /** En Windows, si Linux ya contesta. */
  linuxListo: () => boolean;
  /** Si la ventana está a la vista. */
  seVe: () => Promise<boolean>;
  /** Alguien usa la compu. */
  hayAlguien: () => boolean;
  lectores: () => Lectores;
  siguen: () => readonly Sigue[];
  decir: (cambios: CambiosDelPanel | null) => void;
  anotar: Anotar;
}

const PRONTO = 50;
/** Aunque sus registros sigan igual: también cuenta la hora, y lo que llega a sus demás carpetas. */
const CADA_TANTO = 8000;
/** Lo que un tema vuelve a hacer sólo porque pasó un rato. */
const ENTERA = 60_000;
/** Sin nadie que la vea. */
const ESCONDIDA = 30_000;
/** Sin nadie en la compu. */
const SOLA = 120_000;
/** Quien regresa la halla al día: mientras, sólo se lee todo si algo cambió. */
const ENTERA_SOLA = 15 * ENTERA;

export function crearPanel(piezas: Piezas) {
  const { abierta, anos, puerta, lectores, siguen, decir, anotar } = piezas;
  let registro: VisorRecord | null = null;
  /** El texto de cada clave como se avisó: un objeto nuevo que dice lo mismo no es un cambio. */
  let dichas = new Map<keyof VisorRecord, string>();
  /** El último de cada auditoría: al volver a ella está a la vista mientras se lee otra vez. */
  const ultimos = new Map<Trabajo, { registro: VisorRecord; dichas: typeof dichas }>();
  const repaso = crearRepaso(puerta);
  /** La última que se leyó entera. */
  let leida: Vuelta | null = null;
  let enCurso: Promise<void> | null = null;
  let pedida = false;
  let decididas = 0;
  /** Se está viendo si algo cambió: la vuelta que alguien pida espera a que se sepa. */
  let mirando: Promise<boolean> | null = null;

  function dejarla(suyo: VisorRecord): void {
    ultimos.delete(suyo.trabajo);
    ultimos.set(suyo.trabajo, { registro: suyo, dichas });
    if (ultimos.size > RECORDADAS) ultimos.delete(ultimos.keys().next().value!);
  }

  const nuevo = (trabajo: Trabajo, claves: readonly ClaveDelPanel[]): VisorRecord =>
    ({
      trabajo,
      sinLeer: [],
      falla: null,
      ...Object.fromEntries(claves.map(clave => [clave, null])),
    }) as unknown as VisorRecord;

  /** La abierta, en el año que se ve. */
  async function laQueSeVe(): Promise<Trabajo | null> {
    const carpeta = abierta();
    return carpeta === null ? null : comoTrabajo(carpeta, await anos.ejercicioEnVista(carpeta));
  }

  /** Ya no se ve ésa: la persona pasó a otra, o a otro de sus años. */
  function yaEsOtra(trabajo: Trabajo | null): boolean {
    const carpeta = abierta();
    return trabajo !== (carpeta && comoTrabajo(carpeta, anos.anoSabido(carpeta)));
  }

  async function leer(trabajo: Trabajo | null): Promise<void> {
    let regresa = false;
    if (registro && registro.trabajo !== trabajo) {
      dejarla(registro);
      const conocido = trabajo === null ? undefined : ultimos.get(trabajo);
      registro = conocido?.registro ?? null;
      dichas = conocido?.dichas ?? new Map();
      regresa = registro !== null;
      // Lo de la anterior no se queda a la vista mientras se lee la nueva.
      decir(registro);
    }
    if (trabajo === null) return;
    const { carpeta, ejercicio } = partesDe(trabajo);
    const hoy = await repaso.empezar(carpeta);
    const vuelta = nuevaVuelta(
      carpeta,
      { ...puerta, ...hoy },
      ejercicio,
      piezas.linuxListo(),
      () => decididas,
    );
    leida = null;
    const tabla = lectores();
    const claves = Object.keys(tabla) as ClaveDelPanel[];
    const leidas = await Promise.allSettled(claves.map(async clave => tabla[clave](vuelta)));
    vuelta.fallas.push(...(await losApartados(vuelta)));
    hoy.acabar();
    // Eso ya no se pinta.
    if (yaEsOtra(trabajo)) return;

    const otra = registro === null;
    if (otra) dichas = new Map();
    const antes = registro ?? nuevo(trabajo, claves);
    const cambios: Record<string, unknown> = {};
    /** Otro objeto que dice lo mismo: se guarda, para que en la siguiente vuelta se reconozca sin leerlo. */
    const iguales: Record<string, unknown> = {};
    const poner = (clave: keyof VisorRecord, valor: unknown) => {
      if (dichas.has(clave) && Object.is(valor, antes[clave])) return;
      const texto = JSON.stringify(valor ?? null);
      if (dichas.get(clave) === texto) {
        iguales[clave] = valor ?? null;
        return;
      }
      dichas.set(clave, texto);
      cambios[clave] = valor ?? null;
    };
    const sinLeer: ClaveDelPanel[] = [];
    for (const [i, clave] of claves.entries()) {
      const leida = leidas[i]!;
      // Lo que ahora no se pudo leer se queda como estaba.
      if (leida.status === 'fulfilled') poner(clave, leida.value);
      else {
        if (!dichas.has(clave)) sinLeer.push(clave);
        if (leida.reason instanceof FallaDeCarpeta) vuelta.fallas.push(leida.reason);
      }
    }
    poner('sinLeer', sinLeer);
    poner('falla', porQueNoSeLee(carpeta, vuelta.fallas));

    registro = { ...antes, ...iguales, ...cambios };
    // Lo que no se pudo leer se intenta otra vez tan pronto como siempre.
    const alDia = registro.falla === null || registro.falla.alDia === true;
    if (alDia && leidas.every(una => una.status === 'fulfilled')) leida = vuelta;
    const hayCambios = Object.keys(cambios).length > 0;
    if (hayCambios) decir(otra ? registro : { trabajo, ...cambios });
    // Para los temas, la que se abre otra vez es toda nueva.
    const cuales = regresa ? claves : (Object.keys(cambios) as ClaveDelPanel[]);
    if (cuales.length === 0) return;
    for (const sigue of siguen()) void aparte(() => sigue(registro!, new Set(cuales)), anotar);
  }

  /** Si mientras se leía se abrió otra auditoría, la de ésa sigue en ese momento. */
  async function darHastaLaAbierta(): Promise<void> {
    await mirando;
    let esta: Trabajo | null;
    do {
      esta = await laQueSeVe();
      const { carpeta, ejercicio } = partesDe(esta ?? '');
      await enElAno(carpeta, ejercicio, () => leer(esta));
    } while (yaEsOtra(esta));
  }

  /** Da una vuelta; si ya hay una en curso, espera a esa. */
  const vuelta = (): Promise<void> => {
    enCurso ??= darHastaLaAbierta().finally(() => {
      enCurso = null;
    });
    return enCurso;
  };

  /** Nada de lo que dijo la última vuelta pudo cambiar: ni en las carpetas ni fuera de ellas. */
  async function nadaCambio({ trabajo, ejercicio, linuxListo, deFuera }: Vuelta): Promise<boolean> {
    if (linuxListo !== piezas.linuxListo()) return false;
    const suyos = enElAno(trabajo, ejercicio, () => deFuera.map(sigue => sigue()));
    const siguen = await Promise.all(suyos).catch(() => [false]);
    return !siguen.includes(false) && (await repaso.sigueIgual());
  }

  /** Cómo estaban sus registros; cuándo se miró si algo cambió, y cuándo se leyó todo. */
  let vistos: readonly Entrada[] | null = null;
  let mirada = 0;
  let entera = 0;
  let seVeia = true;

  /** La de cada 2 segundos. Con nada corriendo y sus registros como estaban, basta esa pregunta. */
  async function vueltaSiHaceFalta(): Promise<void> {
    const trabajo = abierta();
    const quieta =
      trabajo !== null &&
      registro !== null &&
      carpetaDe(registro.trabajo) === trabajo &&
      !registro.corridas?.some(sigueCorriendo);
    const sola = !piezas.hayAlguien();
    const espera = sola ? SOLA : seVeia ? 0 : ESCONDIDA;
    if (quieta && Math.abs(Date.now() - mirada) < espera) return;
    const hay = quieta ? await puerta.listar(join(trabajo, '_control')).catch(() => null) : null;
    const siguen = hay !== null && hay === vistos;
    vistos = hay;
    if (siguen && Math.abs(Date.now() - mirada) < CADA_TANTO) return;
    mirada = Date.now();
    const reciente = mirada - entera < (sola ? ENTERA_SOLA : ENTERA);
    if (siguen && leida && !enCurso && reciente && !yaEsOtra(registro!.trabajo)) {
      mirando = nadaCambio(leida);
      if (await mirando) return;
    }
    entera = mirada;
    await vuelta();
    seVeia = await piezas.seVe();
  }

  /** Varios temas que acaban juntos son una sola vuelta de más. */
  function otraVueltaPronto(): void {
    if (pedida) return;
    pedida = true;
    setTimeout(async () => {
      pedida = false;
      await enCurso;
      void vuelta();
    }, PRONTO);
  }

  return {
    vuelta,
    vueltaSiHaceFalta,
    /** Una que empieza ahora: la que ya iba pudo leer antes de lo que se acaba de hacer. */
    async releer(): Promise<void> {
      await enCurso;
      await vuelta();
    },
    /** Quien regresa a la ventana la halla al día, y así sigue. */
    alVolver(): Promise<void> {
      seVeia = true;
      return vuelta();
    },
    otraVueltaPronto,
    /** La persona acaba de decidir algo en la que ve. */
    seDecidio(): void {
      decididas++;
      otraVueltaPronto();
    },
    /** El último que se leyó, sin preguntar si sigue siendo ésa. */
    ultimo: (): VisorRecord | null => registro,
    /** El de la auditoría abierta, completo; si se dice `de` cuál carpeta, null cuando ya se ve otra u otro año. */
    async datosVisor(de?: string): Promise<VisorRecord | null> {
      await enCurso;
      if ((registro?.trabajo ?? null) !== (await laQueSeVe())) await vuelta();
      if (de === undefined || registro === null) return registro;
      const { carpeta, ejercicio } = partesDe(registro.trabajo);
      return carpeta === de && (anoPedido(de) ?? ejercicio) === ejercicio ? registro : null;
    },
  };
}

export type Panel = ReturnType<typeof crearPanel>;
