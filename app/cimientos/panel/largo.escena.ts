// Los textos más largos que trae una auditoría: el correo al cliente, y cada tarjeta del panel con todo abierto. Ninguno
// se lee de corrido sin su «Ver más» ni se sale de su tarjeta.

import { auditoriaComparada } from '../../../photo/auditoria_comparada.ts';
import { PARA_LEER } from '../../../photo/botones_foto.ts';
import { leerPng } from '../../../photo/contraste.ts';
import { DOCE, LARGO } from '../../../photo/ejemplo_largo.ts';
import { AVANCE_QUIETO, PANEL } from '../../../photo/ejemplo_panel.ts';
import { TABLERO } from '../../../photo/ejemplo_tablero.ts';
import { enLasDos, type Marco, recorrido } from '../../../photo/marco.ts';
import { CIELOS } from '../../../photo/resumen.ts';
import { largosSinCortar, seSaleDeSuCaja } from '../../../photo/utiles.ts';
import { foto as portapapeles } from '../../asistente/chat/principal/ejemplo.ts';
import { foto as deLasCopias } from '../../distancia/copias/principal/ejemplo.ts';
import { paraVer } from '../../dudas/cliente/comun/ver.ts';
import { juntoParaElVisor } from '../../equipo/comparacion/comun/panel.ts';
import { vistaTablero } from '../../fila/tablero/comun/vista.ts';
import type { Papel } from './comun/avance.ts';
import type { VisorRecord } from './comun/registro.ts';

/**
 * Long enough to be cut in the letter. Its last words are the ones `elCorreo` looks for in the
 * copied text, so they have to stay at the end.
 */
const COSA =
  'Las balanzas de comprobación mensuales de enero a septiembre, a nivel de subcuenta y por mes, con sus auxiliares de las cuentas de resultados y una nota de quién las autorizó, porque sin ellas no se puede cruzar lo que trae el cierre de mes contra lo que dice la declaración que ya se presentó, ni explicar los movimientos que salen del rango que se pidió revisar en la planeación de la auditoría.';
/**
 * Eight long things in one area and a short one in the other: the first list needs its “Ver 3 más”
 * and the second needs no button. The eight are joined by single line breaks to stay one list,
 * while blank lines separate the blocks.
 */
const CARTA = [
  'Hola:',
  'Esto nos falta esta semana.',
  '## Contabilidad',
  Array.from({ length: 8 }, (_, i) => `- Cosa ${i + 1}. ${COSA}`).join('\n'),
  '## Nómina',
  '- Sólo una cosa corta.',
].join('\n\n');
/**
 * The same letter serves the weekly mail and the full request, so both can be measured with the
 * same reader and the same expected cuts.
 */
const PEDIDO = paraVer({
  correo: {
    total: 9,
    asunto: 'Lo que nos falta esta semana',
    markdown: CARTA,
    grupos: ['Contabilidad', 'Nómina'].map(area => ({ area, cosas: [], markdown: 'x' })),
  },
  solicitudes: { total: 8, faltan: 8, markdown: CARTA },
});

/**
 * Nine papers, all under rubro 500, the key that `instruirNueve` gives its only rubro. The count
 * is also the one in the caption “Instruir los 9”.
 */
const POR_INSTRUIR = Array.from({ length: 9 }, (_, i): Papel => {
  const nombre = `Papel por instruir ${i + 1}`;
  const nota =
    'Sin instructivo: se escribe con el papel del legajo 2025 como ejemplo y se prueba desde cero.';
  return { rubro: '500', nombre, estado: 'por_instruir', nota };
});

/**
 * The board with a weekly consumption filled in. `instruirNueve` relies on it when it expects a
 * text with “Gasta unos”.
 */
const MEDIDO = vistaTablero(
  { ...TABLERO, consumo: { max: { semanal: { pct: 0.6, corridas: 3 } } } },
  null,
  null,
);

/** Dicen cuál es algo, o los arma la aplicación con sus propias palabras: no crecen. */
const NO_CRECEN = new Set([
  'id',
  'clave',
  'corrida',
  'ruta',
  'archivo',
  'nombre',
  'papel',
  'rubro',
  'fecha',
  't',
  'desde',
  'hasta',
  'estado',
  'tipo',
  'titulo',
  'markdown',
  'empresa',
  'ejercicio',
  'carpeta',
  'fuente',
  'compu',
  'quien',
  'area',
  'llave',
  'version',
  'instructivo',
  'vara',
  'corrige',
  'pie',
  'explica',
  'texto',
  'nota_corta',
  'trabajo',
  'cuanto',
  'porQue',
  'asunto',
  'razon',
  'nota',
  'tema',
  'lugar',
  'riesgo',
  'asuntos',
]);
/** El mismo registro, con cada texto de más de un renglón repetido hasta ser muy largo. */
function alargar<T>(valor: T, clave = ''): T {
  // Items of a list keep the key of the list, so plain strings under an excluded key such as
  // `asuntos` stay as they are. Objects inside it are still walked, each property under its own
  // key.
  if (Array.isArray(valor)) return valor.map(uno => alargar(uno, clave)) as T;
  if (valor && typeof valor === 'object')
    return Object.fromEntries(
      Object.entries(valor).map(([suya, uno]) => [suya, alargar(uno, suya)]),
    ) as T;
  // Numbers, booleans and null come out untouched, as do strings under 40 characters, taken as
  // one-line texts.
  if (typeof valor !== 'string' || valor.length < 40 || NO_CRECEN.has(clave)) return valor;
  // Enough copies to reach about 700 characters: a text of 50 gives 14 copies, 713 with the spaces
  // between them. One already longer than 700 stays as a single copy.
  return Array(Math.ceil(700 / valor.length))
    .fill(valor)
    .join(' ')
    .trim() as T;
}

/** Lo que es para leer y no una acción, como se ve en la carta del cliente. */
const paraLeer = ({ js }: Marco) =>
  js(cuales => {
    const px = (medida: string) => Number.parseFloat(medida);
    // The size of a letter item is the yardstick for the buttons, so the letter must already be
    // painted with at least one item; without it this throws.
    const letra = px(getComputedStyle(document.querySelector('#correo-carta li')!).fontSize);
    // Hidden buttons are left out, so the result depends on what is folded at that moment. The
    // arrow counts as pointing up only when the `::after` is rotated exactly -90deg, and a
    // discreet button has smaller type than the letter but is at least 24 px tall.
    return [...document.querySelectorAll<HTMLElement>(cuales)]
      .filter(uno => uno.checkVisibility())
      .map(uno => ({
        dice: uno.textContent!.trim(),
        arriba: getComputedStyle(uno, '::after').rotate === '-90deg',
        discreta: px(getComputedStyle(uno).fontSize) < letra && uno.offsetHeight >= 24,
      }));
  }, PARA_LEER);

/**
 * Takes the client's letter through its states in order: folded, everything open, folded again,
 * copied, and finally the full request. Each check starts from the state the previous clicks left,
 * so moving a step changes what the later ones measure.
 */
async function elCorreo(marco: Marco): Promise<void> {
  const { js, dice, panel, pon, clicEn, revisa, foto } = marco;
  await panel({ pedidoAlCliente: PEDIDO });
  await clicEn('#lista-cliente .plegable-boton');
  const lee = (carta: string) =>
    js(cual => {
      // A button belongs to a list only if it comes right after it; otherwise `boton` is null,
      // which is what the short area must give.
      const listas = [...document.querySelectorAll(`${cual} > ul`)].map(lista => ({
        seVen: [...lista.children].filter(una => una.checkVisibility()).length,
        boton: lista.nextElementSibling?.matches('button')
          ? lista.nextElementSibling.textContent
          : null,
      }));
      const cuantos = (que: string) =>
        [...document.querySelectorAll(`${cual} ${que}`)].filter(uno => uno.checkVisibility())
          .length;
      return {
        listas,
        cortados: cuantos('.renglon-carta.cortado'),
        conVerMas: cuantos('li > .ver-mas-parrafo'),
        vineta: getComputedStyle(document.querySelector(`${cual} li`)!).display,
      };
    }, carta);
  const abrirTodo = () => marco.lee('#cuerpo-cliente > .abrir-todo');
  // The array is evaluated left to right: read, repaint with the same data, read again. The empty
  // slot drops the result of the repaint. A button lost in the repaint would make the check fail.
  const [antes, , despues] = [
    await abrirTodo(),
    await panel({ pedidoAlCliente: PEDIDO }),
    await abrirTodo(),
  ];
  marco.crearDice('detalles')(
    [antes, despues].every(uno => uno?.seVe && uno.texto === 'Abrir todo'),
    `“Abrir todo” sigue ahí después de volver a pintarse el panel (${antes?.texto}, ${despues?.texto})`,
  );
  const correo = await lee('#correo-carta');
  const [primera, segunda] = correo.listas;
  // Of the eight things five show and three wait behind the button, 5 + 3 = 8; the other area has
  // a single item and nothing to unfold.
  dice(
    correo.listas.length === 2 &&
      primera!.seVen === 5 &&
      primera!.boton === 'Ver 3 más' &&
      segunda!.seVen === 1 &&
      segunda!.boton === null,
    `el correo, por área: sus primeras cinco y “Ver 3 más” (${JSON.stringify(correo)})`,
  );
  // Five, not eight: the three folded items are not visible and don't count, and the short one has
  // nothing to cut. The display must stay `list-item` because the browser draws the bullet only
  // for that value.
  dice(
    correo.cortados === 5 && correo.conVerMas === 5 && correo.vineta === 'list-item',
    `lo largo de cada una, cortado, con su viñeta (${JSON.stringify(correo)})`,
  );
  await js(() => document.querySelector('#correo-semana')!.scrollIntoView({ block: 'start' }));
  await revisa('el correo de la semana, plegado');
  await foto('al-correo');
  const cerradas = await paraLeer(marco);
  // `some` makes sure each of the three captions is present, and `every` then holds all the
  // visible reading buttons to the same size and a downward arrow.
  dice(
    ['Abrir todo', 'Ver más', 'Ver 3 más'].every(una => cerradas.some(suya => suya.dice === una)) &&
      cerradas.every(({ discreta, arriba }) => discreta && !arriba),
    `“Abrir todo”, “Ver 3 más” y “Ver más”: más chicos que el texto y de 24 px o más para picarlos (${JSON.stringify(cerradas)})`,
  );
  // Looks for the button by its place after the list and not by its caption, so it works both with
  // “Ver 3 más” and with “Ver menos”.
  const alFinal = () =>
    js(() =>
      document.querySelector('#correo-carta > ul + button')!.scrollIntoView({ block: 'center' }),
    );
  await alFinal();
  await foto('cierre-ver-mas');
  await clicEn('#cuerpo-cliente > .abrir-todo');
  const abiertas = await paraLeer(marco);
  const menos = abiertas.filter(una => una.dice === 'Ver menos');
  // More than one “Ver menos” is required, because the list has its own and the long items have
  // theirs.
  dice(
    abiertas.some(una => una.dice === 'Cerrar todo') &&
      menos.length > 1 &&
      abiertas.every(({ discreta, arriba }) => discreta && arriba),
    `abierto todo: “Cerrar todo” y cada “Ver menos”, con su flechita hacia arriba (${JSON.stringify(abiertas)})`,
  );
  await alFinal();
  await revisa('el correo de la semana abierto, con “Cerrar todo” y “Ver menos”');
  await foto('cierre-ver-menos');
  await clicEn('#cuerpo-cliente > .abrir-todo');
  // Emptied first, so whatever is read after the click was put there by this copy.
  pon(portapapeles, { copiado: null });
  await clicEn('#correo-copiar');
  await marco.hasta(`document.querySelector('#correo-mensaje').textContent`);
  const copiado = portapapeles.copiado?.texto ?? '';
  // “Cosa 8.” sits among the three items folded away and the other phrase at the end of a text
  // that is cut, so both kinds of hidden text must have been copied.
  dice(
    copiado.includes('Cosa 8.') && copiado.includes('la planeación de la auditoría'),
    `“Copiar el correo” lleva todo, también lo que está plegado (${copiado.length} letras)`,
  );
  const abierta = await lee('#correo-carta');
  dice(
    abierta.listas[0]!.seVen === 8 &&
      abierta.listas[0]!.boton === 'Ver menos' &&
      abierta.cortados === 0,
    `y queda toda a la vista, con su “Ver menos” (${JSON.stringify(abierta)})`,
  );
  await revisa('el correo de la semana, ya copiado');
  await foto('correo-copiado');
  await clicEn('#arranque .sub-boton');
  const arranque = await lee('#arranque-carta');
  dice(
    arranque.cortados === 5 && arranque.listas[0]!.boton === 'Ver 3 más',
    `“Todo lo que se le pide”, igual, al abrirlo (${JSON.stringify(arranque)})`,
  );
  await js('cerrarTodo()');
}

/** Lo que gasta «Revisar lo nuevo», antes de decir que sí. */
async function loQueGasta(marco: Marco): Promise<void> {
  const { dice, panel, clicEn, lee } = marco;
  // Repaints with the given expense, opens the question, reads its bubble and closes it with
  // Escape, so the next call starts from a closed one. A missing bubble gives an empty text, which
  // fails the checks instead of throwing.
  const pregunta = async (rutinaGasto: VisorRecord['rutinaGasto']) => {
    await panel({ avance: AVANCE_QUIETO, rutinaGasto });
    await clicEn('#revisar-nuevo');
    const texto = (await lee('#globo'))?.texto ?? '';
    await marco.app.ventana.tecla('Escape');
    return texto;
  };
  // Zero with one run counts as measured and must read “Menos de 1 %”; only null, below, means
  // there is no measurement.
  const medida = await pregunta({ pct: 0, veces: 1 });
  dice(
    medida.includes('Menos de 1 % de tu semana, de lo medido en esta auditoría') &&
      !medida.includes('sin medir'),
    `“¿Revisar lo nuevo?” dice lo medido en esta auditoría (${medida.slice(0, 300)})`,
  );
  const sinMedir = await pregunta(null);
  dice(
    sinMedir.includes('todavía sin medir'),
    `y, sin ninguna vuelta medida, lo dice (${sinMedir.slice(0, 300)})`,
  );
}

const LISTAS = [
  'trabaja-lista',
  'calendario-filas',
  'firmar-filas',
  'carta-filas',
  'destraba-filas',
  'equipo-filas',
];

/** Cuántas tarjetas trae cada lista, y las que no siguen el orden de todas. */
function desorden(listas: string[]) {
  // Boxes are measured as painted, so the cards must be open and settled before this runs. It
  // returns descriptions instead of failing at once, so a single message can name several bad
  // cards.
  const caja = (uno: Element) => uno.getBoundingClientRect();
  const enDesorden: string[] = [];
  const filas = listas.map(lista => {
    const suyas = [...document.querySelectorAll(`#${lista} > .fila-lista`)].filter(una =>
      una.checkVisibility(),
    );
    for (const fila of suyas) {
      const nombre = fila.querySelector('.nombre-papel')!;
      const chips = [...nombre.parentElement!.querySelectorAll('.chip')].map(caja);
      const grupo = fila.querySelector('.bloque-botones');
      const botones = [...(grupo?.querySelectorAll('button') ?? [])].filter(uno =>
        uno.checkVisibility(),
      );
      const n = caja(nombre);
      const adentro = caja(fila).width - 28;
      // Adds 8 px to each box for the gap: chips of 60 and 90 take 68 + 98 = 166. With a name of
      // 200 that is 366, so in a row with 350 to spare they are allowed to drop below the name.
      const largo = (cuales: DOMRect[]) => cuales.reduce((suma, { width }) => suma + width + 8, 0);
      // Las que no caben junto al nombre bajan juntas.
      const junto = n.width + largo(chips) > adentro || chips.every(c => c.top < n.bottom - 2);
      const arriba = [...fila.querySelectorAll('.nota-papel, .detalle')].filter(
        uno => uno.checkVisibility() && !grupo?.contains(uno),
      );
      // Each button must start below the end of each visible text, with 1 px of slack for
      // rounding. A card with no texts or no buttons passes, since there is nothing to compare.
      const abajo = arriba.every(uno => botones.every(b => caja(b).top >= caja(uno).bottom - 1));
      const enUno = new Set(botones.map(b => Math.round(caja(b).top))).size <= 1;
      // Buttons on several lines count as disorder only when their widths would have fitted on
      // one.
      if (!junto || !abajo || (!enUno && largo(botones.map(caja)) <= adentro))
        enDesorden.push(`${nombre.textContent} ${JSON.stringify({ lista, junto, abajo, enUno })}`);
    }
    return suyas.length;
  });
  return { filas, enDesorden };
}

/**
 * Paints the whole panel twice, with its usual texts and with very long ones, opens whatever folds
 * and applies the same four layout checks to both passes. The pass name starts each message, so a
 * failure tells which texts caused it.
 */
async function todoAbierto(marco: Marco): Promise<void> {
  const { app, js, dice, panel } = marco;
  const { pendientes } = PANEL;
  const { registro: comparado, ejercicio } = await auditoriaComparada(app);
  const todo = { ...PANEL, contraEquipo: juntoParaElVisor(comparado, ejercicio, []) };
  const conDoce = { ...pendientes!, abiertas: [...pendientes!.abiertas, ...DOCE.abiertas] };
  // `nota` is among the keys that `alargar` leaves alone, so the notes of the papers are made long
  // here; papers without one stay without it.
  const papeles = PANEL.avance!.papeles.map(uno => (uno.nota ? { ...uno, nota: LARGO } : uno));
  const pasadas = {
    'con lo que trae': todo,
    'con todo largo': alargar({
      ...todo,
      pendientes: conDoce,
      avance: { ...PANEL.avance!, papeles },
    }),
  };
  for (const [pasada, registro] of Object.entries(pasadas)) {
    // Closed before repainting, so the second pass doesn't inherit what the first one opened.
    await js('cerrarTodo()');
    await panel({ ...registro, tablero: MEDIDO });
    await js(() => {
      // Clicks only what is visible at that moment; something inside a closed block is skipped.
      const abre = (que: string) => {
        for (const boton of document.querySelectorAll<HTMLElement>(`#visor ${que}`))
          if (boton.checkVisibility()) boton.click();
      };
      // From the outside in: inner buttons become visible once their block is open, so another
      // order would leave some closed. The selectors pick only closed ones, because clicking an
      // open one would fold it.
      abre('.plegable-boton[aria-expanded="false"]');
      abre('.sub-boton[aria-expanded="false"]');
      abre('.fila-cabeza[aria-expanded="false"]');
      abre('details:not([open]) > summary');
      document.querySelector<HTMLElement>('#rubros-lista .rubro')!.click();
    });
    // Waits for the painting to settle, since the checks below compare positions and heights.
    await js('fotografo.esperarPintado()');
    const largos = await js<string[]>(largosSinCortar);
    dice(
      largos.length === 0,
      `${pasada}, ningún texto de más de cinco renglones sin su “Ver más” (${largos.length}: ${largos.slice(0, 99).join('; ')})`,
    );
    const salidos = await js<string[]>(seSaleDeSuCaja);
    dice(
      salidos.length === 0,
      `${pasada}, nada se sale de lo que deja su tarjeta (${salidos.length}: ${salidos.slice(0, 10).join('; ')})`,
    );
    const aUnLado = await js(() =>
      [...document.querySelectorAll('#visor :is(.fila-papel, .fila-pendiente)')].flatMap(fila => {
        const botones = fila.querySelector('.papel-derecha, .botones-tarjeta, .botones-pendiente');
        // Cards without a `.textos` block use whatever comes just before the buttons.
        const textos = fila.querySelector('.textos') ?? botones?.previousElementSibling;
        if (!botones?.checkVisibility() || !textos) return [];
        const [suyo, abajo, de] = [textos, botones, fila].map(uno => uno.getBoundingClientRect());
        // Lo último antes de los botones puede ser un “Ver más”.
        const aLoAncho = textos.matches('button') || suyo!.width > 0.85 * de!.width;
        // The text must take more than 85 % of the card, over 340 px in one of 400, and the
        // buttons must start under it, give or take a pixel.
        const bien = aLoAncho && abajo!.top >= suyo!.bottom - 1;
        return bien ? [] : [fila.textContent!.trim().slice(0, 60)];
      }),
    );
    dice(
      aUnLado.length === 0,
      `${pasada}, cada papel y cada pendiente con su texto a lo ancho y sus botones debajo (${aUnLado.length}: ${aUnLado.slice(0, 10).join('; ')})`,
    );
    const { filas, enDesorden } = await js(desorden, LISTAS);
    // An empty list would have no disorder to report, so each one must also bring at least one
    // visible card.
    dice(
      filas.every(cuantas => cuantas > 0) && enDesorden.length === 0,
      `${pasada}, toda tarjeta en el mismo orden: nombre y pastilla, lo que dice y, al final, sus botones juntos (${filas}; ${enDesorden.length}: ${enDesorden.slice(0, 8).join('; ')})`,
    );
  }
  await js('cerrarTodo()');
}

async function instruirNueve(marco: Marco): Promise<void> {
  const { js, dice, panel, clicEn, foto } = marco;
  const rubros = [{ clave: '500', nombre: 'Efectivo en caja y bancos' }];
  const avance = { ...PANEL.avance!, rubros, papeles: POR_INSTRUIR };
  // The nine papers replace those of the panel and there are no runs.
  await panel({ avance, tablero: MEDIDO, corridas: [] });
  await clicEn('#lista-instruir .plegable-boton');
  await enLasDos(marco, async sufijo => {
    const costo = await js(() => {
      const todos = document.querySelector('#instruir-todos')!;
      todos.scrollIntoView({ block: 'center' });
      const suyo = todos.querySelector('.lleva')!;
      const cuerpo = todos.closest('.plegable-cuerpo')!;
      const { paddingLeft, paddingRight } = getComputedStyle(cuerpo);
      const [a, b] = [suyo.getBoundingClientRect(), cuerpo.getBoundingClientRect()];
      // Distances to the inner edge of the body, padding taken off; a negative one means the text
      // sticks out. With the body at 100 and a padding of 16, a text starting at 110 gives -6 and
      // fails, while -1 passes as rounding.
      return {
        texto: suyo.textContent!,
        izquierda: Math.round(a.left - b.left - Number.parseFloat(paddingLeft)),
        derecha: Math.round(b.right - Number.parseFloat(paddingRight) - a.right),
      };
    });
    dice(
      costo.izquierda >= -1 && costo.derecha >= -1 && costo.texto.includes('Gasta unos'),
      `“Gasta unos…” de “Instruir los 9” no se sale de su tarjeta, ${sufijo ? 'chica' : 'de siempre'} (${JSON.stringify(costo)})`,
    );
    await foto(`al-instruir-gasta${sufijo}`);
  });
}

/** Los puntos de la hoja que cambiaron entre dos fotos, y por dónde. */
function diferencias(antes: Uint8Array, despues: Uint8Array) {
  const [una, otra] = [leerPng(antes), leerPng(despues)];
  // Width and channels come from the first photo and the same index is used on both, so the two
  // must have the same size and format.
  const { ancho, canales } = una;
  let cuantos = 0;
  let donde = '';
  for (let i = 0; i < una.puntos.length; i += canales) {
    let suma = 0;
    // Only the first three channels of each point are added; a fourth one, if present, is ignored.
    for (let c = 0; c < 3; c++) suma += Math.abs(una.puntos[i + c]! - otra.puntos[i + c]!);
    // Small changes are tolerated: differences of 8, 8 and 8 add up to 24 and are skipped, while
    // 9, 8 and 8 count.
    if (suma <= 24) continue;
    const punto = i / canales;
    // Keeps only the first point found, as column and row: in a photo 200 wide, point 450 is at
    // 50, 2.
    donde ||= `desde ${punto % ancho}, ${Math.floor(punto / ancho)}`;
    cuantos += 1;
  }
  return { cuantos, donde };
}

/**
 * Compares a photo of the sheet before and after the mouse goes in and out of a folded part.
 * Whatever else could change between the two, such as open parts or the place of the pointer, is
 * set the same for both. It leaves the sheet open, and a later part closes it.
 */
async function sinRayitas(marco: Marco): Promise<void> {
  const { app, js, dice, panel, clicEn, hasta, foto, mover, centro } = marco;
  await panel({ avance: AVANCE_QUIETO });
  await clicEn('#equipo-boton');
  await hasta(`document.querySelector('#equipo .capacidad-fila')`);
  await js(() => {
    const abiertas = '#equipo .parte-boton[aria-expanded="true"]';
    for (const boton of document.querySelectorAll<HTMLElement>(abiertas)) boton.click();
  });
  await foto('al-equipo-cerradas-arriba');
  const { x, y, ancho, alto } = await js(() => {
    const { left, top, width, height } = document
      .querySelector('#equipo .hoja')!
      .getBoundingClientRect();
    // Four pixels in from each side, which is why width and height lose eight; the border of the
    // sheet stays out of the comparison.
    return { x: left + 4, y: top + 4, ancho: width - 8, alto: height - 8 };
  });
  const { factor } = app.letra();
  // The rectangle of the photo is multiplied by the zoom: with a factor of 1.25, a width of 200
  // becomes 250.
  const hoja = { x: x * factor, y: y * factor, ancho: ancho * factor, alto: alto * factor };
  // The pointer rests here in both photos, near the corner of the sheet, so its own effect can't
  // pass for a difference.
  const afuera = [Math.round(x + 8), Math.round(y + 8)] as const;
  const parte = await centro(`[...document.querySelectorAll('#equipo .parte-boton')].at(-1)`);
  await mover(afuera);
  // Al repintar una parte, las orillas de junto quedan apenas distintas; de noche contrastan más, y contarían.
  await js(hora => window.ponerHora(hora), CIELOS.dia);
  await js('fotografo.antesDeLaFoto()');
  const limpia = await app.ventana.foto(hoja);
  // Several times over, so marks that add up with each repaint have a chance to show. The wait
  // after entering makes sure the highlighted state was painted before leaving it.
  for (let vez = 0; vez < 3; vez++) {
    await mover(parte);
    await js('fotografo.esperarPintado()');
    await mover(afuera);
    await js('fotografo.antesDeLaFoto()');
  }
  const { cuantos, donde } = diferencias(limpia, await app.ventana.foto(hoja));
  dice(
    cuantos === 0,
    `pasar el mouse por un plegable y sacarlo no deja rayitas (${cuantos} ${donde}, con el zoom ${factor})`,
  );
}

/** Una cifra y lo que la sigue, en un renglón donde no caben más. */
async function cifraEntera(marco: Marco): Promise<void> {
  const { js, hasta } = marco;
  await js(() => {
    const caja = document.createElement('p');
    caja.id = 'cifra-entera';
    caja.style.cssText =
      'position: fixed; inset: 80px auto auto 20px; width: 150px; font-size: 18px';
    // Written with ordinary spaces on purpose: the hard ones must be put in by the application,
    // and the wait below ends when the first appears.
    caja.textContent = 'en el país, 40.9 %, en 30 días y 2 veces';
    document.body.append(caja);
  });
  await hasta(`document.querySelector('#cifra-entera').textContent.includes('\\u00a0')`, 2000);
  const visto = await js(() => {
    const caja = document.querySelector('#cifra-entera')!;
    const suyo = caja.firstChild as Text;
    const tramo = document.createRange();
    const hasta = suyo.data.indexOf('%') + 1;
    // The six characters that end at the sign are “40.9 %” complete, so the range covers the
    // number, its space and the sign.
    tramo.setStart(suyo, hasta - 6);
    tramo.setEnd(suyo, hasta);
    const renglones = [...tramo.getClientRects()].filter(({ width }) => width > 1);
    // A range split between lines gives boxes with different tops, so one distinct top means the
    // figure stayed whole. Slivers of 1 px or less were dropped first.
    const medida = {
      duros: ['40.9\u00a0%', '30\u00a0días', '2\u00a0veces'].every(uno => suyo.data.includes(uno)),
      renglones: new Set(renglones.map(({ top }) => Math.round(top))).size,
    };
    // Removed before returning, so the later parts and their photos don't find it on the page.
    caja.remove();
    return medida;
  });
  marco.crearDice('arreglos4d')(
    visto.duros && visto.renglones === 1,
    `un número y su «%», sus «días» o sus «veces» van juntos, con espacio duro, en cualquier texto de la app (${JSON.stringify(visto)})`,
  );
}

/**
 * The parts share one window and run in this order. Most repaint the panel with the data they
 * need, but the last one starts by closing the sheet that «Tu equipo» left open, so it has to come
 * after it.
 */
export const largo = recorrido({ nombre: 'largo', etiqueta: 'al' }, async marco => {
  const { js, dice, parte, foto } = marco;
  await parte('el correo', () => elCorreo(marco));
  await parte('todo abierto', () => todoAbierto(marco));
  await parte('la cifra entera', () => cifraEntera(marco));
  await parte('instruir los nueve', () => instruirNueve(marco));
  await parte('lo que gasta revisar', () => loQueGasta(marco));
  await parte('«Tu equipo»', () => sinRayitas(marco));
  await parte('las del despacho, mientras llegan', async () => {
    await marco.clicEn('#equipo [aria-label="Cerrar"]');
    marco.pon(deLasCopias, { como: 'ninguna' });
    await js('abrirDespacho()');
    // Painted with null, the table has no audits to show and stays on its waiting note, which is
    // what gets checked.
    await js(() => window.pintarDespacho(null));
    await marco.hasta(`document.querySelector('#despacho-cargando .nota[data-espera]')`, 3000);
    const espera = await js(() => {
      const nota = document.querySelector('#despacho-tabla #despacho-cargando .nota')!;
      const circulo = getComputedStyle(nota, '::before');
      return {
        texto: nota.textContent,
        seVe: nota.checkVisibility(),
        marca: nota.getAttribute('data-espera'),
        gira: circulo.animationName !== 'none' && Number.parseFloat(circulo.width) > 0,
      };
    });
    dice(
      espera.seVe &&
        espera.texto === 'Trayendo las auditorías del despacho…' &&
        espera.marca === 'antes' &&
        espera.gira,
      `“Todas las auditorías”, mientras llegan, lo dice, con su círculo (${JSON.stringify(espera)})`,
    );
    await foto('al-despacho-cargando');
  });
});
