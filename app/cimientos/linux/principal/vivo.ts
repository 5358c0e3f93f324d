// Que Linux siga prendido mientras haga falta: WSL lo apaga a los 15 segundos de que nadie lo usa,
// y con él los papeles que estén corriendo.
import type { ChildProcess } from 'node:child_process';
import { aLoMas } from '../../nucleo/principal/plazo.ts';
import { lanzar, terminar } from '../../programas/principal/lanzar.ts';
import type { Corto, CuentaLinux, Linux } from './tipos.ts';

const ENTRE_GUARDIANES = 5 * 60_000;
const ESPERA_AL_SALIR = 15_000;
const ENTRE_LISTAS = 5_000;

interface Piezas {
  distro: string;
  wsl: string;
  cmd: string;
  cuenta: () => CuentaLinux;
  preguntar: (...orden: string[]) => Promise<Corto>;
}

type Vivo = Pick<Linux, 'mantenerDespierto' | 'soltar' | 'mantenerCorridas' | 'pidsVivos'> & {
  /** Si Linux se reinició, como al actualizarse, con él se fue quien lo tenía prendido. */
  seguirDespierto(): void;
};

/** Lo que cmd.exe recibe para dejar un guardián fuera del grupo de la aplicación. */
function ordenDelGuardian({ distro, wsl }: Piezas, uid: number): string {
  // Los corchetes evitan que el guardián se encuentre a sí mismo y no acabe nunca.
  const mientrasCorran = `while pgrep -u ${uid} -f servidor/[c]orrida[.]py >/dev/null 2>&1; do sleep 20; done`;
  // El candado deja un solo guardián por cuenta.
  const candado = `/usr/bin/flock -n /tmp/varemo-guardian-${uid}.lock`;
  return `/d /s /c "start "" /b "${wsl}" -d ${distro} --exec ${candado} /bin/sh -c "${mientrasCorran}""`;
}

export function crearVivo(piezas: Piezas): Vivo {
  const { distro, wsl, cmd, cuenta, preguntar } = piezas;
  let despierto: ChildProcess | null = null;
  let guardianDesde = 0;
  let pids: ReadonlySet<number> | null = null;
  let pidsDesde = 0;
  let preguntando = false;

  async function leerPids() {
    preguntando = true;
    const { codigo, salida } = await preguntar('/bin/ps', '-eo', 'pid=');
    if (codigo === 0) {
      pids = new Set(salida.split(/\s+/).filter(Boolean).map(Number));
      pidsDesde = Date.now();
    }
    preguntando = false;
  }

  function mantenerDespierto() {
    if (despierto && despierto.exitCode === null && despierto.signalCode === null) return despierto;
    const nuevo = lanzar(wsl, ['-d', distro, '--exec', '/bin/sleep', 'infinity'], {
      stdio: 'ignore',
    });
    nuevo.on('error', () => {
      if (despierto === nuevo) despierto = null;
    });
    despierto = nuevo;
    return nuevo;
  }

  return {
    mantenerDespierto,

    seguirDespierto() {
      if (despierto) mantenerDespierto();
    },

    soltar() {
      if (despierto) terminar(despierto);
      despierto = null;
    },

    async mantenerCorridas(alSalir = false) {
      if (!alSalir && Math.abs(Date.now() - guardianDesde) < ENTRE_GUARDIANES) return;
      let uid: number;
      try {
        uid = cuenta().uid;
      } catch {
        return; // Sin Linux listo no hay papeles que cuidar.
      }
      // El nombre va sin comillas: con ellas wsl.exe no lo encuentra.
      if (!/^[\w.-]+$/.test(distro)) return;
      guardianDesde = Date.now();
      const hijo = lanzar(cmd, [ordenDelGuardian(piezas, uid)], { stdio: 'ignore', talCual: true });
      hijo.on('error', () => {
        guardianDesde = 0;
      });
      if (!alSalir) {
        hijo.unref();
        return;
      }
      // La aplicación se va enseguida: sin esperar, cmd.exe acabaría antes de dejar al guardián.
      const acabo = new Promise<number | null>(contestar =>
        hijo.on('error', () => contestar(null)).on('exit', contestar),
      );
      if ((await aLoMas(ESPERA_AL_SALIR, acabo)) !== 0) guardianDesde = 0;
    },

    pidsVivos(ahora = Date.now()) {
      if (!preguntando && Math.abs(ahora - pidsDesde) > ENTRE_LISTAS) void leerPids();
      return pids;
    },
  };
}
