// El marco de las escenas que recorren una pantalla como una persona: abren, pican, leen lo que dice y la
// fotografían. Lo que cambian fuera de la página lo anota él y lo deja como estaba, pase lo que pase; la
// página, la que sigue la recibe recién cargada.

import type { VisorRecord } from '../app/cimientos/panel/comun/registro.ts';
import { foto as delPanel } from '../app/cimientos/panel/principal/ejemplo.ts';
import { conGuarda, crearDice, type Dice } from './decir.ts';
import { PANEL } from './ejemplo_panel.ts';
import { enLaAbierta } from './ejemplos.ts';
import { type Corrida, type Escena, hasta, type Leido, lee, type Sufijo } from './escena.ts';

export interface Marco extends Corrida {
  /** Un renglón de la revisión, con la etiqueta de la escena. */
  dice: Dice;
  /** Otro renglonero, para una escena que habla de varios temas. */
  crearDice(etiqueta: string): Dice;
  /** Todo lo que se revisa del diseño donde se está. */
  revisa(lugar: string): Promise<void>;
  /**
   * Cambia lo que contesta un tema mientras dura la escena:
   *
   *   pon(delRespaldo, { estado: 'al_dia' });
   */
  pon<T extends object>(ejemplo: T, cambio: Partial<T>): void;
  /** Pinta el panel de ejemplo con esos cambios, como lo contestaría el proceso principal. */
  panel(cambio?: Partial<VisorRecord>): Promise<void>;
  /** Espera a que algo sea cierto en la página; la revisión que sigue dice si lo fue. */
  hasta(expresion: string, tope?: number): Promise<boolean>;
  lee(selector: string): Promise<Leido | null>;
  /** Corre una parte; si se corta, lo dice y sigue la otra. */
  parte(nombre: string, pasos: () => Promise<unknown>): Promise<void>;
}

interface DeQuien {
  /** También el de sus fotos y sus renglones, si no se dice otra cosa. */
  nombre: string;
  etiqueta?: string;
  /** Empieza sin auditoría abierta: las pantallas de la entrada. */
  sinAuditoria?: true;
}

/**
 *   export const legajo = recorrido({ nombre: 'legajo' }, async ({ panel, clicEn, dice, lee, revisa, foto }) => {
 *     await panel({ ... });
 *     await clicEn('#lista-revisar .plegable-boton');
 *     const visto = await lee('#revisar-filas');
 *     dice(visto?.texto.startsWith('Arqueo'), `primero lo que espera (${visto?.texto.slice(0, 80)})`);
 *     await revisa('«Para revisar», con un papel');
 *     await foto('legajo-revisar');
 *   });
 */
export const recorrido = (
  { nombre, etiqueta = nombre, sinAuditoria }: DeQuien,
  pasos: (marco: Marco) => Promise<unknown>,
): Escena => ({
  nombre,
  async tomar(corrida) {
    const { js, aire, controles } = corrida;
    const dice = crearDice(etiqueta);
    const regresar: (() => void)[] = [];
    const pon = <T extends object>(ejemplo: T, cambio: Partial<T>) => {
      // Entero: lo que se pica en la escena también lo cambia.
      const sinNada = Object.fromEntries(Object.keys(cambio).map(clave => [clave, undefined]));
      const antes = { ...sinNada, ...ejemplo };
      regresar.push(() => Object.assign(ejemplo, antes));
      Object.assign(ejemplo, cambio);
    };
    const marco: Marco = {
      ...corrida,
      dice,
      crearDice,
      pon,
      async revisa(lugar) {
        await aire(lugar);
        await controles(lugar);
      },
      async panel(cambio = {}) {
        pon(delPanel, { visor: { ...PANEL, ...cambio } });
        await js('varemo.visor().then(pintarVisor)');
      },
      hasta: (expresion, tope) => hasta(js, expresion, tope),
      lee: selector => lee(js, selector),
      parte: (cual, partes) => conGuarda(dice, partes, `${cual}: se cortó`),
    };
    const todo = async () => {
      await conGuarda(dice, () => pasos(marco));
      for (const uno of regresar.reverse()) uno();
    };
    await (sinAuditoria ? todo() : enLaAbierta(js, todo));
  },
});

export { enLasDos } from './escena.ts';
export type { Sufijo };
