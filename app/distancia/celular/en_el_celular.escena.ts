// La página del celular, en uno de mentira: se recorre entera con el dedo, y en cada pantalla todo cabe y se atina.

import { deVersionDeAntes } from '../../../celular/de_mentira/despacho.ts';
import { crearDice } from '../../../photo/decir.ts';
import { CIELOS } from '../../../photo/resumen.ts';
import { enUnCelular, type Telefono } from '../../../photo/telefono.ts';
import { FASES, type Fase } from '../../cimientos/marco/comun/cielo.ts';
import AVISO from '../../soporte/ayuda/comun/aviso_corto.json';

/** Se abrió desde la pantalla de inicio, o en una pestaña de Safari. */
const instalada = (si: boolean) =>
  `Object.defineProperty(navigator, 'standalone', { value: ${si}, configurable: true })`;

const dice = crearDice('celular');
const diceV = crearDice('v');
/**
 * The row has to be a `.fila` and also the second child of its parent, since `nth-child` counts
 * all siblings. `decidir` uses this selector to press the button and to look for it again after
 * cancelling, so both steps point at one place.
 */
const REVISION_DE_BANCOS = '#auditoria-cuerpo > :first-child .fila:nth-child(2) button';
/**
 * One constant serves both as the size given to the phone and as the limit its pages are compared
 * with, so the two can't drift apart.
 */
const EL_MAS_ANGOSTO = { ancho: 375, alto: 812 };

/** Su título y todos los botones que se ven en su renglón; vacío si no pregunta nada. */
const loQuePregunta = async (tel: Telefono): Promise<string> =>
  (await tel.textos('.pregunta-antes > strong, .fila:has(.pregunta-antes) button')).join();

/**
 * Starts from the locked screen, which is why the scene loads the example with `cerrado: true`
 * before calling it. It leaves the list of audits on screen, where `unaAuditoria` makes its first
 * tap.
 */
async function abrirla(tel: Telefono): Promise<void> {
  // Phase and theme are joined into one string, so a single comparison covers both: a daytime
  // phase with a dark theme would read `dia,noche` and fail.
  const cielo = await tel.ver<string>(
    `[document.documentElement.dataset.fase, document.documentElement.dataset.tema].join()`,
  );
  dice(cielo === 'dia,dia', `a las ${CIELOS.dia}, el cielo es el de la app (${cielo})`);
  dice(
    (await tel.textos('#p-bloqueo #abrir')).join() === 'Abrir',
    'cerrada: se abre con su bloqueo',
  );
  await tel.fotografia('celular-bloqueo');
  await tel.pica('#abrir');
  await tel.dice('#todas-lista', /Servicios Modelo/);
  const todas = await tel.filas('#todas-lista');
  // The count is exact, but the rows may come in any order, because each text is looked for with
  // `some`. The message carries the texts found, so a failure shows what was there.
  dice(
    todas.length === 3 &&
      todas.some(({ titulo }) => titulo === 'Servicios Modelo, 2026') &&
      todas.some(({ texto }) => texto.includes('La lleva la compu de')) &&
      todas.some(({ texto }) => texto.includes('para revisar')),
    `todas las auditorías: quién la lleva, desde cuándo está al día y lo que te espera (${todas.map(({ texto }) => texto).join(' | ')})`,
  );
  // The backslash is doubled because this is a template string: the page receives `/\s/g`.
  // Formatted times can carry special spaces, as before `p. m.`, and turning each one into a plain
  // space lets the exact comparison below work.
  const alDia = await tel.ver<string>(
    `VaremoDatos.alDia('2026-10-03T21:38:00', '2026-10-20T10:00:00').replace(/\\s/g, ' ')`,
  );
  diceV(
    alDia === 'Al día del 3 de octubre a las 9:38 p. m.',
    `la hora, escrita como en la app (${alDia})`,
  );
  await tel.fotografia('celular-todas');
}

/**
 * Opens one audit and goes through its tabs, then opens a note and comes back. The audit stays
 * open at the end because `decidir` begins by pressing one of its tabs.
 */
async function unaAuditoria(tel: Telefono): Promise<void> {
  await tel.pica('#todas-lista .fila', 'Servicios Modelo');
  await tel.dice('#auditoria-cuerpo', /Para revisar/);
  const espera = await tel.filas('#auditoria-cuerpo');
  // Counts rows, not buttons. `includes` on a list compares whole names, so `Así*` has to match
  // with its asterisk.
  const con = (boton: string) => espera.filter(({ botones }) => botones.includes(boton)).length;
  dice(
    con('Ver en PDF') > 0 && con('Así*') >= 2 && con('Confirmar lo platicado*') > 0,
    `lo que te espera: papeles que se ven en PDF, lo recomendado con «Así» y lo platicado por confirmar (${JSON.stringify(espera.map(({ botones }) => botones))})`,
  );
  await tel.fotografia('celular-auditoria');
  await tel.pica('[data-pestana="avance"]');
  await tel.fotografia('celular-avance');
  await tel.pica('[data-pestana="notas"]');
  await tel.fotografia('celular-notas');
  await tel.pica('#auditoria-cuerpo .tocable');
  // Both reads happen one after the other, since each `await` finishes before the next element of
  // the array is evaluated.
  const [sub, cuerpo] = [await tel.textos('#nota-sub'), await tel.textos('#nota-cuerpo')];
  dice(
    sub[0]?.includes('Servicios Modelo') && cuerpo[0],
    `una nota se lee ahí mismo, con su auditoría arriba (${sub})`,
  );
  await tel.fotografia('celular-nota');
  // The tabs belong to the audit, so the note has to be left before `fechas` can be pressed.
  await tel.pica('#atras');
  await tel.pica('[data-pestana="fechas"]');
  await tel.fotografia('celular-fechas');
}

/** Un papel se lee y se aprueba, y «Así» acepta lo recomendado: cada una sale con lo que se tuvo a la vista. */
async function decidir(tel: Telefono): Promise<void> {
  await tel.pica('[data-pestana="espera"]');
  await tel.pica(REVISION_DE_BANCOS, 'Ver en PDF');
  const pregunta = await loQuePregunta(tel);
  // The question's title and its buttons come joined by commas, so an extra button, a missing one
  // or another order breaks the equality. The second condition checks that the paper has not
  // opened yet.
  diceV(
    pregunta === '¿Pedir este papel en PDF?,Cancelar,Pedirlo' &&
      (await tel.textos('#p-papel')).length === 0,
    `«Ver en PDF» pregunta antes, en lugar de los botones de su renglón (${pregunta})`,
  );
  await tel.fotografia('v-celular-pedir');
  await tel.pica('.pregunta-antes button', 'Cancelar');
  // One selector asks for the question and the original button together. If the question were
  // still there, its text would join the result, so getting just `Ver en PDF` proves both that it
  // closed and that the button came back.
  const quedan = await tel.textos(`.pregunta-antes, ${REVISION_DE_BANCOS}`);
  diceV(quedan.join() === 'Ver en PDF', `«Cancelar» no pide nada (${quedan})`);
  await tel.pica(REVISION_DE_BANCOS, 'Ver en PDF');
  await tel.pica('.pregunta-antes button', 'Pedirlo');
  await tel.dice('#papel-estado', /2 páginas/);
  const paginas = await tel.ver<number>(`document.querySelectorAll('#papel-paginas img').length`);
  const acciones = await tel.textos('#papel-acciones button');
  dice(
    paginas === 2 && acciones.join() === 'Guardar o compartir,Aprobar',
    `el papel se lee aquí, y de aquí se guarda o se aprueba (${paginas} páginas, ${acciones})`,
  );
  await tel.fotografia('celular-papel');
  await tel.pica('#papel-acciones button', 'Aprobar');
  // If there is no such block, `abiertos` is undefined and the optional chaining below makes the
  // check fail with its message instead of throwing.
  const [abiertos] = await tel.textos('#decidir-cuerpo .aparte');
  dice(
    abiertos?.startsWith('Tiene 2 pendientes abiertos') && abiertos.includes('sin factura'),
    `antes de aprobarlo, sus pendientes a la vista (${abiertos})`,
  );
  await tel.escribe('#decidir-texto', 'Los dos se cierran con la respuesta del banco.');
  // This first press doesn't send the approval: it brings up the question about the figures. The
  // same button is pressed again further down, and that second press is the one that sends.
  await tel.pica('#decidir-si');
  await tel.dice('#decidir-mensaje', /¿Ya revisaste sus cifras contra su fuente\?/);
  // The button has to be enabled again before going on, or the second press could land while it is
  // still disabled.
  await tel.hasta(`!document.querySelector('#decidir-si').disabled`);
  dice((await tel.salio()).length === 0, 'abierto muy poco, antes pregunta si revisó sus cifras');
  await tel.fotografia('celular-aprobar');
  await tel.pica('#decidir-si');
  await tel.pica('#decidir-cancelar', 'Listo');
  // Anything beyond the first element lands in `demas`, so requiring it to be empty proves that
  // the two presses sent one decision and not two.
  const [aprobada, ...demas] = await tel.salio();
  // The fingerprint must be exactly 32 lowercase hexadecimal digits. A missing one becomes the
  // text `undefined` through `String`, which the pattern rejects.
  dice(
    demas.length === 0 &&
      aprobada?.tipo === 'aprobar' &&
      aprobada.aparato === 'celular' &&
      /^[0-9a-f]{32}$/.test(String(aprobada.vio.huella)),
    `aprobado: sale con la huella de lo que se vio, y dice que fue desde el celular (${JSON.stringify(aprobada)})`,
  );
  await tel.pica('#atras');
  await tel.pica(REVISION_DE_BANCOS, 'Ver en PDF');
  await tel.dice('#papel-estado', /2 páginas/);
  // With no question on screen there are no texts to join and `loQuePregunta` gives an empty
  // string. This second visit differs from the first one, where the same button did ask.
  diceV((await loQuePregunta(tel)) === '', 'el que ya llegó sólo se abre: no se pide otra vez');
  await tel.pica('#atras');
  await tel.pica('#auditoria-cuerpo button', 'Así');
  await tel.fotografia('celular-asi');
  await tel.pica('#decidir-si');
  await tel.pica('#decidir-cancelar', 'Listo');
  // `salio` still includes the earlier approval, so two are expected here and the new one is at
  // index 1. The length is checked first, and only then is that index read.
  const tipos = (await tel.salio()).map(({ tipo }) => tipo);
  dice(tipos.length === 2 && tipos[1]!.startsWith('asi_'), `«Así» también sale (${tipos})`);
}

/**
 * Depends on `decidir` having run: the list is expected to include what was just sent, so adding
 * or removing a decision there changes the count of six.
 */
async function loDecidido(tel: Telefono): Promise<void> {
  await tel.pica('#pestanas button', 'Decisiones');
  await tel.dice('#decisiones-lista', /Por confirmar/);
  const filas = (await tel.filas('#decisiones-lista')).map(({ texto }) => texto);
  dice(
    filas.length === 6 &&
      filas[0]!.includes('Por confirmar') &&
      filas.some(una => una.includes('Aplicada')) &&
      filas.some(una => una.includes('No se aplicó')),
    `lo que decidiste, también lo que acaba de salir, con en qué va; primero lo que falta confirmar (${filas.join(' | ')})`,
  );
  await tel.fotografia('celular-decisiones');
  await tel.pica('#decisiones-lista button', 'Confirmar');
  await tel.dice('#decidir-cuerpo', /concluyó tu plática/);
  const hoja = await tel.textos('#decidir-titulo, #decidir-si');
  dice(
    hoja.join() === 'Autorizar C1,Confirmarlo',
    `lo platicado en la compu se confirma con su conclusión a la vista (${hoja})`,
  );
  // The text is written and photographed, but the confirming button is not pressed. The steps that
  // follow go back to the list, so this confirmation is not sent from here.
  await tel.escribe(
    '#decidir-texto',
    'El cajero lo repone en la primera semana: lo vi en su arqueo.',
  );
  await tel.fotografia('celular-confirmar');

  await tel.pica('#pestanas button', 'Decisiones');
  await tel.pica('#decisiones-lista button', 'Retirar');
  // A function and not a stored value, because the page's list is read twice: it must be empty
  // while the question is showing and hold one entry after accepting.
  const retiradas = () => tel.ver<number>('retiradasCelular.length');
  const [pregunta, antes] = [await loQuePregunta(tel), await retiradas()];
  diceV(
    pregunta === '¿Retirar esta decisión?,Cancelar,Retirarla' && antes === 0,
    `«Retirar» pregunta antes, y todavía no retira nada (${pregunta}; ${antes})`,
  );
  await tel.fotografia('v-celular-retirar');
  await tel.pica('.pregunta-antes button', 'Retirarla');
  // Waits for the first withdrawal to appear, and the next check then requires exactly one, so a
  // repeated entry already in the list would be noticed.
  await tel.hasta('retiradasCelular.length > 0');
  diceV((await retiradas()) === 1, 'con «Retirarla» se retira ésa');
}

/**
 * Source text that runs inside the page and sums up the switch in one line: role, checked,
 * disabled and the visible state. Switched off but usable, it gives `switch,false,false,Apagados`;
 * once on, `switch,true,false,Prendidos`.
 */
const AVISOS = `(() => {
  const suyo = document.querySelector('#avisos-interruptor');
  return [suyo.role, suyo.ariaChecked, suyo.disabled, document.querySelector('#avisos-estado').innerText].join();
})()`;

/**
 * Takes the notices from off to on with a real tap, then paints the remaining state by calling the
 * page directly. `AVISOS` is read in each state, so the switch and its label are compared
 * together.
 */
async function esteCelular(tel: Telefono): Promise<void> {
  const diceO = crearDice('o');
  await tel.pica('#pestanas button', 'Celular');
  await tel.dice('#avisos-estado', /Apagados/);
  const [avisos, nota] = [await tel.ver<string>(AVISOS), (await tel.textos('#avisos-nota'))[0]];
  const [comoSeVe] = await tel.textos('#apariencia-estado');
  diceO(
    avisos === 'switch,false,false,Apagados' &&
      nota?.includes('sin nombres ni cifras') &&
      comoSeVe === 'Según la hora · despejado' &&
      (await tel.ver(`!document.querySelector('#avisos-como').open`)),
    `los avisos, apagados, y cómo se ve (${avisos}; ${nota}; ${comoSeVe})`,
  );
  await tel.fotografia('celular-o-este');
  await tel.pica('#avisos-interruptor');
  await tel.dice('#avisos-estado', /Prendidos/);
  const prendidos = await tel.ver<string>(AVISOS);
  diceO(prendidos === 'switch,true,false,Prendidos', `con un toque se prenden (${prendidos})`);
  await tel.fotografia('celular-o-avisos-prendidos');
  await tel.pica('#avisos-como summary');
  await tel.alCentro('#avisos-como');
  await tel.fotografia('celular-o-avisos-como');
  // A second tap on the summary folds the explanation again, so the photo of the next state is not
  // taken with it open.
  await tel.pica('#avisos-como summary');
  // The state is painted through the page's own function instead of opening another kind of
  // window. In it the switch must be off and also disabled, hence `switch,false,true,Apagados`.
  await tel.ver(`varemoCelular.pintarEstadoAvisos('instalar'), scrollTo(0, 0)`);
  const [instalar, sinInstalar] = [await tel.textos('#avisos-instalar'), await tel.ver(AVISOS)];
  diceO(
    instalar[0]?.includes('Agregar a inicio') && sinInstalar === 'switch,false,true,Apagados',
    `en una pestaña de Safari, cómo agregarla a la pantalla de inicio (${instalar}; ${sinInstalar})`,
  );
  await tel.fotografia('celular-o-avisos-instalar');
  // Paints the off state again, so the installation state forced above doesn't carry over into the
  // steps that follow.
  await tel.ver(`varemoCelular.pintarEstadoAvisos('apagados')`);
}

/** Los mismos cielos que en la compu. */
async function apariencia(tel: Telefono): Promise<void> {
  const diceO = crearDice('o');
  await tel.pica('#apariencia-boton');
  // Here the asterisk is added by this code, to the option whose `ariaChecked` is `true`. With
  // automatic chosen, the first list begins `Automático*,Amanecer`, so one string checks names,
  // order and choice.
  const opciones = (id: string) =>
    tel.ver<string>(`[...document.querySelectorAll('#${id} button')]
      .map(una => una.innerText + (una.ariaChecked === 'true' ? '*' : '')).join()`);
  const [fases, climas] = [await opciones('cielo-fase'), await opciones('cielo-clima')];
  const [atras] = await tel.textos('#atras-texto');
  diceO(
    fases === 'Automático*,Amanecer,Día,Atardecer,Noche' &&
      climas === 'Despejado*,Nublado,Lluvia' &&
      atras === 'Celular',
    `la apariencia, con los nombres y el orden de la compu (${fases}; ${climas}; ${atras})`,
  );
  await tel.fotografia('celular-o-apariencia');

  // Opens the appearance page each time because the loop below leaves it for the list after every
  // choice. Options are found by `data-valor`, not by their visible names.
  const escoger = async (fase: Fase | 'auto', clima: string) => {
    await tel.ver('varemoCelular.verApariencia()');
    await tel.pica(`#cielo-fase [data-valor="${fase}"]`);
    await tel.pica(`#cielo-clima [data-valor="${clima}"]`);
  };
  // Mismatches are gathered instead of checked one by one, so every combination is visited and
  // photographed, and a single message names the ones that failed.
  const malos: string[] = [];
  for (const fase of FASES)
    for (const clima of ['despejado', 'nublado', 'lluvia']) {
      await escoger(fase, clima);
      await tel.ver('varemoCelular.verTodas()');
      const hay = await tel.ver<string>(`(({ fase, clima, tema }) => [fase, clima, tema].join())
        (document.documentElement.dataset)`);
      // The light theme needs the `dia` phase and no rain. `dia` with `nublado` expects `dia`,
      // `dia` with `lluvia` expects `noche`, and the other phases expect `noche` in any weather.
      const tema = fase === 'dia' && clima !== 'lluvia' ? 'dia' : 'noche';
      if (hay !== [fase, clima, tema].join()) malos.push(hay);
      await tel.fotografia(`celular-o-cielo-${fase}-${clima}`, true);
    }
  diceO(
    malos.length === 0,
    `cada hora con cada clima; con lluvia, oscuro también de día (${malos.join('; ') || 'bien'})`,
  );
  // Goes back to the options that were marked at the start, so the last combination of the loop
  // doesn't tint the later photos. It leaves the appearance page open, which is why `quitarlo`
  // starts with `#atras`.
  await escoger('auto', 'despejado');
}

/**
 * Ends on the start screen with the phone removed. `emparejarlo` continues from there, so the two
 * have to run in this order.
 */
async function quitarlo(tel: Telefono): Promise<void> {
  await tel.pica('#atras');
  await tel.pica('#pestanas button', 'Celular');
  await tel.pica('#quitar');
  const [pregunta] = await tel.textos('#quitar-seguro');
  dice(pregunta?.includes('¿Quitar este celular?'), `quitarlo pregunta antes (${pregunta})`);
  await tel.fotografia('celular-este');
  await tel.pica('#quitar-si');
  await tel.dice('#inicio-mensaje', /ya no tiene acceso/);
  // Looks for texts in whatever the page marks with `data-leido`. The message prints any that
  // remain, so a failure tells which one was left behind.
  const queda = await tel.textos('[data-leido]');
  dice(queda.length === 0, `vuelve al inicio, y de lo leído no queda nada (${queda.join('; ')})`);
  await tel.fotografia('celular-inicio');
}

async function emparejarlo(tel: Telefono): Promise<void> {
  await tel.pica('#aviso-privacidad summary');
  await tel.alCentro('#aviso-privacidad');
  // `href` is read as a property, which gives the full resolved address, so it can be compared
  // directly with the one in the JSON file.
  const aviso = await tel.ver<string[]>(`(() => {
    const [titulo, corto, liga] = ['summary', '#aviso-corto', 'a'].map(que => document.querySelector('#aviso-privacidad ' + que));
    return [titulo.innerText, corto.textContent, liga.href, liga.target, liga.className];
  })()`);
  const suyo = ['Aviso de privacidad', AVISO.texto, AVISO.completo, '_blank', 'boton-texto'];
  crearDice('j')(
    aviso.join() === suyo.join(),
    `al emparejar, el mismo aviso corto de la app, y el completo en el navegador (${aviso.join('; ')})`,
  );
  await tel.fotografia('j-celular-aviso');
  await tel.pica('#aviso-privacidad summary');

  // The commas make this one expression evaluated from left to right: the window mode and the hash
  // are already set when `inicio` draws the screen.
  await tel.ver(`${instalada(false)}, location.hash = 'codigo', varemoCelular.inicio()`);
  const pasos = await tel.textos('#p-inicio h2');
  dice(
    pasos.join() === 'Primero, agrégala a tu pantalla de inicio,Tu código ya está aquí',
    `en Safari, primero va a la pantalla de inicio, con su código (${pasos})`,
  );
  await tel.fotografia('celular-instalar');
  // The property can be defined a second time because `instalada` marks it as configurable;
  // otherwise this call would throw.
  await tel.ver(`${instalada(true)}, varemoCelular.inicio()`);
  await tel.ver(`varemoCelular.mostrar('escanear', { guardar: false })`);
  await tel.fotografia('celular-escanear');
}

/** Nada se sale tampoco en el más angosto. */
async function elMasAngosto(tel: Telefono, ejemplo: object): Promise<void> {
  // The size is set before loading the example, so its pages are laid out at the narrow width from
  // the start.
  await tel.mide(EL_MAS_ANGOSTO);
  await tel.con(ejemplo);
  // A piece of source text, not a value: it is inserted into the calls below and evaluated in the
  // page. The optional chaining skips entries that have no summary.
  const servicios = `varemoCelular.memoria.vistas.vistas.find(una => una.resumen?.empresa === 'Servicios Modelo')`;
  const anchos: string[] = [];
  for (const ver of [
    'verTodas()',
    `verAuditoria(${servicios}, 'espera')`,
    `verAuditoria(${servicios}, 'avance')`,
    'verDecisiones()',
    'verApariencia()',
    'verCelular()',
  ]) {
    await tel.ver(`varemoCelular.${ver}`);
    const ancho = await tel.ver<number>('document.documentElement.scrollWidth');
    // `scrollWidth` grows past the window when something sticks out. A page measuring 390 against
    // the limit of 375 would be noted as `verDecisiones(): 390`, for example.
    if (ancho > EL_MAS_ANGOSTO.ancho) anchos.push(`${ver}: ${ancho}`);
  }
  // The loop ends on `verCelular()`, so that page is the one showing when its link is read.
  // Reordering the list above would change that.
  const { liga, texto } = await tel.ver<{ liga: string; texto: string }>(`(() => {
    const { href: liga, innerText: texto } = document.querySelector('#p-celular #aviso-completo');
    return { liga, texto };
  })()`);
  crearDice('j')(
    liga === AVISO.completo && texto === 'Aviso de privacidad',
    `«Este celular» lleva al aviso completo, abajo, junto a la versión (${texto}: ${liga})`,
  );
  await tel.ver('varemoCelular.inicio()');
  const inicio = await tel.ver<number>('document.documentElement.scrollWidth');
  dice(
    anchos.length === 0 && inicio <= EL_MAS_ANGOSTO.ancho,
    `a ${EL_MAS_ANGOSTO.ancho} px nada se sale (${anchos.join('; ') || 'bien'})`,
  );
}

/** La copia que dejó una compu con una versión de antes: lo que ella no entiende de lejos se dice, sin botón. */
async function deAntes(tel: Telefono, ejemplo: object): Promise<void> {
  const diceQ = crearDice('q2');
  await tel.con(ejemplo);
  await tel.dice('#todas-lista', /Servicios Modelo/);
  const suya = (await tel.filas('#todas-lista')).find(({ titulo }) =>
    titulo.includes('Servicios Modelo'),
  );
  diceQ(
    suya?.texto.includes('1 por calificar') && /\d+ más/.test(suya.texto),
    `todas las auditorías, en el celular: lo que espera cada una (${suya?.texto})`,
  );
  await tel.fotografia('q2-celular-todas');
  await tel.pica('#todas-lista .fila', 'Servicios Modelo');
  await tel.dice('#auditoria-cuerpo', /Cortes de caja/);
  const suyas = await tel.filas('#auditoria-cuerpo');
  // A row that isn't found also fails, because `undefined === 0` is false. `startsWith` allows
  // giving just the beginning of the title, and every extra text has to appear in the row.
  const sinBoton = (titulo: string, ...textos: string[]) => {
    const fila = suyas.find(una => una.titulo.startsWith(titulo));
    diceQ(
      fila?.botones.length === 0 && textos.every(texto => fila.texto.includes(texto)),
      `lo que no se puede pedir de lejos dice dónde, sin botón: ${fila?.texto} (${fila?.botones})`,
    );
  };
  sinBoton('Cortes de caja', 'Terminó');
  sinBoton('¿Se circulariza', 'Se contesta en el chat de la compu que la lleva');
  sinBoton('Pagos posteriores', 'No terminó', 'Se vuelve a pedir desde la compu que la lleva');
  await tel.fotografia('q2-celular-espera');
  // Brings that row to the middle of the window, so the second photo shows it.
  await tel.ver(`[...document.querySelectorAll('#auditoria-cuerpo .fila')]
    .find(una => una.textContent.includes('¿Se circulariza')).scrollIntoView({ block: 'center' })`);
  await tel.fotografia('q2-celular-espera-abajo');
}

/**
 * The order matters: up to `emparejarlo`, the steps mostly pick up the screen and the decisions
 * left by the previous one. The last two load their own example, and the narrowest size comes at
 * the end because it changes the window for whatever follows.
 */
export const enElCelular = enUnCelular('en_el_celular', dice, async (tel, ejemplo) => {
  await tel.ver(instalada(true));
  await tel.con({ ...ejemplo, cerrado: true });
  await abrirla(tel);
  await unaAuditoria(tel);
  await decidir(tel);
  await loDecidido(tel);
  await esteCelular(tel);
  await apariencia(tel);
  await quitarlo(tel);
  await emparejarlo(tel);
  await deAntes(tel, deVersionDeAntes(ejemplo));
  await elMasAngosto(tel, ejemplo);
});
