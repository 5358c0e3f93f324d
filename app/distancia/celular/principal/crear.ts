// Lo que la página pide de los celulares: un código, cuáles hay, y quitarles el acceso.
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { MINUTO, SEGUNDO } from '../../../cimientos/nucleo/principal/reloj.ts';
import { LIMITE_MS } from '../../../cimientos/programas/principal/preguntar.ts';
import { ultimoJson } from '../../../cimientos/programas/principal/respuesta.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { qrSvg } from '../comun/codigo.ts';
import { type PhoneListView, type PhonePairing, paraLaLista } from '../comun/lista.ts';
import type { celular } from '../comun/puente.ts';

export const ID = /^cel_[0-9a-f]{32}$/;
/** Lo que sirve un código. */
const SIRVE = 10 * MINUTO;

export interface Piezas extends Pick<Base, 'programa'> {
  hayNube: () => Promise<boolean>;
  /** Con la llave nueva, todas las copias se publican otra vez. */
  cambioLaLlave: () => void;
  avisar: () => Promise<unknown>;
  /** Se supo que la persona ya tiene un celular que entra, o que ya no. */
  alCambiarMio: () => unknown;
  luego?: (ms: number, tarea: () => unknown) => unknown;
}

export interface Celulares {
  respuestas: Respuestas<typeof celular>;
  /** La persona tiene un celular que todavía entra, como se supo la última vez; null si no se ha sabido. */
  hayMio(): boolean | null;
  revisar(): Promise<PhoneListView>;
}

export function crearCelulares(piezas: Piezas): Celulares {
  const luego = piezas.luego ?? ((ms, tarea) => setTimeout(tarea, ms).unref());
  let celularMio: boolean | null = null;

  /** Lo que contestó el programa; si no dijo nada, esa frase. */
  async function correr(args: string[], siNo: string): Promise<Record<string, unknown>> {
    const { salida } = await piezas.programa('celular.py', [...args, '--json'], {
      limite: LIMITE_MS,
    });
    const dicho = ultimoJson(salida);
    return esRegistro(dicho) ? dicho : { error: siNo };
  }
  const fallo = ({ error }: Record<string, unknown>) =>
    error === undefined || error === null ? null : { error: String(error) };

  async function celulares(): Promise<PhoneListView> {
    if (!(await piezas.hayNube())) return paraLaLista({});
    const dicho = await correr(['lista'], 'No se pudieron leer tus celulares.');
    const vista = paraLaLista(dicho as PhonePairing);
    const tiene = vista.error ? celularMio : vista.mios.some(({ quitar }) => quitar);
    if (tiene !== celularMio) {
      celularMio = tiene;
      piezas.alCambiarMio();
    }
    return vista;
  }

  return {
    hayMio: () => celularMio,
    revisar: celulares,
    respuestas: {
      async emparejarCelular() {
        // La página cuenta lo que le queda con el reloj de esta compu, que puede no ir con el de la nube.
        const vence = new Date(Date.now() + SIRVE).toISOString();
        const dicho = await correr(['emparejar'], 'No se pudo pedir el código; intenta otra vez.');
        const error = fallo(dicho);
        if (error) return error;
        const copiar = typeof dicho.liga === 'string' ? dicho.liga : null;
        const direccion = (copiar?.split('#')[0] ?? '').replace(/^https?:\/\//, '');
        return { qr: qrSvg(dicho.qr), vence, copiar, direccion };
      },
      celulares,
      async quitarCelular(id) {
        if (!ID.test(String(id))) return { error: 'No encontré ese celular.' };
        const dicho = await correr(['quitar', '--id', id], 'No se pudo quitar; intenta otra vez.');
        return fallo(dicho) ?? { ok: true };
      },
      async cambiarLlave() {
        const dicho = await correr(['llave'], 'No se pudo cambiar la llave; intenta otra vez.');
        const error = fallo(dicho);
        if (error) return error;
        piezas.cambioLaLlave();
        luego(2 * SEGUNDO, () => piezas.avisar().catch(() => {}));
        const { celulares_quitados, epoca } = dicho;
        return { ok: true, epoca: Number(epoca), quitados: Number(celulares_quitados) || 0 };
      },
    },
  };
}
