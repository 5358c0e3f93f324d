// «Lo nuevo de Varemo»: qué versión tiene esta compu, si hay otra, y lo que cambió en cada una.

import { noSeAbrio } from '../../../cimientos/piezas/renderer/botones/abrir.ts';
import { ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { type Hoja, hojaDe } from '../../../cimientos/piezas/renderer/hojas/hoja.ts';
import { bloqueCuenta } from '../../../cimientos/piezas/renderer/hojas/partes.ts';
import { $, boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import {
  noSePudo,
  preguntaDe,
  preguntaEn,
} from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { EntradaDeLoNuevo, VersionState, WhatsNewView } from '../comun/registros.ts';
import { alPintarVersion } from './estado.ts';
import { abrirLetrero, reiniciar } from './letrero.ts';
import { renglonDe } from './novedades.ts';

const TITULO = 'Lo que cambió';
const NO_SE_PUDO = 'No se pudo leer lo nuevo.';

let hoja: Hoja;
/** Lo que se ve en ella: lo que cambió, y qué se dijo de la versión. */
let cambio: HTMLElement;
let dicho = '';

const notaChica = (texto: string) => nodo('p', 'nota chica', texto);

function botonDe({ boton: texto, accion }: VersionState): HTMLElement[] {
  // Todavía no hay qué picar: dice por qué.
  if (texto && !accion) return [notaChica(texto)];
  if (!texto || (accion !== 'descargar' && accion !== 'reabrir')) return [];
  const fila = nodo('div', 'bloque-botones');
  const lugar = nodo('div');
  const reabrir = async () => {
    const dicho = await reiniciar('reabrir');
    if ('error' in dicho) throw noSePudo(dicho.error);
    // Algo empezó a trabajar: el letrero ofrece esperarlo.
    abrirLetrero();
    return true;
  };
  const suyo = boton('boton-acento', texto, async () => {
    if (accion === 'reabrir')
      return preguntaEn(lugar, preguntaDe('reabrirVaremo', { boton: texto }), reabrir, {
        reemplaza: fila,
      });
    const seAbrio = await varemo.accionVersion('descargar').catch(() => false);
    if (seAbrio !== true) noSeAbrio(suyo, 'No se pudo abrir su página; intenta otra vez.');
    return null;
  });
  return [con(fila, suyo), lugar];
}

const laNueva = (estado: VersionState): HTMLElement =>
  bloqueCuenta(
    estado.estado === 'obligatoria' ? 'Actualiza Varemo' : 'Hay una versión nueva',
    nodo('p', 'nota', estado.aviso!),
    estado.notas && notaChica(estado.notas),
    ...botonDe(estado),
  );

function queVersion({ actual, estado, canal }: VersionState): HTMLElement {
  const dice = `Tu compu tiene Varemo ${actual}${estado === 'al_dia' ? ', la versión más nueva' : ''}.`;
  const pruebas =
    canal === 'pruebas'
      ? ' Tu despacho recibe cada versión antes que los demás, para probarla.'
      : '';
  return Object.assign(nodo('p', 'nota', dice + pruebas), { id: 'lonuevo-version' });
}

function entrada({ tuya, folios, fecha, version, ...novedad }: EntradaDeLoNuevo): HTMLElement {
  const pediste = ['Lo pediste tú', folios.join(', ')].filter(Boolean).join(' · ');
  const detalle = [fecha, version && `versión ${version}`].filter(Boolean).join(' · ');
  return renglonDe(novedad, tuya && pastillas([{ texto: pediste, tono: 'ok' }]), detalle);
}

function loQueCambio(vista: WhatsNewView): HTMLElement {
  if ('entradas' in vista) return con(nodo('ul', 'lonuevo-lista'), ...vista.entradas.map(entrada));
  return notaChica(('nota' in vista ? vista.nota : vista.error) || NO_SE_PUDO);
}

/** Si de la versión se dice lo mismo, su botón no se mueve. */
function pintar(estado: VersionState | null, nuevo = cambio): void {
  const dice = JSON.stringify([estado?.actual, estado?.estado, estado?.aviso, estado?.boton]);
  if (dice === dicho && cambio.isConnected) {
    if (nuevo !== cambio) cambio.replaceWith(nuevo);
  } else
    $('#lonuevo-cuerpo')!.replaceChildren(
      ...(estado?.aviso ? [laNueva(estado)] : []),
      bloqueCuenta(TITULO, estado?.actual && queVersion(estado), nuevo),
    );
  [dicho, cambio] = [dice, nuevo];
}

/** Acabó de bajarse, o ya hace falta. Lo que se esté preguntando se contesta antes. */
function ponerAlDia(estado: VersionState | null): void {
  if (estado && !$('#lonuevo')!.hidden && !$('#lonuevo .pregunta-quita')) pintar(estado);
}

export async function abrirLoNuevo(): Promise<void> {
  const laDeHoy = () => varemo.version().catch(() => null);
  pintar(null, notaChica('Revisando…'));
  hoja.abrir();
  const vista = varemo.loNuevo().catch(() => ({ error: NO_SE_PUDO }));
  // Qué versión hay lo sabe esta compu: no espera a la nube.
  pintar(await laDeHoy(), notaChica('Revisando qué cambió…'));
  const leido = loQueCambio(await vista);
  // Al leerlo se le preguntó también qué versiones hay: pudo acabar de salir una, o de hacer falta.
  pintar(await laDeHoy(), leido);
}

export function iniciarLoNuevo(): void {
  hoja = hojaDe('lonuevo');
  alPintarVersion(ponerAlDia);
  const suyo = $('#lonuevo-boton')!;
  suyo.addEventListener('click', abrirLoNuevo);
  ponerOculto(suyo, false);
}
