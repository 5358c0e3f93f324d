// El tiempo que ahorra Varemo y «Lo que llevó cada auditoría»: las horas del despacho, lo que costó contra lo que se
// cobró y cómo se anota, como lo ven el titular y los socios.

import { CUARENTA } from '../../../photo/despacho_grande.ts';
import { enLasDos, pantalla } from '../../../photo/escena.ts';
import { type Marco, recorrido } from '../../../photo/marco.ts';
import { enSuParte } from '../../../photo/parte_cuenta.ts';
import { foto as delTiempo } from '../tiempo/principal/ejemplo.ts';
import { anotado, cifrado, ejemploHonorarios, foto as losHonorarios } from './principal/ejemplo.ts';

const TIEMPO = 'El tiempo que ahorra Varemo';
const TITULO = 'Lo que llevó cada auditoría';
/**
 * Leaves out the row with the firm's own costs, so the first match is the first audit:
 * Distribuidora Ejemplo in the usual sample.
 */
const AUDITORIA = '.honorarios-fila:not(.costo-despacho)';
/**
 * Matches a form only while it is open, so clicks and readings can't land on a hidden one.
 */
const FORMA = '.honorarios-forma:not([hidden])';

/**
 * The order counts: the titles on screen are joined and compared with this list joined, and it
 * follows the order of `auditorias` in `ejemploHonorarios`.
 */
const SUYAS = [
  'Distribuidora Ejemplo, 2026',
  'Comercial Muestra, 2026',
  'Servicios Modelo, 2026',
  'Comercial Muestra, 2025',
];

/** Cuarenta auditorías de otras compus, cada una de millones; a una de cada cuatro le faltan horas. */
const DE_MUCHAS = CUARENTA.map(({ huella, nombre }, i) => {
  // The total grows by 1,000 per row to tell the rows apart: row 1 costs 1,413,350.75, which the
  // last photo waits for as “$1,413,351”. Changing the base or the step means changing that text
  // too.
  const [total, cobrado] = [1_412_350.75 + i * 1000, 4_250_000];
  // True for rows 1, 5, 9 and so on. Those rows get no `otras_horas` nor the figures that depend
  // on them, because spreading `false` adds nothing. In the others, 4,250,000 over 410.5 + 2,700
  // hours gives the 1,366.34 per hour.
  const falta_otras = i % 4 === 1;
  return {
    empresa: huella,
    ejercicio: '2026',
    nombre: cifrado(nombre),
    horas_revision: 410.5,
    horas_agente: 96,
    compus: 3,
    honorarios: anotado(cobrado, 'Carta de encargo'),
    ...(!falta_otras && {
      otras_horas: anotado(2700, 'El registro de tiempos'),
      margen: cobrado - total,
      por_hora: 1366.34,
      diferencia: 0.16,
      cotizar: { anio: 2027, monto: 3_671_945.5 },
    }),
    costo: { gente: total - 900, claude: 900, total, con_claude: true, falta_otras },
    ...({ tamano: 4, complejidad: 'alta', cobro: { estado: 'pagado' } } as const),
  };
});

/**
 * The function works on the page's `document`, so the selector and the position travel as
 * arguments. If nothing matches it throws, which stops the walk right there instead of
 * photographing the wrong place.
 */
const traer = ({ js }: Marco, selector: string, block: ScrollLogicalPosition = 'start') =>
  js(
    (donde, lugar) => document.querySelector(donde)!.scrollIntoView({ block: lugar }),
    selector,
    block,
  );

/**
 * Photographs the part through `enLasDos`, opens it once more to check its figures, and then swaps
 * the sample to photograph the case with too little data. The swap goes last because the 60 % and
 * the three figures belong to the first sample.
 */
async function elTiempo(marco: Marco): Promise<void> {
  const { js, dice, pon } = marco;
  await enLasDos(marco, sufijo =>
    enSuParte(marco, TIEMPO, 'contra las 120 que cobras', () =>
      pantalla(marco, 'tu-cuenta-tiempo', 'contra las 120 que cobras', sufijo),
    ),
  );
  await enSuParte(marco, TIEMPO, 'contra las 120 que cobras', async () => {
    const visto = await js(() => ({
      ahorro: document.querySelector('.cuenta-numero')!.textContent,
      cifras: document.querySelectorAll('.tiempo-cifras dt').length,
      pie: document.querySelector('.tiempo-pie')!.textContent!,
    }));
    // Besides the numbers, the foot must promise that time is not shown per person; losing that
    // sentence fails the check even if the figures are right.
    dice(
      visto.ahorro === '60 %' && visto.cifras === 3 && visto.pie.includes('nunca por persona'),
      `el tiempo que ahorra Varemo: el total del despacho y el ahorro contra las horas que cobra, nunca por persona ${JSON.stringify(visto)}`,
    );
  });
  // Changed before the part is opened again, so that what it draws already comes from the `poco`
  // sample.
  pon(delTiempo, { cual: 'poco' });
  await enSuParte(marco, TIEMPO, 'al menos dos personas', async () => {
    await js(() => {
      // Starts from the hours and climbs to their own sheet, so the `details` that opens is the
      // one beside them and not another on the page.
      const suya = document.querySelector('.tiempo-horas')!.closest('.parte-hoja')!;
      suya.querySelector('details')!.open = true;
    });
    await pantalla(marco, 'tu-cuenta-tiempo-poco', 'al menos dos personas');
  });
}

/**
 * Notes down a fee as a person would: open the form, type, press, answer the question, and look at
 * what was sent. It needs the part already open and the first audit's details folded, as
 * `loQueLlevo` leaves them.
 */
async function anotar(marco: Marco): Promise<void> {
  const { app, js, dice, hasta, clicEn, controles } = marco;
  await clicEn(`${AUDITORIA} > .boton-texto`);
  // No field is clicked before typing, so the form has to open with the focus on the amount;
  // otherwise 245000 would not arrive as `monto`.
  await app.ventana.escribir('245000');
  await clicEn(`${FORMA} .campo`);
  await app.ventana.escribir('Carta de encargo de 2026, cláusula 5');
  await traer(marco, `${FORMA} .rotulo-forma`, 'center');
  const deAnotar = marco.crearDice('arreglos4d');
  // Each label comes back as a pair, its text and whether it holds a `b` or `strong`, so a failure
  // message can say which one lost its bold type.
  const rotulos = await js(
    forma =>
      [...document.querySelectorAll(`${forma} .rotulo-forma`)].map(
        uno => [uno.textContent, uno.querySelector('b, strong') !== null] as const,
      ),
    FORMA,
  );
  // The count is checked too because `every` is true on an empty list: without it, a form with no
  // labels would pass.
  deAnotar(
    rotulos.length === 3 && rotulos.every(([, enNegritas]) => enNegritas),
    `en «Anotar», cada etiqueta en negritas, también “Sus ventas del año…” (${JSON.stringify(rotulos)})`,
  );
  await pantalla(marco, 'honorarios-anotar', 'Su complejidad:');
  await controles('Tu cuenta (lo que se cobró, las otras horas y las de cada auditoría)');
  await clicEn(`${FORMA} .boton-acento`);
  await pantalla(marco, 'honorarios-pregunta', '¿Anotar lo de esta auditoría?');
  const pregunta = await marco.lee('.honorarios-bloque .pregunta-quita');
  deAnotar(
    pregunta?.botones.map(([texto]) => texto).join() === 'Cancelar,Anotarlo',
    `“Anotar” pregunta antes, con “Cancelar” y “Anotarlo” (${JSON.stringify(pregunta)})`,
  );
  // Read after pressing “Anotar” but before confirming: it must be 0, which proves that the
  // question holds the note back.
  const antes = await js<number>('honorariosAnotados.length');
  await clicEn('.honorarios-bloque .pregunta-quita .boton-acento');
  await hasta('honorariosAnotados.length > 0');
  // `splice(0)` returns the notes and empties the list at once. `loQueLlevo` later expects exactly
  // one note of its own, and this one would make two.
  const anotados = await js<{ empresa?: string; monto?: string; fuente?: string }[]>(
    'honorariosAnotados.splice(0)',
  );
  const [uno] = anotados;
  // `distribuidora` shows that the note went to the row whose form was opened, and the amount is
  // compared as text because it leaves the page as it was typed.
  dice(
    antes === 0 &&
      anotados.length === 1 &&
      uno?.empresa === 'distribuidora' &&
      uno.monto === '245000' &&
      uno.fuente?.startsWith('Carta de encargo'),
    `“Anotar lo que se cobró”: con de dónde sale, para esa auditoría ${JSON.stringify(anotados)}`,
  );
}

/**
 * Goes through three states of the same part: the usual sample, the one with last year's audit on
 * this computer, and the one with forty audits. Each `pon` comes before the part is opened again,
 * and the list of notes is emptied between one confirmation and the next.
 */
async function loQueLlevo(marco: Marco): Promise<void> {
  const { js, dice, pon, clicEn } = marco;
  await enLasDos(marco, sufijo =>
    enSuParte(marco, TITULO, 'Promedio del despacho', async () => {
      await pantalla(marco, 'tu-cuenta-honorarios', 'Lo que le cuesta a tu despacho', sufijo);
      await traer(marco, AUDITORIA);
      await pantalla(marco, 'honorarios-cotizar', 'Para cotizar la de 2027:', sufijo);
    }),
  );
  await enSuParte(marco, TITULO, 'Promedio del despacho', async () => {
    const visto = await js(cual => {
      const parte = document.querySelector('.honorarios-bloque')!;
      const filas = [...parte.querySelectorAll(cual)];
      return {
        titulos: filas.map(una => una.querySelector('strong')!.textContent!),
        anotan: filas.filter(una => una.querySelector(':scope > .boton-texto')).length,
        pie: parte.querySelector('.honorarios-pie')!.textContent!,
        texto: parte.textContent!,
      };
    }, AUDITORIA);
    // Keeps the phrases that are not found, so an empty list is the good result and the message
    // names what is absent. `textContent` also includes folded text, so nothing has to be opened
    // first.
    const falta = [
      'nunca por persona',
      'Para cotizar la de 2027',
      'Falta anotar las otras horas',
      'La lleva otra compu del despacho',
    ].filter(frase => !visto.texto.includes(frase));
    // The four rows must offer their own button, even Servicios Modelo, which another computer
    // carries. The average comes from 1,180.5, shown rounded as $1,181.
    dice(
      visto.titulos.join() === SUYAS.join() &&
        visto.anotan === SUYAS.length &&
        visto.pie.startsWith('Promedio del despacho: $1,181 por hora') &&
        falta.length === 0,
      `lo que llevó cada auditoría contra lo que se cobró, para cotizar la siguiente: ${visto.titulos.join(' · ')}; ${visto.anotan} se anotan aquí; ${visto.pie} (falta: ${falta.join(', ')})`,
    );
    await clicEn(`${AUDITORIA} details > summary`);
    const primera = await js(cual => {
      const una = document.querySelector(cual)!;
      const [detalle, cotiza] = ['details', '.cotiza'].map(que => una.querySelector(que)!);
      const etiqueta = cotiza!.querySelector('strong')!;
      // The text after the label has no element of its own to measure, so a range covers it from
      // the end of the label to the end of the block. Its rectangles come line by line; the first
      // one with any width is where the text begins.
      const sigue = document.createRange();
      sigue.setStartAfter(etiqueta);
      sigue.setEndAfter(cotiza!.lastChild!);
      const [renglon] = [...sigue.getClientRects()].filter(({ width }) => width > 0);
      return {
        cifras: [...una.querySelectorAll('.honorarios-cifras .chip')].map(uno => uno.textContent),
        detalle: detalle!.querySelector('summary')!.textContent,
        aire: Math.round(
          cotiza!.getBoundingClientRect().top - detalle!.getBoundingClientRect().bottom,
        ),
        etiqueta: etiqueta.textContent,
        baja: Math.round(Math.abs(renglon!.top - etiqueta.getBoundingClientRect().top)),
      };
    }, AUDITORIA);
    // The chips are the sample's figures rounded: 93,278.08, 136,721.92, 0.15 and 1,113.8. At
    // least 8 pixels must separate the details from the quote, and under 4 between the tops of
    // label and text means they share a line.
    dice(
      primera.cifras.join('; ') ===
        'Costó $93,278; Quedan $136,722; 15 % más horas de lo presupuestado; $1,114 por hora' &&
        primera.detalle === 'De dónde sale cada cifra' &&
        primera.aire >= 8 &&
        /^Para cotizar la de \d{4}:$/.test(primera.etiqueta) &&
        primera.baja < 4,
      `sus cifras, en pastillas; de dónde salen, plegado y con aire; la etiqueta, en el renglón de lo que dice ${JSON.stringify(primera)}`,
    );
    await traer(marco, AUDITORIA);
    await pantalla(marco, 'detalles-honorarios-detalle', 'De dónde sale cada cifra');
    // The same click that unfolded the details folds them again, now that their photo is taken and
    // before `anotar` works on that row.
    await clicEn(`${AUDITORIA} details > summary`);
    await anotar(marco);
  });

  // With this on, the sample gives 2025 of Comercial Muestra to this computer; that is the audit
  // marked `sin_pagar`.
  pon(losHonorarios, { conLaDeAntes: true });
  await enSuParte(marco, TITULO, 'Ya se pagó', async () => {
    await traer(marco, '.aviso-honorarios');
    await pantalla(marco, 'honorarios-sin-pagar', 'ya va la auditoría del año siguiente');
    // Hidden buttons are dropped, and a visible one without the quiet style gets a suffix. One
    // comparison thus covers how many there are, what they say and how they look.
    const salidas = await js(() =>
      [...document.querySelectorAll('.aviso-honorarios button')]
        .filter(uno => uno.checkVisibility())
        .map(uno => `${uno.textContent}${uno.matches('.boton-vidrio') ? '' : ', de otro color'}`),
    );
    dice(
      salidas.join() === 'Ya se pagó',
      `“Sin pagar”, con su única salida en azul bajito: ${salidas}`,
    );
    await clicEn('.aviso-honorarios .boton-vidrio');
    await pantalla(marco, 'honorarios-ya-se-pago', '¿Ya se pagaron sus honorarios?');
    const pregunta = await marco.lee('.aviso-honorarios .pregunta-quita');
    await clicEn('.aviso-honorarios .pregunta-quita .boton-acento');
    await marco.hasta('honorariosAnotados.length > 0', 5000);
    const anotados = await js<{ cobro?: string }[]>('honorariosAnotados.splice(0)');
    dice(
      pregunta?.botones.map(([texto]) => texto).join() === 'Cancelar,Ya se pagó' &&
        anotados.length === 1 &&
        anotados[0]!.cobro === 'pagado',
      `pregunta antes, ahí mismo, y lo anota como pagado (${JSON.stringify([pregunta?.botones, anotados])})`,
    );
  });
  // Only the audits are replaced: the firm's average and costs still come from the usual sample.
  // `conLaDeAntes` goes back to false because `foto` keeps what the previous step set.
  pon(losHonorarios, {
    conLaDeAntes: false,
    datos: { ...ejemploHonorarios(), auditorias: DE_MUCHAS },
  });
  // Three of the forty audits are in view and the button counts the rest: 40 − 3 = 37.
  await enSuParte(marco, TITULO, 'Ver 37 más', async () => {
    await traer(marco, AUDITORIA);
    await pantalla(marco, 'honorarios-de-muchas', 'Costó al menos $1,413,351');
  });
}

export const honorarios = recorrido({ nombre: 'honorarios' }, async marco => {
  await marco.parte('el tiempo', () => elTiempo(marco));
  await marco.parte('lo que llevó', () => loQueLlevo(marco));
});
