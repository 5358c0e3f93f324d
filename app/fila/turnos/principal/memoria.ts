// Los papeles que esperan memoria libre: se le avisa a la persona en el panel y, una vez por espera,
// con una notificación. También, una sola vez, lo que conviene saber en una compu chica.
import { uptime } from 'node:os';
import { join } from 'node:path';
import { esRegistro, textos } from '../../../cimientos/nucleo/comun/formas.ts';
import { anoPedido } from '../../../cimientos/nucleo/principal/ano.ts';
import { crearCuaderno } from '../../../cimientos/nucleo/principal/cuaderno.ts';
import type { Sistema } from '../../../cimientos/nucleo/principal/sistema.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { compuChica } from '../comun/memoria/compu_chica.ts';
import {
  type AvisoDeMemoria,
  esperanMemoria,
  type MemoriaFila,
  type MemoryWaiter,
  type MemoryWaitNotice,
  type OpenApp,
  paraElRenglon,
  paraElVisor,
  paraLaNotificacion,
  revisarEspera,
} from '../comun/memoria/espera.ts';
import type { fila } from '../comun/puente.ts';

const UN_DIA = 86_400;
/** Los días enteros que lleva prendida la compu. */
export const diasEncendida = (): number => Math.floor(uptime() / UN_DIA);

interface Piezas {
  sistema: Pick<Sistema, 'memoria' | 'plataforma' | 'datos'>;
  abiertas: { apps(): readonly OpenApp[]; leerAbiertas(): Promise<void> };
  notificar: (aviso: { titulo: string; texto: string }) => unknown;
  ahora: () => number;
}

export function crearMemoria({ sistema, abiertas, notificar, ahora }: Piezas) {
  const esWindows = sistema.plataforma === 'win32';
  /** Lo que ya se avisó; otros temas apuntan ahí lo suyo. */
  const avisos = crearCuaderno(join(sistema.datos, 'avisos.json'), leido =>
    esRegistro(leido) ? leido : {},
  );
  let esperan: readonly MemoryWaiter[] = [];
  let aviso: AvisoDeMemoria | null = null;
  /** Las esperas que ya se notificaron: aquí también, por si no se pueden anotar. */
  let avisadas: readonly string[] | null = null;

  /** Recibe lo que contestó la fila al despachar; sin nadie en ella, nada. */
  async function revisarEsperaMemoria(respuesta: unknown): Promise<void> {
    esperan = esperanMemoria(respuesta);
    const antes = avisadas ?? textos((await avisos.leer().catch(() => null))?.memoria);
    const revisado = revisarEspera(esperan, antes, ahora());
    ({ aviso, avisadas } = revisado);
    if (revisado.avisadas.join() !== antes.join())
      await avisos.cambiar(todos => ({ ...todos, memoria: revisado.avisadas })).catch(() => {});
    if (esperan.length === 0) return;
    void abiertas.leerAbiertas();
    if (aviso && revisado.notificar) void notificar(paraLaNotificacion(aviso, ahora()));
  }

  /** La fila lo cuenta entre los que esperan hasta su siguiente vuelta. */
  function yaArranco({ llave, corrida }: { llave: string | null; corrida: string | null }): void {
    esperan = esperan.filter(uno => (llave ? uno.llave !== llave : uno.corrida !== corrida));
    ({ aviso } = revisarEspera(esperan, [], ahora()));
  }

  const respuestas: Pick<Respuestas<typeof fila>, 'memoriaChica'> = {
    async memoriaChica() {
      const chica = compuChica(sistema.memoria, diasEncendida(), esWindows);
      if (!chica || (await avisos.leer()).compuChica) return null;
      const cuando = new Date(ahora()).toISOString();
      await avisos.cambiar(todos => ({ ...todos, compuChica: cuando })).catch(() => {});
      return chica;
    },
  };

  return {
    avisos,
    revisarEsperaMemoria,
    yaArranco,
    respuestas,
    /** Lo que el panel enseña. */
    claves: {
      memoria: (trabajo: string): MemoryWaitNotice | null =>
        aviso &&
        paraElVisor(aviso, {
          apps: abiertas.apps(),
          abierta: trabajo,
          ano: anoPedido(trabajo),
          ahora: ahora(),
          dias: diasEncendida(),
          esWindows,
        }),
      memoriaFila: (): MemoriaFila | null =>
        esperan.length > 0 ? paraElRenglon(abiertas.apps()) : null,
    },
  };
}
