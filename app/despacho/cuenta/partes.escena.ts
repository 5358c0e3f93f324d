// «Tu cuenta» y «Tu equipo» como empiezan de verdad, con sus partes cerradas: lo que ya dice cada título, y que lo que
// lleva a una parte abra sólo ésa.

import { enLasDos, type Marco, recorrido } from '../../../photo/marco.ts';
import { foto as deLaNube } from '../../cimientos/nube/principal/ejemplo.ts';
import { avisoDe, resumenBoton } from '../../fila/capacidad/comun/vista.ts';
import { CAPACIDAD, COMERCIAL } from '../../fila/capacidad/principal/ejemplo.ts';
import { aviso } from '../../fuentes/ligas/comun/aviso.ts';
import { foto as deLaGente } from '../gente/principal/ejemplo.ts';

const ONEDRIVE = 'OneDrive del despacho';
type Cual = 'cuenta' | 'equipo';

/** Las partes que se ven en la hoja, como se leen sin abrirlas. */
const partes = ({ js }: Marco, hoja: Cual) =>
  js(
    cual =>
      [...document.querySelectorAll<HTMLElement>(`#${cual}-cuerpo > .parte-hoja`)]
        .filter(una => una.checkVisibility())
        .map(parte => {
          // These helpers live inside the callback because they measure elements of the page,
          // where the whole function does its work.
          const caja = (uno: Element) => uno.getBoundingClientRect();
          // Direct children only: a part may hold other buttons of the same kind further in, and
          // those don't speak for it.
          const boton = parte.querySelector(':scope > .parte-titulo > .parte-boton')!;
          const titulo = boton.querySelector('h3')!;
          const icono = boton.querySelector<SVGElement>(':scope > svg.icono');
          const flecha = caja(boton.querySelector('.flecha')!);
          // Divides the height without padding by the line height. A box 44 high with 4 above and
          // 4 below and lines of 18 gives 36 / 18 = 2 lines. When the line height is "normal" it
          // can't be read as a number, and 18 is used.
          const renglones = (uno: Element) => {
            const { lineHeight, paddingTop, paddingBottom } = getComputedStyle(uno);
            const aire = Number.parseFloat(paddingTop) + Number.parseFloat(paddingBottom);
            return Math.round((caja(uno).height - aire) / (Number.parseFloat(lineHeight) || 18));
          };
          // Closed takes two things: the button says so and the body isn't visible. The symbol
          // counts only if it ends before the title begins, and a chip is whole only if it takes
          // one line and stops short of the arrow, with one pixel of slack for rounding.
          return {
            titulo: titulo.textContent!,
            cerrada:
              boton.ariaExpanded === 'false' &&
              !parte.querySelector(':scope > .parte-cuerpo')!.checkVisibility(),
            icono:
              icono && caja(icono).right <= caja(titulo).left + 1 ? icono.dataset.icono! : null,
            entero: renglones(titulo) === 1,
            chips: [...boton.querySelectorAll('.chip')].map(chip => ({
              texto: chip.textContent!,
              amarilla: chip.matches('.warn, .espera'),
              entera: renglones(chip) === 1 && caja(chip).right <= flecha.left + 1,
            })),
          };
        }),
    hoja,
  );
type Parte = Awaited<ReturnType<typeof partes>>[number];

/**
 * Reads like `Tu papel [Falta tu papel]`; with no chips, just the title.
 */
const dicha = ({ titulo, chips }: Parte) =>
  titulo + (chips.length ? ` [${chips.map(({ texto }) => texto).join(' · ')}]` : '');
/**
 * A part that isn't there gives an empty list, so the check that uses it fails with its own
 * message instead of breaking.
 */
const deParte = (todas: readonly Parte[], titulo: string) =>
  todas.find(una => una.titulo === titulo)?.chips ?? [];
const abiertas = (todas: readonly Parte[]) =>
  todas.filter(({ cerrada }) => !cerrada).map(({ titulo }) => titulo);

/** Pica el título de una parte, y la trae a la vista. */
const pica = ({ js }: Marco, hoja: Cual, titulo: string) =>
  js(
    (cual, suyo) => {
      // The title must match in full, and the part must exist: there is no way out if it isn't
      // found.
      const boton = [
        ...document.querySelectorAll<HTMLElement>(
          `#${cual}-cuerpo > .parte-hoja > .parte-titulo > .parte-boton`,
        ),
      ].find(uno => uno.querySelector('h3')!.textContent === suyo)!;
      // Opening comes first because it changes the height of the sheet; scrolling before it could
      // leave the part out of place.
      boton.click();
      boton.scrollIntoView({ block: 'start' });
    },
    hoja,
    titulo,
  );

/** Las pastillas de una parte llegan después que ella: espera a que ninguna siga revisándose. */
async function abrirCuenta({ js, hasta }: Marco): Promise<void> {
  await js('abrirCuenta()');
  await hasta(`!document.querySelector('#cuenta-cuerpo').textContent.includes('Revisando')`);
}

const cerrar = ({ clicEn }: Marco, hoja: Cual) =>
  clicEn(`#${hoja} .hoja-cabeza [aria-label="Cerrar"]`);

/** «Arriba» y «Abajo» salen sólo si la hoja mide más del doble de lo que enseña. */
async function saltosSiHacenFalta({ dice, hasta }: Marco, hoja: Cual): Promise<void> {
  // The comparison is done first and its result is matched against whether the buttons are seen,
  // so it fails both ways. With 700 in view, a sheet of 1500 must have them, since it passes 1400,
  // and one of 1300 must not.
  const bien = `(({ scrollHeight, clientHeight }) => scrollHeight > 2 * clientHeight ===
    document.querySelector('#${hoja} .saltos-hoja').checkVisibility())(document.querySelector('#${hoja}-cuerpo'))`;
  dice(await hasta(bien, 5000), '«Arriba» y «Abajo», sólo si la hoja es larga');
}

/** Lo que se lee sin el color fuerte; el gris es de las notas y de los rótulos que acompañan. */
const grises = ({ js }: Marco, hoja: Cual) =>
  js(cual => {
    const cuerpo = document.querySelector(`#${cual}-cuerpo`)!;
    // The strong color is taken from a title on the sheet itself, not written here, so the check
    // follows whatever theme is in use.
    const fuerte = getComputedStyle(cuerpo.querySelector('.parte-boton h3')!).color;
    // What is allowed to be in another color. It is looked up with `closest`, so everything inside
    // one of these elements is let through as well.
    const acompana = `button, summary, code, .chip, .cuenta-aviso, .mensaje-campo, .es-error,
      .como-cuerpo, .nota-papel, .limite-fila > span, .persona-fila:not(.titular-fila) .detalle,
      :is(.tu-nombre, .reparto-lista, .acceso-renglon) .detalle,
      .capacitacion-curso .detalle-trabaja`;
    // Walks the text nodes, not the elements, so each piece is judged by the element that directly
    // holds it. Blank and hidden text is skipped.
    const paseo = document.createTreeWalker(cuerpo, NodeFilter.SHOW_TEXT);
    // A set, so that the same class with the same first 50 characters is reported once.
    const hallados = new Set<string>();
    while (paseo.nextNode()) {
      const { textContent, parentElement: padre } = paseo.currentNode;
      if (!textContent?.trim() || !padre?.checkVisibility() || padre.closest(acompana)) continue;
      if (getComputedStyle(padre).color !== fuerte)
        hallados.add(`${padre.className}: ${textContent.trim().slice(0, 50)}`);
    }
    return [...hallados];
  }, hoja);

async function abrirTodas({ js }: Marco, hoja: Cual): Promise<void> {
  // Picks just those that say they are closed; a click on an open one would close it. The list is
  // made before the first click, so a button created by opening another isn't included.
  await js(
    cual =>
      document
        .querySelectorAll<HTMLElement>(`#${cual}-cuerpo .parte-boton[aria-expanded="false"]`)
        .forEach(boton => void boton.click()),
    hoja,
  );
}

/** Cerrada, en la ventana de siempre y en la más chica con la letra más grande. */
async function enteras(marco: Marco, hoja: Cual, nombre: string): Promise<void> {
  // Measured again in each window, because a title that fits in one line in the wide one may break
  // in the narrow one.
  await enLasDos(marco, async sufijo => {
    const partidas = (await partes(marco, hoja))
      .filter(({ entero, chips }) => !entero || chips.some(({ entera }) => !entera))
      .map(dicha);
    marco.dice(
      partidas.length === 0,
      `${nombre}${sufijo}: cada título en un renglón, con su pastilla entera y sin tocar la flecha (${partidas.join('; ')})`,
    );
    await marco.revisa(`${nombre}, plegada${sufijo}`);
    await marco.foto(`aj-${hoja}-plegada${sufijo}`);
  });
}

async function laCuenta(marco: Marco): Promise<void> {
  const { js, dice, revisa, foto } = marco;
  await abrirCuenta(marco);
  const todas = await partes(marco, 'cuenta');
  // The minimum of ten keeps an empty sheet from passing: with no parts, none would be open
  // either.
  dice(
    todas.length >= 10 && abiertas(todas).length === 0,
    `las ${todas.length} partes de Tu cuenta empiezan cerradas (${abiertas(todas)})`,
  );
  const iconos = todas.map(({ icono }) => icono);
  // One repeated symbol is tolerated: with 19 parts, 18 different ones are enough. A missing
  // symbol comes as null and fails the first condition.
  dice(
    iconos.every(Boolean) && new Set(iconos).size >= todas.length - 1,
    `cada una con su símbolo a la izquierda (${iconos.join(', ')})`,
  );
  const [claude, onedrive, papel] = ['Tu cuenta de Claude', ONEDRIVE, 'Tu papel'].map(una =>
    deParte(todas, una),
  );
  // Claude's chip is compared only by its beginning, since the rest may vary. The other two must
  // say exactly what is missing and be yellow, and each must be the first chip of its part.
  dice(
    claude?.[0]?.texto.startsWith('Conectada') &&
      onedrive?.[0]?.texto === 'Falta la aplicación' &&
      onedrive[0].amarilla &&
      papel?.[0]?.texto === 'Falta tu papel' &&
      papel[0].amarilla,
    `sin abrirlas ya dicen lo que hay que saber, y en amarillo lo que falta: ${todas.map(dicha).join('; ')}`,
  );
  await saltosSiHacenFalta(marco, 'cuenta');
  await enteras(marco, 'cuenta', 'Tu cuenta');

  await pica(marco, 'cuenta', ONEDRIVE);
  const una = abiertas(await partes(marco, 'cuenta'));
  dice(una.join() === ONEDRIVE, `picar una abre sólo ésa (${una})`);
  await revisa('Tu cuenta, OneDrive abierto');
  await foto('aj-cuenta-una-abierta');
  // Closes with one part open and comes back, to see that the sheet doesn't remember it.
  await cerrar(marco, 'cuenta');
  await abrirCuenta(marco);
  const deNuevo = abiertas(await partes(marco, 'cuenta'));
  dice(deNuevo.length === 0, `y al volver a abrir la hoja empiezan cerradas (${deNuevo})`);

  await abrirTodas(marco, 'cuenta');
  // Read with everything open because hidden text isn't examined: closed, the contents of the
  // parts would go unseen.
  const suyos = await grises(marco, 'cuenta');
  dice(suyos.length === 0, `abiertas, lo que se lee va en el color fuerte (${suyos.join(' | ')})`);
  await cerrar(marco, 'cuenta');

  await abrirCuenta(marco);
  await pica(marco, 'cuenta', 'Tu papel');
  await marco.clicEn('.tu-papel-elegir button');
  const elige = await js(() => {
    // Being visible isn't enough, since a row further down the sheet is too: its top must also lie
    // above the lower edge of the window.
    const fila = document.querySelector('#cuenta-cuerpo .titular-fila');
    return fila?.checkVisibility() && fila.getBoundingClientRect().top < innerHeight;
  });
  dice(elige, '“Elegir mi papel” lleva al renglón del titular, en «Personas del despacho»');
  await cerrar(marco, 'cuenta');
}

async function elEquipo(marco: Marco): Promise<void> {
  const { js, dice, hasta } = marco;
  await js('abrirEquipo()');
  // The sheet opens before its contents arrive; a capacity row is the sign that there are chips to
  // read.
  await hasta(`document.querySelector('#equipo .capacidad-fila')`);
  const todas = await partes(marco, 'equipo');
  dice(
    todas.length >= 3 && abiertas(todas).length === 0 && todas.every(({ icono }) => icono),
    `las partes de Tu equipo, cerradas y con su símbolo: ${todas.map(dicha).join('; ')}`,
  );
  const caben = deParte(todas, 'Cuánto puede hacer tu equipo');
  // The first chip gives the number of people and the rest what they lack. With nothing lacking
  // `faltan` is empty and passes; any chip that is there must be yellow.
  const [cuantas, ...faltan] = deParte(todas, 'Quién hace qué');
  const compu = deParte(todas, 'Esta compu').map(({ texto }) => texto);
  // The anchored pattern demands a single capacity chip, because two would be joined with a comma.
  // For this computer any of its possible states will do.
  dice(
    /^Caben unos \d+ papeles a la semana$/.test(caben.map(({ texto }) => texto).join()) &&
      /^\d+ personas?$/.test(cuantas?.texto ?? '') &&
      faltan.every(({ amarilla }) => amarilla) &&
      /corriendo|en fila|noche|Sin papeles/.test(compu.join()),
    'sin abrirlas dicen cuántos papeles caben, cuántas personas son y qué les falta, y qué hace esta compu',
  );
  await saltosSiHacenFalta(marco, 'equipo');
  await enteras(marco, 'equipo', 'Tu equipo');
  await abrirTodas(marco, 'equipo');
  const suyos = await grises(marco, 'equipo');
  dice(suyos.length === 0, `abiertas, lo que se lee va en el color fuerte (${suyos.join(' | ')})`);
  await cerrar(marco, 'equipo');
}

/**
 * What the button says, the sheet and part it leads to, the button's selector and, optionally,
 * something inside the part that must be in view instead of its title.
 */
type Lleva = [que: string, hoja: Cual, parte: string, donde: string, adentro?: string];
const LIGAS = '#aviso-ligas .boton-acento';

async function loQueLleva(marco: Marco): Promise<void> {
  const { js, dice, hasta, panel, pon, foto } = marco;
  /** Lo que hace el botón, esté donde esté, y cómo queda la hoja. */
  const sigue = async ([que, hoja, parte, donde, adentro = '']: Lleva) => {
    // Clicked from within the page, without bringing the button into view first.
    await js(cual => document.querySelector<HTMLElement>(cual)!.click(), donde);
    // Exactly one part must be open, the one named, and its top must fall within the sheet. With
    // the sheet from 100 to 700, a top from 98 up to just under 680 is accepted. When `adentro` is
    // given, the last match inside the part is what gets measured.
    const como = `(([hoja, parte, adentro]) => {
      const cuerpo = document.querySelector('#' + hoja + '-cuerpo');
      const abiertas = [...cuerpo.querySelectorAll('.parte-boton[aria-expanded="true"]')];
      const suya = abiertas.find(una => una.querySelector('h3').textContent === parte)?.closest('.parte-hoja');
      const llega = adentro ? [...suya?.querySelectorAll(adentro) ?? []].at(-1) : suya;
      if (!llega?.checkVisibility()) return false;
      const [{ top }, caja] = [llega, cuerpo].map(uno => uno.getBoundingClientRect());
      return abiertas.length === 1 && top >= caja.top - 2 && top < caja.bottom - 20;
    })(${JSON.stringify([hoja, parte, adentro])})`;
    dice(
      await hasta(como),
      `${que} abre sólo «${parte}», y a la vista (${abiertas(await partes(marco, hoja))})`,
    );
  };
  // Draws the panel again with a different reason each time, because the notice and where its
  // button leads depend on it. It closes the sheet afterwards, so the next reason starts from the
  // panel.
  const conLigas = async (motivo: string, que: string, adentro?: string) => {
    await panel({ ligas: aviso(motivo, null) });
    await sigue([que, 'cuenta', ONEDRIVE, LIGAS, adentro]);
    await cerrar(marco, 'cuenta');
  };

  await panel({
    capacidad: avisoDe(CAPACIDAD.falta, { trabajo: COMERCIAL, ejercicio: null }),
    capacidadBoton: resumenBoton(CAPACIDAD.falta),
  });
  await sigue(['“Ver qué hacer”', 'equipo', 'Cuánto puede hacer tu equipo', '#ver-capacidad']);
  await cerrar(marco, 'equipo');
  await conLigas('sin_permiso', '“Conectar OneDrive”');
  // Here arriving at the part isn't enough: the steps must be unfolded, and it is their block that
  // has to be in view.
  await conLigas('sin_aplicacion', '“Ver los pasos” de la aplicación', 'details[open]');
  await conLigas('no_en_su_onedrive', '“Ver los pasos” para compartir', 'details[open]');
  await sigue([
    ...(['“Cambias de cuenta al terminar”', 'cuenta', 'Tu cuenta de Claude'] as const),
    '#aviso-cuenta',
  ]);
  await foto('aj-lleva-a-su-parte');
  await cerrar(marco, 'cuenta');

  // Left for the end because it takes the office away from the account, and the earlier buttons
  // lead to parts checked with it connected.
  pon(deLaNube, { cuenta: 'sin-nube' });
  await sigue(['“Abrir Tu cuenta”', 'cuenta', 'Conectar con mi despacho', '#vacio-cuenta']);
  await foto('aj-conectar');
}

export const lasPartes = recorrido({ nombre: 'partes', etiqueta: 'aj' }, async marco => {
  // Without a chosen role there is a “Falta tu papel” chip to check and a button that leads to the
  // holder's row.
  marco.pon(deLaGente, { papelSinElegir: true });
  // Set before any of the three stretches opens a sheet, since they all count on finding the parts
  // closed.
  await marco.js(() => {
    window.fotoPartesCerradas = true;
  });
  await marco.parte('Tu cuenta', () => laCuenta(marco));
  await marco.parte('Tu equipo', () => elEquipo(marco));
  await marco.parte('lo que lleva a una parte', () => loQueLleva(marco));
});
