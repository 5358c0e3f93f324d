// Las cajas del sistema, cada una con un programa que ya está en la compu: escoger archivos y carpetas,
// y decir algo cuando ya no hay ventana.
import { type ChildProcess, execFile, spawn, spawnSync } from 'node:child_process';
import { readFile, stat, writeFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join, posix, win32 } from 'node:path';
import { setTimeout as pausa } from 'node:timers/promises';
import { buscarNavegador } from './navegador/buscar.mjs';
import { abrirLetrero } from './navegador/proceso.ts';
import { pedirOtro, rutaDePowerShell } from './powershell.ts';
import type { Escritorio, PedirArchivos, PedirDonde } from './tipos.ts';

/** La caja de escoger que está abierta: sólo hay una, y se va con la aplicación. */
let abierta: ChildProcess | null = null;
const cerrarCaja = () => void abierta?.kill();

/** Que pregunte antes de guardar encima de otro. Los que ya preguntan solos pueden no conocerla, y entonces no abren. */
const CONFIRMA = '--confirm-overwrite';
const NO_LA_CONOCE = 255;

/** Contesta lo que dijo el programa, o null si la persona canceló. */
function preguntarCon(
  programa: string,
  args: string[],
  entorno: NodeJS.ProcessEnv = {},
): Promise<string | null> {
  if (abierta) return Promise.resolve(null);
  return new Promise((bien, mal) => {
    process.on('exit', cerrarCaja);
    abierta = execFile(
      programa,
      args,
      { env: { ...process.env, ...entorno }, windowsHide: true },
      (error, salida) => {
        abierta = null;
        process.off('exit', cerrarCaja);
        if (!error) bien(salida.replace(/\r?\n$/, ''));
        else if (error.code === 'ENOENT')
          mal(
            new Error('En esta compu no se puede abrir el elegidor de carpetas: instala zenity.'),
          );
        else if (error.code === NO_LA_CONOCE && args.includes(CONFIRMA))
          bien(
            preguntarCon(
              programa,
              args.filter(uno => uno !== CONFIRMA),
              entorno,
            ),
          );
        else bien(null);
      },
    );
  });
}

const RENGLON = /\r?\n/;

// Los textos viajan como argumentos o por el entorno: ninguno se vuelve parte del guion.
const GUION_MAC = `on run {t, i, que, nombre, tipos, varios}
if que is "carpeta" then return POSIX path of (choose folder with prompt t default location (POSIX file i))
if que is "guardar" then return POSIX path of (choose file name with prompt t default name nombre default location (POSIX file i))
set AppleScript's text item delimiters to ","
if tipos is "" then
  set lista to (choose file with prompt t default location (POSIX file i) multiple selections allowed (varios is "1"))
else
  set lista to (choose file of type (text items of tipos) with prompt t default location (POSIX file i) multiple selections allowed (varios is "1"))
end if
if class of lista is not list then set lista to {lista}
set salida to ""
repeat with f in lista
  set salida to salida & POSIX path of f & linefeed
end repeat
return salida
end run`;

/** Sin una dueña al frente, la caja saldría detrás de las demás ventanas. */
const AL_FRENTE = `Add-Type -AssemblyName System.Windows.Forms
$al_frente = New-Object System.Windows.Forms.Form -Property @{ TopMost = $true; ShowInTaskbar = $false; Opacity = 0 }
$al_frente.Show()`;

const GUION_WINDOWS = `${AL_FRENTE}
[Console]::OutputEncoding = [Text.Encoding]::UTF8
if ($env:ELEGIR_QUE -eq 'carpeta') {
  $d = New-Object System.Windows.Forms.FolderBrowserDialog
  $d.Description = $env:ELEGIR_TITULO; $d.SelectedPath = $env:ELEGIR_INICIO
  if ($d.ShowDialog($al_frente) -eq 'OK') { $d.SelectedPath } else { exit 1 }
} else {
  $guardar = $env:ELEGIR_QUE -eq 'guardar'
  if ($guardar) { $d = New-Object System.Windows.Forms.SaveFileDialog; $d.FileName = $env:ELEGIR_NOMBRE }
  else { $d = New-Object System.Windows.Forms.OpenFileDialog; $d.Multiselect = $env:ELEGIR_VARIOS -eq '1' }
  $d.Title = $env:ELEGIR_TITULO; $d.InitialDirectory = $env:ELEGIR_INICIO; $d.Filter = $env:ELEGIR_FILTRO
  if ($d.ShowDialog($al_frente) -eq 'OK') { $d.FileNames } else { exit 1 }
}`;

/** Una sesión sin UTF-8 contestaría los acentos con «?»; los textos de la caja siguen en su idioma. */
const enUtf8 = ({ LC_ALL }: NodeJS.ProcessEnv): NodeJS.ProcessEnv => ({
  LC_CTYPE: 'C.UTF-8',
  ...(LC_ALL && { LC_ALL: '', LANG: LC_ALL }),
});

interface Pedido extends PedirArchivos {
  que: 'carpeta' | 'archivos' | 'guardar';
  nombre?: string;
}

function pedir(p: Pedido & { inicio: string }, sistema: NodeJS.Platform): Promise<string | null> {
  const { que, titulo, inicio, nombre = '' } = p;
  const tipos = p.tipos?.extensiones ?? [];
  const extensiones = tipos.map(e => `*.${e}`);
  const juntas = extensiones.join(' ');
  const varios = p.varios ? '1' : '';
  // Por el entorno, AppleScript descompone los acentos.
  if (sistema === 'darwin') {
    const args = [titulo, inicio, que, nombre, tipos.join(','), varios];
    return preguntarCon('osascript', ['-e', GUION_MAC, ...args]);
  }
  if (sistema === 'win32')
    return preguntarCon(rutaDePowerShell(), ['-NoProfile', '-STA', '-Command', GUION_WINDOWS], {
      ELEGIR_TITULO: titulo,
      ELEGIR_INICIO: inicio,
      ELEGIR_QUE: que,
      ELEGIR_NOMBRE: nombre,
      ELEGIR_VARIOS: varios,
      ELEGIR_FILTRO: p.tipos ? `${p.tipos.nombre}|${extensiones.join(';')}` : '',
    });
  return preguntarCon(
    'zenity',
    [
      '--file-selection',
      `--title=${titulo}`,
      ...(que === 'carpeta' ? ['--directory'] : []),
      ...(que === 'guardar' ? ['--save', CONFIRMA] : []),
      ...(p.varios ? ['--multiple', '--separator=\n'] : []),
      `--filename=${posix.join(inicio, '/', nombre)}`,
      // Aquí «ESTADOS.XLSX» no es «*.xlsx».
      ...(p.tipos ? [`--file-filter=${p.tipos.nombre} | ${juntas} ${juntas.toUpperCase()}`] : []),
    ],
    enUtf8(process.env),
  );
}

/** Un disco desconectado puede no contestar, y la caja no se abre en una carpeta que no está. */
const esta = (ruta: string): Promise<boolean> =>
  Promise.race([
    stat(ruta).then(
      () => true,
      () => false,
    ),
    pausa(500, false, { ref: false }),
  ]);

/** `datos` es donde se recuerda, de una vez para otra, en qué carpeta se escogió lo último. */
export function elegidores(
  sinVentana: boolean,
  datos: string,
  sistema = process.platform,
): Pick<Escritorio, 'elegirCarpeta' | 'elegirArchivos' | 'elegirDondeGuardar'> & {
  cerrarCaja(): void;
} {
  const memoria = join(datos, 'ultima_carpeta.txt');

  async function pedirDesde(pedido: Pedido): Promise<string | null> {
    const ultima = await readFile(memoria, 'utf8').catch(() => '');
    const { inicio: _, ...demas } = pedido;
    for (const inicio of [pedido.inicio, ultima])
      if (inicio && (await esta(inicio))) return pedir({ ...demas, inicio }, sistema);
    return pedir({ ...demas, inicio: homedir() }, sistema);
  }
  /** La siguiente casi siempre está junto a ésta. */
  const recordar = (ruta: string) =>
    writeFile(memoria, (sistema === 'win32' ? win32 : posix).dirname(ruta)).catch(() => {});

  return {
    cerrarCaja,
    async elegirCarpeta(pedido) {
      if (sinVentana) return null;
      // La diagonal del final sobra, salvo en la raíz de un disco.
      const ruta = (await pedirDesde({ ...pedido, que: 'carpeta' }))?.replace(
        /(?<=[^:/\\])[/\\]$/,
        '',
      );
      if (ruta) await recordar(ruta);
      return ruta ?? null;
    },
    async elegirArchivos(pedido) {
      if (sinVentana) return [];
      const rutas = ((await pedirDesde({ ...pedido, que: 'archivos' })) ?? '')
        .split(RENGLON)
        .filter(Boolean);
      if (rutas[0]) await recordar(rutas[0]);
      return rutas;
    },
    // No se recuerda: la carpeta de un cliente no está donde se guardó un Word.
    elegirDondeGuardar: async (pedido: PedirDonde) =>
      sinVentana ? null : (await pedirDesde({ ...pedido, que: 'guardar' })) || null,
  };
}

/** La dice el navegador, si hay uno: también el que no se deja manejar enseña una página. */
function decirEnNavegador(frase: string): boolean {
  const navegador = buscarNavegador();
  try {
    if (navegador) abrirLetrero(navegador, frase);
  } catch {
    return false; // Sin espacio en el disco no hay dónde ponerla.
  }
  return navegador !== null;
}

/** La caja sigue a la vista aunque la aplicación acabe. */
export function decirSinVentana(frase: string, sistema = process.platform): void {
  if (sistema === 'win32') {
    if (decirEnNavegador(frase)) return;
    const caja = `[Windows.Forms.MessageBox]::Show($al_frente, $env:FRASE, 'Varemo')`;
    const { args, entorno } = pedirOtro(`${AL_FRENTE}\n${caja}`, 'Hidden');
    const env = { ...process.env, ...entorno, FRASE: frase };
    // La aplicación ya está acabando: se espera a que la otra quede abierta.
    spawnSync(rutaDePowerShell(), args, { env, stdio: 'ignore', windowsHide: true });
    return;
  }
  const [programa, ...args] =
    sistema === 'darwin'
      ? ['osascript', '-e', 'on run {f}\ndisplay alert f\nend run', frase]
      : ['zenity', '--error', '--no-markup', `--text=${frase}`];
  spawn(programa!, args, { detached: true, stdio: 'ignore' })
    .on('error', () => decirEnNavegador(frase))
    .unref();
}
