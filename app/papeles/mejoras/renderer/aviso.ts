// «Entró una mejora»: lo que entró solo y esta compu no ha marcado como visto.

import type { VisorRecord } from '../../../cimientos/panel/comun/registro.ts';
import { armarAviso } from '../../../cimientos/panel/renderer/avisos.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { laQueSeVe } from '../../../cimientos/panel/renderer/en_esta.ts';
import { almacen } from '../../../cimientos/piezas/renderer/almacen.ts';
import { abrirDesde } from '../../../cimientos/piezas/renderer/botones/abrir.ts';
import { ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { ponerFilas } from '../../../cimientos/piezas/renderer/filas_vivas.ts';
import { $, boton, con, negritas, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { cabezaAviso, pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { carpetaDe, type Trabajo } from '../../../cimientos/puente/comun/trabajo.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { Entro, Mejora } from '../comun/panel.ts';
import { botonDeshacerMejora, seDeshace } from './deshacer.ts';

const AVISO = 'aviso-mejoras';
const VISTAS = 'varemo-mejoras-vistas';
/**
 * Counts keys, not companies, so every folder seen on this computer shares the same 400 places.
 */
const SE_RECUERDAN = 400;

/**
 * Absent, broken or non-array data gives an empty list, so the notice shows again instead of
 * failing. Entries become strings because `sinAno` calls `replace` on each one.
 */
function vistas(): string[] {
  try {
    const dichas: unknown = JSON.parse(almacen.getItem(VISTAS) ?? '[]');
    return Array.isArray(dichas) ? dichas.map(String) : [];
  } catch {
    return [];
  }
}

/**
 * New keys go at the end and the cut keeps the tail, so the oldest are forgotten first: 399
 * remembered plus 3 new drops the first 2.
 */
const recordar = (llaves: readonly string[]): void =>
  almacen.setItem(VISTAS, JSON.stringify([...vistas(), ...llaves].slice(-SE_RECUERDAN)));

/** Cada carpeta numera las suyas, en todos sus años. El nombre de la empresa no sirve: se corrige. */
const deDonde = (trabajo: Trabajo): string =>
  soloVer ? `${soloVer.empresa} ${soloVer.compu}` : carpetaDe(trabajo);

/** Las versiones de antes las recordaban por su empresa, con el año en medio. */
const sinAno = (llave: string): string => llave.replace(/\|[^|]*(?=\|[^|]*$)/, '');

/** Cada compu numera las suyas. */
const cual = ({ id, deOtra }: Mejora): string => (deOtra ? `${deOtra.compu}:${id}` : id);

const SU_FOTO = 'Su foto de antes y después, en la compu que la lleva.';
const seProbo = (n: number) => (n === 1 ? 'una empresa' : `${n} empresas`);

/** Desde una copia, o de la que entró en otra compu, no hay qué abrir. */
const esDeAqui = ({ deOtra }: Mejora): boolean => !soloVer && !deOtra;

/**
 * An empty `acepto` adds nothing after the comma-free phrase; a null partner never gets here,
 * since `renglones` leaves that line out.
 */
const elSocio = (acepto: string) => `el socio que firma${acepto && `, con “${acepto}”`}`;

function renglones(mejora: Mejora, entro: Entro): HTMLElement[] {
  const { nota, texto } = mejora;
  // A null or empty value drops its whole paragraph. The two evidence rows can both appear; the
  // photo one is only for improvements whose photo `bloque` gives no button for.
  const dichos: [string, string | null][] = [
    ['Qué cambió:', nota ?? texto],
    ['Por qué:', entro.porque],
    ['Su evidencia:', entro.evidencia],
    ['Su evidencia:', entro.foto && !esDeAqui(mejora) ? SU_FOTO : null],
    ['Lo autorizó:', entro.socio === null ? null : elSocio(entro.socio)],
    ['Se probó con:', entro.empresas === null ? null : seProbo(entro.empresas)],
  ];
  return dichos.flatMap(([que, dice]) => (dice ? [con(nodo('p'), negritas(que), ` ${dice}`)] : []));
}

function bloque(mejora: Mejora): HTMLElement {
  const { papel, nivel, deshacer } = mejora;
  // Holds because `pintarAvisoMejoras` passes on only improvements that have `entro`.
  const entro = mejora.entro!;
  const { foto } = entro;
  const [suyo, botones] = [nodo('div', 'mejora-entro'), nodo('div', 'aviso-botones')];
  if (foto && esDeAqui(mejora)) {
    const ver = boton('boton-vidrio', 'Ver su foto', () =>
      abrirDesde(ver, varemo.abrirArchivo(foto, laQueSeVe())),
    );
    botones.append(ver);
  }
  if (deshacer) botones.append(botonDeshacerMejora(mejora, suyo, botones));
  return con(
    suyo,
    con(
      nodo('div', 'renglon-titulo'),
      nodo('strong', 'tal-cual', papel),
      nivel && pastillas([{ texto: nivel }]),
    ),
    ...renglones(mejora, entro),
    botones.childElementCount > 0 && botones,
  );
}

let filas: HTMLElement | null = null;
/**
 * Kept outside `armar` because its button is built once while the list changes: the click must
 * save the keys of the latest paint, not those of the first.
 */
let llaves: string[] = [];

function armar(): HTMLElement {
  const suyas = nodo('div', 'mejoras-entraron');
  const entendido = boton('boton-vidrio ver', 'Entendido', () => {
    recordar(llaves);
    ponerOculto($(`#${AVISO}`)!, true);
  });
  entendido.id = 'aviso-mejoras-entendido';
  const botones = con(nodo('div', 'aviso-botones'), entendido);
  armarAviso(AVISO, 'mejora', 'Entró una mejora', suyas, botones);
  return suyas;
}

export function pintarAvisoMejoras({ mejoras, empresa, trabajo }: VisorRecord): void {
  // Old keys lose their middle part before comparing: “Acme|2023|7” becomes “Acme|7”. Keys with a
  // single bar stay as they are.
  const ya = new Set(vistas().map(sinAno));
  const llave = (una: Mejora) => `${deDonde(trabajo)}|${cual(una)}`;
  const sinVer = (mejoras ?? []).filter(una => una.entro && !ya.has(llave(una)));
  // What was seen under the company name still counts as seen, although its folder key is not
  // remembered yet.
  const nuevas = sinVer.filter(una => !ya.has(`${empresa ?? ''}|${cual(una)}`));
  const deAntes = sinVer.filter(una => !nuevas.includes(una));
  // Saves those again under the folder key, so the next paint discards them in the first filter
  // and a corrected company name no longer brings them back.
  if (deAntes.length > 0) recordar(deAntes.map(llave));
  llaves = nuevas.map(llave);
  // Goes before the early return: with nothing new, the notice still has to be hidden.
  ponerOculto($(`#${AVISO}`)!, nuevas.length === 0);
  const [una] = nuevas;
  if (!una) return;
  filas ??= armar();
  // `cual` identifies a row within this list. `con` carries what a row shows beyond its own
  // improvement: whether this is a copy, and which ones have an undo request under way.
  ponerFilas(filas, nuevas, {
    clave: cual,
    fila: bloque,
    con: [Boolean(soloVer), ...nuevas.map(({ id }) => seDeshace(id))],
  });
  cabezaAviso(
    AVISO,
    nuevas.length === 1
      ? { titulo: 'Entró una mejora', pastillas: [{ texto: una.papel, tono: 'azul' }] }
      : { titulo: `Entraron ${nuevas.length} mejoras` },
  );
}
