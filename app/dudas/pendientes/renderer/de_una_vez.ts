// Contestar varios pendientes juntos, cada uno con lo que recomienda el asistente. La lista sigue al panel:
// el que alguien más ya contestó se va de ella.

import { paraDecirDespues } from '../../../asistente/chat/renderer/mensajes/despues.ts';
import { enLlanoConCitas } from '../../../asistente/chat/renderer/texto/markdown.ts';
import { miNombre } from '../../../cimientos/panel/renderer/en_esta.ts';
import { visor } from '../../../cimientos/panel/renderer/visor.ts';
import { apagar } from '../../../cimientos/piezas/renderer/botones/apagar.ts';
import { enEspera } from '../../../cimientos/piezas/renderer/botones/espera.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { ponerFilas } from '../../../cimientos/piezas/renderer/filas_vivas.ts';
import { type Hoja, hojaDe } from '../../../cimientos/piezas/renderer/hojas/hoja.ts';
import { $, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { loQueSeAcepta } from '../../../cimientos/texto/comun/aceptar.ts';
import { enumerar } from '../../../cimientos/texto/comun/enumerar.ts';
import { platicar } from '../../platicas/renderer/platicar.ts';
import { deUnaVez } from '../comun/corregir.ts';
import type { Pendiente } from '../comun/panel.ts';
import { loDecideOtro, responder } from './responder.ts';

interface Abierta {
  readonly trabajo: Trabajo;
  readonly ids: readonly string[];
  /** Los que la persona prefiere platicar. */
  readonly apagados: Set<string>;
  /** Lo que la persona ha leído que se recomienda en cada uno. */
  readonly leidas: Map<string, string>;
  /** Los que ya recomiendan otra cosa: nadie los contesta “así” sin leerla. */
  readonly cambiaron: Set<string>;
  /** Ya quedaron, aunque el panel todavía no lo diga. */
  readonly guardados: Set<string>;
  enviando: boolean;
}

const CAMBIO = 'Cambió mientras lo leías: si estás de acuerdo, prende “Así”.';

let hoja: Hoja | undefined;
let actual: Abierta | null = null;

const si = () => $<HTMLButtonElement>('#de-una-vez-si')!;
const quien = () => $<HTMLInputElement>('#de-una-vez-quien')!;
const decir = (frase: string) => ponerTexto($('#de-una-vez-mensaje')!, frase);

function loQueQueda({ ids, guardados }: Abierta) {
  const faltan = ids.filter(id => !guardados.has(id));
  return deUnaVez(visor?.pendientes?.abiertas ?? [], faltan, loDecideOtro);
}

function seLee({ leidas, cambiaron, apagados }: Abierta, id: string, dice: string): void {
  if ((leidas.get(id) ?? dice) !== dice) {
    cambiaron.add(id);
    apagados.add(id);
  }
  leidas.set(id, dice);
}

function fila({ id, titulo, recomendacion }: Pendiente): HTMLElement {
  const dice = loQueSeAcepta(recomendacion);
  if (actual) seLee(actual, id, dice);
  const marca = nodo('input');
  marca.type = 'checkbox';
  marca.checked = !actual?.apagados.has(id);
  marca.setAttribute('aria-label', `Así, en ${id}`);
  marca.addEventListener('change', () => {
    if (marca.checked) actual?.apagados.delete(id);
    else actual?.apagados.add(id);
    pintarBoton();
  });
  return con(
    nodo('div', 'fila-lista fila-papel'),
    nodo('p', 'nombre-papel', `${id} · ${titulo}`),
    nodo('p', 'recomienda-papel', `Recomiendo: ${enLlanoConCitas(recomendacion)}`),
    ...(actual?.cambiaron.has(id) ? [nodo('p', 'nota', CAMBIO)] : []),
    con(nodo('label'), marca, 'Así'),
  );
}

function pintarBoton(): void {
  if (!actual || actual.enviando) return;
  const { apagados } = actual;
  const n = loQueQueda(actual).asi.filter(({ id }) => !apagados.has(id)).length;
  ponerTexto(
    si(),
    n === 0 ? 'Contestar' : n === 1 ? 'Contestar 1, así' : `Contestar los ${n}, así`,
  );
  apagar(
    si(),
    n === 0 && {
      titulo: 'Contestar',
      estado: 'Prende “Así” en al menos uno: los apagados se platican aparte.',
    },
  );
}

/** El panel trajo algo nuevo. */
export function refrescarDeUnaVez(): void {
  if (!actual) return;
  // Lo que todavía sale de ella sigue: si algo no queda, se dice en el chat.
  const esOtra = visor?.trabajo !== actual.trabajo;
  if (actual.enviando && !esOtra) return;
  const { asi, aparte } = loQueQueda(actual);
  if (asi.length === 0 || esOtra) {
    hoja!.cerrar();
    return;
  }
  ponerFilas($('#de-una-vez-filas')!, asi, { clave: p => p.id, fila });
  const ids = aparte.map(({ id }) => id).join(', ');
  const cuantos = aparte.length === 1 ? 'Uno se platica' : `${aparte.length} se platican`;
  const porque = 'sin recomendación, con un aviso del asistente o esperando al socio';
  ponerTexto($('#de-una-vez-aparte')!, `${cuantos} aparte: ${ids} (${porque}).`);
  ponerOculto($('#de-una-vez-aparte')!, aparte.length === 0);
  pintarBoton();
}

export function abrirDeUnaVez(ids: readonly string[], titulo: string, donde: string): void {
  if (!visor) return;
  hoja ??= hojaDe('de-una-vez');
  const { trabajo } = visor;
  actual = {
    trabajo,
    ids,
    apagados: new Set(),
    leidas: new Map(),
    cambiaron: new Set(),
    guardados: new Set(),
    enviando: false,
  };
  $('#de-una-vez-filas')!.replaceChildren();
  ponerFilas($('#de-una-vez-filas')!, [], { clave: String, fila: () => nodo('div') });
  ponerTexto($('#de-una-vez-sub')!, donde);
  ponerTexto($('#de-una-vez-titulo')!, titulo);
  quien().value = miNombre();
  ponerOculto(quien(), Boolean(miNombre()));
  decir('');
  hoja.abrir(quien().hidden ? si() : quien());
  refrescarDeUnaVez();
}

async function mandar() {
  const esta = actual;
  if (!esta || esta.enviando) return;
  if (si().ariaDisabled === 'true') return si().click();
  const nombre = quien().value.trim();
  if (!nombre) {
    decir('Escribe quién contesta: queda anotado.');
    return quien().focus();
  }
  const van = loQueQueda(esta).asi.filter(({ id }) => !esta.apagados.has(id));
  esta.enviando = true;
  const siYaSeFue = paraDecirDespues();
  const yaContesto = enEspera(si());
  decir('');
  const fallas: string[] = [];
  let porque = '';
  for (const p of van)
    try {
      await responder(p, esta.trabajo, nombre);
      esta.guardados.add(p.id);
    } catch (falla) {
      fallas.push(p.id);
      porque ||= (falla as { paraLaPersona?: string }).paraLaPersona ?? '';
    }
  esta.enviando = false;
  yaContesto();
  const falla = fallas.length > 0 && `No se pudo guardar ${enumerar(fallas)}. ${porque}`;
  if (actual !== esta) {
    if (falla) siYaSeFue(falla);
    return;
  }
  if (falla) {
    refrescarDeUnaVez();
    return decir(falla);
  }
  const aparte = loQueQueda(esta).asi.find(({ id }) => esta.apagados.has(id));
  hoja!.cerrar();
  if (aparte) platicar({ pendiente: aparte });
}

export function iniciarDeUnaVez(): void {
  $('#de-una-vez-forma')!.addEventListener('submit', suceso => {
    suceso.preventDefault();
    void mandar();
  });
  quien().addEventListener('keydown', tecla => {
    // Terminar de escribir su nombre no es contestar: lleva al botón.
    if (tecla.key !== 'Enter' || tecla.isComposing) return;
    tecla.preventDefault();
    si().focus();
  });
  $('#de-una-vez-cancelar')!.addEventListener('click', () => hoja!.cerrar());
  new MutationObserver(() => {
    if ($('#de-una-vez')!.hidden) actual = null;
  }).observe($('#de-una-vez')!, { attributeFilter: ['hidden'] });
}
