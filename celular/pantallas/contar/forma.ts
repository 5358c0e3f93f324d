// Con qué se escribe lo que se contó: sus campos, su foto y el botón que lo manda.

import { con, nodo, type Quiza } from '../../../app/cimientos/piezas/renderer/nodo.ts';
import { citado } from '../../../app/cimientos/texto/comun/comillas.ts';
import type { Copia, Toma } from '../../copia/leer.ts';
import { type Conteo, NO_SE_GUARDO } from '../../copia/registros.ts';
import { olvidarBorrador, recordar } from '../../marco/borradores.ts';
import { botones, decir, principal, segundo } from '../../marco/piezas.ts';
import { ahoraEnTexto } from '../../marco/reloj.ts';
import { fotoChica } from '../foto.ts';
import { elOrigen } from '../memoria.ts';

export function campo(etiqueta: string, modo: 'decimal' | 'numeric' | 'text' = 'text') {
  const suyo = Object.assign(nodo('input'), { type: 'text', autocomplete: 'off', maxLength: 160 });
  suyo.inputMode = modo;
  return { suyo, caja: con(nodo('label', 'campo'), etiqueta, suyo), dice: () => suyo.value.trim() };
}
export type Campo = ReturnType<typeof campo>;

class FotoMala extends Error {}

/** La cámara del celular, o una foto que ya se tomó. */
function conFoto() {
  const archivo = Object.assign(nodo('input'), { type: 'file', accept: 'image/*', hidden: true });
  const boton = segundo('Tomar foto', () => archivo.click());
  archivo.addEventListener('change', () => {
    boton.textContent = archivo.files?.[0] ? 'Con foto: cambiarla' : 'Tomar foto';
  });
  return {
    async elegida() {
      const suya = archivo.files?.[0];
      if (!suya) return null;
      return fotoChica(suya).catch(() => {
        archivo.value = '';
        boton.textContent = 'Tomar foto';
        throw new FotoMala('Esa foto no se pudo leer: tómala otra vez, o guárdalo sin foto.');
      });
    },
    boton: con(nodo('span', 'con-archivo'), boton, archivo),
  };
}

interface Forma {
  /** Como lo dice `cualCuenta`: con eso se recuerda lo que se escribió. */
  cual: string;
  campos: readonly Campo[];
  /** Lo que se ve; si no, los campos uno tras otro. */
  dentro?: readonly Quiza<HTMLElement>[];
  conteo: () => Omit<Conteo, 'toma' | 'cuando' | 'foto'> | { falta: string };
  /** Qué se contó y cuánto, en palabras. */
  dice: () => string;
  /** `sinRed`: sigue en el celular. */
  alMandarse: (sinRed: boolean) => void;
}

/** Una lista o una caja, a la vista de quien la cuenta. */
export interface SeCuenta {
  partes: HTMLElement[];
  /** Alguien más contó algo de ella. */
  alDia: (hoy: Toma) => void;
}

export const claveDe = ({ id }: Toma, cual: string): string => `${id}:${cual}`;

export function formaDe(
  copia: Copia,
  toma: Toma,
  { alMandarse, campos, conteo, cual, dentro = campos.map(({ caja }) => caja), dice }: Forma,
): HTMLElement {
  const mensaje = Object.assign(nodo('p', 'mensaje'), { role: 'status' });
  const foto = conFoto();
  const clave = claveDe(toma, cual);
  recordar(
    clave,
    campos.map(({ suyo }) => suyo),
    valores => elOrigen().escribir(toma.id, cual, valores),
  );
  /** Lo que se cambiara mientras sale se vería como contado, y salió lo de antes. */
  const detener = (si: boolean) => {
    guardar.disabled = si;
    for (const { suyo } of campos) suyo.readOnly = si;
  };
  const guardar = principal('Guardar', async () => {
    const dicho = conteo();
    if ('falta' in dicho) return decir(mensaje, dicho.falta, 'error');
    detener(true);
    const cuando = ahoraEnTexto();
    const salio = await foto
      .elegida()
      .then(suya =>
        elOrigen().contar(
          copia.vista,
          { toma: toma.id, cuando, ...dicho, ...(suya && { foto: suya }) },
          `${dice()}, en ${citado(toma.titulo)}`,
        ),
      )
      .catch(error => ({ error: error instanceof FotoMala ? error.message : NO_SE_GUARDO }));
    detener(false);
    if ('error' in salio) return decir(mensaje, salio.error, 'error');
    olvidarBorrador(clave);
    alMandarse(salio.sin_red === true);
  });
  return con(nodo('div', 'forma'), ...dentro, mensaje, botones(foto.boton, guardar));
}
