// Lo que una auditoría trae ya decidido se sella una vez: al abrirla por primera vez en esta compu, o al llegar los
// sellos a las que ya estaban. Cuáles van lo recuerda la aplicación: el asistente no lo puede pedir otra vez.
import { puerta } from '../../carpetas/principal/puerta.ts';
import { identidad } from '../../nube/comun/nombres.ts';
import { esRegistro } from '../../nucleo/comun/formas.ts';
import type { Base } from '../../nucleo/principal/base.ts';
import { crearCuaderno } from '../../nucleo/principal/cuaderno.ts';
import { preguntar } from '../../programas/principal/preguntar.ts';

type Piezas = Pick<Base, 'programa' | 'registro'> & {
  archivo: string;
  persona: () => Promise<string>;
};

export function crearRecibir({ archivo, persona, programa, registro }: Piezas) {
  /** De cada carpeta, de quién es la auditoría que se recibió ahí. */
  const recibidas = crearCuaderno<Record<string, string>>(archivo, leido =>
    esRegistro(leido) ? (leido as Record<string, string>) : {},
  );
  const encurso = new Map<string, Promise<void>>();

  async function hacer(trabajo: string): Promise<void> {
    const ya = await recibidas.leer();
    // Por una liga se llega a la misma carpeta.
    const lugar = (await puerta.lugar(trabajo)) ?? trabajo;
    if (lugar in ya) return;
    const suya = await registro.leerAlta(trabajo);
    if (!suya) return;
    const deQuien = identidad(suya);
    const otras = Object.keys(ya).filter(una => ya[una] === deQuien);
    const siguen = await Promise.all(otras.map(una => registro.leerAlta(una)));
    // Si ya no está donde se recibió, es que la mudaron: sus sellos van con ella.
    if (!siguen.includes(null)) {
      const quien = await persona();
      const conPersona: typeof programa = (nombre, args, opciones) =>
        programa(nombre, args, { ...opciones, persona: quien });
      await preguntar(conPersona, ['sellos.py', 'recibir', '--json'], trabajo);
    }
    await recibidas.cambiar(antes => ({ ...antes, [lugar]: deQuien }));
  }

  /** Termina cuando ya se recibió; si no se pudo, la siguiente vez. */
  function recibir(trabajo: string): Promise<void> {
    const suya = encurso.get(trabajo) ?? hacer(trabajo);
    encurso.set(trabajo, suya);
    suya.catch(() => encurso.delete(trabajo));
    return suya;
  }

  return recibir;
}
