// Una versión nueva: su aviso chico y su letrero según lo que pase en la compu, «Lo nuevo de Varemo», lo que
// cambió al abrirla y la hora de la noche.

import { version as deEsta } from '../../../package.json';
import { conLateral, enHoja, pantalla } from '../../../photo/escena.ts';
import { enLasDos, type Marco, recorrido, type Sufijo } from '../../../photo/marco.ts';
import { enSuParte } from '../../../photo/parte_cuenta.ts';
import { foto as deLaNube } from '../../cimientos/nube/principal/ejemplo.ts';
import { avisoCorto, paraVer } from './comun/aviso.ts';
import { novedadesDe, queCambio } from './comun/cambios.ts';
import { ejemplo, ejemploTrabajo } from './comun/ejemplo.ts';
import { letrero } from './comun/letrero.ts';
import { ejemploLoNuevo } from './comun/lonuevo.ts';
import type { AccionDeVersion, VersionState } from './comun/registros.ts';
import { foto as deLaVersion } from './principal/ejemplo.ts';

const NUEVA = '0.6.0';
const ANTES = '0.5.0';
/**
 * Titles expected in both the letrero and the “Ya tienes…” card. The checks compare them joined,
 * so a change in order fails too.
 */
const TRAE = ['Si lo que corriges choca, te avisa', 'Comentarios desde toda la app'];
const NOCHE = 'La actualización de noche';
const ESPERA = 'Se actualiza al terminar';

/**
 * What can vary in a scene. Whatever is left out takes the defaults in estado: automatic, nothing
 * working, not waiting, no countdown, and shown on its own.
 */
interface Como {
  /** La aplicación se actualiza sola; si no, la persona la baja de su página. */
  automatica?: boolean;
  trabaja?: 'papel' | 'varios' | '';
  esperando?: boolean;
  /** Los que faltan para que se reinicie. */
  segundos?: number | null;
  /** Sale solo. */
  mostrar?: boolean;
}

/** La versión ya bajada, como la contaría el proceso principal. */
function estado(caso: 'nueva' | 'obligatoria' | 'pruebas', dicho: Como = {}): VersionState {
  const { automatica = true, trabaja = '', esperando = false, segundos = null } = dicho;
  const revisada = ejemplo(caso);
  const trabajo = ejemploTrabajo(trabaja);
  // bajada is fixed to true here and in the letrero below, so the cases differ only in the other
  // flags. The same como feeds paraVer and avisoCorto, which keeps the long and the short notice
  // in agreement.
  const como = { automatica, bajada: true, ocupado: trabajo.ocupado, esperando };
  // The fields from paraVer go last, so they win over those of the revised example.
  const aviso = { ...revisada, ...paraVer(revisada, como) };
  const suyo = letrero(revisada, {
    automatica,
    bajada: true,
    version: null,
    esperando,
    plataforma: 'darwin',
    trabajo,
    cuenta: segundos,
    novedades: novedadesDe(ejemploLoNuevo(), NUEVA),
  });
  const { mostrar = true } = dicho;
  // corto is computed from the already merged notice. When letrero gives nothing, suyo stays as it
  // is instead of becoming an object that holds only mostrar.
  return { ...aviso, corto: avisoCorto(aviso, como), letrero: suyo && { ...suyo, mostrar } };
}

/**
 * Reads the letrero and the small notice in one go inside the page, so the fields of one reading
 * belong to the same moment. The function uses only page globals and its own helpers.
 */
const leer = ({ js }: Marco) =>
  js(() => {
    const $ = (cual: string) => document.querySelector<HTMLElement>(cual)!;
    // Looks only at the element's own hidden attribute, not at its parents: with the letrero
    // closed, its title can still return text. That is why the checks look at seVe separately.
    // Runs of whitespace become one space so the texts can be compared exactly.
    const texto = (cual: string) =>
      $(cual).hidden ? '' : $(cual).textContent!.replace(/\s+/g, ' ').trim();
    // Measures the sheet, not its backdrop. centrada allows 2 px of drift sideways and 40 px
    // vertically.
    const { left, top, width, height } = $('#letrero > .hoja').getBoundingClientRect();
    const foco = document.activeElement;
    // The accent button is marked with an asterisk, so “Más tarde | Actualizar ahora*” checks
    // order, wording and which one is the main button in one string. foco is filled only when the
    // focus is inside the footer; enElLetrero is true only when the sheet itself has it.
    return {
      seVe: !$('#letrero').hidden,
      sub: texto('#letrero-sub'),
      titulo: texto('#letrero-titulo'),
      texto: texto('#letrero-texto'),
      nota: texto('#letrero-nota'),
      faltan: texto('#letrero-faltan'),
      nuevo: [...document.querySelectorAll('#letrero-novedades b')].map(uno => uno.textContent!),
      botones: [...document.querySelectorAll('#letrero-pie button')]
        .map(uno => uno.textContent + (uno.matches('.boton-acento') ? '*' : ''))
        .join(' | '),
      foco: $('#letrero-pie').contains(foco) ? foco!.textContent! : '',
      enElLetrero: foco === $('#letrero > .hoja'),
      ancho: Math.round(width),
      centrada:
        Math.abs(left + width / 2 - innerWidth / 2) <= 2 &&
        Math.abs(top + height / 2 - innerHeight / 2) <= 40,
      aviso: texto('#aviso-version'),
    };
  });

/**
 * The steps form one continuous walk: many begin from the screen the previous one left, and later
 * checks reuse chico and lista. Moving a step can break those after it.
 */
async function letreros(marco: Marco): Promise<void> {
  const { js, clicEn, hasta, foto, revisa, app, lee } = marco;
  const dice = marco.crearDice('version');
  /** Sin nada antes, como si acabara de saberse. */
  const pintar = async (suyo: VersionState, seguido = false) => {
    // Painting with no state first makes the next one count as new. With seguido that is skipped,
    // and the state arrives over the one already painted, as when the same version moves from one
    // situation to another.
    if (!seguido) await js('pintarVersion()');
    await js(uno => window.pintarVersion(uno), suyo);
    return leer(marco);
  };
  const alPicar = async (accion: AccionDeVersion) => {
    await clicEn(`#letrero-pie [data-accion="${accion}"]`);
    return leer(marco);
  };
  const abrir = async () => {
    await clicEn('#aviso-version');
    return leer(marco);
  };
  const conEscape = async () => {
    await app.ventana.tecla('Escape', {});
    return leer(marco);
  };

  // With mostrar false the state still carries its letrero, only it does not come out on its own.
  // This reading is kept to compare with the one after “Más tarde”.
  const chico = await pintar(estado('nueva', { mostrar: false }));
  dice(
    chico.aviso === 'Versión nueva · se instala al reabrir' && !chico.seVe,
    `hay una versión nueva: arriba, “se instala al reabrir” (mientras se baja, y ya vista): ${chico.aviso}`,
  );
  await foto('version-nueva');

  const lista = await pintar(estado('nueva'));
  dice(
    lista.seVe &&
      lista.centrada &&
      lista.ancho >= 600 &&
      lista.sub === 'Versión nueva' &&
      lista.titulo === 'Varemo 0.6.0 ya está lista',
    `ya bajada: un letrero grande al centro (${lista.ancho} px), con qué versión es`,
  );
  dice(
    lista.nuevo.join() === TRAE.join() &&
      lista.texto.startsWith(
        'Ya se bajó. Al actualizar, Varemo se cierra, se instala y vuelve a abrir solo (tarda',
      ) &&
      lista.nota.includes('sigues donde ibas'),
    `con lo que trae (su “Lo nuevo”), lo que tarda y que al abrir sigue donde iba (${lista.texto})`,
  );
  // An empty foco together with enElLetrero shows that the focus is on the sheet and not on a
  // button.
  dice(
    lista.botones === 'Más tarde | Actualizar ahora*' && !lista.foco && lista.enElLetrero,
    '“Más tarde” y “Actualizar ahora”, el principal; al salir solo, el foco en el letrero y no en un botón (un Enter del chat no la reinicia)',
  );
  await revisa('el letrero de la versión nueva');
  await foto('version-letrero');
  const luego = await alPicar('luego');
  dice(
    !luego.seVe && luego.aviso === chico.aviso,
    '“Más tarde” lo cierra y deja el aviso chico de arriba',
  );
  // No new state is painted: this opens the letrero of the state already there, so its title must
  // equal the one in lista. Opened by hand, the focus does go to the main button.
  const pedido = await abrir();
  dice(
    pedido.seVe && pedido.titulo === lista.titulo && pedido.foco === 'Actualizar ahora',
    'el aviso chico vuelve a abrir el letrero, con el foco en “Actualizar ahora”',
  );
  dice(!(await conEscape()).seVe, 'con Esc se cierra, sin decidir nada');

  // This check is recorded under “actualizar”, not under “version” like its neighbours.
  const prueba = await pintar(estado('pruebas'));
  marco.crearDice('actualizar')(
    prueba.seVe &&
      prueba.sub === 'Versión de prueba' &&
      prueba.titulo === 'Varemo 0.6.0 ya está lista' &&
      prueba.botones === 'Más tarde | Actualizar ahora*',
    `al despacho que las prueba, el letrero le dice que es “Versión de prueba” (${prueba.sub})`,
  );
  await revisa('el letrero de una versión de prueba');
  await foto('version-letrero-pruebas');
  await conEscape();

  const ocupada = await pintar(estado('nueva', { trabaja: 'papel' }));
  dice(
    ocupada.seVe &&
      ocupada.texto.startsWith(
        'Ya se bajó. Ahora trabaja “Revisión de bancos”: con “Actualizar al terminar”, Varemo espera a que termine y se reinicia solo',
      ) &&
      ocupada.texto.endsWith('Nunca corta a un asistente.') &&
      ocupada.faltan === 'Le faltan unos 12 minutos, según lo que suele tardar.',
    `con un papel trabajando: lo dice, cuánto le falta y que nunca lo corta (${ocupada.faltan})`,
  );
  dice(
    ocupada.botones === 'Más tarde | Actualizar al terminar*',
    '“Actualizar al terminar” en lugar de “Actualizar ahora”',
  );
  await enLasDos(marco, sufijo => foto(`version-letrero-ocupada${sufijo}`));
  await alPicar('al_terminar');
  // Without as const, trabaja would widen to string and no longer fit the values that Como admits.
  const sigue = { trabaja: 'papel', esperando: true, mostrar: false } as const;
  // The scene paints the waiting state itself, over the busy one, with mostrar false so that the
  // letrero stays closed until abrir clicks the notice.
  const espera = await pintar(estado('nueva', sigue), true);
  dice(
    !espera.seVe && espera.aviso === ESPERA,
    '“Actualizar al terminar” cierra el letrero y arriba dice “Se actualiza al terminar”',
  );
  const esperando = await abrir();
  dice(
    esperando.seVe &&
      esperando.sub === ESPERA &&
      esperando.texto.startsWith(
        'Varemo espera a que termine “Revisión de bancos” y se reinicia solo para instalar la 0.6.0',
      ) &&
      esperando.texto.endsWith('lo que está en fila arranca al volver a abrir.') &&
      esperando.botones === 'No esperar | Entendido*',
    'el letrero, mientras espera: qué espera, que lo de la fila sigue al abrir, “No esperar” y “Entendido”',
  );
  await foto('version-esperando');
  await alPicar('cerrar');

  // Starts the countdown at 20 seconds. The first reading may already show a lower number, so the
  // check below accepts anything up to 20.
  const cuenta = await pintar(estado('nueva', { segundos: 20 }), true);
  // Waits for the text to differ from the first reading instead of sleeping for a fixed time; only
  // then is the second reading taken.
  await hasta(
    `document.querySelector('#letrero-faltan').textContent !== ${JSON.stringify(cuenta.faltan)}`,
  );
  const despues = await leer(marco);
  // Pulls the number out of each text: “Se reinicia en 20 segundos.” gives 20. If the wording does
  // not match, Number(undefined) is NaN, its comparisons are false and the check fails instead of
  // passing by accident.
  const [antes, ahora] = [cuenta, despues].map(({ faltan }) =>
    Number(/^Se reinicia en (\d+) segundos?\.$/.exec(faltan)?.[1]),
  ) as [number, number];
  // A reading of 20 and then 19 passes; two equal numbers, or a second one below 1, do not. The
  // title and buttons are those of the first reading.
  dice(
    cuenta.seVe &&
      cuenta.titulo === 'Varemo se reinicia para actualizarse' &&
      antes <= 20 &&
      ahora >= 1 &&
      ahora < antes &&
      cuenta.botones === 'Esperar | Actualizar ya*',
    `al terminar, avisa antes de reiniciarse y cuenta los segundos, con “Esperar” (${cuenta.faltan} ${despues.faltan})`,
  );
  await foto('version-cuenta');
  await alPicar('esperar');

  const obligatoria = await pintar(estado('obligatoria'));
  dice(
    obligatoria.seVe &&
      obligatoria.sub === 'Actualización necesaria' &&
      obligatoria.titulo === 'Actualiza Varemo para seguir' &&
      obligatoria.texto.startsWith(
        'Tu versión (0.4.0) ya no sirve con la nube de Varemo: la mínima es la 0.5.0. La nueva ya se bajó.',
      ) &&
      obligatoria.botones === 'Actualizar ahora*',
    'si la suya ya no sirve: el mismo letrero, sin “Más tarde”',
  );
  // Unlike the optional version, Esc must leave this one open: there is no “Más tarde” either, so
  // the only button is the one that updates.
  dice((await conEscape()).seVe, '…y con Esc no se cierra');
  await foto('version-actualiza');
  // Two things at work at once: the text must name both and use the plural, and faltan must be
  // empty.
  const varios = await pintar(estado('obligatoria', { trabaja: 'varios' }), true);
  dice(
    varios.seVe &&
      varios.texto.includes(
        'Ahora trabajan el asistente y “Revisión de bancos”: con “Actualizar al terminar”, Varemo espera a que terminen',
      ) &&
      varios.faltan === '' &&
      varios.botones === 'Actualizar al terminar*',
    'la que ya no sirve, con el asistente y un papel trabajando: deja terminar (sin cuánto falta, que no se sabe)',
  );
  await foto('version-actualiza-ocupada');
  const aMano = await pintar(estado('obligatoria', { automatica: false }));
  dice(
    aMano.seVe &&
      aMano.botones === 'Bajar la versión nueva*' &&
      aMano.nota.startsWith('Bájala, cierra Varemo e instala la nueva'),
    'sin actualización sola (en una Mac sin firma), la pide con “Bajar la versión nueva”',
  );
  // Not automatic and with something working: the letrero must not come out, and only the small
  // notice asks for the update.
  const despuesDe = estado('obligatoria', { automatica: false, trabaja: 'papel' });
  const termina = await pintar(despuesDe, true);
  dice(
    !termina.seVe && termina.aviso === 'Actualiza Varemo al terminar',
    '…y si algo trabaja, la pide hasta que termine',
  );
  // With no state, both the letrero and the notice must go away. It also clears the screen for the
  // card that follows.
  await js('pintarVersion()');
  const alDia = await leer(marco);
  dice(!alDia.seVe && !alDia.aviso, 'al día, nada');

  // mostrarQueCambio shows the card only when the current view is “asistente”; from another view
  // it would stay in espera and the readings below would find it hidden.
  await marco.panel();
  // The change is worked out for going from 0.5.0 to 0.6.0, with the same example entries that
  // fill the letrero's novelties.
  const cambio = queCambio(ANTES, NUEVA, ejemploLoNuevo());
  await js(suyo => window.mostrarQueCambio(suyo), cambio);
  const tarjeta = await lee('#que-cambio');
  // offsetHeight above zero shows that the card takes up space on screen, which its class alone
  // would not prove. as const keeps the three values as a tuple, each with its own type.
  const [titulo, trae, plegable] = await js(() => {
    const suya = document.querySelector<HTMLElement>('#que-cambio')!;
    suya.scrollIntoView({ block: 'center' });
    return [
      document.querySelector('#que-cambio-titulo')!.textContent,
      [...document.querySelectorAll('#que-cambio-lista b')].map(uno => uno.textContent).join(),
      suya.matches('.aviso-plegable') && suya.offsetHeight > 0,
    ] as const;
  });
  // Only the last two buttons are compared, so the card's header may have others before them.
  dice(
    tarjeta?.seVe &&
      titulo === 'Ya tienes Varemo 0.6.0' &&
      trae === TRAE.join() &&
      plegable &&
      tarjeta.botones
        .map(([texto]) => texto)
        .slice(-2)
        .join() === 'Ver todo,Entendido',
    'al abrir la versión nueva, “Qué cambió”: con los avisos de arriba, con su “Lo nuevo”',
  );
  await revisa('“Qué cambió”');
  await foto('que-cambio');
  await clicEn('#que-cambio-todo');
  // Waits for the sheet first and looks at the card afterwards; a card that lee does not find also
  // counts as closed.
  dice(
    (await hasta("!document.querySelector('#lonuevo').hidden")) &&
      !(await lee('#que-cambio'))?.seVe,
    '“Ver todo” la cierra y abre Lo nuevo de Varemo',
  );
  // Leaves the sheet closed, because the next part opens it again by itself.
  await clicEn('#lonuevo .hoja-cabeza [aria-label="Cerrar"]');
}

/**
 * Expects the sheet to be already open and the version paragraph drawn; the recorrido at the end
 * sees to both.
 */
async function loNuevo(marco: Marco): Promise<void> {
  const { js, hasta } = marco;
  const dice = marco.crearDice('comentarios');
  // A row without a pill gives an empty string instead of being dropped. So “Lo pediste tú ·
  // C-012||” means exactly three rows, with the pill only on the first.
  const pastillas = await js(() =>
    [...document.querySelectorAll('#lonuevo .lonuevo-lista > li')].map(
      uno => uno.querySelector('.chip')?.textContent ?? '',
    ),
  );
  dice(
    pastillas.join('|') === 'Lo pediste tú · C-012||',
    `Configuración › Lo nuevo de Varemo: lo que cambió, con “Lo pediste tú” y su folio sólo en lo que salió de tu despacho (${pastillas.join('|')})`,
  );
  // The expected number comes from package.json, so this check does not need editing with each
  // version. While the paragraph is missing, the optional chaining gives undefined and the wait
  // goes on.
  dice(
    await hasta(`document.querySelector('#lonuevo-version')?.textContent
      .startsWith('Tu compu tiene Varemo ${deEsta}')`),
    'Lo nuevo de Varemo dice qué versión tiene esta compu, arriba de lo que cambió (así se ve que la nueva llegó)',
  );
}

/** Al despacho que prueba cada versión se le dice que la recibe antes. */
async function enPruebas(marco: Marco): Promise<void> {
  const { js, pon, hasta, lee, aire, foto, clicEn } = marco;
  // Puts the trial channel's up-to-date state in the example before opening, since abrirLoNuevo
  // asks for the version when it opens.
  pon(deLaVersion, { version: ejemplo('pruebas_al_dia') });
  await js('abrirLoNuevo()');
  // The sheet first opens with “Revisando…” and no version paragraph; reading it straight away
  // could find nothing.
  await hasta(`document.querySelector('#lonuevo-version')?.textContent.includes('0.6.0')`);
  const leido = (await lee('#lonuevo-version'))?.texto;
  // The sentence has two sources in queVersion: “al_dia” adds “, la versión más nueva”, and the
  // “pruebas” channel adds the second sentence.
  marco.crearDice('actualizar')(
    leido ===
      'Tu compu tiene Varemo 0.6.0, la versión más nueva. Tu despacho recibe cada versión antes que los demás, para probarla.',
    `Lo nuevo de Varemo, en el despacho que prueba cada versión (${leido})`,
  );
  await aire('Lo nuevo de Varemo, canal de pruebas');
  await foto('lo-nuevo-pruebas');
  await clicEn('#lonuevo-cerrar');
  // Removes the trial state, so that the later visit to Lo nuevo does not find 0.6.0 instead of
  // the package's version.
  pon(deLaVersion, { version: null });
}

/**
 * The heading goes in as an argument because the function runs in the page, where this module's
 * NOCHE does not exist.
 */
const deLaNoche = ({ js }: Marco) =>
  js(titulo => {
    const parte = [...document.querySelectorAll('#cuenta-cuerpo .parte-hoja')].find(
      una => una.querySelector('h3')?.textContent === titulo,
    )!;
    // Taken as a list so that a part without the button gives an empty string, which is what the
    // view of someone who does not administer must give. A disabled button reads “Guardar
    // (apagado)”.
    const guardar = [...parte.querySelectorAll<HTMLButtonElement>('.boton-acento')];
    return {
      hora: parte.querySelector('.noche-hora')?.textContent,
      texto: parte.textContent!,
      pasos: parte.querySelectorAll('.stepper button').length,
      guardar: guardar.map(uno => uno.textContent + (uno.disabled ? ' (apagado)' : '')).join(),
      mensaje: parte.querySelector('.mensaje-campo')?.textContent,
    };
  }, NOCHE);

/** El titular la escoge para todas; quien no administra sólo la ve. */
async function laNoche(marco: Marco, sufijo: Sufijo): Promise<void> {
  const { pon, clicEn, hasta, revisa, foto } = marco;
  const dice = marco.crearDice('g2b');
  // Each pass saves 4, so without this reset the second one would not find “De 3 a 5 de la
  // mañana”.
  pon(deLaNube, { noche: null });
  await enSuParte(marco, NOCHE, 'De 3 a 5 de la mañana', async () => {
    const antes = await deLaNoche(marco);
    // One step moves the visible hour from 3–5 to 4–6 without saving it. As it no longer matches
    // the saved one, “Guardar” is enabled.
    await clicEn('.noche-fila [aria-label="Una hora después"]');
    const otra = await deLaNoche(marco);
    await clicEn('.noche-fila .boton-acento');
    // The step has just emptied the message, so any text here comes from the answer to “Guardar”.
    await hasta(`document.querySelector('.noche-fila + .mensaje-campo')?.textContent`);
    const guardada = await deLaNoche(marco);
    // The checks run only in the pass with an empty suffix; the other one repeats the walk for its
    // review and its photo.
    if (!sufijo) {
      dice(
        antes.hora === 'De 3 a 5 de la mañana' &&
          antes.guardar === 'Guardar (apagado)' &&
          antes.pasos === 2 &&
          antes.texto.includes('todas las compus del despacho'),
        `el titular escoge a qué hora se actualizan todas las compus del despacho (${antes.hora})`,
      );
      dice(
        otra.hora === 'De 4 a 6 de la mañana' && otra.guardar === 'Guardar',
        `con + es una hora después, y ya se puede guardar (${otra.hora})`,
      );
      // The message alone would not prove that anything was kept, so the example's own value is
      // read as well: from 3, one hour later is 4.
      dice(
        guardada.mensaje === 'Guardada: vale para todas las compus del despacho.' &&
          deLaNube.noche === 4,
        `al guardarla, lo dice (${guardada.mensaje})`,
      );
    }
    await revisa(`la hora de la actualización de noche${sufijo}`);
    await foto(`tu-cuenta-noche${sufijo}`);
  });
  if (sufijo) return;
  // Back to the initial hour, since the walk above left 4 saved and SOLO expects 3 to 5.
  pon(deLaNube, { noche: null });
  const SOLO = 'Varemo se actualiza de 3 a 5 de la mañana.';
  const sinEscoger = async () => {
    const suya = await deLaNoche(marco);
    // Without permission, bloqueNoche draws a single sentence instead of the steps and the button:
    // hence zero steps and no “Guardar”.
    dice(
      suya.pasos === 0 && !suya.guardar && suya.texto.includes(SOLO),
      `quien no administra la ve, sin cambiarla: ${suya.texto.slice(0, 80)}`,
    );
    await foto('tu-cuenta-noche-encargada');
  };
  await enSuParte(marco, NOCHE, SOLO, sinEscoger, 'persona');
}

/** El letrero sale sobre cualquier pantalla, y nada lo tapa. */
async function enLaBienvenida({ crearDice, foto, js }: Marco): Promise<void> {
  // The view change, the clearing and the painting happen in a single call, so the letrero comes
  // out as new over the welcome screen.
  const visto = await js(suyo => {
    window.mostrar('bienvenida');
    window.pintarVersion();
    window.pintarVersion(suyo);
    const boton = document.querySelector('#letrero-pie [data-accion="ahora"]')!;
    const { left, top, width, height } = boton.getBoundingClientRect();
    // elementFromPoint gives the topmost element at the button's centre. If something covered it,
    // that would come back instead and the comparison would fail, even with the button drawn.
    const encima = document.elementFromPoint(left + width / 2, top + height / 2);
    return { seVe: width > 0, encima: encima === boton, dice: boton.textContent };
  }, estado('nueva'));
  crearDice('ak')(
    visto.seVe && visto.encima,
    `el letrero sale también en la bienvenida, y su botón se puede picar (${JSON.stringify(visto)})`,
  );
  await foto('ak-letrero-en-la-bienvenida');
  // Takes the state away and goes back to the main view, which the following parts start from.
  await js(() => {
    window.pintarVersion();
    window.mostrar('asistente');
  });
}

/**
 * letreros, enPruebas and enLaBienvenida run once; what comes inside enLasDos runs for each
 * suffix. enPruebas has to undo its state before the last part, which expects the version from
 * package.json.
 */
export const version = recorrido({ nombre: 'version' }, async marco => {
  await marco.parte('los letreros', () => letreros(marco));
  await marco.parte('en pruebas', () => enPruebas(marco));
  await marco.parte('en la bienvenida', () => enLaBienvenida(marco));
  await enLasDos(marco, async sufijo => {
    await conLateral(marco, () =>
      enHoja(marco, '#lonuevo-boton', 'lonuevo', async () => {
        // Waits for the version paragraph because the sheet is drawn in stages and opens without
        // it; both loNuevo and the photo need it there.
        await marco.hasta("!!document.getElementById('lonuevo-version')");
        if (!sufijo) await loNuevo(marco);
        await pantalla(marco, 'lo-nuevo', 'Lo pediste tú · C-012', sufijo);
      }),
    );
    await laNoche(marco, sufijo);
  });
});
