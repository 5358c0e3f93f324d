// El alta de una auditoría: recién abierta, lo que dice de cada carpeta, llena hasta que se prepara, y lo
// que hay que contestar o corregir.
import { mkdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { pantalla } from '../../../photo/escena.ts';
import { enLasDos, type Marco, recorrido } from '../../../photo/marco.ts';
import type { AltaCheck } from '../../cimientos/nucleo/comun/alta.ts';
import { carpetaPasajera } from '../../cimientos/nucleo/principal/archivos.ts';
import { foto as deLaCompu } from '../../compu/faltas/principal/ejemplo.ts';
import { foto as deLigas } from '../../fuentes/ligas/principal/ejemplo.ts';
import { foto as deCopias } from '../copias/principal/ejemplo.ts';
import type { EstadoAlta } from './comun/formulario.ts';
import { foto as deLaLista } from './principal/ejemplo.ts';

/**
 * The phrase has 69 characters with its last space, so twice makes 138. That closing space is
 * trimmed where this becomes a folder name.
 */
const LARGA = 'Estados de cuenta, conciliaciones y pagos de impuestos del ejercicio '.repeat(2);
const NORTE = 'Ejemplo del Norte, S.A. de C.V.';
/**
 * `String.raw` keeps the backslashes of the Windows path; in a plain string `\U`, `\p` or `\D`
 * would lose theirs.
 */
const EN_DESCARGAS = {
  mac: '/Users/prueba/Downloads/Cliente 2026',
  win: String.raw`C:\Users\prueba\Downloads\Cliente 2026`,
};
const CLIENTE = '#alta [data-campo="cliente"]';
const LISTA = /^Todo listo/;
/** Cómo llega a esta compu la carpeta que comparte un cliente. */
const COMO_LLEGA = [
  '0x8004deed',
  'Agregar acceso directo a Mi unidad',
  'Agregar a mi Dropbox',
  'Solicitar archivos',
  'Si es de otra empresa (la de tu cliente): al picar “Sincronizar” y “Abrir”, la ventana de OneDrive se cierra sola: es normal.',
  'en el Explorador, dentro de una con el nombre de esa empresa.',
  'pausa tu antivirus unos minutos, pica “Sincronizar” otra vez y vuelve a prenderlo',
  'verificación en dos pasos o aceptar sus términos',
  'lo arregla su administrador',
  '“Descargar”, descomprime el .zip',
  'no se pone al día sola',
];

/** Lo que contesta la revisión cuando sólo está la carpeta del cliente. */
const SOLO_CLIENTE: AltaCheck = {
  datos: {} as AltaCheck['datos'],
  errores: {},
  avisos: {},
  faltan: ['equipo', 'trabajo'],
  sin_permiso: [],
  listo: false,
};

/** Abre el alta con eso ya escrito, y acaba cuando ya se revisó. */
async function abrir({ js, hasta }: Marco, suya: Partial<EstadoAlta>, dice: RegExp): Promise<void> {
  // The status is emptied first, because the wait below looks at that same text: a “Falta” left by
  // the previous opening would end it before this one was checked.
  await js(datos => {
    document.querySelector('#alta-estado')!.textContent = '';
    window.abrirAltaCon(datos);
  }, suya);
  // The expression is written into the string as its own literal, so `/^Falta/` arrives in the
  // page as `/^Falta/.test(…)`.
  await hasta(`${dice}.test(document.querySelector('#alta-estado').textContent)`);
}

/** Lo que su tarjeta dice de una carpeta: la del cliente, si no se pide otra. */
const delCliente = ({ js }: Marco, campo = CLIENTE) =>
  js(tarjeta => {
    // Everything is read in a single trip to the page, so the fields belong to the same moment.
    // The card, its `.alta-aviso` and its `.mensaje-campo` must exist, or this throws.
    const suya = document.querySelector(tarjeta)!;
    // An empty string means that it is not there or that something around it is hidden. That is
    // why the checks can compare with '' to say that nothing is shown.
    const texto = (cual: string, en: ParentNode = suya) => {
      const uno = en.querySelector<HTMLElement>(cual);
      return uno && !uno.closest('[hidden]') ? uno.textContent!.replace(/\s+/g, ' ').trim() : '';
    };
    const aviso = suya.querySelector<HTMLElement>('.alta-aviso')!;
    // Unlike `texto`, these lists do not look at whether the notice is hidden. To know that it is
    // in sight, look at `aviso`, `clase` or `titulo`.
    const textos = (cual: string) =>
      [...aviso.querySelectorAll(cual)].map(uno => uno.textContent!.replace(/\s+/g, ' ').trim());
    return {
      lugar: texto('.carpeta-donde p'),
      mensaje: texto('.mensaje-campo'),
      rojo: suya.querySelector('.mensaje-campo')!.classList.contains('es-error'),
      clase: aviso.hidden ? '' : aviso.dataset.clase,
      aviso: aviso.hidden ? '' : aviso.textContent!.replace(/\s+/g, ' ').trim(),
      titulo: texto('h3', aviso),
      notas: textos('p.nota'),
      pasos: textos('li'),
      botones: textos('button'),
      etiquetas: textos('strong, b'),
    };
  }, campo);

/**
 * Whatever lacks the `mac` class counts as Windows. The scenes that switch systems keep this
 * answer first, to put it back when they finish.
 */
const enCual = ({ js }: Marco) =>
  js(() => (document.body.classList.contains('mac') ? 'mac' : 'win'));

/** La misma pantalla, como se ve en ese sistema. */
const enEl = ({ js }: Marco, sistema: 'mac' | 'win') =>
  js(suyo => {
    // Both classes are set on every call, so the two never stay on together. Only the look of the
    // page changes, not the system it runs on.
    document.body.classList.toggle('mac', suyo === 'mac');
    document.body.classList.toggle('win', suyo === 'win');
  }, sistema);

const acercar = ({ js }: Marco) =>
  js(
    cual => document.querySelector(`${cual} .alta-aviso`)!.scrollIntoView({ block: 'center' }),
    CLIENTE,
  );

/** Una que cambió de lugar se queda en su carpeta, se llame como se llame. */
async function mudada(marco: Marco, suya: Partial<EstadoAlta>, trabajo: string): Promise<void> {
  // Does by hand what `abrir` does, because it needs the second argument, `seMudo`. The caller
  // sends `equipo` as null, and hence the wait for a status that begins with “Falta”.
  const { js, dice, lee, hasta, revisa, foto } = marco;
  await js(
    datos => {
      document.querySelector('#alta-estado')!.textContent = '';
      window.abrirAltaCon(datos, { seMudo: true });
    },
    { ...suya, fija: { trabajo, empresa: suya.empresa!, faltan: ['legajo'] as const } },
  );
  await hasta(`/^Falta/.test(document.querySelector('#alta-estado').textContent)`);
  const titulo = (await lee('#vista-alta-titulo'))?.texto;
  const delNombre = await lee('#alta-mensaje-nombre');
  const enCual = (await lee('#alta [data-campo="trabajo"] .carpeta-nombre'))?.texto;
  // The folder is called “Carpeta de antes” and the company “Ejemplo del Norte, S.A. de C.V.”.
  // They differ on purpose: the form must keep that folder and show no complaint about the name.
  dice(
    titulo === 'Esta auditoría cambió de lugar.' &&
      !delNombre?.seVe &&
      enCual === 'Carpeta de antes',
    `la que cambió de lugar pide sus carpetas y sigue en la suya (${titulo} ${enCual}${delNombre?.seVe ? `: ${delNombre.texto}` : ''})`,
  );
  await revisa('la que cambió de lugar');
  await foto('alta-mudanza');
}

/** Cómo llega la carpeta a una compu con Windows donde el antivirus estorba. */
async function comoLaComparte(marco: Marco): Promise<void> {
  const { js, clicEn, hasta, pon, lee, revisa, foto } = marco;
  const dice = marco.crearDice('win14b');
  const deEste = await enCual(marco);
  // Two are given, but the text expected further down names only Kaspersky Plus: Windows Defender
  // must not set off the warning by itself or join it.
  pon(deLaCompu, { antivirus: ['Windows Defender', 'Kaspersky Plus'] });
  await enEl(marco, 'win');
  await abrir(marco, {}, /^Falta/);
  await hasta("document.querySelector('#cliente-antivirus').checkVisibility()");
  const [cuentas, antivirus] = [await lee('#cliente-onedrive'), await lee('#cliente-antivirus')];
  // Compares the edges of the warning with those of the client's card. The right side allows one
  // pixel for fractions in the layout: with the card ending at 600, a warning that ends at 601
  // fits and one at 602 does not.
  const cabe = await js(tarjeta => {
    const [suya, aviso] = [tarjeta, '#cliente-antivirus'].map(cual =>
      document.querySelector(cual)!.getBoundingClientRect(),
    );
    return aviso!.left >= suya!.left && aviso!.right <= suya!.right + 1;
  }, CLIENTE);
  dice(
    cuentas?.texto ===
      'OneDrive en esta compu: laura@despacho-ejemplo.mx (de trabajo), laura.ejemplo@correo.mx (personal). Pide que el cliente comparta su carpeta a uno de esos correos.',
    `a qué correo la comparte el cliente (${cuentas?.texto})`,
  );
  dice(
    cabe &&
      antivirus?.texto ===
        'Kaspersky Plus revisa las conexiones cifradas: puede frenar a OneDrive al entrar a la carpeta de tu cliente, y a Claude. Si “Sincronizar” no avanza, páusalo unos minutos (desde su ícono, junto al reloj) y vuelve a prenderlo.',
    `y que el antivirus puede frenarla (${antivirus?.texto})`,
  );
  await clicEn('#alta-donde-comparte summary');
  const ayuda = (await lee('#alta-donde-comparte'))?.texto ?? '';
  // Keeps the phrases that the help does not say, so a failure names exactly which ones. The next
  // check also rejects “Finder”, which has no place in the Windows wording.
  const faltan = COMO_LLEGA.filter(frase => !ayuda.includes(frase));
  dice(
    faltan.length === 0 && !/Finder|casi siempre/.test(ayuda),
    `«¿Dónde te comparte el cliente su carpeta?» dice cómo llega de cada servicio y de otra empresa, en Windows (faltan: ${faltan.join(' | ') || 'ninguna'})`,
  );
  await js(tarjeta => document.querySelector(tarjeta)!.scrollIntoView({ block: 'start' }), CLIENTE);
  await revisa('el alta, con cómo llega la carpeta del cliente');
  await foto('win14b-carpeta-cliente');
  // Folds the help again and then puts back the system that was there, so the scenes that follow
  // do not inherit either change.
  await clicEn('#alta-donde-comparte summary');
  await enEl(marco, deEste);
}

/** Sin nombre y con la carpeta del cliente en Descargas: dónde se trabaja, permisos y OneDrive. */
async function carpetas(marco: Marco): Promise<void> {
  const { js, clicEn, foto, revisa } = marco;
  // Paints a made-up result directly, without going through the real check. Each call starts from
  // `SOLO_CLIENTE`, so nothing from the previous one remains; the merge is shallow, and an
  // `errores` given here replaces the whole object.
  const pintar = (mas: Partial<AltaCheck> = {}) =>
    js(revision => window.pintarAlta(revision), { ...SOLO_CLIENTE, ...mas });
  const deEste = await enCual(marco);

  await clicEn('#alta [data-campo="trabajo"] .elegir');
  await foto('alta-donde');

  const dice = marco.crearDice('alta');
  // The order matters: it ends on `mac`, and the photo and the permission card below need that
  // look. It is put back only before the OneDrive notices.
  for (const sistema of ['win', 'mac'] as const) {
    await enEl(marco, sistema);
    // Either status will do, because `pintar()` immediately replaces what the real check answered
    // about a path that may not exist on this computer.
    await abrir(marco, { cliente: EN_DESCARGAS[sistema] }, /^Revisa|^Falta/);
    await pintar();
    const { lugar, mensaje, rojo } = await delCliente(marco);
    const avisa =
      mensaje.includes('Está en Descargas: la Mac te va a preguntar') &&
      mensaje.includes('Permitir');
    // The place reads the same in both systems. On the Mac the message must announce the
    // permission without the error tone; on Windows it must be completely empty.
    dice(
      lugar === 'en Inicio › Descargas' && !rojo && (sistema === 'mac' ? avisa : mensaje === ''),
      sistema === 'mac'
        ? `una carpeta en Descargas: «en Inicio › Descargas», como el Finder, y el aviso de que la Mac va a pedir permiso (sin tono de error): ${lugar} | ${mensaje}`
        : `una carpeta en Descargas, en Windows: «en Inicio › Descargas», sin aviso de permiso: ${lugar} | ${mensaje}`,
    );
  }
  await foto('alta-descargas');

  const permisos = marco.crearDice('permisos');
  const cliente =
    'La Mac no deja que Varemo lea esta carpeta: dale permiso en Configuración del Sistema.';
  // The error and `sin_permiso` go together: the card with the steps must take the place of the
  // red line, which is why `mensaje` is expected empty even though there is an error text.
  await pintar({ errores: { cliente }, sin_permiso: ['cliente'] });
  const sin = await delCliente(marco);
  permisos(
    sin.titulo === 'Tu Mac no deja que Varemo lea esta carpeta' &&
      sin.notas[0]?.startsWith('La carpeta del cliente: Cliente 2026, en Inicio › Descargas.') &&
      sin.pasos[0] ===
        'Abre Configuración del Sistema › Privacidad y seguridad › Archivos y carpetas.' &&
      sin.pasos[1] === 'Busca Varemo y prende “Carpeta Descargas”.' &&
      sin.pasos[2]?.includes('lo revisa solo y sigue') &&
      sin.botones.join() === 'Abrir Configuración,Volver a elegir la carpeta' &&
      sin.mensaje === '',
    `en el alta, una carpeta en Descargas sin permiso: la tarjeta con los pasos (como los llama la Mac en español) y sus dos botones, en lugar del renglón rojo${sin.titulo ? '' : ' (no salió)'}`,
  );
  // The counter goes back to zero before the click, so the 1 expected below means that this button
  // opened the settings once, whatever happened earlier.
  marco.pon(deCopias, { ajustes: 0 });
  await clicEn(`${CLIENTE} .alta-aviso .boton-acento`);
  // The line with `role="status"` is filled in after the click; the notes are read once it says
  // something, or they would lack what to do next.
  await marco.hasta(`document.querySelector('${CLIENTE} .alta-aviso [role="status"]').textContent`);
  const { notas } = await delCliente(marco);
  permisos(
    deCopias.ajustes === 1 && notas.some(nota => nota.includes('prende Varemo.')),
    `«Abrir Configuración» abre Privacidad y seguridad › Archivos y carpetas y dice qué hacer ahí (${deCopias.ajustes || 'no abrió'})`,
  );
  await acercar(marco);
  await revisa('el alta, con la tarjeta del permiso');
  await foto('alta-permiso');

  await enEl(marco, deEste);
  await pintar({ fuera: ['cliente'] });
  const fuera = await delCliente(marco);
  // Being outside OneDrive is a notice and not an error: it has its own `clase`, says that one can
  // go on, and offers a single button.
  permisos(
    fuera.aviso.startsWith('Tu equipo no la ve: no está en OneDrive') &&
      fuera.aviso.includes('Puedes seguir así') &&
      fuera.botones.join() === 'Volver a elegirla' &&
      fuera.clase === 'fuera',
    'en un despacho de varias personas, la carpeta del cliente fuera de OneDrive: que su equipo no la ve, con su botón y sin detener nada',
  );
  await acercar(marco);
  await foto('alta-onedrive');

  await pintar({ de_otra: ['cliente'] });
  const deOtra = await delCliente(marco);
  // Here the whole text must match and there must be no buttons, since nothing is asked of the
  // user. It must not also say that the folder is not in OneDrive.
  permisos(
    deOtra.aviso ===
      'Es del OneDrive del cliente: tu equipo la ve sólo si el cliente también se la comparte. Puedes seguir así.' &&
      deOtra.botones.length === 0 &&
      !deOtra.mensaje.includes('no está en OneDrive'),
    `la que vive en el OneDrive del cliente sólo se avisa (${deOtra.aviso})`,
  );
  await acercar(marco);
  await revisa('el alta, con la carpeta en el OneDrive del cliente');
  await foto('win14b-carpeta-del-cliente-de-otra-empresa');
}

/** Lo que una tarjeta dice de más no estira a las otras. */
async function sinHuecos({ js, crearDice, foto }: Marco): Promise<void> {
  // Writes a long message straight into the client's card, without the form knowing, and measures
  // afterwards. The caller opens the form again before going on to the next scene.
  const altos = await js(() => {
    const tarjeta = (campo: string) =>
      document.querySelector<HTMLElement>(`#alta [data-campo="${campo}"]`)!;
    const mensaje = tarjeta('cliente').querySelector<HTMLElement>('.mensaje-campo')!;
    mensaje.textContent =
      'La carpeta está en Descargas. La Mac te va a preguntar si Varemo la puede abrir: contesta “Permitir”. Tu equipo no la ve, porque no está en OneDrive. Ponla en OneDrive y elígela desde ahí. También puedes seguir así.';
    mensaje.hidden = false;
    mensaje.scrollIntoView({ block: 'center' });
    const [cliente, equipo, legajo] = ['cliente', 'equipo', 'legajo'].map(campo =>
      tarjeta(campo).getBoundingClientRect(),
    );
    // `hueco` goes from the bottom of the client's card to the top of the legajo's, so it makes
    // sense only while that one sits below.
    return {
      cliente: Math.round(cliente!.height),
      equipo: Math.round(equipo!.height),
      hueco: Math.round(legajo!.top - cliente!.bottom),
    };
  });
  // With heights of 200 and 150 and a gap of 16 it passes, as 200 is more than 180 and 16 is
  // within 20. If the team's card stretched to 200 too, it would need to beat 230 and would fail.
  crearDice('u')(
    altos.cliente > altos.equipo + 30 && altos.hueco <= 20,
    `si una tarjeta del alta crece, las demás se quedan de su tamaño y sin huecos ${JSON.stringify(altos)}`,
  );
  await foto('u-alta-sin-hueco');
}

/** Con la carpeta del equipo en OneDrive, a los papeles les va a faltar la aplicación de Microsoft. */
async function sinAplicacion(marco: Marco, equipo: string): Promise<void> {
  const { js, foto, revisa } = marco;
  const EQUIPO = '#alta [data-campo="equipo"]';
  // Read before `pon` changes it; one line later there would be nothing to go back to. It is
  // restored at the end because the scenes that follow count on the connected application.
  const conElla = { estado: deLigas.estado };
  marco.pon(deLigas, { estado: { aplicacion: null, directorio: null, conectado: false } });
  await abrir(marco, { empresa: NORTE, equipo }, /^Falta/);
  const { aviso, pasos, etiquetas, botones } = await delCliente(marco, EQUIPO);
  // `pasos` also counts steps that are hidden, so a length of 0 demands that the technical ones
  // are not in the notice at all. Who can solve it gets them through “Copiar los pasos”.
  marco.crearDice('ag')(
    aviso.includes('sólo en texto') &&
      aviso.includes('Puedes seguir así') &&
      pasos.length === 0 &&
      etiquetas.includes('Avísale a quien lo administra:') &&
      botones.includes('Copiar los pasos'),
    `en el alta: lo que pasa, que se puede seguir y, en lugar de los pasos técnicos, “Avísale a quien lo administra” con “Copiar los pasos” (${JSON.stringify({ aviso, pasos, etiquetas, botones })})`,
  );
  await js(cual => document.querySelector(cual)!.scrollIntoView({ block: 'center' }), EQUIPO);
  await revisa('el alta, sin la aplicación de Microsoft');
  await foto('ag-alta-sin-aplicacion');
  marco.pon(deLigas, conElla);
}

/** La pregunta de quién auditó el año anterior, en la tarjeta de su legajo. */
const delAnterior = ({ js }: Marco) =>
  js(() => {
    const caja = document.querySelector<HTMLElement>('#alta-anterior')!;
    const tarjeta = caja.closest<HTMLElement>('[data-campo]')!;
    // One pixel of margin past the card's right edge, so that a fraction in the layout does not
    // count as sticking out.
    const orilla = tarjeta.getBoundingClientRect().right + 1;
    const limpio = (uno: Element | null) => (uno?.textContent ?? '').replace(/\s+/g, ' ').trim();
    // Each option is its label and whether it is pressed, as in “Nadie:false”. `manda` is what the
    // form would send, with null when nothing is chosen, and `fuera` cuts each text to 30
    // characters to keep the report short.
    return {
      ve: caja.checkVisibility(),
      en: tarjeta.dataset.campo,
      carpeta: limpio(tarjeta.querySelector('.carpeta-escogida')),
      titulo: limpio(caja.querySelector('#alta-anterior-pregunta')),
      opciones: [...caja.querySelectorAll('button')].map(b => `${limpio(b)}:${b.ariaPressed}`),
      fuera: [...caja.querySelectorAll('button, p')]
        .filter(uno => uno.getBoundingClientRect().right > orilla)
        .map(uno => limpio(uno).slice(0, 30)),
      manda: window.formularioDelAlta().anterior ?? null,
    };
  });

/** Un legajo puede ser de otro despacho: se pregunta también con él escogido. */
async function conLegajo(marco: Marco, llena: Partial<EstadoAlta>): Promise<void> {
  const { js, clicEn, foto, revisa } = marco;
  const sinLegajo = marco.crearDice('gustos2');
  await abrir(marco, { ...llena, legajo: null }, LISTA);
  const suelta = await delAnterior(marco);
  sinLegajo(
    suelta.ve &&
      suelta.en === 'legajo' &&
      suelta.opciones.join() === 'Otro despacho:false,Nadie:false,Nosotros:false' &&
      suelta.manda === null,
    `sin el legajo del año anterior, la pregunta sale en su tarjeta, sin nada escogido (${JSON.stringify(suelta)})`,
  );
  const escogido = [];
  // The same click twice: the first one chooses “Otro despacho” and the second removes it. The
  // words in the list only tell the turns apart; they are not used.
  for (const _ of ['la escoge', 'la quita']) {
    await clicEn('#alta-anterior [data-valor="otro"]');
    const { opciones, manda } = await delAnterior(marco);
    escogido.push([opciones[0], manda]);
  }
  // Compared as JSON because two arrays with the same contents are not equal with `===`. It checks
  // both turns at once, the button and what is sent.
  sinLegajo(
    JSON.stringify(escogido) === '[["Otro despacho:true","otro"],["Otro despacho:false",null]]',
    `picar otra vez la escogida la quita: es opcional (${JSON.stringify(escogido)})`,
  );
  const dice = marco.crearDice('arreglos3');
  await abrir(marco, llena, LISTA);
  const sin = await delAnterior(marco);
  dice(
    sin.ve &&
      sin.en === 'legajo' &&
      sin.carpeta.includes('Legajo 2025') &&
      sin.titulo === '¿Quién auditó el año anterior?' &&
      sin.opciones.length === 3 &&
      sin.opciones.every(una => una.endsWith(':false')) &&
      sin.manda === null,
    `con el legajo ya escogido también pregunta quién auditó el año anterior, sin nada escogido (${JSON.stringify(sin)})`,
  );
  await clicEn('#alta-anterior [data-valor="despacho"]');
  const nosotros = await delAnterior(marco);
  // All three options are compared, not just the pressed one, to prove that choosing “Nosotros”
  // leaves the other two off.
  dice(
    nosotros.opciones.join() === 'Otro despacho:false,Nadie:false,Nosotros:true' &&
      nosotros.manda === 'despacho',
    `«Nosotros» queda escogida ella sola, y así se manda (${nosotros.opciones} ${nosotros.manda})`,
  );
  await enLasDos(marco, async sufijo => {
    await js(() =>
      document.querySelector('#alta [data-campo="legajo"]')!.scrollIntoView({ block: 'center' }),
    );
    // `ve` goes along with the empty list because a hidden question measures zero and would have
    // nothing sticking out either.
    const { ve, fuera } = await delAnterior(marco);
    dice(ve && fuera.length === 0, `nada se sale de su tarjeta${sufijo} (${fuera})`);
    await revisa(`el alta con legajo, con quién auditó el año anterior${sufijo}`);
    await foto(`alta-con-legajo${sufijo}`);
  });
}

/** La carpeta que se escoge para el cliente tiene las facturas de otra empresa. */
async function ajena(marco: Marco, cliente: string): Promise<void> {
  const { js, clicEn, foto, hasta, lee, pon, revisa } = marco;
  const dice = marco.crearDice('nav');
  const suya = { nombre: 'DISTRIBUIDORA IMAGINARIA', rfc: 'DIM020202CD2', de: 38, total: 40 };
  // Leaves ready what the folder picker will return and what will be found inside, 38 of 40
  // invoices from another company. It has to be in place before the click on `.elegir`.
  pon(deLaLista, { elegida: cliente, parece: { sabe: true, ...suya } });
  // Opened without a client folder: it has to come in through the picker, which is the path being
  // tried.
  await abrir(marco, { empresa: 'Comercial Ficticia', ejercicio: '2026' }, /^Falta/);
  await clicEn(`${CLIENTE} .elegir`);
  // This goes between single quotes inside the expressions sent to the page, so it cannot contain
  // one.
  const CONTESTA = 'Contesta si la carpeta del cliente es de esta empresa';
  await hasta(`document.querySelector('#alta-estado').textContent.includes('${CONTESTA}')`);
  const { aviso, botones } = await delCliente(marco);
  const resto = await js(tarjeta => {
    const caja = document.querySelector(`${tarjeta} .alta-aviso`)!;
    // With no buttons the edge counts as 0, which leaves a large `orilla` and makes the check
    // fail. A notice ending at 600 with its last button at 580 gives 20, within the 24 allowed.
    const ultimo = [...caja.querySelectorAll('button')].at(-1)?.getBoundingClientRect().right ?? 0;
    // A button can be stopped by `disabled` or just by `aria-disabled`; either one counts.
    return {
      orilla: Math.round(caja.getBoundingClientRect().right - ultimo),
      estado: document.querySelector('#alta-estado')!.textContent!,
      detenido: document
        .querySelector('#alta-continuar')!
        .matches(':disabled, [aria-disabled="true"]'),
    };
  }, CLIENTE);
  dice(
    aviso.includes(
      'Parece de otra empresa: de 40 facturas que revisé, 38 son de DISTRIBUIDORA IMAGINARIA (RFC DIM020202CD2), no de Comercial Ficticia.',
    ) &&
      botones.join() === 'Sí es de esta empresa,Elegir otra carpeta' &&
      resto.orilla <= 24 &&
      resto.detenido &&
      resto.estado.includes(CONTESTA),
    `al elegir la carpeta del cliente, si parece de otra empresa, lo dice ahí mismo, con qué se ve, cómo cambiarla, y no deja seguir sin contestarlo (${JSON.stringify({ aviso, botones, ...resto })})`,
  );
  await acercar(marco);
  await revisa('el alta, con la carpeta que parece de otra empresa');
  await foto('nav-alta-ajena');
  await clicEn(`${CLIENTE} .alta-aviso .bloque-botones button`);
  // Waits for both things: the notice out of sight and the status no longer asking for an answer.
  // Either one alone would not prove that the answer was taken.
  const sigue = await hasta(
    `!document.querySelector('${CLIENTE} .alta-aviso').checkVisibility() &&
      !document.querySelector('#alta-estado').textContent.includes('${CONTESTA}')`,
  );
  const estado = await lee('#alta-estado');
  dice(
    sigue,
    `“Sí es de esta empresa” lo deja seguir (queda contestado): ${estado?.texto || 'no se fue'}`,
  );
}

/** Mientras se guarda, el pie dice qué va haciendo, con su círculo, y cuánto lleva. */
async function guardando(marco: Marco): Promise<void> {
  const { js, clicEn, hasta, revisa, foto } = marco;
  const dice = marco.crearDice('unirse14');
  const pie = () =>
    js(() => {
      const estado = document.getElementById('alta-estado')!;
      // The circle is a `::before`, which cannot be found with a selector; its computed style is
      // the way to know its size and whether it has an animation.
      const circulo = getComputedStyle(estado, '::before');
      return {
        texto: estado.textContent!,
        lleva: estado.dataset.esperaLleva ?? null,
        gira: estado.dataset.espera === 'antes' && circulo.animationName !== 'none',
        ancho: Math.round(Number.parseFloat(circulo.width)),
        quietos: window.EsperaViva.quietos().join(),
      };
    });
  // Keeps the promise's resolver outside, so the save stays waiting until this scene decides. The
  // promise runs its function at once, so the empty one is replaced before anybody can call it.
  let yaContesta = () => {};
  const tarda = new Promise<void>(listo => {
    yaContesta = listo;
  });
  // It must be set before the click; otherwise the save could finish before there was anything to
  // look at.
  marco.pon(deLaLista, { guardando: tarda });
  await clicEn('#alta-continuar');
  await hasta(`document.getElementById('alta-estado').dataset.espera`);
  const empieza = await pie();
  dice(
    /^(?:Guardando|Abriendo).*…$/.test(empieza.texto) && empieza.gira && empieza.ancho >= 8,
    `al guardar, su círculo gira junto a lo que dice (${JSON.stringify(empieza)})`,
  );
  // Lo último que dice la aplicación antes de quedarse esperando: lo que ponga la escena va después.
  await hasta(`document.getElementById('alta-estado').textContent.startsWith('Abriendo')`);
  const paso = 'Guardando: creando la carpeta donde trabaja Varemo…';
  // Sends the progress message by hand, since the held save does not get to say it. The text must
  // appear as it is, with the circle still turning.
  await js(dicho => window.vaElAlta(dicho), paso);
  await hasta(`document.getElementById('alta-estado').dataset.espera`);
  const sigue = await pie();
  dice(sigue.texto === paso && sigue.gira, `y dice qué va haciendo (${sigue.texto})`);
  await revisa('el alta, guardando');
  await foto('unirse14-guardando');

  // Moves the page's clock 6 seconds forward, so the elapsed time comes out without really
  // waiting. `ahora` keeps the previous function: calling `Date.now()` inside its own replacement
  // would never end.
  await js(() => {
    const ahora = Date.now;
    Date.now = () => ahora() + 6000;
  });
  await hasta(`document.getElementById('alta-estado').dataset.esperaLleva`);
  const despues = await pie();
  dice(
    /^lleva \d+ s$/.test(despues.lleva ?? '') && despues.quietos === '',
    `pasados unos segundos, cuánto lleva; y nada espera quieto (${despues.lleva} ${despues.quietos})`,
  );
  await foto('unirse14-guardando-lleva');
  // Lets the save go on only after the last photo. The caller then waits for the button to enter,
  // which would not become available with the save still held.
  yaContesta();
}

export const alta = recorrido({ nombre: 'alta', sinAuditoria: true }, async marco => {
  const { js, clicEn, dice, hasta, foto, lee } = marco;
  marco.pon(deLigas, { estado: { aplicacion: 'ejemplo', directorio: 'ejemplo', conectado: true } });
  const casa = carpetaPasajera();
  // Creates the folder for real and returns its path. The later step that deletes one and tries to
  // save needs them on the disk, not just as text.
  const carpeta = (...partes: string[]) => {
    const ruta = join(casa, ...partes);
    mkdirSync(ruta, { recursive: true });
    return ruta;
  };
  const deNube = (...partes: string[]) => carpeta('OneDrive - Despacho Ejemplo', ...partes);
  const llena = {
    empresa: NORTE,
    base: carpeta('Varemo'),
    cliente: deNube('Clientes', LARGA.trim()),
    equipo: deNube('Equipo', 'Ejemplo del Norte 2026'),
  };

  await enLasDos(marco, async sufijo => {
    await abrir(marco, {}, /^Falta/);
    await pantalla(marco, 'alta', 'Falta', sufijo);
    await abrir(marco, llena, LISTA);
    await pantalla(marco, 'alta-llena', 'Todo listo', sufijo);
  });
  // `equipo` is set to null after the spread, so this one does have something left to ask for;
  // with the full data it would not stop at “Falta”.
  await mudada(marco, { ...llena, equipo: null }, carpeta('Carpeta de antes'));
  await abrir(marco, {}, /^Falta/);
  await sinHuecos(marco);
  // Opened again because the previous scene wrote in the client's card by hand, and the next one
  // reads that same message.
  await abrir(marco, {}, /^Falta/);
  await carpetas(marco);
  await sinAplicacion(marco, llena.equipo);
  await marco.parte('cómo la comparte', () => comoLaComparte(marco));
  await conLegajo(marco, { ...llena, legajo: deNube('Legajo 2025') });
  await ajena(marco, llena.cliente);

  // Entre que se revisó y se pica, su carpeta puede ya no estar.
  await abrir(marco, llena, LISTA);
  rmSync(llena.equipo, { recursive: true });
  await clicEn('#alta-continuar');
  // Waits until the status stops saying that all is ready or that it is saving; reading the card's
  // message earlier could find it still empty.
  await hasta(`!/^Todo|^Guardando/.test(document.querySelector('#alta-estado').textContent)`);
  const rechazada = await lee('#alta [data-campo="equipo"] .mensaje-campo');
  dice(rechazada?.seVe, `lo que no se pudo guardar se dice en su lugar: ${rechazada?.texto}`);
  await foto('alta-rechazada');

  mkdirSync(llena.equipo, { recursive: true });
  await abrir(marco, llena, LISTA);
  await guardando(marco);
  const preparada = await hasta(`!document.querySelector('#preparar-entrar').disabled`);
  dice(preparada, 'una llena se guarda y prepara sus carpetas');
  // Removes the audit that was just created, asking first which folder is open. The last `then`
  // changes the answer to null, so the result of removing it does not have to travel back from the
  // page.
  await js('varemo.carpeta().then(suya => varemo.quitarAuditoria(suya)).then(() => null)');
});
