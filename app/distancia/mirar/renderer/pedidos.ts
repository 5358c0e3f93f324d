// Los papeles que se les pidieron a otras compus desde sus copias, y los que ya se abrieron aquí.
import { alCambiarCopia, soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { Apertura } from '../../../cimientos/rutas/comun/registros.ts';
import type { PaperRequestView } from '../../copias/comun/registros.ts';
import type { CualCopia } from '../../decisiones/comun/registros.ts';
import { pedidoDe } from '../comun/control.ts';
import type { EntregaDeCopia } from '../comun/registros.ts';

/** Cada lista nueva deja vieja a la que todavía viene en camino. */
let vez = 0;

export let pedidosVista: readonly PaperRequestView[] = [];

/** Los pedidos cuya copia se abrió en esta compu: de ésos ya se puede decidir. */
export const copiasVistas = new Set<string>();

const alCambiar: (() => void)[] = [];

/** Corre cuando alguno llegó, no se halló, o se abrió. */
export const alCambiarPedidos = (f: () => void): void => void alCambiar.push(f);

const avisar = () => {
  for (const f of alCambiar) f();
};

export function ponerPedidos(pedidos: readonly PaperRequestView[] | null | undefined): void {
  vez += 1;
  pedidosVista = pedidos ?? [];
  avisar();
}

export function anotarVista(id: string): void {
  copiasVistas.add(id);
  avisar();
}

/** El papel que llegó, en su programa y de sólo lectura. */
export async function abrirLaCopia(pedido: string): Promise<Apertura> {
  const dicho = await varemo.abrirCopiaPapel(pedido);
  if ('error' in dicho) return { error: dicho.error };
  anotarVista(pedido);
  return { ok: true };
}

/** Lo que se aprueba con un papel: se abre si ya llegó; si no, se le pide a la compu que lo tiene. */
export async function abrirOPedir(
  entrega: EntregaDeCopia,
  { empresa, ejercicio, compu }: CualCopia,
): Promise<Apertura> {
  const el = () => pedidoDe(pedidosVista, entrega, { empresa, compu }).pedido;
  const ya = el();
  if (ya?.estado === 'listo') return abrirLaCopia(ya.id);
  if (!ya || ya.estado === 'no_esta' || ya.vencido) {
    const dicho = await varemo.pedirPapel({
      copia: { empresa, ejercicio, compu },
      compu: entrega.compu || compu,
      papel: entrega.id,
      archivo: entrega.archivo,
    });
    if ('error' in dicho) return { error: dicho.error };
    ponerPedidos(dicho.pedidos);
  }
  return { error: `${el()?.texto || 'Pedido'}. Pica “Abrir” otra vez cuando llegue.` };
}

async function leer(): Promise<void> {
  vez += 1;
  const esta = vez;
  const pedidos = await varemo.pedidosVista().catch(() => null);
  // Mientras llegaba se pidió otro, o se avisó de uno.
  if (pedidos && esta === vez) ponerPedidos(pedidos);
}

export function iniciarPedidos(): void {
  let deCual: string | undefined;
  alCambiarCopia(() => {
    const cual = soloVer?.carpeta;
    if (cual !== deCual && soloVer) void leer();
    deCual = cual;
  });
  varemo.alPedidos(ponerPedidos);
}
