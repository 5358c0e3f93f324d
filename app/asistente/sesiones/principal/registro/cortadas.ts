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
  /** Las de antes de abrir la aplicación, y las que se van cortando. */
  const cortadas = new Set<string>();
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
    const ahora = [...new Set([...cortadas, ...trabajan()])].sort();
    await cuaderno
      .cambiar(antes => (antes.join('\n') === ahora.join('\n') ? antes : ahora))
      .catch(() => {});
  }

  return {
    anotar,
    async esta(trabajo: string): Promise<boolean> {
      await leidas;
      return cortadas.has(trabajo);
    },
    cortar(trabajo: string): void {
      cortadas.add(trabajo);
    },
    /** La persona ya lo supo y siguió. */
    seguir(trabajo: string): void {
      if (cortadas.delete(trabajo)) void anotar();
    },
    /** La aplicación se cierra: lo que trabaja en este momento se queda anotado. */
    salir(): void {
      saliendo = true;
    },
  };
}
