// Un pendiente cuya respuesta choca con lo que se comprobó: entra con un fundamento o la decide el socio. Y
// la carta de lo que los pendientes esperan del cliente.

import { preguntaAlPicar } from '../../../photo/antes.ts';
import { correoQuePide } from '../../../photo/ejemplo_cliente.ts';
import { deUnPapel, PARA_EL_CLIENTE } from '../../../photo/ejemplo_pendientes.ts';
import { EMPRESA } from '../../../photo/ejemplos.ts';
import { recorrido } from '../../../photo/marco.ts';
import { dice as dijo, leePorConfirmar, propone, yaSePlatico } from '../../../photo/platica.ts';
import { foto as delChat } from '../../asistente/chat/principal/ejemplo.ts';
import { foto as contestados } from '../pendientes/principal/ejemplo.ts';

/**
 * Saved in the page as the person using it, and expected later in the pill that says who insisted.
 */
const QUIEN = 'Ana Ruiz';
const ES_UN_COBRO = 'Es el cobro de una factura, no un préstamo.';
const FUENTE = 'Estado de cuenta de diciembre, página 3';
/**
 * The notice hung on P3. Its fields come back in the checks: the source, the earlier answer from
 * `sobre` in quotes, and the citation, written here with “¶6” and expected on screen as “párrafo
 * 6”.
 */
const AVISO = {
  estado: 'abierto',
  texto:
    'El estado de cuenta dice que lo depositó el socio y la cartera no tiene ninguna factura por ese importe.',
  fuente: FUENTE,
  cita: 'NIA 500, ¶6',
  sobre: { texto: ES_UN_COBRO, quien: QUIEN },
};
/**
 * Common to both proposals in the scene. Only the second adds a `fundamento`, so that is what
 * explains the different outcome. Its notice and source are also compared with what gets saved.
 */
const DE_LA_PLATICA = {
  aviso: 'El estado de cuenta dice que lo depositó el socio y la cartera no tiene la factura.',
  tipo: 'documento',
  fuente: FUENTE,
};

/**
 * The direct-child selector leaves out rows nested deeper, and a lookup by `querySelector` takes
 * the first match.
 */
const PRIMERA = '#pendientes-filas > .fila-lista';
/**
 * Compares as text, so order counts. That is enough for these flat lists, and a missing list
 * simply comes out different instead of throwing.
 */
const igual = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b);

/**
 * The parts run in order on the same page and share its state, which is why each one prepares the
 * panel or empties the saved answers before relying on them.
 */
export const choca = recorrido({ nombre: 'choca', etiqueta: 'aviso' }, async marco => {
  const { js, dice, panel, clicEn, hasta, lee, revisa, foto, pon, parte } = marco;
  // Puts P3 back to open with its notice. The second part calls it again because the first one
  // leaves it waiting for the partner.
  const conAviso = () => panel({ pendientes: deUnPapel({ P3: { aviso: AVISO } }) });
  const seCierra = () => hasta(`!document.getElementById('aclaracion').checkVisibility()`);
  // The function runs inside the page, so the reason travels as an argument and not as a captured
  // variable. Assigning `value` from a script fires no event, hence the `input` sent by hand so
  // the page learns of the text.
  const escribir = (razon: string) =>
    js(que => {
      const caja = document.querySelector<HTMLTextAreaElement>('#platica-razon')!;
      caja.value = que;
      caja.dispatchEvent(new Event('input', { bubbles: true }));
    }, razon);
  // Comes before painting so that the panel already knows who is answering.
  await js(quien => localStorage.setItem('varemo-quien', quien), QUIEN);

  await conAviso();
  await clicEn('#lista-pendientes .plegable-boton');
  await js(() => document.querySelector('#lista-pendientes')!.scrollIntoView());
  const aviso = await lee(`${PRIMERA} .aviso-hoja`);
  dice(
    aviso?.texto.startsWith('Antes de cerrarlo: tu respuesta choca con lo que se comprobó') &&
      [
        'Fuente: Estado de cuenta',
        'Tu respuesta: “Es el cobro de una factura',
        'Entra sólo con un fundamento que se pueda revisar',
      ].every(parte => aviso.texto.includes(parte)),
    `el aviso dice por qué choca, su fuente, la respuesta y que entra sólo con fundamento: ${aviso?.texto.slice(0, 80)}…`,
  );
  // Each button arrives as a tuple whose first element is its text.
  const botones = (await lee(`${PRIMERA} .botones-pendiente`))?.botones.map(([texto]) => texto);
  const chips = await js(
    cual => [...document.querySelector(cual)!.querySelectorAll('.chip')].map(c => c.textContent),
    PRIMERA,
  );
  // The list of buttons is compared whole and in order: one more option, such as a direct way to
  // insist from the row, would make this check fail.
  dice(
    igual(botones, ['Así', 'Platicarlo']) && chips.includes('Ojo: el asistente te dejó un aviso'),
    `🔒 la persona se queda con lo recomendado o lo platica: ${botones?.join(', ')}`,
  );
  const fundamento = await lee(`${PRIMERA} .fundamento-papel`);
  dice(
    fundamento?.texto === 'Fundamento: NIA 500, párrafo 6',
    `🔤 la cita, en palabras: ${fundamento?.texto}`,
  );
  await revisa('un pendiente con un aviso');
  await foto('pendiente-aviso');

  await parte('insiste sin fundamento', async () => {
    // Leaves the conversation already held, with the person insisting and admitting there is no
    // document, so the proposal that follows has its context.
    yaSePlatico(marco, [
      dijo('tuya', 'Para mí es un cobro: el cliente dice que viene de una factura.'),
      dijo(
        'suya',
        'Choca con lo que se comprobó. **NIA 500 ¶6:** entra con un documento que lo pruebe, la factura o su cobro, que yo abro y compruebo.\n\nSin él no se aplica, y lo decide el socio.',
      ),
      dijo('tuya', 'No tengo el documento, pero me lo confirmó el gerente.'),
    ]);
    await clicEn(`${PRIMERA} .botones-pendiente .boton-vidrio`);
    const insiste = await propone(marco, 'concluir_pendiente', {
      texto: 'Es el cobro de una factura; no se registra como préstamo.',
      ...DE_LA_PLATICA,
    });
    // Without a basis three things must come together: the notice with its source, a box for the
    // reason (`razon` is not null) and a last button that hands the decision to the partner.
    dice(
      insiste.aviso.startsWith('Ojo: El estado de cuenta dice') &&
        [
          `Fuente: ${FUENTE}.`,
          'Sin un fundamento que se pueda revisar no se aplica',
          'lo decide el socio',
        ].every(parte => insiste.aviso.includes(parte)) &&
        insiste.razon !== null &&
        insiste.botones.at(-1)?.[0] === 'Insisto: que lo decida el socio',
      `en la plática, sin fundamento: el aviso, que no se aplica y lo decide el socio, y la caja de la razón: ${insiste.aviso.slice(0, 60)}…`,
    );
    // The seeded message says “NIA 500 ¶6”. Finding it in words and without the sign shows that
    // the conversation converts the citation as well, not just the row.
    const dichos = await lee('#aclaracion-mensajes');
    dice(
      dichos?.texto.includes('NIA 500, párrafo 6') && !dichos.texto.includes('¶'),
      '🔤 en la plática también va la cita en palabras',
    );
    // Takes the lower edge of the button and of the box that holds it, in whole pixels. If the
    // button's is greater, part of it falls below the box.
    const [boton, caja] = await js(() =>
      ['platica-si', 'platica-confirmar'].map(id =>
        Math.round(document.getElementById(id)!.getBoundingClientRect().bottom),
      ),
    );
    dice(boton! <= caja!, `el botón se ve entero, sin desplazar nada: ${boton} de ${caja}`);
    await revisa('insistir en la respuesta de un pendiente');
    await foto('pendiente-platica-insiste');

    // Empties what was saved so that a length of 0 after the click means that this click saved
    // nothing.
    pon(contestados, { respuestas: [] });
    await clicEn('#platica-si');
    const { mensaje } = await leePorConfirmar(marco);
    dice(
      contestados.respuestas.length === 0 && mensaje.startsWith('Escribe tu razón'),
      `🔒 sin su razón escrita no se guarda nada: ${mensaje.slice(0, 60)}…`,
    );
    // The refusal leaves the conversation open, so the reason is written there and the same button
    // is pressed again.
    await escribir('El gerente de crédito lo confirmó por teléfono; la factura está en papel.');
    await clicEn('#platica-si');
    await seCierra();
    // Once the conversation closes, the page reads its data again and repaints; the pill read
    // below must come from what was saved.
    await js('varemo.visor().then(pintarVisor)');
    // Separating the first answer from the rest lets `mas.length === 0` prove that exactly one was
    // saved, and that the refused attempt left none.
    const [suya, ...mas] = contestados.respuestas;
    const espera = await lee(`${PRIMERA} .chip.warn`);
    dice(
      mas.length === 0 &&
        suya?.aviso === DE_LA_PLATICA.aviso &&
        suya.fuente === FUENTE &&
        suya.fundamento === null &&
        suya.razon?.startsWith('El gerente de crédito') &&
        espera?.texto === `Espera al socio: ${QUIEN} insistió sin fundamento`,
      `🔒 se guarda con su aviso, su fuente y su razón, y espera al socio: ${espera?.texto}`,
    );
  });

  await parte('con fundamento', async () => {
    await conAviso();
    yaSePlatico(marco, [
      dijo('tuya', 'Ya subí la factura que se cobró con ese depósito.'),
      dijo(
        'suya',
        'Abrí **Factura F-118.pdf**: es del 28 de diciembre, por el mismo importe y a nombre del cliente, y el estado de cuenta la da por cobrada el 30.\n\nCon ese fundamento, entra.',
      ),
    ]);
    await clicEn(`${PRIMERA} .botones-pendiente .boton-vidrio`);
    // The same claim about the deposit and the same notice as before, now with a document, the
    // place in it and what it says.
    const entra = await propone(marco, 'concluir_pendiente', {
      texto: 'Es el cobro de la factura F-118; no se registra como préstamo.',
      ...DE_LA_PLATICA,
      fundamento: {
        fuente: 'Factura F-118.pdf',
        lugar: 'página 1',
        dice: 'Factura del 28 de diciembre por el mismo importe, cobrada el 30.',
      },
    });
    // The opposite outcome to the previous part: no box for the reason, and the last button is a
    // plain confirmation.
    dice(
      entra.aviso.includes(
        'Entra con tu fundamento, que el asistente abrió y comprobó: Factura F-118.pdf (página 1)',
      ) &&
        entra.razon === null &&
        entra.botones.at(-1)?.[0] === 'Sí, así queda',
      `con un fundamento que el asistente abrió, entra sin más: …${entra.aviso.slice(-90)}`,
    );
    await foto('pendiente-platica-fundamento');
    // Cleared again so that the answer saved in the first part does not enter this count.
    pon(contestados, { respuestas: [] });
    await clicEn('#platica-si');
    await seCierra();
    const [suya, ...mas] = contestados.respuestas;
    // The basis must be saved, and the reason must be missing: nobody was asked for one.
    dice(
      mas.length === 0 && suya?.fundamento?.fuente === 'Factura F-118.pdf' && !suya.razon,
      `y se guarda con él: ${suya?.fundamento?.fuente}`,
    );
  });

  await parte('la carta para el cliente', async () => {
    // Ya está su plan, y no le pide nada.
    const sola = { pedidoAlCliente: correoQuePide([]), respuestas: null };
    // With nothing in the week's mail or in the plan, the section's count can come only from the
    // pending items. That makes the 3 checked below a test of that sum.
    await panel({ ...sola, cliente: PARA_EL_CLIENTE });
    await clicEn('#lista-cliente .plegable-boton');
    await js(() => document.querySelector('#lista-cliente')!.scrollIntoView());
    const carta = await js(() => {
      // Collected inside the page and returned as plain text and numbers, since the elements
      // themselves stay there.
      const hoja = document.querySelector('#pendientes-carta')!;
      const textos = (que: string) =>
        [...hoja.querySelectorAll(que)].map(uno => uno.textContent!.trim());
      return { titulos: textos('.titulo'), pide: textos('li').length, texto: hoja.textContent! };
    });
    const cuantas = await lee('#lista-cliente .cuenta');
    // The first title is the letter's heading; those that follow are the areas, in the order in
    // which they are read.
    const [titulo, ...areas] = carta.titulos;
    dice(
      cuantas?.texto === '3' &&
        titulo === `Lo que necesitamos de ${EMPRESA}` &&
        igual(areas, ['Contabilidad', 'Tesorería']) &&
        carta.pide === 3,
      `«Para pedirle al cliente»: la carta por área, lista para mandarla: ${areas.join(', ')}`,
    );
    // Searches without regard to case and also within words, so it is stricter than looking for
    // whole terms. `P\d` catches an item's number, such as P3.
    dice(
      !/P\d|recomiendo|NIA|materialidad|fundamento/i.test(carta.texto),
      'sin números de pendientes, ni lo que se recomienda, ni normas',
    );
    const sinTexto = await lee('#cliente-sin-texto .nota');
    dice(
      sinTexto?.texto.startsWith('Un pendiente espera algo del cliente') &&
        sinTexto.texto.includes('P11'),
      `y lo que todavía no dice cómo pedirse: ${sinTexto?.texto}`,
    );
    const PREGUNTA = '#cliente-sin-texto .pregunta-quita';
    // Pressing the button must first bring up the question; it is photographed and then left
    // through its text button, so it is not in the way of what follows.
    await preguntaAlPicar(marco, '#cliente-sin-texto [data-pide]', PREGUNTA, 'Pedírselo');
    await foto('t-pregunta-cliente');
    await clicEn(`${PREGUNTA} .boton-texto`);
    const despues = await lee('#cliente-despues');
    // What falls after the cut shows up as a notice with its number, and the letter text read
    // earlier must not mention November.
    dice(
      despues?.seVe &&
        despues.texto.includes('después del corte de la visita abierta (septiembre de 2026)') &&
        despues.texto.includes('P12') &&
        !carta.texto.includes('noviembre'),
      `🔒 ahora sólo se pide lo de la visita abierta: ${despues?.texto}`,
    );
    await revisa('«Para pedirle al cliente»');
    await foto('para-el-cliente');

    // Empties the letter and the later items but keeps the one without wording. That one still
    // makes the section visible, so the empty sheet can be examined.
    await panel({
      ...sola,
      cliente: { ...PARA_EL_CLIENTE, total: 0, markdown: '', despues: [] },
    });
    const nada = await js(() => {
      const hoja = document.querySelector('#pendientes-carta')!;
      // The computed colour is text. From “rgba(255, 255, 255, 0.5)” four numbers come out and the
      // one at index 3 is the opacity, 0.5; “rgb(…)” has only three, so it counts as 1, fully
      // opaque, and would not pass the limit of 0.6.
      const fondo = getComputedStyle(hoja).backgroundColor;
      return {
        texto: hoja.textContent!.trim(),
        vacia: hoja.matches('.vacia'),
        alfa: Number(fondo.match(/[\d.]+/g)?.[3] ?? 1),
        copiar: document.querySelector('#cliente-copiar')!.checkVisibility(),
      };
    });
    dice(
      nada.vacia &&
        nada.texto === 'Todavía no hay nada listo para pedirle al cliente.' &&
        nada.alfa < 0.6 &&
        !nada.copiar,
      `sin nada que pedir, en lugar de la hoja va una nota discreta y sin “Copiar” (${nada.alfa})`,
    );
    await js(() => document.querySelector('#lista-cliente')!.scrollIntoView());
    await foto('para-el-cliente-nada');

    // Brings the full letter back, because with the empty one the copy button is hidden and could
    // not be pressed.
    await panel({ ...sola, cliente: PARA_EL_CLIENTE });
    // Forgets any earlier copy, so what is read afterwards comes from this click.
    pon(delChat, { copiado: null });
    await clicEn('#cliente-copiar');
    // Copying is asynchronous; the message stops being empty when it has finished, and only then
    // is the result looked at.
    await hasta(`document.getElementById('cliente-mensaje').textContent`);
    const mensaje = await lee('#cliente-mensaje');
    // Two forms are checked, the HTML with real list items and the plain text, since the place
    // where it is pasted may accept just one of them.
    dice(
      delChat.copiado?.html?.includes('<li') &&
        delChat.copiado.texto.includes('Tesorería') &&
        mensaje?.texto.startsWith('Copiado'),
      '“Copiar” la copia con formato, con sus listas de verdad, y en texto',
    );
  });
});
