// Un bloque de la firma como lo recorre una escena: se pinta solo, se lleva a la vista y se lee renglón por renglón.
import type { VisorRecord } from '../app/cimientos/panel/comun/registro.ts';
import { verFirma } from '../app/firma/antes/comun/partes.ts';
import { COPIA } from './ejemplo_copia.ts';
import type { Marco } from './marco.ts';

/** Lo que contestaría el calendario; lo que no traiga, no sale. */
type Calendario = Readonly<Record<string, unknown>>;

export interface RenglonLeido {
  /** Su `data-tipo`, o lo que lo distinga. */
  tipo: string;
  titulo: string;
  tema: string;
  chip: string;
  tono: string;
  texto: string;
  /** Las etiquetas en negritas de sus líneas. */
  etiquetas: string[];
  /** El nombre del documento que cita. */
  fuente: string | null;
  /** Lo que trae plegado. */
  plegados: { dice: string; abierto: boolean }[];
  botones: string[];
}

export interface BloqueLeido {
  titulo: string;
  /** Una sección lleva su dibujo junto a su nombre. */
  icono: boolean;
  nota: string;
  filas: RenglonLeido[];
  verMas: string | null;
  /** Los botones del bloque mismo. */
  abajo: string[];
}

export const igual = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b);

/** Sólo lo que se ve; null si el bloque no se ve. */
const leerEnLaPagina = (donde: string): BloqueLeido | null => {
  const bloque = document.querySelector<HTMLElement>(donde);
  if (!bloque?.checkVisibility()) return null;
  const dice = (uno?: Element | null) =>
    // biome-ignore lint/performance/useDomNodeTextContent: se lee lo que la persona ve.
    uno instanceof HTMLElement ? uno.innerText.replace(/\s+/g, ' ').trim() : '';
  const seVen = (de: Element, que: string) =>
    [...de.querySelectorAll(que)].filter(uno => uno.checkVisibility()).map(dice);
  const filas = [...bloque.querySelectorAll<HTMLElement>('.filas > .fila-lista')]
    .filter(fila => fila.checkVisibility())
    .map((fila): RenglonLeido => {
      const chip = fila.querySelector('.chip');
      const { tipo, componente, clave, id } = fila.dataset;
      return {
        tipo: tipo || componente || clave || id || '',
        titulo: dice(fila.querySelector('.nombre-papel')),
        tema: dice(fila.querySelector('.rubro-papel')),
        chip: dice(chip),
        tono: (chip?.className ?? '').replace(/\bchip\b/, '').trim(),
        texto: dice(fila.querySelector('.textos')),
        etiquetas: seVen(fila, '.textos > * > strong'),
        fuente: dice(fila.querySelector('.nombre-carpeta')) || null,
        plegados: [...fila.querySelectorAll('details')]
          .filter(uno => uno.checkVisibility())
          .map(uno => ({ dice: dice(uno.querySelector('summary')), abierto: uno.open })),
        botones: seVen(fila, '.bloque-botones button'),
      };
    });
  return {
    titulo: dice(bloque.querySelector('.parte-titulo, .plegable-nombre')),
    icono: Boolean(bloque.querySelector('.plegable-boton > .icono')),
    nota: seVen(bloque, ':scope > .nota, :scope > .plegable-cuerpo > .nota')[0] ?? '',
    filas,
    verMas: seVen(bloque, '.filas + [id^="ver-mas-"]')[0] ?? null,
    abajo: seVen(bloque, ':scope > .bloque-botones button'),
  };
};

/**
 *   const { pinta, leeBloque } = crearBloques(marco);
 *   await pinta('#firmar-cuadre', { cuadre_final: ejemplo() });
 *   const visto = await leeBloque('#firmar-cuadre');
 */
export function crearBloques({ js, panel, clicEn }: Marco) {
  const traer = (donde: string, block: ScrollLogicalPosition = 'start') =>
    js((cual, a) => document.querySelector(cual)!.scrollIntoView({ block: a }), donde, block);

  /** Con su sección abierta. */
  async function llegarA(donde: string): Promise<void> {
    const cerrada = await js(cual => {
      const seccion = document.querySelector(cual)!.closest('[data-seccion]:not([hidden])');
      const boton = seccion?.querySelector('.plegable-boton');
      return boton?.ariaExpanded === 'false' ? `#${seccion!.id} .plegable-boton` : null;
    }, donde);
    if (cerrada) await clicEn(cerrada);
    await traer(donde);
  }

  return {
    traer,
    leeBloque: (donde: string) => js(leerEnLaPagina, donde),
    async pinta(donde: string, suyo: Calendario, mas: Partial<VisorRecord> = {}): Promise<void> {
      await panel({ ...verFirma(suyo), ...mas });
      await llegarA(donde);
    },
    /** Lo mismo en la copia que mira el socio. */
    async pintaCopia(donde: string, suyo: Calendario, mas: Partial<VisorRecord> = {}) {
      await js('verDespacho()');
      await js(copia => window.pintarVisor(copia), { ...COPIA, ...verFirma(suyo, true), ...mas });
      await llegarA(donde);
    },
  };
}
