// A dónde lleva cada paso del encargado: el lugar del panel, o por qué hoy no hay nada ahí.

import { irARevisar } from '../../../agenda/teespera/renderer/teespera.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { irAlCorreo, irASeccion } from '../../../cimientos/panel/renderer/ir.ts';
import { alPintarVisor, visor } from '../../../cimientos/panel/renderer/visor.ts';
import { botonesJuntos, iconoEn, ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { comoDesplazar, enPantalla } from '../../../cimientos/piezas/renderer/pantalla.ts';
import { vecinos } from '../../../cimientos/piezas/renderer/vecinos.ts';
import { vecinosDeLaEntrada } from '../../entrada/renderer/vecinos.ts';

const NADA_HOY: Readonly<Record<string, string>> = {
  revisar: 'Hoy nada espera tu revisión: cuando Varemo termine un papel, sale en “Para revisar”.',
  pendientes:
    'Hoy no hay pendientes para ti: cuando el asistente necesite que decidas algo, sale en “Pendientes para el encargado”.',
  contra:
    'Todavía no hay papeles del equipo para comparar: cuando tu equipo termine uno que también hizo Varemo, sale en “Contra el equipo”.',
  correo:
    'Esta semana no hay correo para el cliente: cuando falte pedirle algo, sale en “Para pedirle al cliente”, listo para copiar.',
};

const NUEVO = {
  esta: 'Aquí arriba está “Revisar lo nuevo”: pícale cuando llegue algo a las carpetas. A su lado, el del reloj dice si corre a mano o a qué hora corre solo.',
  ejemplo:
    'En la auditoría de ejemplo no se revisa lo nuevo: no le llega nada del cliente. En tu auditoría, “Revisar lo nuevo” sale aquí arriba en cuanto está preparada.',
  todavia:
    'Esta auditoría todavía no está preparada: “Revisar lo nuevo” sale arriba en cuanto lo esté.',
};

/** Lo dice un programa, que al abrir la auditoría tarda: mientras no conteste, no se sabe si hay. */
const TODAVIA_NO_LLEGA =
  'Todavía se está leyendo lo que falta pedirle al cliente: en un momento sale en “Para pedirle al cliente”.';
const LLEGA_MS = 20_000;

const CERRADA = 'Este legajo ya está cerrado: en él ya no queda nada que hacer.';

/** Lo que un paso dice arriba del panel; sin texto, se quita. */
export function notaGuia(texto = ''): void {
  const aviso = $('#aviso-guia-nota')!;
  ponerOculto(aviso, !texto);
  if (!texto) return;
  const entendido = boton('boton-vidrio', 'Entendido', () => ponerOculto(aviso, true));
  // En su propia caja: lo que ahí vaya en negritas no se separa de su frase.
  const dice = iconoEn(con(nodo('p'), nodo('span', '', texto)), 'pasos');
  aviso.replaceChildren(dice, botonesJuntos('aviso-botones', entendido));
  vecinos.destapar?.(aviso);
  aviso.scrollIntoView({ block: 'nearest', behavior: comoDesplazar() });
}

const enfocar = (elemento: HTMLElement | null | undefined) =>
  elemento?.focus({ preventScroll: true });

const seVe = (selector: string) => $(selector)?.hidden === false;

const LUGARES: Readonly<Record<string, () => boolean>> = {
  revisar: irARevisar,
  pendientes() {
    const { esperanEnOtras, irALosPendientes } = vecinosDeLaEntrada;
    const esperan = irALosPendientes?.();
    // Sin nada que contestar aquí, lo que espera en otra compu de la auditoría.
    if (!esperan && seVe('#lista-de-equipo') && esperanEnOtras?.()) {
      irASeccion('#lista-de-equipo');
      return true;
    }
    if (!esperan) irASeccion('#lista-pendientes');
    const botones = document.querySelectorAll<HTMLElement>(
      '#lista-pendientes [data-pregunta^="asi:"]',
    );
    enfocar([...botones].find(uno => uno.ariaDisabled !== 'true' && enPantalla(uno)));
    return seVe('#lista-pendientes');
  },
  reparto() {
    vecinosDeLaEntrada.abrirElReparto?.();
    return true;
  },
  contra() {
    irASeccion('#lista-equipo');
    return seVe('#lista-equipo');
  },
  correo() {
    // Plegada todavía no lo pinta.
    if (!seVe('#lista-cliente') || !visor?.pedidoAlCliente?.correo.total) return false;
    irAlCorreo();
    enfocar($('#correo-copiar'));
    return true;
  },
};

function mostrarDondeSeRevisa(): void {
  $('#visor')!.scrollTop = 0;
  const revisar = $('#revisar-nuevo')!;
  const noEsta = visor?.ejemplo ? NUEVO.ejemplo : yaCerrada() ? CERRADA : NUEVO.todavia;
  notaGuia(revisar.hidden ? noEsta : NUEVO.esta);
  enfocar(revisar);
}

/** El correo que se quiso ver antes de que llegara, y hasta cuándo lleva a él. */
let porVer: { trabajo: unknown; hasta: number } | null = null;

export function llevarA(id: string): void {
  notaGuia();
  porVer = null;
  if (id === 'nuevo') mostrarDondeSeRevisa();
  if (id === 'nuevo' || LUGARES[id]?.()) return;
  const falta = id === 'correo' && visor !== null && !visor.fechas;
  if (falta) porVer = { trabajo: visor!.trabajo, hasta: Date.now() + LLEGA_MS };
  notaGuia(falta ? TODAVIA_NO_LLEGA : yaCerrada() ? CERRADA : NADA_HOY[id]);
}

alPintarVisor(ahora => {
  if (!porVer || !ahora?.fechas) return;
  const sigue = ahora.trabajo === porVer.trabajo && seVe('#aviso-guia-nota');
  if (sigue && Date.now() < porVer.hasta) llevarA('correo');
  else if (sigue) notaGuia();
  porVer = null;
});
