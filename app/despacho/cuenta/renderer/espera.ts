// Lo de la cuenta que espera a la persona se revisa aparte del panel, cada rato y después de cada respuesta.

import { DEJAR, type Espera } from '../../../agenda/teespera/comun/teespera.ts';
import { ponerEsperasDe } from '../../../agenda/teespera/renderer/teespera.ts';
import { alListarAuditorias } from '../../../auditorias/lista/renderer/lista.ts';
import { NOMBRE_TITULAR } from '../../../cimientos/nube/comun/palabras.ts';
import { textos } from '../../../cimientos/nucleo/comun/formas.ts';
import { alDejarDeVer, visor } from '../../../cimientos/panel/renderer/visor.ts';
import { almacen } from '../../../cimientos/piezas/renderer/almacen.ts';
import { abrirSuParte } from '../../../cimientos/piezas/renderer/hojas/partes.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import { enPantalla } from '../../../cimientos/piezas/renderer/pantalla.ts';
import { abiertasAqui } from '../../../cimientos/piezas/renderer/pliegues/abiertas.ts';
import {
  noSePudo,
  preguntaDe,
  preguntaEn,
} from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { hoyIso } from '../../../cimientos/texto/comun/fecha.ts';
import { esLugar } from '../../gente/comun/registros.ts';
import { TU_SIGUES } from '../../gente/comun/textos.ts';
import {
  deLaCuenta,
  type LoQueHay,
  NO_SE,
  PREGUNTARLE,
  preguntaQuienFirma,
  type SocioQueFirma,
} from '../comun/espera.ts';
import { PARTES } from '../comun/partes.ts';
import type { Cuenta } from '../comun/vista.ts';
import { abrirCuentaEn, dejarALaVista } from './hoja.ts';

const DEJADAS = 'varemo-cuenta-dejadas';
const CUANTAS = 200;
const AL_ABRIR = 4000;
const CADA_RATO = 30 * 60_000;
const MINUTO = 60_000;
/** Si el despacho no contestó: lo que espera no se queda media hora sin salir. */
const OTRA_VEZ = 60_000;
const PERSONAS = 'Personas del despacho';
const CALIDAD = 'La calidad del despacho';
const TU = 'Tú';

function dejadas(): string[] {
  try {
    return textos(JSON.parse(almacen.getItem(DEJADAS) ?? '[]'));
  } catch {
    return [];
  }
}

const dejarIr = (claves: readonly string[]) =>
  almacen.setItem(DEJADAS, JSON.stringify([...new Set([...dejadas(), ...claves])].slice(-CUANTAS)));

/** Lo que no se pudo leer, no sale. */
const oNada = <T>(llega: Promise<T>): Promise<T | null> => llega.catch(() => null);

async function sociosPara({ personaId }: Cuenta): Promise<SocioQueFirma[]> {
  const dichos = await oNada(varemo.calidadSocios());
  if (!dichos || 'error' in dichos) return [];
  return dichos.lista.map(({ id, nombre }) => {
    const real = nombre || NOMBRE_TITULAR;
    return { id, real, nombre: id === personaId ? TU : nombre || 'El titular' };
  });
}

async function delDespacho(cuenta: Cuenta): Promise<LoQueHay> {
  const { anio, independencia, inspecciones, amenazas, evaluacion } = cuenta.calidadEspera ?? {};
  const { porAceptar = [], papeles = [], puede, ...calidad } = cuenta.responsables ?? {};
  const [gente, sinSocio] = await Promise.all([
    cuenta.administra ? oNada(varemo.personas()) : null,
    oNada(varemo.sinSocio()),
  ]);
  const { locales: sinFirma = [], otras = [], decide: decideAlla = false } = sinSocio ?? {};
  const miNombre = cuenta.titular && gente && 'personas' in gente ? gente.miNombre : '';
  const sePone = sinFirma.length > 0 || (decideAlla && otras.length > 0);
  return {
    otrasCompus: cuenta.otrasCompus ?? [],
    compusQuitadas: cuenta.compusQuitadas ?? [],
    relevos: cuenta.relevos ?? [],
    personas: gente && 'personas' in gente ? gente.personas : [],
    sinFirma,
    porLeer: !sinSocio || sinSocio.porLeer === true,
    sinFirmaAlla: cuenta.titular || decideAlla ? otras : [],
    decideAlla,
    socios: sePone ? await sociosPara(cuenta) : [],
    papeles: papeles.filter(({ clave }) => porAceptar.includes(clave)).map(uno => uno.titulo),
    sinResponsable: (puede ? (calidad.quedaron ?? []) : []).map(uno =>
      miNombre && uno.quito === miNombre ? { ...uno, quito: '' } : uno,
    ),
    losDio: calidad.losDio ?? null,
    porElTitular: calidad.porElTitular === true,
    asignadosSinTi: calidad.sinTi ?? [],
    esTitular: cuenta.titular === true,
    independencia: independencia === true && anio ? String(anio) : null,
    inspecciones,
    amenazas,
    evaluacion: evaluacion ? { ...evaluacion, anio: String(evaluacion.anio ?? anio) } : null,
    noSabe: cuenta.lugar?.noSe === true && !cuenta.lugar.lugar,
  };
}

/** Alguien más compró los lugares del plan y se le puede preguntar. */
let hayAQuien = false;
let ultima = 0;
let reviso = 0;
/** Lo último que se supo. */
let loQueHay: LoQueHay = {};

/** De las que no dicen quién las firma, se pregunta primero por la que se ve. */
function ponerlas(): void {
  const seVe = ({ trabajo }: { trabajo: string }) => Number(trabajo === visor?.trabajo);
  const sinFirma = loQueHay.sinFirma?.toSorted((una, otra) => seVe(otra) - seVe(una)) ?? [];
  ponerEsperasDe('cuenta', deLaCuenta({ ...loQueHay, sinFirma, dejadas: dejadas() }));
}

export async function revisarEsperaCuenta(): Promise<void> {
  const esta = ++ultima;
  reviso = Date.now();
  const [cuenta, plan] = await Promise.all([oNada(varemo.cuenta()), oNada(varemo.planClaude())]);
  const suya = cuenta && !cuenta.error && !cuenta.sinNube ? (cuenta as Cuenta) : null;
  const hay: LoQueHay = suya ? await delDespacho(suya) : {};
  // Una revisión vieja que acaba después no regresa lo que ya se contestó.
  if (esta !== ultima) return;
  const noContesto = !cuenta || (cuenta.error && !cuenta.sinAcceso);
  if (noContesto || hay.porLeer || (hay.sinFirma?.length && !hay.socios?.length))
    setTimeout(() => esta === ultima && revisarEsperaCuenta(), OTRA_VEZ);
  // Sin internet sigue esperando lo mismo que antes.
  if (noContesto) return;
  hayAQuien = suya !== null && !suya.titular;
  // Sin su cuenta no se sabe si ya dijo que no sabe su lugar.
  loQueHay = { ...hay, plan: cuenta.error ? null : plan };
  ponerlas();
}

/** Lo que ya se contestó se quita sin esperar a la nube, que puede tardar: parecería que falta, y se contestaría otra vez. */
function yaSeContesto(queda: LoQueHay): void {
  loQueHay = { ...loQueHay, ...queda };
  ponerlas();
  void revisarEsperaCuenta();
}

/** Ya se le mandó quién la firma a la compu que la lleva. */
export const yaSeMandoQuienFirma = (en: NonNullable<Espera['copia']>['en']): void =>
  yaSeContesto({
    sinFirmaAlla: loQueHay.sinFirmaAlla?.filter(
      ({ copia }) => copia.empresa !== en.empresa || copia.ejercicio !== en.ejercicio,
    ),
  });

export const yaConfirmoSuIndependencia = (): void => yaSeContesto({ independencia: null });

/** Lo que salió mal se lee en la pregunta, que sigue abierta. */
async function guardar(
  pedido: Promise<object>,
  siFalla: string,
  queda: () => LoQueHay,
): Promise<void> {
  const dicho: { ok?: true; error?: string } = (await oNada(pedido)) ?? {};
  if (!dicho.ok) throw noSePudo(dicho.error || siFalla);
  yaSeContesto(queda());
}

const guardarLugar = (lugar: string) =>
  guardar(
    varemo.miLugar(esLugar(lugar) ? { lugar, noSe: false } : { lugar: null, noSe: true }),
    'No se pudo guardar tu lugar; intenta otra vez.',
    () => ({ plan: null }),
  );

const CADA = 120;
/** Más de lo que se le espera a la nube: quien picó va a donde se le dijo aunque ella tarde. */
const INTENTOS = 250;

/** Algo de la hoja que llega de la nube; null si no llegó, o si la persona ya la cerró o siguió con otra cosa en ella. */
async function enCuantoLlegue(buscar: () => HTMLElement | null): Promise<HTMLElement | null> {
  const cuerpo = $('#cuenta-cuerpo')!;
  let siguio = false;
  const alSeguir = () => {
    siguio = true;
  };
  for (const suceso of ['wheel', 'pointerdown', 'keydown'])
    cuerpo.addEventListener(suceso, alSeguir, { once: true, passive: true });
  for (let i = 0; i < INTENTOS && !siguio && enPantalla(cuerpo); i++) {
    const suyo = buscar();
    if (suyo) return suyo;
    await new Promise(listo => setTimeout(listo, CADA));
  }
  return null;
}

/** El renglón de esa persona en «Personas del despacho», abierto y a la vista. */
async function irASuRenglon(persona?: string): Promise<HTMLElement | null> {
  // Puede ser de los que esperan en «Ver más».
  if (persona) abiertasAqui.add('personas');
  if (!(await abrirCuentaEn(PERSONAS)) || !persona) return null;
  const suya = await enCuantoLlegue(() =>
    $(`.personas-parte .persona-fila[data-persona="${CSS.escape(persona)}"]`),
  );
  suya?.querySelector<HTMLElement>('.fila-cabeza[aria-expanded="false"]')?.click();
  if (suya) dejarALaVista(suya);
  return suya;
}

/** Pica el botón que la invita otra vez, en su renglón: ahí mismo pregunta. */
async function invitarDesdeTeEspera(persona?: string): Promise<void> {
  const suya = await irASuRenglon(persona);
  suya?.querySelector<HTMLElement>(`[data-pregunta^="invitar:"]`)?.click();
}

/** Abre la hoja en ese bloque de la calidad del despacho, que llega de la nube; contesta si salió. */
export async function irALaCalidadDelDespacho(bloque: string): Promise<boolean> {
  if (!(await abrirCuentaEn(CALIDAD))) return false;
  const suyo = await enCuantoLlegue(() =>
    $(`#cuenta-cuerpo .calidad-bloque[data-bloque="${bloque}"]`),
  );
  return abrirSuParte(suyo);
}

/** Hace lo que dice el botón de uno de esos renglones. */
export function atenderDeLaCuenta(espera: Espera, boton: HTMLButtonElement): unknown {
  const { clave, hecha = [], persona, auditoria } = espera;
  const { value } = boton;
  const rotulo = boton.textContent!;
  const fila = boton.closest<HTMLElement>('.te-espera-fila');
  const seDeja = value === DEJAR ? hecha : value === NO_SE && !hayAQuien ? [NO_SE] : null;
  if (seDeja) {
    dejarIr(seDeja);
    // Se quita ya: la nube puede tardar.
    ponerlas();
    return revisarEsperaCuenta();
  }
  if (clave === 'otraCompu')
    return preguntaEn(fila, { ...preguntaDe('compu')!, texto: TU_SIGUES }, () =>
      guardar(
        varemo.quitarCompu(espera.compu ?? ''),
        'No se pudo quitar; intenta otra vez.',
        () => ({ otrasCompus: loQueHay.otrasCompus?.filter(una => una.compu !== espera.compu) }),
      ),
    );
  // De varias, a la primera.
  if (clave === 'invitacion')
    return hecha.length === 1 ? invitarDesdeTeEspera(persona) : irASuRenglon(persona);
  if (clave === 'responsable') return abrirCuentaEn(espera.titular ? PARTES.papel : PARTES.acceso);
  if (clave === 'sinResponsable')
    return abrirCuentaEn(PERSONAS, `.responsables [data-papel="${espera.papel}"]`);
  if (espera.bloque) return irALaCalidadDelDespacho(espera.bloque);
  if (clave === 'lugarDe') return irASuRenglon(persona);
  if (clave === 'lugar') {
    const q =
      value === NO_SE
        ? PREGUNTARLE
        : preguntaDe('lugarPersona', { nombre: 'ti', lugar: rotulo.toLowerCase() });
    return preguntaEn(fila, q, () => guardarLugar(value));
  }
  if (!auditoria) return;
  const { trabajo, titulo } = auditoria;
  return preguntaEn(fila, preguntaQuienFirma(titulo, rotulo, rotulo === TU), () =>
    guardar(
      varemo.ponerSocioFirma({ persona: value, trabajo }),
      'No se pudo poner quién la firma; intenta otra vez.',
      () => ({ sinFirma: loQueHay.sinFirma?.filter(una => una.trabajo !== trabajo) }),
    ),
  );
}

/**
 * De qué auditorías hay, y quién firma cada año, sale la que no lo dice. Una en un disco lento se conoce después; un legajo cerrado lo
 * espera en cuanto se le abre un cambio.
 */
function revisarAlCambiarLasAuditorias(): void {
  let antes: string | null = null;
  alListarAuditorias(({ auditorias }) => {
    const hay = JSON.stringify(
      auditorias.map(una => [una.trabajo, una.empresa, una.firmas, una.cerrado, una.conCambio]),
    );
    if (antes !== null && antes !== hay) void revisarEsperaCuenta();
    antes = hay;
  });
}

/** También en cuanto la compu despierta, y al cambiar el día: en enero ya no espera lo del año pasado. */
export function revisarSiYaToca(ahora = new Date()): boolean {
  const pasaron = Math.abs(ahora.getTime() - reviso);
  if (pasaron < CADA_RATO && hoyIso(ahora) === hoyIso(new Date(reviso))) return false;
  void revisarEsperaCuenta();
  return true;
}

export function iniciarEsperaCuenta(): void {
  revisarAlCambiarLasAuditorias();
  // De las que llevan otras compus se sabe al bajar su copia.
  varemo.alCambiarSinFirma(() => void revisarEsperaCuenta());
  // Lo que cambió el titular mientras se trabaja.
  varemo.alAcceso(() => void revisarEsperaCuenta());
  // En cuanto acabe de pintarse la otra.
  alDejarDeVer(() => queueMicrotask(ponerlas));
  setTimeout(revisarEsperaCuenta, AL_ABRIR);
  setInterval(revisarSiYaToca, MINUTO);
  // En «Tu cuenta» se hace casi todo lo que espera, y ahí entra una compu a su despacho.
  const hoja = $('#cuenta')!;
  new MutationObserver(() => {
    if (hoja.hidden) void revisarEsperaCuenta();
  }).observe(hoja, { attributeFilter: ['hidden'] });
}
