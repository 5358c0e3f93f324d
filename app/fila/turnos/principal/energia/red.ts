// Si la red de ahora cobra por lo que se usa, y cómo reconocerla la próxima vez.
import { createHash } from 'node:crypto';
import { networkInterfaces } from 'node:os';
import type { Sistema } from '../../../../cimientos/nucleo/principal/sistema.ts';
import { correrCorto } from '../../../../cimientos/programas/principal/corto.ts';
import { preguntarAWindows } from '../../../../cimientos/programas/principal/powershell.ts';

const FRESCA = 5 * 60_000;
/** Lo que reparte un iPhone que comparte su internet. */
const DE_IPHONE = '172.20.10.';

export interface LecturaDeRed {
  /** Con qué se reconoce; null si no hay con qué. */
  red: string | null;
  /** El sistema dice que es de datos. */
  caro: boolean;
}

type Correr = typeof correrCorto;

const GUION = `
$null = [Windows.Networking.Connectivity.NetworkInformation, Windows.Networking.Connectivity, ContentType = WindowsRuntime]
$perfil = [Windows.Networking.Connectivity.NetworkInformation]::GetInternetConnectionProfile()
if ($perfil) { [int]$perfil.GetConnectionCost().NetworkCostType }
`;

/** Windows ya sabe cuánto cuesta cada red: 2 y 3 son las que cobran. */
async function deWindows(sistema: Pick<Sistema, 'entorno'>): Promise<LecturaDeRed | null> {
  const costo = (await preguntarAWindows(sistema, GUION, 15_000))?.trim();
  return costo ? { red: 'windows', caro: costo === '2' || costo === '3' } : null;
}

/** La Mac no lo dice: la red se reconoce por la huella de su módem, que no se guarda. */
export async function deMac(correr: Correr = correrCorto): Promise<LecturaDeRed | null> {
  const ruta = await correr('/sbin/route', ['-n', 'get', 'default'], 5000);
  const modem = /gateway: *([\d.]+)/.exec(ruta.salida)?.[1];
  if (ruta.codigo !== 0 || !modem) return null;
  const caro = modem.startsWith(DE_IPHONE);
  const arp = await correr('/usr/sbin/arp', ['-n', modem], 5000);
  const direccion = /\bat ([\da-f:]{11,17})/i.exec(arp.salida)?.[1];
  if (!direccion) return caro ? { red: null, caro } : null;
  const huella = createHash('sha256').update(direccion).digest('hex').slice(0, 12);
  return { red: `gw:${huella}`, caro };
}

/** Null si no se pudo saber o no hay red. */
async function leer(sistema: Pick<Sistema, 'plataforma' | 'entorno'>) {
  if (sistema.plataforma === 'win32') return deWindows(sistema);
  if (sistema.plataforma === 'darwin') return deMac();
  return { red: null, caro: false };
}

/** Las que le dio la red a esta compu: con otra red son otras. */
const susDirecciones = (): string =>
  Object.values(networkInterfaces())
    .flatMap(una => una ?? [])
    .flatMap(({ family, address }) => (family === 'IPv4' ? address : []))
    .join();

export function crearRedDeAhora(
  sistema: Pick<Sistema, 'plataforma' | 'entorno'>,
  ahora: () => number,
  direcciones = susDirecciones,
) {
  let ultima: LecturaDeRed = { red: null, caro: false };
  let leida = Number.NEGATIVE_INFINITY;
  let leidaEn = '';

  /** `fresca` es false si ahora no se pudo saber: vale lo de antes, y se vuelve a intentar. */
  return async (): Promise<LecturaDeRed & { fresca: boolean }> => {
    // La fila arranca en cuanto vuelve el internet, que puede ser ya el del celular.
    const donde = direcciones();
    if (donde === leidaEn && Math.abs(ahora() - leida) < FRESCA) return { ...ultima, fresca: true };
    const nueva = await leer(sistema).catch(() => null);
    if (!nueva) return { ...ultima, fresca: false };
    leida = ahora();
    leidaEn = donde;
    ultima = nueva;
    return { ...nueva, fresca: true };
  };
}
