// Qué aplicaciones ocupan más memoria en Windows.
import { esRegistro } from '../../../../cimientos/nucleo/comun/formas.ts';
import { enJson } from '../../../../cimientos/programas/principal/powershell.ts';
import type { OpenApp } from '../../comun/memoria/espera.ts';
import { type Grupo, lasQueMas, type Pariente, parentela } from './juntar.ts';

/** Una sin ventana, de las que viven junto al reloj, se dice sólo si ocupa al menos esto. */
const SIN_VENTANA = 300 * 2 ** 20;
const LINUX = /^(?:vmmem|vmmemwsl|wsl|wslhost|wslrelay|wslservice)(?:\.exe)?$/i;
const PROTEGIDOS = /^(?:claude|varemo)(?:\.exe)?$/i;
const PAGINA_SUELTA = /^msedgewebview2(?:\.exe)?$/i;

/** Los procesos de la sesión de la persona. */
export const GUION = `
$ErrorActionPreference = 'SilentlyContinue'
$sesion = (Get-Process -Id $PID).SessionId
$conVentana = @{}
Get-Process | Where-Object { $_.MainWindowHandle -ne 0 } | ForEach-Object { $conVentana[[int]$_.Id] = $true }
$dichas = @{}
$lista = foreach ($p in Get-CimInstance Win32_Process -Filter "SessionId = $sesion") {
  $ruta = [string]$p.ExecutablePath
  if ($ruta -and -not $dichas.ContainsKey($ruta)) {
    $dichas[$ruta] = [string](Get-Item -LiteralPath $ruta).VersionInfo.FileDescription
  }
  [pscustomobject]@{
    pid = [int]$p.ProcessId
    ppid = [int]$p.ParentProcessId
    nombre = [string]$p.Name
    ruta = $ruta
    bytes = [double]$p.WorkingSetSize
    ventana = [bool]$conVentana[[int]$p.ProcessId]
    descripcion = if ($ruta) { $dichas[$ruta] } else { '' }
    creado = if ($p.CreationDate) { [double]$p.CreationDate.ToFileTimeUtc() } else { 0 }
  }
}
${enJson('@($lista)')}`;

interface Proceso extends Pariente {
  nombre: string;
  ruta: string;
  bytes: number;
  ventana: boolean;
  descripcion: string;
  creado: number;
}

function procesosDe(salida: string): Proceso[] | null {
  let leido: unknown;
  try {
    leido = JSON.parse(salida.trim() || '[]');
  } catch {
    return null;
  }
  const texto = (valor: unknown) => (typeof valor === 'string' ? valor : '');
  return (Array.isArray(leido) ? leido : [leido]).filter(esRegistro).flatMap(uno => {
    const pid = Number(uno.pid);
    if (!(pid > 0)) return [];
    return {
      pid,
      ppid: Number(uno.ppid) || 0,
      nombre: texto(uno.nombre),
      ruta: texto(uno.ruta),
      bytes: Number(uno.bytes) || 0,
      ventana: uno.ventana === true,
      descripcion: texto(uno.descripcion).trim(),
      creado: Number(uno.creado) || 0,
    };
  });
}

/** Null si la salida no se entiende. */
export function deWindows(
  salida: string,
  yo: number,
  carpetaWindows = 'C:\\Windows',
): OpenApp[] | null {
  const procesos = procesosDe(salida);
  if (!procesos) return null;
  const deWindows = `${carpetaWindows.replace(/[\\/]+$/, '')}\\`.toLowerCase();
  const porPid = new Map(procesos.map(uno => [uno.pid, uno]));

  function padreDe({ pid, ppid, creado }: Proceso): Proceso | undefined {
    const padre = ppid === pid ? undefined : porPid.get(ppid);
    // Uno que empezó después sólo heredó el número del que ya acabó.
    return padre?.creado && creado && padre.creado > creado ? undefined : padre;
  }
  const { conLosSuyos, conSusPadres } = parentela(procesos, padreDe);

  const delSistema = ({ nombre, ruta }: Proceso) =>
    ruta === '' ||
    ruta.toLowerCase().startsWith(deWindows) ||
    /^[a-z]:\\windows\\/i.test(ruta) ||
    /\\WindowsApps\\MicrosoftWindows\./i.test(ruta) ||
    LINUX.test(nombre);

  const protegidos = new Set<Proceso>();
  for (const uno of procesos)
    if (uno.pid === yo || PROTEGIDOS.test(uno.nombre))
      for (const otro of [...conLosSuyos(uno), ...conSusPadres(uno)]) protegidos.add(otro);

  /** El primero de los suyos: el Explorador, que abre casi todo, es del sistema y no cuenta. */
  function raizDe(uno: Proceso): Proceso {
    let raiz = uno;
    for (let i = 0; i < 50; i++) {
      const padre = padreDe(raiz);
      if (!padre || delSistema(padre)) break;
      raiz = padre;
    }
    return raiz;
  }

  const grupos = new Map<Proceso, Grupo & { ventana: boolean }>();
  for (const uno of procesos) {
    if (delSistema(uno) || protegidos.has(uno)) continue;
    const raiz = raizDe(uno);
    if (protegidos.has(raiz) || PAGINA_SUELTA.test(raiz.nombre)) continue;
    const nombre = raiz.descripcion || raiz.nombre.replace(/\.exe$/i, '');
    const grupo = grupos.get(raiz) ?? { nombre, bytes: 0, ventana: false };
    grupo.bytes += uno.bytes;
    grupo.ventana ||= uno.ventana;
    grupos.set(raiz, grupo);
  }
  return lasQueMas(
    [...grupos.values()].filter(({ ventana, bytes }) => ventana || bytes >= SIN_VENTANA),
  );
}
