// «Comentarios»: su menú, la captura con lo de los clientes hecho cuadros, un error y una sugerencia de
// principio a fin, lo que no puede salir y «¿No funcionó?».
import { copyFile, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { type Imagen, leerPng } from '../../../photo/contraste.ts';
import { SIN_CORRER } from '../../../photo/ejemplo_panel.ts';
import { enHoja, pantalla } from '../../../photo/escena.ts';
import { enLasDos, type Marco, recorrido } from '../../../photo/marco.ts';
import { quitarDeFoto } from '../../../photo/utiles.ts';
import { carpetaPasajera } from '../../cimientos/nucleo/principal/archivos.ts';
import type { ImagenGuardada, TipoDeComentario } from './comun/registros.ts';
import { foto as delComentario } from './principal/ejemplo.ts';

const REPORTE = 'Le di Aprobar al papel de bancos y se quedó pensando; pasó dos veces hoy.';
const CON_UN_CLIENTE = 'El papel de Empresa Prueba trae mal el saldo.';
const DE_LA_COMPU = 'No se pudo preparar mi compu: se quedó en el paso 4.';
const SIN_COPIAS = 'No me salen las copias de las auditorías.';
const SUGERENCIA = 'Que el chat se pueda exportar a Word.';
/**
 * The five labels in the order the page lists them, joined the way `rotulos` joins them, so a
 * single comparison catches a missing, extra or misplaced label.
 */
const AGREGA = 'En qué pantalla|Qué hacía la app|Versión|Sistema|Lo último que pasó';
const BOTON = '#comentarios-boton';
const ENVIAR = '#comentario-enviar';

/**
 * Leaves the sheet open for the caller; several steps below go on using that same sheet.
 */
const abrir = async ({ clicEn, esperaHoja }: Marco, tipo: TipoDeComentario) => {
  await clicEn(BOTON);
  await clicEn(`#comentarios-menu [data-tipo="${tipo}"]`);
  await esperaHoja('comentario');
};
const escribir = ({ js }: Marco, texto: string) =>
  js(t => {
    // Setting `value` from code fires no event, so `input` is sent by hand for the page to react
    // as it does to typing.
    const caja = document.querySelector<HTMLTextAreaElement>('#comentario-texto')!;
    caja.value = t;
    caja.dispatchEvent(new Event('input'));
  }, texto);
/** Lo escribe y espera a ver lo que saldría. */
const verAntes = async (marco: Marco, texto: string) => {
  // The send button works in two steps: the first press leads to the preview and a second one
  // sends. This stops after the first, and the caller decides whether to press again.
  await escribir(marco, texto);
  await marco.clicEn(ENVIAR);
  return marco.hasta("!document.querySelector('#comentario-previa').hidden");
};
const rotulos = ({ js }: Marco, lista: string) =>
  js(
    cual => [...document.querySelectorAll(`${cual} dt`)].map(uno => uno.textContent).join('|'),
    lista,
  );
/**
 * An element that cannot be read counts as not seen, so the negated checks also pass when it is
 * missing altogether.
 */
const seVe = async ({ lee }: Marco, cual: string) => (await lee(cual))?.seVe === true;
const alInicio = ({ js }: Marco, cual: string) =>
  js(uno => document.querySelector(uno)!.scrollIntoView({ block: 'start' }), cual);

/** Está arriba a la derecha en toda la aplicación, también sobre una hoja. */
async function elBoton(marco: Marco): Promise<void> {
  const { js, dice, clicEn, foto } = marco;
  const [texto, top, right, ancho] = await js(cual => {
    const boton = document.querySelector(cual)!;
    const lugar = boton.getBoundingClientRect();
    return [boton.textContent!.trim(), lugar.top, lugar.right, innerWidth] as const;
  }, BOTON);
  // The limits are in page points: in a window 1280 wide, the button's right edge must lie beyond
  // 960 and its top above 52.
  dice(
    texto === 'Comentarios' && top < 52 && right > ancho - 320,
    'un botón “Comentarios” arriba a la derecha, en toda la app',
  );
  await enHoja(marco, '#apariencia-boton', 'apariencia', async () =>
    dice(
      await js(cual => {
        // Asks the page what lies at the button's centre. If the open sheet covered it, the answer
        // would be something of the sheet and `contains` would be false.
        const boton = document.querySelector(cual)!;
        const { left, top, width, height } = boton.getBoundingClientRect();
        return boton.contains(document.elementFromPoint(left + width / 2, top + height / 2));
      }, BOTON),
      'también con una hoja abierta: se puede reportar desde ahí',
    ),
  );
  await clicEn(BOTON);
  const opciones = await js(() =>
    [...document.querySelectorAll('#comentarios-menu:not([hidden]) .opcion-menu b')].map(
      uno => uno.textContent,
    ),
  );
  dice(
    opciones.join() === 'Reportar un error,Enviar una sugerencia',
    `con dos opciones: reportar un error o enviar una sugerencia (${opciones.join()})`,
  );
  await foto('comentarios-menu');
  await clicEn(BOTON);
}

interface Lugar {
  x: number;
  y: number;
  ancho: number;
  alto: number;
}

/** Los puntos de una parte de la imagen; `k` son los que caben en uno de la página. */
function recorte({ ancho, canales, puntos }: Imagen, lugar: Lugar, k: number): Buffer {
  // Measures come in page points and the image may be denser: with `k` = 2, an `x` of 10.4 becomes
  // 20.8 and rounds to pixel 21.
  const [x, y, w, h] = [lugar.x, lugar.y, lugar.ancho, lugar.alto].map(n => Math.round(n * k)) as [
    ...[number, number, number, number],
  ];
  const filas = Array.from({ length: Math.max(1, h) }, (_, i) => {
    // Pixels are stored row after row. In an image 100 wide with 4 channels, the pixel at x 2, y 3
    // starts at (3 × 100 + 2) × 4 = 1208. Each slice starts on a whole pixel, which is what lets
    // the filter find the transparency by its remainder.
    const desde = ((y + i) * ancho + x) * canales;
    // Sin la transparencia, que una de las dos no trae.
    return Buffer.from(puntos.slice(desde, desde + Math.max(1, w) * canales)).filter(
      (_, punto) => punto % canales < 3,
    );
  });
  return Buffer.concat(filas);
}

/** Lo que podría ser de un cliente sale hecho cuadros; los botones de Varemo, como están. */
async function laCaptura(marco: Marco): Promise<void> {
  const { js, dice, app } = marco;
  await js('fotografo.esperarPintado()');
  const [titulo, boton, ancho] = await js(() => {
    // The two pictures are taken one after the other and compared byte by byte, so animations are
    // stopped first; a frame of difference would make even an untouched button look changed.
    for (const una of document.getAnimations()) una.pause();
    document.querySelector('#visor')!.scrollTo(0, 0);
    const lugar = (cual: string) => {
      const {
        left: x,
        top: y,
        width,
        height,
      } = document.querySelector(cual)!.getBoundingClientRect();
      return { x, y, ancho: width, alto: height };
    };
    return [lugar('#visor-titulo'), lugar('#comentarios-boton'), innerWidth] as const;
  });
  // Taken without pixelation, as the reference for the capture that follows. Nothing may move the
  // page between the two.
  const cruda = await app.ventana.foto();
  const suya = await js<ImagenGuardada>(
    'varemo.capturaComentario({ zonas: zonasDeTexto(), ancho: innerWidth })',
  );
  // Gives the page back its movement before any early exit below.
  await js(() => {
    for (const una of document.getAnimations()) una.play();
  });
  if (!('ruta' in suya)) return dice(false, `no se tomó la captura: ${JSON.stringify(suya)}`);
  const imagenes = [leerPng(cruda), leerPng(await readFile(suya.ruta))] as const;
  // Pixels of the image per point of the page: 2560 pixels for a page 1280 wide give 2. The same
  // `k` serves both images, so they must have the same size.
  const k = imagenes[0].ancho / ancho;
  const iguales = (donde: Lugar) =>
    recorte(imagenes[0], donde, k).equals(recorte(imagenes[1], donde, k));
  const [elTitulo, elBoton] = [iguales(titulo), iguales(boton)];
  // Both halves are needed: a different title shows that text was covered, and an identical button
  // shows that the whole picture was not simply altered.
  dice(
    !elTitulo && elBoton,
    `la captura sale con los textos pixelados (el nombre de la empresa ya no se lee) y los botones de Varemo, como están (título ${elTitulo ? 'igual' : 'pixelado'}, botón ${elBoton ? 'igual' : 'distinto'})`,
  );
  // Keeps a copy among the scene's photos, because the path itself is handed to `quitarDeFoto` at
  // the end.
  await copyFile(suya.ruta, `${app.prefijo}-comentario-captura.png`);

  const carpeta = carpetaPasajera();
  // Makes a real JPG without a sample file: the canvas gives a data address, and what follows its
  // comma is the image in base64.
  const jpg = await js(() => {
    const lienzo = document.createElement('canvas');
    lienzo.getContext('2d')!.fillRect(0, 0, 80, 40);
    return lienzo.toDataURL('image/jpeg').split(',')[1]!;
  });
  // The third has a PNG name but holds plain text, so it only gets turned away if the content is
  // looked at and not just the extension.
  const archivos = {
    'a.png': cruda,
    'b.jpg': Buffer.from(jpg, 'base64'),
    'c.png': 'no soy una imagen',
  };
  const tomadas: ImagenGuardada[] = [];
  for (const [nombre, datos] of Object.entries(archivos)) {
    await writeFile(join(carpeta, nombre), datos);
    // The path is written as a JSON string because it becomes part of the code run in the page;
    // the backslashes of a Windows path would otherwise be read as escapes.
    tomadas.push(await js(`varemo.capturaDeArchivo(${JSON.stringify(join(carpeta, nombre))})`));
  }
  // The results keep the order in which `archivos` declares its entries.
  const [png, foto, falsa] = tomadas as [ImagenGuardada, ImagenGuardada, ImagenGuardada];
  dice(
    'vista' in png &&
      png.vista.startsWith('data:image/png') &&
      'ruta' in foto &&
      'error' in falsa &&
      falsa.error === 'La imagen va en PNG o JPG.',
    'una imagen de un archivo entra si es PNG o JPG (se guarda como PNG junto a las capturas); lo demás, no',
  );
  for (const una of [suya, png, foto]) if ('ruta' in una) await quitarDeFoto(una.ruta);
}

/** Lo que agrega la aplicación se lee en palabras; como sale escrito, plegado. */
async function loTecnico({ js, crearDice, clicEn, revisa, foto }: Marco): Promise<void> {
  const visto = await js(() => {
    const caja = document.querySelector('#comentario-tecnico details') as HTMLDetailsElement;
    return {
      dice: document.querySelector('#comentario-contexto')!.textContent!,
      plegado: !caja.open,
      titulo: caja.querySelector('summary')!.textContent,
      tecnico: caja.querySelector('pre')!.textContent!,
    };
  });
  // Looks for internal keys that slipped into the readable text: lowercase words joined by a colon
  // with no space, such as `hoja:abrir`, or `lista-`. An ordinary "pantalla: panel" has a space
  // and does not match.
  const claves = /[a-z-]+:[a-z-]+|lista-/.exec(visto.dice.replace(/\d{1,2}:\d\d/g, ''));
  crearDice('z')(
    !claves &&
      visto.plegado &&
      visto.titulo === 'Ver el detalle técnico' &&
      visto.tecnico.includes('Lo último que pasó:\n'),
    `lo que agrega la app, en palabras; el detalle técnico, plegado (${claves?.[0] ?? visto.tecnico.replaceAll('\n', ' ').slice(0, 80)})`,
  );
  await clicEn('#comentario-tecnico summary');
  await js(() =>
    document.querySelector('#comentario-tecnico')!.scrollIntoView({ block: 'center' }),
  );
  await revisa('Reportar un error, lo que agrega la app');
  await foto('z-reporte-detalle');
  // Folds the detail again, so the sheet is left as it was found.
  await clicEn('#comentario-tecnico summary');
}

/** Lo que trae la hoja de un error, con su imagen: la de la pantalla u otra. */
async function unError(marco: Marco): Promise<void> {
  const { js, dice, clicEn, hasta, foto, lee } = marco;
  await abrir(marco, 'error');
  // Waits for all five labels of `AGREGA`; reading earlier could catch a half-filled list.
  await hasta("document.querySelectorAll('#comentario-contexto dt').length === 5");
  const donde = await js(() => document.querySelector('#comentario-contexto dd')!.textContent!);
  dice(
    (await lee('#comentario-titulo'))?.texto === 'Reportar un error' &&
      (await seVe(marco, '#comentario-va')) &&
      (await rotulos(marco, '#comentario-contexto')) === AGREGA &&
      donde.startsWith('Panel de la auditoría') &&
      !donde.includes('Distribuidora'),
    `en un error, la app agrega sola en qué pantalla estaba (con sus nombres, no los de la empresa), qué hacía, la versión, el sistema y lo último que pasó (${donde})`,
  );
  // The box stays disabled until there is a capture to add, so being enabled is itself what gets
  // checked, and the click below depends on it.
  const lista = await hasta("!document.querySelector('#comentario-con-captura').disabled");
  dice(lista, 'la captura está lista para agregarse, si se quiere');
  await clicEn('#comentario-con-captura');
  // Unfolds what the app adds so it can be seen in the photos; the last step of this function
  // folds it again.
  await clicEn('#comentario-va > summary');
  await escribir(marco, REPORTE);
  // `naturalWidth` is 0 until an image has loaded, so this proves that there is a picture and not
  // just a visible frame.
  dice(
    await hasta(
      "document.querySelector('#comentario-miniatura:not([hidden])')?.naturalWidth > 500",
    ),
    'al agregarla, se ve su miniatura (con sus textos borrosos)',
  );

  // Both wordings are tested on one machine by switching the `mac` class and having the note
  // written again each time.
  const [mac, win] = await js(() => {
    const { classList } = document.body;
    const antes = classList.contains('mac');
    const [mac, win] = [true, false].map(si => {
      classList.toggle('mac', si);
      window.notaCaptura();
      return document.querySelector('#comentario-captura-nota')!.textContent!;
    });
    // Puts back the real system's class and rewrites the note; without the second call the Windows
    // text would remain on a Mac.
    classList.toggle('mac', antes);
    window.notaCaptura();
    return [mac!, win!] as const;
  });
  dice(
    mac.includes('pégala con ⌘V, elígela o arrástrala aquí') &&
      win.includes('pégala con Ctrl+V') &&
      !win.includes('⌘') &&
      (await lee('#comentario-elegir'))?.texto === 'Elegir imagen…',
    `pegar dice ⌘V en la Mac y Ctrl+V en Windows, y está “Elegir imagen…” (${win})`,
  );

  const marcada = await js(() => {
    // Builds a drag by hand with a one-letter file that claims to be a PNG. It only has to look
    // like an image to the sheet.
    const trae = new DataTransfer();
    trae.items.add(new File(['x'], 'captura.png', { type: 'image/png' }));
    const mandar = (tipo: string) =>
      document
        .querySelector('#comentario')!
        .dispatchEvent(
          new DragEvent(tipo, { bubbles: true, cancelable: true, dataTransfer: trae }),
        );
    const { classList } = document.querySelector('#comentario-captura')!;
    // Events sent this way are handled before the call returns, so the class can be read right
    // after each one: present while dragging, gone after dropping.
    mandar('dragover');
    const antes = classList.contains('soltar');
    mandar('drop');
    return antes && !classList.contains('soltar');
  });
  await hasta("document.querySelector('#comentario-resultado').textContent");
  const dicho = (await lee('#comentario-resultado'))?.texto ?? '';
  dice(
    marcada && dicho.includes('imagen'),
    `arrastrar una imagen a la hoja la marca y, al soltarla, la pide (en las fotos no entra: ${dicho})`,
  );
  // Removes the message left by the drop so that it does not appear in the photo.
  await js("document.querySelector('#comentario-resultado').replaceChildren()");
  await foto('comentario-error');
  await loTecnico(marco);
  await clicEn('#comentario-va > summary');
}

/** Lo que lleva de un cliente no sale; lo demás se ve antes de mandarlo. */
async function deErrorARecibido(marco: Marco): Promise<void> {
  const { js, dice, clicEn, hasta, foto, lee } = marco;
  // Goes on in the sheet that `unError` left open with its capture added. That is why two things
  // are expected to be removed: one in the text and one in the capture.
  await escribir(marco, CON_UN_CLIENTE);
  await clicEn(ENVIAR);
  await hasta("!!document.querySelector('.comentario-quitar')");
  const quitar = await js(() =>
    [...document.querySelectorAll('.comentario-quitar li')].map(uno => uno.textContent!),
  );
  dice(
    quitar.length === 2 &&
      quitar[0]!.includes('Empresa Prueba') &&
      quitar[0]!.includes('en tu texto') &&
      quitar[1]!.includes('en la captura') &&
      !(await seVe(marco, '#comentario-previa')),
    `si trae un cliente o una cifra, no llega ni a la vista previa: dice qué quitar, dónde y por qué (${quitar.join(' ')})`,
  );
  await foto('comentario-quitar');

  await verAntes(marco, REPORTE);
  // Waits for the full-size capture, not the thumbnail, for which 500 pixels were enough.
  await hasta("document.querySelector('#previa-captura').naturalWidth > 1000", 3000);
  const previa = await js(() => {
    const imagen = document.querySelector<HTMLImageElement>('#previa-captura')!;
    return {
      texto: document.querySelector('#previa-texto')!.textContent,
      captura: imagen.checkVisibility() && imagen.naturalWidth > 1000,
      quitados: document.querySelector('#previa-quitados')!.textContent!,
      boton: document.querySelector('#comentario-enviar')!.textContent,
    };
  });
  // The form has to be hidden while the preview shows, and the button must change its text, since
  // its next press sends.
  dice(
    previa.texto === REPORTE &&
      previa.captura &&
      previa.quitados.includes('se quitó un renglón') &&
      previa.boton === 'Mandar el reporte' &&
      (await rotulos(marco, '#previa-contexto')) === AGREGA &&
      (await seVe(marco, '#comentario-cambiar')) &&
      !(await seVe(marco, '#comentario-escribir')),
    `antes de mandarlo se ve exactamente lo que sale: su texto, la captura ya borrosa (completa) y lo que agrega la app, con lo que se quitó (${JSON.stringify(previa)})`,
  );
  await foto('comentario-previa');
  await clicEn('#comentario-cambiar');
  dice(
    (await seVe(marco, '#comentario-escribir')) &&
      !(await seVe(marco, '#comentario-previa')) &&
      (await lee(ENVIAR))?.texto === 'Ver antes de mandar',
    '“Cambiar algo” regresa a escribir',
  );
  // Going back to write cancels the earlier preview, so it has to be reached again before the
  // press that sends.
  await verAntes(marco, REPORTE);
  await clicEn(ENVIAR);
  await hasta("!document.querySelector('#comentario-recibido').hidden");
  const recibido = (await lee('#comentario-recibido'))?.texto ?? '';
  const folio = (await lee('#comentario-recibido .folio'))?.texto;
  dice(
    recibido.startsWith('Recibido, C-012. Gracias') &&
      folio === 'C-012' &&
      (await seVe(marco, '#comentario-escribir')),
    `al mandarlo, su folio: “${recibido.slice(0, 40)}…”`,
  );
  const caja = await js(() => {
    // Checks the receipt by its geometry and final styles, because text can be present and still
    // be cut off, hidden behind the foot or without its box.
    const suya = document.querySelector('#comentario-recibido')!;
    // One point of slack absorbs fractional positions. The lower limit is whichever comes first,
    // the end of the body or the start of the foot: with 600 and 580, the box must end by 580.
    const [lugar, cuerpo] = [suya, suya.parentElement!].map(uno => uno.getBoundingClientRect());
    const pie = document.querySelector('#comentario-pie')!.getBoundingClientRect();
    const { color, paddingTop, backgroundImage, backgroundColor } = getComputedStyle(suya);
    return {
      entera:
        lugar!.top >= cuerpo!.top - 1 &&
        lugar!.bottom <= Math.min(cuerpo!.bottom + 1, pie.top) &&
        suya.scrollWidth <= suya.clientWidth + 1,
      verde:
        ['rgb(14, 106, 58)', 'rgb(124, 240, 180)'].includes(color) &&
        (backgroundImage !== 'none' || backgroundColor !== 'rgba(0, 0, 0, 0)'),
      conAire: Number.parseFloat(paddingTop) >= 10,
      arriba: suya.parentElement!.scrollTop === 0,
      sinMas: document.querySelector('#comentario-resultado')!.textContent === '',
    };
  });
  // Each property is a separate condition, and the whole object goes in the message so a failure
  // tells which one was not met.
  marco.crearDice('r')(
    Object.values(caja).every(Boolean),
    `«Recibido», completo, arriba de la hoja y en su caja verde, lejos del pie (${JSON.stringify(caja)})`,
  );
  await marco.aire('«Reportar un error»: el «Recibido»');
  await foto('comentario-recibido');
  await escribir(marco, 'otra');
  dice(
    !(await seVe(marco, '#comentario-recibido')),
    'al escribir otro, el «Recibido» de antes se va',
  );
}

/**
 * Uses the error sheet still open from the step before, and is the one that closes it.
 */
async function conDiagnostico(marco: Marco): Promise<void> {
  const { js, dice, clicEn, foto, controles } = marco;
  // Read before the click: the diagnosis must be offered but not already chosen.
  const ofrecido = await js(() => {
    const caja = document.querySelector<HTMLInputElement>('#comentario-con-diagnostico')!;
    return caja.checkVisibility() && !caja.checked;
  });
  await clicEn('#comentario-con-diagnostico');
  await verAntes(marco, DE_LA_COMPU);
  const datos = (await rotulos(marco, '#previa-diagnostico')).split('|');
  const partes = await js(() =>
    [...document.querySelectorAll('#previa-diagnostico summary')].map(uno => uno.textContent!),
  );
  dice(
    ofrecido &&
      ['Versión de Varemo', 'Sistema', 'Memoria', '¿Mi compu sirve?'].every(uno =>
        datos.includes(uno),
      ) &&
      partes.length === 2 &&
      partes[0]!.includes('preparación'),
    `«Adjuntar diagnóstico» en un error: lo que se va a mandar trae el diagnóstico (los datos de la compu y lo último de cada bitácora): ${datos.join(', ')} | ${partes.join(', ')}`,
  );
  await alInicio(marco, '#previa-diagnostico-bloque');
  await foto('comentario-diagnostico');
  await controles('Comentarios (la captura y el diagnóstico)');
  await clicEn('#comentario-cambiar');
  // Empties the text before closing, so that no draft is left for the next use of the sheet.
  await escribir(marco, '');
  await clicEn('#comentario-cerrar');
}

async function unaSugerencia(marco: Marco): Promise<void> {
  const { js, dice, clicEn, hasta, foto, lee } = marco;
  await abrir(marco, 'sugerencia');
  const ayuda = (await lee('#comentario-ayuda'))?.texto;
  marco.crearDice('config')(
    ayuda?.endsWith('lo verás en Configuración › Lo nuevo de Varemo con tu folio.'),
    `la sugerencia dice dónde se verá si se hace (${ayuda})`,
  );
  // Leaves the preview open, which is the moment to read what will travel; after sending, the
  // sheet shows the receipt instead.
  await verAntes(marco, SUGERENCIA);
  const lleva = await rotulos(marco, '#previa-contexto');
  await clicEn(ENVIAR);
  await hasta("!document.querySelector('#comentario-recibido').hidden");
  const mandados = await js(() =>
    [...document.querySelectorAll('#comentario-mandados-lista .detalle')]
      .map(uno => uno.textContent)
      .join(' | '),
  );
  // Unlike an error, a suggestion must carry two labels and no block of added data. The folios
  // differ on purpose: the receipt is C-012 and the list of those sent starts with C-011.
  dice(
    (await lee('#comentario-titulo'))?.texto === 'Enviar una sugerencia' &&
      !(await seVe(marco, '#comentario-va')) &&
      lleva === 'Versión|Sistema' &&
      (await lee('#comentario-recibido'))?.texto.startsWith('Recibido, C-012') &&
      (await seVe(marco, '#comentario-mandados')) &&
      mandados.startsWith('C-011 · Sugerencia'),
    `una sugerencia lleva sólo la versión y el sistema (y la vista previa lo dice); al mandarla da su folio y enseña lo que ya mandaste, con el suyo (${mandados})`,
  );
  await foto('comentario-sugerencia');
  await clicEn('#comentario-cerrar');
}

/** Su compu no tiene con qué revisar lo que escribió: no sale, y se ofrece lo de la compu. */
async function sinRevisor(marco: Marco): Promise<void> {
  const { js, clicEn, hasta, pon, lee, revisa, foto } = marco;
  const dice = marco.crearDice('inst');
  // Changes the example's shared state, which lasts beyond this function; the last line restores
  // it.
  pon(delComentario, { sinRevisor: true });
  await abrir(marco, 'error');
  await escribir(marco, SIN_COPIAS);
  await clicEn(ENVIAR);
  await hasta("!!document.querySelector('#comentario-mandar-diagnostico')");
  const dicho = (await lee('#comentario-resultado'))?.texto ?? '';
  // Besides offering the alternative, the message must state what would be left out, and must not
  // ask to close the app.
  dice(
    dicho.includes('falta Python 3.14') &&
      dicho.includes('sin tu texto ni la captura') &&
      !dicho.includes('cierra Varemo') &&
      (await seVe(marco, '#comentario-mandar-diagnostico')),
    `sin Python no se puede revisar lo escrito: ofrece mandar sólo lo de la compu (${dicho})`,
  );
  await revisa('Reportar un error, sin Python');
  await foto('inst-reporte-sin-python');
  await clicEn('#comentario-mandar-diagnostico');
  // The diagnosis sheet opens before it is ready to send; its enabled button marks when it can be
  // read and photographed.
  await hasta("!document.getElementById('diagnostico-mandar').disabled");
  const encima = await lee('#diagnostico .hoja-nombre');
  await foto('inst-reporte-diagnostico');
  await clicEn('#diagnostico-cerrar');
  // The sheet's name carries the one underneath as well, which shows that it opened on top and did
  // not replace the report.
  dice(
    encima?.texto === 'Reportar un error Mandar diagnóstico' &&
      (await js("document.querySelector('#comentario-texto').value")) === SIN_COPIAS &&
      (await seVe(marco, '#comentario')),
    `el diagnóstico se abre encima del reporte (${encima?.texto}), y al cerrarlo ahí sigue lo escrito`,
  );
  await escribir(marco, '');
  await js('cerrarComentario()');
  // Left as true, it would also stop the reports written later in this same run.
  delComentario.sinRevisor = false;
}

/** Sin que nadie haga nada, nada cambia: así se distingue un clic que no hizo nada. */
async function quieta({ js, dice, panel }: Marco): Promise<void> {
  await panel(SIN_CORRER);
  await js('fotografo.esperarPintado()');
  const cambios = await js(async () => {
    const vistos: string[] = [];
    // Notes every change in the document with its element and attribute, so a failure says who
    // moved and not just that something did.
    const vigia = new MutationObserver(todos => {
      for (const { target, type, attributeName } of todos) {
        // A change of characters has a text node as its target, with no id or class, so its parent
        // element is named instead.
        const { localName, id, className } = (
          target instanceof Element ? target : target.parentElement!
        ) as HTMLElement;
        vistos.push(`${localName}#${id}.${className} ${attributeName ?? type}`);
      }
    });
    vigia.observe(document, {
      subtree: true,
      childList: true,
      characterData: true,
      attributes: true,
    });
    await new Promise(listo => setTimeout(listo, 3000));
    // Ni cuando pasa su reloj.
    window.pintarAhora();
    // The observer delivers its notes in a microtask. This pause lets those caused by
    // `pintarAhora` arrive; `disconnect` would discard any still pending.
    await null;
    vigia.disconnect();
    return vistos;
  });
  dice(
    cambios.length === 0,
    `el panel quieto no cambia nada en tres segundos (${cambios.length}: ${cambios.slice(0, 12).join('; ')})`,
  );
}

/** Tres clics en un botón al que se le quita lo que hace. */
async function noFunciono(marco: Marco): Promise<void> {
  const { js, clicEn, hasta, lee, dice, foto } = marco;
  await js(() => {
    window.noFuncionoEnFoto = true;
    // A clone keeps the look, the id and the contents but not the listeners added from code, so
    // the button seems normal and does nothing when pressed.
    const boton = document.querySelector('#glosario-boton')!;
    boton.replaceWith(boton.cloneNode(true));
  });
  for (const _ of [1, 2, 3]) await clicEn('#glosario-boton');
  await pantalla(marco, 'no-funciono', '¿No funcionó?');
  const pregunta = await lee('#globo');
  const lejos = await js(() => {
    const [globo, boton] = ['#globo', '#glosario-boton'].map(cual =>
      document.querySelector(cual)!.getBoundingClientRect(),
    ) as [DOMRect, DOMRect];
    // The vertical gap on whichever side the bubble opened: with the button ending at 50 and the
    // bubble starting at 62, the first term gives 12 and the smaller one wins.
    return Math.min(Math.abs(globo.top - boton.bottom), Math.abs(boton.top - globo.bottom));
  });
  dice(
    ['“Glosario”', 'nunca datos de tus clientes'].every(uno => pregunta?.texto.includes(uno)) &&
      pregunta?.botones.map(([texto]) => texto).join() === 'Cancelar,Reportarlo' &&
      lejos < 80,
    `junto al botón, pregunta si se reporta y dice qué se manda (${pregunta?.texto})`,
  );
  await clicEn('#globo .boton-acento');
  await hasta("document.querySelector('#globo-titulo').textContent === 'Reporte mandado'");
  const recibido = await lee('#globo');
  dice(
    recibido?.texto.includes('Recibido, C-012') &&
      recibido.botones.map(([texto]) => texto).join() === 'Entendido',
    `y dice que llegó, con su folio (${recibido?.texto})`,
  );
  await foto('w-no-funciono-mandado');
  await clicEn('#globo .boton-acento');
  // Read only after the receipt has been seen, since until something is sent there may be nothing
  // recorded here.
  const { contexto } = delComentario.mandado!;
  // The keys are sorted before comparing, so only which ones are present matters, and any extra
  // one fails.
  dice(
    Object.keys(contexto).sort().join() === 'pantalla,sistema,version',
    `«¿No funcionó?» sólo lleva dónde y las versiones (${JSON.stringify(contexto)})`,
  );

  // Repeats the case in another view with a button created here, which has no action from the
  // start.
  await js(() => {
    window.mostrar('leyes');
    const muerto = document.createElement('button');
    Object.assign(muerto, { id: 'muerto-de-la-escena', textContent: 'Reportar un error' });
    document.querySelector('#vista-leyes')!.prepend(muerto);
  });
  for (const _ of [1, 2, 3]) await clicEn('#muerto-de-la-escena');
  await hasta("!!document.querySelector('#globo:popover-open')", 10_000);
  const encima = await js(() => {
    const globo = document.querySelector('#globo')!;
    const { left, top, width, height } = globo.getBoundingClientRect();
    // Looks 20 points below the bubble's top edge. Being open is not enough: what is found at that
    // point must belong to the bubble.
    const hay = document.elementFromPoint(left + width / 2, top + 20);
    // Removed in the same step that measures, so the invented button does not reach later photos.
    document.querySelector('#muerto-de-la-escena')!.remove();
    return width > 100 && height > 60 && globo.contains(hay);
  });
  dice(encima, 'en otra vista, su globo también se ve encima de todo');
  await js("mostrar('asistente')");
}

/**
 * The order matters: `unError`, `deErrorARecibido` and `conDiagnostico` share one open sheet with
 * its capture, and the last of them closes it. The steps after that open their own.
 */
export const comentarios = recorrido({ nombre: 'comentarios' }, async marco => {
  const { clicEn, hasta, js, parte } = marco;
  await marco.panel();
  await elBoton(marco);
  await parte('la página quieta', () => quieta(marco));
  // `quieta` changed the panel to its own example, so the usual one is brought back before the
  // capture.
  await marco.panel();
  await parte('la captura', () => laCaptura(marco));
  await unError(marco);
  await deErrorARecibido(marco);
  await conDiagnostico(marco);
  await unaSugerencia(marco);
  await parte('sin quien lo revise', () => sinRevisor(marco));
  await parte('¿No funcionó?', () => noFunciono(marco));

  await enLasDos(marco, async sufijo => {
    // The pass without a suffix is skipped, since the steps above already photographed these
    // screens; only the other one goes through them again.
    if (!sufijo) return;
    await abrir(marco, 'error');
    await hasta("!document.querySelector('#comentario-con-captura').disabled");
    await clicEn('#comentario-con-captura');
    await escribir(marco, CON_UN_CLIENTE);
    await clicEn(ENVIAR);
    await pantalla(marco, 'comentario-quitar', 'quita esto y vuelve a mandarlo', sufijo);
    await verAntes(marco, REPORTE);
    await pantalla(marco, 'comentario-previa', 'Esto es lo que se va a mandar', sufijo);
    await clicEn('#comentario-cambiar');
    await escribir(marco, '');
    await js('cerrarComentario()');
  });
});
