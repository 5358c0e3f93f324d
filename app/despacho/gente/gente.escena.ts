// «Personas del despacho»: el papel de cada quien, cómo se invita a alguien, las compus con acceso, y la cuenta de quien
// entró invitado.

import { conLateral, enHoja, enLasDos, pantalla } from '../../../photo/escena.ts';
import { type Marco, recorrido } from '../../../photo/marco.ts';
import { foto as portapapeles } from '../../asistente/chat/principal/ejemplo.ts';
import { PREFIJO_INVITACION } from '../../cimientos/nube/comun/invitacion.ts';
import { foto as deLaNube } from '../../cimientos/nube/principal/ejemplo.ts';
import { DESCARGAS, GUIAS } from '../invitacion/comun/mensaje.ts';
import type { PersonaDeLaNube } from './comun/registros.ts';
import { foto as deLaGente } from './principal/ejemplo.ts';

/** Un despacho de catorce, con nombres como los de verdad. */
const LARGAS: readonly PersonaDeLaNube[] = [
  'María del Carmen Guadalupe Etcheverry de la Torre y Villaseñor',
  'José Antonio Villalobos Ríos',
  'Luis Ángel Hernández-Iturbide Montemayor',
  'María Fernanda Castañeda de la Garza',
  'Juan Pablo Sánchez Navarro Covarrubias',
  'Ximena Aguirrebengoa Ruiz de Chávez',
  'Héctor Ibarra',
  'Sofía Núñez',
  'Ana Lucía Monserrat Villaseñor Zubizarreta Echegaray',
].map((nombre, i) => ({
  id: `larga${i}`,
  nombre,
  estado: 'activa',
  compus: 1 + (i % 2),
  rol: i % 3 === 0 ? 'encargado' : null,
  ve: { encargado: i % 3 === 0 ? 12 : 0, lleva: 3, equipo: 4 },
}));

/** Once en total, y a las últimas cuatro les pasa algo. */
const CON_APUROS: readonly PersonaDeLaNube[] = [
  ...LARGAS.slice(1, 4),
  ...['sin_python', 'sin_red'].map(
    (problema, i): PersonaDeLaNube => ({
      ...LARGAS[5 + i]!,
      problema: { problema, desde: new Date().toISOString() },
    }),
  ),
  ...['Irma Solórzano', 'Beto Canales'].map(
    (nombre, i): PersonaDeLaNube => ({
      id: `vencida${i}`,
      nombre,
      estado: 'invitacion_vencida',
      rol: null,
    }),
  ),
];

const PARTE = '.personas-parte';
const PERSONA = '.persona-fila:not(.titular-fila)';
/**
 * Counts from 1 and only among rows that match `PERSONA`, so the titular's row, which lives in the
 * same list, doesn't shift the numbers.
 */
const persona = (n: number) => `.personas-lista > :nth-child(${n} of ${PERSONA})`;
/**
 * A selector for the titular's row, not the id of the same name in `registros.ts`.
 */
const TITULAR = '.personas-lista > .titular-fila';
/**
 * The Claude seat picker carries the `persona-papel` class too; without the `:not`, checks about
 * the role could read or click the seat.
 */
const papel = (fila: string) => `${fila} .persona-papel:not(.persona-lugar)`;
const ERROR = '.mensaje-campo.es-error';

/**
 * The function runs inside the page and can't see variables from here, so the selector travels as
 * an argument. It throws if nothing matches: wait for the element first.
 */
const traer = ({ js }: Marco, selector: string) =>
  js(cual => document.querySelector(cual)!.scrollIntoView({ block: 'start' }), selector);

/** Abre la cuenta con la gente ya leída y esa parte arriba. */
const conLaGente = (marco: Marco, adentro: () => Promise<unknown>) =>
  conLateral(marco, () =>
    enHoja(marco, '#cuenta-boton', 'cuenta', async () => {
      // The list is painted after it has been read; without this wait, scrolling and everything in
      // `adentro` could run against an empty sheet.
      await marco.hasta(`document.querySelector('${persona(1)}')`);
      await traer(marco, PARTE);
      await adentro();
    }),
  );

/** El papel que se ve escogido en ese renglón. */
const escogido = ({ js }: Marco, fila: string) =>
  js(
    cual => document.querySelector(`${cual} [aria-checked="true"]`)?.textContent ?? null,
    papel(fila),
  );

/** Lo de cada persona sale al abrir su renglón. */
const abrir = ({ js }: Marco, fila: string) =>
  js(
    cual => document.querySelector<HTMLElement>(cual)?.click(),
    `${fila} > .fila-cabeza[aria-expanded="false"]`,
  );

/** Le cambia el papel, con su pregunta; contesta si quedó escogido sin esperar a la nube. */
async function darPapel(marco: Marco, fila: string, cual: string): Promise<boolean> {
  // A row that is already open doesn't match the selector in `abrir`, so calling this twice on the
  // same person doesn't fold it again.
  await abrir(marco, fila);
  const opcion = `${papel(fila)} [data-valor="${cual}"]`;
  // This click just brings up the question; the change itself is made by its accent button, below.
  await marco.clicEn(opcion);
  // Confirms and looks at the option within one synchronous turn of the page, so no answer from
  // the cloud can slip in between. True therefore means the choice was painted before anyone
  // replied; callers must still wait for the outcome.
  return marco.js(
    (si, suya) => {
      document.querySelector<HTMLElement>(si)!.click();
      return document.querySelector(suya)!.ariaChecked === 'true';
    },
    `${fila} .pregunta-quita .boton-acento`,
    opcion,
  );
}

/** Lo que dice la falla de ese renglón, y si se lee arriba de su papel. */
async function falla({ js, hasta }: Marco, fila: string) {
  // The failure arrives later than the click, so this also serves callers as the moment when the
  // reply is in.
  await hasta(`document.querySelector('${fila} ${ERROR}')`);
  return js(
    (suya, caja) => {
      const aviso = document.querySelector(suya)!;
      const abajo = aviso.getBoundingClientRect().bottom;
      // “Above” means the bottom of the notice doesn't go past the top of the role picker, with
      // one pixel of slack for fractional positions.
      const arriba = abajo <= document.querySelector(caja)!.getBoundingClientRect().top + 1;
      return { texto: aviso.textContent!, arriba };
    },
    `${fila} ${ERROR}`,
    papel(fila),
  );
}

/**
 * Goes from a change that works to one that fails, then to a despacho without a socio. Each step
 * starts from what the one before left, and it ends with the example still in “sin-socio”: `gente`
 * has to put the case back before going on.
 */
async function losPapeles(marco: Marco): Promise<void> {
  const { js, dice, hasta, lee, pon } = marco;
  const filas = await js(
    cuales =>
      [...document.querySelectorAll(`.personas-lista > ${cuales}`)].map(fila => ({
        estado: fila.querySelector('.chip')!.textContent!,
        quitar: fila.querySelector('.quitar-acceso.peligro') !== null,
        papel:
          fila.querySelector('.persona-papel:not(.persona-lugar) [aria-checked="true"]')
            ?.textContent ?? null,
      })),
    PERSONA,
  );
  // The button to remove access must appear exactly where there is access, so the comparison fails
  // both when it is missing and when it is one too many.
  dice(
    filas.length === 4 &&
      filas[0]!.estado === 'Con acceso' &&
      filas[3]!.estado === 'Sin acceso' &&
      filas.every(({ estado, quitar }) => quitar === (estado !== 'Sin acceso')),
    `las personas del despacho y, al abrir a cada quien, “Quitar acceso” (${filas.map(({ estado, quitar }) => `${estado}, ${quitar ? 'con' : 'sin'}`).join('; ')})`,
  );
  const titular = (await lee(TITULAR))?.texto ?? '';
  const suyo = await escogido(marco, TITULAR);
  const papeles = filas.map(fila => fila.papel);
  // Joined in page order, so the check further down covers which roles are offered and also the
  // order of their buttons.
  const ofrece = await js(
    cual => [...document.querySelectorAll(`${cual} button`)].map(uno => uno.textContent).join(),
    papel(TITULAR),
  );
  // The trailing comma is the fourth person: whoever has no access shows no chosen role, and
  // `join` writes that null as nothing.
  dice(
    papeles.join() === 'Encargado,Socio,Auxiliar,' &&
      titular.startsWith('Tú, titular de la cuenta del despacho') &&
      titular.includes('Auxiliar (alguien más es socio)') &&
      ofrece === 'Auxiliar,Encargado,Socio' &&
      suyo === 'Auxiliar',
    `y el papel de cada quien, que da el titular, también el suyo (${[...papeles, suyo].join(', ')}; ${ofrece})`,
  );

  // Kept as text because it is an expression the page evaluates: `hasta` can try it again and
  // again, and `js` reads its value at that moment.
  const mensaje = `document.querySelector('.personas-mensaje').textContent`;
  let alInstante = await darPapel(marco, persona(3), 'socio');
  // `darPapel` comes back before the cloud does, so the message can't be read until it begins with
  // “Listo”.
  await hasta(`${mensaje}.startsWith('Listo')`);
  let dicho = await js<string>(mensaje);
  dice(
    alInstante && dicho === 'Listo: ahora Paola Téllez tiene el papel de socio.',
    `con un clic, y al instante, sin esperar a la nube: ${dicho}`,
  );

  // From here on the example rejects role changes, until it is turned off below.
  pon(deLaGente, { papelFalla: true });
  // Must still come out true: “Socio” is shown first and undone once the rejection arrives.
  alInstante = await darPapel(marco, persona(1), 'socio');
  // Has to go before reading the chosen role: it waits for the error, and reading earlier could
  // still catch “Socio”.
  const suya = await falla(marco, persona(1));
  const quedo = await escogido(marco, persona(1));
  dice(
    alInstante && quedo === 'Encargado' && suya.texto.startsWith('No se pudo cambiar su papel: '),
    `si la nube no lo guarda, se deshace solo (vuelve a ${quedo}) y dice por qué: ${suya.texto}`,
  );
  dice(
    suya.arriba,
    'en el renglón de esa persona y arriba de su papel, no hasta abajo de la lista',
  );
  await darPapel(marco, TITULAR, 'socio');
  const mia = await falla(marco, TITULAR);
  dice(
    mia.texto.startsWith('No se pudo cambiar tu papel: ') &&
      mia.arriba &&
      (await escogido(marco, TITULAR)) === 'Auxiliar',
    `y al titular le dice “tu papel”, arriba del suyo: ${mia.texto}`,
  );
  // Turns the failure off along with the change of case; otherwise the last change of this part
  // would be rejected too.
  pon(deLaGente, { papelFalla: false, caso: 'sin-socio' });
  await js('abrirCuenta()');
  // The words with the semicolon come from `textoPapel` for someone who counts as socio by default
  // and has another role assigned, so the list painted before can't satisfy this wait.
  await hasta(`document.querySelector('${TITULAR}')?.textContent.includes('Encargado; ')`);
  await traer(marco, PARTE);
  const detalle = (await lee(`${TITULAR} > .detalle`))?.texto ?? '';
  // The picker shows the assigned role and the detail explains the one that counts. With
  // `asignado` “encargado”, `porOmision` true and the titular reading, `textoPapel` gives
  // “Encargado; mientras nadie más sea socio, cuentas como socio”.
  dice(
    (await escogido(marco, TITULAR)) === 'Encargado' &&
      detalle.startsWith('Encargado; mientras nadie más sea socio, cuentas como socio'),
    `sin socio, “Encargado” escogido y lo de arriba no lo contradice (${detalle})`,
  );
  await marco.foto('tu-cuenta-papel-sin-socio');
  // “auxiliar” is the value of the option on screen; in the types, that role is null.
  await darPapel(marco, TITULAR, 'auxiliar');
  await hasta(`${mensaje}.startsWith('Listo')`);
  dicho = await js<string>(mensaje);
  dice(dicho === 'Listo: tu papel es auxiliar.', `al titular le habla de tú: ${dicho}`);
}

/** De quien todavía no entra: hasta cuándo puede, y cómo se le cancela. */
async function suInvitacion(marco: Marco): Promise<void> {
  const { js, dice, lee, clicEn } = marco;
  const INVITADA = persona(3);
  // Both rows are opened because the second person is used further down, for the seat and for what
  // is left without anyone.
  for (const fila of [persona(2), INVITADA]) await abrir(marco, fila);
  // All positions are taken in a single call, so they belong to the same layout and can be
  // compared with each other.
  const acomodo = await js(cual => {
    const fila = document.querySelector(cual)!;
    const caja = (uno: Element) => uno.getBoundingClientRect();
    // Found by its words, since a row has several `.detalle`.
    const vence = [...fila.querySelectorAll('.detalle')].find(uno =>
      uno.textContent!.includes('Su invitación vence'),
    )!;
    const papel = fila.querySelector('.persona-papel:not(.persona-lugar)');
    const cambiar = [...fila.querySelectorAll('.persona-nombre button')].find(
      uno => uno.textContent === 'Cambiar nombre',
    );
    // Searches within the same `.persona-nombre` as the button, so it is compared with its own
    // text and not with another detail in the row.
    const junto = cambiar?.closest('.persona-nombre')?.querySelector('.detalle');
    // `bajoSuNombre` is the gap in pixels from the name down to the expiry. `juntos` is the height
    // both boxes share: a button from 100 to 120 and a text from 104 to 118 share 14, more than 4,
    // so they are on the same line.
    return {
      bajoSuNombre: Math.round(caja(vence).top - caja(fila.querySelector('strong')!).bottom),
      antesDelPapel: !papel || caja(vence).bottom <= caja(papel).top,
      juntos:
        !!cambiar &&
        !!junto &&
        Math.min(caja(cambiar).bottom, caja(junto).bottom) -
          Math.max(caja(cambiar).top, caja(junto).top) >
          4,
    };
  }, INVITADA);
  // The gap may be slightly negative, because line boxes can overlap a little, but must stay under
  // 14 so nothing else fits between the name and its expiry.
  dice(
    acomodo.bajoSuNombre >= -2 &&
      acomodo.bajoSuNombre < 14 &&
      acomodo.antesDelPapel &&
      acomodo.juntos,
    `“Su invitación vence…”, debajo de su nombre y arriba de su papel; “Cambiar nombre”, en el renglón de su texto ${JSON.stringify(acomodo)}`,
  );
  const deClaude = (await lee(`${persona(2)} .persona-lugar`))?.texto;
  const todo = (await lee(PARTE))?.texto;
  // Looks at one seat for the word that must be there, and at the whole part for the one that must
  // not.
  dice(
    deClaude?.includes('Premium') && !todo?.includes('Team'),
    `el lugar de cada quien en el plan de Claude, en palabras de todos los días (${deClaude})`,
  );
  // Opens the question without removing anyone; the text checked next has to appear before the
  // decision is made.
  await clicEn(`${persona(2)} .quitar-acceso`);
  const deja = (await lee(`${persona(2)} .pregunta-quita`))?.texto;
  dice(
    deja?.includes('Firma “') && deja.includes('se pide qué socio las firma ahora'),
    `antes de quitar a alguien se dice qué se queda sin nadie (${deja})`,
  );
  await js(cual => document.querySelector(cual)!.scrollIntoView({ block: 'center' }), persona(2));
  await pantalla(marco, 'gente-lo-que-deja', 'Firma “');
  await clicEn(`${persona(2)} .pregunta-quita button`);
  await clicEn(`${INVITADA} .quitar-acceso`);
  const pregunta = await lee(`${INVITADA} .pregunta-quita`);
  // The order of the buttons matters beyond the wording: the last click of this function relies on
  // “Dejarla” being the first one.
  dice(
    pregunta?.texto.includes('¿Cancelar su invitación?') &&
      pregunta.texto.includes('dejará de servir') &&
      pregunta.botones.map(([texto]) => texto).join() === 'Dejarla,Cancelarla',
    `“¿Cancelar su invitación?”: “Dejarla” junto a “Cancelarla” (${pregunta?.texto})`,
  );
  await js(cual => document.querySelector(cual)!.scrollIntoView({ block: 'center' }), INVITADA);
  await pantalla(marco, 'forma2-dejarla', 'Dejarla');
  // Leaves the invitation standing, so the list keeps its four people and whoever `invitar` adds
  // lands in the fifth row.
  await clicEn(`${INVITADA} .pregunta-quita button`);
}

/**
 * Leaves the invitation box open on purpose: `losCopia` and then `suGuia` work on that same box.
 */
async function invitar(marco: Marco): Promise<void> {
  const { js, dice, hasta, lee, clicEn, app } = marco;
  await clicEn(`${PARTE} .personas-forma .campo`);
  // Goes through the window's keyboard, so the field and its Enter key are tested the way a person
  // uses them.
  await app.ventana.escribir('María del Carmen Villaseñor Etcheverry');
  await app.ventana.tecla('Enter');
  await hasta(`document.querySelector('.invitacion-caja')`);
  const caja = await lee('.invitacion-caja');
  const [codigo = '', mensaje = ''] = await js<string[]>(
    `['texto', 'mensaje'].map(que => document.querySelector('.invitacion-' + que).textContent)`,
  );
  // The expression asks for a dot with something on both sides, since an invitation carries two
  // pieces: the one-time code and the despacho's key. The buttons are compared with their class,
  // so it also checks which one is the main one.
  dice(
    codigo.startsWith(PREFIJO_INVITACION) &&
      /[^.]\.[^.]/.test(codigo) &&
      mensaje.includes('Conectar con mi despacho') &&
      mensaje.includes('sirve una sola vez') &&
      JSON.stringify(caja?.botones) ===
        '[["Copiar sólo el código",""],["Copiar el mensaje","principal"]]',
    `al invitar, la invitación para su compu: el mensaje listo y, aparte, sólo el código ${JSON.stringify(caja?.botones)}`,
  );
  // Must run before the message is unfolded: it checks that, while closed, the box reads just “Ver
  // el mensaje”.
  await losCopia(marco, codigo, mensaje);
  await clicEn('.invitacion-caja summary');
  // The height alone wouldn't do: `pre-wrap` is what keeps the line breaks of the message, and
  // more than 100 pixels shows that it takes up several lines.
  const renglones = await js(() => {
    const suyo = document.querySelector<HTMLElement>('.invitacion-mensaje')!;
    return getComputedStyle(suyo).whiteSpace === 'pre-wrap' && suyo.offsetHeight > 100;
  });
  dice(renglones, 'el mensaje se ve como sale, renglón por renglón');
  await traer(marco, '.invitacion-caja');
  await pantalla(marco, 'tu-cuenta-invitacion', 'Pega este código');
  await suGuia(marco);
}

/** Lo que se copia es lo que se ve; y su código va solo en un renglón. */
async function losCopia(marco: Marco, codigo: string, mensaje: string): Promise<void> {
  const { js, hasta, lee, clicEn } = marco;
  const dice = marco.crearDice('w');
  const caja = await lee('.invitacion-caja');
  const cerrado = await lee('.invitacion-caja details');
  // The day is left open with `\d+` because it moves with the date on which this runs.
  dice(
    /^La invitación de María del Carmen Villaseñor Etcheverry Vence el \d+ de /.test(
      caja?.texto ?? '',
    ) &&
      cerrado?.texto === 'Ver el mensaje' &&
      ['recorrido corto', 'dale su papel'].every(frase => caja?.texto.includes(frase)),
    `la invitación dice de quién es, cuándo vence y qué guía lleva (${caja?.texto.slice(0, 100)}…)`,
  );
  const copiar = async (boton: string) => {
    // Emptied before each click, so a button that copies nothing can't pass with what the previous
    // one left.
    portapapeles.copiado = null;
    await clicEn(`.invitacion-caja .botones-tarjeta ${boton}`);
    // Waits for “Copiado” to show up and then to go away; if it lingered, the next copy would take
    // the earlier notice for its own.
    const dicho = await hasta(
      `document.querySelector('.invitacion-caja .botones-tarjeta').textContent.includes('Copiado')`,
    );
    // Su botón vuelve a decir lo que hace.
    await hasta(`!document.querySelector('.invitacion-caja').textContent.includes('Copiado')`);
    // The assignment to null above makes TypeScript believe the property is still null here; the
    // cast gives it back the type it can have after the click.
    return { dicho, texto: (portapapeles.copiado as { texto: string } | null)?.texto };
  };
  const todo = await copiar('.copiar-mensaje');
  const solo = await copiar('button:not(.copiar-mensaje)');
  const visto = await js<string>(`document.querySelector('.invitacion-mensaje').textContent`);
  // Makes non-breaking spaces plain in the copied text, so that it can be compared with what is
  // seen on screen.
  const llano = (texto = '') => texto.replaceAll('\u00a0', ' ');
  // Splitting by lines asks for a line equal to the code: finding it in the middle of a sentence
  // wouldn't be enough, as it has to be easy to select on its own.
  dice(
    todo.dicho &&
      llano(todo.texto) === visto &&
      visto === mensaje &&
      todo.texto!.split('\n').includes(codigo) &&
      [DESCARGAS, GUIAS.auxiliar.direccion, 'vence a los 7 días'].every(parte =>
        todo.texto!.includes(parte),
      ) &&
      solo.texto === codigo,
    `“Copiar el mensaje” copia lo que se ve, con su código solo en un renglón; el otro, sólo el código (${solo.texto})`,
  );
}

/** Con su papel, la misma invitación lleva otra guía; a quien ya entró se le invita para otra compu. */
async function suGuia(marco: Marco): Promise<void> {
  const { js, hasta, lee, clicEn, revisa, foto } = marco;
  const dice = marco.crearDice('w');
  const GUIA = `document.querySelector('.invitacion-guia').textContent`;
  const mensaje = () => js<string>(`document.querySelector('.invitacion-mensaje').textContent`);
  // The fifth row is the person just invited, after the four that the example brings.
  await darPapel(marco, persona(5), 'socio');
  await hasta(`${GUIA} === 'Lleva la guía del socio.'`);
  const delSocio = await mensaje();
  // Checks the new guide and also the absence of the old one, in case the message had grown
  // instead of changing.
  dice(
    delSocio.endsWith(`Tu guía, como socio: ${GUIAS.socio.direccion}`) &&
      !delSocio.includes(GUIAS.auxiliar.direccion),
    `al darle su papel, la misma invitación lleva la guía del socio (${await js(GUIA)})`,
  );
  await foto('w-invitacion-socio');
  // The button is found by its words because a selector can't search by text; those words are the
  // ones `filaDe` gives to an active person.
  await js(
    cual =>
      [...document.querySelectorAll<HTMLElement>(`${cual} button`)]
        .find(uno => uno.textContent === 'Invitar otra compu')!
        .click(),
    persona(1),
  );
  await clicEn(`${persona(1)} .pregunta-quita .boton-acento`);
  // `querySelector` takes the first box, so this wait is met only if the new invitation sits above
  // the earlier one.
  await hasta(`document.querySelector('.invitacion-caja').textContent.includes('Ana Solís')`);
  const titulo = await lee('.invitacion-caja strong');
  const deOtra = await mensaje();
  // The guide is the encargado's because that is Ana Solís's role: the failed change to socio had
  // been undone.
  dice(
    titulo?.texto === 'La invitación de Ana Solís' &&
      deOtra.includes('Para usar Varemo en tu otra compu') &&
      deOtra.includes(GUIAS.encargado.renglon) &&
      (await js(GUIA)) === 'Lleva la guía del encargado.',
    `la de otra compu de quien ya entró sale primero, con su guía (${titulo?.texto})`,
  );
  await revisa('dos invitaciones a la vez');
  await foto('gente-dos-invitaciones');
}

/** El titular dice una vez cómo lo ve su equipo, en su renglón. */
async function suNombre(marco: Marco): Promise<void> {
  // Needs the example with an empty `miNombre`. The same button goes from “Guardar” to “Cambiar
  // nombre” and back, so each click below depends on the state the previous one left.
  const { js, app, hasta, lee, clicEn, foto } = marco;
  const dice = marco.crearDice('w');
  const NOMBRE = `${TITULAR} .tu-nombre`;
  const MENSAJE = `document.querySelector('.personas-mensaje').textContent`;
  // Reads the row afresh each time; `campo` comes out undefined when the field isn't there, which
  // is how the saved state is recognised.
  const como = async () => {
    const visto = await lee(NOMBRE);
    const campo = await js(
      cual => document.querySelector<HTMLInputElement>(`${cual} input`)?.placeholder,
      NOMBRE,
    );
    return { texto: visto?.texto, botones: visto?.botones.map(([texto]) => texto).join(), campo };
  };
  const falta = await como();
  dice(
    /“quien administra [^”]+”/.test(falta.texto ?? '') &&
      falta.campo === 'Tu nombre, como te ve tu equipo' &&
      falta.botones === 'Guardar',
    `sin su nombre, se le pide en su renglón ${JSON.stringify(falta)}`,
  );
  await foto('w-tu-nombre-falta');
  await clicEn(`${NOMBRE} button`);
  // Saving with nothing written has to answer with a message; the result is kept and checked
  // together with the name already saved.
  const vacio = await hasta(`${MENSAJE}.includes('Escribe tu nombre')`);
  await clicEn(`${NOMBRE} input`);
  await app.ventana.escribir('Marta Rentería');
  await clicEn(`${NOMBRE} button`);
  await hasta(`document.querySelector('${NOMBRE}').textContent.startsWith('Tu equipo te ve')`);
  const puesto = await como();
  // Besides what is on screen, it looks at the example's own `miNombre`: the name has to have got
  // there, not just been painted.
  dice(
    vacio &&
      puesto.texto?.startsWith('Tu equipo te ve como Marta Rentería.') &&
      puesto.botones === 'Cambiar nombre' &&
      !puesto.campo &&
      deLaGente.miNombre === 'Marta Rentería' &&
      (await js<string>(MENSAJE)).includes('ya te ven como Marta Rentería'),
    `vacío, se le dice; escrito, así lo ven (${puesto.texto})`,
  );
  await foto('w-tu-nombre-puesto');
  await clicEn(`${NOMBRE} button`);
  const otraVez = await como();
  // What is in a field isn't part of the row's text, so its value is read separately.
  const valor = await js(
    cual => document.querySelector<HTMLInputElement>(`${cual} input`)?.value,
    NOMBRE,
  );
  // Saves the same name again to close the field, so the check of all the rows finds “Cambiar
  // nombre” here as well.
  await clicEn(`${NOMBRE} button`);
  await hasta(`document.querySelector('${NOMBRE}').textContent.startsWith('Tu equipo te ve')`);
  dice(
    valor === 'Marta Rentería' && otraVez.botones === 'Guardar',
    `“Cambiar nombre” regresa la misma casilla, con el de ahora (${valor})`,
  );
  // Goes through the titular's row too, and notes for each one the button's words or, if it is out
  // of place, a phrase that makes the check fail.
  const lugares = await js(() =>
    [...document.querySelectorAll('.personas-lista > .persona-fila')].flatMap(fila => {
      const [papel, nombre] = ['.persona-papel:not(.persona-lugar)', '.tu-nombre'].map(cual =>
        fila.querySelector(cual),
      );
      // Direct children only, so a button nested deeper in that block isn't taken for this one.
      const boton = nombre?.querySelector(':scope > .boton-texto');
      // Rows without a role picker or without the button have no order to compare and are left
      // out.
      if (!papel || !boton) return [];
      // The bit is set when the name comes after the role in the document, so any non-zero result
      // means the right order.
      const despues = papel.compareDocumentPosition(nombre!) & Node.DOCUMENT_POSITION_FOLLOWING;
      return [despues ? boton.textContent : 'antes de su papel'];
    }),
  );
  // Asks for more than one row because `every` on an empty list is true, and the check would pass
  // having looked at nothing.
  dice(
    lugares.length > 1 && lugares.every(uno => uno === 'Cambiar nombre'),
    `en todas las tarjetas, en el mismo lugar y con las mismas palabras (${lugares})`,
  );
}

async function lasCompus(marco: Marco): Promise<void> {
  const { js, dice, lee, clicEn } = marco;
  await traer(marco, '.compus-despacho');
  const compus = await js(() => {
    const textos = (que: string) =>
      [...document.querySelectorAll(`.compus-despacho .compu-fila ${que}`)].map(e => e.textContent);
    return { de: textos('strong'), quitar: textos('.quitar-compu').length, estan: textos('.chip') };
  });
  // This compu must come first and, among all those listed, just two can be removed; the one
  // already without access is the only one with a chip.
  dice(
    compus.de[0] === 'Esta compu (tuya)' &&
      compus.de.includes('Compu de Julián Ortega') &&
      compus.quitar === 2 &&
      compus.estan.join() === 'Sin acceso',
    `a la compu que se perdió se le quita el acceso al momento; a la tuya, no ${JSON.stringify(compus)}`,
  );
  // The question this opens is never answered: `gente` checks, after the sheet closes, that it
  // stayed as it was.
  await clicEn('.compus-despacho .quitar-compu');
  const pregunta = await lee('.compus-despacho .pregunta-quita');
  dice(
    pregunta?.botones.some(([texto, clase]) => texto === 'Sí, quitárselo ya' && clase === 'quita'),
    `el primer clic pregunta ahí mismo, con lo que pasa; el segundo se lo quita: ${pregunta?.texto}`,
  );
  await marco.foto('tu-cuenta-compus');
}

/** Al titular que no ha dicho su papel no se le da ninguno; al decirlo, ya no se lo piden. */
async function elige(marco: Marco): Promise<void> {
  // Needs the titular without a chosen role. The detail must not start with “Auxiliar”, because
  // that null is the lack of an answer and the view asks for the role rather than naming it.
  const { js, hasta, lee } = marco;
  const dice = marco.crearDice('z');
  const chip = async () => (await lee(`${TITULAR} .chip`))?.texto ?? null;
  const [suyo, detalle, falta] = [
    await escogido(marco, TITULAR),
    (await lee(`${TITULAR} > .detalle`))?.texto ?? '',
    await chip(),
  ];
  dice(
    suyo === null &&
      falta === 'Falta tu papel' &&
      detalle.includes('firmas las auditorías') &&
      detalle.includes('“Socio”') &&
      !detalle.startsWith('Auxiliar'),
    `sin papel, ninguno escogido, y le dice cuál elegir (${falta}: ${detalle})`,
  );
  await darPapel(marco, TITULAR, 'socio');
  // The chip goes away when the list is painted again; only then does it make sense to look
  // whether the request to choose is gone too.
  await hasta(`!document.querySelector('${TITULAR} .chip')`);
  const sigue = await js(() => document.querySelector('.tu-papel-elegir') !== null);
  dice(
    (await chip()) === null && !sigue,
    `al elegir “Socio” deja de pedirlo, sin abrir la hoja otra vez (${sigue})`,
  );
}

/**
 * Changes whose account it is twice and doesn't put it back, so it has to be the last thing in the
 * run.
 */
async function quienEntroInvitado(marco: Marco): Promise<void> {
  const { js, dice, hasta, lee, pon, clicEn, app } = marco;
  pon(deLaNube, { cuenta: 'persona' });
  await js('abrirCuenta()');
  await hasta(`document.querySelector('#cuenta-cuerpo').textContent.includes('Entraste como')`);
  // The heading is found by its words, and what is scrolled into view is the part that contains
  // it.
  await js(`[...document.querySelectorAll('#cuenta-cuerpo h3')]
    .find(uno => uno.textContent === 'Tu acceso').closest('.parte-hoja').scrollIntoView()`);
  const suya = (await lee('#cuenta-cuerpo'))?.texto ?? '';
  dice(
    suya.includes('Entraste como Ana Solís') &&
      suya.includes('Tu papel en el despacho: encargado') &&
      !suya.includes('Personas del despacho') &&
      !suya.includes('El tiempo que ahorra Varemo'),
    'una persona invitada ve cómo entró y su papel, y no ve a la gente ni el tiempo',
  );
  // The block has to exist and be hidden: if it weren't in the page, the value would be undefined
  // and the check would fail.
  dice(
    (await lee('.honorarios-bloque'))?.seVe === false,
    'al encargado la nube no le da lo que llevó cada auditoría ni lo que se cobró: no lo ve',
  );
  await marco.foto('tu-cuenta-persona');

  // With no cloud connected, the same sheet offers the form where the invitation is pasted.
  pon(deLaNube, { cuenta: 'sin-nube' });
  await js('abrirCuenta()');
  await hasta(`document.querySelector('#cuenta-cuerpo .personas-forma')`);
  await clicEn('#cuenta-cuerpo .personas-forma .campo');
  await app.ventana.escribir(`${PREFIJO_INVITACION}Ejemplo0Ejemplo0.llave-de-ejemplo`);
  await clicEn('#cuenta-cuerpo .personas-forma button');
  // One text for both the wait and the check, so they can't drift apart; the name and the despacho
  // come back from the example once the invitation is accepted.
  const listo = 'Listo, Ana Solís: tu compu ya es del Despacho Ejemplo';
  dice(
    await hasta(`document.querySelector('#cuenta-cuerpo').textContent.includes('${listo}')`),
    `una compu sin conectar entra a su despacho con la invitación: ${listo}`,
  );
  await js(`document.querySelector('#cuenta-cuerpo .personas-forma')
    .closest('.parte-hoja').scrollIntoView({ block: 'center' })`);
  await marco.foto('tu-cuenta-conectar');
}

/**
 * One run over a single example that every part changes, so the order counts: roles, invitations
 * and compus first, then the photos by size, and at the end the titular without role or name and
 * the other accounts.
 */
export const gente = recorrido({ nombre: 'gente' }, async marco => {
  const { js, pon, clicEn, parte } = marco;
  await conLaGente(marco, async () => {
    await parte('los papeles', () => losPapeles(marco));
    // Undoes what `losPapeles` left, and reopening the account reads the list again; the fourth
    // row tells that it is painted.
    pon(deLaGente, { papelFalla: false, caso: 'gente' });
    await js('abrirCuenta()');
    await marco.hasta(`document.querySelector('${persona(4)}')`);
    await parte('su invitación', () => suInvitacion(marco));
    await parte('invitar', () => invitar(marco));
    // Takes out whoever was invited above, so the lists that follow start from the example's own
    // people.
    deLaGente.invitadas.length = 0;
    await parte('las compus', () => lasCompus(marco));
  });
  // Lets two frames go by so the closing of the sheet has had time to affect the layout, and then
  // looks for the open question without the `no-cabe` class.
  const cabe = await js(async () => {
    for (const _ of [1, 2]) await new Promise(requestAnimationFrame);
    return document.querySelector('.compus-despacho .pregunta-quita:not(.no-cabe)') !== null;
  });
  marco.dice(cabe, 'la pregunta que se quedó abierta al cerrar la hoja sigue como se veía');

  // Los que se abrieron para lo de arriba seguirían abiertos.
  await js(() => {
    // Picks just the rows that are open, since a click on a closed one would unfold it.
    const abiertos = '.personas-lista .fila-cabeza[aria-expanded="true"]';
    for (const una of document.querySelectorAll<HTMLElement>(abiertos)) una.click();
  });
  const verlas = (sufijo: '' | '-chica' | '-minima') =>
    conLaGente(marco, () => pantalla(marco, 'tu-cuenta-personas', 'alguien más es socio', sufijo));
  await enLasDos(
    marco,
    async sufijo => {
      await verlas(sufijo);
      // Without a suffix, seven people join the example's four, which makes eleven; with one, nine
      // join and, counting the titular, they are fourteen.
      pon(deLaGente, { invitadas: sufijo ? [...LARGAS] : [...CON_APUROS] });
      await conLaGente(marco, async () => {
        if (!sufijo) {
          const seVen = await js(() =>
            [...document.querySelectorAll('.personas-lista .fila-cabeza')].map(
              una => una.textContent,
            ),
          );
          // The last four are the two with a problem in their compu and the two with an expired
          // invitation, the cases whose tone is “espera”; they must be in sight although they come
          // at the end.
          marco.dice(
            CON_APUROS.slice(-4).every(({ nombre }) => seVen.some(una => una.includes(nombre))),
            `de once personas, las últimas cuatro se ven porque algo les pasa (${seVen.join(' | ')})`,
          );
          await traer(marco, persona(5));
          // Returns here because what follows unfolds the whole list, and this photo is about what
          // is seen without unfolding it.
          return pantalla(marco, 'tu-cuenta-personas-mas', 'Irma Solórzano');
        }
        // Al invitar a alguien, la lista se quedó abierta.
        await js(`document.querySelector('#ver-mas-personas.ver-mas')?.click()`);
        await traer(marco, '.personas-lista > :last-child');
        await pantalla(marco, 'tu-cuenta-personas-muchas', 'Villaseñor', sufijo);
      });
      // Empties the list again, so these people don't show up in the next size or in the parts
      // below.
      pon(deLaGente, { invitadas: [] });
    },
    verlas,
  );

  // Both things are missing at once: `suNombre` needs the empty name and `elige` the role not
  // chosen.
  pon(deLaGente, { papelSinElegir: true, miNombre: '' });
  await conLaGente(marco, async () => {
    await traer(marco, '.tu-papel-parte');
    await pantalla(marco, 'tu-cuenta-sin-papel', 'falta que lo elijas');
    await clicEn('.tu-papel-elegir button');
    await pantalla(marco, 'tu-cuenta-personas-sin-papel', '¿Tú firmas las auditorías?');
    // Goes before `elige` and `quienEntroInvitado`, while the titular's account is still the one
    // open.
    await marco.parte('su nombre', () => suNombre(marco));
    await elige(marco);
    await quienEntroInvitado(marco);
  });
});
