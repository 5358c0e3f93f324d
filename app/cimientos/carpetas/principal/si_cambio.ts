// Lo que se ocupa de un registro grande, por el que se pregunta a cada rato: se lee otra vez sólo si cambió.
//
//   const cerradosDe = siCambio(dicho => Object.keys(…));
//   await cerradosDe(join(trabajo, '_control', 'avance.json'));
import { leerSano, puerta } from './puerta.ts';

/** `sacar` recibe lo que dice `leerSano`. De todos los archivos se guardan los últimos `cuantos`. */
export function siCambio<T>(
  sacar: (dicho: unknown) => T,
  cuantos = 100,
): (ruta: string) => Promise<T> {
  const sabidos = new Map<string, { como: string; valor: T }>();
  return async ruta => {
    const datos = await puerta.datos(ruta);
    const como = `${datos?.bytes} ${datos?.cambio}`;
    const sabido = sabidos.get(ruta);
    if (sabido?.como === como) return sabido.valor;
    const valor = sacar(await leerSano(ruta));
    sabidos.delete(ruta);
    sabidos.set(ruta, { como, valor });
    if (sabidos.size > cuantos) sabidos.delete(sabidos.keys().next().value!);
    return valor;
  };
}
