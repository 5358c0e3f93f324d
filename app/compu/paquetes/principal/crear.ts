// Una versión nueva puede pedir paquetes que la preparación de Linux no puso: al abrir se comparan con su
// lista y sólo se baja lo que falte.
import { readFile } from 'node:fs/promises';
import { join, posix } from 'node:path';
import { PYTHON_LINUX } from '../../../cimientos/linux/principal/listo.ts';
import type { Linux } from '../../../cimientos/linux/principal/tipos.ts';
import { mensajeDe } from '../../../cimientos/nucleo/principal/aparte.ts';
import { avisar, type Estado } from '../../../cimientos/nucleo/principal/estado.ts';
import type { Sistema } from '../../../cimientos/nucleo/principal/sistema.ts';
import { terminar } from '../../../cimientos/programas/principal/lanzar.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { sinCrudo } from '../../../cimientos/texto/comun/palabras.ts';
import type { ComputerFault, PythonProbe } from '../../faltas/comun/revision.ts';
import { consejo, SIN_INTERNET } from '../../linux/principal/renglones.ts';
import { type paquetes as puente, paquetes as tabla, type VistaPaquetes } from '../comun/puente.ts';
import { type CorrerPython, ponerAlDia } from './al_dia.ts';
import { faltaPaquetes } from './falta.ts';
import { type Falta, faltan, instalados, paraBitacora, pedidos } from './lista.ts';

const AVISO = 'Bajando lo nuevo de esta versión…';

interface Piezas {
  sistema: Sistema;
  linux: Pick<Linux, 'activo' | 'correr' | 'cuenta' | 'revisar'>;
  estado: Estado;
  anotar: (texto: string) => void;
  /** Mientras se prepara Linux, los paquetes los pone esa preparación. */
  preparandoLinux: (() => boolean) | null;
}

/** El Python de los programas, dentro de Linux. Nunca falla. */
export const pythonDeLinux =
  ({ linux, sistema }: Pick<Piezas, 'linux' | 'sistema'>): CorrerPython =>
  (args, tope, enOtro = false) =>
    new Promise(contestar => {
      let salida = '';
      try {
        const suCarpeta = posix.join(linux.cuenta().casa, PYTHON_LINUX, '../..');
        const poner = [
          join(sistema.recursos, 'windows', 'poner_paquetes.sh'),
          suCarpeta,
          'python3',
        ];
        const [programa, suyos] = enOtro ? ['/bin/bash', poner] : ['python3', []];
        const hijo = linux.correr(programa, [...suyos, ...args], {
          entorno: { ...sistema.entorno, PYTHONUTF8: '1', PYTHONIOENCODING: 'utf-8' },
          stdio: ['ignore', 'pipe', 'pipe'],
        });
        for (const flujo of [hijo.stdout, hijo.stderr])
          flujo?.setEncoding('utf8').on('data', (parte: string) => {
            salida += parte;
          });
        const acabar = (codigo: number | null) => {
          clearTimeout(reloj);
          contestar({ codigo: codigo ?? -1, salida });
        };
        const reloj = setTimeout(() => {
          terminar(hijo, 'SIGKILL');
          acabar(null);
        }, tope);
        hijo.on('close', acabar).on('error', error => {
          salida += error.message;
          acabar(null);
        });
      } catch (error) {
        contestar({ codigo: -1, salida: mensajeDe(error) });
      }
    });

export function crearPaquetes(piezas: Piezas) {
  const { sistema, linux, estado, anotar, preparandoLinux } = piezas;
  const ruta = join(sistema.recursos, 'plugin', 'requirements.txt');
  const correr = pythonDeLinux(piezas);

  let va: VistaPaquetes['estado'] = 'bien';
  /** Lo que no se pudo bajar: falta hasta que se sepa que ya está, también mientras se intenta otra vez. */
  let pendientes: readonly Falta[] = [];
  let porque: string | null = null;
  let supo = false;
  let pase: Promise<VistaPaquetes> | null = null;

  const vista = (): VistaPaquetes => ({
    estado: va,
    texto: va === 'instalando' ? AVISO : '',
    supo,
  });

  async function pasar(): Promise<void> {
    if (preparandoLinux?.() || !(await linux.revisar())) return;
    const fin = await ponerAlDia({
      requisitos: await readFile(ruta, 'utf8'),
      ruta,
      correr,
      alEmpezar(cuales) {
        va = 'instalando';
        anotar(`paquetes: esta versión pide ${paraBitacora(cuales)}; se bajan`);
        avisar(estado, tabla.alEstadoPaquetes, vista());
      },
    });
    supo = fin.estado !== 'no-se';
    if (fin.estado === 'no-se') return;
    va = fin.estado;
    pendientes = fin.estado === 'fallo' ? fin.faltan : [];
    if (fin.estado === 'fallo') {
      const detuvo = consejo(fin.salida.split('\n'));
      porque = detuvo && detuvo !== SIN_INTERNET ? detuvo : null;
      const dijo = sinCrudo(fin.salida.trim().split('\n').at(-1), 'sin más');
      anotar(
        `paquetes: no se pudieron bajar ${paraBitacora(fin.faltan)} (pip salió con ${fin.codigo}): ${dijo}`,
      );
    } else if (fin.instalo) anotar('paquetes: listos');
  }

  async function revisarPaquetes(): Promise<VistaPaquetes> {
    if (!linux.activo()) return vista();
    pase ??= (async () => {
      supo = false;
      await pasar().catch(error => anotar(`paquetes: no se pudo revisar (${mensajeDe(error)})`));
      pase = null;
      avisar(estado, tabla.alEstadoPaquetes, vista());
      return vista();
    })();
    return pase;
  }

  const respuestas: Respuestas<typeof puente> = { estadoPaquetes: vista, revisarPaquetes };

  return {
    revisarPaquetes,
    respuestas,
    /** Lo que la revisión de la compu dice de ellos. */
    async faltaPaquetes(python: PythonProbe | null): Promise<ComputerFault | null> {
      const { plataforma, instalada } = sistema;
      if (plataforma !== 'darwin') return faltaPaquetes(pendientes, plataforma, porque);
      // En la Mac vienen con el Python de la aplicación.
      if (!instalada || !python || !('paquetes' in python) || !python.paquetes) return null;
      const pide = pedidos(await readFile(ruta, 'utf8'), 'darwin');
      const cuales = faltan(pide, instalados(python.paquetes));
      if (cuales.length > 0)
        anotar(`paquetes: al Python de la app le faltan ${paraBitacora(cuales)}`);
      return faltaPaquetes(cuales, plataforma);
    },
  };
}
