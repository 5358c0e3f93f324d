// Dónde sube el cliente lo que se le pide: la liga que se pega una sola vez, y el mensaje que la lleva por correo o
// por WhatsApp.

import { COPIA } from '../../../photo/ejemplo_copia.ts';
import { EMPRESA } from '../../../photo/ejemplos.ts';
import { enLasDos, recorrido } from '../../../photo/marco.ts';
import { LIGA_EJEMPLO } from '../../../photo/utiles.ts';
import { foto as portapapeles } from '../../asistente/chat/principal/ejemplo.ts';
import { paraVer } from './comun/ver.ts';
import { foto as delCliente } from './principal/ejemplo.ts';

const QUIEN = 'Laura Medina';
const LIMITE = 'el 30 de octubre de 2026';
/**
 * Four things across three areas. The WhatsApp check further down counts four list items, so
 * adding or removing one here means changing that number too.
 */
const PIDE = {
  Contabilidad: [
    'Las balanzas de comprobación, de enero a septiembre de 2026',
    'La factura o el contrato del depósito de mayo',
  ],
  Jurídico: ['Las actas de asamblea del año'],
  Tesorería: ['Los estados de cuenta de enero a septiembre de todas sus cuentas de banco'],
};
/**
 * Later compared whole against the second paragraph of the WhatsApp message, so it has to stay a
 * single paragraph.
 */
const LLEGO =
  'Gracias: desde nuestro último mensaje ya recibimos el contrato de arrendamiento de la bodega y la relación de cuentas por cobrar.';

/** Lo que contestaría el plugin: con su liga o sin ella, y con lo que ya llegó. */
function pedido({ liga = false, ya = false, prendida = true } = {}) {
  // An empty list when there is no link: spreading it adds nothing, so the letter and the message
  // are left without a blank paragraph where the link would go.
  const sube = liga ? [`Lo pueden subir aquí: ${LIGA_EJEMPLO}`] : [];
  const cosas = (suyas: string[]) => suyas.map(una => `- ${una}.`).join('\n');
  // Used for the whole letter and again for each area on its own, so both carry the same greeting,
  // deadline and closing. Parts are joined by a blank line, while the things inside an area are
  // joined by a single line break.
  const carta = (areas: [string, string[]][]) =>
    [
      'Hola:',
      ...(ya ? [LLEGO] : []),
      `Para avanzar con la auditoría del ejercicio 2026 de ${EMPRESA} nos falta lo siguiente. Lo necesitamos a más tardar ${LIMITE}.`,
      ...areas.map(([area, suyas]) => `## ${area}\n\n${cosas(suyas)}`),
      ...sube,
      'Si algo ya nos lo enviaron, avísennos dónde quedó para no pedirlo dos veces.',
      'Gracias.',
    ].join('\n\n');
  const todas = Object.values(PIDE).flat();
  // Here the link goes first, unlike in the letter, where it follows the list. The last check of
  // the scene relies on that with `startsWith`.
  const desdeElArranque = [
    ...(liga ? [`Dónde lo sube: ${LIGA_EJEMPLO}`] : []),
    `## La visita preliminar\n\n${cosas(todas)}`,
  ].join('\n\n');
  const pide = `Para la auditoría 2026 de ${EMPRESA}, esto es lo que todavía nos falta (lo necesitamos a más tardar ${LIMITE}):`;
  // Lines are joined by one break, so each empty string becomes a blank line. With `ya`, the
  // greeting stands alone and the request moves below what arrived; without it, greeting and
  // request share the first line, which is what the first WhatsApp check expects.
  const whatsapp = [
    ...(ya ? ['Hola.', LLEGO, '', pide] : [`Hola. ${pide}`]),
    ...todas.map(una => `• ${una}`),
    ...sube.flatMap(una => ['', una]),
    '',
    'Gracias.',
  ].join('\n');
  // Goes through `paraVer` with the raw keys, such as `liga_prendida`, so the scene paints what
  // the real reader produces. Nothing is said of `copiado` or `mandado`, so both become null and
  // the mail starts out as not yet sent. Without a link, `liga` is false and is read as null.
  return paraVer({
    correo: {
      total: todas.length,
      vencidas: 0,
      markdown: carta(Object.entries(PIDE)),
      whatsapp,
      asunto: `Lo que nos falta para la auditoría 2026 de ${EMPRESA}`,
      grupos: Object.entries(PIDE).map(([area, suyas]) => ({
        area,
        markdown: carta([[area, suyas]]),
        cosas: suyas.map(texto => ({ texto })),
      })),
      liga: liga && {
        url: LIGA_EJEMPLO,
        sitio: 'OneDrive',
        quien: QUIEN,
        fecha: '2026-10-15T09:30:00-06:00',
      },
      liga_prendida: prendida,
      segun_el_asistente: ['“La confirmación del banco, firmada” ya no hace falta: la tiene él.'],
    },
    solicitudes: { total: todas.length, faltan: todas.length, markdown: desdeElArranque },
  });
}

const SIN_LIGA = pedido();
const CON_LIGA = pedido({ liga: true });
/**
 * Compares by serialized text, so order counts: the same buttons in another order are not equal.
 */
const igual = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b);

export const liga = recorrido({ nombre: 'liga' }, async marco => {
  const { js, dice, panel, pon, clicEn, hasta, revisa, foto } = marco;
  const traer = (donde: string, block: 'start' | 'center' = 'center') =>
    js((cual, a) => document.querySelector(cual)!.scrollIntoView({ block: a }), donde, block);
  const repintar = () => js('varemo.visor().then(pintarVisor)');
  // Setting `value` from a script does not fire an `input` event, so it is dispatched by hand;
  // otherwise listeners on the box would not hear of the new text.
  const escribe = (texto: string) =>
    js(url => {
      const caja = document.querySelector<HTMLInputElement>('#liga-url')!;
      caja.value = url;
      caja.dispatchEvent(new Event('input', { bubbles: true }));
    }, texto);
  // Scrolls first, so the optional check and the picture are both taken with the element in view.
  const toma = async (nombre: string, donde: string, lugar?: string) => {
    await traer(donde);
    if (lugar) await revisa(lugar);
    await foto(nombre);
  };
  // Takes one snapshot of the whole card, so that every condition in a check speaks of the same
  // moment. It has to be called again after each click, since an earlier result does not update
  // itself.
  const leer = () =>
    js(() => {
      const el = (cual: string) => document.querySelector<HTMLElement>(cual)!;
      // Asks for visibility and not for existence, because both letters and both states of the
      // link can be in the document while only one of each is shown.
      const seVe = (cual: string) => el(cual).checkVisibility();
      // Runs of whitespace become one space and a missing element gives an empty string. That is
      // why an empty `pregunta` means that no question is open.
      const limpio = (e: Element | null) => e?.textContent?.replace(/\s+/g, ' ').trim() ?? '';
      const url = el('#liga-url') as HTMLInputElement;
      // Buttons come out as text and look: `peligro` gives "quita", `boton-vidrio` gives "bajito",
      // and the rest "texto". Hidden ones and those inside a question are left out, so an open
      // question does not change the list.
      return {
        liga: seVe('#liga-cliente'),
        pegar: seVe('#liga-pegar'),
        guardada: seVe('#liga-guardada'),
        canales: seVe('#correo-canal'),
        correo: seVe('#correo-carta'),
        whatsapp: seVe('#whatsapp-carta'),
        canal: limpio(document.querySelector('#correo-canal [aria-checked="true"]')),
        copiar: limpio(el('#correo-copiar')),
        titulo: limpio(el('#correo-titulo')),
        nota: limpio(el('#correo-nota')),
        dice: limpio(el('#liga-guardada')),
        error: limpio(el('#liga-error')),
        url: url.value,
        fija: url.readOnly,
        comoAbierto: (el('#liga-como') as HTMLDetailsElement).open,
        pregunta: limpio(document.querySelector('#correo-semana .pregunta-quita')),
        carta: limpio(el('#correo-carta')),
        parrafos: [...el('#whatsapp-carta').querySelectorAll('p')].map(limpio),
        cosas: el('#whatsapp-carta').querySelectorAll('li').length,
        botones: [...el('#liga-cliente').querySelectorAll('button')]
          .filter(uno => uno.checkVisibility() && !uno.closest('.pregunta-quita'))
          .map(uno => [
            limpio(uno),
            uno.matches('.peligro') ? 'quita' : uno.matches('.boton-vidrio') ? 'bajito' : 'texto',
          ]),
      };
    });
  const pregunta = '#liga-pegar .pregunta-quita';
  // Picks the button that is neither the accent one nor the red one, then waits for the question
  // to leave the document before the scene goes on.
  const cancela = async (donde: string) => {
    await clicEn(`${donde} button:not(.boton-acento, .peligro)`);
    await hasta(`!document.querySelector('${donde}')`);
  };

  await js(quien => localStorage.setItem('varemo-quien', quien), QUIEN);
  // The request that already has its link is put in place before the panel is painted without one.
  // The checks after saving look for that link, its person and its date.
  pon(delCliente, { conLaLiga: CON_LIGA });
  await panel({ pedidoAlCliente: SIN_LIGA });
  await clicEn('#lista-cliente .plegable-boton');
  await traer('#correo-semana', 'start');
  // The two long texts are set aside so that the JSON printed in the message stays short.
  const { carta: _, parrafos: __, ...sin } = await leer();
  dice(
    sin.pegar &&
      !sin.guardada &&
      sin.canal === 'Correo' &&
      sin.correo &&
      !sin.whatsapp &&
      !sin.comoAbierto &&
      igual(sin.botones, [['Guardar la liga', 'bajito']]),
    `sin liga: la caja para pegarla, “¿Cómo se saca?” cerrado y “Guardar la liga” en azul bajito; el correo en su pestaña (${JSON.stringify(sin)})`,
  );
  await revisa('la liga del cliente, sin liga');
  await foto('liga-sin-liga');

  await clicEn('#liga-como summary');
  const como = await js(() => document.querySelector('#liga-como .como-cuerpo')!.textContent!);
  dice(
    ['“Solicitar archivos”', 'sin cuenta', 'Copiar vínculo', 'nunca le escribe al cliente'].every(
      parte => como.includes(parte),
    ),
    '“¿Cómo se saca?”: “Solicitar archivos” de OneDrive sobre la carpeta del cliente, o la liga de su carpeta, y que Varemo nunca le escribe al cliente',
  );
  await toma('liga-como-se-saca', '#liga-como', '¿Cómo se saca la liga?');
  await clicEn('#liga-como summary');

  await escribe('http://1drv.ms/f/s!ejemplo');
  await clicEn('#liga-guardar');
  await hasta(`document.querySelector('#liga-error').textContent`);
  const mala = await leer();
  // Both things matter: the error explains the problem, and the empty question shows that the
  // refusal comes before any confirmation is asked.
  dice(
    mala.error.includes('no es segura') && mala.error.includes('https://') && mala.pregunta === '',
    `una liga con http:// no se guarda: lo dice en su caja, sin preguntar (${mala.error})`,
  );
  await toma('liga-no-segura', '#liga-pegar', 'la liga que no se guarda');

  await escribe(LIGA_EJEMPLO);
  await clicEn('#liga-guardar');
  await hasta(`document.querySelector('${pregunta}')`);
  const antes = await leer();
  // The space between the two buttons is optional in the pattern because `textContent` joins
  // neighbouring elements without adding one. The box must be read-only meanwhile, so the link
  // being confirmed is the one that was written.
  dice(
    antes.pregunta.includes('¿Guardar la liga?') &&
      antes.pregunta.includes('esta liga de OneDrive') &&
      antes.pregunta.includes('nunca le escribe al cliente') &&
      /Cancelar ?Guardar la liga$/.test(antes.pregunta) &&
      antes.error === '' &&
      antes.fija,
    `antes de guardarla, su pregunta ahí mismo, con la liga fija mientras pregunta (${antes.pregunta}; fija: ${antes.fija})`,
  );
  await toma('liga-pregunta', '#liga-pegar', 'la pregunta de antes de guardar la liga');
  await clicEn(`${pregunta} .boton-acento`);
  await hasta(`document.querySelector('#liga-guardada').checkVisibility()`);
  // Repainted from the data before reading, so the check covers what the panel shows on a fresh
  // painting and not just what the click left behind.
  await repintar();
  const ya = await leer();
  dice(
    ya.guardada &&
      !ya.pegar &&
      ya.dice.includes('Dónde lo sube: su liga de OneDrive') &&
      ya.dice.includes(`la guardó ${QUIEN} el 15 de octubre de 2026`) &&
      igual(ya.botones, [['Cambiar', 'texto']]) &&
      ya.carta.includes(`Lo pueden subir aquí: ${LIGA_EJEMPLO}`),
    `guardada: “Dónde lo sube”, con quién y cuándo, “Cambiar” discreto, y el correo ya la lleva (${ya.dice})`,
  );
  await toma('liga-guardada', '#liga-cliente', 'la liga guardada, y el correo que la lleva');

  await clicEn('#correo-canal [data-valor="whatsapp"]');
  const porWhatsapp = await leer();
  dice(
    porWhatsapp.whatsapp &&
      !porWhatsapp.correo &&
      porWhatsapp.canal === 'WhatsApp' &&
      porWhatsapp.copiar === 'Copiar para WhatsApp' &&
      porWhatsapp.titulo === 'El mensaje de esta semana' &&
      porWhatsapp.parrafos[0]?.startsWith('Hola. Para la auditoría 2026') &&
      porWhatsapp.cosas === 4 &&
      porWhatsapp.parrafos.includes(`Lo pueden subir aquí: ${LIGA_EJEMPLO}`) &&
      porWhatsapp.nota.includes('WhatsApp'),
    `la pestaña de WhatsApp: el texto corto, un renglón por cosa y la liga, con “Copiar para WhatsApp” (${porWhatsapp.copiar}; ${porWhatsapp.nota})`,
  );
  await toma('liga-whatsapp', '#correo-canal', 'el mensaje para WhatsApp');
  await clicEn('#correo-copiar');
  await hasta(`/Copiado/.test(document.querySelector('#correo-mensaje').textContent)`);
  await repintar();
  const copiado = await leer();
  // `html` must be undefined, since this message is copied as plain text. The chosen tab has to
  // survive the repaint, and the button now offers to copy again.
  dice(
    portapapeles.copiado?.texto === CON_LIGA!.correo.whatsapp &&
      portapapeles.copiado.html === undefined &&
      copiado.canal === 'WhatsApp' &&
      copiado.copiar === 'Copiarlo otra vez',
    `“Copiar para WhatsApp” copia el texto corto, sin formato, y la pestaña se queda (${copiado.copiar})`,
  );

  await clicEn('#correo-mandado');
  const mando = await leer();
  dice(
    mando.pregunta.includes('¿Ya mandaste el mensaje?') &&
      mando.pregunta.includes('lo que llegó desde éste'),
    `“Ya lo mandé”, desde WhatsApp: “¿Ya mandaste el mensaje?” (${mando.pregunta})`,
  );
  await toma('liga-mandado', '#correo-semana .pregunta-quita');
  // Only the question is of interest here; cancelling it leaves the mail without being marked as
  // sent.
  await cancela('#correo-semana .pregunta-quita');

  await panel({ pedidoAlCliente: pedido({ liga: true, ya: true }) });
  const llego = await leer();
  dice(
    igual(llego.parrafos.slice(0, 2), ['Hola.', LLEGO]),
    `lo que ya llegó, en una línea, después del saludo del mensaje (${JSON.stringify(llego.parrafos.slice(0, 2))})`,
  );
  await toma(
    'liga-ya-llego-whatsapp',
    '#correo-canal',
    'lo que ya llegó, en el mensaje para WhatsApp',
  );
  await clicEn('#correo-canal [data-valor="correo"]');
  const enCorreo = await leer();
  // The pattern also fixes the order: greeting, what arrived, then what is missing. The dot can
  // cross paragraphs because `limpio` has already turned their line breaks into spaces.
  dice(
    enCorreo.correo &&
      /^Hola: ?Gracias: desde nuestro último mensaje ya recibimos .*Para avanzar con la auditoría/.test(
        enCorreo.carta,
      ),
    `y en el correo, antes de lo que falta (${enCorreo.carta.slice(0, 260)})`,
  );
  await toma('liga-ya-llego-correo', '#correo-canal');

  await clicEn('#liga-cambiar');
  const cambia = await leer();
  // Counts distinct top edges: three buttons side by side give 1, and one that wraps gives 2.
  // Rounding keeps fractions of a pixel from counting as another row.
  const renglones = await js(() => {
    const botones = [...document.querySelectorAll('#liga-botones button')];
    return new Set(botones.map(uno => Math.round(uno.getBoundingClientRect().top))).size;
  });
  dice(
    cambia.pegar &&
      !cambia.guardada &&
      cambia.url === LIGA_EJEMPLO &&
      igual(cambia.botones, [
        ['Quitar la liga', 'quita'],
        ['Cancelar', 'texto'],
        ['Guardar', 'bajito'],
      ]) &&
      renglones === 1,
    `“Cambiar”: la liga de ahora en su caja, con “Quitar la liga”, “Cancelar” y “Guardar”, en un renglón (${JSON.stringify(cambia.botones)}; ${renglones} renglones)`,
  );
  await toma('liga-cambiar', '#liga-cliente', 'cambiar la liga');
  await clicEn('#liga-quitar');
  const quita = await leer();
  dice(
    quita.pregunta.includes('¿Quitar la liga?') &&
      (await js(cual => document.querySelector(`${cual} .peligro`) !== null, pregunta)),
    `“Quitar la liga” pregunta antes, con su botón en rojo bajito (${quita.pregunta})`,
  );
  await toma('liga-quitar', '#liga-pegar');
  // Two steps back: first the question, then the editing. The link must still be there, as nothing
  // was confirmed.
  await cancela(pregunta);
  await clicEn('#liga-cancelar');
  const regresa = await leer();
  dice(regresa.guardada && !regresa.pegar, '“Cancelar” regresa a la liga guardada');

  // Lists whatever sticks out sideways: each visible box against its card, and each visible
  // element against its box. An empty list means everything fits, and otherwise the entries name
  // the culprits in the message.
  const adentro = () =>
    js(() => {
      const deLaTarjeta = document.querySelector('#lista-cliente')!.getBoundingClientRect();
      // Leaves one pixel of slack on each side: with a right edge at 400, a part ending at 400.6
      // fits and one ending at 402 does not. Parts without width are ignored.
      const seSale = (una: DOMRect, de: DOMRect) =>
        una.width > 0 && (una.left < de.left - 1 || una.right > de.right + 1);
      return ['liga-cliente', 'correo-canal', 'whatsapp-carta', 'correo-carta'].flatMap(id => {
        const caja = document.getElementById(id)!;
        if (!caja.checkVisibility()) return [];
        const suya = caja.getBoundingClientRect();
        const partes = [...caja.querySelectorAll('*')].filter(
          parte => parte.checkVisibility() && seSale(parte.getBoundingClientRect(), suya),
        );
        return [
          ...(seSale(suya, deLaTarjeta) ? [`${id} fuera de su tarjeta`] : []),
          ...partes.map(parte => `${id} › ${parte.id || parte.className || parte.tagName}`),
        ];
      });
    });
  await enLasDos(marco, async sufijo => {
    // An empty suffix is skipped, so these checks and pictures are made only for the pass that has
    // one.
    if (!sufijo) return;
    await panel({ pedidoAlCliente: SIN_LIGA });
    const caja = await adentro();
    dice(
      caja.length === 0,
      `en la ventana chica y con la letra más grande, la caja para pegar la liga no se sale (${caja.slice(0, 6).join('; ')})`,
    );
    await toma(
      `liga-sin-liga${sufijo}`,
      '#liga-cliente',
      'la liga del cliente, en la ventana chica',
    );
    await panel({ pedidoAlCliente: CON_LIGA });
    await clicEn('#correo-canal [data-valor="whatsapp"]');
    const largo = await adentro();
    dice(
      largo.length === 0,
      `y el mensaje para WhatsApp, con su liga larga, tampoco (${largo.slice(0, 6).join('; ')})`,
    );
    await toma(
      `liga-whatsapp${sufijo}`,
      '#whatsapp-carta',
      'el mensaje para WhatsApp, en la ventana chica',
    );
  });

  // Clicks only when the body is hidden, because the same button folds it and a click on an open
  // card could close it.
  const abre = async () => {
    if (await js(() => document.querySelector('#cuerpo-cliente')!.checkVisibility())) return;
    await clicEn('#lista-cliente .plegable-boton');
  };
  // `pedidoAlCliente` comes after the spread, so it replaces whatever `COPIA` brings. The card is
  // opened before reading, since visibility is part of what `leer` reports.
  const copia = async (pedidoAlCliente: typeof CON_LIGA) => {
    await js(una => window.pintarVisor(una), { ...COPIA, pedidoAlCliente });
    await abre();
    return leer();
  };
  const deLejos = await copia(CON_LIGA);
  dice(
    deLejos.liga &&
      deLejos.guardada &&
      !deLejos.pegar &&
      deLejos.botones.length === 0 &&
      deLejos.dice.includes('Dónde lo sube: su liga de OneDrive'),
    `en la copia para ver, sólo dónde lo sube, sin “Cambiar” (${JSON.stringify(deLejos.botones)})`,
  );
  await toma('liga-solo-ver', '#liga-cliente');
  dice(!(await copia(SIN_LIGA)).liga, 'en la copia para ver y sin liga, ni la caja para pegarla');

  // With `prendida` false, `ligaPrendida` is false as well; any other value, even a missing one,
  // counts as on.
  await panel({ pedidoAlCliente: pedido({ prendida: false }) });
  await abre();
  const apagada = await leer();
  dice(
    !apagada.liga &&
      !apagada.canales &&
      apagada.correo &&
      !apagada.whatsapp &&
      apagada.copiar === 'Copiar el correo' &&
      apagada.titulo === 'El correo de esta semana' &&
      !apagada.carta.includes('subir aquí'),
    'con su candado apagado, ni la caja de la liga ni la pestaña de WhatsApp: el correo como antes',
  );

  await panel({ pedidoAlCliente: CON_LIGA });
  await abre();
  await clicEn('#arranque .sub-boton');
  // If nothing is read, the empty string makes the check fail with its message instead of
  // throwing.
  const desde = (await marco.lee('#arranque-carta'))?.texto ?? '';
  dice(
    desde.startsWith(`Dónde lo sube: ${LIGA_EJEMPLO}`),
    `la liga sale también en todo lo que se le pide desde el arranque, arriba (${desde.slice(0, 120)})`,
  );
  await toma('forma3-liga-lista-arranque', '#arranque', 'la lista desde el arranque, con la liga');
});
