// Lo que una auditoría trae ya decidido se sella una vez: al abrirla por primera vez en esta compu, o al llegar los
// sellos a las que ya estaban. Cuáles van lo recuerda la aplicación: el asistente no lo puede pedir otra vez.
import { dirname } from 'node:path';
import { FallaDeCarpeta, Falta, puerta } from '../../carpetas/principal/puerta.ts';
import { identidad } from '../../nube/comun/nombres.ts';
import { esRegistro } from '../../nucleo/comun/formas.ts';
import type { Base } from '../../nucleo/principal/base.ts';
import { crearCuaderno } from '../../nucleo/principal/cuaderno.ts';
import { preguntar } from '../../programas/principal/preguntar.ts';
import { sinCrudo } from '../../texto/comun/palabras.ts';

interface Recibida {
  de: string;
  hasta: number;
}

/** Sube cuando se empieza a sellar otra clase de decisión: lo que ya traían de ella se sella esa vez. */
const HASTA = 14;

const SIN_RECIBIR = 'No se pudo recibir lo que esta auditoría trae decidido.';

type Piezas = Pick<Base, 'programa' | 'registro'> & {
  archivo: string;
  persona: () => Promise<string>;
};

export function crearRecibir({ archivo, persona, programa, registro }: Piezas) {
  /** De cada carpeta, de quién es la auditoría que se recibió ahí, y cuáles decisiones se sellaban entonces. */
  const recibidas = crearCuaderno<Record<string, Recibida>>(archivo, leido =>
    Object.fromEntries(
      Object.entries(esRegistro(leido) ? leido : {}).map(([lugar, una]) => [
        lugar,
        esRegistro(una) ? (una as unknown as Recibida) : { de: String(una), hasta: 1 },
      ]),
    ),
  );
  const encurso = new Map<string, Promise<void>>();

  async function hacer(trabajo: string, deAlta: boolean): Promise<void> {
    const ya = await recibidas.leer();
    // Por una liga se llega a la misma carpeta.
    const lugar = (await puerta.lugar(trabajo)) ?? trabajo;
    if (!deAlta && ya[lugar]?.hasta === HASTA) return;
    // Si la carpeta no contesta, falla: se recibe en cuanto conteste.
    const deQuien = identidad(await registro.exigirAlta(trabajo));
    const otras = Object.keys(ya).filter(una => una !== lugar && ya[una]!.de === deQuien);
    const seFue = (una: string) =>
      registro.exigirAlta(una).then(
        () => false,
        // Sin su disco tampoco está donde vivía, y sigue siendo otra.
        async error =>
          error instanceof Falta && (await puerta.datos(dirname(una)).catch(() => null)) !== null,
      );
    // Si ya no está donde se recibió, es que la mudaron: sus sellos van con ella. Si fue más de una vez, del último lugar.
    const deAntes = otras[(await Promise.all(otras.map(seFue))).lastIndexOf(true)];
    const quien = await persona();
    const conPersona: typeof programa = (nombre, args, opciones) =>
      programa(nombre, args, { ...opciones, persona: quien });
    const args = [
      'recibir',
      ...(lugar in ya || deAntes ? ['--ya-recibida'] : []),
      ...(deAntes ? ['--estaba-en', deAntes] : []),
      '--json',
    ];
    await preguntar(conPersona, ['sellos.py', ...args], trabajo).catch(error => {
      throw error.cause ? new FallaDeCarpeta(sinCrudo(error.cause, SIN_RECIBIR)) : error;
    });
    await recibidas.cambiar(antes => ({ ...antes, [lugar]: { de: deQuien, hasta: HASTA } }));
  }

  /**
   * Termina cuando ya se recibió; si no se pudo, la siguiente vez. `deAlta`: se acaba de dar de alta, quizá donde hubo otra
   * que sí se recibió.
   */
  function recibir(trabajo: string, deAlta = false): Promise<void> {
    const suya = (!deAlta && encurso.get(trabajo)) || hacer(trabajo, deAlta);
    encurso.set(trabajo, suya);
    suya.catch(() => encurso.delete(trabajo));
    return suya;
  }

  return recibir;
}
