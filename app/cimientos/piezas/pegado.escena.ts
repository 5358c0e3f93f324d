// El título de una sección abierta se queda arriba mientras se recorre: con sus saltos, sin tapar lo que trae a la
// vista, sin brincos y, detrás de sus curvas, sólo con el cielo.
import { leerPng } from '../../../photo/contraste.ts';
import { abiertas, EN_MAPAS } from '../../../photo/ejemplo_ficha.ts';
import { enLasDos, type Marco, recorrido } from '../../../photo/marco.ts';
import { CIELOS } from '../../../photo/resumen.ts';

/**
 * The section that must exceed two panel heights, and so carries jump buttons; the helpers below
 * use it unless told otherwise.
 */
const LARGA = '#lista-ficha';
const CORTA = '#lista-destraba';

/** Catorce propuestas, y siete más en tres mapas. */
const PREGUNTAS = Array.from({ length: 14 }, (_, i) => ({
  ...abiertas()[i % 3]!,
  id: `Q${i + 41}`,
}));
/**
 * Repeats three examples by remainder. Items 1 and 4 are moved to the 2000 map, and `renglon` runs
 * from 100 to 106 so the copies differ.
 */
const SIETE = Array.from({ length: 7 }, (_, i) => {
  const una = EN_MAPAS.porPasar[i % 3]!;
  const tercero = i % 3 === 1 && { archivo: 'MAPA_2026_2000.md', donde: 'Mapa del rubro 2000' };
  return { ...una, ...tercero, renglon: 100 + i };
});

/**
 * Takes its measurements in a single call inside the page, so they describe the same moment, and
 * returns plain values that can be printed when a check fails. Vertical positions are relative to
 * `#visor`: a `titulo` of 0 touches its top, and a negative `fin` means the section ends above its
 * bottom.
 */
const leer = ({ js }: Marco, seccion = LARGA) =>
  js(cual => {
    const una = document.querySelector(cual)!;
    const caja = (que: Element) => que.getBoundingClientRect();
    const [titulo, nombre, flecha, saltos] = [
      '.plegable-titulo',
      '.plegable-nombre',
      '.flecha',
      '.saltos',
    ].map(que => una.querySelector<HTMLElement>(que)!) as [Element, Element, Element, HTMLElement];
    const visor = document.querySelector('#visor')!;
    const [v, s, t, f, n] = [visor, una, titulo, flecha, nombre].map(caja) as [
      ...[DOMRect, DOMRect, DOMRect, DOMRect, DOMRect],
    ];
    const botones = [...saltos.children].filter(uno => uno.checkVisibility());
    const deSaltos = caja(saltos);
    // Overlap is judged only while the buttons share the line of the name. Once they wrap below
    // it, their horizontal positions may coincide without covering anything.
    const enSuRenglon = botones.length > 0 && deSaltos.top < n.bottom;
    const boton = document.querySelector('#ver-asistente')!;
    const b = caja(boton);
    const centro = (a: DOMRect) => a.top + a.height / 2;
    return {
      pegado: titulo.matches('.pegado'),
      cielo: titulo.querySelector(':scope > .titulo-cielo') !== null,
      larga: una.matches('.larga'),
      saltos: botones.map(uno => uno.textContent).join(),
      titulo: Math.round((t.top - v.top) * 10) / 10,
      arriba: Math.round(s.top - v.top),
      fin: Math.round(s.bottom - v.bottom),
      altos: s.height / v.height,
      redondo: Number.parseFloat(getComputedStyle(titulo).borderTopLeftRadius) >= 24,
      desnivel: Math.round(Math.abs(centro(f) - centro(n))),
      encimados: enSuRenglon && (n.right > deSaltos.left + 1 || deSaltos.right > f.left + 1),
      flecha: f.width > 0 && f.top >= v.top - 1 && f.right <= v.right,
      tapada:
        boton.checkVisibility() &&
        b.left < f.right &&
        f.left < b.right &&
        b.top < f.bottom &&
        f.top < b.bottom,
      cabe: t.bottom <= v.bottom && t.top >= v.top,
      cerrada: una.querySelector('.plegable-boton')!.ariaExpanded === 'false',
      alFinal: visor.scrollTop >= visor.scrollHeight - visor.clientHeight - 2,
    };
  }, seccion);

/** Deja el principio de una sección a esos puntos por arriba del panel. */
async function baja({ js }: Marco, cuanto: number, seccion = LARGA): Promise<void> {
  // The target is the section's place within the scrolled content plus `cuanto`. With 900 the
  // section starts about 900 pixels above the panel; with -2 it starts about 2 below, before its
  // title sticks.
  await js(
    (cual, puntos) => {
      const visor = document.querySelector('#visor')!;
      const suya = document.querySelector(cual)!.getBoundingClientRect();
      const top = Math.floor(visor.scrollTop + suya.top - visor.getBoundingClientRect().top);
      visor.scrollTo({ top: top + puntos, behavior: 'instant' });
    },
    seccion,
    cuanto,
  );
  await js('fotografo.antesDeLaFoto()');
}

type Pixeles = (x: number, y: number) => readonly number[];

/** Los colores de la ventana, por su lugar en la página. */
async function pixeles({ js, app }: Marco): Promise<{ k: number; de: Pixeles }> {
  await js('fotografo.antesDeLaFoto()');
  const { ancho, alto, canales, puntos } = leerPng(await app.ventana.foto());
  // Photo pixels per page pixel: a photo 2000 wide of a window 1000 wide gives 2. Callers can then
  // ask in page coordinates whatever the screen density.
  const k = ancho / (await js<number>('innerWidth'));
  const entre = (valor: number, tope: number) => Math.max(0, Math.min(tope - 1, Math.floor(valor)));
  return {
    k,
    // Rows come first in the buffer, so the index is row times width plus column, times the values
    // per pixel. Coordinates outside the photo are clamped to its edge, and just the first three
    // values are compared.
    de(x, y) {
      const i = (entre(y * k, alto) * ancho + entre(x * k, ancho)) * canales;
      return [...puntos.subarray(i, i + 3)];
    },
  };
}

/**
 * The largest difference in a single channel, not a sum: [10, 20, 30] against [12, 20, 27] gives
 * 3.
 */
const distancia = (a: readonly number[], b: readonly number[]) =>
  Math.max(...a.map((valor, i) => Math.abs(valor - b[i]!)));

/** Afuera de las curvas del título pegado se ve el cielo, igual que sin el panel. */
async function esquinas(marco: Marco, lugar: string): Promise<void> {
  const { js, dice } = marco;
  // Tras cambiar la ventana de tamaño, el cielo se pinta al rato: que no sea entre una foto y la otra.
  await js(() => window.guardarCielo({}));
  await baja(marco, 700);
  const { x, y, ancho, alto, panel } = await js(cual => {
    const { left, top, width, height } = document.querySelector(cual)!.getBoundingClientRect();
    const panel = document.querySelector('#visor')!.getBoundingClientRect().top;
    return { x: left, y: top, ancho: width, alto: height, panel };
  }, `${LARGA} .plegable-titulo`);
  // Uses `visibility` so that hidden elements keep their space and the measured positions remain
  // valid. An empty string removes the inline value again.
  const esconder = (cuales: string, visibility: string) =>
    js(
      (suyos, como) => {
        for (const uno of document.querySelectorAll<HTMLElement>(suyos))
          uno.style.visibility = como;
      },
      cuales,
      visibility,
    );
  // The button is hidden in both photos, which leaves the panel as the one thing switched between
  // them.
  await esconder('#ver-asistente', 'hidden');
  const con = await pixeles(marco);
  await esconder('#visor', 'hidden');
  const sin = await pixeles(marco);
  await esconder('#visor, #ver-asistente', '');
  const radio = Math.min(32, alto / 2);
  let vistos = 0;
  let peor = 0;
  // Starts just under the panel's top edge, because a stuck title may sit slightly above it and
  // that strip is cut off. Steps of half a pixel also catch thin traces on dense screens.
  for (let dy = panel - y + 0.25; dy < radio; dy += 0.5)
    for (let dx = -1; dx < radio; dx += 0.5) {
      // La curva misma, con su orilla, sí es del título.
      if (Math.hypot(radio - dx, radio - dy) <= radio + 1.5) continue;
      // The same offset is tested from the left and right edges, so one pass covers both upper
      // corners.
      for (const suyo of [x + dx, x + ancho - dx]) {
        vistos++;
        peor = Math.max(peor, distancia(con.de(suyo, y + dy), sin.de(suyo, y + dy)));
      }
    }
  // The count matters as much as the color: if no point were compared, `peor` would stay at 0 and
  // the check would pass without having looked at anything.
  dice(
    vistos > 40 && peor <= 3,
    `${lugar}, en las esquinas del título pegado sólo se ve el cielo (${vistos} puntos; el que más cambia, ${peor} de 255)`,
  );
}

/** Pegarse y soltarse no mueve nada ni cambia ningún tono. */
async function sinBrincos(marco: Marco, lugar: string): Promise<void> {
  const { js, dice, hasta } = marco;
  // Measures the title, the section and the first question together, so the states before and
  // after sticking can be subtracted from one another.
  const medir = () =>
    js(cual => {
      const caja = (que: string) => document.querySelector(que)!.getBoundingClientRect();
      const [titulo, seccion] = [caja(`${cual} .plegable-titulo`), caja(cual)];
      return {
        alto: titulo.height,
        bajo: titulo.bottom,
        arriba: seccion.top,
        izquierda: seccion.left,
        derecha: seccion.right,
        pegado: document.querySelector(`${cual} .plegable-titulo`)!.matches('.pegado'),
        primero: caja(`${cual} .pregunta`).top,
        panel: caja('#visor').bottom,
      };
    }, LARGA);
  // Kept as source text because `hasta` receives its condition as a string.
  const TITULO = `document.querySelector('${LARGA} .plegable-titulo')`;
  // The two positions are 6 pixels apart, on either side of the point where the title sticks.
  // Waiting for the class before measuring keeps the photo from showing the previous state.
  await baja(marco, -2);
  await hasta(`!${TITULO}.matches('.pegado')`, 5000);
  const antes = await medir();
  const a = await pixeles(marco);
  await baja(marco, 4);
  await hasta(`${TITULO}.matches('.pegado')`, 5000);
  const luego = await medir();
  const b = await pixeles(marco);
  // How far the section really moved, about -6, taken from the measurements because the scroll
  // position may be rounded.
  const mueve = luego.arriba - antes.arriba;
  let fondo = 0;
  let orilla = 0;
  const { izquierda, derecha } = antes;
  const adentro = a.k < 1.5 ? 1 : 0.5;
  // Begins 8 pixels below whichever is lower, the title or the first question, so the title itself
  // stays out of the comparison. The inner points are looked up shifted by `mueve`, since the card
  // travels with the scroll.
  for (let y = Math.max(antes.primero, antes.bajo) + 8; y < antes.panel - 30; y += 3) {
    for (const x of [izquierda + 8, izquierda + 14, derecha - 14])
      fondo = Math.max(fondo, distancia(a.de(x, y), b.de(x, y + mueve)));
    // La orilla deja ver el cielo, que no se mueve con la tarjeta.
    for (const x of [izquierda + adentro, derecha - adentro])
      orilla = Math.max(orilla, distancia(a.de(x, y), b.de(x, y)));
  }
  // Movement of the first question beyond that of its section. If both go from 0 to -6 the result
  // is 0; a title that changed height on sticking would show up here.
  const salto = Math.abs(luego.primero - antes.primero - mueve);
  dice(
    !antes.pegado &&
      luego.pegado &&
      salto < 0.6 &&
      Math.abs(luego.alto - antes.alto) < 0.6 &&
      fondo <= 4 &&
      orilla <= 6,
    `${lugar}, al pegarse no mueve ni cambia de tono lo de abajo (${JSON.stringify({ antes: antes.pegado, luego: luego.pegado, mueve, salto, fondo, orilla })})`,
  );
}

/** De un solo salto no cruza ninguna orilla que alguien vigile: la página lo decide al desplazarse. */
async function deUnSalto(marco: Marco): Promise<void> {
  const { js, dice, hasta } = marco;
  const suyo = `document.querySelector('${LARGA} .plegable-titulo')`;
  const salta = (sentido: 1 | -1) =>
    js(hacia => {
      const visor = document.querySelector('#visor')!;
      visor.scrollBy({ top: hacia * (visor.clientHeight + 300), behavior: 'instant' });
    }, sentido);
  // Places the section's start 30 pixels above the panel's bottom, so its title is cut off there.
  // In a panel 700 high, the jump of 1000 then leaves that start 330 above the top.
  await baja(marco, 30 - (await js(() => document.querySelector('#visor')!.clientHeight)));
  const cortado = await leer(marco);
  await salta(1);
  await hasta(`${suyo}.matches('.pegado')`, 3000);
  const luego = await leer(marco);
  // The return trip matters too: the title must lose both its `pegado` class and its sky layer.
  await salta(-1);
  await hasta(`!${suyo}.matches('.pegado')`, 3000);
  const otra = await leer(marco);
  dice(
    !cortado.pegado &&
      !cortado.cabe &&
      luego.pegado &&
      luego.cielo &&
      luego.titulo <= 0 &&
      !otra.pegado &&
      !otra.cielo,
    `de cortado abajo a pasado de largo, de un salto, se pega con su cielo; de regreso se suelta (${JSON.stringify([cortado, luego, otra])})`,
  );
}

/**
 * Follows one visit in order, with each step starting where the last one left the page. It expects
 * the long section open, and leaves both sections closed.
 */
async function losSaltos(marco: Marco): Promise<void> {
  const { js, dice, clicEn, lee, revisa, foto } = marco;
  const salto = (n: 1 | 2) => clicEn(`${LARGA} .salto:nth-child(${n})`);
  const todo = (visto: object) => JSON.stringify(visto);
  await baja(marco, -1);
  let visto = await leer(marco);
  dice(
    visto.larga && visto.altos > 2 && !visto.pegado && visto.saltos === 'Arriba,Abajo',
    `una sección de más de dos pantallas lleva “Arriba” y “Abajo” en su título (${todo(visto)})`,
  );
  await baja(marco, 900);
  visto = await leer(marco);
  dice(
    visto.pegado &&
      Math.abs(visto.titulo) <= 3 &&
      visto.cielo &&
      visto.redondo &&
      visto.flecha &&
      visto.desnivel <= 2 &&
      !visto.encimados,
    `más abajo, su título sigue arriba: la misma píldora, con su flecha a la vista y nada encimado (${todo(visto)})`,
  );
  await revisa('una sección larga, con su título pegado');
  await foto('s-pegado');

  // Opening the maps makes the section longer, so this comes before the jump to its end. The text
  // of the button is read after the click.
  await clicEn('#ficha-ir-mapas');
  const mapas = await js(cual => {
    const titulo = document.querySelector(`${cual} .plegable-titulo`)!.getBoundingClientRect();
    const lista = document.querySelector('#ficha-por-pasar-lista')!;
    return {
      aire: document.querySelector('#ficha-por-pasar')!.getBoundingClientRect().top - titulo.bottom,
      mapas: lista.checkVisibility() ? lista.querySelectorAll('.ficha-mapa').length : 0,
    };
  }, LARGA);
  const boton = (await lee('#ficha-ir-mapas'))?.texto;
  dice(
    boton === 'Ver las 7 que siguen en 3 mapas' && mapas.aire >= -1 && mapas.mapas === 3,
    `“${boton}” las abre, debajo del título (${todo(mapas)})`,
  );

  await salto(2);
  visto = await leer(marco);
  dice(
    visto.pegado && visto.fin <= 0 && visto.fin >= -30,
    `“Abajo” lleva al final de la sección, con su título todavía arriba (${visto.fin})`,
  );
  await foto('s-larga-abajo');
  await salto(1);
  visto = await leer(marco);
  dice(
    !visto.pegado && visto.arriba >= 0 && visto.arriba <= 10,
    `y “Arriba”, al principio (${visto.arriba})`,
  );
  // Goes back to the end first, so that closing happens with the start of the section far out of
  // view.
  await salto(2);
  await clicEn(`${LARGA} .plegable-boton`);
  visto = await leer(marco);
  // A closed section may leave too little content to bring its title to the top. Being at the end
  // of the scroll is therefore accepted as well, provided the title is fully visible.
  dice(
    visto.cerrada && visto.cabe && !visto.pegado && (visto.alFinal || visto.arriba <= 12),
    `cerrarla desde abajo deja la vista en su título (${todo(visto)})`,
  );

  await clicEn(`${CORTA} .plegable-boton`);
  await baja(marco, 120, CORTA);
  visto = await leer(marco, CORTA);
  dice(
    !visto.larga && visto.saltos === '' && visto.pegado && Math.abs(visto.titulo) <= 3,
    `el título de una corta también se queda arriba, sin saltos (${todo(visto)})`,
  );
  await clicEn(`${CORTA} .plegable-boton`);
}

/**
 * The panel is filled and the long section opened before anything is measured. The jump and button
 * steps run once; the corner and tone comparisons are then repeated for both window layouts at the
 * hours in `CIELOS`, and once more without the chat.
 */
export const pegado = recorrido({ nombre: 'pegado' }, async marco => {
  const { js, dice, panel, clicEn, foto, parte } = marco;
  await panel({
    preguntas: PREGUNTAS,
    propuestas: { porPasar: SIETE, mas: 0, enEspera: 0 },
    entraron: [],
  });
  await clicEn(`${LARGA} .plegable-boton`);
  await parte('de un salto', () => deUnSalto(marco));
  await parte('los saltos', () => losSaltos(marco));
  // The previous part ends with the section closed. The click depends on its state, because
  // clicking an open one would close it.
  await js(cual => {
    const boton = document.querySelector<HTMLElement>(`${cual} .plegable-boton`)!;
    if (boton.ariaExpanded === 'false') boton.click();
  }, LARGA);
  await enLasDos(marco, async sufijo => {
    const lugar = sufijo ? 'en la ventana chica con la letra más grande' : 'con el chat';
    for (const [cielo, hora] of Object.entries(CIELOS)) {
      await js(cual => window.ponerHora(cual), hora);
      await esquinas(marco, `${lugar}, de ${cielo}`);
      await sinBrincos(marco, `${lugar}, de ${cielo}`);
    }
    // `sinBrincos` ends only 4 pixels past the start, so the page is scrolled down again for the
    // photo.
    await baja(marco, 700);
    if (sufijo) await foto(`s-pegado${sufijo}`);
  });
  // With the chat hidden its button can appear over the panel, which is the case where `tapada`
  // has something to detect.
  await js(() => window.mostrarChat(false));
  await esquinas(marco, 'sin el chat');
  await sinBrincos(marco, 'sin el chat');
  await baja(marco, 700);
  const visto = await leer(marco);
  dice(
    visto.pegado && visto.flecha && !visto.tapada && !visto.encimados,
    `sin el chat, su botón no tapa la flecha (${JSON.stringify(visto)})`,
  );
  await foto('s-pegado-sin-chat');
});
