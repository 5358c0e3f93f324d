// Con qué se baja: los dos archivos de la e.firma del cliente y su contraseña, que no se guarda.

import { paraDecirDespues } from '../../../asistente/chat/renderer/mensajes/despues.ts';
import { laQueSeVe } from '../../../cimientos/panel/renderer/en_esta.ts';
import { apagar } from '../../../cimientos/piezas/renderer/botones/apagar.ts';
import { botonQueArma } from '../../../cimientos/piezas/renderer/botones/espera.ts';
import { iconoArchivo } from '../../../cimientos/piezas/renderer/iconos/iconos.ts';
import { boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { conPregunta } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { conComas } from '../../../cimientos/texto/comun/cifras.ts';
import { listos } from '../comun/cifras.ts';
import type { Empresa, Fin, SatState } from '../comun/registros.ts';
import { deCual, pregunta } from '../comun/resumen.ts';
import { cambiar, decir, type Mensaje, sat } from './estado.ts';
import { dice, pie } from './partes.ts';

/** Lo que el bloque pinta; si no cambia, se queda como está. */
export interface ConQue {
  cer: string | null;
  key: string | null;
  /** La que nombra el certificado. */
  empresa: Empresa | null;
  /** Cuántas facturas se bajan por su folio; 0, el año. */
  facturas: number;
  /**
   * Changes the button to "Seguir", but only when facturas is 0; a download by folio has its own
   * label.
   */
  sigue: boolean;
  mensaje: Mensaje | null;
}

const ROTULOS = {
  cer: 'Certificado de la e.firma (.cer)',
  key: 'Llave privada de la e.firma (.key)',
};

/** Siempre la misma caja: lo que se va escribiendo no se pierde al pintar otra vez. */
const campo = nodo('input', 'campo');
campo.id = 'sat-contrasena';
campo.type = 'password';
campo.autocomplete = 'off';
campo.spellcheck = false;

/**
 * The button of the block painted last; each bloqueEFirma replaces it, and alDia touches no other.
 */
let principal: HTMLButtonElement | null = null;

/**
 * Switches the button off while listos names something missing, and passes that text as the
 * reason. An empty answer turns into false, which leaves it on. It has to run after every change
 * to the files, the password or the button itself.
 */
function alDia(): void {
  if (!principal) return;
  const falta = listos({ cer: sat?.cer, key: sat?.key, contrasena: campo.value });
  const titulo = principal.textContent ?? '';
  apagar(principal, falta !== '' && { titulo, estado: falta });
}
campo.addEventListener('input', alDia);

/** La contraseña de un cliente no espera a la e.firma de otro. */
export function vaciarContrasena(): void {
  // Setting value from code fires no input event, so alDia is called by hand.
  campo.value = '';
  alDia();
}

/**
 * The job is noted before the dialog opens. If another one is on screen when the answer comes, it
 * is dropped here, so one client's file name never shows under another.
 */
async function elegir(cual: 'cer' | 'key'): Promise<void> {
  const trabajo = laQueSeVe();
  const dicho = await varemo.satElegir(cual, trabajo).catch(() => null);
  if (!dicho || sat?.trabajo !== trabajo) return;
  decir(dicho.error ?? '', true);
  // A new certificate always replaces empresa, with null if it could not be read, so the previous
  // company's name does not linger. Choosing the key leaves it alone.
  cambiar({ [cual]: dicho.nombre, ...(cual === 'cer' && { empresa: dicho.empresa ?? null }) });
}

function archivo(cual: 'cer' | 'key', nombre: string | null, de: string): HTMLElement {
  const fila = nodo('div', 'llegada sat-archivo');
  fila.insertAdjacentHTML('beforeend', iconoArchivo(nombre ?? `.${cual}`));
  const nota = nodo('p', 'nota chica', nombre ? ROTULOS[cual] : 'Todavía no lo eliges.');
  const suyo = con(
    nodo('div', 'llegada-texto'),
    nodo('p', `nombre-carpeta${nombre ? ' tal-cual' : ''}`, nombre ?? ROTULOS[cual]),
    nota,
    nombre && de && nodo('p', 'nota chica tal-cual', de),
  );
  const escoger = botonQueArma('boton-vidrio', nombre ? 'Elegir otro' : 'Elegir…', async () => {
    const decia = nota.textContent;
    // Ya escogido, leerlo tarda.
    nota.textContent = 'Eligiéndolo…';
    // When the dialog is cancelled elegir changes nothing, so the earlier note has to be put back
    // by hand.
    await elegir(cual);
    nota.textContent = decia;
  });
  // Both rows have buttons with the same text; the label tells them apart for a screen reader.
  escoger.ariaLabel = `${escoger.textContent} (${ROTULOS[cual]})`;
  return con(fila, suyo, escoger);
}

/** De lo que se baja, cómo se le dice a quien lo empezó si al acabar ya ve otra auditoría. */
const empezadas = new Map<Trabajo, (frase: string) => void>();

/**
 * The entry is removed even when nothing is said, so a phrase kept for one download is not used
 * for the next. It speaks only if another job is on screen, the download failed and there is a
 * reason to give.
 */
export function acaboSinVerse({ trabajo, fin }: SatState & { fin: Fin }): void {
  const decirle = empezadas.get(trabajo);
  empezadas.delete(trabajo);
  const porQue = fin.error || fin.que_hacer;
  if (trabajo !== laQueSeVe() && !fin.ok && porQue)
    decirle?.(`Lo que se bajaba del SAT se detuvo. ${porQue}`);
}

/** `rfc` es el de la empresa que la persona leyó al confirmar. */
async function bajar(xml: boolean, trabajo: Trabajo, rfc: string | undefined): Promise<void> {
  // Checked again because the password or the job on screen may have changed between the question
  // and the yes.
  const falta = listos({ cer: sat?.cer, key: sat?.key, contrasena: campo.value });
  if (falta || sat?.trabajo !== trabajo) return decir(falta, true);
  const contrasena = campo.value;
  // Emptied before the request goes out, so the box holds no password during the wait; a failed
  // start means typing it again.
  vaciarContrasena();
  const siYaSeFue = paraDecirDespues();
  const dicho = await varemo.satBajar({ trabajo, contrasena, xml, rfc }).catch(() => null);
  // False when it started, otherwise the text to show; a call that was rejected gives null and
  // gets the general phrase.
  const falla = !dicho?.ok && (dicho?.error || 'No se pudo empezar: vuelve a intentarlo.');
  if (!falla) empezadas.set(trabajo, siYaSeFue);
  // The person may have moved to another job meanwhile: a failure is then told through siYaSeFue,
  // and the state on screen is left alone.
  if (sat?.trabajo !== trabajo) {
    if (falla) siYaSeFue(`Del SAT no se bajó nada. ${falla}`);
    return;
  }
  if (falla) return decir(falla, true);
  decir('');
  cambiar({ corriendo: true, que: xml ? 'xml' : 'bajar', fin: null });
}

/**
 * facturas decides the wording and the mode. With 0 the note opens "Elige" and the year is
 * downloaded; with 1 it says "la", and with 3 "las 3", both followed by a lowercase "elige", and
 * the download goes by folio.
 */
export function bloqueEFirma({ cer, key, empresa, facturas, sigue, mensaje }: ConQue): HTMLElement {
  const xml = facturas > 0;
  const cuales = facturas === 1 ? 'la' : `las ${conComas(facturas)}`;
  const para = xml ? `Para bajar ${cuales} que no trae la carpeta del cliente, e` : 'E';
  const rotulo = con(nodo('label', 'campo-con-rotulo'), 'Contraseña de la e.firma', campo);
  const [suyo, acciones, lugar] = pie();
  principal = boton(
    'boton-acento',
    xml ? 'Bajar sus facturas' : sigue ? 'Seguir' : 'Bajar del SAT',
  );
  // The rfc sent is that of the company painted in this block; satBajar refuses if the remembered
  // certificate names a different one.
  conPregunta(principal, 'sat-bajar', () => {
    const trabajo = laQueSeVe();
    return {
      cont: lugar,
      reemplaza: acciones,
      q: pregunta(facturas, sigue, empresa),
      alSi: () => bajar(xml, trabajo, empresa?.rfc),
    };
  });
  acciones.append(principal);
  // The button is new on each painting, so its on or off state must be worked out again from the
  // password still in the box.
  alDia();
  return con(
    nodo('section', 'leyes-bloque sat-bloque'),
    nodo('h3', '', xml ? 'Bajar sus facturas del SAT' : 'La e.firma del cliente'),
    nodo(
      'p',
      'nota',
      `${para}lige los dos archivos de su e.firma donde los tengas y escribe su contraseña. Varemo no los guarda: los usa sólo mientras baja.`,
    ),
    archivo('cer', cer, deCual(empresa)),
    archivo('key', key, ''),
    rotulo,
    suyo,
    dice(mensaje),
  );
}
