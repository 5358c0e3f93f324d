// Desde cuándo está la persona en su sesión de Windows. «Apagar» no reinicia la cuenta de cuánto lleva prendida la
// compu, pero siempre acaba la sesión.
import type { Sistema } from '../../nucleo/principal/sistema.ts';
import { preguntarAWindows } from './powershell.ts';

/** Cuándo empezó lo más viejo que corre en ella, de lo que Windows deja ver. */
const GUION = `
$suya = (Get-Process -Id $PID).SessionId
$inicios = Get-Process | Where-Object { $_.SessionId -eq $suya } | ForEach-Object { try { $_.StartTime } catch { } }
$primero = $inicios | Where-Object { $_ } | Sort-Object | Select-Object -First 1
([DateTimeOffset]$primero).ToUnixTimeMilliseconds()
`;

/** En milisegundos desde 1970, o null si Windows no lo dijo. */
export async function enSesionDesde(sistema: Pick<Sistema, 'entorno'>): Promise<number | null> {
  const dicho = await preguntarAWindows(sistema, GUION, 30_000);
  return Number(dicho?.trim()) || null;
}
