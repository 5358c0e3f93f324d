// La conversación que se ve en la hoja: continuar una, empezar otra o dejarla para otro día.

import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { sinDespacho } from '../../../cimientos/panel/renderer/en_equipo.ts';
import { visor } from '../../../cimientos/panel/renderer/visor.ts';
import { ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import {
  botonConectarCuenta,
  cuentaClaudeFalta,
  FALTA_DE_LA_CUENTA,
} from '../../../compu/claude/renderer/falta.ts';
import type { ClarificationEntry } from '../comun/aclaraciones.ts';
import { type Asunto, claseDe, deQue, explica, notaDe, queEs } from '../comun/asunto.ts';
import { loQueQuedo } from '../comun/propuestas.ts';
import { pintarOtras } from './cabeza.ts';
import { preguntarLoPropuesto } from './confirmar.ts';
import { aclarando, type Platica, ponerPlatica } from './estado.ts';
import { decir, PENSANDO, ponerEspera, ponerLoDicho, vaciar } from './mensajes.ts';

export const NO_ABRIO = 'No se pudo abrir la plática: vuelve a intentarlo en un momento.';
const SIN_RESPUESTA = 'Lo último que escribiste se quedó sin respuesta: mándalo otra vez.';

/** Las que ya hubo de eso, la más reciente primero. */
const lasDe = async ({ asunto, trabajo }: Platica): Promise<ClarificationEntry[]> =>
  claseDe(asunto) === 'distancia'
    ? []
    : varemo.aclaraciones(deQue(asunto), trabajo).catch(() => []);

/** La deja para otro día; la de una copia se borra, con todo lo que se dijo. */
export function cerrarConversacion(esta: Pick<Platica, 'asunto' | 'id'> | null): void {
  if (!esta?.id) return;
  const cerrar =
    claseDe(esta.asunto) === 'distancia' ? varemo.limpiarPlaticaDistancia : varemo.cerrarAclaracion;
  void cerrar(esta.id).catch(() => {});
}

/** Abre la que se diga, o una nueva, y contesta su id o por qué no se pudo. */
export async function abrirSesionDe(
  esta: Platica,
  id: string | null,
): Promise<{ id: string; contesta?: boolean } | { error: string }> {
  const { asunto, trabajo } = esta;
  const copia = 'correccion' in asunto && asunto.correccion.aDistancia;
  if (copia) {
    // Si su proceso acabó, la de antes ya no sirve.
    cerrarConversacion({ asunto, id });
    const pedido = { copia, correccion: asunto.correccion.id };
    return (await varemo.abrirPlaticaDistancia(pedido).catch(() => null)) ?? { error: NO_ABRIO };
  }
  const pedido = { id, ...deQue(asunto), nota: notaDe(asunto) };
  const abierta = await varemo.abrirAclaracion(pedido, trabajo).catch(() => null);
  if (!abierta || 'error' in abierta) return abierta ?? { error: NO_ABRIO };
  const quedo = abierta.propuso && loQueQuedo(queEs(asunto), abierta.propuso);
  if (quedo && esta.propuestas.length === 0) esta.propuestas = [quedo];
  return abierta;
}

function pintarLista(esta: Platica, lista: readonly ClarificationEntry[], id: string | null): void {
  pintarOtras(lista, id, otra => void abrirConversacion(esta.asunto, otra, esta));
}

export async function refrescarOtras(esta: Platica): Promise<void> {
  const lista = await lasDe(esta);
  if (aclarando === esta) pintarLista(esta, lista, esta.id);
}

/** Sin una cuenta que pueda recibir datos de clientes no hay plática: en su lugar va qué falta. */
async function revisarCuenta(esta: Platica): Promise<void> {
  const falta = await cuentaClaudeFalta();
  if (!falta || aclarando !== esta) return;
  ponerPlatica(null);
  vaciar();
  decir('aviso', FALTA_DE_LA_CUENTA[falta].texto).append(botonConectarCuenta(falta));
  ponerOculto($('#aclaracion-redactar')!, true);
  ponerOculto($('#aclaracion-otras')!, true);
}

async function preparar(esta: Platica): Promise<void> {
  const lista = await lasDe(esta);
  if (aclarando !== esta) return;
  const id = esta.cual === undefined ? (lista[0]?.id ?? null) : esta.cual;
  pintarLista(esta, lista, id);
  const dichos = id ? await varemo.historialAclaracion(id).catch(() => []) : [];
  if (aclarando !== esta) return;
  if (dichos.length > 0) ponerLoDicho(dichos);
  // Si la lista tardó y la persona ya escribió, no se le dice cómo empezar.
  else if (!esta.ocupada) decir('aviso', explica(esta.asunto, yaCerrada(), sinDespacho()).saludo);
  // Una nueva existe desde su primer mensaje: las vacías no se juntan.
  if (!id) return;
  // Puede estar acabando de contestar lo de hace rato: se le oye desde ahora.
  esta.id = id;
  const abierta = await abrirSesionDe(esta, id);
  const abrio = 'id' in abierta;
  if (aclarando !== esta) return cerrarConversacion({ ...esta, id: abrio ? abierta.id : null });
  // La que no se pudo continuar sigue siendo la que se ve: se puede limpiar, o intentar otra vez.
  if (abrio) esta.id = abierta.id;
  if (!abrio || esta.ocupada) return;
  const caja = $<HTMLTextAreaElement>('#aclaracion-texto')!;
  if (abierta.contesta) {
    esta.ocupada = true;
    ponerEspera(PENSANDO);
    caja.dispatchEvent(new Event('input'));
    return;
  }
  preguntarLoPropuesto(esta);
  const ultimo = dichos.at(-1);
  if (!ultimo?.sinRespuesta || esta.propuestas.length > 0) return;
  decir('aviso', SIN_RESPUESTA);
  // De sus archivos sólo queda el nombre: sin ellos sería otro mensaje.
  const vacia = $<HTMLButtonElement>('#aclaracion-enviar')!.disabled;
  if (!vacia || ultimo.archivos?.length) return;
  caja.value = ultimo.texto;
  caja.dispatchEvent(new Event('input'));
}

const deLaQueSeVe = () =>
  visor && { trabajo: visor.trabajo, de: [visor.empresa, visor.ejercicio] as const };

/** Sin decir cuál, la última; con null, una nueva. `en`, la auditoría de la que ya se platica: la que se ve pudo cambiar. */
export function abrirConversacion(
  asunto: Asunto,
  cual?: string | null,
  en: Pick<Platica, 'trabajo' | 'de'> | null = deLaQueSeVe(),
): void {
  if (!en) return;
  cerrarConversacion(aclarando);
  vaciar();
  const esta: Platica = {
    trabajo: en.trabajo,
    de: en.de,
    asunto,
    cual,
    id: null,
    propuestas: [],
    lista: Promise.resolve(),
    ocupada: false,
    leLlego: null,
    seBorra: false,
  };
  ponerPlatica(esta);
  ponerOculto($('#aclaracion-redactar')!, false);
  void revisarCuenta(esta);
  esta.lista = preparar(esta);
}
