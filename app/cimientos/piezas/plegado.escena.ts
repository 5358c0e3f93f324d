// Nada largo está abierto solo: las correcciones de un papel, el título de una sección, «Cuáles · N» y el lugar donde
// la persona se quedó en los papeles de un rubro.

import { LARGO } from '../../../photo/ejemplo_largo.ts';
import { PANEL } from '../../../photo/ejemplo_panel.ts';
import { recorrido } from '../../../photo/marco.ts';
import type { Papel } from '../panel/comun/avance.ts';

/**
 * Its key is the link to the papers: each Papel below names its rubro by this same '500'.
 */
const BANCOS = { clave: '500', nombre: 'Efectivo en caja y bancos' };

/**
 * Five corrections are enough to fold the list, which shows three and leaves two behind “Ver 2
 * más”. Each one carries LARGO so that its own paragraph gets cut as well.
 */
const POR_CORREGIR: Papel = {
  rubro: '500',
  nombre: 'Planeación de prueba',
  estado: 'por_corregir',
  corrida: 'foto-al',
  corregir: [1, 2, 3, 4, 5].map(n => ({ n, que: `Corrección ${n}. ${LARGO}`, pendientes: [] })),
};

/**
 * Seven papers with the same rubro and note, so they can be told in a single “Cuáles · 7”. The
 * part that uses them later drops one to get 6, and another to get 5.
 */
const ESPERAN = Array.from({ length: 7 }, (_, i): Papel => {
  const nombre = `Papel que espera ${i + 1}`;
  return { rubro: '500', nombre, estado: 'espera', nota: 'Espera las balanzas' };
});

/**
 * Keys go up by 500: the first is '500', the second '1000' and the fourteenth '7000'.
 */
const RUBROS = Array.from({ length: 14 }, (_, i) => ({
  clave: String(500 * (i + 1)),
  nombre: `Rubro de prueba ${i + 1}`,
}));
/**
 * The first two rubros get 24 papers and the other twelve get one, 60 in all. Those two need the
 * length: the last part scrolls 900 px inside one and 500 px inside the other, and compares where
 * the view returns.
 */
const DE_RUBROS = RUBROS.flatMap(({ clave }, i) =>
  Array.from({ length: i < 2 ? 24 : 1 }, (_, n): Papel => {
    const nombre = `Papel ${clave}-${n + 1}`;
    return { rubro: clave, nombre, estado: 'pendiente', nota: LARGO };
  }),
);

const FILA = '#revisar-filas > [data-estado="por_corregir"]';
const LISTA = `${FILA} .correcciones-papel`;
const BARRA = '#lista-revisar .plegable-titulo';
const SU_BOTON = '#lista-revisar .plegable-boton';
/**
 * The quotes around the key are needed: a CSS attribute value that starts with a digit is not
 * valid without them.
 */
const rubro = (clave: string) => `[data-rubro="${clave}"] > .rubro`;

/**
 * All the parts run on the same page and in this order. The second one loads no data of its own:
 * it needs '#lista-revisar' still open with the papers of the first, and its first check fails
 * otherwise.
 */
export const plegado = recorrido({ nombre: 'plegado', etiqueta: 'al' }, async marco => {
  const { js, dice, panel, clicEn, hasta, revisa, foto, parte, app } = marco;
  // Keeps the rest of PANEL.avance and changes just its rubros and papers, with no corridas, so
  // what differs between two paints is what the part passed in.
  const con = (rubros: { clave: string; nombre: string }[], papeles: Papel[]) =>
    panel({ avance: { ...PANEL.avance!, rubros, papeles }, corridas: [] });
  const traer = (donde: string) =>
    js(cual => document.querySelector(cual)!.scrollIntoView({ block: 'start' }), donde);
  // ariaExpanded is text, or null when the attribute is missing, so just 'true' counts as open. If
  // the selector finds nothing this throws instead of answering false.
  const abierta = (boton = SU_BOTON) =>
    js(cual => document.querySelector(cual)!.ariaExpanded === 'true', boton);

  await parte('lo que se corrige', async () => {
    const { rubros, papeles } = PANEL.avance!;
    await con(rubros, [POR_CORREGIR, ...papeles]);
    await clicEn(SU_BOTON);
    // Takes all its measures in one trip to the page, so they belong to the same moment. At least
    // one correction must be visible, because the marker is read from the first visible one.
    const como = () =>
      js(
        (fila, cual) => {
          const lista = document.querySelector(cual)!;
          const todas = [...lista.children] as HTMLElement[];
          // Folded corrections stay in the list without being seen, so children alone would give 5
          // both folded and open. Counting the visible ones is what tells 3 from 5.
          const seVen = todas.filter(una => una.checkVisibility());
          const cuantas = (que: string) => seVen.filter(una => una.querySelector(que)).length;
          return {
            todas: todas.length,
            seVen: seVen.length,
            cortadas: cuantas('.cortado'),
            conVerMas: cuantas('.ver-mas-parrafo'),
            boton: lista.nextElementSibling?.textContent,
            alto: document.querySelector<HTMLElement>(fila)!.offsetHeight,
            vineta: getComputedStyle(seVen[0]!).display,
          };
        },
        FILA,
        LISTA,
      );
    const leido = (visto: object) => JSON.stringify(visto);
    const plegada = await como();
    // The button counts what is hidden, not the total: 5 corrections less 3 in view gives “Ver 2
    // más”.
    dice(
      plegada.todas === 5 && plegada.seVen === 3 && plegada.boton === 'Ver 2 más',
      `de cuatro correcciones en adelante, plegadas: se ven 3 y “Ver 2 más” (${leido(plegada)})`,
    );
    // The marker depends on the display of the li. If cutting the text changed it to something
    // other than 'list-item', the bullet would be lost, and this check would notice.
    dice(
      plegada.cortadas === 3 && plegada.conVerMas === 3 && plegada.vineta === 'list-item',
      `cada una, cortada, con su “Ver más” y su viñeta (${leido(plegada)})`,
    );
    await traer(FILA);
    await revisa('“Por corregir”, plegado');
    await foto('al-por-corregir');

    await clicEn(`${LISTA} + button`);
    const abiertas = await como();
    dice(
      abiertas.seVen === 5 && abiertas.cortadas === 5 && abiertas.boton === 'Ver menos',
      `“Ver 2 más” las enseña, cortadas, y dice “Ver menos” (${leido(abiertas)})`,
    );
    const alto = () =>
      js(cual => document.querySelector<HTMLElement>(`${cual} > li`)!.offsetHeight, LISTA);
    // The height has to be read before the click, since the check compares the same li cut and
    // then whole.
    const antes = await alto();
    await clicEn(`${LISTA} > :first-child .ver-mas-parrafo`);
    await traer(FILA);
    const menos = `${LISTA} > :first-child .ver-menos-parrafo`;
    const dicho = await js(cual => document.querySelector(cual)?.textContent, menos);
    const despues = await alto();
    dice(
      dicho === 'Ver menos' && despues > antes,
      `su “Ver más” la abre, con su “Ver menos” (${antes}, ${despues}, ${dicho})`,
    );
    await revisa('“Por corregir”, abierto');
    await foto('al-por-corregir-abierto');
    // Undoes both openings, the paragraph first and then the list, so the last measure can ask
    // again for 3 visible and 3 cut.
    await clicEn(menos);
    await clicEn(`${LISTA} + button`);
    const otra = await como();
    dice(
      otra.seVen === 3 && otra.cortadas === 3 && otra.boton === 'Ver 2 más',
      `y “Ver menos” lo deja como estaba (${leido(otra)})`,
    );
  });

  await parte('la barra de una sección', async () => {
    // Puts the section at the top and then goes down a little so its bar sticks. The step is 400
    // px or half the body, whichever is smaller: a body of 600 moves 300, one of 1200 moves 400.
    // Both scrolls are instant because the second starts from where the first ended.
    await js(() => {
      const visor = document.querySelector('#visor')!;
      document.querySelector('#lista-revisar')!.scrollIntoView({ behavior: 'instant' });
      const cuerpo = document.querySelector('#cuerpo-revisar')!;
      const top = Math.min(400, cuerpo.scrollHeight / 2);
      visor.scrollBy({ top, behavior: 'instant' });
    });
    await hasta(`document.querySelector('${BARRA}.pegado')`, 3000);
    /** A la izquierda de la barra, en el renglón de sus saltos si los trae. */
    const punto = () =>
      js(cual => {
        const barra = document.querySelector(cual)!;
        const saltos = barra.querySelector<HTMLElement>('.saltos')!;
        // A hidden '.saltos' has no box to measure, so the row is then the bar itself. With a row
        // at top 50 and height 30, the point falls at y 65; x is 40 px in from the left edge of
        // the bar.
        const renglon = (saltos.hidden ? barra : saltos).getBoundingClientRect();
        const x = Math.round(barra.getBoundingClientRect().left + 40);
        const y = Math.round(renglon.top + renglon.height / 2);
        // Gives the topmost element at that point, so 'adentro' is false if something else covers
        // the bar there, or if the point is outside the window and the answer is null.
        const hay = document.elementFromPoint(x, y);
        return {
          lugar: [x, y] as const,
          pegada: barra.matches('.pegado'),
          saltos: !saltos.hidden,
          adentro: barra.contains(hay),
          enBoton: hay?.closest('button') != null,
        };
      }, BARRA);
    const visto = await punto();
    dice(
      visto.adentro && (await abierta()),
      `el renglón de “Arriba” y “Abajo” es parte de la barra (${JSON.stringify(visto)})`,
    );
    await foto('al-barra-pegada');
    if (visto.saltos) await clicEn(`${BARRA} .salto`);
    dice(await abierta(), '“Arriba” lleva arriba, y no la cierra');
    // The point is measured again because the jump may have moved the bar, and the click that
    // follows goes by window coordinates, not by element.
    const { lugar } = await punto();
    await app.ventana.clic(...lugar);
    dice(!(await abierta()), 'picar lo demás de la barra la cierra');
    await js(cual => document.querySelector<HTMLElement>(cual)!.click(), BARRA);
    dice(await abierta(), 'y la vuelve a abrir');
    // Clicks the container itself, so the event's target is the gap and not one of its buttons.
    // The jumps are shown just for the click: click() runs its listeners before returning, so
    // 'hidden' can be put back right after.
    await js(cual => {
      const saltos = document.querySelector<HTMLElement>(`${cual} .saltos`)!;
      const { hidden } = saltos;
      saltos.hidden = false;
      saltos.click();
      saltos.hidden = hidden;
    }, BARRA);
    dice(await abierta(), 'el hueco entre “Arriba” y “Abajo” no la cierra: se pica sin querer');
    await app.ventana.mover(0, 0);
    await js('cerrarTodo()');
  });

  await parte('abierta con su título ya arriba', async () => {
    const { rubros, papeles } = PANEL.avance!;
    await con(rubros, papeles);
    const TITULO = '#visor-rubros .plegable-titulo';
    const comoEsta = () =>
      js(cual => {
        const titulo = document.querySelector(cual)!;
        // The title can cover the text in three ways: a '.titulo-cielo' layer, a background image
        // or a background color. The computed value of a transparent color is 'rgba(0, 0, 0, 0)',
        // which is why it is compared with that text.
        const fondo =
          titulo.querySelector(':scope > .titulo-cielo') !== null ||
          getComputedStyle(titulo).backgroundImage !== 'none' ||
          getComputedStyle(titulo).backgroundColor !== 'rgba(0, 0, 0, 0)';
        return { pegado: titulo.matches('.pegado'), fondo };
      }, TITULO);
    // Leaves the section 12 px above the top edge of the visor. With the section at 300 and the
    // visor at 100 it scrolls 212, and the section ends at 88.
    await js(() => {
      const visor = document.querySelector('#visor')!;
      const arriba = document.querySelector('#visor-rubros')!.getBoundingClientRect().top;
      const top = arriba - visor.getBoundingClientRect().top + 12;
      visor.scrollBy({ top, behavior: 'instant' });
    });
    await js('fotografo.esperarPintado()');
    const antes = await comoEsta();
    // click() on the element does not scroll, so the section opens with its title still above the
    // edge, which is the case under test.
    await js(() => document.querySelector<HTMLElement>('#visor-rubros .plegable-boton')!.click());
    await js('fotografo.esperarPintado()');
    await js(() => document.querySelector('#visor')!.scrollBy({ top: 30, behavior: 'instant' }));
    await hasta(`document.querySelector('${TITULO}.pegado')`, 3000);
    const despues = await comoEsta();
    marco.crearDice('u')(
      !antes.pegado && despues.pegado && despues.fondo,
      `una sección que se abre con su título ya arriba: el texto pasa por debajo de él ${JSON.stringify([antes, despues])}`,
    );
    await foto('u-pegado-al-abrir');
    await js('cerrarTodo()');
  });

  await parte('«Cuáles · N»', async () => {
    await con([BANCOS], ESPERAN);
    await clicEn('#lista-destraba .plegable-boton');
    await clicEn('#destraba-filas summary');
    // Marks the details element now on the page. If the list is painted again the new element
    // lacks the mark, and that is how 'nueva' tells them apart.
    await js(() =>
      document.querySelector('#destraba-filas details')!.setAttribute('data-de-antes', ''),
    );
    const lista = () =>
      js(() => {
        const una = document.querySelector<HTMLDetailsElement>('#destraba-filas details');
        return {
          abierta: una?.open,
          nueva: una?.dataset.deAntes === undefined,
          dice: una?.querySelector('summary')?.textContent,
        };
      });
    const [primero, ...seis] = ESPERAN;
    // Changes one note by a period, just enough for the panel to have something new to paint.
    await con([BANCOS], [{ ...primero!, nota: 'Espera las balanzas.' }, ...seis]);
    const repintada = await lista();
    // Being open proves nothing if the element is still the same one, so the check also asks that
    // it be new.
    dice(
      repintada.abierta && repintada.nueva,
      `abierto, sigue abierto aunque el panel se vuelva a pintar (${JSON.stringify(repintada)})`,
    );
    await con([BANCOS], seis);
    const conSeis = await lista();
    dice(
      conSeis.abierta && conSeis.dice === 'Cuáles · 6',
      `también si cambió su número (“Cuáles · 7” y “Cuáles · 6” son el mismo) (${JSON.stringify(conSeis)})`,
    );
    await clicEn('#destraba-filas summary');
    // Five papers remain, so there is another change to paint after the person closed it. The
    // comparison with false also fails if the details element is gone.
    await con([BANCOS], seis.slice(1));
    dice((await lista()).abierta === false, 'y lo que la persona cierra, cerrado se queda');
    await js('cerrarTodo()');
  });

  await parte('los rubros', async () => {
    await con(RUBROS, DE_RUBROS);
    await clicEn('#visor-rubros .plegable-boton');
    // 'va' is how far the visor has scrolled; 'papeles' is the distance from its top edge to the
    // papers, negative once they have gone past it and null while they are hidden.
    const donde = () =>
      js(() => {
        const visor = document.querySelector('#visor')!;
        const papeles = document.querySelector<HTMLElement>('#papeles')!;
        const orilla = visor.getBoundingClientRect().top;
        const abierto = document.querySelector('#rubros-lista [aria-expanded="true"]');
        return {
          rubro: abierto?.closest<HTMLElement>('[data-rubro]')?.dataset.rubro ?? null,
          va: Math.round(visor.scrollTop),
          papeles: papeles.hidden ? null : Math.round(papeles.getBoundingClientRect().top - orilla),
        };
      });
    type Donde = Awaited<ReturnType<typeof donde>>;
    // The papers must begin inside the first 160 px of the visor, which leaves room for the title
    // above them: 90 passes, 160 or -5 does not.
    const alInicio = (d: Donde) => d.rubro === '500' && d.papeles! >= 0 && d.papeles! < 160;
    const baja = (top: number) =>
      js(cuanto => document.querySelector('#visor')!.scrollBy({ top: cuanto }), top);
    const arriba = () => clicEn('#visor-rubros .salto');
    /** Como una persona: sin que la vista se mueva antes de picar. */
    const pica = async (clave: string) => {
      // Waits for painting before and after the click, so the click lands on what is on screen and
      // the position is read once it has settled.
      await js('fotografo.esperarPintado()');
      await marco.picar(`document.querySelector('${rubro(clave)}')`);
      await js('fotografo.esperarPintado()');
      return donde();
    };
    const abierto = await pica('500');
    dice(
      alInicio(abierto),
      `picar un rubro lleva al inicio de sus papeles, debajo del título (${JSON.stringify(abierto)})`,
    );
    await baja(900);
    await js('fotografo.esperarPintado()');
    // This is the place to be remembered. It must be read before “Arriba” moves the view, and two
    // later checks compare against it.
    const quedo = await donde();
    await arriba();
    const subio = await donde();
    dice(
      quedo.va - subio.va > 400,
      `“Arriba” sube a los rubros (antes ${quedo.va}, ahora ${subio.va})`,
    );
    await foto('al-rubros-arriba');
    // The same click has two meanings: on an open rubro whose papers were left further down, it
    // returns to that place; at the start of them, it closes it. A difference of up to 4 px is
    // allowed: 1300 and 1304 are the same place, 1305 is not.
    const regreso = await pica('500');
    dice(
      regreso.rubro === '500' && Math.abs(regreso.va - quedo.va) <= 4,
      `picar el rubro ya abierto regresa a donde te quedaste, a la primera y sin cerrarlo (quedo ${quedo.va}, regreso ${regreso.va})`,
    );
    // Rubro '1000' is opened and scrolled too, so a single remembered position shared by all would
    // bring '500' back to the wrong place.
    await arriba();
    await pica('1000');
    await baja(500);
    await arriba();
    const conOtro = await pica('500');
    dice(
      conOtro.rubro === '500' && Math.abs(conOtro.va - quedo.va) <= 4,
      `y con otro rubro de por medio, el primero sigue donde lo dejaste (quedo ${quedo.va}, regreso ${conOtro.va})`,
    );
    await revisa('los papeles de un rubro, con su botón para cerrarlo');
    await foto('al-rubro-regreso');

    await clicEn('#papeles-cerrar');
    // Asks that the whole row of the rubro be inside the visor, top and bottom. The button's text
    // can be read even after it is hidden, because textContent does not depend on being visible.
    const cerrado = await js(cual => {
      const visor = document.querySelector('#visor')!.getBoundingClientRect();
      const { top, bottom } = document.querySelector(cual)!.getBoundingClientRect();
      const boton = document.querySelector('#papeles-cerrar')!.textContent!.trim();
      return { boton, aLaVista: top >= visor.top && bottom <= visor.bottom };
    }, rubro('500'));
    const ya = await donde();
    dice(
      cerrado.boton === 'Cerrar el rubro' &&
        cerrado.aLaVista &&
        ya.rubro === null &&
        ya.papeles === null,
      `“Cerrar el rubro” lo cierra y la vista queda en él (${JSON.stringify({ ...cerrado, ...ya })})`,
    );
    // Closing forgets the place, so this opening is measured with alInicio and not against
    // 'quedo'.
    const deNuevo = await pica('500');
    dice(
      alInicio(deNuevo),
      `cerrado, ya no recuerda el lugar: vuelve a su inicio (${JSON.stringify(deNuevo)})`,
    );
    // The rubro was just opened and nothing has scrolled since, so this click closes it instead of
    // returning to a place.
    await js(cual => document.querySelector<HTMLElement>(cual)!.click(), rubro('500'));
    const fin = await donde();
    dice(
      fin.rubro === null,
      `con sus papeles a la vista y sin haber bajado, picarlo lo cierra, como siempre (${JSON.stringify(fin)})`,
    );

    // With two rubros the list above is short, while '500' keeps its 24 papers. Its papers can
    // then already be in view after “Arriba”, and the click must still return instead of closing.
    await con(RUBROS.slice(0, 2), DE_RUBROS);
    await traer('#visor-rubros');
    await pica('500');
    await baja(900);
    await js('fotografo.esperarPintado()');
    const ahi = await donde();
    await arriba();
    const conPocos = await pica('500');
    dice(
      conPocos.rubro === '500' && Math.abs(conPocos.va - ahi.va) <= 4,
      `con pocos rubros sus papeles se asoman desde arriba, y picarlo también regresa (quedo ${ahi.va}, regreso ${conPocos.va})`,
    );
  });
});
