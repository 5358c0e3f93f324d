// Los pendientes que no son de ningún papel, y la hoja con que se revisa y se aprueba uno: plegada, con una fuente ya
// abierta, cambiado por fuera, revisado muy aprisa, corregido por quien lo quiere aprobar, y el que sigue.

import { PANEL } from '../../../photo/ejemplo_panel.ts';
import { PENDIENTES, sinPapel } from '../../../photo/ejemplo_pendientes.ts';
import { forma } from '../../../photo/escena.ts';
import { enLasDos, recorrido } from '../../../photo/marco.ts';
import { foto as deLaRevision, FUERA, RAPIDO } from './principal/ejemplo.ts';

/**
 * This matches the accent button of a row in state "listo", so the sheet that opens depends on
 * which row the sample data puts there. The later checks expect it to be “Conciliación bancaria”.
 */
const REVISAR = '#revisar-filas [data-estado="listo"] .boton-acento';
/**
 * The same name plays three roles: the approver typed into the form, the name kept in
 * localStorage, and the corrector in the simulated refusal. That refusal only makes sense while
 * approver and corrector are the same person.
 */
const QUIEN = 'Laura Medina';

/** El primero por revisar es el que la hoja enseña. */
const AVANCE = {
  ...PANEL.avance!,
  rubros: PANEL.avance!.rubros.filter(({ clave }) => clave !== '100'),
  papeles: PANEL.avance!.papeles.filter(({ rubro }) => rubro !== '100'),
};

/**
 * The parts run in order on one window and inherit what the earlier ones leave: the panel data,
 * the unfolded "revisar" section, the answers set with pon and the sources already opened. Each
 * part that opens a sheet closes it before the next one needs the row underneath, so moving or
 * dropping a part can break the ones after it.
 */
export const revisar = recorrido({ nombre: 'revisar', etiqueta: 'aprobar' }, async marco => {
  const { js, dice, crearDice, panel, pon, parte, clicEn, hasta, lee, revisa, foto } = marco;
  // Both waits ask about visibility, not existence, because a closed sheet stays in the document.
  // The id must exist, since a missing element would throw inside the expression.
  const seVe = (id: string) => hasta(`document.getElementById('${id}').checkVisibility()`);
  const seFue = (id: string) => hasta(`!document.getElementById('${id}').checkVisibility()`);
  // Hidden matches are dropped, so a folded block gives an empty list and has to be unfolded
  // before its names are asked for. The selector travels as an argument because the callback runs
  // in the page.
  const nombres = (donde: string) =>
    js(
      cual =>
        [...document.querySelectorAll(cual)]
          .filter(uno => uno.checkVisibility())
          .map(uno => uno.textContent!),
      donde,
    );
  // Returns only once that sheet is gone, so the next click cannot land on one still closing. A
  // caller can swap the × for another control in the same header, as the pending item does with
  // its back arrow.
  const cierra = async (id: string, con = '[aria-label="Cerrar"]') => {
    await clicEn(`#${id} .hoja-cabeza ${con}`);
    await seFue(id);
  };
  const sueltos = crearDice('sinpapel');
  const deForma = crearDice('forma');

  await parte('los pendientes sin su papel', async () => {
    // Pending items are built from the same trimmed progress, without rubro 100. The checks below
    // expect them in three places: P12 inside the opened rubro, P15 under the list of rubros, and
    // P14 in the work programme's sheet.
    await panel({ avance: AVANCE, pendientes: sinPapel(AVANCE) });
    // The list has to be unfolded first; its rubros cannot be clicked while it is closed.
    await clicEn('#visor-rubros .plegable-boton');
    await clicEn('#rubros-lista .rubro');
    const suyos = await nombres('#papeles-pendientes-filas .nombre-papel');
    const titulo = await lee('#papeles-pendientes-titulo');
    // If the title were missing, the optional chain would give undefined and the check would fail
    // with its message, instead of stopping the run with an exception.
    sueltos(
      suyos.length === 1 &&
        suyos[0]!.startsWith('P12') &&
        titulo?.texto.startsWith('Pendientes del rubro sin su papel en el avance'),
      `con su rubro: al abrirlo salen debajo de sus papeles (${suyos})`,
    );
    const otros = await nombres('#rubros-sin-papel .nombre-papel');
    sueltos(
      otros.length === 1 && otros[0]!.startsWith('P15'),
      'los de un rubro que no está en el avance salen debajo de los rubros',
    );
    const programa = await lee('#ver-programa');
    sueltos(
      programa?.texto === 'Programa de trabajo · 1 pendiente',
      `el botón del programa de trabajo dice cuántos: ${programa?.texto}`,
    );
    // The right edge is the viewer's left plus its border plus clientWidth, which leaves out a
    // scrollbar. With left 100, border 1 and clientWidth 300 the edge is 401, and an element
    // ending at 405 is listed with 4px.
    const { sobra, cuales } = await js(() => {
      const visor = document.querySelector('.visor')!;
      const orilla = visor.getBoundingClientRect().left + visor.clientLeft + visor.clientWidth;
      // Zero-width elements are skipped, and half a pixel is tolerated so that fractional layout
      // positions don't count as overflow.
      const pasados = [...visor.querySelectorAll('*')].flatMap(uno => {
        const { right, width } = uno.getBoundingClientRect();
        const seguido = [uno.localName, uno.id && `#${uno.id}`, ...uno.classList].join('.');
        return width > 0 && right > orilla + 0.5
          ? [`${seguido} ${Math.round(right - orilla)}px`]
          : [];
      });
      // The verdict rests on the scroll width alone. The names, six at most, only help the failure
      // message say who sticks out.
      return { sobra: visor.scrollWidth - visor.clientWidth, cuales: pasados.slice(0, 6) };
    });
    sueltos(
      sobra <= 0,
      `el visor no se pasa a lo ancho (sobra ${sobra}px${sobra > 0 ? `: ${cuales.join(', ')}` : ''})`,
    );
    await js(() => document.querySelector('#papeles')!.scrollIntoView({ block: 'end' }));
    await revisa('los pendientes sin su papel');
    await foto('rubro-sin-papel');

    // The previous step left the viewer scrolled down to the end of the papers; the next photo
    // needs its top.
    await js(() => document.querySelector('#visor')!.scrollTo(0, 0));
    await foto('visor-programa');
    await clicEn('#ver-programa');
    await seVe('programa-hoja');
    const delPrograma = await nombres('#programa-filas .nombre-papel');
    sueltos(
      delPrograma.length === 1 && delPrograma[0]!.startsWith('P14'),
      'y al picarlo, su hoja con sus pendientes: donde se revisa el programa',
    );
    // The chip text is lowercased before comparing, so a repeated title is caught whatever its
    // capitals. An empty result is the good one.
    const repetidas = (await nombres('#programa-filas .chip')).filter(una =>
      una.toLowerCase().includes('programa de trabajo'),
    );
    sueltos(
      repetidas.length === 0,
      `cada uno, sin una pastilla que repita el título de su hoja (${repetidas})`,
    );
    await revisa('los pendientes del programa de trabajo');
    await foto('programa-pendientes');
    await cierra('programa-hoja');
  });

  // P12 is added to the ordinary open items so that the remaining parts have one item of the same
  // rubro that belongs to no paper. It is the 1 in “Lo demás, por rubro 1”, and it does not add to
  // the 2 of the paper's own.
  const suelto = sinPapel(AVANCE, ['P12']).abiertas;
  const pendientes = { ...PENDIENTES!, abiertas: [...PENDIENTES!.abiertas, ...suelto] };
  // Sheets are closed before the data is swapped. The section is then unfolded once, here, and
  // every later call to abre relies on it staying that way.
  await js('cerrarTodo()');
  await panel({ avance: AVANCE, pendientes });
  await clicEn('[data-seccion="revisar"] .plegable-boton');
  const abre = async () => {
    await clicEn(REVISAR);
    await seVe('aprobar');
  };

  await parte('la hoja', async () => {
    await abre();
    // Everything is measured in one trip to the page, so the positions belong to the same layout,
    // and only text, booleans and lists come back.
    const { papel, titulos, enOrden, plegados, adentro, titulo } = await js(() => {
      const el = (id: string) => document.getElementById(id)!;
      const partes = ['aprobar-fuentes', 'aprobar-pendientes', 'aprobar-del-rubro'];
      // These are the tops of the five blocks in the order expected on screen. Tops such as 100,
      // 180, 230, 280 and 600 pass; two equal ones fail, because each must be strictly greater
      // than the one before.
      const altos = ['aprobar-papel', ...partes, 'aprobar-boton'].map(
        id => el(id).getBoundingClientRect().top,
      );
      return {
        titulo: el('aprobar-titulo').textContent,
        papel: [
          el('aprobar-papel').querySelector('.llegada-nombre')!.textContent,
          !!el('aprobar-papel').querySelector('.archivo-svg [stroke="#1E8E4F"]'),
        ],
        titulos: partes.map(id =>
          el(id).querySelector('.sub-boton')!.textContent!.replace(/\s+/g, ' ').trim(),
        ),
        enOrden: altos.every((alto, i) => i === 0 || alto > altos[i - 1]!),
        plegados: partes.every(id => el(id).querySelector('.sub-boton')!.ariaExpanded === 'false'),
        adentro: el('aprobar-cuerpo').contains(el('aprobar-boton')),
      };
    });
    // An array inside a template string is joined with commas, which is why the three headings are
    // compared as one string. Their inner whitespace was collapsed earlier, so line breaks in the
    // markup don't matter.
    dice(
      titulo === 'Revisar “Conciliación bancaria”' &&
        `${titulos}` === 'Sus fuentes 2,Pendientes de este papel 2,Lo demás, por rubro 1' &&
        enOrden &&
        plegados &&
        adentro,
      `“Revisar”: el papel, sus fuentes, sus pendientes, lo demás, plegados, y “Aprobar” hasta abajo (${JSON.stringify([titulo, titulos, enOrden, plegados, adentro])})`,
    );
    // The icon is recognised by its stroke colour, so changing that green in the drawing makes
    // this fail even if the shape is the same.
    dice(
      `${papel}` === 'Conciliación bancaria,true',
      `su Excel, con el ícono de una hoja de cálculo y su nombre sin “(AGENTE)” (${papel})`,
    );
    // Quien revisa muchos al día va y viene sin el ratón: empieza en «Abrir», y «Aprobar» está a dos teclas.
    const enfocado = () =>
      js(() => document.activeElement!.ariaLabel ?? document.activeElement!.textContent);
    // Focus is read before any click in the sheet can move it. The count of two steps depends on
    // what can take focus between both buttons: adding one more control there changes where it
    // ends.
    const empieza = await enfocado();
    for (const _ of [1, 2]) await marco.app.ventana.tecla('Tab', { shift: true });
    const acaba = await enfocado();
    dice(
      empieza === 'Abrir “Conciliación bancaria”' && acaba === 'Aprobar con 2 pendientes',
      `con el teclado: de “Abrir” a “Aprobar”, dos veces Mayús+Tab (${empieza} → ${acaba})`,
    );
    await clicEn('#aprobar-del-rubro .sub-boton');
    const demas = await nombres('#aprobar-del-rubro .pendiente-de-papel');
    sueltos(
      demas.length === 1 && demas[0]!.startsWith('P12'),
      'al aprobar un papel, también salen los de su rubro sin papel en el avance (no cuentan para aprobarlo)',
    );
    await clicEn('#aprobar-pendientes .sub-boton');
    // Two sections have been unfolded by now, which is what makes the content taller than its
    // space. With a window 800 high and a sheet of 740, 60 are missing and it passes; the body
    // must also have more than 4px to scroll, and the button's bottom must stay above the body's.
    const { falta, sobra, seAprueba } = await js(() => {
      const cuerpo = document.querySelector('#aprobar-cuerpo')!;
      const abajo = (cual: Element) => cual.getBoundingClientRect().bottom;
      return {
        seAprueba: abajo(document.querySelector('#aprobar-boton')!) < abajo(cuerpo),
        falta: Math.round(innerHeight - document.querySelector('#aprobar .hoja')!.clientHeight),
        sobra: cuerpo.scrollHeight - cuerpo.clientHeight,
      };
    });
    dice(
      falta <= 72 && sobra > 4 && seAprueba,
      `abiertos, la hoja usa casi todo el alto de la ventana (le faltan ${falta} px), lo de en medio se desliza junto y “Aprobar” sigue a la vista`,
    );
    await foto('p8-aprobar-abierta');
    await clicEn('#aprobar-pendientes .pendiente-de-papel');
    await seVe('pendiente');
    await revisa('un pendiente, encima de la revisión');
    await foto('aprobar-pendiente');
    // Su flecha regresa a la revisión; su × las cerraría todas.
    await cierra('pendiente', '.hoja-atras');
    await cierra('aprobar');
    // Opens and closes the sheet by itself, so each pass of enLasDos starts from the same place.
    // The suffix tells the messages and photos of one pass from those of the other.
    const vista = async (sufijo: string) => {
      await abre();
      const sinIcono = await forma(js, /sin su ícono/);
      const iconos = await js(() =>
        ['fuentes', 'pendientes', 'del-rubro'].map(cual => {
          // An icon counts only if it ends before the name beside it begins; otherwise the entry
          // is null and the check fails. The Set then demands three different ones: two equal
          // icons would leave its size at 2.
          const boton = document.querySelector(`#aprobar-${cual} .sub-boton`)!;
          const icono = boton.querySelector<SVGElement>('svg.icono');
          const nombre = boton.querySelector('.icono + *')!.getBoundingClientRect();
          return icono && icono.getBoundingClientRect().right <= nombre.left
            ? icono.dataset.icono
            : null;
        }),
      );
      deForma(
        sinIcono.length === 0 && iconos.every(Boolean) && new Set(iconos).size === 3,
        `cada parte de la hoja, con su ícono, uno por idea${sufijo} (${iconos} ${sinIcono.join('; ')})`,
      );
      await revisa(`la hoja «Revisar»${sufijo}`);
      await foto(`aprobar${sufijo}`);
      // Asking for the button to be centred tries to force a scroll. If the whole sheet were what
      // moves, its scrollTop would rise above 0 and the × would go out through the top.
      const { corrida, equis } = await js(() => {
        document.querySelector('#aprobar-boton')!.scrollIntoView({ block: 'center' });
        const hoja = document.querySelector('#aprobar .hoja')!;
        const cerrar = document.querySelector('#aprobar-cerrar')!.getBoundingClientRect();
        return { corrida: hoja.scrollTop, equis: cerrar.top >= hoja.getBoundingClientRect().top };
      });
      dice(
        corrida === 0 && equis,
        `la hoja no se desliza: su × sigue a la vista${sufijo} (${corrida})`,
      );
      await cierra('aprobar');
    };
    await enLasDos(marco, vista, vista);
  });

  await parte('cambiado por fuera', async () => {
    // The change is put in place before opening, so the sheet is drawn with it from the start.
    pon(deLaRevision, { cambio: FUERA });
    await abre();
    const aviso = await lee('#aprobar-aviso');
    // The notice is compared with the higher of the paper and the form, so it must be above both.
    // The button is marked with ariaDisabled, which still lets a click through, and the step that
    // asks it for its reason needs that.
    const { arriba, apagado, mensaje } = await js(() => {
      const el = (id: string) => document.getElementById(id)!;
      const alto = (id: string) => el(id).getBoundingClientRect().top;
      return {
        arriba: alto('aprobar-aviso') < Math.min(alto('aprobar-papel'), alto('aprobar-form')),
        apagado: el('aprobar-boton').ariaDisabled === 'true',
        mensaje: el('aprobar-mensaje').textContent,
      };
    });
    crearDice('huellas')(
      aviso?.seVe &&
        arriba &&
        apagado &&
        !mensaje &&
        aviso.texto.startsWith('Este papel cambió fuera de Varemo') &&
        aviso.texto.includes('encima de su fórmula') &&
        !aviso.texto.includes(')))') &&
        aviso.texto.endsWith('Apruébalo cuando lo haya revisado.'),
      `un papel que cambió fuera de Varemo no se aprueba hasta que el asistente revise el cambio: la hoja dice qué celdas cambiaron, arriba, y el botón espera (${aviso?.texto})`,
    );
    await revisa('la hoja de un papel cambiado por fuera');
    await foto('aprobar-cambio-fuera');
    await clicEn('#aprobar-boton');
    // The selector demands an open popover, so a bubble left in the document but closed does not
    // count as an answer.
    const porQue = await lee('#globo:popover-open #globo-estado');
    dice(
      porQue?.texto === 'Espera a que el asistente revise el cambio',
      `al picar “Aprobar”, dice por qué espera (${porQue?.texto})`,
    );
    await foto('p8-aprobar-globo');
    // The bubble is put away by hand so that it does not stay over what comes next.
    await js(() => document.querySelector<HTMLElement>('#globo')!.hidePopover());
    await cierra('aprobar');
    const seVio =
      'Alguien le cambió a mano: B14 (otra cifra). El asistente lo revisó: “Es la del banco”.';
    // Clearing the change gives back a button that can approve, which the later parts need. The
    // sentence about the reviewed change stays in its place for the next openings.
    pon(deLaRevision, { cambio: null, revisado: [seVio] });
  });

  /** Recién abierta, la hoja no toma un clic que ya venía en camino. */
  const aprueba = async (listo: string) => {
    // The wait does two jobs: while the expected sign is false, the right side of the || submits
    // the form and yields undefined, so it tries again; once it is true, the submit is never
    // reached. The expression received must therefore be valid in the page, even before the answer
    // arrives.
    await abre();
    await js(
      datos => {
        // Each key completes an id: quien fills #aprobar-quien and nota fills #aprobar-nota.
        for (const [caja, texto] of Object.entries(datos))
          document.querySelector<HTMLInputElement>(`#aprobar-${caja}`)!.value = texto;
      },
      { quien: QUIEN, nota: 'El banco lo aclara mañana' },
    );
    // Pedirlo otra vez quita lo que ya contestó: primero se mira.
    await hasta(`${listo} || document.querySelector('#aprobar-form').requestSubmit()`);
  };

  await parte('lo que todavía no entra', async () => {
    const contestada = {
      fecha: '2026-10-02',
      texto: 'Sí.',
      quien: QUIEN,
      eleccion: 'asi',
    } as const;
    // Only P2 gets the answer, in a new object. The shared pendientes stays as it was, and the end
    // of this part uses it to restore the panel.
    const abiertas = pendientes.abiertas.map(uno =>
      uno.id === 'P2' ? { ...uno, contestada } : uno,
    );
    // The stored name matches the one on the answer and is set before the panel is repainted.
    await js(quien => localStorage.setItem('varemo-quien', quien), QUIEN);
    await panel({ avance: AVANCE, pendientes: { ...pendientes, abiertas } });
    await js(() => document.querySelector('#lista-revisar')!.scrollIntoView());
    const fila = await lee('#revisar-filas > [data-estado="listo"]');
    crearDice('ah')(
      fila?.texto.includes('Sin tus respuestas') &&
        fila.botones.some(([texto]) => texto === 'Aplicar mis respuestas'),
      `“Sin tus respuestas”, con “Aplicar mis respuestas” (${fila?.botones.map(([texto]) => texto).join(', ')})`,
    );
    await revisa('“Sin tus respuestas”');
    await foto('ah-respuestas-sin-entrar');
    // This button is found by position, second from the end, and not through REVISAR. Adding
    // another one after it would make this click open something else.
    await clicEn('#revisar-filas [data-estado="listo"] .botones-tarjeta > :nth-last-child(2)');
    await seVe('aprobar');
    const completa = await lee('#aprobar-aviso-titulo');
    dice(
      completa?.seVe && completa.texto === 'Hay respuestas que todavía no entran a este papel',
      `la hoja lo dice completo (${completa?.texto})`,
    );
    await foto('aj-revisar-frase-completa');
    await cierra('aprobar');

    /** Junto al título si cabe, y si no, debajo: nunca lo aprieta ni se parte. */
    const comoQueda = () =>
      js(() => {
        const fila = document.querySelector('#revisar-filas > [data-estado="listo"]')!;
        const titulo = fila.querySelector('.nombre-papel')!;
        const pastilla = [...fila.querySelectorAll('.chip')].find(
          una => una.textContent === 'Sin tus respuestas',
        )!;
        // The range measures the letters, not the title's box, which can be wider than its text.
        // Each line gives its own rectangles, and their distinct rounded tops are the lines:
        // 120.2, 120.4 and 144.1 make two.
        const letras = document.createRange();
        letras.selectNodeContents(titulo);
        const renglones = new Set([...letras.getClientRects()].map(una => Math.round(una.top)));
        const [texto, suya] = [letras, pastilla].map(uno => uno.getBoundingClientRect());
        const { fontSize } = getComputedStyle(pastilla);
        // One pixel of slack absorbs rounding. The height limit follows the font: at 12px it is
        // 2.2 × 12 + 8 = 34.4, and a chip as tall as that or taller is taken as split.
        return {
          renglones: renglones.size,
          junto: suya!.left >= texto!.right - 1 && suya!.top < texto!.bottom,
          debajo: suya!.top >= texto!.bottom - 1,
          entera: suya!.height < 2.2 * Number.parseFloat(fontSize) + 8,
        };
      });
    // The new name goes into both the paper and P2, which refers to its paper by name; changing
    // just one would separate them. The correction mark is removed from the row as well.
    const conNombre = async (nombre: string) => {
      const papeles = AVANCE.papeles.map(papel =>
        papel.nombre === 'Conciliación bancaria'
          ? { ...papel, nombre, corregido: undefined }
          : papel,
      );
      const suyas = abiertas.map(uno => (uno.id === 'P2' ? { ...uno, papel: nombre } : uno));
      await panel({
        avance: { ...AVANCE, papeles },
        pendientes: { ...pendientes, abiertas: suyas },
      });
    };
    // The number is the most lines the name may take. With 1, the chip must also be beside it;
    // with 2, it may be beside a single line or below, but never beside a title already split in
    // two.
    for (const [nombre, renglones] of [
      ['Revisión de bancos', 1],
      ['Confirmaciones de saldos de clientes y de proveedores', 2],
    ] as const) {
      await conNombre(nombre);
      await enLasDos(marco, async sufijo => {
        await js(() =>
          document
            .querySelector('#revisar-filas > [data-estado="listo"]')!
            .scrollIntoView({ block: 'start' }),
        );
        // Measuring before the page has painted could give the positions of the previous name or
        // size.
        await js('fotografo.esperarPintado()');
        const queda = await comoQueda();
        dice(
          queda.entera &&
            (queda.junto ? queda.renglones === 1 : queda.debajo) &&
            queda.renglones <= renglones &&
            (renglones > 1 || queda.junto),
          `“${nombre}”${sufijo}: su pastilla, entera, al lado si cabe y si no debajo (${JSON.stringify(queda)})`,
        );
        // One photo is enough: the long name, in the pass that carries a suffix.
        if (sufijo && renglones > 1) await foto('aj-sin-respuestas-titulo-largo-chica');
      });
    }
    // Brings back the original name and the unanswered items, since the parts that follow look for
    // “Conciliación bancaria” in their texts.
    await panel({ avance: AVANCE, pendientes });
  });

  await parte('muy aprisa', async () => {
    pon(deLaRevision, { aprobado: RAPIDO });
    await aprueba(`document.querySelector('#aprobar-mensaje').checkVisibility()`);
    const dicho = await lee('#aprobar-mensaje');
    const boton = await lee('#aprobar-boton');
    // The message must not carry the error class: it is a question, and the same button, with
    // another label, is the way to answer it.
    dice(
      dicho?.texto.includes('lo normal para este papel') &&
        dicho.texto.includes('¿Ya revisaste sus cifras contra su fuente?') &&
        !(await js(`document.querySelector('#aprobar-mensaje').matches('.es-error')`)) &&
        boton?.texto === 'Sí, ya las revisé: aprobar',
      `un papel aprobado en mucho menos tiempo de lo normal: el aviso le sale a quien lo aprueba, en el momento, y el botón pide confirmarlo (${boton?.texto})`,
    );
    // This looks at the request that was sent, not at the screen. No source has been opened up to
    // here, so this part has to run before the one that opens one.
    dice(deLaRevision.pedido?.sinFuentes, 'sin ninguna abierta, antes de aprobar se le pregunta');
    await revisa('la pregunta a quien aprueba muy aprisa');
    await foto('aprobar-rapido');
    await cierra('aprobar');
  });

  await parte('lo corrigió quien lo aprueba', async () => {
    const error = `“Conciliación bancaria” lo corrigió ${QUIEN}: quien corrige un papel no lo aprueba él mismo. Que lo apruebe otra persona del equipo (el encargado, por ejemplo).`;
    pon(deLaRevision, { aprobado: { error, corrigio: QUIEN } });
    const suyo = '#aprobar-aviso-botones > button';
    // The button does not exist until the refusal arrives, hence the optional chain in the
    // expression: without it, the first look would throw.
    await aprueba(`document.querySelector('${suyo}')?.checkVisibility()`);
    const frena = await lee(suyo);
    dice(
      frena?.seVe && frena.texto === 'Aprobarlo yo de todos modos',
      `la regla que frena trae su salida ahí mismo (${frena?.texto})`,
    );
    await revisa('“Todavía no se aprueba”, con su salida');
    await foto('al-aprobar-de-todos-modos');
    // The first click only brings up the question. The part closes without confirming, so the
    // paper is still waiting for approval in the next one.
    await clicEn(suyo);
    const pregunta = await lee('#aprobar-aviso .pregunta-quita');
    dice(
      ['¿Aprobarlo tú de todos modos?', 'lista del socio', 'Aprobarlo yo'].every(dicho =>
        pregunta?.texto.includes(dicho),
      ),
      `y pregunta antes, con lo que pasa (${pregunta?.texto.slice(0, 120)})`,
    );
    await revisa('“Aprobarlo yo”, la pregunta');
    await foto('al-aprobar-de-todos-modos-pregunta');
    await cierra('aprobar');
  });

  await parte('una fuente abierta, y el que sigue', async () => {
    await abre();
    await clicEn('#aprobar-fuentes .sub-boton');
    // Offsets are relative to the container and do not change with scrolling, so both readings can
    // be compared as they are.
    const fuentes = () =>
      js(() =>
        [...document.querySelectorAll<HTMLElement>('#aprobar-fuentes-filas .fuente-aprobar')].map(
          una => [una.offsetTop, una.offsetWidth, una.offsetHeight],
        ),
      );
    const antes = await fuentes();
    await clicEn('#aprobar-fuentes-filas .boton-vidrio');
    // Without waiting for the mark, the second reading could be taken before it appears and would
    // prove nothing.
    await hasta(`document.querySelector('#aprobar .fuente-abierta')`);
    const despues = await fuentes();
    const marca = await js(() => {
      const suya = document.querySelector<HTMLElement>('#aprobar .fuente-abierta')!;
      return [suya.offsetWidth, suya.offsetHeight] as const;
    });
    // At least two sources are required so that there is a neighbour that could have moved. Equal
    // width and height, from 14px up, is what is taken as round.
    deForma(
      antes.length >= 2 && `${antes}` === `${despues}` && marca[0] === marca[1] && marca[0] >= 14,
      `al abrir una fuente sale su palomita, redonda, y ninguna cambia de lugar ni de tamaño (${antes.join(' | ')} → ${despues.join(' | ')}; ${marca})`,
    );
    await foto('ag-revisar-palomita');
    await cierra('aprobar');
    pon(deLaRevision, { aprobado: { ok: true } });
    await abre();
    // Read on a fresh opening and before approving, because once approved the body with the
    // sources is no longer shown. The sheet is closed again afterwards because aprueba opens it
    // itself.
    const [palomitas, cuenta] = await js(() => [
      document.querySelectorAll('#aprobar-fuentes-filas .fuente-abierta').length,
      document.querySelector('#cuenta-aprobar-fuentes')!.textContent,
    ]);
    await cierra('aprobar');
    await aprueba(`document.querySelector('#aprobar-sigue').checkVisibility()`);
    // With one of two sources opened, the request must now say false, the opposite of what the
    // hurried approval sent.
    dice(
      palomitas === 1 && cuenta === '1 de 2' && deLaRevision.pedido?.sinFuentes === false,
      `la fuente abierta sigue con su palomita al cerrar y reabrir la hoja (${[palomitas, cuenta]})`,
    );
    const titulo = await lee('#aprobar-titulo');
    const sigue = await lee('#aprobar-sigue');
    // The labels are joined with a comma, so this fixes both their text and their order. The body
    // must be hidden: only the offer of the next paper remains.
    dice(
      titulo?.texto === 'Aprobaste “Conciliación bancaria”' &&
        sigue?.texto.startsWith('Sigue “Cédula sumaria de activo fijo”') &&
        `${sigue.botones.map(([texto]) => texto)}` === 'Cerrar,Revisar el siguiente' &&
        !(await lee('#aprobar-cuerpo'))?.seVe,
      `ya aprobado, ofrece el que sigue, con su nombre (${sigue?.texto})`,
    );
    // Computed colours are compared with each other, not with a fixed value, so a change of
    // palette does not break this as long as both texts share the colour.
    const [texto, fuerte] = await js(() =>
      ['#aprobar-sigue-texto', '#aprobar-titulo'].map(
        cual => getComputedStyle(document.querySelector(cual)!).color,
      ),
    );
    deForma(
      texto === fuerte,
      `lo que se lee, en el color fuerte: el gris es de las notas (${texto})`,
    );
    await revisa('«Revisar el siguiente»');
    await foto('ag-revisar-siguiente');
    await clicEn('#aprobar-acabar');
    await seFue('aprobar');
    // Opening again proves that the approved state was not left stuck: the body hidden by the
    // approval has to be visible again.
    await abre();
    dice(
      (await lee('#aprobar-cuerpo'))?.seVe,
      '“Cerrar” cierra la hoja, y la siguiente vez sale completa',
    );
  });
});
