// Cada hora, la forma de los papeles aprobados se ofrece a la biblioteca de todos los despachos. Qué sale, y con
// qué datos inventados, lo decide el programa del plugin: aquí, de cuáles auditorías.
import type { Alta } from '../../../cimientos/nucleo/comun/registros.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';

type Piezas = Pick<Base, 'foto' | 'programa' | 'trabajos'> & {
  registro: { leerAlta: (trabajo: string) => Promise<Alta | null> };
};

export function crearCompartir({ foto, programa, registro, trabajos }: Piezas) {
  let compartiendo = false;

  /** Las que siguen en su lugar; la de ejemplo y la de prueba son inventadas. */
  async function deVerdad(): Promise<string[]> {
    const todas = [...new Set(await trabajos())].filter(Boolean);
    const altas = await Promise.all(todas.map(uno => registro.leerAlta(uno).catch(() => null)));
    return todas.filter((_, i) => altas[i] && !altas[i].prueba);
  }

  return {
    async compartirAprobadas(): Promise<void> {
      if (compartiendo || foto) return;
      compartiendo = true;
      try {
        const suyas = await deVerdad();
        if (suyas.length === 0) return;
        // Con el igual: una carpeta que empieza con guion no es otra opción.
        const args = suyas.map(trabajo => `--trabajo=${trabajo}`);
        await programa('compartir.py', ['aprobadas', ...args, '--json']);
      } finally {
        compartiendo = false;
      }
    },
  };
}
