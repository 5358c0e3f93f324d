// Pedirle algo a la nube con el acceso de este celular. El día que ya no lo deja entrar, aquí no se queda nada; si fue sólo
// porque cambió la llave de las copias, queda lo que se contó: un almacén del 31 de diciembre no se cuenta otra vez.
import { borrarTodo, CON_CONTEOS, dejarSoloConteos, type Emparejado, todos } from './guardado.ts';
import { type Dicho, Negado, pedir, SinSenal } from './pedir.ts';

export const CONTEOS = '/v1/conteos';
const SE_FUE =
  'Este celular ya no tiene acceso. Para volver a usarlo, empareja otra vez desde tu compu.';

/** Lo que se decidió o se contó sin señal se va con lo demás: se dice, para que no se espere. */
const SIN_SALIR = ' Lo que decidiste o contaste y no había salido no llegó: hazlo otra vez.';
const SIN_DECIDIR = ' Lo que decidiste y no había salido no llegó: hazlo otra vez.';

export class SinAcceso extends Error {}

export type Hablar = (metodo: 'GET' | 'POST', ruta: string, cuerpo?: Dicho) => Promise<Dicho>;

/** Contesta qué se le dice a la persona. */
async function salirse(emparejado: Emparejado, cambioLaLlave: boolean): Promise<string> {
  const sinSalir = await todos('porMandar').catch(() => {
    // No es que no se haya contado nada: se queda aquí hasta que se pueda ver.
    if (cambioLaLlave) throw new SinSenal('Este celular no dejó leer lo que guarda.');
    return [];
  });
  const conteos = cambioLaLlave ? sinSalir.filter(({ ruta }) => ruta === CONTEOS) : [];
  // De que se abrió una copia no espera nada nadie.
  const faltaba = sinSalir.some(
    uno => !uno.ruta.startsWith('/v1/vistas/') && !conteos.includes(uno),
  );
  if (conteos.length === 0) {
    await borrarTodo();
    return faltaba ? SE_FUE + SIN_SALIR : SE_FUE;
  }
  await dejarSoloConteos(emparejado, conteos);
  return `${SE_FUE} ${CON_CONTEOS}${faltaba ? SIN_DECIDIR : ''}`;
}

/** `alPerderlo`: qué se enseña cuando ya no entra. */
export const crearHablar =
  (emparejado: Emparejado, alPerderlo: (frase: string) => void): Hablar =>
  async (metodo, ruta, cuerpo) => {
    try {
      return await pedir(emparejado.acceso, metodo, ruta, cuerpo);
    } catch (error) {
      if (!(error instanceof Negado) || error.codigo !== 401) throw error;
      alPerderlo(await salirse(emparejado, error.razon === 'cambio_llave'));
      throw new SinAcceso(SE_FUE);
    }
  };
