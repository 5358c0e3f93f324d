// «Mandar diagnóstico»: enseña justo lo que va a salir, lo manda si la persona quiere y da el folio.
import { avisoCorto, correoSoporte } from '../../../cimientos/piezas/renderer/hojas/ayuda.ts';
import { type Hoja, hojaDe } from '../../../cimientos/piezas/renderer/hojas/hoja.ts';
import { $, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { ORIGENES } from '../comun/campos.ts';
import type { DiagnosticPreview, FolioDespues, Origen } from '../comun/registros.ts';
import { anotarFolio } from './folio.ts';
import { pintarDiagnostico, recibido } from './pintar.ts';

const MANDAR = 'Mandar diagnóstico';
const PIE = 'Al mandarlo te damos un folio: con él te ayudamos en soporte.';
const NUNCA_LLEVA = 'Nunca lleva datos de tus clientes.';
const SIN_PREVIA =
  'No se pudo juntar el diagnóstico. Cierra Varemo, ábrelo otra vez y vuelve a intentarlo.';
const TARDA = 6000;

let hoja: Hoja;
/** La que se ve: lo que llega para una que se cerró no se pinta. */
let actual: { origen: Origen; listo: boolean; espera?: true } | null = null;

const boton = () => $<HTMLButtonElement>('#diagnostico-mandar')!;
const sigueAbierta = (una: typeof actual) => una === actual && !hoja.fondo.hidden;
const pie = (texto: string) => {
  $('#diagnostico-pie-nota')!.textContent = texto;
};

function resultado(dice: HTMLElement | string, error = false): void {
  const suyo =
    typeof dice === 'string' ? nodo('p', `mensaje-campo${error ? ' es-error' : ''}`, dice) : dice;
  $('#diagnostico-resultado')!.replaceChildren(...(dice ? [suyo] : []));
  if (dice) suyo.scrollIntoView({ block: 'nearest' });
}

const pieConFolio = (folio: string) =>
  pie(`Tu folio: ${folio}. Guárdalo: con él te ayudamos en soporte.`);

/** Ya no hay nada que mandar: el botón sólo la cierra. */
function acabar(): void {
  if (actual) actual.listo = true;
  boton().textContent = 'Cerrar';
  boton().disabled = false;
}

function conSuFolio(folio: string): void {
  resultado(recibido(folio, '. Con este folio te ayudamos en soporte; ya lo estamos revisando.'));
  pieConFolio(folio);
}

/** El que esperaba a la nube ya salió, con la hoja todavía abierta. */
export function salioDespues({ origen, folio, aviso }: FolioDespues): void {
  anotarFolio(origen, folio, aviso);
  if (!actual?.espera || actual.origen !== origen || !sigueAbierta(actual)) return;
  if (folio) conSuFolio(folio);
  else if (aviso) resultado(`${aviso.titulo}. ${aviso.texto}`, true);
}

function abrir(origen: Origen, cabeza: { sub: string; titulo: string; intro: string }) {
  const esta: NonNullable<typeof actual> = { origen, listo: false };
  actual = esta;
  $('#diagnostico-sub')!.textContent = cabeza.sub;
  $('#diagnostico-titulo')!.textContent = cabeza.titulo;
  $('#diagnostico-intro')!.textContent = cabeza.intro;
  resultado('');
  $('#diagnostico-ayuda-pie')!.replaceChildren(
    correoSoporte('¿Necesitas ayuda con esto? Escríbenos con tu folio:'),
    avisoCorto(),
  );
  return esta;
}

export async function abrirDiagnostico(origen: Origen, falla = ''): Promise<void> {
  const esta = abrir(origen, {
    sub: ORIGENES[origen],
    titulo: MANDAR,
    intro:
      'Esto es lo que se va a mandar a Varemo para ver qué falló, tal cual. Nunca lleva datos de tus clientes.',
  });
  pie(PIE);
  boton().textContent = MANDAR;
  boton().disabled = true;
  const contenido = $('#diagnostico-contenido')!;
  const juntando = nodo(
    'p',
    'nota',
    'Juntando lo que falló y revisando que no lleve datos de tus clientes…',
  );
  juntando.role = 'status';
  contenido.replaceChildren(juntando);
  hoja.abrir();
  $('#diagnostico-cuerpo')!.scrollTop = 0;

  const vista = await varemo.verDiagnostico(origen, falla).catch(() => null);
  if (!sigueAbierta(esta)) return;
  if (!vista?.ok) {
    const mal = nodo('p', 'mensaje-campo es-error', SIN_PREVIA);
    mal.role = 'alert';
    contenido.replaceChildren(mal);
    return;
  }
  pintarDiagnostico(contenido, vista.previa);
  boton().disabled = false;
  boton().focus({ preventScroll: true });
}

async function mandar(): Promise<void> {
  const esta = actual;
  if (!esta || esta.listo) return hoja.cerrar();
  boton().disabled = true;
  resultado('Mandando…');
  pie('Mandando…');
  const reloj = setTimeout(() => {
    if (sigueAbierta(esta))
      resultado('Mandando… La nube de Varemo tarda unos segundos en contestar la primera vez.');
  }, TARDA);
  const quedo = await varemo.mandarDiagnostico().catch(() => null);
  clearTimeout(reloj);
  // Aunque ya haya cerrado la hoja, el folio se queda donde falló.
  const folio = quedo?.ok && 'folio' in quedo ? quedo.folio : null;
  const donde = anotarFolio(esta.origen, folio);
  donde?.scrollIntoView({ block: 'nearest' });
  if (!sigueAbierta(esta)) {
    if (!donde) void varemo.avisarDiagnostico().catch(() => {});
    return;
  }
  pie(PIE);
  if (!quedo?.ok) {
    resultado(quedo?.texto ?? 'No se pudo mandar. Intenta otra vez.', true);
    boton().disabled = false;
    return;
  }
  acabar();
  if (!folio) {
    esta.espera = true;
    pie(NUNCA_LLEVA);
    return resultado(quedo.texto);
  }
  resultado(recibido(folio, quedo.texto.slice(`Recibido, ${folio}`.length)));
  pieConFolio(folio);
}

export interface YaMandado {
  origen: Origen;
  sub: string;
  titulo: string;
  intro: string;
  previa: DiagnosticPreview | null;
  folio: string | null;
  /** Por qué todavía no tiene folio, si espera. */
  espera: string | null;
}

/** La misma hoja, con lo que la aplicación mandó sola: no queda nada que mandar. */
export function verYaMandado({ origen, previa, folio, espera, ...cabeza }: YaMandado): void {
  abrir(origen, cabeza);
  const contenido = $('#diagnostico-contenido')!;
  if (previa) pintarDiagnostico(contenido, previa);
  else contenido.replaceChildren(nodo('p', 'nota', 'Ya no está en esta compu lo que se mandó.'));
  if (folio) {
    conSuFolio(folio);
  } else {
    resultado(espera ?? '');
    pie(NUNCA_LLEVA);
  }
  acabar();
  hoja.abrir(boton());
  $('#diagnostico-cuerpo')!.scrollTop = 0;
}

export function iniciarDiagnostico(): void {
  hoja = hojaDe('diagnostico');
  boton().addEventListener('click', mandar);
  varemo.alFolioDiagnostico(salioDespues);
}
