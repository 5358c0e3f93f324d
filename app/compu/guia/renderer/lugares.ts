// A dónde lleva cada paso del encargado: el lugar del panel, o por qué hoy no hay nada ahí.

import { irARevisar } from '../../../agenda/teespera/renderer/teespera.ts';
import type { ClaveDelPanel } from '../../../casa/comun/claves.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { irAlCorreo, irASeccion } from '../../../cimientos/panel/renderer/ir.ts';
import { alDejarDeVer, alPintarVisor, visor } from '../../../cimientos/panel/renderer/visor.ts';
import { botonesJuntos, iconoEn, ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { comoDesplazar, enPantalla } from '../../../cimientos/piezas/renderer/pantalla.ts';
import { SE_ESCRIBE } from '../../../cimientos/piezas/renderer/teclado/lugar.ts';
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
  esta: 'Aquí arriba está “Revisar lo nuevo”: pícale cuando llegue algo a las carpetas. Arriba del nombre de la auditoría, el del reloj dice si corre a mano o a qué hora corre solo.',
  ejemplo:
    'En la auditoría de ejemplo no se revisa lo nuevo: no le llega nada del cliente. En tu auditoría, “Revisar lo nuevo” sale aquí arriba en cuanto está preparada.',
  todavia:
    'Esta auditoría todavía no está preparada: “Revisar lo nuevo” sale arriba en cuanto lo esté.',
};

/** Lo dice un programa, que al abrir la auditoría tarda: mientras no conteste, no se sabe si hay. */
const TODAVIA_NO_LLEGA =
  'Todavía se está leyendo lo que falta pedirle al cliente: en un momento sale en “Para pedirle al cliente”.';
const LLEGA_MS = 20_000;

/** De dónde sale lo que hay en cada lugar. */
const SALE_DE: Readonly<Record<string, ClaveDelPanel>> = {
  nuevo: 'avance',
  revisar: 'avance',
  pendientes: 'pendientes',
  contra: 'contraEquipo',
  correo: 'pedidoAlCliente',
};
const SIN_LEER =
  'Todavía no se ha podido leer esta auditoría: en cuanto se pueda, aquí sale lo que te espera.';

/** Su carpeta no ha contestado: no es lo mismo que no haber nada. */
const sinLeer = (id: string) =>
  id in SALE_DE && (visor === null || visor.sinLeer.includes(SALE_DE[id]!));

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
  nuevo() {
    $('#visor')!.scrollTop = 0;
    const revisar = $('#revisar-nuevo')!;
    const noEsta = visor?.ejemplo ? NUEVO.ejemplo : yaCerrada() ? CERRADA : NUEVO.todavia;
    notaGuia(revisar.hidden ? noEsta : NUEVO.esta);
    enfocar(revisar);
    return true;
  },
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
    if (yaCerrada()) return false;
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

/** Lo que se quiso ver antes de que llegara, y hasta cuándo lleva a ello. */
let porVer: { id: string; hasta: number } | null = null;

/** Lo que se dice mientras no se sabe si ahí hay algo; nada si ya se sabe. */
const porQueNoSeSabe = (id: string): string =>
  sinLeer(id) ? SIN_LEER : id === 'correo' && !visor?.fechas ? TODAVIA_NO_LLEGA : '';

export function llevarA(id: string): void {
  notaGuia();
  porVer = null;
  if (!sinLeer(id) && LUGARES[id]?.()) return;
  const falta = porQueNoSeSabe(id);
  if (falta) porVer = { id, hasta: Date.now() + LLEGA_MS };
  notaGuia(falta || (yaCerrada() ? CERRADA : NADA_HOY[id]));
}

alPintarVisor(() => {
  if (!porVer || porQueNoSeSabe(porVer.id)) return;
  const { id, hasta } = porVer;
  porVer = null;
  if (!seVe('#aviso-guia-nota')) return;
  // A quien mientras se puso a escribir no se le quita de donde está.
  const escribe = document.activeElement?.matches(SE_ESCRIBE);
  if (Date.now() < hasta && !escribe) llevarA(id);
  else notaGuia();
});

// Lo que se dijo de una auditoría no es de la que se abre después.
alDejarDeVer(() => notaGuia());
