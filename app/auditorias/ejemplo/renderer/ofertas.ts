// Donde se ofrece la auditoría de ejemplo. Un lugar nuevo sólo pone su caja, con la clave de su texto:
//
//   <div class="oferta-ejemplo" data-ejemplo="guia" hidden></div>

import { confirmarCambio } from '../../../asistente/chat/renderer/platica/cambiar_auditoria.ts';
import { reiniciarChat } from '../../../asistente/chat/renderer/platica/restaurar.ts';
import { entrarALaAuditoria } from '../../../cimientos/marco/renderer/despacho.ts';
import {
  botonesJuntos,
  ponerOculto,
  ponerTexto,
} from '../../../cimientos/piezas/renderer/comunes.ts';
import { pilaHojas } from '../../../cimientos/piezas/renderer/hojas/pila.ts';
import { $, boton, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { cerrarTodo } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { noSePudo, preguntaEn } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { alListarAuditorias } from '../../lista/renderer/lista.ts';
import type { EjemploAbierto, EstadoDelEjemplo } from '../comun/puente.ts';

/** Lo último que se supo. */
let estado: EstadoDelEjemplo | null = null;

type Lugar = 'guia' | 'despacho' | 'vacio' | 'cuenta';

function pintarOferta(caja: HTMLElement): void {
  ponerOculto(caja, !estado?.boton);
  if (!estado?.boton) return;
  const [texto, rotulo] = [estado.textos[caja.dataset.ejemplo as Lugar], estado.boton.texto];
  if (caja.querySelector('button')?.textContent === rotulo) return;
  const ofrece = boton('boton-vidrio', rotulo, () => pedirEjemplo(caja, botones));
  const botones = botonesJuntos('botones-tarjeta', ofrece);
  caja.replaceChildren(nodo('p', 'nota', texto), botones);
}

/** En la tarjeta de la primera auditoría, junto a darla de alta. */
function pintarEnElDespacho(): void {
  const [texto, ofrece] = [$('#despacho-ejemplo-texto')!, $('#despacho-ejemplo')!];
  for (const una of [texto, ofrece]) ponerOculto(una, !estado?.boton);
  if (!estado?.boton) return;
  ponerTexto(texto, estado.textos.despacho);
  ponerTexto(ofrece, estado.boton.texto);
  ofrece.onclick = () => pedirEjemplo($('#despacho-primera')!, ofrece.parentElement!);
}

function pintarTodas(): void {
  document.querySelectorAll<HTMLElement>('[data-ejemplo]').forEach(pintarOferta);
  pintarEnElDespacho();
}

/** Pregunta cómo está y pone al día todas las ofertas. */
export async function pintarBotonesEjemplo(): Promise<void> {
  estado = await varemo.ejemplo().catch(() => null);
  pintarTodas();
}

/** La caja que lo ofrece en la ayuda de la cuenta. */
export function ayudaEjemplo(): HTMLElement {
  const caja = nodo('div', 'oferta-ejemplo');
  caja.dataset.ejemplo = 'cuenta';
  pintarOferta(caja);
  if (!estado) void pintarBotonesEjemplo().then(() => pintarOferta(caja));
  return caja;
}

/** La página empieza de cero con lo que haya quedado abierto, aunque su carpeta se llame igual. */
export function volverAEntrar(): void {
  pilaHojas.cerrarTodas();
  cerrarTodo();
  reiniciarChat();
  entrarALaAuditoria();
  void pintarBotonesEjemplo();
}

/** Corre una petición del ejemplo; si no se puede, la pregunta se queda abierta con la razón. */
export async function pedirlo(
  pedir: () => Promise<EjemploAbierto>,
  siFalla: string,
): Promise<void> {
  const { ok, error, enOtra }: EjemploAbierto = await pedir().catch(() => ({}));
  if (!ok) throw noSePudo(error || siFalla);
  if (enOtra) void pintarBotonesEjemplo();
  else volverAEntrar();
}

async function abrirLaDeEjemplo(): Promise<void> {
  if (await confirmarCambio()) await pedirlo(varemo.abrirEjemplo, 'No se pudo abrir.');
}

function pedirEjemplo(caja: HTMLElement, botones: HTMLElement): void {
  if (!estado?.boton) return;
  const { pregunta } = estado.boton;
  if (pregunta) preguntaEn(caja, pregunta, abrirLaDeEjemplo, { reemplaza: botones });
  else void abrirLaDeEjemplo().catch(pintarBotonesEjemplo);
}

export function iniciarEjemplo(): void {
  let habia: boolean | null = null;
  alListarAuditorias(({ auditorias }) => {
    // Cambia lo que dice el botón, o aparece el panel vacío, que también la ofrece.
    const hay = auditorias.length > 0 && auditorias.some(una => una.ejemplo);
    if (habia !== hay) void pintarBotonesEjemplo();
    habia = hay;
  });
}
