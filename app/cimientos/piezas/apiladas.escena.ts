// Una hoja sobre otra: la última que se abre va al frente, con su flecha de regreso a la de abajo, que sigue como estaba.
import { PENDIENTES } from '../../../photo/ejemplo_pendientes.ts';
import { type Marco, recorrido } from '../../../photo/marco.ts';
import { propone, yaSePlatico } from '../../../photo/platica.ts';

const QUIEN = 'Ana Ruiz';
/**
 * Proposed in the chat and then looked for, without its full stop, in the sheet below.
 */
const CONCLUYE = 'Sí se agrega: la prueba cubre el riesgo de Comercial Muestra.';

/** Las que de verdad se abren una desde otra: la de abajo y la de encima. */
const PARES = [
  'aprobar pendiente',
  'pendiente nota',
  'leyes nota',
  'cambio-papel aprobar',
  'cambio-papel nota',
  'programa-hoja pendiente',
  'programa-hoja de-una-vez',
  'pendiente aclaracion',
  'equipo despierta',
  'cuenta red',
  'red cuenta',
  'cuenta comentario',
  'cuenta diagnostico',
  'nota lonuevo',
  'lonuevo cuenta',
  'contra-equipo nota',
  'copia-papel cuenta',
  'aprobar nota',
  'mejora comentario',
  'ahora-hoja despierta',
];

/** Con tanto escrito que su hoja se desliza. */
const largo = Array.from(
  { length: 60 },
  (_, i) =>
    `El depósito ${i + 1} de septiembre no trae quién lo hizo ni a qué factura corresponde.`,
).join('\n\n');
/**
 * Long text in each open item gives the sheet something to scroll; in a short one the browser
 * would clamp `scrollTop` to 0 and there would be no reading position to recover.
 */
const LARGOS = {
  ...PENDIENTES!,
  abiertas: PENDIENTES!.abiertas.map(uno => ({ ...uno, observado: largo })),
};

/**
 * Builds one stack of three, programme, pending item and its chat, and undoes it in each possible
 * way: the arrow, accepting a conclusion, Escape and the ×. Each step starts from the stack the
 * previous one left, so they can't be reordered freely.
 */
async function deTresEnTres(marco: Marco): Promise<void> {
  const { js, dice, clicEn, hasta, lee, revisa, foto, app, panel } = marco;
  // Asks what is painted at the centre of the window, which tells the front sheet from one that is
  // merely open. With no sheet there the id is an empty string. It gives up after 5 seconds and
  // answers with the result instead of throwing.
  const alFrente = async (id: string) => {
    const suya = `document.elementFromPoint(innerWidth / 2, innerHeight / 2).closest('.hoja-fondo')`;
    const llega = await hasta(`(${suya}?.id ?? '') === '${id}'`, 5000);
    await js('fotografo.esperarPintado()');
    return llega;
  };
  // Visible, even if another sheet covers it. Together with `alFrente` it tells a sheet that was
  // closed from one left underneath.
  const abierta = async (id: string) => (await lee(`#${id}`))?.seVe === true;
  const FILA = '#programa-filas .pendiente-corto';

  await clicEn('#ver-programa');
  const frentes = [await alFrente('programa-hoja')];
  // Read before the click, to compare later with the sheet name that the arrow announces.
  const titulo = (await lee(`${FILA} .nombre-papel`))?.texto ?? '';
  await clicEn(FILA);
  frentes.push(await alFrente('pendiente'));
  // Reads the position back because the browser limits it to what can be scrolled; the later
  // comparison uses that real value, not 180.
  const bajado = await js(() => {
    const cuerpo = document.querySelector('#pendiente-cuerpo')!;
    cuerpo.scrollTop = 180;
    return cuerpo.scrollTop;
  });
  yaSePlatico(marco, []);
  await clicEn('#pendiente-platicar');
  frentes.push(await alFrente('aclaracion'));
  dice(
    frentes.every(Boolean),
    `el pendiente se abre encima del programa y su plática encima de él (${frentes})`,
  );
  await revisa('la plática, encima del pendiente y del programa');
  await foto('t-pila-platica');

  const cabeza = await js(() => {
    const hoja = document.querySelector('#aclaracion')!;
    const [flecha, nombre, equis] = ['.hoja-atras', 'h2', '#aclaracion-cerrar'].map(
      cual => hoja.querySelector(cual)!,
    ) as [Element, Element, Element];
    const [a, b, c] = [flecha, nombre, equis].map(uno => uno.getBoundingClientRect());
    return {
      anchos: [a!.width, c!.width].map(Math.round),
      antes: a!.right <= b!.left,
      dibujo: flecha.querySelector('.trazo') !== null,
      dice: flecha.ariaLabel ?? '',
    };
  });
  // The label must name the sheet below: without its first 12 characters and its last one, it has
  // to match the end of the row's title. Asking for a width above 0 keeps a hidden arrow and a
  // hidden × from passing as equal.
  const { anchos, antes, dibujo, dice: regresa } = cabeza;
  dice(
    antes &&
      dibujo &&
      anchos[0]! > 0 &&
      anchos[0] === anchos[1] &&
      titulo.endsWith(regresa.slice(12, -1)),
    `su flecha, antes del título y del tamaño de la ×, dice a dónde regresa (${JSON.stringify(cabeza)}; ${titulo})`,
  );
  await clicEn('#aclaracion .hoja-atras');
  const regreso = await alFrente('pendiente');
  const sigue = await js<number>(`document.querySelector('#pendiente-cuerpo').scrollTop`);
  // `bajado > 0` matters: from 0 to 0 the position would look preserved without having been
  // tested.
  dice(
    regreso && !(await abierta('aclaracion')) && bajado > 0 && Math.abs(sigue - bajado) <= 1,
    `la flecha regresa al pendiente, donde se iba leyendo (${bajado} → ${sigue})`,
  );

  await clicEn('#pendiente-platicar');
  await alFrente('aclaracion');
  await propone(marco, 'concluir_pendiente', { texto: CONCLUYE });
  await clicEn('#platica-si');
  await alFrente('pendiente');
  // The sheet below is updated after the chat closes, so its text is read only once the message
  // appears.
  await hasta(
    `document.querySelector('#pendiente-mensaje').textContent.includes('Contestado')`,
    5000,
  );
  const contestado = (await lee('#pendiente'))?.texto ?? '';
  // The strict `false` asks for a `#pendiente-asi` that was found and is not visible; a failed
  // reading doesn't pass.
  dice(
    ['Contestada', CONCLUYE.slice(0, -1), 'Contestado'].every(uno => contestado.includes(uno)) &&
      (await lee('#pendiente-asi'))?.seVe === false,
    `lo que se concluyó en la plática ya se lee en la hoja de abajo (${contestado.slice(0, 160)})`,
  );
  // Expands the shortened paragraphs first, then allows 400 ms before measuring. A missing or
  // hidden button gives null instead of a misleading centre at 0.
  const saltos = await js(() => {
    for (const uno of document.querySelectorAll<HTMLElement>('#pendiente .ver-mas-parrafo'))
      uno.click();
    const centro = (cual: string) => {
      const suya = document.querySelector(cual);
      if (!suya?.checkVisibility()) return null;
      const { top, bottom } = suya.getBoundingClientRect();
      return Math.round((top + bottom) / 2);
    };
    return new Promise<(number | null)[]>(listo =>
      setTimeout(
        () => listo([centro('#pendiente .saltos-hoja button'), centro('#pendiente-cerrar')]),
        400,
      ),
    );
  });
  dice(
    saltos[0] !== null && Math.abs(saltos[0]! - saltos[1]!) <= 1,
    `“Arriba” y “Abajo”, a la altura de la × (${saltos})`,
  );
  await foto('t-pila-contestado');

  await app.ventana.tecla('Escape');
  dice(
    (await alFrente('programa-hoja')) && !(await abierta('pendiente')),
    'Escape regresa una sola hoja',
  );
  // Stacks the three again, because the arrow and Escape only take away the top one.
  await clicEn(FILA);
  await alFrente('pendiente');
  await clicEn('#pendiente-platicar');
  await alFrente('aclaracion');
  await clicEn('#aclaracion-cerrar');
  // Looks at every sheet in the page, not just these three, so one left behind by mistake would
  // also show.
  const quedan = await hasta(
    `[...document.querySelectorAll('.hoja-fondo')].every(uno => !uno.checkVisibility())`,
    5000,
  );
  dice(quedan, 'la × las cierra todas');

  // Con otros dos por contestar.
  await panel({ pendientes: LARGOS });
  // This time the second sheet opens from the programme's own button, and the programme must
  // remain open underneath.
  await clicEn('#ver-programa');
  await clicEn('#programa-de-una-vez-boton');
  dice(
    (await alFrente('de-una-vez')) &&
      (await abierta('programa-hoja')) &&
      (await lee('#de-una-vez .hoja-atras'))?.seVe,
    'contestarlos de una vez se abre encima del programa, con su flecha',
  );
  await foto('t-pila-de-una-vez');
  await clicEn('#de-una-vez .hoja-atras');
  await clicEn('#programa-cerrar');
}

/**
 * Tests the stacking alone: it shows sheets by changing `hidden`, without going through the
 * buttons that open them. The whole loop runs in the page, and `PARES` goes in as an argument
 * because the function can't reach this module's constants there.
 */
async function cadaPar({ js, dice }: Marco): Promise<void> {
  const malos = await js(async pares => {
    const hoja = (id: string) => document.getElementById(id)!;
    const abiertas = () => document.querySelectorAll<HTMLElement>('.hoja-fondo:not([hidden])');
    // `await null` lets pending microtasks run, mutation observer callbacks among them, before the
    // next sheet is shown.
    const cerrar = async () => {
      for (const una of abiertas()) una.hidden = true;
      await null;
    };
    const mal: string[] = [];
    for (const par of pares) {
      await cerrar();
      // In 'aprobar pendiente', `#aprobar` goes below and `#pendiente` on top. Each word must be
      // the id of an element in the page.
      const [abajo, encima] = par.split(' ').map(hoja) as [HTMLElement, HTMLElement];
      // One at a time and with a pause between them: the order of opening is what should decide
      // which is in front.
      for (const una of [abajo, encima]) {
        una.hidden = false;
        await null;
      }
      const frente = document
        .elementFromPoint(innerWidth / 2, innerHeight / 2)
        ?.closest('.hoja-fondo');
      // Only visible arrows count, whether the common one or the note's own. None would leave no
      // way back, and two would be confusing.
      const flechas = [...encima.querySelectorAll('.hoja-atras, #nota-atras')].filter(uno =>
        uno.checkVisibility(),
      );
      // Failures are collected instead of stopping at the first, so one run names each pair that
      // is wrong.
      if (frente !== encima || flechas.length !== 1 || abajo.hidden)
        mal.push(`${par}: ${frente?.id}, ${flechas.length} flechas`);
    }
    await cerrar();
    // Lo que es una pregunta se contesta: queda encima y no tiene a dónde regresar.
    for (const id of ['letrero', 'pendiente']) {
      // Here the order is the reverse of the pairs: `letrero` opens first and must still be in
      // front after `pendiente` opens.
      hoja(id).hidden = false;
      await null;
    }
    const frente = document
      .elementFromPoint(innerWidth / 2, innerHeight / 2)
      ?.closest('.hoja-fondo');
    if (frente?.id !== 'letrero') mal.push(`letrero: ${frente?.id}`);
    // Unlike the count above, this rejects an arrow that exists even if it is hidden.
    if (document.querySelector('#letrero .hoja-atras')) mal.push('letrero: con flecha');
    await cerrar();
    return mal;
  }, PARES);
  dice(
    malos.length === 0,
    `las ${PARES.length} que se abren una desde otra: la última al frente y con una flecha (${malos.join('; ')})`,
  );
}

export const apiladas = recorrido({ nombre: 'apiladas', etiqueta: 't' }, async marco => {
  // The name is stored before the panel is painted and the sheets are opened, so both parts run
  // with it already in place.
  await marco.js(quien => localStorage.setItem('varemo-quien', quien), QUIEN);
  await marco.panel({ pendientes: LARGOS });
  await marco.parte('de tres en tres', () => deTresEnTres(marco));
  await marco.parte('cada par', () => cadaPar(marco));
});
