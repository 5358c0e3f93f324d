// Entrar a las auditorías del despacho, abrir la copia de una y salir.
import { pintarLoDeLaPersona } from '../../../agenda/teespera/renderer/teespera.ts';
import { elegirAuditoria, irALaPerdida } from '../../../auditorias/lista/renderer/cambio.ts';
import { pintarAuditorias } from '../../../auditorias/lista/renderer/lista.ts';
import type { Resultado } from '../../../cimientos/buscar/renderer/fuentes.ts';
import { buscarAlLlegar } from '../../../cimientos/buscar/renderer/hoja.ts';
import { ponerDespacho } from '../../../cimientos/marco/renderer/despacho.ts';
import { pintarBotonLateral } from '../../../cimientos/marco/renderer/lateral.ts';
import { mostrar, vistaActual } from '../../../cimientos/marco/renderer/vistas.ts';
import { enDespacho, soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { laQueSeVe } from '../../../cimientos/panel/renderer/en_esta.ts';
import { conLaManoQuieta } from '../../../cimientos/panel/renderer/mano.ts';
import {
  dejarDespacho,
  pintarVisor,
  verDespacho,
} from '../../../cimientos/panel/renderer/visor.ts';
import { ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { desplazarA } from '../../../cimientos/piezas/renderer/desplazar.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import { enPantalla } from '../../../cimientos/piezas/renderer/pantalla.ts';
import { cerrarTodo } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { alCambiarDecisiones, refrescarDecisiones } from '../../decisiones/renderer/mias.ts';
import type { CopiesTable, CopiesTableRow } from '../comun/registros.ts';
import { NO_SE_TRAJERON } from '../comun/tabla.ts';
import { type DeDonde, tabla } from './estado.ts';
import {
  decirEnElDespacho,
  iniciarPintar,
  pintarDespacho,
  ponerLoQueHace,
  ponerTiempos,
  yaNoSeMira,
} from './pintar.ts';
import { pintarTitulo } from './titulo.ts';
import { vecinosDelDespacho } from './vecinos.ts';

const MINUTO = 60_000;
/** Al entrar y no haber ninguna, las compus pueden estar apenas mandando su copia: unas veces se revisa más seguido. */
const PRONTO = 15_000;
const VECES = 8;
let prontas = 0;
const NO_SE_ABRIO = 'No se pudo abrir su copia: vuelve a intentarlo en un momento.';
const SIN_TABLA: CopiesTable = {
  estado: 'error',
  nota: `${NO_SE_TRAJERON}.`,
  filas: [],
  sin: [],
};

/** De dónde se abrió la copia que se ve. */
export let filaVista: DeDonde | null = null;

/** Cada entrada, salida o copia que se abre deja atrás a la copia que venía: lo que tarde ya no se pinta. */
let vez = 0;
/** De las tablas que se piden, vale la última. */
let pedida = 0;

export const seVeLaLista = (): boolean => enDespacho && !soloVer;
/** Con otra pantalla encima, la lista la espera; pero a quien se fue no se le abre nada. */
export const sigueEnLaLista = (): boolean => seVeLaLista() && vistaActual === 'asistente';
const arriba = () => desplazarA($('#visor')!, 0);

/** Lo que tenía el foco se acaba de esconder: con el teclado se sigue desde ahí. */
function seguirEn(elemento: HTMLElement | null | undefined): void {
  const suyo = document.activeElement;
  if (!suyo || suyo === document.body || !enPantalla(suyo))
    elemento?.focus({ preventScroll: true });
}

const renglonDe = ({ clave }: DeDonde): HTMLElement | undefined =>
  [...document.querySelectorAll<HTMLElement>('.fila-despacho')].find(
    ({ dataset }) => dataset.clave === clave,
  );

function marcarEntrada(si: boolean): void {
  const entrada = $('#del-despacho')!;
  entrada.classList.toggle('actual', si);
  entrada.ariaCurrent = si ? 'true' : null;
}

/** `alLlegar` recibe la tabla si es la última que se pidió. */
async function traerTabla(
  forzar: boolean,
  alLlegar: (t: CopiesTable) => void,
): Promise<CopiesTable> {
  pedida += 1;
  const esta = pedida;
  const t = await varemo.vistas({ forzar }).catch(() => SIN_TABLA);
  if (esta !== pedida) return t;
  alLlegar(t);
  $('#despacho-tabla')!.ariaBusy = null;
  return t;
}

/** Lo que decía la lista cuando por eso no se abrió una copia. */
let porQueNo = '';

/** A quien ya va a picar una auditoría no se le mueven: abriría la de junto. */
function ponerTabla(t: CopiesTable): void {
  const esta = pedida;
  conLaManoQuieta(() => {
    if (esta !== pedida) return;
    tabla.ultima = t.estado === 'ok' ? t : null;
    if (tabla.ultima && tabla.aviso === porQueNo) tabla.aviso = '';
    if (seVeLaLista()) pintarDespacho(t);
  });
}

export async function abrirDespacho({ forzar = false } = {}): Promise<CopiesTable> {
  vez += 1;
  if (!seVeLaLista()) arriba();
  const venia = filaVista;
  filaVista = null;
  prontas = VECES;
  tabla.aviso = '';
  verDespacho();
  pintarLoDeLaPersona();
  void varemo.cerrarVista().catch(() => {});
  if (vistaActual !== 'asistente') mostrar('asistente');
  ponerOculto($('#despacho')!, false);
  pintarBotonLateral();
  pintarTitulo();
  void pintarAuditorias().catch(() => {});
  marcarEntrada(true);
  $('#despacho-tabla')!.ariaBusy = 'true';
  pintarDespacho(tabla.ultima);
  if (venia) seguirEn(renglonDe(venia));
  void vecinosDelDespacho.refrescarAgenda?.(forzar);
  void refrescarDecisiones(true);
  return traerTabla(forzar, ponerTabla);
}

/** Abre la copia de esa auditoría; sin decir de cuál compu, la más nueva. Contesta si quedó a la vista. */
export async function abrirVistaDe(f: DeDonde, compu = f.compus[0]?.compu): Promise<boolean> {
  vez += 1;
  const esta = vez;
  const { empresa, ejercicio } = f;
  const suya = renglonDe(f);
  if (suya) suya.ariaBusy = 'true';
  const registro = await varemo
    .abrirVista({ empresa, ejercicio, compu: compu ?? null })
    .catch(() => null);
  if (suya) suya.ariaBusy = null;
  if (esta !== vez) return false;
  if (!registro) {
    // Desde otra copia, la frase no se vería.
    if (soloVer) void abrirDespacho();
    decirEnElDespacho(NO_SE_ABRIO);
    return false;
  }
  filaVista = f;
  ponerOculto($('#despacho')!, true);
  cerrarTodo();
  pintarVisor(registro);
  arriba();
  seguirEn($('#solo-ver-volver'));
  return true;
}

/** De la auditoría que se ve, la copia que mandó esa compu. Contesta si quedó a la vista. */
export async function abrirLaCopiaDe(compu: string): Promise<boolean> {
  if (filaVista) return abrirVistaDe(filaVista, compu);
  const trabajo = laQueSeVe();
  const { estado, filas, nota } = await abrirDespacho();
  // Se fue a otra parte mientras llegaba la lista.
  if (!sigueEnLaLista()) return false;
  const suya = filas.find(una => una.trabajo === trabajo);
  if (suya) return abrirVistaDe(suya, compu);
  // Con la copia apagada, intentarlo otra vez no la abre.
  porQueNo = (estado !== 'ok' && nota) || '';
  decirEnElDespacho(porQueNo || NO_SE_ABRIO);
  return false;
}

/** Entra a una que vive en esta compu; contesta false si ya no está. */
async function irALaDeEstaCompu(trabajo: Trabajo | null): Promise<boolean> {
  vez += 1;
  const esta = vez;
  const { actual, auditorias } = await varemo.auditorias();
  const suya = auditorias.find(una => una.trabajo === trabajo);
  if (!suya) return false;
  // Si mientras picó otra cosa, vale la última.
  if (esta === vez) await elegirAuditoria(suya, false, suya.trabajo === actual);
  return true;
}

/** La que vive en esta compu se abre de verdad, nunca su copia. */
async function abrirLaDeEstaCompu(fila: CopiesTableRow): Promise<boolean> {
  if (await irALaDeEstaCompu(fila.trabajo)) return !enDespacho;
  return !fila.error && abrirVistaDe(fila);
}

/** Desde otra lista de la misma pantalla; contesta false sólo si vivía en esta compu y ya no está. */
export async function abrirDesdeOtraLista(
  cual: { trabajo: Trabajo } | { empresa: string; ejercicio: string; compu: string },
): Promise<boolean> {
  if ('trabajo' in cual) {
    if (await irALaDeEstaCompu(cual.trabajo)) return true;
    // Si no se encuentra su carpeta sigue en la lista: ahí se busca.
    await pintarAuditorias();
    return irALaPerdida(cual.trabajo);
  }
  const { compu, empresa, ejercicio } = cual;
  const suyas = tabla.filas.filter(
    una => una.empresa === empresa && String(una.ejercicio) === String(ejercicio),
  );
  // Si ya la lleva otra compu, la suya es la de su equipo.
  const suya = suyas.find(({ compus }) => compus.some(una => una.compu === compu)) ?? suyas[0];
  await abrirVistaDe(suya ?? { empresa, ejercicio, compus: [{ compu }] }, compu);
  return true;
}

export const abrirFila = (fila: CopiesTableRow): Promise<boolean> =>
  fila.trabajo ? abrirLaDeEstaCompu(fila) : abrirVistaDe(fila);

/** Cuándo se trajeron para buscar en ellas: otra compu pudo empezar una después. */
let traidas = Number.NEGATIVE_INFINITY;

function traerParaBuscar(): void {
  const sirven = tabla.ultima && performance.now() - traidas < MINUTO;
  if (sirven || seVeLaLista() || $('#del-despacho-lateral')!.hidden) return;
  traidas = performance.now();
  const llegan = traerTabla(false, t => {
    if (t.estado === 'ok') tabla.ultima = t;
  });
  void buscarAlLlegar(llegan.then(() => tabla.ultima !== null));
}

/**
 * Las que llevan otras compus, para hallarlas desde cualquier pantalla. Quien no las está viendo puede no tener las de
 * hoy: se piden, y se agregan al llegar.
 */
export function copiasParaBuscar(): Resultado[] {
  traerParaBuscar();
  return (tabla.ultima?.filas ?? tabla.filas)
    .filter(({ error, trabajo }) => !error && !trabajo)
    .map(fila => ({
      titulo: fila.titulo,
      detalle: fila.lleva,
      ir() {
        if (!enDespacho) void abrirDespacho();
        return abrirVistaDe(fila);
      },
    }));
}

export function salirDelDespacho(): void {
  vez += 1;
  if (!enDespacho) return;
  filaVista = null;
  cerrarTodo();
  dejarDespacho();
  yaNoSeMira();
  void varemo.cerrarVista().catch(() => {});
  ponerOculto($('#despacho')!, true);
  pintarBotonLateral();
  marcarEntrada(false);
  void pintarAuditorias().catch(() => {});
  arriba();
}

/**
 * Cada minuto, con lo que ya se bajó: el renglón que sólo cambió con el reloj no se hace otra vez. También mientras se ve una
 * copia: al volver, la lista ya dice lo de ahora.
 */
export async function vueltaDelDespachoQuieto(): Promise<void> {
  if (!enDespacho || document.visibilityState !== 'visible') return;
  // La que ya viene no se queda sin su respuesta.
  if ($('#despacho-tabla')!.ariaBusy) return;
  if (tabla.filas.length === 0) {
    if (!seVeLaLista()) return;
    await traerTabla(true, t => t.estado !== 'error' && ponerTabla(t));
    return;
  }
  const esta = pedida;
  const t = await varemo.vistasAlDia().catch(() => null);
  // Una falla de paso no quita lo que se está viendo.
  if (t && t.estado !== 'error' && esta === pedida && enDespacho) ponerTabla(t);
}

export function pintarTiempoDespacho(t: Pick<CopiesTable, 'filas'> | null): void {
  if (t?.filas) ponerTiempos($('#despacho-tabla')!, t.filas);
}

export function iniciarDespacho(): void {
  iniciarPintar();
  ponerLoQueHace({
    laDeEstaCompu: abrirLaDeEstaCompu,
    laCopia: abrirVistaDe,
    volverARevisar: () => abrirDespacho({ forzar: true }),
  });
  ponerDespacho({
    enPantalla: () => enDespacho,
    salir: salirDelDespacho,
    // Las de esta compu ya cuentan en su lista.
    filas: () => tabla.filas.filter(({ trabajo }) => !trabajo),
    pintar: () => {
      if (seVeLaLista() && tabla.ultima) pintarDespacho(tabla.ultima);
    },
  });
  $('#del-despacho')!.addEventListener('click', () => void abrirDespacho({ forzar: true }));
  $('#despacho-primera-alta')!.addEventListener('click', () => $('#nueva-auditoria')!.click());
  varemo.alCopias(() => seVeLaLista() && void traerTabla(false, ponerTabla));
  // Lo que se acaba de decidir en una copia ya no espera en su renglón.
  alCambiarDecisiones(() => void vueltaDelDespachoQuieto());
  setInterval(vueltaDelDespachoQuieto, MINUTO);
  setInterval(() => {
    if (tabla.filas.length === 0 && prontas-- > 0) void vueltaDelDespachoQuieto();
  }, PRONTO);
}
