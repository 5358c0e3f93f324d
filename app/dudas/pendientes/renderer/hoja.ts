// La hoja de un pendiente: todo lo que dejó el asistente y, al pie, cómo se contesta. Se acepta lo que
// recomienda con «Así»; cualquier otra cosa se platica, y lo que se concluye queda como respuesta.

import type { Resultado } from '../../../cimientos/buscar/renderer/fuentes.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { deCualEs, soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { miNombre } from '../../../cimientos/panel/renderer/en_esta.ts';
import { nombreDeRubro } from '../../../cimientos/panel/renderer/rubro.ts';
import { enUnaAuditoria, visor } from '../../../cimientos/panel/renderer/visor.ts';
import { llaveDe } from '../../../cimientos/piezas/comun/borradores.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { mudarBorrador } from '../../../cimientos/piezas/renderer/hojas/borradores.ts';
import { type Hoja, hojaDe } from '../../../cimientos/piezas/renderer/hojas/hoja.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import { trasElCuadro } from '../../../cimientos/piezas/renderer/pantalla.ts';
import { cortarParrafos } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import {
  conPregunta,
  type PanelDePregunta,
} from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { quienAplica } from '../../../cimientos/preguntas/comun/acciones/frases.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { pregunta as preguntaAlla } from '../../../equipo/entre_compus/comun/contestar.ts';
import { pastillasDePendiente } from '../../../equipo/entre_compus/comun/palabras.ts';
import type { PendienteEnPantalla } from '../../../equipo/entre_compus/comun/pantalla.ts';
import {
  frescoDeEquipo,
  loDeLasOtras,
  responderDeEquipo,
} from '../../../equipo/entre_compus/renderer/responder.ts';
import { platicar } from '../../platicas/renderer/platicar.ts';
import { alEscribirle, contestadoAlla, mandadoAlla, pieDeOtra } from '../comun/de_otra.ts';
import { comoLosDeAqui } from '../comun/leer.ts';
import { comoSeContesta, dondeVa, YA_SE_CERRO } from '../comun/palabras.ts';
import type { Contestada, Pendiente } from '../comun/panel.ts';
import { asiADistancia, enLaCopia, escribirADistancia, preguntaAsiDistancia } from './de_copia.ts';
import { detallesDe } from './detalle.ts';
import {
  type AQuienSeLeEscribe,
  cerrarEscribirle,
  iniciarEscribirle,
  seLeEscribe,
} from './escribirle.ts';
import {
  comoSeLeen,
  correSola,
  preguntaAsi,
  quienLoDecide,
  responder,
  suyasDe,
  yaContestado,
  yaNoSeContestan,
} from './responder.ts';

const loAplica = () => `Contestado: ${quienAplica(correSola())} lo aplica.`;
const YA_SE_USA =
  'Contestado: ya se usa la corregida, y la de antes quedó aparte, con sus cambios.';
const seTomaEnCuenta = () =>
  `Anotado como información: la revisa ${quienAplica(correSola())}, y lo contesta quien lo decide.`;
/** A quién espera lo dice su pastilla: lo de todos los días no es sólo del socio. */
const ESPERA_A_QUIEN_DECIDE =
  'Anotado con tu razón y el aviso: no se aplica hasta que se decida; lo demás sigue.';

interface Abierto {
  readonly trabajo: Trabajo;
  /** Como se ve. */
  p: Pendiente;
  /** Es de otra compu: lo que se contesta regresa allá. */
  deOtra?: PendienteEnPantalla;
  /** Por qué no quedó lo que se acaba de contestar. */
  noQuedo?: string | undefined;
}

let hoja: Hoja | undefined;
let actual: Abierto | null = null;
let pintado = '';
let escribirle = () => {};

const quien = () => $<HTMLInputElement>('#pendiente-quien')!;
const asi = () => $<HTMLButtonElement>('#pendiente-asi')!;
/** Lo que se está preguntando no cambia mientras se lee. */
const pregunta = () => $<PanelDePregunta>('#pendiente-form > .pregunta-quita');

function decir(texto: string, falla = false) {
  const mensaje = $('#pendiente-mensaje')!;
  ponerTexto(mensaje, texto);
  mensaje.classList.toggle('es-error', falla);
  ponerOculto(mensaje, !texto);
}

/** A quién le llega lo que se escribe, si lo tiene otra compu. */
function aSuAsistente(): AQuienSeLeEscribe | null {
  if (!actual) return null;
  const { deOtra, p, trabajo } = actual;
  if (!deOtra) return enLaCopia(p) && { trabajo, ...escribirADistancia(p) };
  const llave = llaveDe('platica', deCualEs(trabajo, visor?.ejercicio ?? null), deOtra.llave);
  mudarBorrador(llaveDe('platica', trabajo, deOtra.llave), llave);
  return {
    trabajo,
    llave,
    pie: alEscribirle(deOtra),
    async mandar(texto) {
      await responderDeEquipo(deOtra, { eleccion: 'platica', texto }, trabajo);
      return mandadoAlla(deOtra);
    },
  };
}

/** El de otra compu no es el que en esta copia lleva su mismo número. */
const deEstaCopia = ({ p, deOtra }: Abierto) => (deOtra ? null : enLaCopia(p));

function pintarForma(esta: Abierto): void {
  const { p, deOtra: suyo } = esta;
  const copia = deEstaCopia(esta);
  if (copia) {
    ponerOculto($('#pendiente-platicar')!, !copia.escribir);
    ponerOculto(asi(), !copia.asi);
    ponerOculto(quien(), true);
    ponerTexto($('#pendiente-pie')!, copia.pie);
    // Sin botones, lo que queda es dónde se contesta.
    ponerOculto($('#pendiente-acciones')!, false);
    return;
  }
  ponerOculto($('#pendiente-platicar')!, suyo?.puedo.escribir === false);
  if (suyo) {
    ponerOculto(asi(), !suyo.puedo.asi);
    ponerOculto(quien(), true);
    ponerTexto($('#pendiente-pie')!, yaCerrada() ? YA_SE_CERRO : pieDeOtra(suyo));
    ponerOculto($('#pendiente-acciones')!, false);
    return;
  }
  const deOtro = quienLoDecide(p);
  const yaNo = yaNoSeContestan();
  const conAsi = p.recomendacion !== '' && !p.contestada && !deOtro && !yaNo;
  ponerOculto(asi(), !conAsi);
  ponerOculto(quien(), !conAsi || miNombre() !== '');
  ponerTexto($('#pendiente-pie')!, yaNo ?? comoSeContesta(conAsi, deOtro, correSola()));
  // Lo que ya se hizo queda cerrado: no hay nada más que contestar ni que platicar.
  ponerOculto($('#pendiente-acciones')!, p.contestada?.aplicada === true);
}

function pintar(esta: Abierto): void {
  const { p, deOtra: suyo } = esta;
  const copia = deEstaCopia(esta);
  const dice = JSON.stringify([
    p,
    suyo,
    visor?.avance?.rubros,
    quienLoDecide(p),
    copia,
    yaNoSeContestan(),
    ...comoSeLeen(),
  ]);
  if (dice === pintado) return;
  pintado = dice;
  const sub = [p.id, dondeVa(p, nombreDeRubro), p.deQuien].filter(Boolean);
  ponerTexto($('#pendiente-sub')!, sub.join(' · '));
  ponerTexto($('#pendiente-titulo')!, p.titulo);
  // En qué va lo que se le contestó ya lo dice su renglón, «Tu equipo».
  const suyas = suyo ? pastillasDePendiente({ ...suyo, estadoEquipo: null }) : suyasDe(p);
  const decidido = copia?.ya ? [copia.ya.pastilla] : [];
  // Lo que ya trae la copia se lee abajo, con su respuesta.
  const escrito = copia?.escrito?.va === 'sin_llegar' ? [copia.escrito] : [];
  const chips = [...decidido, ...escrito, ...suyas];
  $('#pendiente-chips')!.replaceChildren(...(chips.length > 0 ? [pastillas(chips)] : []));
  ponerOculto($('#pendiente-chips')!, chips.length === 0);
  $('#pendiente-detalle')!.replaceChildren(...detallesDe(p, suyo));
  pintarForma(esta);
  if (!$('#pendiente')!.hidden) cortarParrafos($('#pendiente-cuerpo')!);
}

/** Por su número o, si no está en la lista del panel, él mismo. `escribir`, ya con su caja, en una copia. */
export function abrirPendiente(cual: string | Pendiente, { escribir = false } = {}): void {
  const id = typeof cual === 'string' ? cual : cual.id;
  const enLista = visor?.pendientes?.abiertas.find(uno => uno.id === id);
  const p = enLista ?? (typeof cual === 'string' ? undefined : cual);
  if (p && visor) abrir({ trabajo: visor.trabajo, p });
  if (escribir) escribirle();
  if (p && contestaronEnLaCopia(p)) verLoQueContesto();
}

/** `escribir`, ya con su caja para escribirle a su asistente. */
export function abrirDeOtraCompu(suyo: PendienteEnPantalla, { escribir = false } = {}): void {
  if (!visor) return;
  const fresco = frescoDeEquipo(suyo.llave) ?? suyo;
  abrir({ trabajo: visor.trabajo, p: comoLosDeAqui(fresco), deOtra: fresco });
  if (escribir) escribirle();
  if (yaContestaron(fresco)) verLoQueContesto();
}

function abrir(esta: Abierto): void {
  hoja ??= hojaDe('pendiente');
  pregunta()?.cerrarPregunta?.();
  cerrarEscribirle();
  actual = esta;
  pintado = '';
  quien().value = miNombre();
  pintar(actual);
  decir('');
  hoja.abrir(asi().hidden ? $('#pendiente-platicar')! : quien().hidden ? asi() : quien());
  $('#pendiente-cuerpo')!.scrollTop = 0;
  cortarParrafos($('#pendiente-cuerpo')!);
}

const yaContestaron = ({ estadoEquipo }: PendienteEnPantalla) =>
  estadoEquipo?.clave === 'contestaron';

const contestaronEnLaCopia = (p: Pendiente) => enLaCopia(p)?.escrito?.va === 'contestado';

/** Lo que contestó su asistente va al final de lo que dice el pendiente. Con la caja ya abierta: si se abre después, lo tapa. */
function verLoQueContesto(): void {
  const verlo = () => $('#pendiente-detalle > :last-child')?.scrollIntoView({ block: 'nearest' });
  verlo();
  // Con «Arriba» y «Abajo», que salen después, el título puede ocupar otro renglón.
  trasElCuadro(verlo);
}

/** La respuesta que se esperaba ya está en la hoja: que va en camino deja de ser cierto. */
function yaLeContestaron(): void {
  decir('');
  verLoQueContesto();
}

/** Como está ahora en su compu. Contesta si sigue esperando ahí. */
function refrescarDeOtra(esta: Abierto): boolean {
  const antes = esta.deOtra!;
  const fresco = visor?.trabajo === esta.trabajo && frescoDeEquipo(antes.llave);
  if (!fresco) return false;
  Object.assign(esta, { p: comoLosDeAqui(fresco), deOtra: fresco });
  pintar(esta);
  if (yaContestaron(fresco) && !yaContestaron(antes)) yaLeContestaron();
  return true;
}

const loQueSeLeyo = ({ titulo, observado, pregunta, recomendacion, contestada }: Pendiente) =>
  JSON.stringify([titulo, observado, pregunta, recomendacion, contestada?.fecha]);

/** No quedó porque ya es otro, o alguien más lo contestó: para leerlo otra vez tiene que verse como está ahora. */
function volverALeer({ trabajo, p, deOtra, noQuedo }: Abierto): void {
  if (!noQuedo || visor?.trabajo !== trabajo) return;
  const alla = deOtra && frescoDeEquipo(deOtra.llave);
  const hoy = deOtra
    ? alla && comoLosDeAqui(alla)
    : visor.pendientes?.abiertas.find(({ id }) => id === p.id);
  if (!hoy || loQueSeLeyo(hoy) === loQueSeLeyo(p)) return;
  pregunta()?.cerrarPregunta?.();
  decir(noQuedo, true);
}

/** El panel trajo algo nuevo: la hoja dice lo mismo que él. */
export function refrescarPendiente(): void {
  if (!actual) return;
  if (pregunta()) {
    volverALeer(actual);
    return;
  }
  const { trabajo, p } = actual;
  // Lo que se está escribiendo no se mueve; con la auditoría de otro cliente a la vista, se guarda.
  if (seLeEscribe() && visor?.trabajo === trabajo) return;
  if (actual.deOtra) {
    if (!refrescarDeOtra(actual)) hoja!.cerrar();
    return;
  }
  const suyo =
    visor?.trabajo === trabajo
      ? visor.pendientes?.abiertas.find(({ id }) => id === p.id)
      : undefined;
  if (!suyo) {
    if (!p.contestada?.aplicada) hoja!.cerrar();
    return;
  }
  // Lo que se acaba de contestar llega al panel un momento después.
  const falta = (cual: 'contestada' | 'aporto') =>
    (suyo[cual]?.fecha ?? '') < (p[cual]?.fecha ?? '');
  if (falta('contestada') || falta('aporto')) return;
  actual.p = suyo;
  pintar(actual);
  if (contestaronEnLaCopia(suyo) && !contestaronEnLaCopia(p)) yaLeContestaron();
}

function yaQuedo(esta: Abierto, contestada: Contestada, dice: string) {
  if (actual !== esta) return;
  const { insiste, decide } = contestada;
  esta.p = yaContestado(esta.p, contestada);
  pintar(esta);
  $('#pendiente-cuerpo')!.scrollTop = 0;
  decir(insiste ? ESPERA_A_QUIEN_DECIDE : decide === false ? seTomaEnCuenta() : dice);
}

/** El nombre con que queda anotado; sin él, lo pide. */
function quienContesta(): string {
  const nombre = miNombre() || quien().value.trim();
  if (nombre) return nombre;
  decir('Escribe quién contesta: queda anotado.', true);
  quien().focus();
  return '';
}

/** Lo contestado ya va para allá: la hoja lo dice con lo que se sabe ahora. */
function yaVa(esta: Abierto, dice: string): void {
  if (actual !== esta) return;
  pintado = '';
  if (!esta.deOtra || !refrescarDeOtra(esta)) pintar(esta);
  $('#pendiente-cuerpo')!.scrollTop = 0;
  decir(dice);
}

/** Lo aceptado ya va a la compu que lleva la auditoría de esta copia. */
const preguntaEnLaCopia = (esta: Abierto) => ({
  q: preguntaAsiDistancia(esta.p),
  async alSi() {
    const dice = await asiADistancia(esta.p);
    if (actual !== esta) return;
    pintar(esta);
    decir(dice);
  },
});

function preguntaDeOtra(esta: Abierto, suyo: PendienteEnPantalla) {
  return {
    q: preguntaAlla(suyo, 'asi'),
    async alSi() {
      await responderDeEquipo(suyo, { eleccion: 'asi' }, esta.trabajo);
      yaVa(esta, contestadoAlla(suyo));
    },
  };
}

export function iniciarHojaDePendiente(): void {
  escribirle = iniciarEscribirle({
    actual: aSuAsistente,
    decir,
    alCerrar() {
      decir('');
      if (actual) pintarForma(actual);
      refrescarPendiente();
    },
    alMandar(dice) {
      if (actual) yaVa(actual, dice);
    },
  });
  $('#pendiente-form')!.addEventListener('submit', suceso => suceso.preventDefault());
  // Enter en el nombre también pica «Así»: antes de contestar, pregunta.
  conPregunta(asi(), 'asi-en-su-hoja', () => {
    const esta = actual;
    // Lo de otra compu va con el nombre de su cuenta.
    const conCuenta = Boolean(esta?.deOtra || soloVer);
    const nombre = esta && (conCuenta ? miNombre() : quienContesta());
    if (!esta || (!nombre && !conCuenta)) return null;
    const { p } = esta;
    delete esta.noQuedo;
    decir('');
    ponerOculto($('#pendiente-acciones')!, true);
    const suya = {
      q: preguntaAsi(p),
      async alSi() {
        const contestada = await responder(p, esta.trabajo, nombre ?? '');
        yaQuedo(esta, contestada, contestada.aplicada ? YA_SE_USA : loAplica());
      },
    };
    const { q, alSi } = esta.deOtra
      ? preguntaDeOtra(esta, esta.deOtra)
      : soloVer
        ? preguntaEnLaCopia(esta)
        : suya;
    return {
      q,
      alSi: () =>
        alSi().catch(falla => {
          esta.noQuedo = (falla as { paraLaPersona?: string }).paraLaPersona;
          // Cuando la pregunta ya lo haya dicho.
          setTimeout(refrescarPendiente);
          throw falla;
        }),
      cont: $('#pendiente-form'),
      reemplaza: $('#pendiente-nombre'),
      alCerrar() {
        ponerOculto($('#pendiente-acciones')!, esta.p.contestada?.aplicada === true);
        queueMicrotask(refrescarPendiente);
      },
    };
  });
  $('#pendiente-platicar')!.addEventListener('click', () => {
    const esta = actual;
    if (!esta) return;
    if (esta.deOtra || soloVer) return escribirle();
    platicar({
      pendiente: esta.p,
      alContestar: dada => yaQuedo(esta, dada, loAplica()),
    });
  });
  new MutationObserver(() => {
    if (!$('#pendiente')!.hidden) return;
    pregunta()?.cerrarPregunta?.();
    cerrarEscribirle();
    actual = null;
  }).observe($('#pendiente')!, { attributeFilter: ['hidden'] });
}

const paraBuscar = (p: Pendiente, ir: () => void, compuDe?: string): Resultado => ({
  titulo: `${p.id} · ${p.titulo}`,
  detalle: [dondeVa(p, nombreDeRubro), compuDe && `en ${compuDe}`].filter(Boolean).join(' · '),
  enHoja: true,
  ir,
});

/** Los de la auditoría que se ve, también los que esperan en sus otras compus. */
export function pendientesParaBuscar(): Resultado[] {
  if (!enUnaAuditoria()) return [];
  const deOtras = loDeLasOtras().compus.flatMap(({ pendientes }) => pendientes);
  return [
    ...(visor?.pendientes?.abiertas ?? []).map(p => paraBuscar(p, () => abrirPendiente(p.id))),
    ...deOtras.map(suyo =>
      paraBuscar(comoLosDeAqui(suyo), () => abrirDeOtraCompu(suyo), suyo.deOtra.compuDe),
    ),
  ];
}
