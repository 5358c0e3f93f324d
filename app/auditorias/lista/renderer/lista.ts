// Las auditorías de esta compu en la barra lateral: dónde se está y a cuál se puede ir.

import { despacho } from '../../../cimientos/marco/renderer/despacho.ts';
import { mostrar } from '../../../cimientos/marco/renderer/vistas.ts';
import type {
  ListaDeAuditorias,
  RenglonDeAuditoria,
} from '../../../cimientos/nucleo/comun/registros.ts';
import {
  anioDe,
  anios,
  archivada,
  delAnio,
  type OpcionAnio,
  TODOS,
} from '../../../cimientos/panel/comun/navegar.ts';
import { pintarOpciones } from '../../../cimientos/piezas/renderer/campos/opciones.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import { noSePudo } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { carpetaDe, partesDe } from '../../../cimientos/puente/comun/trabajo.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { paraDistinguirla } from '../comun/renglon.ts';
import { elegirAuditoria } from './cambio.ts';
import { renglonDe } from './renglon.ts';

/** La última que llegó. */
export let ultimaLista: ListaDeAuditorias<Trabajo> = { actual: null, auditorias: [] };

/** El año de esa auditoría, si se trabaja en otro, aunque éste ya tenga cerrado su legajo: su chat es el mismo. */
export function enCualAno(trabajo: Trabajo): string | null {
  const { carpeta, ejercicio } = partesDe(trabajo);
  const enOtro = ultimaLista.auditorias.some(
    una =>
      !archivada(una) &&
      carpetaDe(una.trabajo) === carpeta &&
      una.ejercicio &&
      una.ejercicio !== ejercicio,
  );
  return enOtro ? ejercicio : null;
}

/** El año que escogió la persona; vale mientras la página esté abierta. */
let anioEscogido: string | null = null;

/** El que se ve ahora; «todos» si no hay de dónde escoger. */
export let anioALaVista: string = TODOS;

const alListar: ((lista: ListaDeAuditorias<Trabajo>) => void)[] = [];

/** Corre cada vez que llega la lista. */
export const alListarAuditorias = (f: (lista: ListaDeAuditorias<Trabajo>) => void): void =>
  void alListar.push(f);

export const enElDespacho = () => despacho?.enPantalla() ?? false;

/** Los renglones pintados, para no tocar los que quedaron igual. */
const pintados = new Map<string, { firma: string; renglon: HTMLLIElement }>();

function renglones(auditorias: readonly RenglonDeAuditoria[]): HTMLLIElement[] {
  const { actual } = ultimaLista;
  const nombres = new Set(ultimaLista.auditorias.map(({ empresa }) => empresa));
  const perdida = auditorias.find(una => !una.existe);
  return auditorias.map(una => {
    const abierta = una.trabajo === actual;
    const como = {
      nombre: paraDistinguirla(una.empresa, nombres),
      abierta,
      actual: abierta && !enElDespacho(),
      primeraPerdida: una === perdida && !archivada(una),
    };
    const firma = JSON.stringify([una, como]);
    const antes = pintados.get(una.trabajo);
    if (antes?.firma === firma) return antes.renglon;
    const renglon = renglonDe(una, como, quitar, quitarAno);
    pintados.set(una.trabajo, { firma, renglon });
    return renglon;
  });
}

/** Cambia sólo lo que cambió: lo que la persona tenía con el foco lo conserva. */
function ponerRenglones(lista: HTMLElement, nuevos: readonly HTMLLIElement[]): void {
  const antes = [...lista.children];
  if (antes.length === nuevos.length && nuevos.every((renglon, i) => renglon === antes[i])) return;
  const enfocado = document.activeElement;
  const lugar = antes.findIndex(renglon => renglon.contains(enfocado));
  lista.replaceChildren(...nuevos);
  if (lugar < 0) return;
  const suyo = enfocado?.isConnected ? (enfocado as HTMLElement) : null;
  (suyo ?? nuevos[lugar]?.querySelector('button'))?.focus({ preventScroll: true });
}

export function pintarSelectorAnio(
  { opciones, sale }: { opciones: readonly OpcionAnio[]; sale: boolean },
  anio: string,
): void {
  const selector = $('#selector-anio')!;
  ponerOculto(selector, !sale);
  const valores = [...selector.children].map(boton => (boton as HTMLElement).dataset.valor);
  const iguales = valores.join() === opciones.map(({ valor }) => valor).join();
  if (!sale || !iguales) selector.replaceChildren();
  if (!sale) return;
  pintarOpciones(selector, opciones, anio, valor => {
    anioEscogido = valor;
    pintarLista();
    if (enElDespacho()) despacho!.pintar();
  });
}

export function abrirArchivadas(si: boolean): void {
  $('#archivadas-boton')!.ariaExpanded = String(si);
  ponerOculto($('#auditorias-archivadas')!, !si);
}

/** La que se ve, si ya está archivada: su grupo se abre una vez, y la persona lo puede cerrar. */
let archivadaQueSeVe: string | null = null;

/** Otra vez la lista y los años que se ofrecen, sin preguntar nada. */
export function pintarLista(): void {
  const { actual, auditorias } = ultimaLista;
  // La de ejemplo no es trabajo: al abrirla, las demás siguen a la vista.
  const deAnios = anios(
    auditorias.filter(({ prueba }) => !prueba),
    [...auditorias.filter(({ prueba }) => prueba), ...(despacho?.filas() ?? [])],
  );
  const { opciones, deEntrada, sale } = deAnios;
  const escogido = opciones.find(({ valor }) => valor === anioEscogido)?.valor ?? deEntrada;
  const anio = sale ? escogido : TODOS;
  anioALaVista = anio;
  pintarSelectorAnio(deAnios, anio);

  const seVen = auditorias.filter(
    una =>
      anio === TODOS ||
      anioDe(una) === anio ||
      !una.existe ||
      una.falla ||
      (una.trabajo === actual && !enElDespacho()),
  );
  const { vivas, archivadas } = delAnio(seVen, TODOS);
  const siguen = new Set<string>(seVen.map(una => una.trabajo));
  for (const trabajo of pintados.keys()) if (!siguen.has(trabajo)) pintados.delete(trabajo);
  ponerRenglones($('#auditorias')!, renglones(vivas));
  ponerRenglones($('#auditorias-archivadas')!, renglones(archivadas));
  ponerOculto($('#archivadas-lateral')!, archivadas.length === 0);
  const seVe = archivadas.some(una => una.trabajo === actual) && !enElDespacho() ? actual : null;
  if (seVe && seVe !== archivadaQueSeVe) abrirArchivadas(true);
  archivadaQueSeVe = seVe;
  ponerTexto(
    $('#archivadas-cuenta')!,
    archivadas.length ? `${archivadas.length} con su legajo cerrado` : '',
  );
}

function recibir(lista: ListaDeAuditorias<Trabajo>): void {
  ultimaLista = lista;
  ponerTexto($('#aviso-auditorias')!, lista.aviso ?? '');
  ponerOculto($('#aviso-auditorias')!, !lista.aviso);
  pintarLista();
  for (const f of alListar) f(lista);
}

/** El panel ya enseña otra: la lista la marca sin esperar a que se lea de nuevo. */
export function marcarLaQueSeVe(actual: Trabajo): void {
  const esta = ultimaLista.auditorias.some(una => una.trabajo === actual);
  if (!esta || actual === ultimaLista.actual) return;
  ultimaLista = { ...ultimaLista, actual };
  pintarLista();
}

export async function pintarAuditorias(): Promise<void> {
  recibir(await varemo.auditorias());
}

/** Se sigue en otro de sus años, si tiene. */
async function quitarAno(trabajo: Trabajo): Promise<void> {
  const dicho = await varemo.quitarAno(trabajo);
  // Antes de decir por qué no se pudo: si ya no se ofrece quitarla, la pregunta se va y se dice en el chat.
  await pintarAuditorias();
  if ('error' in dicho) throw noSePudo(dicho.error);
  const suyas = ultimaLista.auditorias.filter(
    una => carpetaDe(una.trabajo) === carpetaDe(trabajo) && una.trabajo !== trabajo,
  );
  if (suyas[0]) await elegirAuditoria(suyas[0], false);
  else alQuitar();
}

async function quitar(trabajo: Trabajo): Promise<void> {
  recibir(await varemo.quitarAuditoria(trabajo));
  alQuitar();
}

function alQuitar(): void {
  mostrar('asistente');
  const sigue = $('#auditorias .actual') ?? $('#auditorias button') ?? $('#buscar-boton');
  sigue?.focus({ preventScroll: true });
}
