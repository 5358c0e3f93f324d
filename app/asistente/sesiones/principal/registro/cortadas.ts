// Las auditorías cuyo asistente se quedó a media tarea porque se cerró la aplicación, se apagó la compu o
// se cayó sin que nadie lo viera: lo que ya había dicho parece una respuesta, y al volver hay que decirlo.
import { join } from 'node:path';
import { textos } from '../../../../cimientos/nucleo/comun/formas.ts';
import { crearCuaderno } from '../../../../cimientos/nucleo/principal/cuaderno.ts';

export function crearCortadas(datos: string, trabajan: () => readonly string[]) {
  const cuaderno = crearCuaderno(join(datos, 'trabajando.json'), leido =>
    // Sin archivo, un registro vacío.
    textos(leido),
  );
  /** Las de antes de abrir la aplicación. */
  const cortadas = new Set<string>();
  /** Las que se cayeron desde entonces: no fue porque se cerrara. */
  const caidas = new Set<string>();
  const leidas = cuaderno.leer().then(
    antes => {
      for (const trabajo of antes) cortadas.add(trabajo);
    },
    () => {},
  );
  let saliendo = false;

  /** Cambió cuáles trabajan: si todo se apaga ahora, éstas son las cortadas. */
  async function anotar(): Promise<void> {
    await leidas;
    if (saliendo) return;
    const ahora = [...new Set([...cortadas, ...caidas, ...trabajan()])].sort();
    await cuaderno
      .cambiar(antes => (antes.join('\n') === ahora.join('\n') ? antes : ahora))
      .catch(() => {});
  }

  return {
    anotar,
    /** Se quedó a medias porque se cerró la aplicación. */
    async esta(trabajo: string): Promise<boolean> {
      await leidas;
      return cortadas.has(trabajo);
    },
    cortar(trabajo: string): void {
      caidas.add(trabajo);
    },
    /** La persona ya lo supo y siguió. */
    seguir(trabajo: string): void {
      const estaba = [cortadas, caidas].map(unas => unas.delete(trabajo));
      if (estaba.includes(true)) void anotar();
    },
    /** La aplicación se cierra: lo que trabaja en este momento se queda anotado. */
    salir(): void {
      saliendo = true;
    },
  };
}
