// «Para pedirle al cliente»: el correo de la semana, listo para copiar, y todo lo pedido desde el arranque.
// La aplicación nunca le escribe al cliente.

import { comoSeVe } from '../../../asistente/chat/renderer/texto/markdown.ts';
import { decirAqui } from '../../../cimientos/panel/renderer/aqui.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import {
  alDecirQueSi,
  enEsta,
  miNombre,
  soyYo,
} from '../../../cimientos/panel/renderer/en_esta.ts';
import { enWord } from '../../../cimientos/panel/renderer/en_word.ts';
import { pintarSeccion } from '../../../cimientos/panel/renderer/seccion.ts';
import { type Pintor, visor } from '../../../cimientos/panel/renderer/visor.ts';
import { botonQueArma } from '../../../cimientos/piezas/renderer/botones/espera.ts';
import { pintarOpciones } from '../../../cimientos/piezas/renderer/campos/opciones.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, boton, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { ponerCuenta } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { conPregunta, preguntaDe } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { diaEnLetra, hoyIso } from '../../../cimientos/texto/comun/fecha.ts';
import { hace } from '../../../cimientos/texto/comun/hora.ts';
import { esAlguien } from '../../respuestas/comun/palabras.ts';
import { pintarRespuesta } from '../../respuestas/renderer/caja.ts';
import { deDondeSale, type PedidoAlCliente, type WeeklyMail } from '../comun/ver.ts';
import { copiarCarta, copiarMensaje, desplegarCarta, ponerCarta, ponerMensaje } from './carta.ts';
import { pintarLiga } from './liga.ts';
import { pintarParece } from './parece.ts';
import { armarCartaDePendientes, pintarCartaDePendientes } from './pendientes.ts';
import { yaQuedo } from './quedo.ts';

type Canal = 'correo' | 'whatsapp';
/**
 * The values must stay equal to those of `Canal`: `escogerCanal` turns anything other than
 * `whatsapp` into `correo`.
 */
const CANALES = [
  { valor: 'correo', texto: 'Correo' },
  { valor: 'whatsapp', texto: 'WhatsApp' },
];

/**
 * What the person chose, kept between repaints. What is actually shown comes from `porWhatsapp`,
 * since a given week may have no WhatsApp message.
 */
let canal: Canal = 'correo';
/**
 * The mail on screen, or null while it is hidden. `pintarCorreo` sets it, and the handlers
 * registered once at start-up read it to act on the latest one.
 */
let correo: WeeklyMail | null = null;

const decir = (frase: string, falla = false) => decirAqui($('#correo-mensaje')!)(frase, { falla });

const copiado = (si: boolean, dice: string) => decir(si ? dice : 'No se pudo copiar.', !si);

/**
 * Records that these things were copied. Callers take `en` before copying and come here once the
 * copy has succeeded, so the note goes to the job that was on view at the click even if another
 * one is opened meanwhile.
 */
async function anotarCopiado(en: ReturnType<typeof enEsta>, cosas: string[]): Promise<void> {
  const alAnotar = decirAqui($('#correo-mensaje')!);
  const dicho = await varemo
    .correoCopiado({ ...en, cosas })
    .catch(() => ({ error: 'Cópialo otra vez.' }));
  // A rejected call and an answer with an error end up in the same shape. The phrase separates the
  // two steps, because the text is already on the clipboard and only the note is missing.
  if ('error' in dicho)
    return alAnotar(`Se copió, pero no quedó anotado. ${dicho.error}`, { falla: true });
  // The server's version of the mail is merged into the job it was copied from; an answer without
  // one changes nothing on screen.
  if (dicho.correo) yaQuedo(en.trabajo, dicho.correo);
}

async function copiarElCorreo(): Promise<void> {
  if (!correo) return;
  // The ids are taken before the first wait, together with the text that is copied. A repaint
  // during the wait can replace `correo`, and the note must list what was really copied.
  const { ids: cosas } = correo;
  const en = enEsta();
  const esWhatsapp = porWhatsapp(correo);
  desplegarCarta($(esWhatsapp ? '#whatsapp-carta' : '#correo-carta')!, $('#correo-copiar')!);
  const si = await (esWhatsapp ? copiarMensaje(correo.whatsapp) : copiarCarta(correo.markdown));
  copiado(si, `Copiado: pégalo en ${esWhatsapp ? 'WhatsApp' : 'tu correo'} y mándalo tú.`);
  // A failed copy is not noted; otherwise the section would say that the mail had been copied.
  if (si) await anotarCopiado(en, cosas);
}

/** Cada área también se copia sola, para quien le escribe a varias personas. */
function ponerCopiarPorArea(carta: HTMLElement, { grupos, ids }: WeeklyMail): void {
  // With a single area the general button already copies the same thing.
  if (grupos.length < 2) return;
  const titulos = [...carta.querySelectorAll<HTMLElement>('.titulo')];
  // Running position in `ids`, which lists the things of all the areas one after another in the
  // order of `grupos`. With areas of 2 and 3 things, the first takes positions 0 to 1 and the
  // second 2 to 4. Changing the order of one list without the other would note the wrong things.
  let van = 0;
  for (const { area, markdown, cosas } of grupos) {
    const suyas = ids.slice(van, van + cosas.length);
    van += cosas.length;
    // The area is compared as it looks once rendered, because the title on the page has already
    // gone through markdown. If no title matches, that area's button is not placed.
    const titulo = titulos.find(uno => uno.textContent?.trim() === comoSeVe(area));
    const suyo = boton('boton-vidrio', 'Copiar', async () => {
      const en = enEsta();
      desplegarCarta(carta, suyo);
      const si = await copiarCarta(markdown);
      copiado(si, `Copiado el de ${area}: pégalo en tu correo y mándalo tú.`);
      // On failure the button keeps its label and nothing is noted.
      if (!si) return;
      ponerTexto(suyo, 'Copiado');
      // The label confirms the copy for 1.8 seconds and then offers to repeat it. It does not wait
      // for the note, which may still be on its way.
      setTimeout(ponerTexto, 1800, suyo, 'Copiar otra vez');
      await anotarCopiado(en, suyas);
    });
    // The visible label is the same in all the areas, so the accessible name says which one it
    // copies.
    suyo.ariaLabel = `Copiar el mensaje de ${area}`;
    titulo?.append(suyo);
  }
}

/**
 * Both conditions are needed: the link feature turned on and a message that is not empty.
 */
const conWhatsapp = ({ ligaPrendida, whatsapp }: WeeklyMail) => ligaPrendida && whatsapp !== '';
/**
 * Falls back to the mail without touching `canal`, so the person's choice comes back as soon as
 * there is a WhatsApp message again.
 */
const porWhatsapp = (suyo: WeeklyMail | null) =>
  canal === 'whatsapp' && suyo !== null && conWhatsapp(suyo);

function escogerCanal(nuevo: string): void {
  canal = nuevo === 'whatsapp' ? 'whatsapp' : 'correo';
  // Lo que se copió era para el otro.
  decir('');
  if (correo) pintarCanal(correo);
}

/**
 * Paints what depends on the channel. It runs both from a full repaint and from `escogerCanal`,
 * which is why the rest of the mail stays in `pintarCorreo`.
 */
function pintarCanal(suyo: WeeklyMail): void {
  const esWhatsapp = porWhatsapp(suyo);
  // Having been sent also counts, so the button offers to copy again even when `copiado` is null.
  const ya = suyo.copiado !== null || suyo.mandado !== null;
  ponerOculto($('#correo-canal')!, !conWhatsapp(suyo));
  // Marks the channel in effect, not the chosen one: with no WhatsApp message, “Correo” appears
  // selected.
  pintarOpciones($('#correo-canal')!, CANALES, esWhatsapp ? 'whatsapp' : 'correo', escogerCanal);
  ponerOculto($('#correo-hoja')!, esWhatsapp);
  const mensaje = $('#whatsapp-carta')!;
  ponerOculto(mensaje, !esWhatsapp);
  // Escondido no se puede medir: sus renglones largos se cortan al verse.
  if (esWhatsapp) ponerMensaje(mensaje, suyo.whatsapp, 'carta-whatsapp');
  ponerTexto($('#correo-titulo')!, `El ${esWhatsapp ? 'mensaje' : 'correo'} de esta semana`);
  const listo = soloVer
    ? 'Lo manda desde su correo quien lleva la auditoría'
    : `Listo para copiar en ${esWhatsapp ? 'WhatsApp' : 'tu correo'}`;
  // When `contesto` has text it takes the place of the whole note, including the reminder that the
  // application sends nothing.
  ponerTexto($('#correo-nota')!, suyo.contesto || `${listo}: Varemo nunca lo envía.`);
  ponerTexto(
    $('#correo-copiar')!,
    ya ? 'Copiarlo otra vez' : esWhatsapp ? 'Copiar para WhatsApp' : 'Copiar el correo',
  );
}

/**
 * Without a name on this computer nothing is taken as one's own, whatever `soyYo` would answer to
 * an empty name.
 */
const esMio = (quien: string) => miNombre() !== '' && soyYo(quien);

/**
 * With `sinMandar` at 2 and `yaSePedian` true, the pill ends in “; faltan 2 cosas por mandar”;
 * with 1 and false, in “; después entró una cosa”. At 0 it stops at the day.
 */
function seMando({ mandado, sinMandar, yaSePedian }: WeeklyMail) {
  if (!mandado) return null;
  const { quien, dia } = mandado;
  const lo = esAlguien(quien) && !esMio(quien) ? `Lo mandó ${quien}` : 'Lo mandaste';
  const una = sinMandar === 1;
  const cuantas = una ? 'una cosa' : `${sinMandar} cosas`;
  const luego = yaSePedian
    ? `; ${una ? 'falta' : 'faltan'} ${cuantas} por mandar`
    : `; después ${una ? 'entró' : 'entraron'} ${cuantas}`;
  return { tono: 'ok', texto: `${lo} el ${dia}${sinMandar > 0 ? luego : ''}` };
}

/** También el que lleva lo que entró después de mandarlo: si no, otra persona se lo manda otra vez al cliente. */
function seCopio({ copiado: copia, mandado, sinMandar }: WeeklyMail) {
  // Once it has been sent and nothing came in afterwards, the copy no longer matters and its pill
  // goes away.
  if (!copia || (mandado && sinMandar === 0)) return null;
  const { quien, cuando } = copia;
  // Three cases: no recognisable person, oneself, or someone else by name.
  const lo = !esAlguien(quien) ? 'Ya se copió' : esMio(quien) ? 'Lo copiaste' : `Lo copió ${quien}`;
  // The text is a function because `hace` depends on the moment it is evaluated; a fixed string
  // would keep the age it had when painted.
  return { tono: 'warn', texto: () => `${lo} ${hace(cuando)}` };
}

/**
 * The two classes move in opposite directions, so a button has one style or the other, not both.
 */
function resaltar(suyo: HTMLElement, si: boolean): void {
  suyo.classList.toggle('boton-acento', si);
  suyo.classList.toggle('boton-vidrio', !si);
}

function pintarCorreo(suyo: WeeklyMail): void {
  const hay = suyo.total > 0 && !yaCerrada();
  ponerOculto($('#correo-semana')!, !hay);
  // Set before the early return: when the mail is hidden, the copy and channel handlers find null
  // and do nothing.
  correo = hay ? suyo : null;
  if (!hay) return;
  const deDonde = deDondeSale(suyo);
  ponerTexto($('#correo-de-donde')!, deDonde);
  ponerOculto($('#correo-de-donde')!, !deDonde);
  ponerTexto($('#correo-asunto')!, suyo.asunto);
  const carta = $('#correo-carta')!;
  // The area buttons are added only when `ponerCarta` says so with its result. Adding them on each
  // repaint to titles that are still there would duplicate them.
  if (ponerCarta(carta, suyo.markdown, 'carta-correo')) ponerCopiarPorArea(carta, suyo);
  pintarCanal(suyo);
  const mandado = $('#correo-mandado')!;
  // Hidden once it is sent and nothing has come in since. If something new arrives it returns as
  // “Ya lo mandé otra vez”.
  ponerOculto(mandado, suyo.mandado !== null && suyo.sinMandar === 0);
  ponerTexto(mandado, suyo.mandado ? 'Ya lo mandé otra vez' : 'Ya lo mandé');
  // Ya copiado, lo que sigue es decir que se mandó.
  const sigueMandarlo = suyo.copiado !== null && !mandado.hidden;
  resaltar(mandado, sigueMandarlo);
  // At most one of the two buttons stands out. Not copied yet, it is the copy button; copied, it
  // is the one for saying it was sent; and when that one is hidden, neither.
  resaltar($('#correo-copiar')!, !suyo.copiado && !mandado.hidden);
  const comoVa = [seMando(suyo), seCopio(suyo)].filter(una => una !== null);
  $('#correo-como-va')!.replaceChildren(...(comoVa.length > 0 ? [pastillas(comoVa)] : []));
  pintarLiga(suyo.liga, suyo.ligaPrendida);
}

/** Se lee aunque ya no quede nada que pedir. */
function pintarSegunEl({ segunElAsistente: dichas = [] }: WeeklyMail): void {
  // Painted apart from the mail because `pintarCorreo` returns early when there is nothing left to
  // ask for, and these lines must still be seen. They do go away once the file is closed.
  const hay = dichas.length > 0 && !yaCerrada();
  const renglones = dichas.map(una => nodo('p', 'nota', `${una} Lo dice el asistente.`));
  $('#cliente-segun')!.replaceChildren(...renglones);
  ponerOculto($('#cliente-segun')!, !hay);
}

function pintar({ correo: suyo, lista }: PedidoAlCliente): void {
  pintarSegunEl(suyo);
  pintarCorreo(suyo);
  ponerOculto($('#arranque')!, lista.total === 0);
  ponerCuenta($('#cuenta-arranque'), lista.total);
  ponerCarta($('#arranque-carta')!, lista.markdown, 'carta-arranque');
}

export const pintores: readonly Pintor[] = [
  {
    de: [
      ...(['cliente', 'pedidoAlCliente', 'respuestas', 'avance', 'confirmaEspera'] as const),
      ...(['equipo', 'correcciones', 'pareceDeOtras', 'fechas'] as const),
    ],
    pintar(registro) {
      const { pedidoAlCliente: pedido, respuestas } = registro;
      // Con el legajo cerrado, o sin encargo, ya no se le pide nada: queda lo que se le pidió.
      const cerrada = yaCerrada() || pedido?.sinEncargo === true;
      // With null the letter of pending items hides itself and adds nothing to the counts below.
      const deLosPendientes = cerrada ? null : registro.cliente;
      // The week's mail decides when it has something. Only at zero, or with no request at all,
      // are the plan's missing things and the pending items added up. With a mail of 4 the count
      // is 4 even if the plan lacks 6; with both at 0 and 3 pending items it is 3.
      const faltan =
        pedido?.correo.total || (pedido?.lista.faltan ?? 0) + (deLosPendientes?.total ?? 0);
      const total = cerrada ? 0 : faltan;
      // Lo de los pendientes llega antes: hasta que está el plan no se sabe cuántas son. Una copia puede no traerlo.
      const seSabe = pedido !== null || soloVer !== null;
      ponerCuenta($('#cuenta-cliente'), seSabe && !cerrada ? total : '', total > 0 ? 'warn' : '');
      // Una respuesta por confirmar se ve aunque ya no quede nada que pedir.
      const esperan = deLosPendientes
        ? deLosPendientes.sinTexto.length + deLosPendientes.despues.length
        : 0;
      // The list's own total keeps the section visible after closing, as a record of what was
      // asked for, even though `total` and `esperan` are then zero.
      const hay =
        (pedido?.lista.total ?? 0) + total + esperan > 0 || Boolean(respuestas?.cliente.abierta);
      pintarSeccion('#lista-cliente', hay, () => {
        // Closed, it receives no mail, which removes the notice instead of leaving the last one
        // painted.
        pintarParece(cerrada ? undefined : pedido?.correo);
        // Without a request its three parts are hidden by hand, since `pintar` does not run and
        // they would keep what was last painted. The letter of pending items and the answer are
        // still painted.
        if (pedido) pintar(pedido);
        else
          for (const parte of ['#cliente-segun', '#correo-semana', '#arranque'])
            ponerOculto($(parte)!, true);
        // The letter counts as alone once it is known that the plan's list is empty, not while the
        // plan is still to arrive; otherwise it would open by itself and then be closed.
        pintarCartaDePendientes(deLosPendientes, seSabe && !pedido?.lista.total);
        pintarRespuesta('cliente');
      });
    },
  },
];

async function aWord(): Promise<void> {
  const mensaje = $('#arranque-mensaje')!;
  const en = enEsta();
  // The heading is added only when there is a list, so an empty or absent one does not turn into a
  // document with just a title.
  const [nombre, lista] = ['Lo que se le pide al cliente', visor?.pedidoAlCliente?.lista.markdown];
  await enWord(mensaje, () => varemo.solicitudesEnWord(en), {
    nombre,
    texto: lista && `# ${nombre}\n\n${lista}`,
  });
}

/** El apartado de todo lo pedido: su carta y cómo llevársela. */
function armarArranque(): void {
  const carta = nodo('div', 'carta cliente-carta tal-cual');
  carta.id = 'arranque-carta';
  const mensaje = nodo('p', 'mensaje-campo');
  mensaje.id = 'arranque-mensaje';
  mensaje.role = 'status';
  const copiar = boton('boton-vidrio ver', 'Copiar', async () => {
    const si = await copiarCarta(visor?.pedidoAlCliente?.lista.markdown ?? '');
    decirAqui(mensaje)(si ? 'Copiado.' : 'No se pudo copiar.', { falla: !si });
  });
  const botones = nodo('div', 'bloque-botones');
  botones.append(copiar, botonQueArma('boton-vidrio ver', 'En Word', aWord));
  const nota = 'Por visita, con su área, sus meses, para cuándo y lo que ya llegó.';
  $('#cuerpo-arranque')!.append(nodo('p', 'nota', nota), carta, botones, mensaje);
}

/**
 * Builds the fixed parts first, because the painters look them up by id, and then connects the
 * buttons. It is meant to run once: a second call would append the parts and the copy listener
 * again.
 */
export function iniciarCliente(): void {
  armarArranque();
  armarCartaDePendientes();
  $('#correo-copiar')!.addEventListener('click', () => void copiarElCorreo());
  const mandado = $<HTMLButtonElement>('#correo-mandado')!;
  conPregunta(mandado, 'correo-mandado', () => {
    // The job is fixed when the question is put together, not when it is answered, so a “yes” is
    // noted on the one that was asked about.
    const en = enEsta();
    return {
      cont: $('#correo-acciones'),
      reemplaza: $('#correo-botones'),
      q: preguntaDe(porWhatsapp(correo) ? 'mensajeMandado' : 'correoMandado'),
      async alSi() {
        const dicho = await alDecirQueSi(varemo.correoMandado(en), 'anotar');
        const mandado = { quien: en.quien, dia: diaEnLetra(hoyIso()) };
        // If the answer brings no mail, the same result is put together here: sent today, nothing
        // left to send and no copy waiting. That hides the button and removes the copy pill
        // without waiting for another read.
        yaQuedo(en.trabajo, dicho.correo ?? { mandado, sinMandar: 0, copiado: null });
        // The note is saved either way, but the phrase appears only if that job is still on
        // screen.
        if (visor?.trabajo === en.trabajo)
          decir('Anotado: la lista ya sabe qué se le pidió y cuándo.');
      },
    };
  });
}
