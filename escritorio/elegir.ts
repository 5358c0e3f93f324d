// Los elegidores de archivos y carpetas del sistema: un programa suyo, que ya está en la compu.
import { execFile } from 'node:child_process';
import type { Escritorio, PedirArchivos } from './tipos.ts';

/** Contesta lo que dijo el programa, o null si la persona canceló. */
function preguntarCon(
  programa: string,
  args: string[],
  entorno: NodeJS.ProcessEnv = {},
): Promise<string | null> {
  return new Promise((bien, mal) => {
    execFile(
      programa,
      args,
      { env: { ...process.env, ...entorno }, windowsHide: true },
      (error, salida) => {
        if (!error) bien(salida.replace(/\r?\n$/, ''));
        else if (error.code === 'ENOENT')
          mal(
            new Error('En esta compu no se puede abrir el elegidor de carpetas: instala zenity.'),
          );
        else bien(null);
      },
    );
  });
}

const RENGLON = /\r?\n/;

/** Los textos viajan por el entorno: ninguno se vuelve parte del guion. */
const GUION_MAC = `on run
set t to system attribute "ELEGIR_TITULO"
set i to system attribute "ELEGIR_INICIO"
set v to (system attribute "ELEGIR_VARIOS") is "1"
if (system attribute "ELEGIR_CARPETA") is "1" then
  if i is "" then return POSIX path of (choose folder with prompt t)
  return POSIX path of (choose folder with prompt t default location (POSIX file i))
end if
set lista to (choose file with prompt t with multiple selections allowed)
set salida to ""
repeat with f in lista
  set salida to salida & POSIX path of f & linefeed
end repeat
return salida
end run`;

const GUION_WINDOWS = `Add-Type -AssemblyName System.Windows.Forms
[Console]::OutputEncoding = [Text.Encoding]::UTF8
if ($env:ELEGIR_CARPETA -eq '1') {
  $d = New-Object System.Windows.Forms.FolderBrowserDialog
  $d.Description = $env:ELEGIR_TITULO; $d.SelectedPath = $env:ELEGIR_INICIO
  if ($d.ShowDialog() -eq 'OK') { $d.SelectedPath } else { exit 1 }
} else {
  $d = New-Object System.Windows.Forms.OpenFileDialog
  $d.Title = $env:ELEGIR_TITULO; $d.InitialDirectory = $env:ELEGIR_INICIO; $d.Filter = $env:ELEGIR_FILTRO
  $d.Multiselect = $env:ELEGIR_VARIOS -eq '1'
  if ($d.ShowDialog() -eq 'OK') { $d.FileNames } else { exit 1 }
}`;

interface Pedido extends PedirArchivos {
  carpeta: boolean;
}

function pedir(p: Pedido): Promise<string | null> {
  const extensiones = (p.tipos?.extensiones ?? []).map(e => `*.${e}`);
  const entorno = {
    ELEGIR_TITULO: p.titulo,
    ELEGIR_INICIO: p.inicio ?? '',
    ELEGIR_CARPETA: p.carpeta ? '1' : '',
    ELEGIR_VARIOS: p.varios ? '1' : '',
    ELEGIR_FILTRO: p.tipos ? `${p.tipos.nombre}|${extensiones.join(';')}` : '',
  };
  if (process.platform === 'darwin') return preguntarCon('osascript', ['-e', GUION_MAC], entorno);
  if (process.platform === 'win32')
    return preguntarCon(
      'powershell.exe',
      ['-NoProfile', '-STA', '-Command', GUION_WINDOWS],
      entorno,
    );
  return preguntarCon('zenity', [
    '--file-selection',
    `--title=${p.titulo}`,
    ...(p.carpeta ? ['--directory'] : []),
    ...(p.varios ? ['--multiple', '--separator=\n'] : []),
    ...(p.inicio ? [`--filename=${p.inicio}/`] : []),
    ...(p.tipos ? [`--file-filter=${p.tipos.nombre} | ${extensiones.join(' ')}`] : []),
  ]);
}

export function elegidores(
  sinVentana: boolean,
): Pick<Escritorio, 'elegirCarpeta' | 'elegirArchivos'> {
  return {
    async elegirCarpeta(pedido) {
      if (sinVentana) return null;
      const ruta = await pedir({ ...pedido, carpeta: true });
      return ruta && ruta.length > 1 ? ruta.replace(/[/\\]$/, '') : ruta;
    },
    async elegirArchivos(pedido) {
      if (sinVentana) return [];
      return ((await pedir({ ...pedido, carpeta: false })) ?? '').split(RENGLON).filter(Boolean);
    },
  };
}
