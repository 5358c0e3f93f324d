// Apariencia: el tamaño de toda la app, con un clic y con el teclado, y dos cielos.

import { enHoja } from '../../../photo/escena.ts';
import { type Marco, recorrido } from '../../../photo/marco.ts';
import { platicar } from '../../../photo/respuesta.ts';
import type { CieloPiezas } from './renderer/capas_cielo.ts';

/**
 * The order matters: a label's position plus one picks its button through nth-of-type, and the
 * joined labels must match, in order, what both size controls show.
 */
const TAMANOS = ['Normal', 'Grande', 'Más grande'];

/** «Tamaño de la letra»: crece lo que se lee, y los botones se quedan igual. */
async function lasLetras(marco: Marco): Promise<void> {
  const { js, dice, clicEn, aire, foto } = marco;
  // A conversation comes first because the measurement needs a reply bubble on the page; without
  // one, `at(-1)` would be undefined and reading its style would throw.
  await platicar(
    marco,
    '¿Cómo vamos con bancos?',
    'Ya quedó la revisión de bancos: cuadra al centavo. Falta el arqueo de la caja chica del 30 de septiembre.',
  );
  const elegir = (n: number) =>
    enHoja(marco, '#apariencia-boton', 'apariencia', () =>
      clicEn(`#letra-texto button:nth-of-type(${n})`),
    );
  const vistas: { cual: string; letra: number; boton: number }[] = [];
  for (const [i, cual] of TAMANOS.entries()) {
    await elegir(i + 1);
    // The label is read from the checked option instead of copied from `cual`, so a click that
    // selects the wrong size shows up in the comparison below.
    vistas.push(
      await js(() => {
        const burbuja = [...document.querySelectorAll('#mensajes .burbuja.suya')].at(-1)!;
        return {
          cual: document.querySelector('#letra-texto [aria-checked="true"]')!.textContent!.trim(),
          letra: Number.parseFloat(getComputedStyle(burbuja).fontSize),
          boton: document.querySelector<HTMLElement>('#enviar')!.offsetWidth,
        };
      }),
    );
    await aire(`la letra ${cual}`);
    await foto(`q3-letra-${['normal', 'grande', 'mas'][i]}`);
  }
  const [normal, grande, mas] = vistas;
  // Normal must measure 16.5 px, give or take 0.1, and each step must be strictly larger than the
  // one before. The send button's width has to be identical in all three readings, which shows
  // that only the reading text grew.
  dice(
    vistas.map(({ cual }) => cual).join() === TAMANOS.join() &&
      Math.abs(normal!.letra - 16.5) < 0.1 &&
      normal!.letra < grande!.letra &&
      grande!.letra < mas!.letra &&
      vistas.every(({ boton }) => boton === normal!.boton),
    `sólo crece lo que se lee, y los botones se quedan igual ${JSON.stringify(vistas)}`,
  );
  // Back to Normal, so the text size chosen here doesn't stay behind.
  await elegir(1);
}

interface ConCielo {
  cieloPiezas: CieloPiezas;
}
type Fase = 'auto' | 'atardecer' | 'dia' | 'noche';
type Clima = 'despejado' | 'lluvia' | 'nublado';

/** Cada cielo con estrellas o lluvia: cuántas, y qué tanto se ven. */
const DISCRETOS: readonly [Fase, Clima, { estrellas: number; gotas: number; opacidad?: number }][] =
  [
    ['dia', 'lluvia', { estrellas: 0, gotas: 56 }],
    ['noche', 'lluvia', { estrellas: 0, gotas: 56 }],
    ['noche', 'despejado', { estrellas: 60, gotas: 0, opacidad: 1 }],
    ['noche', 'nublado', { estrellas: 20, gotas: 0, opacidad: 0.35 }],
  ];

/** Nada en el cielo cuesta al desplazarse: pocas piezas, en un solo dibujo fijo. */
async function discreto({ js, crearDice }: Marco, cielo: (fase: Fase, clima: Clima) => unknown) {
  const dice = crearDice('cielo');
  for (const [fase, clima, { estrellas, gotas, opacidad }] of DISCRETOS) {
    await cielo(fase, clima);
    const visto = await js(() => {
      // These names hide the expected values of the same name from the loop: here they are the
      // page's own lists, and only their lengths travel back.
      const { estrellas, gotas, estrellasOpacidad } = (globalThis as unknown as ConCielo)
        .cieloPiezas;
      const capas = [...document.querySelectorAll('#cielo > :is(.estrellas, .lluvia)')].map(una =>
        getComputedStyle(una),
      );
      // `dibujos` counts star and rain layers whose background is an image, so exactly one may be
      // painted at a time. `sueltas` counts elements nested inside those layers; zero means no
      // star or drop is an element of its own.
      return {
        estrellas: estrellas.length,
        gotas: gotas.length,
        opacidad: estrellasOpacidad,
        dibujos: capas.filter(una => una.backgroundImage.startsWith('url(')).length,
        desenfocadas: capas.filter(una => una.filter !== 'none').length,
        sueltas: document.querySelectorAll('#cielo :is(.estrellas, .lluvia) *').length,
      };
    });
    dice(
      visto.estrellas === estrellas &&
        visto.gotas === gotas &&
        visto.opacidad === (opacidad ?? null) &&
        visto.dibujos === 1 &&
        visto.desenfocadas + visto.sueltas === 0,
      `${fase}, ${clima}: pocas y tenues, en un solo dibujo fijo y sin desenfoque (${JSON.stringify(visto)})`,
    );
  }
}

/** Con el teclado no se sale de la hoja; y lo que explica usa todo su ancho. */
async function adentro({ js, dice, app }: Marco): Promise<void> {
  const afuera = () =>
    js(() => !document.querySelector('#apariencia')!.contains(document.activeElement));
  let salidas = 0;
  // Each Tab is followed by a look at the focus, so leaving the sheet and coming back in still
  // counts as an exit.
  for (let vez = 0; vez < 16; vez++) {
    await app.ventana.tecla('Tab');
    salidas += Number(await afuera());
  }
  await app.ventana.tecla('Tab', { shift: true });
  dice(
    salidas === 0 && !(await afuera()),
    `con Tab, y también de regreso, se sigue en la hoja (${salidas} salidas)`,
  );
  const notas = await js(() =>
    [...document.querySelectorAll('#apariencia .leyes-bloque > .nota')].flatMap(nota => {
      // A hidden note has no width to compare; the empty array makes `flatMap` drop it.
      if (!nota.checkVisibility()) return [];
      const caja = nota.parentElement!;
      const { paddingLeft, paddingRight } = getComputedStyle(caja);
      // `clientWidth` includes the padding, so it is taken off first: a 400 px box with 16 px on
      // each side leaves 368, and a 360 px note gives 8 left over, which fails the limit of 2.
      const libre =
        caja.clientWidth - Number.parseFloat(paddingLeft) - Number.parseFloat(paddingRight);
      return Math.round(libre - nota.getBoundingClientRect().width);
    }),
  );
  // The length is checked too because `every` is true on an empty list, and a sheet with no
  // visible notes would pass.
  dice(
    notas.length > 0 && notas.every(sobra => sobra <= 2),
    `lo que explica llega a la orilla (le sobran ${notas} px)`,
  );
}

/** El segundo clic de un doble clic no vuelve a oprimir; en un control de − y +, cada clic cuenta. */
async function dobleClic({ js, dice, app }: Marco): Promise<void> {
  const picado = async (clase: string) => {
    // The class goes in as an argument because the function runs in the page, where `clase`
    // doesn't exist.
    await js(suya => {
      const caja = document.createElement('div');
      caja.id = 'de-la-escena';
      caja.className = suya;
      caja.style.cssText = 'position: fixed; inset: 300px auto auto 300px; z-index: 99999';
      const boton = document.createElement('button');
      boton.textContent = 'Mandar';
      boton.style.cssText = 'width: 120px; height: 44px';
      // The count lives in the box's dataset because it is read in a later call. With no click at
      // all it is never written, and `Number(undefined)` gives NaN, which equals neither expected
      // total.
      boton.onclick = () => {
        caja.dataset.clics = String(Number(caja.dataset.clics ?? 0) + 1);
      };
      caja.append(boton);
      document.body.append(caja);
    }, clase);
    // The box is fixed at 300, 300 and its button measures 120 by 44, so this point falls on the
    // button.
    await app.ventana.clic(340, 320, { veces: 2 });
    return js(() => {
      const caja = document.getElementById('de-la-escena')!;
      caja.remove();
      return Number(caja.dataset.clics);
    });
  };
  // One after the other, never together: both boxes use the same id, and each is removed before
  // the next is created.
  const [suelto, seguido] = [await picado(''), await picado('stepper')];
  dice(
    suelto === 1 && seguido === 2,
    `un doble clic cuenta una vez, y las dos en un − o un + (${suelto} y ${seguido})`,
  );
}

export const apariencia = recorrido({ nombre: 'apariencia', etiqueta: 'letra' }, async marco => {
  const { js, dice, panel, foto, revisa, tecla, clicEn, hasta } = marco;
  /** Lo que se ve cuando la app llega a ese tamaño. */
  const leer = async (zoom: number) => {
    // Waits for the zoom to arrive before measuring. The rounding is needed because 1.15 * 100
    // gives 114.99999999999999, which would never equal 115.
    await hasta(`Math.round(devicePixelRatio * 100) === ${zoom}`);
    await js('fotografo.esperarPintado()');
    return js(() => {
      const botones = [...document.querySelectorAll('#letra-tamano button')];
      return {
        zoom: Math.round(devicePixelRatio * 100),
        tamanos: botones.map(uno => uno.textContent!.trim()).join(),
        elegido: botones
          .filter(uno => uno.ariaChecked === 'true')
          .map(uno => uno.textContent!.trim())
          .join(),
        sobra: document.documentElement.scrollWidth - innerWidth,
      };
    });
  };
  // `indexOf` counts from 0 and nth-of-type from 1: «Grande» is at 1, so it clicks the second
  // button.
  const elegir = (cual: string) =>
    clicEn(`#letra-tamano button:nth-of-type(${TAMANOS.indexOf(cual) + 1})`);
  const cielo = (fase: Fase, clima: Clima) =>
    js(
      como => {
        window.guardarCielo(como);
        window.pintarApariencia();
      },
      { fase, clima },
    );

  await panel();
  await enHoja(marco, '#apariencia-boton', 'apariencia', async () => {
    await revisa('Configuración › Apariencia');
    await foto('apariencia');
    await adentro(marco);
    // Nothing has been chosen yet, so this expects the app to start at 115 %, in «Grande»; the
    // steps that follow count from there.
    let t = await leer(115);
    dice(
      t.zoom === 115 && t.elegido === 'Grande' && t.tamanos === TAMANOS.join(),
      `en Configuración › Apariencia, «Tamaño de toda la app»: Normal, Grande (la de siempre, ${t.zoom} %) y Más grande`,
    );
    await elegir('Más grande');
    t = await leer(130);
    dice(
      t.zoom === 130 && t.elegido === 'Más grande' && t.sobra <= 0,
      `«Más grande»: toda la app crece (${t.zoom} %) y no se pasa a lo ancho`,
    );
    await revisa('Configuración › Apariencia, con la letra Más grande');
    await foto('letra-mas-grande');

    await tecla('-');
    t = await leer(115);
    dice(
      t.zoom === 115 && t.elegido === 'Grande',
      `⌘ − la achica a la de al lado (${t.zoom} %) y el ajuste lo dice`,
    );
    // Two presses from 115: the first reaches 100 and the second has to leave it there, since that
    // is the smallest size.
    await tecla('-');
    await tecla('-');
    t = await leer(100);
    dice(
      t.zoom === 100 && t.elegido === 'Normal',
      `⌘ − otra vez, Normal (${t.zoom} %), y no baja de ahí`,
    );
    await tecla('0');
    t = await leer(115);
    dice(
      t.zoom === 115 && t.elegido === 'Grande',
      `⌘ 0 la regresa a Grande, la de siempre (${t.zoom} %)`,
    );
    await tecla('=');
    t = await leer(130);
    dice(t.zoom === 130, `⌘ + (o ⌘ =, en un teclado en inglés) la crece (${t.zoom} %)`);
    // Returns to 115 % and waits for it, so the sky pictures and the checks that follow aren't
    // taken at 130 %.
    await elegir('Grande');
    await leer(115);

    await cielo('atardecer', 'lluvia');
    await foto('apariencia-lluvia');
  });
  // Read outside the `enHoja` callback, once the sheet is closed, because what matters is where
  // the focus lands afterwards.
  const regresa = await js(() => document.activeElement?.id);
  dice(regresa === 'apariencia-boton', `al cerrarla, el foco regresa a su botón (${regresa})`);
  await foto('cielo-lluvia');
  await discreto(marco, cielo);
  await cielo('auto', 'nublado');
  await foto('cielo-nublado');
  await cielo('auto', 'lluvia');
  await foto('q5-cielo-lluvia');
  // `discreto` and the pictures change the saved sky, so it is left on automatic and clear before
  // the last two parts.
  await cielo('auto', 'despejado');
  await marco.parte('el doble clic', () => dobleClic(marco));
  await lasLetras(marco);
});
