// Lo que sostiene a «La calidad del despacho»: su registro a la vista, lo que se manda, lo que la persona dejó abierto
// y el único botón principal.

import { traer } from '../../../cimientos/piezas/renderer/desplazar.ts';
import {
  type Parte,
  ponerParte,
  resumenDeParte,
} from '../../../cimientos/piezas/renderer/hojas/partes.ts';
import { nodo, type Quiza } from '../../../cimientos/piezas/renderer/nodo.ts';
import {
  type PanelDePregunta,
  ponerPanel,
} from '../../../cimientos/piezas/renderer/pregunta/panel.ts';
import { noSePudo } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { nadaTieneElFoco, seEnfoca } from '../../../cimientos/piezas/renderer/teclado/lugar.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import {
  revisarEsperaCuenta,
  yaConfirmoSuIndependencia,
} from '../../../despacho/cuenta/renderer/espera.ts';
import { leerRenglon } from '../../../despacho/cuenta/renderer/hoja.ts';
import type { FirmQuality, FirmQualityChange } from '../comun/puente.ts';

export type Bloque = (datos: FirmQuality) => Quiza<HTMLElement>;

const INTRODUCCION =
  'Lo que la norma de gestión de calidad le pide a tu despacho, no a cada auditoría. Sin datos de tus clientes; lo ve todo el despacho, y cada cosa la hace quien responde de ella (y mientras nadie, el titular).';

/** Los pliegues que la persona abrió o cerró: siguen así aunque la parte se pinte otra vez. */
export const abiertos = new Map<string, boolean>();

/** La parte de la hoja abierta; cada vez que la hoja se arma hay otra. */
let parte: Parte | null = null;
let datos: FirmQuality | null = null;
let bloques: readonly Bloque[] = [];

/** El bloque donde la nube ya dijo otra cosa, mientras se contesta una pregunta; vacío si es en cualquiera. */
let porPintar: string | null = null;

/** El renglón que la persona acaba de anotar o de cambiar: pudo pasar después de los primeros de su lista. */
let reciente = '';

export function estrenar(nueva: Parte, suyos: readonly Bloque[]): void {
  [parte, datos, bloques, porPintar, reciente] = [nueva, null, suyos, null, ''];
}

/** Lo que contesta un cambio es más nuevo que lo que se estaba leyendo. */
export const esperaLeerse = (suya: Parte): boolean => suya === parte && !datos;

export const renglonDe = (id: string): HTMLElement | null =>
  parte?.querySelector<HTMLElement>(`.calidad-fila[data-id="${CSS.escape(id)}"]`) ?? null;

/** Lo que se acaba de cambiar, y donde se escribe, no se guarda con los demás de su lista. */
export const seQueda = (id: string): boolean =>
  id === reciente || Boolean(renglonDe(id)?.querySelector('.calidad-caja'));

/** El registro como está a la vista: lo pudo cambiar alguien más con la caja abierta. */
export const alDia = (): FirmQuality => datos!;

const resumen = ({ matriz, independencia, inspecciones }: FirmQuality) =>
  [
    matriz.estado === 'por_revisar' && 'Matriz por revisar',
    matriz.estado === 'sin_aprobar' && 'Matriz por aprobar',
    !independencia.mia && 'Tu independencia, por confirmar',
    inspecciones.some(({ mia, concluida }) => mia && !concluida) && 'Inspección por hacer',
  ].flatMap(texto => (texto ? [{ texto, tono: 'espera' }] : []));

/** De los botones con prioridad, el primero de la más baja; ninguno mientras se contesta una caja. */
export function elegirPrincipal(): void {
  const botones = [...(parte?.querySelectorAll<HTMLElement>('[data-prioridad]') ?? [])];
  const [primero] = parte?.querySelector('.pregunta-quita')
    ? []
    : botones.toSorted((a, b) => Number(a.dataset.prioridad) - Number(b.dataset.prioridad));
  for (const boton of botones) {
    boton.classList.toggle('boton-acento', boton === primero);
    boton.classList.toggle('boton-vidrio', boton !== primero);
  }
}

/** Lo que se escribe en otra caja no se pierde: pasa, como está, a su lugar en lo recién pintado. */
function conservarCajas(suya: Parte): () => void {
  const foco = document.activeElement as HTMLElement | null;
  const cajas = [...suya.querySelectorAll<HTMLElement>('.calidad-caja')]
    .filter(caja => !caja.querySelector('.hoja-acciones > .boton-acento:disabled'))
    .map(caja => {
      const { id } = caja.parentElement!.dataset;
      const { bloque } = caja.closest<HTMLElement>('[data-bloque]')!.dataset;
      const renglon = id ? ` [data-id="${CSS.escape(id)}"]` : '';
      return { caja, donde: `[data-bloque="${bloque}"]${renglon}` };
    });
  return () => {
    for (const { caja, donde } of cajas) {
      const lugar = suya.querySelector(donde);
      lugar?.append(caja);
      const botones = lugar?.querySelector<HTMLElement>(':scope > .botones-tarjeta') ?? null;
      ponerPanel(caja.querySelector<PanelDePregunta>('.pregunta-quita')!, caja, botones);
      if (caja.contains(foco)) foco!.focus({ preventScroll: true });
    }
  };
}

const seManda = (una: Element) => una.querySelector('.boton-acento:disabled') !== null;

/** `clave` es lo que se acaba de cambiar: un bloque, o un pliegue que se queda abierto. */
export function pintar(nuevos: FirmQuality | null = datos, clave = ''): void {
  [datos, porPintar] = [nuevos, null];
  if (!parte || !datos) return;
  if (clave) abiertos.set(clave, true);
  const suyos = datos;
  const regresarCajas = conservarCajas(parte);
  ponerParte(parte, nodo('p', 'nota', INTRODUCCION), ...bloques.map(uno => uno(suyos)));
  regresarCajas();
  resumenDeParte(parte, resumen(suyos));
  elegirPrincipal();
  const bloque =
    clave && parte.querySelector<HTMLElement>(`[data-bloque="${clave.split(':')[0]}"]`);
  // A quien ya está en otra cosa no se le mueve la página.
  if (!bloque || !nadaTieneElFoco()) return;
  // Son decenas de riesgos: se sigue desde el que se guardó.
  const renglon = renglonDe(reciente);
  const suyo = renglon?.querySelector<HTMLElement>(':scope > .botones-tarjeta button');
  (suyo && seEnfoca(suyo) ? suyo : bloque).focus({ preventScroll: true });
  // En el acto: si apenas se desliza, la pregunta que se cierra deja la página donde estaba.
  traer(renglon ?? bloque);
}

/** Lo que se está contestando sin una caja se perdería al pintar. */
const sinCaja = () =>
  [...(parte?.querySelectorAll('.pregunta-quita, .calidad-elegir:focus-within') ?? [])].filter(
    una => !una.closest('.calidad-caja'),
  );

/** Espera a que se cierre lo que se perdería. */
export function pintarLoNuevo(): void {
  const cajas = [...(parte?.querySelectorAll('.calidad-caja') ?? [])];
  if (porPintar !== null && sinCaja().length === 0 && !cajas.some(seManda))
    pintar(datos, porPintar);
}

/**
 * Cuántas veces está ahí lo que la persona escribió, sin contar lo que dice igual de otra cosa; sin nada escrito, mandarlo
 * otra vez deja lo mismo.
 */
function vecesEscrito(pedido: FirmQualityChange, ahi: FirmQuality | null): number {
  const { id, texto, tema, causa, fundamento, conclusion } = pedido as Record<string, unknown>;
  const suyo = texto || causa || fundamento || conclusion || tema;
  const renglones = ahi ? [...ahi.amenazas, ...ahi.deficiencias, ...ahi.inspecciones] : [];
  const donde = id ? renglones.find(uno => uno.id === id) : ahi;
  return suyo && donde ? JSON.stringify(donde).split(JSON.stringify(suyo)).length : 0;
}

const renglonesDe = ({ amenazas, consultas, deficiencias, matriz }: FirmQuality) =>
  [
    ...amenazas,
    ...consultas,
    ...deficiencias,
    ...matriz.componentes.flatMap(({ riesgos }) => riesgos),
  ].map(({ id }) => id);

/** El renglón del que habla lo que se mandó o, si no es de ninguno, el que no estaba. */
function suRenglon(pedido: FirmQualityChange, antes: FirmQuality | null, hay: FirmQuality): string {
  if ('id' in pedido) return pedido.id;
  if ('riesgo' in pedido) return pedido.riesgo;
  const estaban = new Set(antes && renglonesDe(antes));
  return renglonesDe(hay).findLast(id => !estaban.has(id)) ?? '';
}

async function leerOtraVez(): Promise<FirmQuality | null> {
  const leida = await varemo.calidadDespacho().catch(() => null);
  return leida && 'datos' in leida ? leida.datos : null;
}

/** La cambió algo que se hizo en otra parte de la hoja: quién es la gente, y quién responde de qué. */
export async function ponerAlDia(): Promise<void> {
  const antes = datos;
  const hay = await leerOtraVez();
  if (!hay || !antes || datos !== antes) return;
  if (JSON.stringify(hay) === JSON.stringify(antes)) return;
  [datos, porPintar] = [hay, porPintar ?? ''];
  pintarLoNuevo();
}

/** Lo que además espera de la persona en otros lados. */
const ESPERAN: ReadonlySet<FirmQualityChange['tipo']> = new Set([
  ...(['independencia', 'inspeccion_asignar', 'inspeccion_concluir', 'evaluacion'] as const),
  ...(['amenaza', 'amenaza_decidir'] as const),
]);

/** De lo que no se supo si quedó, cuántas veces estaba antes de mandarlo. */
const sinSaberse = new Map<string, number>();

/** Lo anota en la nube y pinta lo que ella contesta; si no se pudo, la caja sigue abierta y dice por qué. */
export async function mandar(pedido: FirmQualityChange, clave: string): Promise<void> {
  const antes = datos;
  const cual = JSON.stringify(pedido);
  const estaba = sinSaberse.get(cual) ?? vecesEscrito(pedido, antes);
  // Una nube lenta pudo anotarlo y no alcanzar a decirlo: mandado otra vez quedaría doble.
  const siQuedo = (ahi: FirmQuality | null) => (vecesEscrito(pedido, ahi) > estaba ? ahi : null);
  const yaEstaba = sinSaberse.has(cual) ? siQuedo(await leerOtraVez()) : null;
  const hecho = yaEstaba ? null : await varemo.calidadMandar(pedido).catch(() => null);
  const contesto = hecho && 'datos' in hecho ? hecho.datos : yaEstaba;
  const hay = contesto ?? (await leerOtraVez());
  if (!hay || !(contesto || siQuedo(hay))) {
    sinSaberse.set(cual, estaba);
    // Si fue porque alguien más la cambió, la persona ve lo que hay ahora.
    if (hay && datos === antes && JSON.stringify(hay) !== JSON.stringify(antes)) {
      [datos, porPintar, reciente] = [hay, clave, ''];
      setTimeout(pintarLoNuevo);
    }
    const porque = hecho && 'error' in hecho && hecho.error;
    throw noSePudo(porque || 'No se pudo guardar; intenta otra vez.');
  }
  sinSaberse.delete(cual);
  [datos, porPintar, reciente] = [hay, clave, suRenglon(pedido, antes, hay)];
  // Con una nube lenta, la persona ya puede estar leyendo otra pregunta.
  if (sinCaja().every(seManda)) pintar(datos, clave);
  if (!ESPERAN.has(pedido.tipo)) return;
  if (pedido.tipo === 'independencia') yaConfirmoSuIndependencia();
  else void revisarEsperaCuenta();
  void leerRenglon();
}
