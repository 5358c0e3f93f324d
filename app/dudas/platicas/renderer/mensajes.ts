// Los mensajes de la hoja. La respuesta se escribe mientras llega, y quien subió a leer no pierde su lugar.
import { paraCopiar } from '../../../asistente/chat/comun/copiar.ts';
import { chipsDe } from '../../../asistente/chat/renderer/caja/adjuntos.ts';
import {
  type ClaseDeBurbuja,
  nuevaBurbuja,
} from '../../../asistente/chat/renderer/mensajes/burbujas.ts';
import { filaCopiar } from '../../../asistente/chat/renderer/mensajes/copiar.ts';
import { type GuardaLugar, guardarLugar } from '../../../asistente/chat/renderer/mensajes/lugar.ts';
import { comoSeVe, enLote, formatear } from '../../../asistente/chat/renderer/texto/markdown.ts';
import { $, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { porCuadro } from '../../../cimientos/piezas/renderer/pantalla.ts';
import type { MensajeDeAclaracion } from '../comun/aclaraciones.ts';

const CERCA = 40;

export const PENSANDO = 'Pensando…';

const caja = () => $('#aclaracion-mensajes')!;
let anotarLugar: GuardaLugar;

const leeLoUltimo = () => {
  const { scrollTop, clientHeight, scrollHeight } = caja();
  return scrollTop + clientHeight >= scrollHeight - CERCA;
};

export function irAlFinal(): void {
  caja().scrollTo({ top: caja().scrollHeight, behavior: 'instant' });
  anotarLugar();
}

/** Si se leía lo último, se sigue leyendo lo último. */
function siguiendo(cambiar: () => void): void {
  const seguia = leeLoUltimo();
  cambiar();
  if (seguia) irAlFinal();
}

function deLaPersona(texto: string, archivos: readonly string[] = []): HTMLElement {
  const burbuja = nuevaBurbuja('tuya', texto);
  burbuja.classList.add('tal-cual');
  if (archivos.length > 0) burbuja.append(chipsDe(archivos));
  return burbuja;
}

/** Lo que dice la aplicación o la persona. */
export function decir(
  clase: Exclude<ClaseDeBurbuja, 'suya'>,
  texto: string,
  archivos?: readonly string[],
): HTMLElement {
  const burbuja = clase === 'tuya' ? deLaPersona(texto, archivos) : nuevaBurbuja(clase, texto);
  caja().append(burbuja);
  irAlFinal();
  return burbuja;
}

export interface Respuesta {
  /** Llega otro pedazo. */
  sigue(pedazo: string): void;
  /** Ya está entera. */
  poner(texto: string): void;
}

/** `antes` es el mensaje que la sigue; sin él, va al final. */
export function nuevaRespuesta(antes: Node | null = null): Respuesta {
  const burbuja = nuevaBurbuja('suya');
  let texto = '';
  const copiar = filaCopiar(() => paraCopiar(comoSeVe(texto)));
  siguiendo(() => {
    for (const suyo of [burbuja, copiar]) caja().insertBefore(suyo, antes);
  });
  const pintar = () => siguiendo(() => formatear(burbuja, texto));
  const alRato = porCuadro(pintar);
  return {
    sigue(pedazo) {
      texto += pedazo;
      alRato();
    },
    poner(entero) {
      texto = entero;
      pintar();
    },
  };
}

/** Lo que ya se había dicho, arriba de lo que se haya escrito mientras llegaba. */
export function ponerLoDicho(dichos: readonly MensajeDeAclaracion[]): void {
  const antes = caja().firstChild;
  enLote(() => {
    for (const { quien, texto, archivos } of dichos)
      if (quien === 'suya') nuevaRespuesta(antes).poner(texto);
      else caja().insertBefore(deLaPersona(texto, archivos), antes);
  });
  irAlFinal();
}

const espera = nodo('p', 'platica-espera');

export const laEspera = (): string | null => (espera.isConnected ? espera.textContent : null);

/** Bajo el último mensaje, qué hace el asistente mientras no se le ve escribir; con null, nada. */
export function ponerEspera(que: string | null): void {
  if (laEspera() === que) return;
  espera.textContent = que;
  siguiendo(() => (que ? caja().append(espera) : espera.remove()));
}

export const vaciar = (): void => caja().replaceChildren();

export function iniciarMensajes(): void {
  anotarLugar = guardarLugar(caja());
  caja().addEventListener('scroll', () => anotarLugar(), { passive: true });
}
