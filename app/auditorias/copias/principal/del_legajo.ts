// Lo que el asistente pide del legajo del año pasado, además de los papeles que ya están en su copia, y lo que acaba de llegar
// a las otras carpetas: él no alcanza las originales, y espera a que llegue.
import { join } from 'node:path';
import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { PROGRAMA } from './copiar.ts';

export function crearDelLegajo({
  programa,
  registro,
  trabaja,
  contando,
}: Pick<Base, 'programa' | 'registro'> & {
  trabaja: (trabajo: string) => boolean;
  contando: <T>(que: () => Promise<T>) => Promise<T>;
}) {
  const copiando = new Set<string>();

  async function traer(trabajo: string): Promise<void> {
    copiando.add(trabajo);
    try {
      const dicho = await puerta.leerJson(join(trabajo, '_control', 'legajo_por_traer.json'));
      if (esRegistro(dicho) && Array.isArray(dicho.pedidos) && dicho.pedidos.length > 0)
        await contando(() => programa(PROGRAMA, ['pedidos', '--json'], { cwd: trabajo }));
    } catch {
      // Su carpeta no contesta: sigue pedido.
    } finally {
      copiando.delete(trabajo);
    }
  }

  return async (): Promise<void> => {
    const suyas = registro.leerRegistro().recientes.filter(uno => trabaja(uno));
    await Promise.all(suyas.filter(uno => !copiando.has(uno)).map(traer));
  };
}
