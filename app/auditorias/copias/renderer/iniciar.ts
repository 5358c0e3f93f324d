// Las copias de las carpetas en la página: la preparación, la pastilla de la barra y lo que las espera.

import { alCambiarChat, chat } from '../../../asistente/chat/renderer/estado.ts';
import { alCambiarVista, vistaActual } from '../../../cimientos/marco/renderer/vistas.ts';
import { ROLES } from '../../../cimientos/nucleo/comun/alta.ts';
import { alCambiarCopia } from '../../../cimientos/panel/renderer/copia.ts';
import { alPintarVisor, type Pintor } from '../../../cimientos/panel/renderer/visor.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { revisarAlta } from '../../lista/renderer/alta/revisar.ts';
import { type CopiaDeFondo, copiando } from '../comun/fondo.ts';
import { anotar, copiaDe, olvidar } from './estado.ts';
import { iniciarPastilla, pintarPastilla } from './pastilla.ts';
import { arrancarPedidos, falloSuCopia } from './pedidos.ts';
import { avanzo, cambioLaDeFondo, copiarLasSinPermiso, iniciarPreparar } from './preparar.ts';

export function cambioFondo(copia: CopiaDeFondo): void {
  anotar(copia);
  cambioLaDeFondo(copia);
  if (copia.estado === 'fallo' && copia.rol === 'cliente') falloSuCopia(copia.trabajo);
  pintarPastilla();
  arrancarPedidos();
}

export function avanzoFondo(va: Parameters<typeof avanzo>[0]): void {
  const antes = copiaDe(va.trabajo, va.rol);
  if (copiando(antes)) {
    anotar({ ...antes, ...va, trabajo: antes.trabajo, estado: 'copiando' });
    pintarPastilla();
  }
  avanzo(va);
}

/** Un aviso que se perdió se repone con el panel: dice si la copia sigue. */
async function ponerAlDia(trabajo: Trabajo, sigue: boolean): Promise<void> {
  if (sigue === copiando(copiaDe(trabajo))) return;
  const copia = await varemo.copiaDeFondo('cliente', trabajo).catch(() => null);
  // Mientras se preguntaba pudo llegar el aviso.
  if (sigue === copiando(copiaDe(trabajo))) return;
  if (copia) cambioFondo(copia);
  else olvidar(trabajo);
}

const preguntadas = new Set<string>();

/** Una que no se terminó se dice también en una página que no estaba cuando pasó. */
async function preguntarPor(trabajo: Trabajo): Promise<void> {
  if (preguntadas.has(trabajo)) return;
  preguntadas.add(trabajo);
  for (const rol of ROLES) {
    const copia = await varemo.copiaDeFondo(rol, trabajo).catch(() => null);
    if (copia?.estado === 'fallo' && !copiaDe(trabajo, rol)) cambioFondo(copia);
  }
}

export const pintores: readonly Pintor[] = [
  {
    de: ['copiaInicial'],
    deLaAbierta: true,
    pintar: ({ trabajo, copiaInicial }) => void ponerAlDia(trabajo, copiando(copiaInicial)),
  },
];

export function iniciarCopias(): void {
  iniciarPastilla();
  iniciarPreparar();
  let auditoria = chat.auditoria;
  alCambiarChat(() => {
    // Cuando los botones ya saben del cambio.
    if (chat.sesionLista) queueMicrotask(arrancarPedidos);
    if (auditoria === chat.auditoria) return;
    auditoria = chat.auditoria;
    pintarPastilla();
    if (auditoria) void preguntarPor(auditoria);
  });
  alPintarVisor(arrancarPedidos);
  alCambiarVista(arrancarPedidos);
  alCambiarVista(pintarPastilla);
  alCambiarCopia(pintarPastilla);
  varemo.alAvanceCopia(avanzoFondo);
  varemo.alFondoCopia(cambioFondo);
  // De regreso de Configuración, la Mac ya pudo dar permiso a una carpeta del alta.
  addEventListener('focus', () => {
    if (vistaActual === 'alta' && $('#alta .permiso')) revisarAlta();
  });
  varemo.alCambiarPermisos(copiarLasSinPermiso);
}
