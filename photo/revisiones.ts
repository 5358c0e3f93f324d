// Las revisiones de diseño que una escena pide en un lugar: corren en la página y dicen su renglón.
import { TAMANOS } from '../app/cimientos/marco/comun/letra.ts';
import type { Ventana } from '../escritorio/tipos.ts';
import { crearDice, mensajeDe } from './decir.ts';
import { hasta, type Js } from './pagina.ts';

type Revisa = (donde: string) => Promise<void>;
type RevisaYDa = (donde: string, opciones?: { callado?: boolean }) => Promise<string[]>;

/** Lo que recibe cada escena para revisar donde está. */
export interface SceneTools {
  /** Botones, opciones, contornos, flechas, círculos, letra y rutas; y con él, `botones` y `parrafos`. */
  diseno: Revisa;
  /** El aire de la página y, con él, todo `diseno`. */
  aire: Revisa;
  controles: Revisa;
  botones: RevisaYDa;
  parrafos: RevisaYDa;
}

export interface Revisiones extends SceneTools {
  /** El aire en los tres tamaños de letra. */
  aireTres: Revisa;
}

interface Piezas {
  js: Js;
  ventana: Pick<Ventana, 'ponerZoom'>;
  /** Cuánto agranda el tamaño de letra de la ventana. */
  zoom(): number;
}

export function crearRevisiones({ js, ventana, zoom }: Piezas): Revisiones {
  let enTres = false;

  const vistos = (malos: string[], cuantos = malos.length) =>
    malos.length ? ` (${malos.slice(0, cuantos).join('; ')})` : '';
  const seCorto = (error: unknown) => [`se cortó la revisión: ${mensajeDe(error)}`];
  const buscar = (que: string) => js<string[]>(`fotografo.${que}()`).catch(seCorto);

  const revisa =
    (etiqueta: 'botones' | 'parrafos', regla: string): RevisaYDa =>
    async (donde, { callado = false } = {}) => {
      const malos = await buscar(etiqueta);
      if (!callado) crearDice(etiqueta)(!malos.length, `${donde}: ${regla}${vistos(malos, 6)}`);
      return malos;
    };
  const botones = revisa(
    'botones',
    'lo secundario en azul bajito, lo que quita en rojo bajito, ningún botón blanco y uno principal; en una hoja, juntos a la derecha y el principal al último',
  );
  const parrafos = revisa(
    'parrafos',
    'párrafos de cinco renglones a lo más y ninguna lista de más de cinco cosas con comas',
  );

  async function controles(donde: string): Promise<void> {
    const malos = await js<string[]>('fotografo.controles()');
    crearDice('controles')(
      !malos.length,
      `${donde}: ningún control del sistema a la vista${vistos(malos)}`,
    );
  }

  async function diseno(donde: string): Promise<void> {
    const malos = await buscar('diseno');
    crearDice('diseno')(
      !malos.length,
      `${donde}: botones, opciones, contornos, flechas en vector, círculos, letra y rutas, como dice la guía${vistos(malos, 8)}`,
    );
    await botones(donde);
    await parrafos(donde);
  }

  async function aire(donde: string): Promise<void> {
    const { textos, tarjetas, malos } = await js<{
      textos: number;
      tarjetas: number;
      malos: string[];
    }>('fotografo.aire()').catch(error => ({ textos: 0, tarjetas: 0, malos: seCorto(error) }));
    crearDice('aire')(
      !malos.length,
      `${donde}: interlineado de 1.5, .75em entre párrafos, nada justificado, nada encimado ni fuera de su tarjeta (${textos} textos, ${tarjetas} tarjetas)${vistos(malos, 10)}`,
    );
    if (!enTres) await diseno(donde);
  }

  /** Acaba cuando la página ya se acomodó a ese tamaño. */
  async function agrandar(factor: number): Promise<void> {
    await ventana.ponerZoom(factor);
    if (!(await hasta(js, `Math.abs(devicePixelRatio - ${factor}) < 0.001`)))
      throw new Error(`la letra no llegó a ${Math.round(factor * 100)} %`);
    await js('fotografo.esperarPintado()');
  }

  async function aireTres(donde: string): Promise<void> {
    enTres = true;
    try {
      for (const { texto, factor } of Object.values(TAMANOS)) {
        await agrandar(factor);
        await aire(`${donde}, con la letra ${texto} (${Math.round(factor * 100)} %)`);
      }
    } finally {
      enTres = false;
      await agrandar(zoom());
    }
    await diseno(donde);
  }

  return { diseno, aire, controles, botones, parrafos, aireTres };
}
