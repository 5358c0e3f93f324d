// Pedirle algo a la nube con el acceso de este celular. El día que ya no lo deja entrar, aquí no se queda nada.
import { borrarTodo, todos } from './guardado.ts';
import { type Dicho, Negado, pedir } from './pedir.ts';

const SE_FUE =
  'Este celular ya no tiene acceso. Para volver a usarlo, empareja otra vez desde tu compu.';

/** Lo que se decidió o se contó sin señal se va con lo demás: se dice, para que no se espere. */
const SIN_SALIR = ' Lo que decidiste o contaste y no había salido no llegó: hazlo otra vez.';

export class SinAcceso extends Error {}

export type Hablar = (metodo: 'GET' | 'POST', ruta: string, cuerpo?: Dicho) => Promise<Dicho>;

/** `alPerderlo`: qué se enseña cuando ya no entra. */
export const crearHablar =
  (acceso: string, alPerderlo: (frase: string) => void): Hablar =>
  async (metodo, ruta, cuerpo) => {
    try {
      return await pedir(acceso, metodo, ruta, cuerpo);
    } catch (error) {
      if (!(error instanceof Negado) || error.codigo !== 401) throw error;
      const sinSalir = await todos('porMandar').catch(() => []);
      await borrarTodo();
      // De que se abrió una copia no espera nada nadie.
      const faltaba = sinSalir.some(uno => !uno.ruta.startsWith('/v1/vistas/'));
      alPerderlo(faltaba ? SE_FUE + SIN_SALIR : SE_FUE);
      throw new SinAcceso(SE_FUE);
    }
  };
