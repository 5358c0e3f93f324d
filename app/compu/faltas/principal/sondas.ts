// Lo que se les pregunta a Windows y a Python sobre esta compu. Una pregunta que no contesta acaba en su
// límite, y lo que debía decir no se sabe.

import type { Corto } from '../../../cimientos/linux/principal/tipos.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Sistema } from '../../../cimientos/nucleo/principal/sistema.ts';
import type { correrCorto } from '../../../cimientos/programas/principal/corto.ts';
import type { Interprete } from '../../../cimientos/programas/principal/interprete.ts';
import { enJson, preguntarAWindows } from '../../../cimientos/programas/principal/powershell.ts';
import { nombresAntivirus } from '../comun/antivirus.ts';
import type { PythonProbe } from '../comun/revision.ts';
import { leerSondaWindows, type WindowsProbe } from '../comun/windows.ts';

/**
 * Takes its signature from correrCorto, so whatever is passed in its place must accept the same
 * arguments and give back the same result; a change there shows up here as a type error.
 */
export type Correr = typeof correrCorto;
type DeWindows = Pick<Sistema, 'entorno'>;

const SEGUNDO = 1000;

/** Null si Windows no dejó preguntar; vacío si no hay ninguno. */
const LOS_ANTIVIRUS = `
$fallas = $null
$productos = Get-CimInstance -Namespace root/SecurityCenter2 -ClassName AntiVirusProduct -ErrorVariable fallas
$antivirus = if ($fallas) { $null } else { @($productos | ForEach-Object { ([string]$_.displayName).Trim() } | Where-Object { $_ }) -join ' | ' }
`;

/** Todo lo que se le pregunta a Windows, de una vez: cada PowerShell tarda en abrir. */
const SONDA = `
$ErrorActionPreference = 'SilentlyContinue'
$equipo = Get-CimInstance Win32_ComputerSystem
$procesadores = @(Get-CimInstance Win32_Processor)
$primero = $procesadores | Select-Object -First 1
$so = Get-CimInstance Win32_OperatingSystem
$prendidas = @($procesadores | ForEach-Object { $_.VirtualizationFirmwareEnabled } | Where-Object { $_ -ne $null })
${LOS_ANTIVIRUS}
$hechos = [pscustomobject]@{
  hipervisor = $equipo.HypervisorPresent
  firmware = if ($prendidas.Count) { $prendidas -contains $true } else { $null }
  arquitectura = $primero.Architecture
  procesador = [string]$primero.Name
  fabricanteProcesador = [string]$primero.Manufacturer
  marca = [string]$equipo.Manufacturer
  modelo = [string]$equipo.Model
  tipo = $equipo.PCSystemType
  memoria = [double](Get-CimInstance Win32_PhysicalMemory | Measure-Object Capacity -Sum).Sum
  sistema = [string]$so.Caption
  antivirus = $antivirus
}
${enJson('$hechos')}exit 0
`;

/**
 * Asks only for the antivirus, with the same fragment the full probe uses, so both follow one
 * rule: two products come back as one text joined by " | ", and a failed query comes back as null.
 */
const SONDA_ANTIVIRUS = `
$ErrorActionPreference = 'SilentlyContinue'
${LOS_ANTIVIRUS}
${enJson('$antivirus')}exit 0
`;

export const sondaWindows = async (sistema: DeWindows): Promise<WindowsProbe | null> =>
  leerSondaWindows(await preguntarAWindows(sistema, SONDA, 30 * SEGUNDO));

/**
 * Null means the answer is not known, and covers a failed query, no output and output that is not
 * JSON. Callers must not read it as "no antivirus".
 */
export async function sondaAntivirus(sistema: DeWindows): Promise<string[] | null> {
  const salida = await preguntarAWindows(sistema, SONDA_ANTIVIRUS, 20 * SEGUNDO);
  try {
    // Only the last line is parsed, so anything printed before it is ignored. The trim has to come
    // first, or a final newline would leave an empty last line. With no output the split still
    // gives one empty text, which JSON.parse rejects, and the catch turns that into null.
    const dicho: unknown = JSON.parse((salida ?? '').trim().split('\n').at(-1)!);
    return typeof dicho === 'string' ? nombresAntivirus(dicho) : null;
  } catch {
    return null;
  }
}

/**
 * Certificates are looked for in order: truststore, then Python's own store, then certifi. The
 * folder is listed as well because Python loads certificates from it only when needed, so the
 * count can be 0 with a full folder. Certificates and packages each have their own try: if listing
 * packages fails, the version is still printed and "paquetes" is simply left out.
 */
const SONDA_PYTHON = `
import importlib.metadata, json, os, platform, ssl

def trae(modulo):
    try:
        __import__(modulo)
        return True
    except Exception:
        return False

def certificados():
    if trae("truststore"):
        return "sistema"
    carpeta = ssl.get_default_verify_paths().capath
    if ssl.create_default_context().cert_store_stats()["x509_ca"] or (carpeta and os.listdir(carpeta)):
        return "python"
    return "certifi" if trae("certifi") else None

hechos = {"version": platform.python_version()}
try:
    hechos["certificados"] = certificados()
except Exception:
    hechos["certificados"] = "certifi" if trae("certifi") else None
try:
    hechos["paquetes"] = {d.metadata["Name"] or "": d.version for d in importlib.metadata.distributions()}
except Exception:
    pass
print(json.dumps(hechos))
`;

/**
 * Omit over a union keeps only the keys its members share. `P extends P` makes it apply to each
 * member separately, so the answer with a version and the one with an error stay distinct.
 */
type LoQueDijo = PythonProbe extends infer P
  ? P extends P
    ? Omit<P, 'adentro' | 'ruta'>
    : never
  : never;

const CERTIFICADOS = ['sistema', 'python', 'certifi'] as const;

export function leerSondaPython({ salida, tarde }: Omit<Corto, 'codigo'>): LoQueDijo {
  const renglones = salida.trim().split('\n');
  try {
    // Takes the last line that starts with "{", so warnings around the answer do no harm. Without
    // such a line the empty text makes JSON.parse throw.
    const dicho: unknown = JSON.parse(renglones.findLast(uno => uno.startsWith('{')) ?? '');
    if (esRegistro(dicho) && typeof dicho.version === 'string')
      return {
        version: dicho.version,
        certificados: CERTIFICADOS.find(uno => uno === dicho.certificados) ?? null,
        ...(esRegistro(dicho.paquetes) && {
          paquetes: Object.fromEntries(
            Object.entries(dicho.paquetes).map(([nombre, version]) => [nombre, String(version)]),
          ),
        }),
      };
  } catch {
    // Lo que dijo en vez de contestar es lo que falló.
  }
  // Reached when parsing failed or the version is not text. The last line becomes the error; blank
  // output gives "no contestó".
  return { error: renglones.at(-1)?.trim() || 'no contestó', ...(tarde && { tarde }) };
}

/** Null si esta compu no tiene con qué correr los programas. */
export async function sondaPython(
  { PYTHON, adentro }: Pick<Interprete, 'PYTHON' | 'adentro'>,
  correr: Correr,
): Promise<PythonProbe | null> {
  if (!PYTHON) return null;
  // Los paquetes que la persona instaló para ella no cuentan en el que trae la aplicación.
  const args = ['-B', ...(adentro ? ['-s'] : []), '-c', SONDA_PYTHON];
  // The exit code plays no part: a run that failed is recognised by its output alone.
  const dicho = leerSondaPython(await correr(PYTHON, args, 20 * SEGUNDO));
  return { ...dicho, adentro, ruta: PYTHON };
}
