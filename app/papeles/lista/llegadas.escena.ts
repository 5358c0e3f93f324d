// Lo que parece que ya llegó: en los papeles que lo esperan, en lo que más destraba y antes de pedírselo otra vez al
// cliente en el correo de la semana.

import { correoQuePide } from '../../../photo/ejemplo_cliente.ts';
import { PANEL } from '../../../photo/ejemplo_panel.ts';
import { forma } from '../../../photo/escena.ts';
import { enLasDos, recorrido } from '../../../photo/marco.ts';
import type { Papel } from '../../cimientos/panel/comun/avance.ts';
import { foto as deLosPapeles } from './principal/ejemplo.ts';

/**
 * Used both for the panel's list of rubros and as the rubro of each paper, so the two have to
 * agree.
 */
const RUBRO = { clave: '500', nombre: 'Efectivo en caja y bancos' };
/**
 * Builds the part of a paper that says a file seems to have arrived. ruta joins folder and file,
 * and is the value compared later with what “Abrir” asked for; mas is the number of further files.
 */
const delCliente = (carpeta: string, archivo: string, mas = 0) => ({
  parece: { archivo, ruta: `${carpeta}/${archivo}`, de: 'cliente', mas, en_copia: true },
});
/**
 * One object for three papers: with the same nota and the same file they show up as a single
 * group.
 */
const BALANZA = delCliente('Contabilidad', 'Balanza de comprobación diciembre 2026.xlsx');
/**
 * A waiting paper by default. llegada is spread last, so it can add parece or llego, or replace a
 * default.
 */
const papel = (nombre: string, nota: string, llegada: Partial<Papel> = {}): Papel => ({
  rubro: RUBRO.clave,
  nombre,
  nota,
  estado: 'espera',
  cierra: 'x',
  ...llegada,
});
/**
 * The counts checked below come from here. Of six papers, three share the balanza and one waits
 * for the bank, so four seem to have arrived; Arqueo is confirmed through llego, and Revisión de
 * contratos has nothing.
 */
const PAPELES = [
  ...['Sumaria de bancos', 'Integración de saldos', 'Conciliación con la balanza'].map(nombre =>
    papel(nombre, 'Falta la balanza de diciembre.', BALANZA),
  ),
  papel(
    'Confirmaciones de bancos',
    'Falta la respuesta del banco, del cliente.',
    delCliente('Bancos', 'Respuesta del banco.pdf', 2),
  ),
  papel('Arqueo de caja', 'Falta el arqueo del cierre, del equipo.', {
    llego: { archivo: 'Arqueo del cierre.xlsx' },
  }),
  papel('Revisión de contratos', 'Falta el contrato de arrendamiento, del cliente.'),
];
/**
 * Base state that later parts spread and alter one field at a time. The mail asks for four things,
 * and only the first two match a file that seems to have arrived, hence the “2 de estas” expected
 * further on.
 */
const ESPERAN = {
  avance: { ...PANEL.avance!, rubros: [RUBRO], papeles: PAPELES },
  corridas: [],
  preguntas: [],
  pedirEquipo: null,
  confirmaEspera: 'Lo confirma la rutina de mañana.',
  pedidoAlCliente: correoQuePide([
    { area: 'Contabilidad', pide: 'La balanza de comprobación de diciembre' },
    { area: 'Bancos', pide: 'La respuesta del banco' },
    { area: 'Jurídico', pide: 'El contrato de arrendamiento, firmado' },
    { area: 'Jurídico', pide: 'Las actas de asamblea del año' },
  ]),
};

/**
 * The foldable row directly under the list, which is where the three balanza papers are gathered.
 */
const GRUPO = '#falta-filas > .fila-plegable';
/**
 * True only if all the given texts are in the list. An undefined list gives false instead of
 * throwing, so a missing element shows up as a failed check.
 */
const tiene = (suyos: readonly string[] | undefined, ...cuales: string[]) =>
  cuales.every(uno => suyos?.includes(uno));

/**
 * The parts run in order on one page and lean on the state left behind: lists opened at the start
 * stay in use, and the check mark left by “Abrir” is looked for again after a repaint. Moving a
 * part may require setting up its panel and opened sections again.
 */
export const llegadas = recorrido({ nombre: 'llegadas', etiqueta: 'ah' }, async marco => {
  const { js, clicEn, crearDice, dice, foto, hasta, lee, panel, parte, pon, revisa } = marco;
  // A second checker with a label of its own, used for opening files and for the mail notice, next
  // to the dice that comes with marco.
  const abrir = crearDice('ak');
  // The selector and the position go in as arguments because the function works on the page's
  // document.
  const traer = (cual: string, block: ScrollLogicalPosition = 'start') =>
    js((suyo, a) => document.querySelector(suyo)!.scrollIntoView({ block: a }), cual, block);
  /** Lo que dice y ofrece una tarjeta, por su nombre. */
  const tarjeta = (nombre: string) =>
    js(cual => {
      const suya = [...document.querySelectorAll('#falta-filas > .fila-lista')].find(una =>
        una.querySelector('.nombre-papel')!.textContent!.includes(cual),
      )!;
      return {
        texto: suya.textContent!.replace(/\s+/g, ' '),
        botones: [
          ...suya.querySelector('.botones-tarjeta, .bloque-botones')!.querySelectorAll('button'),
        ]
          .filter(uno => uno.checkVisibility())
          .map(uno => uno.textContent!),
      };
    }, nombre);
  // clicEn takes a selector, but these buttons are told apart by their text. The one whose text is
  // exactly the given one gets a temporary attribute; the earlier mark is removed first, otherwise
  // the selector could hit the previous button.
  const marcar = (cual: string, texto: string) =>
    js(
      (donde, dicho) => {
        document.querySelector('[data-de-la-escena]')?.removeAttribute('data-de-la-escena');
        [...document.querySelectorAll(`${donde} button`)]
          .find(uno => uno.textContent === dicho)!
          .setAttribute('data-de-la-escena', '');
      },
      cual,
      texto,
    );
  // The mark must be in place before the click, so the two steps cannot run in parallel.
  const pica = async (cual: string, texto: string) => {
    await marcar(cual, texto);
    await clicEn('[data-de-la-escena]');
  };

  // The panel has to be painted before its sections can be opened, and the group's header comes
  // last because it sits inside “Les falta”.
  await panel(ESPERAN);
  await clicEn('#lista-destraba .plegable-boton');
  await clicEn('#lista-falta .plegable-boton');
  await clicEn(`${GRUPO} > .fila-cabeza`);

  await parte('parece que ya llegó', async () => {
    await traer('#lista-falta');
    // Joins each count with the text of the element beside it, “Les falta” first and “Lo que más
    // destraba” second; the checks below rely on that order.
    const cuentas = await js(() =>
      ['falta', 'destraba'].map(cual => {
        const cuenta = document.querySelector(`#cuenta-${cual}`)!;
        return `${cuenta.textContent} | ${cuenta.nextElementSibling?.textContent}`;
      }),
    );
    // Counted by paper: three for the balanza plus one for the bank make the 4 that seem to have
    // arrived, and Arqueo is the 1 already there.
    dice(
      cuentas[0] === '6 | 1 ya llegó · en 4 parece que ya llegó',
      `la cuenta de “Les falta” dice en cuántos parece (${cuentas[0]})`,
    );
    // Counted by group, the three balanza papers are one: 6 papers become 4 entries, and 2 of them
    // have a likely file.
    dice(
      cuentas[1] === '4 | 1 ya llegó · en 2 parece que ya llegó',
      `y la de “Lo que más destraba”, por grupos (${cuentas[1]})`,
    );
    // Counts the jump buttons whose rectangle crosses that of the detail text on both axes. Those
    // with zero width are not displayed and are left out.
    const encimados = await js(() => {
      const detalle = document.querySelector('#lista-falta .cuenta-detalle')!;
      const suyo = detalle.getBoundingClientRect();
      return [...document.querySelectorAll('#lista-falta .saltos .salto')].filter(salto => {
        const { left, right, top, bottom, width } = salto.getBoundingClientRect();
        const junto = left < suyo.right && right > suyo.left;
        return width > 0 && junto && top < suyo.bottom && bottom > suyo.top;
      }).length;
    });
    dice(
      encimados === 0,
      'su cuenta, por larga que sea, no se le encima a “Arriba” ni a “Abajo”, con el chat abierto',
    );
    const grupo = await tarjeta('la balanza de diciembre');
    // The filter keeps the text only when all four phrases are in it. If one is missing the list
    // is empty and tiene returns false.
    dice(
      tiene(
        [grupo.texto].filter(texto =>
          [
            'Parece que ya llegó',
            'Balanza de comprobación diciembre 2026',
            'De la carpeta del cliente',
            'Lo confirma la rutina de mañana',
          ].every(frase => texto.includes(frase)),
        ),
        grupo.texto,
      ),
      `el grupo: “Parece que ya llegó”, con el nombre del archivo, de dónde viene y cuándo se confirma (${grupo.texto.slice(0, 160)})`,
    );
    // A file that only seems right does not settle the matter, so asking the client must stay on
    // offer; the generic “¿Ya llegó?” button gives way to the specific one.
    dice(
      tiene(grupo.botones, 'Revisarlo ahora', 'Pedirlo al cliente') &&
        !tiene(grupo.botones, '¿Ya llegó? Revisarlo'),
      `sus botones: “Revisarlo ahora” y “Pedirlo al cliente” sigue a la vista (${grupo.botones.join(', ')})`,
    );
    // The bank's reply was built with mas 2, which is what “ y 2 más” comes from.
    const banco = await tarjeta('Confirmaciones de bancos');
    dice(
      banco.texto.includes(' y 2 más') &&
        tiene(banco.botones, 'Revisarlo ahora', 'Pedirlo al cliente'),
      'un papel suelto, igual, y si son varios archivos, “y 2 más”',
    );
    const arqueo = await tarjeta('Arqueo de caja');
    // Checks absences as well: once llego is set, neither the word “Parece” nor any of the three
    // buttons for an unconfirmed file may remain.
    dice(
      arqueo.texto.includes('Ya llegó') &&
        arqueo.texto.includes('Arqueo del cierre') &&
        !arqueo.texto.includes('Parece') &&
        tiene(arqueo.botones, 'Hacerlo') &&
        !['Pedirlo al cliente', 'Revisarlo ahora', 'Abrir'].some(uno => tiene(arqueo.botones, uno)),
      `ya confirmado: “Ya llegó”, deja de ofrecer pedirlo, y sigue “Hacerlo” (${arqueo.botones.join(', ')})`,
    );
    const contratos = await tarjeta('Revisión de contratos');
    dice(
      tiene(contratos.botones, '¿Ya llegó? Revisarlo') &&
        !tiene(contratos.botones, 'Abrir') &&
        !contratos.texto.includes('Parece'),
      'sin nada que parezca, como siempre',
    );
    // Here each button comes as a list whose first item is its text, unlike in tarjeta, where it
    // is already a string.
    const destraba = await lee('#destraba-filas');
    const suyos = destraba?.botones.map(([texto]) => texto);
    dice(
      destraba?.texto.includes('Balanza de comprobación diciembre 2026') &&
        destraba.texto.includes('Lo confirma la rutina de mañana') &&
        tiene(suyos, 'Abrir', 'Revisarlo ahora'),
      `“Lo que más destraba”, también (${suyos})`,
    );
    // The body runs once per view, with a suffix that keeps check texts and photo names apart. It
    // must therefore leave the page as it found it.
    await enLasDos(marco, async sufijo => {
      await traer('#lista-falta');
      const [{ botones }, solo] = [
        await tarjeta('la balanza de diciembre'),
        await tarjeta('Confirmaciones de bancos'),
      ];
      // In the group “Abrir” has to be the very first button; in the lone paper it is enough that
      // both are present.
      abrir(
        botones[0] === 'Abrir' &&
          tiene(botones, 'Revisarlo ahora') &&
          tiene(solo.botones, 'Abrir', 'Revisarlo ahora'),
        `en “Les falta”: “Abrir”, junto a “Revisarlo ahora”, en el grupo y en un papel suelto${sufijo} (${botones.join(', ')})`,
      );
      await revisa(`“Parece que ya llegó”, en “Les falta”${sufijo}`);
      await foto(sufijo ? `ak-abrir-les-falta${sufijo}` : 'ah-parece-les-falta');

      // Measured first with the section open and again after the click closes it. The results pile
      // up in one list, so a single check covers both states.
      const apretadas = await forma(js, /pastilla partida|apretando/);
      await clicEn('#lista-destraba .plegable-boton');
      const cerrada = await js(() => {
        // The three rectangles come back in the order of the selectors: detail, title button,
        // arrow. One pixel of slack absorbs rounding, and the arrow test is again a crossing on
        // both axes.
        const [pastilla, boton, flecha] = ['.cuenta-detalle', '.plegable-boton', '.flecha'].map(
          cual => document.querySelector(`#lista-destraba ${cual}`)!.getBoundingClientRect(),
        );
        const { left, right, top, bottom } = pastilla!;
        return {
          adentro:
            left >= boton!.left - 1 && right <= boton!.right + 1 && bottom <= boton!.bottom + 1,
          sobreSuFlecha:
            left < flecha!.right &&
            right > flecha!.left &&
            top < flecha!.bottom &&
            bottom > flecha!.top,
        };
      });
      apretadas.push(...(await forma(js, /pastilla partida/)));
      // Opens the section again, since the next pass and the photo of “Lo que más destraba” need
      // it that way.
      await clicEn('#lista-destraba .plegable-boton');
      crearDice('forma')(
        apretadas.length === 0 && cerrada.adentro && !cerrada.sobreSuFlecha,
        `“Lo que más destraba”${sufijo}: abierta, dos pastillas no aprietan su título; cerrada, la suya en un renglón, dentro de su título y lejos de su flecha ${JSON.stringify(cerrada)} ${apretadas.join('; ')}`,
      );
    });
    await traer('#lista-destraba');
    await revisa('“Parece que ya llegó”, en “Lo que más destraba”');
    await foto('ah-parece-destraba');
    // Squeezes the row to 190 pixels, measures and then restores the width, all in one call, so
    // later steps never see the narrow row.
    const pastilla = await js(() => {
      const fila = [...document.querySelectorAll<HTMLElement>('#destraba-filas .fila-lista')].find(
        una => una.querySelector('.chip')!.textContent === 'Detiene 1 papel',
      )!;
      fila.style.width = '190px';
      const suya = fila.querySelector('.chip')!;
      // A range over the text gives one rectangle per piece of line. Counting the distinct rounded
      // tops gives the number of lines, and slivers of a pixel or less are ignored.
      const texto = document.createRange();
      texto.selectNodeContents(suya.lastChild!);
      const renglones = [...texto.getClientRects()].filter(({ width }) => width > 1);
      const medida = {
        renglones: new Set(renglones.map(({ top }) => Math.round(top))).size,
        sobra: suya.getBoundingClientRect().right - fila.getBoundingClientRect().right,
      };
      fila.style.width = '';
      return medida;
    });
    crearDice('arreglos4d')(
      pastilla.renglones === 1 && pastilla.sobra <= 0.5,
      `“Detiene 1 papel” no se parte en dos renglones ni se sale de su tarjeta, aunque el renglón sea angosto (${JSON.stringify(pastilla)})`,
    );
  });

  await parte('abrirlo y revisarlo', async () => {
    // Cleared before the click, so that finding the path in it afterwards proves that this click
    // asked for the file.
    pon(deLosPapeles, { llego: null });
    await pica(GRUPO, 'Abrir');
    const suya = `${GRUPO} .llegada .llegada-abierta`;
    // The mark appears some time after the click, so reading it straight away could find nothing.
    await hasta(`document.querySelector('${suya}')`);
    // Kept as a function because it is read twice: right after opening and once more after the
    // panel is repainted.
    const abierta = () =>
      js(
        (grupo, marca) => ({
          pregunta: !!document.querySelector(`${grupo} .pregunta-quita`),
          pedido: document.querySelector(grupo)!.textContent!.includes('Pedido'),
          palomitas: document.querySelectorAll(marca).length,
        }),
        GRUPO,
        suya,
      );
    const visto = await abierta();
    // The path expected is the balanza's folder and file name joined by a slash. Exactly one check
    // mark must show, with no question and no sign of a request.
    abrir(
      !visto.pregunta &&
        !visto.pedido &&
        visto.palomitas === 1 &&
        deLosPapeles.llego === BALANZA.parece.ruta,
      `“Abrir” sólo abre: no pregunta ni le pide nada al asistente, y deja su palomita ${JSON.stringify(visto)}`,
    );
    await traer(`${GRUPO} .llegada`, 'center');
    await foto('ak-abrir-palomita');

    // Unlike “Abrir”, this button puts the assistant to work, so a question has to come first; it
    // names the file and the 3 papers of the group.
    await pica(GRUPO, 'Revisarlo ahora');
    const pregunta = await lee(`${GRUPO} .pregunta-quita`);
    dice(
      pregunta?.texto.includes('¿Revisarlo ahora?') &&
        pregunta.texto.includes(
          'abre “Balanza de comprobación diciembre 2026.xlsx” sólo para esos 3 papeles',
        ) &&
        tiene(
          pregunta.botones.map(([texto]) => texto),
          'Cancelar',
          'Revisarlo ahora',
        ),
      `“Revisarlo ahora” pregunta antes: qué archivo abre, sólo para esos papeles, y lo que gasta (${pregunta?.texto})`,
    );
    await foto('ah-revisarlo-ahora');
    // Cancels, so the question is gone before the panel is painted again.
    await clicEn(`${GRUPO} .pregunta-quita .boton-texto`);

    // Only the confirmation sentence changes. With null the card must name the assistant instead
    // of a routine, and the check mark from before must survive the repaint.
    await panel({ ...ESPERAN, confirmaEspera: null });
    const { texto } = await tarjeta('la balanza de diciembre');
    dice(
      !texto.includes('rutina') && texto.includes('Lo confirma el asistente cuando lo revise'),
      'sin rutina, no promete una fecha',
    );
    abrir((await abierta()).palomitas === 1, 'su palomita se queda al volver a pintar');
  });

  await parte('lo que falta es decidirlo', async () => {
    // Neither paper has a likely file, so only the wording of the nota can decide the button: “que
    // el encargado decida” is a decision, “el contrato” is a thing that arrives.
    const papeles = [
      papel('Confirmaciones de bancos', 'Falta que el encargado decida si se piden.'),
      papel('Revisión de contratos', 'Falta: el contrato de arrendamiento.'),
    ];
    // Replaces the papers but keeps the rest of avance, including the rubro they point to.
    await panel({ ...ESPERAN, avance: { ...ESPERAN.avance, papeles } });
    const ofrece = [
      (await tarjeta('Confirmaciones de bancos')).botones,
      (await tarjeta('Revisión de contratos')).botones,
    ];
    dice(
      tiene(ofrece[0], '¿Ya se decidió? Revisarlo') && tiene(ofrece[1], '¿Ya llegó? Revisarlo'),
      `“¿Ya se decidió?” cuando lo que falta es una decisión; “¿Ya llegó?”, lo demás (${ofrece.join(' | ')})`,
    );
  });

  await parte('el correo de la semana', async () => {
    const CAJA = '#correo-parece';
    await panel(ESPERAN);
    // Opened once, ahead of both views, because the notice and the mail sit inside this section.
    await clicEn('#lista-cliente .plegable-boton');
    const pregunta = () => lee(`${CAJA} .pregunta-quita`);
    await enLasDos(marco, async sufijo => {
      await traer('#correo-semana');
      const aviso = await lee(CAJA);
      // The notice must end above both the copy button and the letter, with one pixel of slack, so
      // it is seen before the mail is copied.
      const arriba = await js(caja => {
        const { bottom } = document.querySelector(caja)!.getBoundingClientRect();
        return ['#correo-copiar', '#correo-carta'].every(
          otra => bottom <= document.querySelector(otra)!.getBoundingClientRect().top + 1,
        );
      }, CAJA);
      abrir(
        aviso?.texto.startsWith('2 de estas parece que ya llegaron') &&
          aviso.botones[0]?.[0] === 'Revisarlas ahora' &&
          arriba,
        `arriba de “Copiar el correo”${sufijo}: “${aviso?.texto}”`,
      );
      await revisa(`El correo, con lo que parece que ya llegó${sufijo}`);
      await foto(`ak-correo-parece${sufijo}`);

      await clicEn(`${CAJA} button`);
      const vista = await pregunta();
      // titulo is how many pixels the section's title covers of the question: a title ending at
      // 120 and a question starting at 130 give -10, which means uncovered. cabe asks that the
      // last button end inside the visible area.
      const tapado = await js(caja => {
        const suya = document.querySelector(`${caja} .pregunta-quita`)!;
        const titulo = suya.closest('.plegable')!.querySelector(':scope > .plegable-titulo')!;
        const primero = suya.querySelector('.pregunta-quita-titulo')!;
        const abajo = [...suya.querySelectorAll('button')].at(-1)!.getBoundingClientRect().bottom;
        return {
          titulo: Math.round(
            titulo.getBoundingClientRect().bottom - primero.getBoundingClientRect().top,
          ),
          cabe: abajo <= document.querySelector('.visor')!.getBoundingClientRect().bottom,
        };
      }, CAJA);
      // The overlap with the title is only demanded in the view without a suffix; the question has
      // to fit in both.
      abrir(
        vista?.texto.includes('Al cliente no le llega nada') &&
          tiene(
            vista.botones.map(([texto]) => texto),
            'Cancelar',
            'Revisarlas ahora',
          ) &&
          (sufijo || tapado.titulo <= 0) &&
          tapado.cabe,
        `“Revisarlas ahora” le pide algo al asistente: pregunta antes, entera a la vista${sufijo} (${vista?.texto} ${JSON.stringify(tapado)})`,
      );
      if (!sufijo) {
        // Passed as an expression in a string, so its result type has to be given by hand.
        const etiquetas = await js<{ suya: boolean; junto: boolean }[]>(
          `fotografo.etiquetasJunto('${CAJA} .renglon-pregunta > :is(b, strong)')`,
        );
        // The minimum of two matters: every is true for an empty list, so a selector that found
        // nothing would otherwise pass.
        abrir(
          etiquetas.length >= 2 && etiquetas.every(({ suya, junto }) => suya && junto),
          `y sus etiquetas, cada una en su renglón, con su texto ${JSON.stringify(etiquetas)}`,
        );
        await revisa('La pregunta de “Revisarlas ahora”');
        await foto('ak-correo-parece-pregunta');
      }
      // Closes the question so the next view starts from the notice alone.
      await clicEn(`${CAJA} .pregunta-quita .boton-texto`);
      // Accepts both outcomes, an element that no longer exists and one that is merely hidden.
      abrir(!(await pregunta())?.seVe, `y “Cancelar” la quita${sufijo}`);
    });

    // Drops only parece; Arqueo keeps its confirmed llego. The notice must therefore vanish even
    // though one paper still has a file that arrived.
    const papeles = PAPELES.map(({ parece: _, ...resto }) => resto);
    await panel({ ...ESPERAN, avance: { ...ESPERAN.avance, papeles } });
    const [correo, aviso] = [await lee('#correo-semana'), await lee(CAJA)];
    abrir(
      correo?.seVe && !aviso?.texto,
      `si nada parece haber llegado, el correo sale sin el aviso (${aviso?.texto})`,
    );
  });
});
