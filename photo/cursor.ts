// El cursor de la compu, en Windows: así es el sistema quien le avisa a la página que lo tiene encima, como a una
// persona. Lo lleva un PowerShell que sigue abierto y lee a dónde, un renglón por vez; al acabar la aplicación se
// queda sin entrada y acaba.
import type { ChildProcess } from 'node:child_process';
import { createInterface } from 'node:readline';
import { lanzar } from '../app/cimientos/programas/principal/lanzar.ts';
import { preguntarAWindows } from '../app/cimientos/programas/principal/powershell.ts';
import { rutaDePowerShell } from '../escritorio/powershell.ts';
import type { Ventana } from '../escritorio/tipos.ts';
import type { Js } from './pagina.ts';

/** Lo que le falta a PowerShell, de la biblioteca del sistema; con la primera trabaja en puntos de la pantalla. */
const RATON = [
  'bool SetProcessDPIAware()',
  'int GetSystemMetrics(int cual)',
  'bool SetCursorPos(int x, int y)',
  'void mouse_event(uint que, int x, int y, uint dato, UIntPtr mas)',
  // Un punto por valor: `x` en la mitad baja y `y` en la alta.
  'IntPtr WindowFromPoint(long punto)',
  'IntPtr GetAncestor(IntPtr ventana, uint cual)',
  'bool SetWindowPos(IntPtr ventana, IntPtr tras, int x, int y, int ancho, int alto, uint como)',
  'int GetWindowLong(IntPtr ventana, int cual)',
]
  .map(funcion => `[DllImport("user32.dll")] public static extern ${funcion};`)
  .join(' ');
const CONSCIENTE = [
  `Add-Type -Namespace Varemo -Name Raton -MemberDefinition '${RATON}'`,
  '[void][Varemo.Raton]::SetProcessDPIAware()',
];
const ventanaEn = (punto: string) =>
  `[Varemo.Raton]::GetAncestor([Varemo.Raton]::WindowFromPoint(${punto}), 2)`;
/** Mueve el cursor y además lo dice: Windows sólo le avisa a la ventana de lo segundo. */
const GUION = [
  ...CONSCIENTE,
  // La de las fotos, que acaba de quedar en la esquina, se queda encima de las demás.
  `if (-not [Varemo.Raton]::SetWindowPos(${ventanaEn('0x6400000064')}, [IntPtr](-1), 0, 0, 0, 0, 3)) { exit 1 }`,
  ...['ancho', 'alto'].map(
    (cual, i) => `$${cual} = [Math]::Max(1, [Varemo.Raton]::GetSystemMetrics(${i}) - 1)`,
  ),
  `[Console]::Out.WriteLine('listo')`,
  `while ($null -ne ($renglon = [Console]::In.ReadLine())) { ${[
    '$x, $y = [int[]]$renglon.Split(" ")',
    '[void][Varemo.Raton]::SetCursorPos($x, $y)',
    '[Varemo.Raton]::mouse_event(0x8001, [Math]::Round($x * 65535 / $ancho), [Math]::Round($y * 65535 / $alto), 0, [UIntPtr]::Zero)',
  ].join('; ')} }`,
].join('; ');
const DONDE = [
  ...CONSCIENTE,
  'Add-Type -AssemblyName System.Windows.Forms',
  '$p = [Windows.Forms.Cursor]::Position',
  `$encima = [Varemo.Raton]::GetWindowLong(${ventanaEn('([long]$p.Y -shl 32) + $p.X')}, -20) -band 8`,
  '"$($p.X),$($p.Y) $encima"',
].join('; ');

interface Piezas {
  js: Js;
  ventana: Pick<Ventana, 'enfocar' | 'mover' | 'ponerTamano' | 'lugar'>;
  /** Cuánto agranda la ventana a su página. */
  zoom: () => number;
  entorno?: NodeJS.ProcessEnv;
}

export type Cursor = ReturnType<typeof crearCursor>;

export function crearCursor({ js, ventana, zoom, entorno = process.env }: Piezas) {
  let cursor: { proceso: ChildProcess; listo: Promise<boolean> } | null = null;
  let lugar: Promise<void> | null = null;
  let cursorMandado: { x: number; y: number } | null = null;
  /** La esquina de la página, en puntos de la pantalla. */
  let esquina = { x: 0, y: 0 };

  /** En la esquina de la pantalla, el cursor alcanza toda la ventana. */
  async function ponerEnSuLugar(): Promise<void> {
    await ventana.ponerTamano({ ...(await ventana.lugar()), x: 0, y: 0 });
    await ventana.enfocar();
    await js(`void addEventListener('pointermove', ({ screenX, screenY, clientX, clientY }) =>
      (globalThis.paso = { screenX, screenY, clientX, clientY }), { capture: true, once: true })`);
    await ventana.mover(1, 1);
    esquina = await js((agranda: number) => {
      const { paso } = globalThis as unknown as { paso: Record<string, number> };
      const deLaPantalla = devicePixelRatio / agranda;
      return {
        x: (paso.screenX! - paso.clientX! * agranda) * deLaPantalla,
        y: (paso.screenY! - paso.clientY! * agranda) * deLaPantalla,
      };
    }, zoom());
  }

  function abrir(): NonNullable<typeof cursor> {
    const args = ['-NoProfile', '-NonInteractive', '-ExecutionPolicy', 'Bypass', '-Command', GUION];
    const proceso = lanzar(rutaDePowerShell(entorno), args, { stdio: ['pipe', 'pipe', 'ignore'] });
    const listo = new Promise<boolean>(contestar => {
      proceso.once('error', () => contestar(false)).once('exit', () => contestar(false));
      if (proceso.stdout)
        createInterface({ input: proceso.stdout }).on(
          'line',
          dicho => dicho.trim() === 'listo' && contestar(true),
        );
    });
    return { proceso, listo };
  }

  return {
    /** Lo abre la primera vez; contesta si quedó listo. */
    async cursorReal(): Promise<boolean> {
      lugar ??= ponerEnSuLugar();
      await lugar;
      cursor ??= abrir();
      return cursor.listo;
    },

    /** A ese punto de la página. Nadie espera a que llegue. */
    async moverCursorReal(x: number, y: number): Promise<void> {
      const puntos = await js<number>('devicePixelRatio');
      cursorMandado = {
        x: Math.round(esquina.x + x * puntos),
        y: Math.round(esquina.y + y * puntos),
      };
      const { proceso } = cursor ?? {};
      if (proceso?.exitCode === null && proceso.stdin?.writable)
        proceso.stdin.write(`${cursorMandado.x} ${cursorMandado.y}\n`);
    },

    /** Para saber por qué la página no se enteró. */
    async dondeCursor(): Promise<string> {
      const dicho = (await preguntarAWindows({ entorno }, DONDE, 15_000))?.trim();
      const [esta, arriba] = dicho?.split(' ') ?? ['?,?', '0'];
      const { x: mx, y: my } = cursorMandado ?? { x: '?', y: '?' };
      const conFoco = await js<boolean>('document.hasFocus()');
      const foco = conFoco ? 'con el foco' : 'sin el foco';
      return `el cursor está en ${esta} de la pantalla y se mandó a ${mx},${my}; la ventana, ${foco} y ${arriba === '0' ? 'no encima' : 'encima'} de todo`;
    },
  };
}
