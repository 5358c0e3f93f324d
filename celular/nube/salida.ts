// Lo que sale del celular. Primero queda aquí: si algo lo corta, sale después con la misma identidad y no cuenta dos veces.
import type { Salio } from '../copia/registros.ts';
import { leer, type PorMandar, poner, quitar, todos } from './guardado.ts';
import type { Hablar } from './hablar.ts';
import { type Dicho, Negado, SinSenal } from './pedir.ts';

export function crearSalida(hablar: Hablar) {
  async function intentar({ cuerpo, id, ruta }: PorMandar): Promise<Dicho> {
    const dicho = await hablar('POST', ruta, cuerpo);
    // Con otra llave este celular ya no entra: no hay con qué cifrarlo otra vez.
    if (dicho.ok !== true)
      throw new Negado(409, 'Se cambió la llave de las copias: empareja otra vez.');
    // Si aquí no se pudo tachar, sale otra vez y es la misma.
    await quitar('porMandar', id).catch(() => {});
    return dicho;
  }

  return {
    async mandar(uno: PorMandar): Promise<Salio> {
      await poner('porMandar', uno.id, uno);
      try {
        const { en_linea } = await intentar(uno);
        return { ok: true, ...(typeof en_linea === 'boolean' && { en_linea }) };
      } catch (error) {
        if (error instanceof SinSenal) return { ok: true, sin_red: true };
        if (!(error instanceof Negado)) throw error;
        // Lo sabe ahora mismo: no queda esperando nada.
        await quitar('porMandar', uno.id);
        return { error: error.message };
      }
    },
    async mandarLoQueEspera(): Promise<void> {
      const esperan = (await todos('porMandar')).filter(({ error }) => !error);
      for (const uno of esperan.sort((a, b) => (a.cuando < b.cuando ? -1 : 1)))
        try {
          await intentar(uno);
        } catch (error) {
          if (!(error instanceof Negado)) throw error;
          // La que se retiró mientras salía ya no está aquí, ni regresa.
          if (await leer('porMandar', uno.id))
            await poner('porMandar', uno.id, { ...uno, error: error.message });
        }
    },
    esperan: () => todos('porMandar'),
    olvidar: (id: string) => quitar('porMandar', id),
  };
}
export type Salida = ReturnType<typeof crearSalida>;
