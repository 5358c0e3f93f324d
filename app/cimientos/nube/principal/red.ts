// Vigila si hay internet y si la nube del despacho contesta, y arranca lo que esperaba cuando vuelven.
import { lookup } from 'node:dns/promises';
import { networkInterfaces } from 'node:os';
import { isDeepStrictEqual } from 'node:util';
import type { Anotar } from '../../nucleo/principal/aparte.ts';
import { aLoMas } from '../../nucleo/principal/plazo.ts';
import { aviso, type PorSalir } from '../comun/aviso.ts';
import { evaluar, INICIAL, siguiente, VOLVIO } from '../comun/conexion.ts';
import type { CloudConfig, ConnectivityState, NetworkNotice } from '../comun/registros.ts';
import { type Hacer, llevar } from './llevar.ts';
import { proxyPara } from './proxy.ts';

/** Donde trabaja Claude; una compu de desarrollo puede apuntar a otra. */
export const ANTHROPIC = 'https://api.anthropic.com/';

/**
 * Alguien dice dónde está ese servidor, o se llega por un proxy. Sin internet se revisa cada 15 segundos, y saberlo así cuesta
 * la quinta parte que armar una petición que no va a salir.
 */
async function seConoce(direccion: string): Promise<boolean> {
  const servidor = new URL(direccion).hostname.replace(/^\[|\]$/g, '');
  const hallado = await lookup(servidor).catch(() => null);
  return hallado !== null || (await proxyPara(servidor)) !== null;
}

/** Si la dirección contesta lo que sea: lo que importa es llegar. */
export async function alcanza(
  direccion: string,
  ms = 6_000,
  hacer: Hacer = llevar,
): Promise<boolean> {
  if (hacer === llevar && !(await aLoMas(ms, seConoce(direccion)))) return false;
  try {
    await hacer(direccion, {
      method: 'HEAD',
      headers: { 'Cache-Control': 'no-cache' },
      redirect: 'manual',
      signal: AbortSignal.timeout(ms),
    });
    return true;
  } catch {
    return false;
  }
}

/** Las direcciones que la compu se pone sola cuando ninguna red le da una. */
const SUELTA = /^(?:fe80:|169\.254\.)/i;

/** El sistema tiene por dónde salir: una dirección que le dio alguna red. */
const hayPorDonde = (): boolean =>
  Object.values(networkInterfaces()).some(una =>
    una?.some(({ internal, address }) => !internal && !SUELTA.test(address)),
  );

interface Piezas {
  configNube: () => Promise<CloudConfig | null>;
  /** Lo que espera en esta compu para mandarse. */
  porSalir: () => PorSalir;
  anotar: Anotar;
  /** Una revisión halló internet y a la nube. */
  alContestar?: () => void;
  /** Le manda el aviso a la página, si hay ventana. */
  decir: (aviso: NetworkNotice | null) => void;
  sistema?: () => boolean;
  llega?: (direccion: string) => Promise<boolean>;
  anthropic?: string;
}

export type AlCambiarLaRed = (ahora: ConnectivityState, antes: ConnectivityState) => unknown;

export interface Red {
  /** Lo que se sabe de la conexión desde la última revisión. */
  conexion(): ConnectivityState;
  /** Revisa ahora, o espera la revisión que ya corre. */
  revisarRed(): Promise<NetworkNotice | null>;
  vistaRed(): NetworkNotice | null;
  avisarRed(): void;
  /** Se fue o volvió el internet o la nube. */
  alCambiarLaRed(f: AlCambiarLaRed): void;
  /** Lo que esperaba la conexión: arranca en el orden en que se registró, o `ms` después. */
  alVolverLaConexion(tarea: () => unknown, ms?: number): void;
  /** Ya no revisa sola. */
  dejarDeRevisar(): void;
}

/** Lo que espera quien ya mandó algo a que se sepa por qué no salió. */
const PACIENCIA = 3_000;

/** Hay internet, y fue la nube la que no contestó, aunque ya conteste otra vez. */
export async function esLaNube({
  revisarRed,
  conexion,
}: Pick<Red, 'revisarRed' | 'conexion'>): Promise<boolean> {
  const revisada = revisarRed().then(
    () => true,
    () => null,
  );
  return (await aLoMas(PACIENCIA, revisada)) === true && conexion().fallas === 0;
}

/** Cada quien atiende su propia falla: la de uno no detiene a los demás. */
function correr(tarea: () => unknown) {
  Promise.resolve()
    .then(tarea)
    .catch(() => {});
}

function queCambio(ahora: ConnectivityState, antes: ConnectivityState): string | null {
  if (ahora.sinInternet !== antes.sinInternet)
    return ahora.sinInternet ? 'internet: se fue' : 'internet: volvió';
  if (ahora.sinNube !== antes.sinNube) return ahora.sinNube ? 'nube: no contesta' : 'nube: volvió';
  return null;
}

export function crearRed(piezas: Piezas): Red {
  const { configNube, porSalir, anotar, decir } = piezas;
  const { sistema = hayPorDonde, llega = alcanza, anthropic = ANTHROPIC } = piezas;
  const alCambiar: AlCambiarLaRed[] = [];
  const alVolver: { tarea: () => unknown; ms: number }[] = [];
  let conexion = INICIAL;
  let revisando: Promise<NetworkNotice | null> | null = null;
  let reloj: NodeJS.Timeout | undefined;
  let dejada = false;

  const vistaRed = () => aviso(conexion, porSalir());
  let dicho: NetworkNotice | null = null;
  /** Una falla que sigue igual no se repite; que hay internet, sí: lo que no se pudo leer se intenta otra vez. */
  function avisarRed() {
    const antes = dicho;
    dicho = vistaRed();
    if (dicho === null || !isDeepStrictEqual(dicho, antes)) decir(dicho);
  }

  async function preguntar() {
    const hay = sistema();
    const claude = hay ? await llega(anthropic) : null;
    const config = claude ? await configNube() : null;
    const nube = config ? await llega(`${config.url}/salud`) : null;
    return { sistema: hay, anthropic: claude, nube };
  }

  function arrancarLoQueEsperaba() {
    for (const { tarea, ms } of alVolver) {
      if (ms === 0) correr(tarea);
      else setTimeout(correr, ms, tarea).unref();
    }
  }

  async function revisar(): Promise<NetworkNotice | null> {
    const senales = await preguntar();
    const antes = conexion;
    conexion = evaluar(antes, senales);
    const cambio = queCambio(conexion, antes);
    if (cambio) {
      anotar(cambio);
      for (const f of alCambiar) correr(() => f(conexion, antes));
    }
    if (senales.anthropic && senales.nube !== false) piezas.alContestar?.();
    const volvioLaNube = antes.sinNube && !conexion.sinNube;
    if (!conexion.sinInternet && (antes.sinInternet || volvioLaNube)) arrancarLoQueEsperaba();
    avisarRed();
    // Para quitar «Volvió el internet» cuando ya pasó.
    if (conexion.volvio !== null) setTimeout(avisarRed, VOLVIO + 500).unref();
    return vistaRed();
  }

  function programar() {
    clearTimeout(reloj);
    if (!dejada) reloj = setTimeout(() => void revisarRed().catch(() => {}), siguiente(conexion));
    reloj?.unref();
  }

  function revisarRed(): Promise<NetworkNotice | null> {
    revisando ??= revisar().finally(() => {
      revisando = null;
      programar();
    });
    return revisando;
  }

  return {
    conexion: () => conexion,
    revisarRed,
    vistaRed,
    avisarRed,
    alCambiarLaRed: f => void alCambiar.push(f),
    alVolverLaConexion: (tarea, ms = 0) => void alVolver.push({ tarea, ms }),
    dejarDeRevisar() {
      dejada = true;
      clearTimeout(reloj);
    },
  };
}
