// Donde se escribe en la hoja. Lo escrito se guarda a cada tecla y se olvida hasta que se sabe que llegó.

import {
  type Bandeja,
  bandeja,
  recibirArchivos,
} from '../../../asistente/chat/renderer/caja/adjuntos.ts';
import { vigilarLetrero } from '../../../asistente/chat/renderer/caja/letreros.ts';
import { paraDecirDespues } from '../../../asistente/chat/renderer/mensajes/despues.ts';
import { llaveDe } from '../../../cimientos/piezas/comun/borradores.ts';
import { ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import {
  borradorSuelto,
  type ConBorrador,
  conBorrador,
} from '../../../cimientos/piezas/renderer/hojas/borradores.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { claseDe, deQue } from '../comun/asunto.ts';
import {
  abrirConversacion,
  abrirSesionDe,
  cerrarConversacion,
  NO_ABRIO,
  refrescarOtras,
} from './conversacion.ts';
import { aclarando, type Platica } from './estado.ts';
import { decir, PENSANDO, ponerEspera } from './mensajes.ts';

const TODAVIA =
  'Todavía te está contestando: lo que escribiste se queda aquí y lo mandas en cuanto termine.';

export const entrada = () => $<HTMLTextAreaElement>('#aclaracion-texto')!;

/** Que lo escrito espera: se dice una vez, mientras le contesta. */
let todavia: HTMLElement | null = null;
let subir: Bandeja;
/** Lo que se acaba de pegar ya está entre sus archivos. */
let llegoLoPegado: () => Promise<unknown>;
let borrador: ConBorrador;

/** De qué es lo escrito: sigue ahí al volver a abrir la misma cosa. */
function llaveDeLoEscrito(esta: Platica | null): string | null {
  if (!esta) return null;
  const { rubro, papel, pendiente, correccion, para } = deQue(esta.asunto);
  const que = pendiente ?? (correccion ? `${correccion}:${para}` : `${rubro}:${papel}`);
  return llaveDe('platica', esta.trabajo, esta.de[1], que);
}

export function pintarFlecha(): void {
  const hayQue = entrada().value.trim() !== '' || subir.rutas.length > 0;
  $<HTMLButtonElement>('#aclaracion-enviar')!.disabled = !aclarando || aclarando.ocupada || !hayQue;
  if (!aclarando?.ocupada) todavia?.remove();
}

/** Los archivos que se quedaron sin mandar en cada plática. */
const sinMandar = new Map<string | null, string[]>();
/** De cuál son los que hay en la caja. */
let deCual: string | null = null;

export function traerLoEscrito(): void {
  borrador.traer();
  deCual = llaveDeLoEscrito(aclarando);
  subir.agregar(sinMandar.get(deCual) ?? []);
  sinMandar.delete(deCual);
  pintarFlecha();
}

/** Se cierra, o se abre otra: sus archivos la esperan con lo que se escribió. */
export function dejarArchivos(): void {
  if (subir.rutas.length > 0) sinMandar.set(deCual, subir.tomar());
}

/** Lo que no se mandó regresa a la caja, antes de lo que la persona haya escrito mientras. */
function regresar(texto: string, llave: string | null, seVe: boolean): void {
  const guardado = borradorSuelto(llave);
  const luego = (seVe ? entrada().value : guardado.leer()).trim();
  const todo = texto.startsWith(luego) ? texto : `${texto}\n\n${luego}`.trim();
  guardado.guardar(todo);
  if (seVe) entrada().value = todo;
}

/** Claude no contestó: si no hay nada en la caja, lo que la persona le mandó está ahí para mandarlo otra vez. */
export function devolverSinRespuesta(esta: Platica): void {
  if (!esta.leLlego || entrada().value.trim() || subir.rutas.length > 0) return;
  regresar(esta.leLlego.texto, llaveDeLoEscrito(esta), true);
  subir.agregar(esta.leLlego.archivos);
}

/** Contesta null si llegó; si no, por qué. */
async function hacerLlegar(
  esta: Platica,
  texto: string,
  adjuntos: string[],
): Promise<string | null> {
  await esta.lista;
  // Su proceso pudo acabar: se continúa una vez antes de rendirse.
  for (const deNuevo of [false, true]) {
    if (!esta.id || deNuevo) {
      const abierta = await abrirSesionDe(esta, esta.id);
      if ('error' in abierta) return abierta.error;
      esta.id = abierta.id;
      void refrescarOtras(esta);
    }
    if (esta.seBorra) return null;
    const dicho = await varemo
      .enviarAclaracion({ id: esta.id, texto, adjuntos })
      .catch(() => false);
    if (typeof dicho === 'object') return dicho.error;
    if (dicho) return null;
  }
  return NO_ABRIO;
}

/** La de una copia se borra al cerrarla: quien vuelve empieza otra. Quien escogió otra de la lista no ha vuelto. */
const volvio = (antes: Platica, ahora: Platica): boolean =>
  claseDe(antes.asunto) !== 'distancia' &&
  llaveDeLoEscrito(antes) === llaveDeLoEscrito(ahora) &&
  (ahora.cual === undefined || ahora.cual === antes.id);

async function mandar(): Promise<void> {
  const esta = aclarando;
  const siYaSeFue = paraDecirDespues();
  // Lo que escribiera mientras llega lo que pegó se iría con este mensaje.
  entrada().readOnly = true;
  await llegoLoPegado();
  entrada().readOnly = false;
  // La cerró mientras llegaba lo que pegó: lo escrito la espera ahí.
  if (aclarando !== esta) return siYaSeFue('Lo que escribiste en la plática no se mandó.');
  const texto = entrada().value.trim();
  if (!esta || (!texto && subir.rutas.length === 0)) return;
  if (esta.ocupada) {
    if (!todavia?.isConnected) todavia = decir('aviso', TODAVIA);
    return;
  }
  esta.ocupada = true;
  const llave = llaveDeLoEscrito(esta);
  const archivos = subir.tomar();
  esta.leLlego = null;
  const burbuja = decir('tuya', texto, archivos);
  ponerEspera(PENSANDO);
  entrada().value = '';
  pintarFlecha();
  ponerOculto($('#aclaracion-pregunta')!, true);

  const falla = await hacerLlegar(esta, texto, archivos);
  const seVe = aclarando === esta;
  if (falla === null) {
    esta.leLlego = { texto, archivos };
    // Lo que haya escrito mientras es otra cosa: se queda, aunque ya haya cerrado la hoja.
    const guardado = borradorSuelto(llave);
    if (guardado.leer().trim() === texto) guardado.quitar();
    if (esta.seBorra && esta.id)
      await varemo
        .limpiarAclaracion(esta.id, esta.trabajo)
        .catch(() =>
          siYaSeFue('La conversación que limpiaste no se pudo borrar; ábrela y límpiala otra vez.'),
        );
    // La cerró antes de que saliera y ya volvió: sigue en ella, sin lo que ya se mandó.
    else if (!seVe && aclarando && !aclarando.ocupada && volvio(esta, aclarando)) {
      borrador.traer();
      abrirConversacion(aclarando.asunto, aclarando.cual, aclarando);
    }
    // Si no, se contesta y se queda para otro día.
    else if (!seVe) cerrarConversacion(esta);
    return;
  }
  esta.ocupada = false;
  // Nunca existió: no hay nada que borrar, ni que decir.
  if (esta.seBorra) return;
  regresar(texto, llave, seVe);
  if (!seVe) {
    // Con los que haya escogido mientras salía.
    sinMandar.set(llave, [...archivos, ...(sinMandar.get(llave) ?? [])]);
    siYaSeFue(`Lo que escribiste en la plática no se mandó. ${falla}`);
    return cerrarConversacion(esta);
  }
  burbuja.remove();
  ponerEspera(null);
  decir('aviso', falla);
  subir.agregar(archivos);
  pintarFlecha();
}

export function iniciarCaja(): void {
  const caja = entrada();
  borrador = conBorrador(caja, () => llaveDeLoEscrito(aclarando));
  subir = bandeja($('#aclaracion-adjuntos')!, pintarFlecha);
  llegoLoPegado = recibirArchivos(
    {
      // A distancia sólo viaja el texto: un archivo parecería mandado.
      agregar(rutas) {
        if (aclarando && claseDe(aclarando.asunto) !== 'distancia') subir.agregar(rutas);
      },
    },
    { clip: $('#aclaracion-clip')!, escrito: caja, zona: $('#aclaracion .hoja')! },
  );
  vigilarLetrero(caja);
  caja.addEventListener('input', pintarFlecha);
  caja.addEventListener('keydown', tecla => {
    if (tecla.key !== 'Enter' || tecla.shiftKey || tecla.isComposing) return;
    tecla.preventDefault();
    void mandar();
  });
  $('#aclaracion-redactar')!.addEventListener('submit', suceso => {
    suceso.preventDefault();
    void mandar();
  });
}
