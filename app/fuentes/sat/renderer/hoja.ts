// «Bajar del SAT»: en qué va, con qué se baja y lo que se halló al compararlo. Cada bloque se pinta otra vez
// sólo si cambió lo que dice.

import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { laQueSeVe } from '../../../cimientos/panel/renderer/en_esta.ts';
import { renglonTitulo } from '../../../cimientos/piezas/renderer/comunes.ts';
import { ponerFilas } from '../../../cimientos/piezas/renderer/filas_vivas.ts';
import { hojaDe } from '../../../cimientos/piezas/renderer/hojas/hoja.ts';
import { $, boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { comoFunciona } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import {
  conPregunta,
  noSePudo,
  type PanelDePregunta,
} from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { Que } from '../comun/registros.ts';
import {
  type FilaDePrueba,
  filasDePruebas,
  quitado,
  type Resumen,
  resumen,
  sinFactura,
} from '../comun/resumen.ts';
import { bloqueEFirma, type ConQue, vaciarContrasena } from './efirma.ts';
import { contesto, decir, type Mensaje, mensaje, sat, tomar } from './estado.ts';
import { bloqueLista69b, type ConLista, comoVaLaLista } from './lista69b.ts';
import { dice, pie } from './partes.ts';

/**
 * Painted by the block whose data is just its key, so these lines depend on nothing in the audit's
 * state.
 */
const COMO = [
  'Varemo le pide al SAT los datos de cada factura del año de esta empresa, emitidas y recibidas, vigentes y canceladas: mes por mes, y si un mes trae más de las que el SAT entrega de una vez, partido en dos.',
  'Con ellos compara las facturas de la carpeta del cliente: las que el SAT tiene y el cliente no, las del cliente que el SAT no tiene, las canceladas y las timbradas mucho después de su fecha. Después baja del SAT sólo las facturas que hagan falta revisar.',
  'Si se corta (se apaga la compu o el SAT no contesta), la próxima vez sigue donde se quedó, sin volver a pedirle al SAT lo que ya pidió: el SAT no deja pedir lo mismo muchas veces.',
  'La e.firma no se guarda en esta compu ni en ningún otro lado: el SAT pide que no se guarde en el equipo de alguien más. Cada vez se eligen sus archivos y se escribe su contraseña.',
  'Lo que se baja se queda en esta compu, junto a la copia de la carpeta del cliente: no va a la nube de Varemo ni al legajo.',
];

/**
 * Plain data for the state block. bloqueEstado takes what it shows from these fields and not from
 * the store, so a value that should trigger a repaint has to travel through here.
 */
interface ComoVa {
  va: Resumen;
  corriendo: Que | null;
  /**
   * True only while there are no findings to list. With findings, bloquePruebas carries the
   * compare button instead, so it never appears twice.
   */
  comparar: boolean;
  /** De quién es lo bajado, si se puede quitar. */
  quitar: string | null;
  /**
   * Null when the message is an error that goes beside the e.firma block instead.
   */
  mensaje: Mensaje | null;
}

interface Hallado {
  filas: FilaDePrueba[];
  notas: string[];
  comparar: boolean;
}

/**
 * A rejected call counts as a refusal, so both end in the same error message. The check after the
 * wait matters because `decir` does not look at which audit its text belongs to: without it, the
 * reply for one audit would show up in another.
 */
async function detener(trabajo: Trabajo): Promise<void> {
  const { ok } = await varemo.satDetener(trabajo).catch(() => ({ ok: false }));
  if (sat?.trabajo !== trabajo) return;
  if (ok) decir('Se está deteniendo: termina lo que estaba bajando.');
  else decir('No se pudo detener: vuelve a intentarlo.', true);
}

const DETENER = {
  pregunta: '¿Detener la bajada?',
  boton: 'Detener',
  texto:
    'Termina lo que está bajando y se detiene. Lo que ya se bajó no se pierde: la próxima vez sigue donde se quedó.',
};
const COMPARAR = {
  pregunta: '¿Comparar otra vez?',
  boton: 'Comparar',
  texto:
    'Vuelve a comparar lo del SAT con las facturas que hoy trae la carpeta del cliente. Tarda unos segundos.',
  renglones: [
    { etiqueta: 'Gasta', texto: 'No gasta de tu límite de Claude.' },
    {
      etiqueta: 'Vuelta atrás',
      texto: 'No cambia nada de la auditoría: sólo vuelve a contar.',
    },
  ],
};

/**
 * The audit is read when the question is built and kept in `trabajo`, so confirming acts on the
 * audit the question was about, even if another is on view by then.
 */
function pieComparar(): HTMLElement {
  const [suyo, acciones, lugar] = pie();
  const otra = conPregunta(boton('boton-vidrio', 'Comparar otra vez'), 'sat-comparar', () => {
    const trabajo = laQueSeVe();
    return {
      cont: lugar,
      reemplaza: acciones,
      q: COMPARAR,
      // An error reply is thrown as `noSePudo` for the question panel to handle. An empty reply
      // goes through to `tomar`, which keeps the current state and just repaints.
      async alSi() {
        const dicho = await varemo.satComparar(trabajo);
        if (dicho && 'error' in dicho) throw noSePudo(dicho.error);
        tomar(dicho);
      },
    };
  });
  acciones.append(otra);
  return suyo;
}

function pieDetener(): HTMLElement {
  const [suyo, acciones, lugar] = pie();
  const alto = conPregunta(boton('boton-vidrio peligro', 'Detener'), 'sat-detener', () => {
    const trabajo = laQueSeVe();
    return {
      cont: lugar,
      reemplaza: acciones,
      q: DETENER,
      peligro: true,
      // Unlike the other two questions, a failure here is told through `decir` and is not thrown
      // to the panel.
      alSi: () => detener(trabajo),
    };
  });
  acciones.append(alto);
  return suyo;
}

const QUITAR = {
  pregunta: '¿Quitar lo que se bajó del SAT?',
  boton: 'Quitarlo',
  texto:
    'Es para cuando la e.firma era de otra empresa. Deja de contar, con los pendientes que sólo salieron de ahí, y los papeles que lo citan lo dicen.',
  renglones: [
    {
      etiqueta: 'Vuelta atrás',
      texto: 'No la hay: se vuelve a bajar con la e.firma de esta empresa.',
    },
  ],
};

/**
 * `rfc` is the one the downloaded data came with, shown next to the button so the user can tell
 * whose it is before removing it.
 */
function pieQuitar(rfc: string): HTMLElement {
  const [suyo, acciones, lugar] = pie();
  const quitar = conPregunta(
    boton('liga', 'No es de esta empresa: quitar lo bajado'),
    'sat-quitar',
    () => {
      const trabajo = laQueSeVe();
      return {
        cont: lugar,
        reemplaza: acciones,
        q: QUITAR,
        peligro: true,
        // `tomar` would already ignore the state of another audit, but `decir` would not ignore
        // its message, hence the check between them. The new state goes in first and the message
        // about what was removed follows it.
        async alSi() {
          const dicho = await varemo.satApartar(trabajo);
          if ('error' in dicho) throw noSePudo(dicho.error);
          if (sat?.trabajo !== trabajo) return;
          tomar(dicho.estado);
          decir(quitado(dicho.pendientes, dicho.papeles));
        },
      };
    },
  );
  acciones.append(nodo('span', 'nota chica', `Lo bajado es del RFC ${rfc}.`), quitar);
  return suyo;
}

/**
 * `va` is a fraction from 0 to 1. The bar never drops below 3, while the spoken value stays exact:
 * 0.01 draws 3 and reads "1 %", and 0.42 gives 42 for both.
 */
function barra(va: number): HTMLElement {
  const suya = nodo('progress', 'sat-barra');
  suya.max = 100;
  // Desde el principio se ve que algo avanza.
  suya.value = Math.max(3, Math.round(va * 100));
  suya.ariaLabel = 'Lo que va de la bajada';
  suya.ariaValueText = `${Math.round(va * 100)} %`;
  return suya;
}

/**
 * Optional parts are passed as falsy values when they don't apply. A running download with no
 * known progress counts as 0, which `barra` still draws as a sliver. The stop and remove buttons
 * exclude each other, because `bloques` leaves `quitar` null while something runs.
 */
function bloqueEstado({ va, corriendo, comparar, quitar, mensaje }: ComoVa): HTMLElement {
  return con(
    nodo('section', 'leyes-bloque sat-bloque respaldo-estado'),
    renglonTitulo(nodo('h3', '', va.titulo), pastillas([va.chip])),
    nodo('p', 'nota', va.texto),
    va.nota && nodo('p', 'nota chica', va.nota),
    corriendo && barra(va.progreso ?? 0),
    corriendo && pieDetener(),
    comparar && pieComparar(),
    quitar && pieQuitar(quitar),
    dice(mensaje),
  );
}

/**
 * `que_hacer` arrives empty when the legajo is closed, and its paragraph is then left out. The
 * number in the examples' heading is how many examples came with the row, not how many invoices
 * the finding covers.
 */
const prueba = ({ titulo, chip, que_hacer, fundamento, ejemplos }: FilaDePrueba) =>
  con(
    nodo('div', 'fila-lista sat-prueba'),
    renglonTitulo(nodo('p', 'nombre-papel', titulo), pastillas([chip])),
    que_hacer && nodo('p', 'nota', que_hacer),
    fundamento && comoFunciona([fundamento], '¿Por qué?'),
    ejemplos.length > 0 &&
      comoFunciona(
        ejemplos.map(una => nodo('p', 'nota chica tal-cual', una)),
        `Las más grandes · ${ejemplos.length}`,
      ),
  );

const bloquePruebas = ({ filas, notas, comparar }: Hallado) =>
  con(
    nodo('section', 'leyes-bloque sat-bloque'),
    nodo('h3', '', 'Contra las facturas de la carpeta del cliente'),
    con(nodo('div', 'filas'), ...filas.map(prueba)),
    ...notas.map(una => nodo('p', 'nota chica', una)),
    comparar && pieComparar(),
  );

/**
 * `clave` both selects the painter in `fila` and identifies the block for `ponerFilas`, so a list
 * must not repeat one. `bloques` adds each kind at most once.
 */
type Bloque =
  | ({ clave: 'estado' } & ComoVa)
  | ({ clave: 'efirma' } & ConQue)
  | ({ clave: 'pruebas' } & Hallado)
  | ({ clave: '69b' } & ConLista)
  | { clave: 'como' };

/**
 * The last branch takes whatever is left. A new kind of block needs its own test before it, or it
 * would be painted as the "how it works" text.
 */
function fila(bloque: Bloque): HTMLElement {
  if (bloque.clave === 'estado') return bloqueEstado(bloque);
  if (bloque.clave === 'efirma') return bloqueEFirma(bloque);
  if (bloque.clave === 'pruebas') return bloquePruebas(bloque);
  return bloque.clave === '69b' ? bloqueLista69b(bloque) : comoFunciona(COMO);
}

/**
 * Turns the stored state, the message and whether the legajo is closed into the ordered list of
 * blocks. Decisions about what may be shown or done are made here, and the painters just follow
 * the flags they receive.
 */
function bloques(): Bloque[] {
  // Con el legajo cerrado sólo se lee lo que se halló.
  const seTrabaja = !yaCerrada();
  const va = resumen(sat, !seTrabaja);
  const { corriendo = false, que = null, cer = null, key = null, pruebas, lista69b } = sat ?? {};
  // `va.comparar` may be absent, so the strict test gives a plain boolean. The flag stays true on
  // a closed legajo, where findings are still read, while `comparar` below also requires that work
  // is allowed.
  const bajado = va.comparar === true;
  const comparar = bajado && seTrabaja;
  const halladas = filasDePruebas(pruebas);
  // The rows are copied with the advice blanked, so the stored findings keep theirs if the legajo
  // is opened again.
  const filas = seTrabaja ? halladas : halladas.map(una => ({ ...una, que_hacer: '' }));
  const facturas = bajado ? sinFactura(sat) : 0;
  // The e.firma is asked for when there is something to fetch. Before the download it is shown;
  // after it, with `facturas` at 4 it is shown again, and with 0 it is not. A running download or
  // a closed legajo hides it in either case.
  const conEFirma = !corriendo && seTrabaja && (!bajado || facturas > 0);
  // Lo que salió mal se dice junto a lo que se estaba haciendo.
  const abajo = conEFirma && mensaje?.error === true;
  // `que` may still be null while a download runs, and then it is taken as 'bajar'. For `quitar`,
  // the final `|| null` folds false, a missing RFC and an empty one into the same value.
  const estado: Bloque = {
    clave: 'estado',
    va,
    corriendo: corriendo ? (que ?? 'bajar') : null,
    comparar: comparar && filas.length === 0,
    quitar: (!corriendo && seTrabaja && sat?.estado.rfc) || null,
    mensaje: abajo ? null : mensaje,
  };
  const efirma: Bloque[] = conEFirma
    ? [
        {
          clave: 'efirma',
          cer,
          key,
          empresa: sat?.empresa ?? null,
          facturas,
          mensaje: abajo ? mensaje : null,
          sigue: Boolean(va.seguir || va.reintentar),
        },
      ]
    : [];
  // Si faltaba algo, su aviso pide comparar otra vez.
  const aviso = seTrabaja || pruebas?.completo !== false ? pruebas?.aviso : undefined;
  // The notice is undefined when the legajo is closed and the comparison was incomplete, since it
  // asks for something that can no longer be done. The separate note is kept either way.
  const notas = [aviso, pruebas?.nota].filter(una => una !== undefined);
  // Without rows there is no block, and so its notes are not shown either.
  const contra: Bloque[] = filas.length > 0 ? [{ clave: 'pruebas', filas, notas, comparar }] : [];
  const trabajo = sat?.trabajo ?? '';
  // A list that was already checked stays readable after closing, even though it can't be checked
  // again. Spreading `comoVaLaLista` puts the busy flag and the failure into the block's data,
  // which is how a check that starts or fails gets the block repainted.
  const lista: Bloque[] =
    comparar || lista69b
      ? [{ clave: '69b', trabajo, lista: lista69b ?? null, seTrabaja, ...comoVaLaLista(trabajo) }]
      : [];
  // Once downloaded, the findings come before the e.firma, which is then needed just for the
  // remaining invoices. Before that, the e.firma is the next step and goes right under the state.
  return bajado
    ? [estado, ...contra, ...lista, ...efirma, { clave: 'como' }]
    : [estado, ...efirma, ...contra, ...lista, { clave: 'como' }];
}

export function pintarHojaSat(): void {
  ponerFilas($('#sat-cuerpo')!, bloques(), { clave: uno => uno.clave, fila });
}

export const hojaSatAbierta = (): boolean => !$('#sat-hoja')!.hidden;

/**
 * A failed call becomes null, so `contesto` is not reached, `seSabe` stays false and the panel
 * asks again the next time it is painted. `contesto` has to run before `tomar`, because `tomar`
 * repaints and the section stays hidden until the answer is known.
 */
export async function preguntarSat(): Promise<void> {
  const en = laQueSeVe();
  const dicho = await varemo.satEstado(en).catch(() => null);
  // Lo que llega tarde, de otra, no se toma.
  if (dicho && en === laQueSeVe()) contesto();
  tomar(dicho);
}

/**
 * Set by `iniciarHojaSat`, which must run before `abrirSat`.
 */
let hoja: ReturnType<typeof hojaDe>;

/**
 * The sheet is painted by hand before opening because the panel skips it while hidden. It opens
 * with what is already known, and the fresh answer repaints it when it arrives.
 */
export function abrirSat(): void {
  decir('');
  pintarHojaSat();
  hoja.abrir();
  void preguntarSat();
}

export function iniciarHojaSat(): void {
  hoja = hojaDe('sat-hoja', 'sat');
  // Se cierre como se cierre, lo que se escribió y lo que se preguntaba no se quedan.
  new MutationObserver(() => {
    // The observer also fires when the sheet opens, and nothing should be cleared then.
    if (!hoja.fondo.hidden) return;
    vaciarContrasena();
    for (const una of hoja.fondo.querySelectorAll<PanelDePregunta>('.pregunta-quita'))
      una.cerrarPregunta?.();
  }).observe(hoja.fondo, { attributeFilter: ['hidden'] });
}
