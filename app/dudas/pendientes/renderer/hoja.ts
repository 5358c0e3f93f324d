// La hoja de un pendiente: todo lo que dejó el asistente y, al pie, cómo se contesta. Lo que la persona
// escribe se queda aunque la hoja se pinte otra vez o se cierre.

import { ofrecerAlBuscar } from '../../../cimientos/buscar/renderer/fuentes.ts';
import { miNombre } from '../../../cimientos/panel/renderer/en_esta.ts';
import { visor } from '../../../cimientos/panel/renderer/visor.ts';
import { dePendiente, llaveDe } from '../../../cimientos/piezas/comun/borradores.ts';
import { enEspera } from '../../../cimientos/piezas/renderer/botones/espera.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import {
  type ConBorrador,
  conBorrador,
} from '../../../cimientos/piezas/renderer/hojas/borradores.ts';
import { type Hoja, hojaDe } from '../../../cimientos/piezas/renderer/hojas/hoja.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import { cortarParrafos } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import {
  conPregunta,
  type PanelDePregunta,
} from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { nombreDeRubro } from '../../../papeles/lista/renderer/renglon.ts';
import { platicar } from '../../platicas/renderer/platicar.ts';
import { dondeVa, pastillasDe } from '../comun/palabras.ts';
import type { Contestada, Pendiente } from '../comun/panel.ts';
import { detallesDe } from './detalle.ts';
import { preguntaAsi, responder } from './responder.ts';

const LO_APLICA = 'Contestado: la rutina del día lo aplica.';
const YA_SE_USA =
  'Contestado: ya se usa la corregida, y la de antes quedó aparte, con sus cambios.';

interface Abierto {
  readonly trabajo: string;
  readonly llave: string | null;
  /** Como se ve. */
  p: Pendiente;
}

let hoja: Hoja | undefined;
let borrador: ConBorrador;
let actual: Abierto | null = null;
let pintado = '';

const caja = () => $<HTMLTextAreaElement>('#pendiente-texto')!;
const quien = () => $<HTMLInputElement>('#pendiente-quien')!;
const asi = () => $<HTMLButtonElement>('#pendiente-asi')!;
const mandar = () => $<HTMLButtonElement>('#pendiente-mandar')!;
/** Lo que se está preguntando no cambia mientras se lee. */
const pregunta = () => $<PanelDePregunta>('#pendiente-forma > .pregunta-quita');

function decir(texto: string, falla = false) {
  const mensaje = $('#pendiente-mensaje')!;
  ponerTexto(mensaje, texto);
  mensaje.classList.toggle('es-error', falla);
  ponerOculto(mensaje, !texto);
}

function pintar({ p }: Abierto): void {
  const dice = JSON.stringify([p, visor?.avance?.rubros]);
  if (dice === pintado) return;
  pintado = dice;
  ponerTexto($('#pendiente-sub')!, [p.id, dondeVa(p, nombreDeRubro)].filter(Boolean).join(' · '));
  ponerTexto($('#pendiente-titulo')!, p.titulo);
  const chips = pastillasDe(p);
  $('#pendiente-pastillas')!.replaceChildren(...(chips.length > 0 ? [pastillas(chips)] : []));
  ponerOculto($('#pendiente-pastillas')!, chips.length === 0);
  $('#pendiente-detalle')!.replaceChildren(...detallesDe(p));
  const conAsi = Boolean(p.recomendacion) && !p.contestada;
  ponerOculto(asi(), !conAsi);
  mandar().className = `${conAsi ? 'boton-vidrio' : 'boton-acento'} press`;
  caja().placeholder = p.contestada
    ? 'Para cambiar la respuesta, escribe otra'
    : conAsi
      ? 'Otra cosa, con tus palabras'
      : 'Tu respuesta, con tus palabras';
  if ($('#pendiente')!.hidden) return;
  cortarParrafos($('#pendiente-cuerpo')!);
}

export function abrirPendiente(id: string, para: 'ver' | 'asi' | 'escribir' = 'ver'): void {
  const p = visor?.pendientes?.abiertas.find(uno => uno.id === id);
  if (!p || !visor) return;
  const { trabajo, empresa, ejercicio } = visor;
  hoja ??= hojaDe('pendiente');
  pregunta()?.cerrarPregunta?.();
  const esta: Abierto = {
    ...{ trabajo, p },
    llave: llaveDe('pendiente', trabajo, empresa, ejercicio, dePendiente(p)),
  };
  actual = esta;
  pintado = '';
  pintar(esta);
  quien().value = miNombre();
  ponerOculto(quien(), Boolean(miNombre()));
  borrador.traer($('#pendiente-mensaje'));
  decir($('#pendiente-mensaje')!.textContent);
  const escribe = para === 'escribir' || asi().hidden;
  hoja.abrir(!escribe && !quien().hidden ? quien() : escribe ? caja() : asi());
  $('#pendiente-cuerpo')!.scrollTop = 0;
  cortarParrafos($('#pendiente-cuerpo')!);
}

/** El panel trajo algo nuevo: la hoja dice lo mismo que él. */
export function refrescarPendiente(): void {
  if (!actual || pregunta()) return;
  const suyo =
    visor?.trabajo === actual.trabajo
      ? visor.pendientes?.abiertas.find(({ id }) => id === actual!.p.id)
      : undefined;
  if (!suyo) {
    if (actual.p.contestada?.aplicada) return;
    // Lo que la persona escribía se queda a la vista; sin nada escrito, ya no hay qué ver.
    if (caja().value.trim() && visor?.trabajo === actual.trabajo)
      decir('Este pendiente ya se resolvió: tu respuesta no se mandó.', true);
    else hoja!.cerrar();
    return;
  }
  const { contestada } = actual.p;
  // Lo que se acaba de contestar llega al panel un momento después.
  if (contestada && !suyo.contestada) return;
  const deOtro = suyo.contestada && suyo.contestada.fecha !== contestada?.fecha;
  actual.p = suyo;
  pintar(actual);
  if (deOtro && caja().value.trim())
    decir(
      `${suyo.contestada!.quien || 'Alguien'} contestó mientras escribías: léelo antes de mandar la tuya.`,
      true,
    );
}

function yaQuedo(esta: Abierto, contestada: Contestada, dice: string) {
  if (actual !== esta) return;
  esta.p = { ...esta.p, contestada, aviso: null, detiene: false };
  pintar(esta);
  ponerOculto(quien(), true);
  $('#pendiente-cuerpo')!.scrollTop = 0;
  decir(dice);
}

/** El nombre con que queda anotado; sin él, lo pide. */
function quienContesta(): string {
  const nombre = quien().value.trim();
  if (nombre) return nombre;
  decir('Escribe quién contesta: queda anotado.', true);
  ponerOculto(quien(), false);
  quien().focus();
  return '';
}

async function mandarLoEscrito() {
  const esta = actual;
  if (!esta || mandar().disabled) return;
  const texto = caja().value.trim();
  if (!texto) {
    decir('Escribe tu respuesta.', true);
    return caja().focus();
  }
  const nombre = quienContesta();
  if (!nombre) return;
  const yaContesto = enEspera(mandar());
  decir('');
  try {
    const contestada = await responder(esta.p, texto, nombre);
    // Lo que siguió escribiendo mientras se guardaba es otra cosa: se queda.
    if (actual !== esta) borrador.quitar(esta.llave);
    else if (caja().value.trim() === texto) {
      borrador.quitar(esta.llave);
      caja().value = '';
    }
    yaQuedo(esta, contestada, 'Contestado: la rutina del día lo revisa y lo aplica.');
  } catch (falla) {
    if (actual === esta) decir((falla as { paraLaPersona?: string }).paraLaPersona ?? '', true);
  } finally {
    yaContesto();
  }
}

export function iniciarHojaDePendiente(): void {
  borrador = conBorrador(caja(), () => actual?.llave ?? null);
  $('#pendiente-forma')!.addEventListener('submit', suceso => {
    suceso.preventDefault();
    void mandarLoEscrito();
  });
  quien().addEventListener('keydown', tecla => {
    // Terminar de escribir su nombre no es contestar: lleva al botón.
    if (tecla.key !== 'Enter' || tecla.isComposing) return;
    tecla.preventDefault();
    (caja().value.trim() || asi().hidden ? mandar() : asi()).focus();
  });
  conPregunta(asi(), 'asi-en-su-hoja', () => {
    const esta = actual;
    const nombre = esta && quienContesta();
    if (!esta || !nombre) return null;
    const { p } = esta;
    decir('');
    return {
      q: preguntaAsi(p),
      cont: $('#pendiente-forma'),
      reemplaza: $('#pendiente-campos'),
      async alSi() {
        const contestada = await responder(p, '', nombre);
        yaQuedo(esta, contestada, contestada.aplicada ? YA_SE_USA : LO_APLICA);
      },
      alCerrar: () => queueMicrotask(refrescarPendiente),
    };
  });
  $('#pendiente-platicar')!.addEventListener('click', () => {
    const esta = actual;
    if (!esta) return;
    platicar({
      pendiente: esta.p,
      alContestar: dada => yaQuedo(esta, dada, LO_APLICA),
    });
  });
  new MutationObserver(() => {
    if (!$('#pendiente')!.hidden) return;
    pregunta()?.cerrarPregunta?.();
    actual = null;
  }).observe($('#pendiente')!, { attributeFilter: ['hidden'] });
  ofrecerAlBuscar('pendientes', () =>
    (visor?.pendientes?.abiertas ?? []).map(p => ({
      ...{ titulo: `${p.id} · ${p.titulo}`, detalle: dondeVa(p, nombreDeRubro) },
      enHoja: true as const,
      ir: () => abrirPendiente(p.id),
    })),
  );
}
