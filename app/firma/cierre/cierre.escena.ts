// Los documentos del cierre y las cartas a los abogados, en «Antes de firmar»: para quién es cada uno, cómo va, lo que le
// falta y lo que de ahí se lleva el socio en su copia.

import { COPIA } from '../../../photo/ejemplo_copia.ts';
import { type Marco, recorrido } from '../../../photo/marco.ts';
import { conFrases, frasesDelSocio } from '../../../photo/parte_firmar.ts';
import { conMayuscula } from '../../cimientos/texto/comun/fecha.ts';
import { ejemplo as deLosAbogados } from '../litigios/comun/ejemplo.ts';
import { litigiosParaVer } from '../litigios/comun/ver.ts';
import { ejemploCierre } from './comun/ejemplo.ts';
import { cierreParaVer } from './comun/ver.ts';

/**
 * Compares by serialized JSON, so the order of elements and of keys counts: ['a', 'b'] against
 * ['b', 'a'] is false. That is what lets the checks below pin both which rows or buttons appear
 * and in what sequence.
 */
const igual = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b);
const CIERRE = '#firmar-cierre';
const ABOGADOS = '#firmar-abogados';

/**
 * Starts in lower case and has no final period because the list of sentences shows it capitalized
 * and closed with a period; the checks rebuild that form before looking for it.
 */
const DE_LOS_LITIGIOS =
  'en los litigios y reclamaciones, falta registrar $215,000.00 (1 provisión y honorarios de abogados) y 1 asunto falta de revelar como pasivo contingente: son incorrecciones; el socio que firma decide si son materiales (NIF C-9, por verificar, y NIA 450, párrafo 11)';
const NO_HA_LLEGADO =
  'falta la respuesta de un abogado, “Laboralistas Inventados, S.C.”: sin ella ni otra evidencia suficiente, el socio modifica la opinión (NIA 501, párrafo 11)';

/** La primera carta, mandada dos veces y sin respuesta. */
function sinRespuesta() {
  // Starts from the shared example and alters only its first letter, so the other letters keep the
  // state the earlier parts check.
  const suyas = deLosAbogados();
  const primero =
    'Otro procedimiento, como una junta con el abogado y la dirección; sin evidencia suficiente, el socio modifica la opinión (NIA 501, párrafo 11, y A24).';
  const historia =
    'Lleva 26 días sin respuesta. Se mandó el 20 de enero de 2027 por correo; segundo envío el 30 de enero de 2027.';
  const suya = { estado: 'enviada', toca: 'sin_respuesta', primero, historia };
  // texto joins the history first and the next step second, the reverse of the order the panel
  // must show. The check on the notes therefore passes only if the row's first note is the next
  // step and its last one the history.
  Object.assign(suyas.cartas[0]!, suya, { texto: `${historia} ${primero}` });
  return suyas;
}

/** Un bloque de documentos como se lee: cada renglón con su pastilla, sus textos y sus botones. */
const leer = ({ js }: Marco, bloque: string) =>
  js(cual => {
    // A missing element gives an empty string instead of an error, and runs of whitespace shrink
    // to one space, so line breaks in the markup cannot upset the text comparisons.
    const limpio = (uno: Element | null) => (uno?.textContent ?? '').replace(/\s+/g, ' ').trim();
    // The block itself must exist, or the read throws. If it exists but is hidden, its title comes
    // back empty, so a check on the title also proves that the block is in view. Buttons are
    // filtered by visibility in the same way; chips and texts are not.
    const caja = document.querySelector(cual)!;
    return {
      titulo: caja.checkVisibility() ? limpio(caja.querySelector('.parte-titulo')) : '',
      nota: limpio(caja.querySelector('.nota')),
      filas: [...caja.querySelectorAll<HTMLElement>('.filas > .fila-lista')].map(una => ({
        clave: una.dataset.doc ?? una.dataset.carta ?? '',
        nombre: limpio(una.querySelector('.nombre-papel')),
        chip: limpio(una.querySelector('.chip')),
        tono: una.querySelector('.chip')!.className,
        texto: limpio(una.querySelector('.textos')),
        asuntos: [...una.querySelectorAll('.abogado-asuntos > li')].map(limpio),
        notas: [...una.querySelectorAll('.textos > p')].map(limpio),
        verMas: [...una.querySelectorAll('button')].some(
          boton => boton.checkVisibility() && limpio(boton).includes('Ver más'),
        ),
        botones: [...una.querySelectorAll('.bloque-botones button')]
          .filter(boton => boton.checkVisibility())
          .map(limpio),
      })),
    };
  }, bloque);

/**
 * The parts run in order over one page and inherit what the previous one left painted. “Ya la
 * mandé”, for instance, never calls panel: it works on the letters painted by the part before it,
 * so moving a part means checking which panel it starts from.
 */
export const cierre = recorrido({ nombre: 'cierre' }, async marco => {
  const { js, dice, crearDice, panel, clicEn, lee, parte, revisa, foto } = marco;
  // Brings a block into view before its photo. The default aligns it with the top, which suits a
  // whole block; 'center' is used for a single row or question so that its surroundings show too.
  const traer = (cual: string, block: ScrollLogicalPosition = 'start') =>
    js((suyo, a) => document.querySelector(suyo)!.scrollIntoView({ block: a }), cual, block);

  await panel(conFrases({ mas: [DE_LOS_LITIGIOS] }));
  // Opens the fold once for the parts that follow. leer drops hidden buttons and blanks a hidden
  // title, so with the fold closed the checks would find rows without buttons.
  await clicEn('#lista-firmar .plegable-boton');

  await parte('los documentos', async () => {
    const visto = await leer(marco, CIERRE);
    // Takes the rows by position, skipping the memorandum; the check on the five keys further down
    // is what confirms that these positions hold the expected documents.
    const [, gobierno, socio, carta] = visto.filas;
    const deQuienDirige = (await lee('#lista-firmar'))!.texto;
    // The wording is checked over the text of the whole list, not just this row: “la
    // administración”, “su administración” or “sus administracion”, with or without the accent and
    // in any case, makes it fail.
    crearDice('gustos2')(
      carta!.nombre === 'Carta de manifestaciones de la dirección' &&
        carta!.texto.includes('La firma la dirección') &&
        !/\b(?:la|sus?) administraci[oó]n/i.test(deQuienDirige),
      `a quien dirige la empresa le dice siempre “la dirección” (${carta!.nombre}: ${carta!.texto})`,
    );
    dice(
      visto.titulo === 'Los documentos del cierre' &&
        igual(
          visto.filas.map(({ clave }) => clave),
          ['memorandum', 'gobierno', 'socio', 'manifestaciones', 'junta'],
        ),
      `en “Antes de firmar”, los cinco borradores del cierre, en su orden (${visto.filas.map(una => una.nombre).join('; ')})`,
    );
    // The comparison is exact, so an extra, missing or reordered button fails. For 'socio' the
    // expected list is Escucharlo, En Word, Platicarlo; for the other four it is the last two.
    dice(
      visto.filas.every(({ clave, botones }) =>
        igual(botones, [...(clave === 'socio' ? ['Escucharlo'] : []), 'En Word', 'Platicarlo']),
      ),
      `cada uno con “En Word” y “Platicarlo”; el resumen del socio, también con “Escucharlo” (${JSON.stringify(visto.filas.map(una => una.botones))})`,
    );
    // The chips follow the falta lists of the example: three entries for 'gobierno' give “Le
    // faltan 3 datos”, and the empty list of 'socio' gives “Listo para revisar”.
    dice(
      socio!.chip === 'Listo para revisar' &&
        gobierno!.chip === 'Le faltan 3 datos' &&
        gobierno!.texto.includes('Le falta: las prácticas contables') &&
        socio!.texto.includes('Sólo para el socio que firma: no se le manda al cliente.'),
      `cada uno dice para quién es y lo que le falta, con su pastilla (${visto.filas.map(una => una.chip).join('; ')})`,
    );
    dice(
      visto.nota.includes('Varemo no envía nada') &&
        visto.nota.includes('Van al legajo desde que se abre la visita final'),
      `y que nada se manda solo (${visto.nota})`,
    );
    // Yields one boolean per visible “En Word”, telling whether it has the glass style, plus the
    // labels of any accent buttons in the block. Comparing with five true values checks the number
    // of buttons and their style at once.
    const [enWord, principales] = await js(cual => {
      const seVen = (que: string) =>
        [...document.querySelectorAll(que)].filter(uno => uno.checkVisibility());
      return [
        seVen(`${cual} button`)
          .filter(uno => uno.textContent === 'En Word')
          .map(uno => uno.matches('.boton-vidrio')),
        seVen(`${cual} .boton-acento`).map(uno => uno.textContent),
      ] as const;
    }, CIERRE);
    dice(
      igual(enWord, Array(5).fill(true)) && principales.length === 0,
      `los cinco “En Word”, en azul bajito: no compiten con lo principal de la sección (${principales})`,
    );
    await traer(CIERRE);
    await revisa('Antes de firmar, los documentos del cierre');
    await foto('cierre-documentos');
    // The :not() leaves out the “Platicarlo” kind of button, which would otherwise also be a
    // candidate for this selector.
    await clicEn('[data-doc="memorandum"] .boton-vidrio:not(.platicar-tarjeta)');
    const mensaje = (await lee('[data-doc="memorandum"] .cierre-mensaje'))?.texto;
    // Reads what the page noted down as requested. Equality with a single key shows that one click
    // asked for one document, and for the right one.
    const pedidos = await js('cierreFoto');
    dice(
      igual(pedidos, ['memorandum']) && mensaje?.includes('eliges dónde guardarlo'),
      `“En Word” pide ése, y dice qué hace (${pedidos}: ${mensaje})`,
    );
    // Kept in a variable because the same data is painted again at the end of this part, once the
    // binder state has been photographed.
    const suyo = conFrases({ mas: [DE_LOS_LITIGIOS] });
    await panel({ ...suyo, cierre: cierreParaVer(ejemploCierre(true)) });
    const enElLegajo = await leer(marco, CIERRE);
    // The example marks only the memorandum as completado, yet the button is required on every
    // row: what brings it is the binder state of the whole set, not that mark.
    dice(
      enElLegajo.filas.every(({ botones }) => botones.includes('Abrir el del legajo')),
      `ya en el legajo, cada uno abre el que se sella (${enElLegajo.filas[0]!.botones.join(', ')})`,
    );
    await traer(CIERRE);
    await revisa('los documentos del cierre, ya en el legajo');
    await foto('cierre-en-el-legajo');
    // Back to the state without the binder, which is the one the part on the letters starts from.
    await panel(suyo);
  });

  await parte('las cartas', async () => {
    const abogados = crearDice('abogados');
    const frases = await frasesDelSocio(js);
    // Rebuilds the sentence as the list shows it: “en los litigios…” becomes “En los litigios….”,
    // so includes can look for the entire sentence and not a fragment.
    const suya = `${DE_LOS_LITIGIOS[0]!.toUpperCase()}${DE_LOS_LITIGIOS.slice(1)}.`;
    abogados(
      frases.includes(suya) && !frases.some(una => una.includes('no ha llegado')),
      `antes de fechar, el socio ve lo que falta registrar o revelar de los litigios, con su norma, sin que impida (${frases[1]})`,
    );
    await traer('#firmar-mas', 'center');
    await revisa('Antes de firmar, lo de los litigios para el socio');
    await foto('abogados-antes-de-firmar');

    const visto = await leer(marco, ABOGADOS);
    const [, segunda, tercera] = visto.filas;
    // The tone is taken from the last class of the chip, so 'x y listo' would give 'listo'. This
    // relies on the tone class being written last; another class added after it would break the
    // comparison.
    abogados(
      visto.titulo === 'Las cartas a los abogados' &&
        igual(
          visto.filas.map(({ clave, chip, tono }) => [clave, chip, tono.split(' ').at(-1)]),
          [
            ['L1', 'Llegó directo', 'listo'],
            ['L2', 'Por comprobar', 'espera'],
            ['L3', 'Por mandar', 'espera'],
          ],
        ),
      `después de los documentos del cierre, una carta por abogado con su pastilla (${visto.filas.map(una => `${una.nombre}: ${una.chip}`).join('; ')})`,
    );
    abogados(
      segunda!.asuntos.length === 2 &&
        segunda!.asuntos[0]!.startsWith('A2 · Fiscal') &&
        segunda!.texto.includes('Abogado de fuera · 2 asuntos') &&
        segunda!.texto.includes('por medio de la empresa, no directo (NIA 505, párrafo 10)') &&
        tercera!.texto.includes('Abogado de la casa · 1 asunto') &&
        tercera!.texto.includes(
          'Le falta: la fecha; la firma de la dirección. Va entre corchetes en el Word',
        ),
      `cada una dice de fuera o de la casa, sus asuntos en lista, cómo va y lo que le falta (${tercera!.texto})`,
    );
    // L3 is the one still “Por mandar”, and so the only row expected to offer “Ya la mandé”, ahead
    // of the two common buttons.
    abogados(
      visto.filas.every(({ clave, botones }) =>
        igual(botones, [...(clave === 'L3' ? ['Ya la mandé'] : []), 'En Word', 'Platicarlo']),
      ),
      `cada una con “En Word” y “Platicarlo”; la que no se manda, con “Ya la mandé” (${JSON.stringify(visto.filas.map(una => una.botones))})`,
    );
    abogados(
      visto.nota.includes('la prepara la dirección y la manda el despacho') &&
        visto.nota.includes('Varemo no envía nada'),
      `arriba, quién la prepara, quién la manda y que nada sale solo (${visto.nota})`,
    );
    await traer(ABOGADOS);
    await revisa('Antes de firmar, las cartas a los abogados');
    await foto('abogados-cartas');
    await traer('[data-carta="L3"]', 'center');
    await foto('abogados-por-mandar');
    await clicEn('[data-carta="L1"] .boton-vidrio:not(.platicar-tarjeta)');
    const mensaje = (await lee('[data-carta="L1"] .abogado-mensaje'))?.texto;
    const pedidas = await js('abogadosFoto');
    abogados(
      igual(pedidas, ['L1']) && mensaje?.includes('eliges dónde guardarlo'),
      `“En Word” pide la de ese abogado, y dice qué hace (${pedidas}: ${mensaje})`,
    );
    await traer('[data-carta="L1"]', 'center');
    await foto('abogados-en-word');
  });

  await parte('abierta la final, y una carta sin respuesta', async () => {
    // Paints everything the final stage needs in one go: both sentences for the partner, the
    // documents already in the binder and the first letter without an answer.
    await panel({
      ...conFrases({ mas: [DE_LOS_LITIGIOS, NO_HA_LLEGADO] }),
      cierre: cierreParaVer(ejemploCierre(true)),
      litigios: litigiosParaVer(sinRespuesta()),
    });
    const { nota } = await leer(marco, CIERRE);
    dice(
      nota.includes('También están en el legajo, en “Cierre del encargo”'),
      `abierta la final, dice que también están en el legajo (${nota})`,
    );
    // The first row is the letter that sinRespuesta altered; the checks on the chip, the tone and
    // the notes depend on the panel keeping that order.
    const [primera] = (await leer(marco, ABOGADOS)).filas;
    const frases = await frasesDelSocio(js);
    crearDice('abogados')(
      primera!.chip === 'Sin respuesta' &&
        primera!.tono.includes('rojo') &&
        primera!.texto.includes('NIA 501, párrafo 11') &&
        frases.includes(`${conMayuscula(NO_HA_LLEGADO)}.`),
      `la que no llegó, en rojo y con lo que toca; antes de fechar va aparte (${primera!.texto})`,
    );
    await traer(ABOGADOS);
    await revisa('Antes de firmar, una carta a un abogado sin respuesta');
    await foto('abogados-sin-respuesta');
    // Requires the two texts in separate notes, next step first and history last, and no visible
    // “Ver más”, so that nothing the partner must act on is left folded away.
    crearDice('abogados')(
      !primera!.verMas &&
        primera!.notas[0]?.startsWith(
          'Lo que toca: Otro procedimiento, como una junta con el abogado y la dirección',
        ) &&
        primera!.notas.at(-1)?.startsWith('Lleva 26 días sin respuesta. Se mandó el 20 de enero'),
      `lo que toca, primero y con su norma; al final, lo que ya pasó, sin “Ver más” (${JSON.stringify(primera!.notas)})`,
    );
  });

  await parte('“Ya la mandé”', async () => {
    const abogados = crearDice('abogados');
    const SUYA = '[data-carta="L3"]';
    // Read before clicking, because both the question and the final message must carry this same
    // name.
    const nombre = (await lee(`${SUYA} .nombre-papel`))?.texto;
    // The same selector reached “En Word” on L1; on L3 it has to land on “Ya la mandé”, which
    // comes first there, and the question read next confirms it.
    await clicEn(`${SUYA} .boton-vidrio:not(.platicar-tarjeta)`);
    const pregunta = await js(cual => {
      // Inside this callback panel is the question's element and hides the panel function of the
      // scene.
      const panel = document.querySelector(`${cual} .pregunta-quita`)!;
      const textos = (que: string) =>
        [...panel.querySelectorAll(que)].map(uno => uno.textContent!.replace(/\s+/g, ' ').trim());
      return {
        texto: panel.textContent!,
        dia: textos('.campo-fecha').join(),
        medios: [...panel.querySelectorAll('.carta-mandada-medio')].map(uno => [
          uno.textContent,
          uno.ariaChecked,
        ]),
        renglones: textos('.renglon-pregunta'),
        botones: textos('.hoja-acciones button'),
      };
    }, SUYA);
    // Checks the state before anything is chosen: “Correo” comes selected and the other three do
    // not. ariaChecked holds strings, hence 'true' and 'false' in quotes. The day is matched only
    // by its shape, such as “20 de enero de 2027”, so the check does not depend on a particular
    // date.
    abogados(
      pregunta.texto.startsWith(`¿Ya mandaste la carta a ${nombre}?`) &&
        pregunta.texto.includes('confirmaciones') &&
        /\d+ de [a-z]+ de \d{4}/.test(pregunta.dia) &&
        igual(pregunta.medios, [
          ['Correo', 'true'],
          ...['Mensajería', 'Plataforma', 'Otro'].map(uno => [uno, 'false']),
        ]) &&
        pregunta.renglones.some(uno => uno.startsWith('Gasta: No gasta')) &&
        igual(pregunta.botones, ['Cancelar', 'Anotarla']),
      `“Ya la mandé” pregunta antes: el día, en el calendario propio, y cómo se mandó (${JSON.stringify(pregunta)})`,
    );
    await traer(`${SUYA} .pregunta-quita`, 'center');
    await revisa('Antes de firmar, “Ya la mandé” con su pregunta');
    await foto('gustos1-carta-ya-la-mande');
    // Picks the second medium, “Mensajería”, rather than the preselected one, so the record proves
    // that the choice travels and not just the default.
    await clicEn(`${SUYA} .carta-mandada-medio:nth-child(2)`);
    await clicEn(`${SUYA} .pregunta-quita .boton-acento`);
    const mensaje = (await lee(`${SUYA} .abogado-mensaje`))?.texto;
    const anotadas = await js('cartasMandadasFoto');
    // The anchored pattern admits exactly one record with its keys in this order. The medium is
    // stored as 'mensajeria', without the accent of its label, and the date in year-month-day form
    // with any value.
    abogados(
      /^\[{"id":"L3","fecha":"\d{4}-\d\d-\d\d","medio":"mensajeria"}\]$/.test(
        JSON.stringify(anotadas),
      ) && mensaje?.startsWith(`Anotada: la carta a ${nombre} se mandó el`),
      `“Anotarla” manda esa carta, su día y su medio, y lo dice (${JSON.stringify(anotadas)}: ${mensaje})`,
    );
  });

  await parte('la copia del socio', async () => {
    await js('verDespacho()');
    await js(copia => window.pintarVisor(copia), COPIA);
    // The copy is painted anew by pintarVisor, so its fold has to be opened again before reading
    // buttons.
    await clicEn('#lista-firmar .plegable-boton');
    const botones = async (bloque: string) =>
      (await leer(marco, bloque)).filas.map(una => una.botones.join(', '));
    const [documentos, cartas] = [await botones(CIERRE), await botones(ABOGADOS)];
    // Same rows as in the office panel minus “Platicarlo”; the partner's summary, third in order,
    // keeps “Escucharlo”. Since each row's buttons are joined into one string, any additional
    // button would show up as a difference.
    dice(
      igual(documentos, ['En Word', 'En Word', 'Escucharlo, En Word', 'En Word', 'En Word']),
      `en la copia del socio, cada uno con “En Word”, sin “Platicarlo” (${documentos.join('; ')})`,
    );
    crearDice('abogados')(
      igual(cartas, ['En Word', 'En Word', 'En Word']),
      `y cada carta, igual (${cartas.join('; ')})`,
    );
    await traer(CIERRE);
    await revisa('Antes de firmar, los documentos del cierre en la copia del socio');
    await foto('cierre-en-la-copia');
    await traer(ABOGADOS);
    await revisa('Antes de firmar, las cartas a los abogados en la copia del socio');
    await foto('abogados-en-la-copia');
  });
});
